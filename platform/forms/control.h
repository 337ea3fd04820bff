// What every control has. A control is a plain object, a member of its form, that owns its state;
// the widget is only its view. Measures are twips: 15 to a pixel, 1440 to an inch.
#pragma once

#include "event.h"
#include "key_codes.h"
#include "platform/core/errors.h"
#include "platform/graphics/color.h"
#include "platform/graphics/font.h"
#include "platform/graphics/picture.h"

#include <concepts>
#include <memory>
#include <QSizeF>
#include <QString>
#include <QStringList>
#include <vector>

using Twips = float;

template<class T>
concept Number = std::integral<T> || std::floating_point<T>;

struct Place {
    Twips left = 0, top = 0, width = 0, height = 0;
    constexpr Place() = default;
    constexpr Place(Number auto l, Number auto t, Number auto w, Number auto h)
        : left(Twips(l)), top(Twips(t)), width(Twips(w)), height(Twips(h))
    {}
    bool operator==(const Place &) const = default;
};

enum class Align : quint8 { Default, Left, LeftBottom, Center = 4, CenterBottom, Right = 7, RightBottom };
enum class Bars { None, Horizontal, Vertical, Both };
enum class Pointer { Default, Arrow, Cross, Text, SizeAll = 5, SizeNESW, SizeNS, SizeNWSE, SizeWE, UpArrow, Busy };
enum class Ime { AsItIs = 0, Off = 3, Hiragana = 4, KatakanaHalf = 6 };

struct Key {
    int code;  // A Keys::Code. A handler swallows the key by setting it to Keys::None.
    int shift; // Keys::Shift, Keys::Ctrl and Keys::Alt are its bits.
};
struct Mouse {
    int button; // A MouseButton; in a move, all that are held.
    int shift;
    double x, y; // They are in the receiver's scale, and may lie outside it while it holds the press.
};
struct Drop {
    Control *source; // It is null for what comes from outside the program.
    double x, y;
    QString text;
    QStringList files;
};
struct Wheel {
    int delta; // A notch is 120, positive away from the user.
    double x, y;
};

struct ControlEvents {
    Event<> click{"Click"}, dblClick{"DblClick"}, change{"Change"}, resize{"Resize"};
    Event<> gotFocus{"GotFocus"}, lostFocus{"LostFocus"}, dropDown{"DropDown"};
    Event<Key &> keyDown{"KeyDown"}, keyUp{"KeyUp"};
    Event<char16_t &> keyPress{"KeyPress"};
    Event<const Mouse &> mouseDown{"MouseDown"}, mouseMove{"MouseMove"}, mouseUp{"MouseUp"};
    Event<const Drop &> drop{"DragDrop"};
    Event<const Wheel &> wheel{"Wheel"};
    virtual ~ControlEvents() = default;
};

// Designed properties beyond place and caption: {.listOnly = true, .back = White}
struct Extra {
    int index = -1;
    bool visible = true, enabled = true, tabStop = true;
    bool autoSize = false, wordWrap = false, transparent = false, stretch = false;                // labels, images
    bool multiLine = false, readOnly = false, listOnly = false, sorted = false, multiple = false; // texts and lists
    bool isDefault = false, isCancel = false;                                                     // buttons
    int border = -1, value = 0, maxLength = 0;
    Align align = Align::Default;
    Ime ime = Ime::AsItIs;
    Pointer pointer = Pointer::Default;
    Color back = notSet, fore = notSet;
    Font font = {};
    QString toolTip = {}, tag = {}, picture = {};
    char16_t passwordChar = 0;
    std::shared_ptr<ControlEvents> events = {}; // shared by the elements of an array

    // For constructors: what a kind of control has when its row does not say otherwise.
    Extra colored(Color backColor, Color foreColor = SystemColor::WindowText) const;
    template<class Events> Extra with() const
    {
        Extra e = *this;
        if (!e.events)
            e.events = std::make_shared<Events>();
        return e;
    }
};

class TabControl;
struct In { // where a control stands: {this}, {Frame1}, {{tabs, 2}}
    Control *container;
    int page = -1;
    bool part = false; // The parts of a component keep their names to themselves.
    In(Control *c) : container(c) {}
    In(Control &c) : container(&c) {}
    In(TabControl &tabs, int tabPage);
    In(Control *c, int tabPage) : container(c), page(tabPage) {}
};

// State of a control that comes back as it was designed when its form is unloaded:
//
//     struct Look { Align align; bool wrap; };
//     Kept<Look> aspect{this, {Align::Left, false}};
//
// Reaching it loads the form.
class KeptState {
public:
    KeptState(const KeptState &) = delete;

protected:
    explicit KeptState(Control *owner);
    virtual ~KeptState() = default;
    void touch() const;

private:
    friend class Control;
    virtual void keep() = 0;
    virtual void restore() = 0;
    virtual void copy(const KeptState &design) = 0;
    Control *owner;
    KeptState *next;
};

