#include "dictionary_panel.h"

#include "settings/window/settings_frame.h"

#include "input/dictionary.h"
#include "input/dictionary_file.h"
#include "input/frmDicto.h"

#include "shell/config/printers.h"
#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/core/input_seam.h"
#include "shell/core/list_printer.h"
#include "shell/core/membership.h"
#include "shell/files/file_names.h"
#include "shell/members/members.h"
#include "shell/text/text_parts.h"

#include "platform/files/file.h"
#include "platform/forms/screen.h"
#include "platform/forms/waits.h"

#include <algorithm>

using namespace basQuillon;

namespace {

// Their own words are gone then.
bool mayWriteTo(int member)
{
    return member == 0 || member == members.ChergeNum ||
           ChergeProtect("他のメンバーの辞書の書込", Right::ChangeMembers) == Access::Allowed;
}

// Answers false when the user cancels, or when words that he wanted saved could not be.
bool mayChangeWords()
{
    if (!dictionary.DicChanged)
        return true;
    const int answer = msgBox("辞書が変更されています。　保存しますか", Msg::YesNoCancel + Msg::Question, "辞書書込");
    if (answer != Msg::yesPressed)
        return answer == Msg::noPressed;
    const BusyPointer busy;
    basQuillon::DicSave();
    return !dictionary.DicChanged;
}

QList<DicEntry> entriesIn(const QString &file)
{
    const basBrisk::FileWork work;
    return File::exists(file) ? DicEntries(File::content(file)) : QList<DicEntry>();
}

bool isKnown(const QString &reading, const QString &word)
{
    const QList<DicEntry> &table = dictionary.DicTable();
    const auto entry = std::ranges::lower_bound(table, reading, {}, &DicEntry::reading);
    return entry != table.end() && entry->reading == reading &&
           std::ranges::find(entry->words, word, &DicWord::word) != entry->words.end();
}

QString marked(const DicWord &word)
{
    return QString(word.forced ? '@' : word.manual ? '*' : ' ') + (word.number ? '=' : ' ') + word.word;
}

void listWords(ListPrinter &list, const QString &begin, const QString &until)
{
    const QList<DicEntry> table = dictionary.DicTable();
    int number = 0;
    for (qsizetype i = 0; i < table.size() && list.Break == ListPrinter::Stop::None; ++i) {
        const DicEntry &entry = table[i];
        if (entry.reading.left(until.size()) > until)
            return;
        const QString progress = QString("%1/%2").arg(i + 1).arg(table.size());
        for (const DicWord &word : entry.words) {
            ++number;
            if (entry.reading >= begin)
                list.OneLine({progress, {number, entry.reading, marked(word)}});
        }
    }
}

}

DictionaryPanel::DictionaryPanel(SettingsFrame &owner)
    : SettingsPanel(owner, owner.btnDicChg, "pnlDictionary", {" [辞書設定]", 41065})
{
    cmdDicMake.on.click = [this] { edit(Mode::Register); };
    cmdDicDel.on.click = [this] { edit(Mode::Delete); };
    cmdDicPrint.on.click = [this] { showMode(Mode::Print, "辞書印刷", "辞書の印刷をします"); };
    cmdDicLoad.on.click = [this] { showMode(Mode::Load, "辞書読込", "読み込むドライブを指定してください"); };
    cmdDicWrite.on.click = [this] { showMode(Mode::Write, "辞書書込", "書き込むドライブを指定してください"); };
    cmdDicAppend.on.click = [this] { showMode(Mode::Merge, "辞書合体", "読み込むドライブを指定してください"); };
    chkCherge.on.click = {this, &DictionaryPanel::chkCherge_Click};
    // These two come up under the buttons of the menu, and a double click there must not tick them.
    chkCherge.on.dblClick = chkPreview.on.dblClick = [] {};
    wireRange();
    cmdDicOk.on.click = {this, &DictionaryPanel::cmdDicOk_Click};
    cmdDicEsc.on.click = {this, &DictionaryPanel::cmdDicEsc_Click};
}

