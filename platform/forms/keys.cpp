#include "keys.h"

#include "explained.h"
#include "focus.h"
#include "form.h"
#include "ime_result.h"
#include "key_queue.h"
#include "menu_bar.h"
#include "patience.h"
#include "screen.h"
#include "view.h"
#include "platform/core/application.h"
#include "platform/values/foreign_text.h"

#include <map>
#include <optional>
#include <QGuiApplication>
#include <QInputMethod>
#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QTimer>

namespace {

// A key from its press to its release: what counted when it went down counts until it is up.
struct Press {
    Form *form;
    bool preview;
    Control *defaultButton, *cancelButton;
    int code, shift;
    bool taken = false; // The menu has taken it, so its release is nobody's business either.
};
std::map<quint32, Press> pressed; // A key is known by its place on the keyboard.
std::map<int, bool> toggles;

// What is being composed in the system's input method.
struct {
    QPointer<QWidget> field;
    QString text;
} composed;
bool isFinishing = false;
QString finished; // The input method may write it once more.

struct Named {
    int key, code;
};
// clang-format off
constexpr Named named[] = {
    {Qt::Key_Backspace,         Keys::Back},        {Qt::Key_Tab,               Keys::Tab},
    {Qt::Key_Backtab,           Keys::Tab},         {Qt::Key_Return,            Keys::Enter},
    {Qt::Key_Enter,             Keys::Enter},       {Qt::Key_Shift,             Keys::ShiftKey},
    {Qt::Key_Control,           Keys::CtrlKey},     {Qt::Key_Alt,               Keys::AltKey},
    {Qt::Key_Pause,             Keys::Pause},       {Qt::Key_CapsLock,          Keys::CapsLock},
    {Qt::Key_Hiragana_Katakana, Keys::Kana},        {Qt::Key_Katakana,          Keys::Kana},
    {Qt::Key_Hiragana,          Keys::Kana},        {Qt::Key_Kana_Lock,         Keys::Kana},
    {Qt::Key_Kanji,             Keys::Kanji},       {Qt::Key_Escape,            Keys::Escape},
    {Qt::Key_Henkan,            Keys::Henkan},      {Qt::Key_Muhenkan,          Keys::Muhenkan},
    {Qt::Key_Space,             Keys::Space},       {Qt::Key_PageUp,            Keys::PageUp},
    {Qt::Key_PageDown,          Keys::PageDown},    {Qt::Key_End,               Keys::End},
    {Qt::Key_Home,              Keys::Home},        {Qt::Key_Left,              Keys::Left},
    {Qt::Key_Up,                Keys::Up},          {Qt::Key_Right,             Keys::Right},
    {Qt::Key_Down,              Keys::Down},        {Qt::Key_Print,             Keys::Print},
    {Qt::Key_Insert,            Keys::Insert},      {Qt::Key_Delete,            Keys::Delete},
    {Qt::Key_Help,              Keys::Help},        {Qt::Key_Clear,             Keys::Clear},
    {Qt::Key_Meta,              Keys::LeftSuper},   {Qt::Key_Super_L,           Keys::LeftSuper},
    {Qt::Key_Super_R,           Keys::RightSuper},  {Qt::Key_Menu,              Keys::ContextMenu},
    {Qt::Key_NumLock,           Keys::NumLock},     {Qt::Key_ScrollLock,        Keys::ScrollLock},
    {Qt::Key_Eisu_toggle,       Keys::Eisu},        {Qt::Key_Zenkaku_Hankaku,   Keys::Zenkaku},
};
// clang-format on

// On a busy machine the repeats of a held key come as releases and presses of one moment:
// a release counts when no such press has followed.
struct Release {
    QPointer<QWidget> window;
    quint32 place;
    std::unique_ptr<QKeyEvent> event;
};
std::optional<Release> late;

// Characters as a Japanese keyboard has them: those of one key share its code.
struct Typed {
    const char *characters;
    int code;
};
// clang-format off
constexpr Typed typedKeys[] = {
    {"1!",  '1'},                {"2\"", '2'},                {"3#",  '3'},
    {"4$",  '4'},                {"5%",  '5'},                {"6&",  '6'},
    {"7'",  '7'},                {"8(",  '8'},                {"9)",  '9'},
    {":*",  Keys::Colon},        {";+",  Keys::Semicolon},    {",<",  Keys::Comma},
    {"-=",  Keys::Minus},        {".>",  Keys::Period},       {"/?",  Keys::Slash},
    {"@`",  Keys::AtSign},       {"[{",  Keys::LeftBracket},  {"\\|", Keys::Yen},
    {"]}",  Keys::RightBracket}, {"^~",  Keys::Caret},        {"_",   Keys::Ro},
};
// clang-format on
constexpr quint32 firstDigitKey = 10, roKey = 97; // where X11 has the digits' row and the key before right Shift
constexpr quint32 firstSignKey = 20;              // and what stands from there on; a layout of kana does not tell
constexpr QLatin1String signKeys("-^  QWERTYUIOP@[  ASDFGHJKL;:  ]ZXCVBNM,./");

quint32 placeOf(const QKeyEvent &event)
{
    return event.nativeScanCode() ? event.nativeScanCode() : quint32(event.key());
}

char16_t controlCharacter(const QKeyEvent &event)
{
    const bool isLetter = event.key() >= Qt::Key_A && event.key() <= Qt::Key_Z;
    return event.modifiers() & Qt::ControlModifier && isLetter ? char16_t(event.key() - Qt::Key_A + 1) : 0;
}

// Letters, digits and kana in half width, where a voiced kana has two characters.
QString narrow(const QString &text)
{
    static const std::map<QString, QChar> kana = [] {
        std::map<QString, QChar> forms{{"〜", u'~'}};
        for (char16_t half = u'｡'; half <= u'ﾟ'; ++half)
            forms[QString(QChar(half)).normalized(QString::NormalizationForm_KC)] = half;
        return forms;
    }();
    constexpr int toKatakana = u'ア' - u'あ';
    QString result;
    for (const QChar c : text) {
        const bool isHiragana = c >= u'ぁ' && c <= u'ゖ', isWide = c >= u'\u3000' && c < u'\u3100';
        const bool isAfterDigit = !result.isEmpty() && result.back().isDigit();
        if (c == u'−' || (c == u'ー' && isAfterDigit)) { // Input methods have either for the hyphen key.
            result += u'-';
            continue;
        }
        if (!isWide && c < u'！') {
            result += c;
            continue;
        }
        const QString katakana = isHiragana ? QChar(c.unicode() + toKatakana) : c;
        for (const QChar part : katakana.normalized(QString::NormalizationForm_KD)) {
            const auto half = kana.find(part);
            result += half == kana.end() ? part : half->second;
        }
    }
    return result;
}

// Keys that type kana type the narrow ones.
QString typedBy(const QKeyEvent &event)
{
    const QString text = event.text();
    const bool isKana = text.size() == 1 && text[0] > u'\u3000' && text[0] < u'\u3100';
    return isKana ? narrow(text).trimmed() : ForeignText::taken(text);
}

QString characters(const QKeyEvent &event)
{
    if (event.modifiers() & (Qt::AltModifier | Qt::MetaModifier))
        return {};
    switch (event.key()) {
    case Qt::Key_Tab:
    case Qt::Key_Backtab:
    case Qt::Key_Delete: return {};
    case Qt::Key_Return:
    case Qt::Key_Enter: return "\r";
    default: break;
    }
    if (const char16_t c = controlCharacter(event))
        return QChar(c);
    const QString typed = typedBy(event);
    const bool isCommand = event.modifiers() & Qt::ControlModifier && !typed.isEmpty() && typed[0] > u' ';
    return isCommand ? QString() : typed; // Ctrl+- is no minus sign.
}

// Whether its control is still there, after a handler that may have closed the form.
bool alive(const QPointer<QWidget> &widget)
{
    return widget && Control::View::of(widget)->control;
}

// What the handlers make of a character. It is 0 also when one of them has ended the control.
char16_t offered(Form &form, Control &control, bool preview, char16_t character)
{
    const QPointer<QWidget> widget = control.view() ? control.view()->widget : nullptr;
    if (preview && &control != &form)
        form.on.keyPress.raise(form, character);
    if (character && alive(widget))
        control.on.keyPress.raise(control, character);
    return alive(widget) ? character : 0;
}

void type(Form &form, Control *control, bool preview, const QString &text, bool isCommand = false)
{
    const QPointer<QWidget> widget = control && control->view() ? control->view()->widget : nullptr;
    composedToCome = text.size();
    for (const QChar c : text) {
        --composedToCome;
        const char16_t character = offered(form, *control, preview, c.unicode());
        if (!alive(widget))
            return;
        if (character && !isCommand)
            control->view()->type(character);
    }
}

bool usable(const Control *button)
{
    return button && Focus::canTake(*button);
}

// The control whose caption has the letter; a label gives it to the one after it.
bool callControl(Form &form, QChar letter)
{
    const int count = int(form.controls().size());
    const int from = form.activeControl() ? form.activeControl()->tabIndex() : -1;
    std::vector<Control *> order = form.controls();
    std::ranges::sort(order, {}, [&](const Control *c) { return (c->tabIndex() - from - 1 + count) % count; });
    for (Control *c : order) {
        const QWidget *widget = c->view() ? c->view()->widget.data() : nullptr;
        if (!widget || !widget->isVisible() || !widget->isEnabled() || !c->view()->hasAccessKey(letter))
            continue;
        Control *const target = Focus::canTake(*c) ? c : Focus::next(form, c);
        if (!target)
            continue;
        {
            const Focus::Running together;
            c->view()->aim(letter);
            if (Focus::canTake(*target))
                Focus::set(*target);
        }
        if (target == c && c->view())
            c->view()->click();
        return true;
    }
    return false;
}

// Where Alt + letter means both, a dialog's own button comes first, and in other windows the menu.
bool accessKey(Form &form, QChar letter)
{
    if (form.border() == Border::Dialog)
        return callControl(form, letter) || MenuBar::open(form, letter);
    return MenuBar::open(form, letter) || callControl(form, letter);
}

void keyDown(Form &form, Press &press, QKeyEvent &event)
{
    Key key{Keys::code(event), Keys::shift(event.modifiers())};
    Control *const control = form.activeControl() ? form.activeControl() : &form;
    Control::View *const view = control->view();

    const bool mayBeAccessKey = key.shift == Keys::Alt && event.key() >= Qt::Key_0 && event.key() <= Qt::Key_Z;
    if (MenuBar::shortcut(form, event) || (mayBeAccessKey && accessKey(form, QChar(event.key())))) {
        press.taken = true;
        return;
    }
    Control *button = view->clicksOn(key) ? control : nullptr;
    const bool isEnter = key.code == Keys::Enter && key.shift == 0 && !button,
               comesFirst = isEnter && view->takesEnter();
    if (isEnter && !comesFirst)
        button = press.defaultButton;
    if (key.code == Keys::Escape && key.shift == 0)
        button = press.cancelButton;
    if (key.code != ' ' && usable(button))
        return button->view()->click();

    const QPointer<QWidget> widget = view->widget;
    if (press.preview && control != &form)
        form.on.keyDown.raise(form, key);
    if (key.code && alive(widget))
        control->on.keyDown.raise(*control, key);
    if (!key.code || !alive(widget))
        return;
    if (comesFirst && !view->takesEnter() && usable(press.defaultButton))
        return press.defaultButton->view()->click(); // what was half typed is complete, and the key still there
    if (const auto *explained = as<Explained>(&form); explained && key.code == Keys::F1 && key.shift == 0)
        return explained->explain();
    if (key.code == Keys::Tab) {
        const bool moved = control != &form && form.activeControl() != control;
        Control *const next = moved || key.shift & (Keys::Ctrl | Keys::Alt)
                                  ? nullptr
                                  : Focus::next(form, form.activeControl(), key.shift & Keys::Shift);
        if (next)
            Focus::set(*next);
        return;
    }
    type(form, control, press.preview, characters(event), controlCharacter(event));
    if (!alive(widget))
        return;
    if (key.code == ' ' && view->clicksOn(key)) {
        view->down = true; // clicks when it is released
        view->widget->update();
    }
    view->key(event);
}

void keyUp(Form &form, const Press &press, const QKeyEvent &event)
{
    Key key{press.code, Keys::shift(event.modifiers())};
    Control *const control = form.activeControl() ? form.activeControl() : &form;
    const QPointer<QWidget> widget = control->view()->widget;
    if (press.preview && control != &form)
        form.on.keyUp.raise(form, key);
    if (key.code && alive(widget))
        control->on.keyUp.raise(*control, key);
    if (alive(widget) && key.code == ' ' && control->view()->clicksOn(key) && control->view()->down) {
        control->view()->down = false;
        widget->update();
        control->view()->click();
    }
}

void release(Form &form, quint32 place, const QKeyEvent &event)
{
    const auto entry = pressed.find(place);
    if (entry == pressed.end())
        return;
    const Press press = entry->second;
    pressed.erase(entry);
    if (press.form == &form && !press.taken && form.isLoaded())
        keyUp(form, press, event);
}

void finishLater(const QKeyEvent *released)
{
    QTimer::singleShot(Patience::heldKey, [released] {
        if (late && late->event.get() == released)
            KeyQueue::isRepeating() ? finishLater(released) : Keys::finishRelease();
    });
}

}

