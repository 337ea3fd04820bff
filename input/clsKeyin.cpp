#include "clsKeyin.h"

#include "dictionary_file.h"
#include "field_rules.h"

#include "shell/core/membership.h"
#include "shell/core/typing.h"
#include "shell/text/plain_number.h"
#include "shell/text/text_parts.h"
#include "shell/windows/status_bar.h"
#include "shell/windows/window_menus.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/menu.h"
#include "platform/system/system.h"
#include "platform/values/foreign_text.h"
#include "platform/values/value.h"

#include <QScopedValueRollback>

clsKeyin &keyin()
{
    static clsKeyin one;
    return one;
}

void installInputMethod()
{
    inputMethod = &keyin();
    DicLoad = basQuillon::DicLoad;
    DicSave = basQuillon::DicSave;
    ForeignText::missing = [] {
        if (Form *const form = Form::active())
            basQuillon::StatusMessage(*form, "使えない文字を〓にしました");
    };
}

Control *clsKeyin::attached() const
{
    const auto form = host.lock();
    return form && form->isLoaded() && std::ranges::count(form->controls(), control) ? control : nullptr;
}

ComboBox *clsKeyin::dropDownList() const
{
    auto *list = dynamic_cast<ComboBox *>(attached());
    return list && list->listOnly() ? list : nullptr;
}

// Numbers, dates, times and choices keep their rules whatever method is on.
bool clsKeyin::isOwn() const
{
    return typing.InputFep || (mode() != FieldMode::Text && mode() != FieldMode::Kana);
}

bool clsKeyin::isLocked() const
{
    if (!field.readOnly)
        return false;
    msgBox("書込み禁止です", Msg::Exclamation, "文字入力");
    if (Control *c = attached())
        tried([&] { c->setFocus(); });
    return true;
}

bool clsKeyin::accepts(const QString &text) const
{
    return isTemplate() ? TimeField::accepts(mode(), text) : mode() != FieldMode::Number || NumberField::accepts(text);
}

bool clsKeyin::fits(const Composition &next, bool tell) const
{
    if (!field.max || next.shown().text.size() <= std::max<qsizetype>(field.max, typed.shown().text.size()))
        return true;
    if (tell)
        msgBox("文字制限一杯です", Msg::Critical, "文字入力");
    return false;
}

// ------------------------------------------------------------------------------------------------ focus

void clsKeyin::GotFocus(Control &Dctr, const Field &f)
{
    remark.clear();
    if (std::exchange(Suspended, false) && &Dctr == attached()) {
        typing.InputFep = fepBefore;
        typing.InputControl = control;
        return show();
    }
    if (const TextBox *served = box();
        served == &Dctr && f.mode == field.mode && f.readOnly == field.readOnly && served->text() == typed.shown().text)
        return; // The focus has only been told anew, and the typing goes on.
    control = &Dctr;
    host = Dctr.form().weak_from_this();
    field = f;
    Flag = f.mode == FieldMode::Choice && f.choices.isEmpty() ? FieldMode::Text : f.mode;
    dirty = false;
    history = {};
    typed = {};
    typedDate = {field.from, field.until};
    LastEditKind = Other;
    typing.InputBusy = coloured = false;
    Leng = 0;

    for (int i = 0; auto *item = Dctr.form().find<MenuItem>("mnuXferSW", i); ++i)
        item->setChecked(basQuillon::ModeMatches(i, f.mode));
    basQuillon::enableMenu(&Dctr.form(), "mnuXfer", true);
    chooseMethod(f.mode);
    typing.InputControl = control;
    typing.InputBusy = true;
    if (TextBox *b = box())
        startTyping(*b);
    else if (const ComboBox *list = dropDownList())
        PreText = list->text();
    basQuillon::EditMenuEnable(Dctr.form(), Flag != FieldMode::None);
    menuDisp();
}

void clsKeyin::chooseMethod(FieldMode mode)
{
    const bool chosenByMenu = std::exchange(typing.InputReset, false);
    if (!typing.ComInput)
        typing.InputFep = false;
    else if (!chosenByMenu)
        typing.InputFep = startsWithOwnMethod(mode);
    fitStatusBar();
}

void clsKeyin::fitStatusBar() const
{
    Form &form = control->form();
    const auto *shown = form.find<MenuItem>("mnuStatus");
    if (auto *bar = form.find<StatusBar>("pctStatus"); bar && (shown ? shown->checked() : bar->visible()))
        basQuillon::StatusResize(*bar);
}

