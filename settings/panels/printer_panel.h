// The panel プリンタ chooses the printer, the fonts of printouts, and the printer that makes PDF files for mail.
#pragma once

#include "settings/window/settings_panel.h"

class PrinterPanel final : public SettingsPanel {
public:
    explicit PrinterPanel(SettingsFrame &);

    // clang-format off
    //                         in     name                 left   top  width height  caption
    Label    lblPrinterName   {panel, "lblPrinterName",   { 120,  225, 1260,  240}, "機種(&M)"};
    ComboBox cmbPrinterName   {panel, "cmbPrinterName",   {1410,  165, 3105,  330}, "", {.listOnly = true}};
    CheckBox chkPDF           {panel, "chkPDF",           {1410,  600, 3105,  300}, "ﾒｰﾙ送信形式(PDF)", {.toolTip = "PDFﾌｧｲﾙの送信 (ｱﾄﾞﾋﾞのｱｸﾛﾊﾞｯﾄが必要です)"}};
    Label    lblFont          {panel, "lblFont",          { 120, 1275, 1260,  240}, "ﾌｫﾝﾄ(&F)"};
    Array<ComboBox> cmbPrinterFont {panel, "cmbPrinterFont", {{0, {1410, 1215, 3105, 330}, "", {.sorted = true}},
                                                              {1, {1410, 1665, 3105, 330}, "", {.sorted = true}}}};
    Label    lblNumberFont    {panel, "lblNumberFont",    { 120, 1725, 1260,  240}, "数字ﾌｫﾝﾄ(&N)"};
    Label    lblFontSize      {panel, "lblFontSize",      { 120, 2175, 1260,  240}, "ｻｲｽﾞ(&S)"};
    TextBox  txtPrintFontSize {panel, "txtPrintFontSize", {1410, 2115,  600,  330}, "", {.maxLength = 4, .align = Align::Right, .ime = Ime::Off}};
    Label    lblSizeUnit      {panel, "lblSizeUnit",      {2070, 2175,  360,  240}, "pt."};
    Button   PrinterOk        {panel, "PrinterOk",        {1890, 3135, 1260,  390}, "Ok"};
    Button   PrinterEsc       {panel, "PrinterEsc",       {3255, 3135, 1260,  390}, "ｷｬﾝｾﾙ"};
    // clang-format on

private:
    void onLoad() override;
    bool mayOpen() override;
    void onOpen() override;
    void onClose() override;
    void cmbPrinterName_Click();
    void showPdfMark();
    void chkPDF_Click();
    void PrinterOk_Click();

    bool showing = false; // The panel itself sets the PDF box, and nothing is asked.
};
