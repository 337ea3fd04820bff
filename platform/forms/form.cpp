#include "form.h"

#include "array.h"
#include "focus.h"
#include "form_view.h"
#include "keys.h"
#include "menu_bar.h"
#include "router.h"
#include "screen.h"
#include "termination.h"
#include "user_font.h"
#include "platform/core/application.h"

namespace {

std::vector<Form *> loaded;              // They stand in the order of their loading.
std::vector<std::shared_ptr<Form>> held; // a loaded form lives
std::vector<Form *> modals;              // open ones, the topmost last

// What a window has around its client area, whatever the window manager draws.
constexpr Twips edge = 60, title = 345;

}

LoadedElements::LoadedElements(Control &container) : form(container.form())
{
    form.arrays.push_back(this);
}

LoadedElements::~LoadedElements()
{
    std::erase(form.arrays, this);
}

Form &nobodysForm()
{
    static Form nobody("", {}, 0, 0);
    return nobody;
}

Form::Form(const char *typeName, const QString &text, Twips innerWidth, Twips innerHeight, Border border)
    : Control(In(nullptr), typeName, {}, text, {.visible = false, .font = {.name = "ＭＳ Ｐゴシック"}}),
      Surface(static_cast<Control &>(*this)), type(typeName), window(this, {.border = border})
{
    owner = this;
    aspect.untouched().place = {0, 0, innerWidth + frame().width(), innerHeight + frame().height()};
}

Form::~Form()
{
    Focus::forget(*this);
    std::erase(loaded, this);
}

std::vector<std::shared_ptr<Form>> Form::all()
{
    std::vector<std::shared_ptr<Form>> forms;
    for (Form *f : loaded)
        forms.push_back(f->weak_from_this().expired() ? std::shared_ptr<Form>(std::shared_ptr<void>(), f)
                                                      : f->shared_from_this());
    return forms;
}

Form *Form::active()
{
    return Focus::activeForm();
}

Control *Form::control(const QString &name, int index) const
{
    for (Control *c : ownControls)
        if (c->number == index && c->id.compare(name, Qt::CaseInsensitive) == 0)
            return c;
    return nullptr;
}

void Form::adopt(Control &control)
{
    if (control.isPart())
        return;
    ownControls.push_back(&control);
    tabOrder.push_back(&control);
}

void Form::disown(Control &control)
{
    Focus::forget(control);
    std::erase(ownControls, &control);
    std::erase(tabOrder, &control);
}

void Form::retire(std::unique_ptr<Control> control)
{
    control->leave();
    if (handlers)
        retired.push_back(std::move(control));
}

// In its constructor nobody holds the form yet: what is set there is its design.
// A handler that goes on after it has unloaded its form does not load it anew.
void Form::touch()
{
    if (life == Life::Asleep && !handlers && !weak_from_this().expired())
        wake();
}

void Form::wake()
{
    if (life != Life::Asleep)
        return;
    life = Life::Loading;
    wasAwake = true;
    needApplication();
    loaded.push_back(this);
    if (const auto self = weak_from_this().lock())
        held.push_back(self);
    keep();
    for (Control *c : ownControls)
        c->keep();
    makeShown();
    for (size_t i = 0; i < ownControls.size(); ++i) // a component adds controls of its own
        View::make(*ownControls[i]);
    if (left() == 0 && top() == 0)
        centre();
    detail::runHandler(*this, "Load", [this] { onLoad(); });
    if (life == Life::Loading && fitToUserFont)
        fitToUserFont(*this);
    if (life == Life::Loading)
        life = Life::Awake;
}

void Form::load(At at)
{
    resumable(at, [this] { wake(); });
}

void Form::show(At at)
{
    resumable(at, [this] {
        const auto isOpen = [](const Form *f) { return f->aspect.untouched().visible; };
        if (!overModal && !modal && std::ranges::any_of(modals, isOpen))
            throw Error(Err::ModalOpen);
        wake();
        appear(Others::Usable);
    });
}

void Form::showModal(At at)
{
    resumable(at, [this] {
        if (modal)
            return appear(Others::Blocked);
        wake();
        if (life == Life::Asleep || Unattended::now())
            return; // It was unloaded by its own load event, or nobody is there to close it.
        const std::shared_ptr<Form> self = weak_from_this().lock();
        modal = true;
        modals.push_back(this);
        appear(Others::Blocked);
        {
            const Focus::Nested nested;
            while (aspect.untouched().visible)
                Router::wait();
        }
        std::erase(modals, this);
        modal = false;
    });
}

void Form::showAlone()
{
    wake();
    appear(Others::Blocked);
}

void Form::appear(Others others)
{
    if (life == Life::Asleep)
        return;
    auto &view = static_cast<FormView &>(*shown);
    const Focus::Running show;
    if (!visible()) {
        aspect->visible = true;
        detail::runHandler(*this, "Show", [this] { onShow(); });
        if (!shown || !visible())
            return;
        view.show(modal || others == Others::Blocked);
        if (!focused) {
            Control *first = Focus::next(*this, nullptr);
            if (first && defaultButton && first->isButton() && Focus::canTake(*defaultButton))
                first = defaultButton;
            if (first)
                Focus::set(*first);
        }
    }
    view.bringToFront();
    Focus::bringForward(*this);
}

void Form::hide()
{
    touch();
    if (!visible())
        return;
    const Focus::Running hide;
    aspect->visible = false;
    static_cast<FormView &>(*shown).hide();
    Focus::deactivate(*this);
    Router::wake();
}

