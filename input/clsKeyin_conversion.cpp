// Readings into words, and the keys for it.
#include "clsKeyin.h"

#include "dictionary.h"
#include "frmDicto.h"

#include "shell/core/typing.h"
#include "shell/text/text_conversion.h"
#include "shell/windows/status_bar.h"

bool clsKeyin::DicStr(Conversion conversion)
{
    if (mode() != FieldMode::Text)
        return false;
    QString word;
    int found = 0;
    if (!typed.Pending.isEmpty() || dictionary.searched() == typed.LastYomi) // somebody else may have searched since
        found = dictionary.DicSearch(typed.Pending, word);
    const int shortest = field.MinYomi ? field.MinYomi : typing.ExwInp;
    if (conversion == Conversion::Automatic && typed.Pending.size() < shortest && !(found & DicWord::Forced))
        return false;
    if (!found && KeyCode == Keys::Space && typed.isWithoutKana())
        return false;
    if (!found && !typed.LastYomi.isEmpty() && !typed.isUnknown) {
        typed.takeBack();
        return false;
    }
    if (!found && isOneOf(KeyCode, Keys::Henkan, Keys::Kanji, Keys::Space)) {
        if (!typed.isUnknown) {
            leaveUnknown();
            return false;
        }
        found = DicRight(word);
    }
    return ApplyWord(word, found);
}

// Who converts each word by habit goes on typing, and must not find himself in the dictionary's window.
void clsKeyin::leaveUnknown()
{
    Half();
    typed.isUnknown = true;
    basQuillon::StatusMessage(control->form(),
                              "「" + typed.LastYomi + "」は辞書にありません。もう一度変換すると登録できます");
}

bool clsKeyin::ApplyWord(const QString &word, int found)
{
    const bool asked = isOneOf(KeyCode, Keys::Leaving, Keys::Enter, Keys::Kanji, Keys::Henkan) ||
                       (KeyCode == Keys::Space && typing.SpaceX);
    if (!found || field.readOnly || (found & DicWord::Manual && !asked))
        return false;
    Composition next = typed;
    if (next.Pending.isEmpty() && next.LastLen)
        next.writeInstead(word);
    else
        next.write(word);
    if (!fits(next, asked && KeyCode != Keys::Leaving))
        return false;
    typed = next;
    dirty = true;
    LastEditKind = Other;
    if (!isOneOf(KeyCode, Keys::Enter, Keys::Up, Keys::Down, Keys::PageUp, Keys::PageDown))
        KeyCode = Keys::None;
    return true;
}

void clsKeyin::commit(QString (*form)(const QString &))
{
    edit([&] {
        flushRoma();
        if (typed.Pending.isEmpty())
            return;
        typed.write(form ? form(typed.Pending) : typed.Pending);
        dirty = true;
        LastEditKind = Other;
        KeyCode = Keys::None;
    });
}

void clsKeyin::Katakana()
{
    commit(basQuillon::A2Z);
}
void clsKeyin::Hiragana()
{
    commit(basQuillon::A2Hira);
}

void clsKeyin::setKana(Kana kind)
{
    if (Suspended)
        return;
    switch (kind) {
    case Kana::Hiragana: return Hiragana();
    case Kana::Katakana: return Katakana();
    case Kana::HalfWidth: return Half();
    }
}

void clsKeyin::FepSwitch()
{
    edit([this] {
        flushRoma();
        typed.drop();
        typed.finish();
        KeyCode = Keys::None;
    });
    TextBox *const b = box();
    if (!b || !typing.ComInput)
        return;
    if (!typing.InputFep)
        b->setImeMode(Ime::Off); // What was composed still comes in as text at this point.
    typing.InputFep = !typing.InputFep;
    setIme(*b);
    fitStatusBar();
}

void clsKeyin::autoX()
{
    if (!typing.InputFep)
        return;
    edit([this] { flushRoma(); });
    typing.InputAuto = !typing.InputAuto;
    basQuillon::KanaIndicator(StatusBar::Automatic);
    KeyCode = Keys::None;
}

void clsKeyin::RomaKanaSwap()
{
    if (!typing.InputFep || (mode() != FieldMode::Text && mode() != FieldMode::Kana))
        return;
    edit([this] {
        flushRoma();
        Composition next = typed;
        next.swapLetters(typing.InputRoma);
        if (next.Pending.isEmpty())
            typing.InputRoma = !typing.InputRoma;
        else if (fits(next))
            typed = next;
        basQuillon::KanaIndicator(StatusBar::KeyMode);
        KeyCode = Keys::None;
    });
}

// ------------------------------------------------------------------------------------------------ dictionary editor

void clsKeyin::runEditor(frmDicto &editor)
{
    show();
    Suspended = true; // The editor takes the focus, but the field keeps its reading.
    fepBefore = typing.InputFep;
    editor.showModal();
    if (Control *c = attached())
        tried([&] {
            c->setVisible(true);
            c->setFocus();
        });
}

// A word for the reading that the dictionary does not have: 0 when the user gives none.
int clsKeyin::DicRight(QString &word)
{
    const QString reading = typed.isUnknown ? typed.LastYomi : typed.Pending;
    auto &editor = the<frmDicto>();
    editor.open(control->form(), frmDicto::Word, reading);
    runEditor(editor);
    word = editor.txtDicWord.text().trimmed();
    if (!word.isEmpty() && editor.chkNumber.value())
        word.prepend(leadingDigits(reading));
    editor.unload();
    return !word.isEmpty();
}

void clsKeyin::DicRegX()
{
    if (mode() != FieldMode::Text || field.readOnly)
        return;
    edit([this] {
        flushRoma();
        if (!typed.isUnknown)
            typed.finish();
        QString word;
        const int found = DicRight(word);
        ApplyWord(word, found);
        KeyCode = Keys::None;
    });
}

void clsKeyin::DicDelX()
{
    edit([this] {
        flushRoma();
        auto &editor = the<frmDicto>();
        editor.open(control->form(), frmDicto::Search, typed.Pending.isEmpty() ? typed.LastYomi : typed.Pending);
        runEditor(editor);
        editor.unload();
        KeyCode = Keys::None;
    });
}
