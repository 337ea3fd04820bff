#include "frmDicto.h"

#include "dictionary_file.h"

#include "shell/text/old_data.h"
#include "shell/text/text_conversion.h"
#include "shell/windows/screen_font.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/screen.h"
#include "platform/system/system.h"

namespace {

QString marksOf(const DicWord &w)
{
    return QString(w.manual ? "*" : w.forced ? "@" : " ") + (w.number ? "= " : "  ");
}

QString rowOf(const QString &reading, const DicWord &w)
{
    const QString flag = w.manual ? "*" : w.number ? "=" : w.forced ? "@" : " ";
    return ' ' + reading.leftJustified(Dictionary::longestReading) + '|' + flag + '|' + w.word;
}

// A typed code may be one of JIS or of the code page. "": it stands for no character.
QString characterOf(int code)
{
    const QByteArray pair = QByteArray(1, char(code >> 8)) + char(code);
    const int lead = code >> 8;
    const QString text = Sjis::decode(lead >= 33 && lead <= 127 ? basQuillon::JisToSjis(pair) : pair);
    return text.size() == 1 && (text != "・" || code == 0x8145 || code == 0x2126) ? text : QString();
}

}

frmDicto::frmDicto() : Form("frmDicto", "辞書編集", 5520, 4380, Border::Dialog)
{
    wireRegister();
    wireSearch();
    wireList();
    wireMenu();
}

void frmDicto::open(Form &caller, View view, const QString &reading)
{
    father = caller.weak_from_this();
    CulView = view;
    AutoReturn = true;
    sstDicto.setPageEnabled(0, view != Search);
    (view == Search ? txtDelYomi : txtYomi).setText(reading);
    txtDicWord.setText({});
}

void frmDicto::onLoad()
{
    basQuillon::ApplyUserFont(*this);
    const Twips bottom = cmdListDelOk.top() + cmdListDelOk.height();
    for (ListBox *list : {&lstDicList, &lstGaiji, &lstKanji})
        list->setHeight(bottom - list->top());
    setMinBox(false);
    setMaxBox(false);
    setInTaskbar(false);
    cancelButton = &cmdReturn;
    keyPreview = true;
    listed = -1;
    marked = 0;
}

void frmDicto::onShow()
{
    fit();
    fullReading.clear();
    for (CheckBox *flag : {&chkForce, &chkHand, &chkNumber})
        flag->setValue(false);
    lblDicErr.setCaption({});
    cmdSave.setEnabled(dictionary.DicChanged);
    sstDicto.setPage(CulView == Search ? 1 : 0);
    (CulView == Search ? txtDelYomi : CulView == Word ? txtDicWord : txtYomi).setFocus();
}

void frmDicto::fit()
{
    pctStatus.setVisible(mnuStatus.checked());
    const Twips bar = mnuStatus.checked() ? pctStatus.height() : 0;
    setInnerSize(Twips(innerSize().width()), cmdReturn.top() + cmdReturn.height() + 120 + bar);
}

void frmDicto::enterPage()
{
    switch (sstDicto.page()) {
    case 0: return txtDicWord.setFocus();
    case 1: return txtDelYomi.setFocus();
    default:
        if (listed != dictionary.changes)
            listAll();
        lstKanji.setFocus();
    }
}

// What the lists show may stand elsewhere now.
void frmDicto::markChanged()
{
    cmdSave.setEnabled(dictionary.DicChanged);
    lstDicWord.clear();
    if (listed == dictionary.changes)
        return;
    lstKanji.clear();
    marked = 0;
    if (sstDicto.page() == 2)
        listAll();
}

// ------------------------------------------------------------------------------------------------ closing

bool frmDicto::mayClose()
{
    if (marked)
        msgBox("一覧の削除が実行されていません", Msg::Exclamation, "辞書");
    return !marked;
}

void frmDicto::cmdReturn_Click()
{
    if (!mayClose())
        return;
    lstDicWord.clear();
    txtDicWord.setText({}); // no word for the caller
    hide();
}

void frmDicto::onUnload(bool &)
{
    basQuillon::DicSave();
    if (auto *owner = as<DicModeOwner>(father.lock().get()))
        owner->DicMode = 0;
}

void frmDicto::giveBack()
{
    hide();
    if (const auto form = father.lock(); form && !form->visible())
        tried([&] { form->show(); });
}

// ------------------------------------------------------------------------------------------------ a new word

