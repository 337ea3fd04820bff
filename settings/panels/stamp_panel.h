// This panel sets up the signed-in member's seal (承認印), and the date that is written over it.
#pragma once

#include "settings/window/sub_panel.h"

class StampPanel final : public SubPanel {
public:
    explicit StampPanel(SettingsFrame &);
    void open(Button &caller);

    // clang-format off
    //                                in                 name                        left   top  width height  caption
    Image    imgPermission           {panel,             "imgPermission",           { 120,  480, 2040, 2040}, "", {.stretch = true, .border = 1}};
    Button   cmdPermissionFile       {panel,             "cmdPermissionFile",       {2400,  480, 2115,  375}, "ﾌｧｲﾙ取得(&F)"};
    Frame    fraPermissionDate       {panel,             "fraPermissionDate",       {2400,  915, 2115, 1605}};
    CheckBox chkPermissionDate       {fraPermissionDate, "chkPermissionDate",       { 120,  225, 1875,  300}, "日付(&D)"};
    Label    lblDateFormat           {fraPermissionDate, "lblDateFormat",           { 120,  675,  420,  240}, "書式"};
    TextBox  txtPermissionDateFormat {fraPermissionDate, "txtPermissionDateFormat", { 570,  615, 1425,  330}};
    Button   cmdPermissionDateFont   {fraPermissionDate, "cmdPermissionDateFont",   { 120, 1080, 1875,  375}, "ﾌｫﾝﾄ(&F)"};
    Label    lblDateHint             {panel,             "lblDateHint",             {2400, 2595, 2115,  450}, "日付はドラッグか、日付(D)で矢印キーを押して動かします", {.wordWrap = true, .font = {.size = 8}}};
    Label    lblPermissionDate       {panel,             "lblPermissionDate",       { 120,  480,    0,    0}, "", {.visible = false, .autoSize = true, .transparent = true, .pointer = Pointer::SizeAll}};
    Button   cmdPermissionOk         {panel,             "cmdPermissionOk",         {1890, 3135, 1260,  390}, "Ok"};
    Button   cmdPermissionEsc        {panel,             "cmdPermissionEsc",        {3255, 3135, 1260,  390}, "ｷｬﾝｾﾙ"};
    // clang-format on

private:
    void wireDate();
    void showDate();
    void drawDate();
    void writeDate();
    void moveDate(double right, double down);
    void chkPermissionDate_KeyDown(const Key &);
    void cmdPermissionDateFont_Click();
    void cmdPermissionFile_Click();
    void cmdPermissionOk_Click();

    QString chosenFile; // It is copied to the data server only by Ok. Without one there is no picture.
    QString stampName;  // The picture has, or will have, this name on the data server.
    QString pictureFolder;
    double dateSize = 0; // The unit is the point; 0 leaves the label its size.
    std::optional<QPointF> grip;
};
