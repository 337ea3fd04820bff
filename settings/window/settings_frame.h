// The settings window without its panels: the ribbon buttons, and what shows while no panel is open.
#pragma once

#include "input/clsUndo.h"
#include "input/frmDicto.h"

#include "shell/core/settings_window.h"

#include "platform/controls.h"

#include <array>

class SettingsPanel;
class SubPanel;

class SettingsFrame : public Form, public basBrisk::SettingsWindow, public UndoOwner, public DicModeOwner {
public:
    static constexpr Twips rowHeight = 705, panelWidth = 4635, panelHeight = 3675, lowerRow = rowHeight + panelHeight;

    static inline const QString title = "各種構成";

    SettingsFrame();
    void FrameVisibleFalse(const Control *except = nullptr);
    void closeSubPanels();
    virtual void showHeader() {} // what no panel covers

    // While a panel is at long work, no other can be opened and the window stays.
    void setWorking(bool);
    bool isWorking() const { return !btnQuit.enabled(); }

    std::vector<SettingsPanel *> panels; // in the order of their members
    std::vector<SubPanel *> subPanels;

    // clang-format off
    //                           in    name              left   top       width height
    RibbonButton btnBaseChg     {this, "btnBaseChg",     {   0,        0, 660, 705}, "", {.toolTip = "基本",         .picture = ":/icons/settings.svg"}};
    RibbonButton btnMyNameChg   {this, "btnMyNameChg",   { 660,        0, 660, 705}, "", {.toolTip = "会社名",       .picture = ":/icons/company.svg"}};
    RibbonButton btnInputChg    {this, "btnInputChg",    {1320,        0, 660, 705}, "", {.toolTip = "入力",         .picture = ":/icons/keyboard.svg"}};
    RibbonButton btnEnvChg      {this, "btnEnvChg",      {1980,        0, 660, 705}, "", {.toolTip = "画面",         .picture = ":/icons/screen.svg"}};
    RibbonButton btnPrinterChg  {this, "btnPrinterChg",  {2640,        0, 660, 705}, "", {.toolTip = "プリンタ",     .picture = ":/icons/print.svg"}};
    RibbonButton btnDicChg      {this, "btnDicChg",      {3300,        0, 660, 705}, "", {.toolTip = "辞書",         .picture = ":/icons/dictionary.svg"}};
    RibbonButton btnQuit        {this, "btnQuit",        {3960,        0, 675, 705}, "", {.toolTip = "復帰",         .picture = ":/icons/return.svg"}};
    RibbonButton btnBackupChg   {this, "btnBackupChg",   {   0, lowerRow, 660, 705}, "", {.toolTip = "バックアップ", .picture = ":/icons/backup.svg"}};
    RibbonButton btnNetWorkChg  {this, "btnNetWorkChg",  { 660, lowerRow, 660, 705}, "", {.toolTip = "ネットワーク", .picture = ":/icons/members.svg"}};
    RibbonButton btnDiskChg     {this, "btnDiskChg",     {1320, lowerRow, 660, 705}, "", {.toolTip = "ディスク",     .picture = ":/icons/disk.svg"}};
    RibbonButton btnFormatChg   {this, "btnFormatChg",   {1980, lowerRow, 660, 705}, "", {.toolTip = "初期化",       .picture = ":/icons/restart.svg"}};
    RibbonButton btnGaijiChg    {this, "btnGaijiChg",    {2640, lowerRow, 660, 705}, "", {.toolTip = "外字",         .picture = ":/icons/letter.svg"}};
    RibbonButton btnErrChg      {this, "btnErrChg",      {3300, lowerRow, 660, 705}, "", {.toolTip = "記録",         .picture = ":/icons/log.svg"}};
    RibbonButton btnTaxChg      {this, "btnTaxChg",      {3960, lowerRow, 675, 705}, "", {.toolTip = "消費税",       .picture = ":/icons/tax.svg"}};
    // clang-format on

    static constexpr Color titleGreen = rgb(205, 235, 205);
    // clang-format off
    Panel3D      lblUserName    {this, "lblUserName",    { 120,  825, 4395, 465}, "", {.font = {.size = 11}}};
    Array<Label> lblTitle       {this, "lblTitle",       {{0, { 120, 1425, 840, 300}, "サーバ",   {.border = 1, .align = Align::Center, .back = titleGreen}},
                                                          {1, { 120, 1770, 840, 300}, "パス",     {.border = 1, .align = Align::Center, .back = titleGreen}},
                                                          {2, { 120, 2115, 840, 300}, "会社",     {.border = 1, .align = Align::Center, .back = titleGreen}},
                                                          {3, { 120, 2460, 840, 300}, "ﾒﾝﾊﾞｰ",    {.border = 1, .align = Align::Center, .back = titleGreen}}}};
    Label        lblServerName  {this, "lblServerName",  {1005, 1425, 3510, 300}, "", {.border = 1, .back = titleGreen}};
    Label        lblPathName    {this, "lblPathName",    {1005, 1770, 3510, 300}, "", {.border = 1, .back = titleGreen}};
    Label        lblCorpName    {this, "lblCorpName",    {1005, 2115, 3510, 300}, "", {.border = 1, .back = titleGreen}};
    Label        lblMember      {this, "lblMember",      {1005, 2460, 3510, 300}, "", {.border = 1, .back = titleGreen}};
    Label        lblFirstStep   {this, "lblFirstStep",   { 120, 2910, 4395, 240}, "", {.align = Align::Center, .fore = rgb(176, 64, 40)}};

    Image        imgProgram     {this, "imgProgram",     { 120, 3300,  720, 720}, "", {.stretch = true, .picture = ":/icons/brisk.svg"}};
    Label        lblProgram     {this, "lblProgram",     { 990, 3330, 2400, 300}, "クイロンブリスク", {.font = {"ＭＳ Ｐ明朝", 12}}};
    Label        lblDate        {this, "lblDate",        { 990, 3720,    0, 240}, "", {.autoSize = true, .font = {"ＭＳ Ｐ明朝", 9}}};
    Label        lblVersion     {this, "lblVersion",     {2100, 3720,    0, 240}, "", {.autoSize = true, .font = {"ＭＳ Ｐ明朝", 9}}};
    Button       cmdHomepage    {this, "cmdHomepage",    {3855, 3345,  660, 660}, "", {.tabStop = false, .toolTip = "ハロウのホームページ", .picture = ":/icons/internet.svg"}};
    // clang-format on

private:
    static constexpr int rowLength = 7;
    std::array<RibbonButton *, 2 * rowLength> ribbon();
    void ribbon_KeyDown(int position, const Key &);
};