void DictionaryPanel::wireRange()
{
    const auto wire = [](TextBox &box, int arrow, TextBox &other) {
        inputMethod->serve(box, {.mode = FieldMode::Kana});
        box.on.keyDown = [arrow, &other](Key &key) {
            const bool leaves = key.code == arrow;
            inputMethod->Down(key);
            if (leaves)
                other.setFocus();
        };
    };
    wire(txtDicBegin, Keys::Down, txtDicUntil);
    wire(txtDicUntil, Keys::Up, txtDicBegin);
}

DictionaryPanel::Mode DictionaryPanel::mode() const
{
    return Mode(window.DicMode);
}

void DictionaryPanel::setMode(Mode next)
{
    window.DicMode = int(next);
}

void DictionaryPanel::onOpen()
{
    cmbCherge.clear();
    for (const ChergeRec &member : membersInUse()) {
        cmbCherge.add(member.Name);
        cmbCherge.setData(cmbCherge.newIndex(), member.Number);
        if (member.Number == members.ChergeNum)
            cmbCherge.setListIndex(cmbCherge.newIndex());
    }
    showMenu();
}

void DictionaryPanel::showMenu()
{
    if (isOpen())
        showMode(Mode::Menu, "辞書設定", {});
}

void DictionaryPanel::showMode(Mode next, const QString &caption, const QString &comment)
{
    setMode(next);
    const bool menu = next == Mode::Menu;
    const bool printing = next == Mode::Print;
    const bool withDrive = !menu && !printing;
    const auto show = [](std::initializer_list<Control *> controls, bool visible) {
        for (Control *control : controls)
            control->setVisible(visible);
    };
    lblDicCaption.setCaption(caption);
    lblDicComment.setCaption(comment);
    chkCherge.setValue(false);
    chkPreview.setValue(false);
    show({&cmdDicMake, &cmdDicDel, &cmdDicPrint, &cmdDicLoad, &cmdDicWrite, &cmdDicAppend}, menu);
    show({&lblDicComment, &cmdDicEsc}, !menu);
    show({&lblDicBegin, &txtDicBegin, &lblDicUntil, &txtDicUntil, &chkPreview}, printing);
    drvDicDrive.setVisible(withDrive);
    chkCherge.setVisible(withDrive && members.ChergeMax > 0);
    chkCherge_Click();

    cmdDicOk.setCaption(menu ? "終　了" : "Ok");
    const Twips centred = (panel.width() - cmdDicOk.width()) / 2;
    cmdDicOk.setLeft(menu ? centred : 2 * centred - cmdDicEsc.left());
    cmdDicOk.setEnabled(true);
    cmdDicEsc.setEnabled(true);
    window.defaultButton = &cmdDicOk;
    window.cancelButton = menu ? &cmdDicOk : &cmdDicEsc;
    if (menu)
        cmdDicOk.setFocus();
    else if (printing)
        txtDicBegin.setFocus();
    else
        drvDicDrive.setFocus();
}

void DictionaryPanel::chkCherge_Click()
{
    const bool ofMember = chkCherge.value();
    cmbCherge.setVisible(ofMember);
    drvDicDrive.setEnabled(!ofMember);
    if (!ofMember)
        tried([this] { drvDicDrive.setDrive(folders.ProgPath); });
}

void DictionaryPanel::edit(Mode purpose)
{
    setMode(purpose);
    frmDicto &editor = the<frmDicto>();
    editor.open(window, purpose == Mode::Register ? frmDicto::Reading : frmDicto::Search, {});
    editor.AutoReturn = false;
    editor.sstDicto.setPageEnabled(0, true);
    editor.txtYomi.setText({});
    editor.txtDelYomi.setText({});
    editor.showModal();
    basQuillon::DicSave();
    setMode(Mode::Menu);
}

int DictionaryPanel::chosenMember() const
{
    return chkCherge.value() && cmbCherge.listIndex() >= 0 ? cmbCherge.data(cmbCherge.listIndex()) : 0;
}

QString DictionaryPanel::chosenFile() const
{
    if (const int member = chosenMember())
        return folders.NetPath + "Dic" + QString::number(member) + ".dt";
    const QString drive = drvDicDrive.drive().left(2);
    const QString withProgram = drive + folders.ProgPath.mid(2) + "Dic1.dt";
    return File::exists(withProgram) ? withProgram : drive + "\\Dic1.dt";
}