int Keys::shift(Qt::KeyboardModifiers m)
{
    return (m & Qt::ShiftModifier ? Shift : 0) | (m & Qt::ControlModifier ? Ctrl : 0) | (m & Qt::AltModifier ? Alt : 0);
}

int Keys::code(const QKeyEvent &event)
{
    int key = event.key();
    if (event.modifiers() & Qt::KeypadModifier) {
        if (key >= Qt::Key_0 && key <= Qt::Key_9)
            return Keypad0 + key - Qt::Key_0;
        const qsizetype at = key < 128 ? QStringView(u"*+,-./").indexOf(QChar(key)) : -1; // Enter has no character.
        if (at >= 0)
            return Multiply + int(at);
    }
    const quint32 place = event.nativeScanCode();
    if (place == roKey)
        return Ro;
    if (place >= firstDigitKey && place < firstDigitKey + 10)
        return '0' + int(place - firstDigitKey + 1) % 10;
    if (key >= 128 && key < Qt::Key_Escape && place >= firstSignKey && place - firstSignKey < quint32(signKeys.size()))
        key = signKeys[int(place - firstSignKey)].unicode();
    if ((key >= Qt::Key_0 && key <= Qt::Key_9) || (key >= Qt::Key_A && key <= Qt::Key_Z))
        return key;
    if (key >= Qt::Key_F1 && key <= Qt::Key_F24)
        return F1 + key - Qt::Key_F1;
    if (const auto *found = std::ranges::find(named, key, &Named::key); found != std::end(named))
        return found->code;
    if (key == Qt::Key_yen)
        return Yen;
    if (key < 128)
        for (const Typed &t : typedKeys)
            if (QLatin1String(t.characters).contains(QLatin1Char(char(key))))
                return t.code;
    return event.text().isEmpty() ? Keys::None : Keys::Unknown;
}