template<class T> class Kept final : KeptState {
public:
    Kept(Control *control, T design) : KeptState(control), now(std::move(design)) {}
    T &operator*() { return touch(), now; }
    const T &operator*() const { return touch(), now; }
    T *operator->() { return &**this; }
    const T *operator->() const { return &**this; }
    T &untouched() { return now; } // This does not load the form.
    const T &untouched() const { return now; }

private:
    void keep() override { designed = now; }
    void restore() override { now = designed; }
    void copy(const KeptState &design) override { now = static_cast<const Kept &>(design).designed; }
    T now, designed{};
};

class Control {
public:
    using Events = ControlEvents;
    Events &on; // the elements of an array share theirs

    Control(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    Control(const Control &) = delete;
    virtual ~Control();

    QString name() const { return id; }
    int index() const { return number; } // It is -1 outside an array.
    virtual const char *typeName() const = 0;
    virtual bool isButton() const { return false; }
    Form &form() const { return *owner; }
    Control *container() const { return aspect.untouched().container; } // A form has none.
    bool isPart() const { return part; }                                // It belongs to a component, not to the form.
    int page() const { return aspect.untouched().page; } // The page of the tab control that it stands on.
    void setContainer(In);                               // Its place keeps its numbers.
    const std::vector<Control *> &contained() const { return inside; }
    bool contains(const Control *) const; // It looks to any depth, and contains itself.

    QString caption() const { return aspect->caption; }
    virtual void setCaption(const QString &text) { set(aspect->caption, text); }
    QString tag() const { return aspect->tag; }
    void setTag(const QString &text) { aspect->tag = text; }
    QString toolTip() const { return aspect->toolTip; }
    void setToolTip(const QString &);

    Twips left() const { return aspect->place.left; }
    Twips top() const { return aspect->place.top; }
    Twips width() const { return aspect->place.width; }
    Twips height() const { return aspect->place.height; }
    void setLeft(Twips v) { place({v, top(), width(), height()}); }
    void setTop(Twips v) { place({left(), v, width(), height()}); }
    // A size below 0, or too large, is Err::BadValue.
    void setWidth(Twips v, At at = {}) { place({left(), top(), v, height()}, at); }
    void setHeight(Twips v, At at = {}) { place({left(), top(), width(), v}, at); }
    Place place() const { return aspect->place; }
    virtual void place(const Place &, At = {});
    void move(Twips l, Twips t) { place({l, t, width(), height()}); }
    virtual QSizeF innerSize() const { return {width(), height()}; } // The edges do not count.

    bool visible() const { return aspect->visible; } // These are its own flags, whatever its containers do.
    bool enabled() const { return aspect->enabled; }
    bool tabStop() const { return aspect->tabStop; }
    virtual void setVisible(bool);
    void setEnabled(bool);
    void setTabStop(bool stop) { aspect->tabStop = stop; }
    int tabIndex() const;
    void setTabIndex(int);
    bool takesNoFocus = false; // Neither a click nor anything else gives it the focus.
    void setFocus(At = {});    // For a hidden or disabled control it is Err::BadCall.
    bool hasFocus() const;
    void toFront();
    void toBack();
    void refresh(); // It paints at once.

    Color backColor() const { return aspect->back; }
    Color foreColor() const { return aspect->fore; }
    void setBackColor(Color c) { set(aspect->back, c); }
    void setForeColor(Color c) { set(aspect->fore, c); }
    Font font() const;
    void setFont(const Font &);
    int border() const { return aspect->border; }
    void setBorder(int border) { set(aspect->border, border); }
    void setPointer(Pointer);

    void beginDrag(); // Call it from a mouse move. The drop event will name this control.

    class View;                                // The widget's side is private to the platform: see view.h.
    View *view() const { return shown.get(); } // It is null while the form is not loaded.

protected:
    virtual std::unique_ptr<View> makeView(); // A control that is never seen makes none.
    virtual void changed();                   // Shows the state after it has changed.
    virtual void containerResized() {}
    virtual void unloading() {} // An element of an array goes while its form stays.

    // For setters: stores a value; if it is new, shows it and returns true.
    template<class T> bool set(T &field, const std::type_identity_t<T> &value)
    {
        if (field == value)
            return false;
        field = value;
        changed();
        return true;
    }

private:
    friend class Form;
    friend class KeptState;
    friend class View;
    friend class ComponentView;
    template<class> friend class Array;
    struct Look {
        Place place;
        Control *container = nullptr;
        int page = -1;
        QString caption, tag, toolTip;
        bool visible = true, enabled = true, tabStop = true;
        int border = -1;
        Color back = notSet, fore = notSet;
        Font font;
        Pointer pointer = Pointer::Default;
    };
    void keep() const;
    void restore();
    void leave();
    void fontChanged();
    In designedIn() const { return {container(), aspect.untouched().page}; }
    void join(const Control &model); // Enters a loaded form, hidden, with the design of another of its class.
    void makeShown();

    const std::shared_ptr<Events> events;
    Form *owner = nullptr;
    const QString id;
    const int number;
    const bool part;
    KeptState *kept = nullptr;
    std::vector<Control *> inside;
    std::unique_ptr<View> shown;
    Kept<Look> aspect;
};