void DictionaryPanel::cmdDicOk_Click()
try {
    const OnError report;
    const Mode task = mode();
    if (task == Mode::Menu) {
        close();
        the<frmDicto>().unload();
        return;
    }
    if (chkCherge.value() && !chosenMember())
        return cmbCherge.setFocus();
    if (task == Mode::Print)
        DicPrint();
    else if (task == Mode::Write && mayWriteTo(chosenMember()))
        write(chosenFile());
    else if (task == Mode::Load && mayChangeWords())
        load(chosenFile());
    else if (task == Mode::Merge && mayChangeWords())
        DicMerge(chosenFile());
    showMenu();
}
catch (const Leave &) {
    showMenu();
}

void DictionaryPanel::cmdDicEsc_Click()
{
    if (mode() == Mode::Merging)
        setMode(Mode::Menu);
    else
        showMenu();
}

void DictionaryPanel::showProgress(const QString &text)
{
    lblDicComment.setCaption(text);
    lblDicComment.refresh();
}

// A file without words never takes their place: the next save would empty the member's dictionary.
void DictionaryPanel::load(const QString &file)
{
    const BusyPointer busy;
    cmdDicEsc.setEnabled(false);
    showProgress("辞書読込み中");
    if (const QList<DicEntry> entries = entriesIn(file); entries.isEmpty())
        msgBox("辞書がありません", Msg::Exclamation, "辞書読込");
    else
        dictionary.setTable(entries);
    basQuillon::DicSave();
}

void DictionaryPanel::write(const QString &file)
{
    if (!Folder::exists(FolderPart(file))) {
        msgBox("このディスクにはクイロンがありません", Msg::Exclamation, "辞書書込");
        return;
    }
    const BusyPointer busy;
    cmdDicEsc.setEnabled(false);
    showProgress("辞書書込み中");
    DicWrite(file);
}

void DictionaryPanel::DicMerge(const QString &file)
{
    const BusyPointer busy;
    const QList<DicEntry> entries = entriesIn(file);
    if (entries.isEmpty()) {
        msgBox("辞書がありません (" + file + ")", Msg::Exclamation, "辞書合体");
        return;
    }
    setMode(Mode::Merging);
    cmdDicEsc.setFocus();
    cmdDicOk.setEnabled(false);
    dictionary.DicChanged = true;
    for (qsizetype i = 0; i < entries.size() && mode() == Mode::Merging; ++i) {
        lblDicComment.setCaption(QString("辞書合体中:%1/%2").arg(i + 1).arg(entries.size()));
        for (const DicWord &word : entries[i].words)
            if (!isKnown(entries[i].reading, word.word))
                dictionary.DicAppend(entries[i].reading, word);
        doEvents();
    }
    basQuillon::DicSave();
}

void DictionaryPanel::DicPrint()
{
    cmdDicOk.setFocus();
    inputMethod->LostFocus(); // Letters that are still pending become kana.
    PrinterSelect();
    const auto list = basBrisk::NewPrint();
    if (!list || fpreviewCheck() == PrintCheck::Refused)
        return;
    const QString begin = withoutEnd(txtDicBegin.text());
    const QString until = withoutEnd(txtDicUntil.text());
    list->father = &window;
    list->PaperSize = "A4";
    list->Orient = "横";
    list->upSide = 16;
    list->bottomSide = list->leftSide = list->rightSide = 10;
    list->Header = "辞書一覧表";
    if (!begin.isEmpty() || !until.isEmpty())
        list->Header += " " + begin + "～" + until;
    using Column = ListPrinter::Column;
    const Font font{.name = "標準明朝", .size = 12};
    list->dicArrange(
        {{"No", 10, Column::Right, font}, {"読み", 18, Column::Left, font}, {"漢字", 22, Column::Left, font}},
        chkPreview.value() ? Output::Preview : Output::Paper);
    listWords(*list, begin, until);
    list->fin();
    if (!window.visible() && isOpen())
        window.show();
}
