// What each key does in the attached field.
#include "clsKeyin.h"

#include "field_rules.h"

#include "shell/core/membership.h"
#include "shell/core/typing.h"
#include "shell/text/plain_number.h"
#include "shell/text/text_conversion.h"
#include "shell/windows/status_bar.h"

#include "platform/dialogs/dialogs.h"
#include "platform/system/system.h"

// One step passes a whole line end.
static int caretAfter(const EditedText &text, int direction)
{
    const int start = direction < 0 ? text.caret - 2 : text.caret;
    const int step = start >= 0 && text.text.mid(start, 2) == "\r\n" ? 2 : 1;
    return std::clamp(text.caret + direction * step, 0, int(text.text.size()));
}

void clsKeyin::Down(Key &key)
{
    if (!attached())
        return;
    if (members.IdleCount < members.TimeOut)
        members.IdleCount = 0;
    if (ComboBox *list = dropDownList())
        return stepList(*list, key);
    const TextBox *const b = box();
    if (!b)
        return;
    Leng = int(b->text().size());
    Suspended = false;
    KeyCode = key.code;
    sft = key.shift;
    NumPad = KeyCode >= Keys::KeypadFirst && KeyCode <= Keys::KeypadLast;
    if (KeyCode == Keys::Kana || (KeyCode == Keys::CapsLock && sft & Keys::Ctrl))
        basQuillon::KanaIndicator(StatusBar::KeyMode);
    if (KeyCode == Keys::Zenkaku || (KeyCode == Keys::Kanji && sft & (Keys::Ctrl | Keys::Alt)))
        return FepSwitch();
    if (editKey())
        KeyCode = Keys::None;
    else if (isOwn())
        edit([this] { ownKey(); });
    else
        foreignKey();
    key.code = KeyCode;
    menuDisp();
}

// For windows without an edit menu: where there is one, its items take these keys.
bool clsKeyin::editKey()
{
    if (sft == Keys::Ctrl && (KeyCode == 'Z' || KeyCode == 'Q')) {
        undo(KeyCode == 'Q' ? History::Redo : History::Undo);
        return true;
    }
    const TextBox &b = *box();
    const bool pastes = (sft == Keys::Ctrl && KeyCode == 'V') || (sft == Keys::Shift && KeyCode == Keys::Insert);
    const bool cuts =
        b.selLength() && ((sft == Keys::Ctrl && KeyCode == 'X') || (sft == Keys::Shift && KeyCode == Keys::Delete));
    if (!pastes && !cuts) // The box copies by itself.
        return false;
    if (Flag == FieldMode::None || isLocked())
        return true;
    if (pastes) {
        Clipboard::paste([this](const QString &text) { SelText(text); });
        return true;
    }
    if (!b.passwordChar())
        Clipboard::setText(b.selText());
    edit([this] { remove(Forward); });
    return true;
}

void clsKeyin::stepList(ComboBox &list, Key &key) const
{
    if (!isOneOf(key.code, Keys::Space, Keys::Down, Keys::Up))
        return;
    const int count = list.count(), now = list.listIndex();
    if (!field.readOnly && count > 0)
        list.setListIndex(key.code == Keys::Space ? (now + 1) % count
                                                  : std::clamp(now + (key.code == Keys::Up ? -1 : 1), 0, count - 1));
    key.code = Keys::None;
}

// The system's own method has the field: only the key that ends that is ours.
void clsKeyin::foreignKey()
{
    const FuncKey &onOff = typing.FuncKeys[0];
    if (KeyCode == onOff.code && sft == onOff.shift)
        return FepSwitch();
    if (KeyCode == Keys::Enter) // a line end must not replace the text that the focus has selected
        box()->select(box()->selStart() + box()->selLength(), 0);
    if (field.readOnly && isOneOf(KeyCode, Keys::Back, Keys::Delete, Keys::Insert)) {
        KeyCode = Keys::None;
        isLocked();
    }
}

void clsKeyin::ownKey()
{
    if (KeyCode == Keys::Eisu && !sft) {
        KeyCode = Keys::None;
        flushRoma();
        return basQuillon::nextKeyMode();
    }
    if (Flag == FieldMode::None) {
        if (!isOneOf(KeyCode, Keys::Enter, Keys::Up, Keys::Down, Keys::Tab))
            KeyCode = Keys::None;
        return;
    }
    switch (KeyCode) {
    case Keys::Back: return remove(Backward);
    case Keys::Delete: return remove(Forward);
    case Keys::Tab:
    case Keys::Enter:
    case Keys::PageUp:
    case Keys::PageDown:
    case Keys::Up:
    case Keys::Down: return finishReading();
    case Keys::Kanji:
    case Keys::Henkan: return convert();
    case Keys::Muhenkan:
        Half();
        typed.finish();
        KeyCode = Keys::None;
        return;
    case Keys::End: return goTo(int(typed.text.text.size()));
    case Keys::Home: return goTo(0);
    case Keys::Left: return moveCaret(Backward);
    case Keys::Right: return moveCaret(Forward);
    case Keys::Insert:
        if (!typed.Pending.isEmpty() || sft)
            return;
        typing.InsertMode = !typing.InsertMode;
        KeyCode = Keys::None;
        return;
    case 'V':
    case 'W':
        if (field.readOnly && isLocked())
            KeyCode = Keys::None;
        return;
    default:
        if (KeyCode >= Keys::F1 && KeyCode <= Keys::F12)
            functionKey();
    }
}