void frmDicto::wireRegister()
{
    txtYomi.on.gotFocus = &frmDicto::txtYomi_GotFocus;
    txtYomi.on.change = &frmDicto::txtYomi_Change;
    txtYomi.on.keyDown = [this](Key &key) {
        lblDicErr.setCaption({});
        readingKey(txtYomi, key);
        if (key.code == Keys::Enter || key.code == Keys::Down) {
            key.code = Keys::None;
            txtDicWord.setFocus();
        }
    };
    txtYomi.on.keyPress = [this](char16_t &c) { keyin.Press(c); };
    txtYomi.on.click = [this] { keyin.MouseClick(); };
    txtYomi.on.lostFocus = [this] {
        keyin.LostFocus();
        list(txtYomi.text(), lstDicList);
    };
    txtDicWord.on.gotFocus = &frmDicto::txtDicWord_GotFocus;
    txtDicWord.on.change = &frmDicto::txtDicWord_Change;
    txtDicWord.on.keyDown = [this](Key &key) {
        lblDicErr.setCaption({});
        if (key.code == Keys::Enter && AutoReturn && txtDicWord.text().trimmed().isEmpty())
            cmdReturn_Click();
    };
    chkForce.on.click = chkHand.on.click = &frmDicto::txtDicWord_Change;
    chkNumber.on.click = &frmDicto::splitNumber;
    cmdOk.on.click = &frmDicto::cmdOk_Click;
    cmdNonreg.on.click = &frmDicto::cmdNonreg_Click;
    cmdGaiji.on.click = &frmDicto::cmdGaiji_Click;
    lstGaiji.on.mouseUp = [this] { takeGaiji(); };
    lstGaiji.on.keyDown = [this](Key &key) {
        if (key.code == Keys::Enter)
            takeGaiji();
    };
}

void frmDicto::readingKey(TextBox &box, Key &key)
{
    keyin.Down(key);
    if (!box.hasFocus())
        key.code = Keys::None;
}

void frmDicto::txtYomi_GotFocus()
{
    for (CheckBox *flag : {&chkForce, &chkHand, &chkNumber})
        flag->setValue(false);
    lstDicList.clear();
    showGaiji(false);
    txtDicWord.setText({});
    defaultButton = &cmdOk;
    txtYomi.setText(txtYomi.text().trimmed());
    keyin.GotFocus(txtYomi, {.mode = FieldMode::Kana});
}

void frmDicto::txtYomi_Change()
{
    const bool some = !txtYomi.text().trimmed().isEmpty();
    cmdGaiji.setEnabled(some);
    if (!some)
        txtDicWord.setText({});
}

void frmDicto::txtDicWord_GotFocus()
{
    showGaiji(false);
    if (txtYomi.text().trimmed().isEmpty())
        return txtYomi.setFocus();
    txtDicWord.setImeMode(Ime::Hiragana);
    defaultButton = &cmdOk;
}

// The record of a word of four characters has no room for flags.
void frmDicto::txtDicWord_Change()
{
    const qsizetype length = txtDicWord.text().trimmed().size();
    const bool some = length > 0, mayHaveFlags = length <= Dictionary::longestFlagged;
    if (!mayHaveFlags)
        for (CheckBox *flag : {&chkForce, &chkHand, &chkNumber})
            flag->setValue(false);
    chkForce.setEnabled(some && mayHaveFlags && !chkHand.value());
    chkHand.setEnabled(some && mayHaveFlags && !chkForce.value());
    chkNumber.setEnabled(mayHaveFlags);
    cmdOk.setEnabled(some);
    cmdNonreg.setEnabled(some);
}

int frmDicto::list(const QString &text, ListBox &box)
{
    const QString reading = text.trimmed();
    QString word;
    int entry = -1;
    box.clear();
    if (!reading.isEmpty() && reading.size() <= Dictionary::longestReading &&
        dictionary.DicSearch(reading, word, &entry))
        for (const DicWord &w : dictionary.DicTable()[entry].words)
            box.add(marksOf(w) + w.word);
    return entry;
}

void frmDicto::splitNumber()
{
    const QString reading = txtYomi.text().trimmed();
    if (chkNumber.value()) {
        fullReading = reading;
        txtYomi.setText(reading.mid(leadingDigits(reading).size()));
    }
    else if (!fullReading.isEmpty()) {
        txtYomi.setText(std::exchange(fullReading, QString()));
    }
    list(txtYomi.text(), lstDicList);
}

void frmDicto::cmdOk_Click()
{
    const QString reading = txtYomi.text().trimmed(), word = txtDicWord.text().trimmed();
    if (reading.isEmpty())
        return;
    if (word.isEmpty())
        return txtDicWord.setFocus();
    if (basQuillon::ByteLen(reading) > Dictionary::longestReading || word.size() > Dictionary::longestWord)
        return lblDicErr.setCaption("長すぎるので登録できません");
    dictionary.DicAppend(reading, {word, chkHand.value(), chkForce.value(), chkNumber.value()});
    markChanged();
    cmdNonreg_Click();
}