void Keys::forget(const QKeyEvent &event)
{
    pressed.erase(placeOf(event));
}

void Keys::handle(Form &form, QKeyEvent &event)
{
    const quint32 place = placeOf(event);
    const std::shared_ptr<Form> held = form.weak_from_this().lock();
    if (event.type() == QEvent::KeyRelease) {
        finishRelease();
        if (event.isAutoRepeat())
            return;
        if (!event.timestamp() || !form.isLoaded())
            return release(form, place, event);
        late = Release{form.view()->widget, place, std::unique_ptr<QKeyEvent>(event.clone())};
        finishLater(late->event.get());
        return;
    }
    const bool repeated =
        event.isAutoRepeat() || (late && late->place == place && late->event->timestamp() == event.timestamp());
    if (repeated)
        late.reset();
    finishRelease();
    Focus::settle();
    if (!form.isLoaded())
        return; // The key before this one has closed it.
    const Press fresh{&form,       form.keyPreview,         form.defaultButton, form.cancelButton,
                      code(event), shift(event.modifiers())};
    const auto entry = pressed.try_emplace(place, fresh).first;
    if (!repeated) {
        entry->second = fresh;
        const QString text = event.text();
        if (fresh.code != Keys::Kana)
            toggles[fresh.code] = !toggles[fresh.code];
        if (!text.isEmpty() && text[0].isLetter()) // X11 does not tell of this lock, but letters do
            toggles[Keys::Kana] = text[0].unicode() > 127;
    }
    if (entry->second.form != &form || (entry->second.taken && repeated))
        return; // still held from another window, or from a menu command
    Press press = entry->second;
    keyDown(form, press, event);
    if (const auto now = pressed.find(place); now != pressed.end())
        now->second.taken = press.taken;
}