void clsKeyin::setIme(TextBox &b) const
{
    const Ime foreign = Flag == FieldMode::Kana && typing.InputRoma ? Ime::KatakanaHalf
                        : mode() == FieldMode::Text                 ? Ime::Hiragana
                                                                    : Ime::Off;
    b.setImeMode(isOwn() || field.readOnly ? Ime::Off : foreign);
}

void clsKeyin::startTyping(TextBox &b)
{
    original = b.text();
    if (!field.readOnly)
        b.setText(isTemplate() ? TimeField::filled(mode(), original) : basQuillon::withoutEnd(original));
    if (isOwn() && Flag == FieldMode::Kana)
        typing.InputRoma = true;
    PreText = b.text();
    assigned = b.assigned();
    Leng = int(PreText.size());
    if (!isOwn())
        history.save(PreText);
    if (isTemplate() && TimeField::accepts(mode(), PreText))
        b.setSelStart(mode() == FieldMode::Date ? 5 : 0);
    else if (halfTyped.field == &b && halfTyped.text.text == PreText)
        b.setSelStart(halfTyped.text.caret);
    else if (mode() == FieldMode::Number)
        b.selectAll(); // A figure is replaced also after a click. In a text that sets the caret.
    else
        b.select(0, Leng);
    halfTyped = {};
    setIme(b);
    take();
}

bool clsKeyin::LostFocus(int *ret)
{
    if (Suspended || !control)
        return false;
    bool changed = false;
    if (TextBox *b = box()) {
        if (!field.readOnly && !isTemplate() && isOwn())
            edit([this] {
                KeyCode = Keys::Leaving;
                flushRoma();
                if (!typed.Pending.isEmpty())
                    DicStr(Conversion::Automatic);
                Half();
                typed.text.text = basQuillon::withoutEnd(typed.text.text);
                if (mode() == FieldMode::Number && (typed.text.text == "-" || typed.text.text == "+")) {
                    typed.text.text = PreText; // A sign alone is no number yet.
                    beep();
                }
                typed.text.select(typed.text.start(), typed.text.length());
            });
        if (field.readOnly) {
            if (b->assigned() != assigned)
                PreText = b->assigned(); // the program has a new value for it
            if (b->text() != PreText)
                b->setText(PreText);
        }
        changed = !field.readOnly && (dirty || b->text() != PreText);
        if (changed && mode() == FieldMode::Date && TimeField::accepts(FieldMode::Date, b->text()))
            b->setText(TypedDate::completed(b->text()));
        if (ret && changed && mode() == FieldMode::Date && !isDate(b->text()))
            *ret = noDate;
        if (isTemplate() && !field.readOnly && !changed)
            b->setText(original); // The text goes back to the form that the window gave it.
        b->takesEnter = false;
        if ((changed || !b->selLength()) && b->form().visible() && b->form().activeControl() == b)
            halfTyped = {b, {b->text(), b->selStart(), b->selStart()}};
    }
    else if (const ComboBox *list = dropDownList()) {
        changed = !field.readOnly && (dirty || list->text() != PreText);
    }
    if (const auto form = host.lock())
        basQuillon::EditMenuEnable(*form, false);
    control = nullptr;
    host.reset();
    typed = {};
    history = {};
    typing.InputControl = nullptr;
    members.ProtectPath.clear();
    return changed;
}

// ------------------------------------------------------------------------------------------------ text

void clsKeyin::edit(const std::function<void()> &change)
{
    if (editing)
        return change();
    if (!box())
        return;
    {
        const QScopedValueRollback now(editing, true);
        take();
        change();
    }
    show();
}

// The user, the window or another program may have changed text or caret meanwhile.
void clsKeyin::take()
{
    const TextBox &b = *box();
    const EditedText known = typed.shown();
    const bool sameText = b.text() == known.text;
    if (sameText && (typed.isOpen() || (b.selStart() == known.start() && b.selLength() == known.length())))
        return;
    typed = Composition({b.text(), b.selStart(), b.selStart() + b.selLength()});
}

