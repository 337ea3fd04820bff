// The panel プリンタ chooses the printer, the fonts of printouts, the printer that makes PDF files for mail, and the
// formats with which the print dialog begins.
#pragma once

#include "settings/window/settings_panel.h"

class PrinterPanel final : public SettingsPanel {
public:
    explicit PrinterPanel(SettingsFrame &);

    // clang-format off
    //                         in     name                 left   top  width height  caption
    Label    lblPrinterName   {panel, "lblPrinterName",   { 120,  225, 1260,  240}, "機種(&M)"};
    ComboBox cmbPrinterName   {panel, "cmbPrinterName",   {1410,  165, 3105,  330}, "", {.listOnly = true}};
    CheckBox chkPDF           {panel, "chkPDF",           {1410,  555, 3105,  300}, "ﾒｰﾙ送信形式(PDF)", {.toolTip = "PDFﾌｧｲﾙの送信 (ｱﾄﾞﾋﾞのｱｸﾛﾊﾞｯﾄが必要です)"}};
    Label    lblFont          {panel, "lblFont",          { 120, 1005, 1260,  240}, "ﾌｫﾝﾄ(&F)"};
    Array<ComboBox> cmbPrinterFont {panel, "cmbPrinterFont", {{0, {1410, 945, 3105, 330}, "", {.sorted = true}},
                                                              {1, {1410, 1350, 3105, 330}, "", {.sorted = true}}}};
    Label    lblNumberFont    {panel, "lblNumberFont",    { 120, 1410, 1260,  240}, "数字ﾌｫﾝﾄ(&N)"};
    Label    lblFontSize      {panel, "lblFontSize",      { 120, 1815, 1260,  240}, "ｻｲｽﾞ(&S)"};
    TextBox  txtPrintFontSize {panel, "txtPrintFontSize", {1410, 1755,  600,  330}, "", {.maxLength = 4, .align = Align::Right, .ime = Ime::Off}};
    Label    lblSizeUnit      {panel, "lblSizeUnit",      {2070, 1815,  360,  240}, "pt."};
    Label    lblStandard      {panel, "lblStandard",      {2550, 1815, 1110,  240}, "標準用紙(&A)"};
    ComboBox cmbStandard      {panel, "cmbStandard",      {3690, 1755,  825,  330}, "", {.listOnly = true}};
    Label    lblEstimateForm  {panel, "lblEstimateForm",  { 120, 2220, 1260,  240}, "見積書形式(&E)"};
    Array<ComboBox> cmbFirstForm {panel, "cmbFirstForm",  {{0, {1410, 2160, 3105, 330}, "", {.listOnly = true}},
                                                           {1, {1410, 2565, 3105, 330}, "", {.listOnly = true}}}};
    Label    lblBillForm      {panel, "lblBillForm",      { 120, 2625, 1260,  240}, "請求書形式(&B)"};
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
    void showFirstForms();
    void PrinterOk_Click();

    std::array<int, 2> shownForm{}; // of each kind
    bool showing = false;           // The panel itself sets the PDF box, and nothing is asked.
};