char16_t Keys::offer(Control &control, char16_t character)
{
    return offered(control.form(), control, control.form().keyPreview, character);
}

bool Keys::isReleasePending()
{
    return late.has_value();
}

void Keys::finishRelease()
{
    if (!late)
        return;
    const Release r = std::exchange(late, std::nullopt).value();
    if (const Control::View *view = r.window ? Control::View::of(r.window) : nullptr; view && view->control)
        release(view->control->form(), r.place, *r.event);
}

// Also the keys of the stroke that is being handled, though the user may have let them go.
bool Keyboard::down(int code)
{
    needApplication();
    if (isOneOf(code, MouseButton::Left, MouseButton::Right, MouseButton::Middle))
        return QGuiApplication::mouseButtons() & Qt::MouseButtons(code);
    const int flag = code == Keys::ShiftKey  ? Keys::Shift
                     : code == Keys::CtrlKey ? Keys::Ctrl
                     : code == Keys::AltKey  ? Keys::Alt
                                             : 0;
    return Keys::shift(QGuiApplication::queryKeyboardModifiers()) & flag ||
           std::ranges::any_of(pressed, [&](const auto &p) { return p.second.code == code || p.second.shift & flag; });
}

bool Keyboard::toggled(int code)
{
    const auto found = toggles.find(code);
    return found != toggles.end() && found->second;
}