void Form::setVisible(bool visible)
{
    if (visible)
        show();
    else
        hide();
}

bool Form::unload(CloseBy by)
{
    const std::shared_ptr<Form> self = weak_from_this().lock();
    if (Focus::activeForm() == this)
        Keys::finishComposing();
    if (life == Life::Asleep || life == Life::Leaving)
        return true;
    const Life before = std::exchange(life, Life::Leaving);
    bool cancel = false;
    detail::runHandler(*this, "QueryUnload", [&] { onQueryUnload(cancel, by); });
    if (!cancel)
        detail::runHandler(*this, "Unload", [&] { onUnload(cancel); });
    if (cancel) {
        life = before;
        return false;
    }
    const Focus::Running unload;
    sleep();
    return true;
}

void Form::sleep()
{
    static_cast<FormView &>(*shown).hide();
    for (Control *c : ownControls)
        Focus::forget(*c);
    Focus::forget(*this);
    focused = nullptr;
    Focus::deactivate(*this);
    for (Control *c : ownControls)
        View::release(std::move(c->shown));
    View::release(std::move(shown));
    bringBackDesign();
    life = Life::Asleep;
    std::erase(loaded, this);
    std::erase_if(held, [this](const auto &form) { return form.get() == this; });
    Router::wake();
}

void Form::bringBackDesign()
{
    for (LoadedElements *a : arrays)
        a->unloadAll();
    restore();
    for (Control *c : ownControls)
        c->restore();
    tabOrder = ownControls;
    menu = !MenuBar::heads(*this).empty();
}

// A handler that unloaded its form may have gone on setting this and that.
Form::Handler::~Handler()
{
    if (form.handlers == 1) { // still counted: what follows loads nothing
        std::exchange(form.retired, {}).clear();
        if (form.life == Life::Asleep && form.wasAwake)
            form.bringBackDesign();
    }
    --form.handlers;
}

void Form::activated()
{
    detail::runHandler(*this, "Activate", [this] { onActivate(); });
}

void Form::deactivated()
{
    detail::runHandler(*this, "Deactivate", [this] { onDeactivate(); });
}

// The menu bar belongs to the frame: it takes nothing from the inner size that was designed.
void Form::menuChanged()
{
    const bool wanted = !MenuBar::heads(*this).empty();
    if (wanted != menu) {
        menu = wanted;
        if (life == Life::Asleep) {
            aspect.untouched().place.height += (wanted ? 1 : -1) * Twips(menuBarHeight * twipsPerPixel);
        }
        else {
            shown->place();
            on.resize.raise(*this);
        }
    }
    if (shown)
        static_cast<FormView &>(*shown).updateMenu();
}

QSizeF Form::frame() const
{
    const QSizeF around = border() == Border::None ? QSizeF() : QSizeF(2 * edge, 2 * edge + title);
    return around + QSizeF(0, menu ? menuBarHeight * twipsPerPixel : 0);
}

QSizeF Form::innerSize() const
{
    return (QSizeF(width(), height()) - frame()).expandedTo({0, 0});
}

void Form::setInnerSize(Twips innerWidth, Twips innerHeight)
{
    place({left(), top(), Twips(innerWidth + frame().width()), Twips(innerHeight + frame().height())});
}

void Form::centre()
{
    move(Screen::left() + (Screen::width() - width()) / 2, Screen::top() + (Screen::height() - height()) / 2);
}

void Form::bringOntoScreen()
{
    const Place screen = Screen::around(*this);
    if (border() == Border::Sizable)
        place({left(), top(), std::min(width(), screen.width), std::min(height(), screen.height)});
    const Twips right = screen.left + screen.width - width(), low = screen.top + screen.height - height();
    move(std::max(std::min(left(), right), screen.left), std::max(std::min(top(), low), screen.top));
}

template<class T> void Form::setFlag(T &flag, T value)
{
    if (std::exchange(flag, value) != value && shown)
        static_cast<FormView &>(*shown).updateFlags();
}

void Form::setBorder(Border b)
{
    setFlag(window->border, b);
}
void Form::setControlBox(bool has)
{
    setFlag(window->controlBox, has);
}
void Form::setMinBox(bool has)
{
    setFlag(window->minBox, has);
}
void Form::setMaxBox(bool has)
{
    setFlag(window->maxBox, has);
}
void Form::setInTaskbar(bool stands)
{
    setFlag(window->inTaskbar, stands);
}
void Form::setTopMost(bool stays)
{
    setFlag(window->topMost, stays);
}

void Form::setWindowState(WindowState state)
{
    if (std::exchange(window->state, state) != state && shown && visible())
        static_cast<FormView &>(*shown).updateState();
}

void Form::restoreIfMinimised()
{
    if (windowState() == WindowState::Minimised)
        setWindowState(WindowState::Normal);
}

void Form::setShape(const QList<Cut> &cuts)
{
    touch();
    QRegion shape;
    for (const Cut &cut : cuts) {
        const QRegion part(QPolygonF(cut.corners).toPolygon());
        shape = cut.hole ? shape - part : shape + part;
    }
    if (!shown)
        return;
    if (cuts.isEmpty())
        shown->widget->clearMask();
    else
        shown->widget->setMask(shape.translated(0, menu ? menuBarHeight : 0));
}

void Form::setIcon(const Picture &picture)
{
    window->icon = picture;
    changed();
}

std::unique_ptr<Control::View> Form::makeView()
{
    return std::make_unique<FormView>(*this);
}
