// The panel 会社名 keeps the name, address and bank account of the company, one set for each book.
#pragma once

#include "mail_panel.h"
#include "settings/window/settings_panel.h"

#include "input/clsUndo.h"

class CompanyPanel final : public SettingsPanel {
public:
    CompanyPanel(SettingsFrame &, MailPanel &);
    void showCompany();
    // Shows the company anew when the book, the member or the data server has changed since it was shown.
    void followCompany();

    // clang-format off
    //                   in     name             left   top  width height  caption
    Label  lblMyName    {panel, "lblMyName",    { 120,  225, 1080,  240}, "会社名(&N)"};
    Label  lblAddress1  {panel, "lblAddress1",  { 120,  675, 1080,  240}, "住所１(&1)"};
    Label  lblAddress2  {panel, "lblAddress2",  { 120, 1095, 1080,  240}, "住所２(&2)"};
    Label  lblAddress3  {panel, "lblAddress3",  { 120, 1515, 1080,  240}, "住所３(&3)"};
    Label  lblHome      {panel, "lblHome",      { 120, 1965, 1080,  240}, "ﾎｰﾑﾍﾟｰｼﾞ"};
    Label  lblBank      {panel, "lblBank",      { 120, 2415, 1080,  240}, "振込先(&F)"};
    Array<TextBox> txtMyName {panel, "txtMyName", {{0, {1200,  165, 3315, 330}},
                                                   {1, {1200,  615, 3315, 330}},
                                                   {2, {1200, 1035, 3315, 330}},
                                                   {3, {1200, 1455, 3315, 330}},
                                                   {4, {1200, 1905, 3315, 330}},
                                                   {5, {1200, 2355, 3315, 330}}}};
    Button cmdCorpMail  {panel, "cmdCorpMail",  { 120, 3135, 1395,  390}, "ﾒｰﾙ設定(&L)"};
    Button cmdMyNameOk  {panel, "cmdMyNameOk",  {1890, 3135, 1260,  390}, "Ok"};
    Button cmdMyNameEsc {panel, "cmdMyNameEsc", {3255, 3135, 1260,  390}, "ｷｬﾝｾﾙ"};
    // clang-format on

private:
    struct Source {
        int book = 0;
        int member = 0;
        QString server;
        bool operator==(const Source &) const = default;
    };
    static Source presentSource();
    void takeChanges();
    void storeMail(const QString &address, const QString &password);

    void onLoad() override;
    void onOpen() override;
    void txtMyName_GotFocus(int index);
    void txtMyName_LostFocus(int index);
    void txtMyName_KeyDown(Key &);
    void txtMyName_KeyUp(int index, const Key &);
    void txtMyName_DragDrop(int index, const Drop &);
    void cmdMyNameOk_Click();

    MailPanel &mail;
    clsUndo undo;
    Source shown;
    QStringList stored; // the company's lines as they were last read
    QString storedBank; // Bills begin with it.
};