void clsKeyin::functionKey()
{
    static constexpr void (clsKeyin::*actions[])() = {
        &clsKeyin::FepSwitch, &clsKeyin::autoX,    &clsKeyin::RomaKanaSwap, &clsKeyin::DicRegX,
        &clsKeyin::DicDelX,   &clsKeyin::Katakana, &clsKeyin::Hiragana,     &clsKeyin::Half,
    };
    const auto isPressed = [this](const FuncKey &k) { return k.code == KeyCode && k.shift == sft; };
    const auto &keys = typing.FuncKeys;
    if (const auto key = std::ranges::find_if(keys, isPressed); key != keys.end())
        (this->*actions[key - keys.begin()])();
}

void clsKeyin::remove(Direction direction)
{
    KeyCode = Keys::None;
    if (mode() == FieldMode::Choice || isLocked())
        return;
    flushRoma();
    if (!typed.Pending.isEmpty())
        return direction == Backward ? typed.shorten() : void();
    typed.finish();
    EditedText &text = typed.text;
    if (isTemplate() && direction == Forward && !text.length())
        return text.select(0, int(text.text.size()));
    mark(Deleting);
    if (isTemplate())
        return TimeField::deleteBack(text, mode());
    if (!text.length())
        text.anchor = caretAfter(text, direction);
    text.insert({});
}

void clsKeyin::moveCaret(Direction direction)
{
    KeyCode = Keys::None;
    flushRoma();
    if (!typed.Pending.isEmpty())
        return direction == Backward ? typed.shorten() : void();
    typed.finish();
    LastEditKind = Other;
    EditedText &text = typed.text;
    if (sft & Keys::Shift)
        text.caret = caretAfter(text, direction);
    else if (text.length())
        text.select(direction == Backward ? text.start() : text.start() + text.length(), 0);
    else if (isTemplate())
        TimeField::move(text, mode(), direction);
    else
        text.select(caretAfter(text, direction), 0);
}

// With Shift the box selects by itself.
void clsKeyin::goTo(int place)
{
    flushRoma();
    if (!typed.Pending.isEmpty()) {
        if (KeyCode == Keys::Home)
            typed.drop();
        KeyCode = Keys::None;
        return;
    }
    typed.finish();
    LastEditKind = Other;
    if (sft & Keys::Shift)
        return;
    typed.text.select(place, 0);
    KeyCode = Keys::None;
}

// A key that leaves the field or its line: the reading becomes a word first.
void clsKeyin::finishReading()
{
    flushRoma();
    if (typed.Pending.isEmpty())
        return;
    const int key = KeyCode;
    const bool isWord = DicStr(Conversion::Asked);
    Half();
    KeyCode = key == Keys::Enter || (key == Keys::Tab && isWord) ? int(Keys::None) : key;
}

void clsKeyin::convert()
{
    flushRoma();
    if (!typed.Pending.isEmpty())
        typed.finish();
    if (!typed.Pending.isEmpty() || typed.LastLen)
        DicStr(Conversion::Asked);
    KeyCode = Keys::None;
}

// ------------------------------------------------------------------------------------------------ characters

void clsKeyin::Press(char16_t &ky, char16_t *ret)
{
    remark.clear();
    if (!box())
        return;
    char16_t made = ky;
    if (joinsEndedFigure(ky)) {
        tell("この欄では計算できません");
        ky = made = 0;
    }
    else if (field.readOnly) {
        if (ky >= Keys::Space)
            isLocked();
        ky = ky == Keys::Enter ? ky : 0;
    }
    else if (!isOwn() && ky != Keys::Enter) {
        const TextBox &b = *box();
        if (field.max && ky >= Keys::Space && b.text().size() - b.selLength() >= field.max) {
            ky = 0;
            beep();
        }
        dirty = true;
    }
    else {
        if (isTemplate())
            ky = basQuillon::Z2A(QChar(ky))[0].unicode();
        if (Flag == FieldMode::Date && isOneOf(ky, u'M', u'm', u'/')) {
            if (MonthDisp().isEmpty() && ky == '/') // There is no calendar.
                edit([this] { typeDate('/'); });
            made = 0;
        }
        else if (ky >= Keys::Space && Flag != FieldMode::None)
            edit([&] { made = typeKey(ky); });
        ky = 0;
    }
    if (ret)
        *ret = made;
    menuDisp();
}