void clsKeyin::show()
{
    TextBox *b = box();
    if (!b)
        return;
    const EditedText now = typed.shown();
    const QString before = b->text();
    if (before != now.text) {
        const auto least = std::min(before.size(), now.text.size());
        qsizetype head = 0, tail = 0;
        while (head < least && before[head] == now.text[head])
            ++head;
        while (tail < least - head && before[before.size() - 1 - tail] == now.text[now.text.size() - 1 - tail])
            ++tail;
        b->select(int(head), int(before.size() - head - tail));
        b->setSelText(now.text.mid(head, now.text.size() - head - tail));
        if (!(b = box()) || typed.shown() != now)
            return; // a handler of the change went on from there
    }
    if (b->selStart() != now.start() || b->selLength() != now.length())
        b->select(now.start(), now.length());
    const bool reading = typed.isOpen();
    b->takesEnter = reading;
    if (reading == coloured)
        return;
    coloured = reading;
    if (reading)
        textColor = b->foreColor();
    b->setForeColor(reading ? typing.InputColor : textColor);
}

void clsKeyin::mark(EditKind kind)
{
    dirty = true;
    if (kind == LastEditKind && kind != Choice)
        return;
    LastEditKind = kind;
    history.save(typed.shown().text);
    basQuillon::enableMenu(host.lock().get(), "mnuUndo", true);
}

bool clsKeyin::undo(History way)
{
    TextBox *const b = box();
    if (!b || field.readOnly || Suspended)
        return false;
    QString text = b->text();
    if (!history.retrace(way, text))
        return false;
    LastEditKind = Other;
    dirty = true;
    typed = Composition({text, 0, int(text.size())});
    show();
    basQuillon::enableMenu(&b->form(), way == History::Redo ? "mnuUndo" : "mnuRedo", true);
    return true;
}

bool clsKeyin::takeBack()
{
    const TextBox *const b = box();
    if (!b || field.readOnly || Suspended || b->text() == PreText)
        return false;
    LastEditKind = Other;
    dirty = false;
    typed = Composition({PreText, 0, int(PreText.size())});
    typedDate = {};
    show();
    return true;
}

QString clsKeyin::SelText() const
{
    const TextBox *b = box();
    return b ? b->selText() : QString();
}

void clsKeyin::SelText(const QString &txt)
{
    remark.clear();
    if (Flag == FieldMode::None || mode() == FieldMode::Choice || field.readOnly)
        return;
    QString text = txt;
    if (mode() == FieldMode::Number)
        text = basQuillon::plainNumber(text).value_or(text.simplified());
    else if (text.contains('\r') || text.contains('\t'))
        text.remove('\t').remove('\r').remove('\n');
    edit([&] {
        Composition next(typed.shown());
        next.text.insert(text);
        if (isTemplate()) {
            const QString whole = text.trimmed().isEmpty() ? QString() : TimeField::filled(mode(), text);
            next.text.text = accepts(whole) ? whole : TimeField::filled(mode(), next.text.text);
        }
        if (!accepts(next.text.text))
            return tell("「" + text + "」は" + (isTemplate() ? "日付や時間" : "数字") + "として読めません");
        if (!fits(next))
            return;
        LastEditKind = Other;
        mark(Typing);
        LastEditKind = Other;
        typed = next;
    });
}

void clsKeyin::tell(const QString &text)
{
    beep();
    remark = text;
    basQuillon::StatusMessage(control->form(), text);
}

void clsKeyin::nfl(FieldMode mode)
{
    edit([this] {
        flushRoma();
        typed.keep();
    });
    Flag = mode;
    if (mode == FieldMode::Kana || mode == FieldMode::Alphanumeric)
        typing.InputRoma = mode == FieldMode::Kana;
}

void clsKeyin::MouseClick()
{
    TextBox *const b = box();
    if (!b || field.readOnly)
        return;
    if (typed.isOpen() && b->text() == typed.shown().text) {
        flushRoma(); // What was typed stays where it was, the caret where the mouse has put it.
        typed = Composition({typed.shown().text, b->selStart(), b->selStart() + b->selLength()});
        dirty = true;
        show();
    }
    typed.finish();
    typedDate = {field.from, field.until};
    menuDisp();
}

void clsKeyin::menuDisp() const
{
    const TextBox *b = box();
    if (!b)
        return;
    const bool selected = b->selLength() > 0;
    basQuillon::enableMenu(&b->form(), "mnuCut", selected && !field.readOnly);
    basQuillon::enableMenu(&b->form(), "mnuCopy", selected);
    basQuillon::enableMenu(&b->form(), "mnuPaste", Clipboard::hasText());
}