void frmDicto::cmdNonreg_Click()
{
    if (AutoReturn)
        giveBack();
    else
        emptyRegister();
}

void frmDicto::emptyRegister()
{
    fullReading.clear();
    txtYomi.setText({});
    txtDicWord.setText({});
    lstDicList.clear();
    txtYomi.setFocus();
}

// Characters by their code: the one that is typed or selected in the word box, else the firm's own.
void frmDicto::cmdGaiji_Click()
{
    if (lstGaiji.visible())
        return txtDicWord.setFocus();
    constexpr int digits = 4, firstOwn = 0xF780, count = 11;
    if (!txtDicWord.selLength() && txtDicWord.selStart() >= digits)
        txtDicWord.select(txtDicWord.selStart() - digits, digits);
    bool isCode = false;
    int code = basQuillon::Z2A(txtDicWord.selText()).toInt(&isCode, 16);
    if (!isCode || code < 0x2121 || code > 0xFFFF)
        code = firstOwn;
    lstGaiji.clear();
    for (int c = code - 1; c < code - 1 + count; ++c)
        if (const QString character = characterOf(c); !character.isEmpty()) {
            lstGaiji.add(character + "  " + hexText(c));
            if (c == code)
                lstGaiji.setListIndex(lstGaiji.newIndex());
        }
    defaultButton = nullptr;
    showGaiji(true);
    lstGaiji.setFocus();
}

void frmDicto::showGaiji(bool shown)
{
    lstGaiji.setVisible(shown);
    lblDicList.setVisible(!shown);
    lstDicList.setVisible(!shown);
}

void frmDicto::takeGaiji()
{
    if (lstGaiji.listIndex() < 0)
        return;
    txtDicWord.setSelText(lstGaiji.text().left(1));
    txtDicWord.setFocus();
}

// ------------------------------------------------------------------------------------------------ words of a reading

void frmDicto::wireSearch()
{
    txtDelYomi.on.gotFocus = [this] { searchFocus(false); };
    txtDelYomi.on.lostFocus = [this] { keyin.LostFocus(); };
    txtDelYomi.on.change = [this] { cmdSearch.setEnabled(!txtDelYomi.text().trimmed().isEmpty()); };
    txtDelYomi.on.keyDown = [this](Key &key) {
        lblCaution.setCaption({});
        lstDicWord.clear();
        readingKey(txtDelYomi, key);
    };
    txtDelYomi.on.keyPress = [this](char16_t &c) { keyin.Press(c); };
    txtDelYomi.on.click = [this] { keyin.MouseClick(); };
    lstDicWord.on.gotFocus = [this] { searchFocus(true); };
    cmdSearch.on.click = &frmDicto::cmdSearch_Click;
    cmdForce.on.click = [this] { toggle(&DicWord::forced); };
    cmdHand.on.click = [this] { toggle(&DicWord::manual); };
    cmdNumber.on.click = [this] { toggle(&DicWord::number); };
    Upper.on.click = [this] { moveWord(-1); };
    Downner.on.click = [this] { moveWord(1); };
}

void frmDicto::searchFocus(bool inList)
{
    deleting = inList;
    cmdSearch.setCaption(inList ? "削除(&R)" : "検索(&S)");
    for (Control *c : {&cmdForce, &cmdHand, &cmdNumber})
        c->setEnabled(inList && lstDicWord.count() > 0);
    for (Control *c : {&Upper, &Downner})
        c->setEnabled(inList && lstDicWord.count() > 1);
    if (inList)
        return;
    defaultButton = &cmdSearch;
    txtDelYomi.setText(txtDelYomi.text().trimmed());
    keyin.GotFocus(txtDelYomi, {.mode = FieldMode::Kana});
}

void frmDicto::cmdSearch_Click()
{
    if (deleting)
        return removeWord();
    keyin.LostFocus(); // a last ﾝ may still be missing
    showWords(0);
    if (lstDicWord.count())
        return lstDicWord.setFocus();
    lblCaution.setCaption("見あたりません");
    keyin.GotFocus(txtDelYomi, {.mode = FieldMode::Kana});
}

void frmDicto::showWords(int select)
{
    entry = list(txtDelYomi.text(), lstDicWord);
    lstDicWord.setListIndex(std::min(select, lstDicWord.count() - 1));
}

void frmDicto::removeWord()
{
    const int word = lstDicWord.listIndex();
    if (word < 0)
        return;
    const bool isLast = lstDicWord.count() == 1;
    dictionary.remove(entry, word);
    markChanged();
    if (!isLast)
        showWords(word);
    if (AutoReturn)
        return giveBack();
    if (isLast)
        txtDelYomi.setFocus();
    else
        lstDicWord.setFocus();
}