static void tellListener(Control &control, const QString &committed, const QString &composing)
{
    static QString reading;
    if (!committed.isEmpty()) {
        const ImeResult result{committed, reading.isEmpty() ? committed : std::exchange(reading, {})};
        imeListener(control, result);
    }
    const auto isKanji = [](QChar c) { return c.script() == QChar::Script_Han; };
    if (!composing.isEmpty() && std::ranges::none_of(composing, isKanji))
        reading = composing;
}

bool Keys::isComposing()
{
    return !composed.text.isEmpty();
}

// Some input methods write it when they are told to, others only when they are told to begin anew, and some drop it.
void Keys::finishComposing()
{
    if (!isComposing())
        return;
    const auto last = composed;
    const QScopedValueRollback finishing(isFinishing, true);
    finished.clear();
    QGuiApplication::inputMethod()->commit();
    if (finished.isEmpty())
        QGuiApplication::inputMethod()->reset();
    if (finished.isEmpty() && alive(last.field)) {
        QInputMethodEvent event;
        event.setCommitString(last.text);
        handle(*Control::View::of(last.field)->control, event);
    }
}

bool Keys::endsComposing(const QKeyEvent &event)
{
    return !isOneOf(code(event), None, ShiftKey, CtrlKey, AltKey, CapsLock, Kana, Kanji, Henkan, Muhenkan, LeftSuper,
                    RightSuper, NumLock, ScrollLock, Eisu, Zenkaku);
}

void Keys::handle(Control &control, QInputMethodEvent &event)
{
    static QPointer<QWidget> taking;
    const QString last = composed.text;
    composed = {control.view()->widget, event.preeditString()};
    const bool isGone = !last.isEmpty() && !isComposing() && event.commitString().isEmpty() && !isFinishing;
    const bool isDropped = isGone && KeyQueue::hasSwitchedMethod(); // The user has taken nothing back.
    const QString committed = isDropped ? last : event.commitString();
    if (isComposing())
        finished.clear();
    if (!committed.isEmpty()) {
        if (taking == control.view()->widget)
            return; // A handler has moved the focus, and Qt did not know yet that this text is committed.
        if (std::exchange(finished, isFinishing || isDropped ? committed : QString()) == committed)
            return;
    }
    if (control.view()->imeMode() == Ime::Off)
        return;
    const QScopedValueRollback running(taking, control.view()->widget);
    const bool isNarrow = control.view()->imeMode() == Ime::KatakanaHalf;
    const QString text = ForeignText::taken(isNarrow ? narrow(committed) : committed);
    QInputMethodEvent shown(event.preeditString(), event.attributes());
    const QPointer<QWidget> widget = control.view()->widget;
    control.view()->compose(shown);
    if (isGone)
        QGuiApplication::inputMethod()->reset(); // It may still hold what was taken back, and write it later.
    if (imeListener && alive(widget))
        tellListener(control, text, event.preeditString());
    if (alive(widget))
        type(control.form(), &control, control.form().keyPreview, text);
}
