// Windows. A form's object lives on while loading and unloading are states of it: the first touch of a
// control loads it, unloading brings back the designed values, its own fields stay readable.
#pragma once

#include "control.h"
#include "surface.h"
#include "window_state.h"

#include <memory>
#include <vector>

enum class CloseBy { ControlMenu, Code, System };
enum class Border { None, Fixed, Sizable, Dialog, FixedTool, SizableTool };

class Form : public Control, public Surface, public std::enable_shared_from_this<Form> {
public:
    Form(const char *typeName, const QString &caption, Twips innerWidth, Twips innerHeight, Border = Border::Sizable);
    ~Form() override;
    const char *typeName() const final { return type; }
    virtual QString role() const { return type; } // A new session knows the window by it, and puts it where it stood.

    bool hasMenu() const { return menu; }
    bool isLoaded() const { return life != Life::Asleep; }
    void load(At = {});
    void show(At = {});      // A visible form comes to the front. During a modal one it is Err::ModalOpen.
    void showModal(At = {}); // It returns when the form is hidden or unloaded.
    void showAlone();        // It keeps the user from all other windows until it is hidden, but returns at once.
    void hide();
    bool unload(CloseBy = CloseBy::Code); // False: the form has refused.

    bool keyPreview = false, overModal = false;
    Control *defaultButton = nullptr, *cancelButton = nullptr;
    Control *activeControl() const { return focused; }

    void setVisible(bool) override;
    QSizeF innerSize() const override;
    void setInnerSize(Twips width, Twips height);
    void centre();
    void bringOntoScreen();
    WindowState windowState() const { return window->state; }
    void setWindowState(WindowState);
    void restoreIfMinimised();
    Border border() const { return window->border; }
    void setBorder(Border);
    bool controlBox() const { return window->controlBox; }
    bool minBox() const { return window->minBox; }
    bool maxBox() const { return window->maxBox; }
    bool inTaskbar() const { return window->inTaskbar; }
    bool topMost() const { return window->topMost; }
    void setControlBox(bool);
    void setMinBox(bool);
    void setMaxBox(bool);
    void setInTaskbar(bool);
    void setTopMost(bool);
    Picture icon() const { return window->icon; }
    void setIcon(const Picture &);
    struct Cut {
        QList<QPointF> corners;
        bool hole = false;
    };
    void setShape(const QList<Cut> &pixels);

    const std::vector<Control *> &controls() const { return ownControls; }
    // Letter case does not matter. It is null if there is none.
    Control *control(const QString &name, int index = -1) const;
    template<class T> T *find(const QString &called, int index = -1)
    {
        return dynamic_cast<T *>(control(called, index));
    }

    class Handler { // a running one: the form is not loaded again by a touch
    public:
        explicit Handler(Form &f) : form(f) { ++form.handlers; }
        ~Handler();
        Handler(const Handler &) = delete;

    private:
        Form &form;
    };
    static std::vector<std::shared_ptr<Form>> all(); // the loaded ones, in load order
    static Form *active();

    void popUp(class MenuItem &head, double x, double y, MenuItem *bold = nullptr);

protected:
    virtual void onLoad() {}
    virtual void onShow() {}
    virtual void onActivate() {}
    virtual void onDeactivate() {}
    virtual void onQueryUnload([[maybe_unused]] bool &cancel, CloseBy) {}
    virtual void onUnload([[maybe_unused]] bool &cancel) {}
    std::unique_ptr<View> makeView() override;

private:
    friend class Control;
    friend class FormView;
    friend class Focus;
    friend class KeptState;
    friend class LoadedElements;
    template<class> friend class Array;
    friend class MenuItem;
    enum class Life { Asleep, Loading, Awake, Leaving };
    struct WindowLook {
        Border border = Border::Sizable;
        WindowState state = WindowState::Normal;
        bool controlBox = true, minBox = true, maxBox = true, inTaskbar = true, topMost = false;
        Picture icon;
    };
    void touch(); // the first one loads
    void wake();
    enum class Others { Usable, Blocked };
    void appear(Others);
    void sleep();
    void bringBackDesign();
    void activated();
    void deactivated();
    void adopt(Control &);
    void disown(Control &);
    void retire(std::unique_ptr<Control>);
    void menuChanged();
    QSizeF frame() const; // what outer sizes have more than inner ones
    template<class T> void setFlag(T &flag, T value);

    const char *const type;
    Life life = Life::Asleep;
    int handlers = 0; // running ones
    bool modal = false, menu = false, wasAwake = false;
    std::vector<Control *> ownControls, tabOrder;
    std::vector<std::unique_ptr<Control>> retired; // elements that left while handlers were running
    std::vector<class LoadedElements *> arrays;
    Control *focused = nullptr, *watcher = nullptr; // the component that holds the focus
    Kept<WindowLook> window;
};

// The default instance of a form's class; further ones: std::make_shared<F>().
template<class F> F &the()
{
    static const auto instance = std::make_shared<F>();
    return *instance;
}

// What another folder may ask of a form, by interface: as<MemoOwner>(form), null when it has no such side.
template<class Interface> Interface *as(Form *form)
{
    return dynamic_cast<Interface *>(form);
}

// A reference that does not keep its form; using it when the form is gone is Err::NoObject.
template<class F> class Ref {
public:
    Ref() = default;
    Ref(const std::shared_ptr<F> &f) : form(f) {}
    explicit operator bool() const { return !form.expired(); }
    std::shared_ptr<F> lock() const { return form.lock(); }
    F *operator->() const
    {
        const auto held = form.lock();
        if (!held)
            fail(Err::NoObject);
        return held.get();
    }

private:
    std::weak_ptr<F> form;
};
