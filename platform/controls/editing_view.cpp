#include "editing_view.h"

#include "platform/forms/form.h"
#include "platform/forms/keys.h"
#include "platform/system/system.h"

#include <QKeyEvent>
#include <QMenu>

void EditingView::type(char16_t character)
{
    change([&] { enter(character); });
}

void EditingView::focusGot()
{
    made.reset();
}

bool EditingView::editKey(const QKeyEvent &event)
{
    const Key key{Keys::code(event), Keys::shift(event.modifiers())};
    const auto is = [&](int shift, int code) { return key.shift == shift && key.code == code; };
    if (is(Keys::Ctrl, 'C') || is(Keys::Ctrl, Keys::Insert))
        copy();
    else if (is(Keys::Ctrl, 'X') || is(Keys::Shift, Keys::Delete))
        cut();
    else if (is(Keys::Ctrl, 'V') || is(Keys::Shift, Keys::Insert))
        paste();
    else if (is(Keys::Ctrl, 'Z'))
        undo();
    else if (is(Keys::Ctrl, 'A'))
        selectAll();
    else if (is(0, Keys::ContextMenu))
        offerMenu(widget->mapToGlobal(widget->rect().center()));
    else
        return false;
    return true;
}

void EditingView::copy()
{
    if (edited().length() && !rules().secret)
        Clipboard::setText(edited().selected());
}

void EditingView::cut()
{
    QString backspace = "\b";
    if (!edited().length() || !isAllowed(backspace))
        return;
    copy();
    change([this] { replaceSelection({}); });
}

void EditingView::paste()
{
    QString text = Clipboard::text();
    if (!rules().multiLine)
        text = text.section("\r\n", 0, 0, QString::SectionSkipEmpty);
    text.removeIf([](QChar c) { return c < ' ' && c != '\r' && c != '\n'; });
    if (const int most = rules().maxLength)
        text.truncate(most - (edited().text.size() - edited().length()));
    if (!text.isEmpty() && isAllowed(text))
        change([&] { replaceSelection(text); });
}

void EditingView::undo()
{
    if (rules().readOnly || made != edited().text)
        return;
    const QString text = earlier;
    made.reset();
    selectAll();
    change([&] { replaceSelection(text); });
    if (control)
        selectAll();
}

void EditingView::selectAll()
{
    edited().select(0, int(edited().text.size()));
    update();
}

// The handlers hear the text as if it were typed, and may change it. One that refuses a character refuses all: it may
// tell the user why, and should do so once.
bool EditingView::isAllowed(QString &text)
{
    if (rules().readOnly)
        return false;
    for (QChar &c : text) {
        if (c == '\r' || c == '\n')
            continue;
        c = Keys::offer(*control, c.unicode());
        if (!control || c.isNull())
            return false;
    }
    return true;
}

void EditingView::change(const std::function<void()> &action)
{
    const QString before = edited().text;
    action();
    if (!control || edited().text == before)
        return;
    if (made != before)
        earlier = before;
    made = edited().text;
}

void EditingView::offerMenu(QPoint globalPlace)
{
    if (!takesText())
        return;
    const bool writable = !rules().readOnly;
    const bool selected = edited().length() > 0;
    auto *const menu = new QMenu(widget->window());
    menu->setAttribute(Qt::WA_DeleteOnClose);
    const auto add = [&](const QString &caption, bool enabled, const std::function<void()> &action) {
        menu->addAction(caption, widget.data(), action)->setEnabled(enabled);
    };
    add("元に戻す(&U)", writable, [this] { press(Qt::CTRL | Qt::Key_Z); });
    menu->addSeparator();
    add("切り取り(&T)", writable && selected, [this] { press(Qt::CTRL | Qt::Key_X); });
    add("コピー(&C)", selected && !rules().secret, [this] { press(Qt::CTRL | Qt::Key_C); });
    add("貼り付け(&P)", writable && Clipboard::hasText(), [this] { press(Qt::CTRL | Qt::Key_V); });
    add("削除(&D)", writable && selected, [this] { press(Qt::Key_Delete); });
    menu->addSeparator();
    add("すべて選択(&A)", !edited().text.isEmpty(), [this] {
        if (control)
            selectAll();
    });
    menu->popup(globalPlace);
}

// The menu presses keys, so that whoever guards the field against a key guards it against the menu too.
void EditingView::press(QKeyCombination keys)
{
    if (!control || control->form().activeControl() != control)
        return;
    const std::shared_ptr<Form> held = control->form().weak_from_this().lock();
    Form &form = control->form();
    for (const QEvent::Type stroke : {QEvent::KeyPress, QEvent::KeyRelease}) {
        QKeyEvent event(stroke, keys.key(), keys.keyboardModifiers());
        Keys::handle(form, event);
    }
}
