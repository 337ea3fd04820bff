#include "characters_panel.h"

#include "settings/window/settings_frame.h"

#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/members/members.h"
#include "shell/network/file_transfer.h"
#include "shell/text/text_parts.h"

#include "platform/files/file.h"
#include "platform/forms/screen.h"
#include "platform/graphics/user_characters.h"
#include "platform/system/system.h"
#include "platform/values/sjis.h"

using namespace basQuillon;

namespace {

const QString copyTitle = "外字の複写";

QStringList editorPlaces()
{
    QStringList places{UserCharacters::folder + "system32\\Eudcedit.exe",
                       UserCharacters::folder + "ｽﾀ-ﾄﾒﾆｭ-\\ﾌﾟﾛｸﾞﾗﾑ\\ｱｸｾｻﾘ\\外字ｴﾃﾞｨﾀ"};
    for (const QChar drive : Folder::drives())
        for (const char *folder : {"Program Files\\Accessories", "Progra~1\\Access~1", "Progra~1\\Window~1\\Access~1",
                                   "Program Files\\Windows NT\\Accessories"})
            places.append(drive + QString(":\\") + folder + "\\Eudcedit.exe");
    return places;
}

// Answers what went wrong, or nothing.
QString install(const QString &name)
{
    if (!File::exists(folders.ProgPath + name))
        return errorText(Err::NoFile) + " (" + name + ")";
    tried([] { Folder::makeAll(UserCharacters::folder); });
    if (FileTrans(folders.ProgPath + name, UserCharacters::folder + name) == Result::Done)
        return {};
    msgBox("既に外字ﾌｫﾝﾄが登録されている可能性があります (" + name + ")\r外字の複写はできませんでした", Msg::Critical,
           copyTitle);
    return name;
}

}

CharactersPanel::CharactersPanel(SettingsFrame &owner)
    : SettingsPanel(owner, owner.btnGaijiChg, "pnlGaiji", {" [外字設定]", 41190, "外字", Right::CharacterSettings})
{
    cmdGaijiCopy.on.click = {this, &CharactersPanel::cmdGaijiCopy_Click};
    cmdGaijiCall.on.click = {this, &CharactersPanel::cmdGaijiCall_Click};
    cmdGaijiOk.on.click = cmdGaijiEsc.on.click = [this] { close(); };
}

void CharactersPanel::onLoad()
{
    enum Column { Code, Character };
    const auto &codes = company.DosCodeTable[1];
    spdGaijitable.setCols(2);
    spdGaijitable.setRows(int(codes.size()) + 1);
    spdGaijitable.setFixedRows(1);
    spdGaijitable.setFixedCols(1);
    spdGaijitable.setScrollBars(Bars::Vertical);
    spdGaijitable.setRowHeights(285);
    for (const Column column : {Code, Character}) {
        spdGaijitable.setColWidth(column, 870);
        spdGaijitable.setColAlign(column, Align::Center);
        spdGaijitable.setText(0, column, column == Code ? "コード" : "字");
    }
    for (int row = 1; const int code : codes) {
        const char bytes[] = {char(code >> 8), char(code)};
        spdGaijitable.setText(row, Code, HexPad(4, quint16(code)));
        spdGaijitable.setText(row++, Character, Sjis::decode({bytes, 2}));
    }
}

void CharactersPanel::onOpen()
{
    window.cancelButton = &cmdGaijiOk;
    cmdGaijiOk.setFocus();
}

void CharactersPanel::cmdGaijiCopy_Click()
{
    if (ChergeProtect("外字", Right::ChangeCharacters) == Access::Refused ||
        !askOkCancel(
            "外字ファイルをコピーしますか\r外字を設定しているときコピーをすると設定されている外字が消えることがあります。",
            Msg::Exclamation + Msg::SecondDefault, copyTitle))
        return;
    const BusyPointer busy;
    QStringList faults{install("userfont.fon"), install(UserCharacters::fileName)};
    faults.removeAll(QString());
    UserCharacters::reload();
    spdGaijitable.refresh();
    if (faults.isEmpty())
        msgBox("外字を複写しました。外字エディタを開いて外字を登録してください。", Msg::Information, copyTitle);
    else
        msgBox("外字の複写に失敗しました:" + faults.join('\r'), Msg::Exclamation, copyTitle);
}

void CharactersPanel::cmdGaijiCall_Click()
{
    if (ChergeProtect("外字", Right::ChangeCharacters) == Access::Refused)
        return;
    const BusyPointer busy;
    for (const QString &editor : editorPlaces())
        if (File::exists(editor) && tried([&] { run(editor); }) == 0)
            return;
    msgBox(
        "クイロンから外字エディタが起動できません\rスタートボタンからプログラム-アクセサリ-外字エディタで起動してください。",
        Msg::Critical, "外字エディタ");
}