bool clsKeyin::joinsEndedFigure(char16_t character)
{
    if (typed.isEnded)
        take();
    return typed.isEnded && character > Keys::Space &&
           !NumberField::isSignBehind(typed.text, basQuillon::plainInFormula(character));
}

char16_t clsKeyin::typeKey(char16_t character)
{
    QChar key = character;
    if (typing.InputEisu && !NumPad)
        key = kanaOfKey(key, KeyCode, sft & Keys::Shift);
    KeyCode = character;
    if (character == Keys::Space) {
        mode() == FieldMode::Choice ? nextChoice() : typeBlank();
        return character;
    }
    switch (mode()) {
    case FieldMode::Text: return typeReading(key);
    case FieldMode::Kana: return typeKana(key);
    case FieldMode::Number: return typeNumber(digitOfKana(basQuillon::plainInFormula(key.unicode())));
    case FieldMode::Date: return typeDate(digitOfKana(key));
    case FieldMode::Time:
        key = digitOfKana(key);
        if (key < '0' || key > '9')
            return 0;
        mark(Typing);
        TimeField::type(typed.text, mode(), key);
        return key.unicode();
    case FieldMode::None:
    case FieldMode::Choice:
    case FieldMode::Alphanumeric:
    case FieldMode::Ime:
    case FieldMode::Password: break;
    }
    return 0;
}

void clsKeyin::nextChoice()
{
    const QString choice = field.choices[(field.choices.indexOf(typed.text.text) + 1) % field.choices.size()];
    mark(Choice);
    typed = Composition({choice, 0, int(choice.size())});
}

void clsKeyin::typeBlank()
{
    if (mode() == FieldMode::Number)
        return beep();
    if (isTemplate()) {
        mark(Typing);
        return TimeField::type(typed.text, mode(), ' ');
    }
    flushRoma();
    const bool asked = typing.SpaceX && !(sft & Keys::Shift), separates = typed.isWithoutKana();
    if (asked && mode() == FieldMode::Text && (!typed.Pending.isEmpty() || typed.LastLen) &&
        (DicStr(Conversion::Asked) || !separates))
        return;
    const bool ends = !typed.Pending.isEmpty();
    if (ends)
        Half();
    if (!ends || separates) {
        Composition next = typed;
        next.write(" ");
        if (!fits(next))
            return;
        mark(Typing);
        typed = next;
        typed.finish();
    }
    if (typing.SpaceX)
        typed.finish();
}

char16_t clsKeyin::typeReading(QChar key)
{
    // What is no small letter ends the word in front of it, and the n that still waits belongs to that.
    if (typing.InputAuto && typed.romaji.waiting() == "n" && !key.isLower()) {
        flushRoma();
        DicStr(Conversion::Automatic);
    }
    const QString before = typed.Pending;
    if (!typeLetter(key) || typed.Pending.isEmpty() || typed.Pending == before)
        return 0;
    const char16_t first = typed.Pending[0].unicode();
    if (typing.InputAuto)
        DicStr(Conversion::Automatic);
    return first;
}

char16_t clsKeyin::typeKana(QChar key)
{
    const int place = typed.text.start();
    return typeLetter(key) && typed.text.caret > place ? typed.text.text[place].unicode() : u'\0';
}

bool clsKeyin::typeLetter(QChar key)
{
    const bool isRomaji = typing.InputRoma && (mode() == FieldMode::Text || startsWithOwnMethod(Flag));
    Composition next = typed;
    next.type(key, target(), isRomaji ? Composition::As::Romaji : Composition::As::Itself,
              mode() == FieldMode::Text && !typing.InsertMode);
    if (!fits(next))
        return false;
    mark(Typing);
    typed = next;
    typed.finish();
    return true;
}

char16_t clsKeyin::typeNumber(QChar key)
{
    typed.isEnded = NumberField::isSignBehind(typed.text, key);
    Composition next = typed;
    const bool isTaken = NumberField::type(next.text, key);
    if (!isTaken && !typed.isEnded && key != ',') {
        tell("「" + QString(key) + "」は数字の欄には入りません");
        return 0;
    }
    if (!isTaken || !fits(next, false)) {
        beep();
        return 0;
    }
    mark(Typing);
    typed = next;
    return key.unicode();
}

char16_t clsKeyin::typeDate(QChar key)
{
    EditedText next = typed.text;
    if (key == '.' || key == '-')
        key = '/';
    if (key != '/' && !key.isLetterOrNumber())
        return 0;
    if (!typedDate.type(next, key)) {
        beep();
        return 0;
    }
    mark(Typing);
    typed.text = next;
    return key.unicode();
}

Composition::To clsKeyin::target() const
{
    return mode() == FieldMode::Text ? Composition::To::Reading : Composition::To::Text;
}