void frmDicto::toggle(bool DicWord::*flag)
{
    const int at = lstDicWord.listIndex();
    if (at < 0)
        return;
    DicWord word = dictionary.DicTable()[entry].words[at];
    if (!(word.*flag) && word.word.size() > Dictionary::longestFlagged)
        return beep();
    word.*flag = !(word.*flag);
    dictionary.replace(entry, at, word);
    markChanged();
    showWords(at);
}

void frmDicto::moveWord(int step)
{
    const int from = lstDicWord.listIndex(), to = from + step;
    if (from < 0 || to < 0 || to >= lstDicWord.count())
        return;
    dictionary.swapWords(entry, from, to);
    markChanged();
    showWords(to);
}

// ------------------------------------------------------------------------------------------------ all words

void frmDicto::wireList()
{
    cmdListDel.on.click = &frmDicto::mark;
    lstKanji.on.dblClick = &frmDicto::mark;
    lstKanji.on.keyPress = [this](char16_t &c) {
        if (c == Keys::Space)
            mark();
    };
    cmdListDelCancel.on.click = &frmDicto::unmark;
    cmdListDelOk.on.click = &frmDicto::deleteMarked;
}

void frmDicto::listAll()
{
    const BusyPointer busy;
    const QList<DicEntry> &table = dictionary.DicTable();
    lstKanji.clear();
    rows.clear();
    for (int e = 0; e < table.size(); ++e)
        for (int w = 0; w < table[e].words.size(); ++w) {
            lstKanji.add(rowOf(table[e].reading, table[e].words[w]));
            rows += {e, w};
        }
    lstKanji.setListIndex(0);
    listed = dictionary.changes;
    marked = 0;
    showMarked();
}

void frmDicto::showMarked()
{
    lblDicNumber.setCaption("登録数:" + QString::number(rows.size() - marked));
    cmdListDelCancel.setEnabled(marked);
    cmdListDelOk.setEnabled(marked);
}

void frmDicto::mark()
{
    const int row = lstKanji.listIndex();
    if (row < 0)
        return;
    QString text = lstKanji.item(row);
    const bool isMarked = text[0] == '*';
    text[0] = isMarked ? ' ' : '*';
    lstKanji.setItem(row, text);
    marked += isMarked ? -1 : 1;
    showMarked();
}

void frmDicto::unmark()
{
    for (int row = 0; row < rows.size(); ++row)
        if (QString text = lstKanji.item(row); text[0] == '*') {
            text[0] = ' ';
            lstKanji.setItem(row, text);
        }
    marked = 0;
    showMarked();
}

void frmDicto::deleteMarked()
{
    const BusyPointer busy;
    const int top = lstKanji.topIndex();                  // the list is made anew
    for (int row = int(rows.size()) - 1; row >= 0; --row) // the last first: the others keep their places
        if (lstKanji.item(row)[0] == '*')
            dictionary.remove(rows[row].entry, rows[row].word);
    markChanged();
    lstKanji.setTopIndex(top);
}

// ------------------------------------------------------------------------------------------------ menus

void frmDicto::wireMenu()
{
    const auto box = [this] { return dynamic_cast<TextBox *>(activeControl()); };
    const auto write = [this](TextBox &to, const QString &text) {
        &to == &txtDicWord ? to.setSelText(text) : keyin.SelText(text);
    };
    // The input method switches these items for the reading only; the word's box is not its own.
    mnuEdit.on.click = [box, this] {
        const bool isSelected = box() && box()->selLength() > 0;
        mnuCut.setEnabled(isSelected);
        mnuCopy.setEnabled(isSelected);
        mnuPaste.setEnabled(box() && Clipboard::hasText());
    };
    mnuCopy.on.click = [=] { Clipboard::setText(box()->selText()); };
    mnuCut.on.click = [=, this] {
        mnuCopy.click();
        write(*box(), {});
    };
    mnuPaste.on.click = [=] {
        Clipboard::paste([=](const QString &text) { write(*box(), basQuillon::CtrlEscape(text)); });
    };
    mnuStatus.on.click = [this] {
        mnuStatus.setChecked(!mnuStatus.checked());
        fit();
    };
    mnuReturn.on.click = cmdReturn.on.click = &frmDicto::cmdReturn_Click;
    cmdSave.on.click = [this] {
        const BusyPointer busy;
        basQuillon::DicSave();
        markChanged(); // other stations' words may have come in
    };
    sstDicto.on.gotFocus = sstDicto.on.click = &frmDicto::enterPage;
}
