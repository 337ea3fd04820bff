#include "control.h"

#include "focus.h"
#include "form.h"
#include "router.h"
#include "view.h"

#include <QCursor>

Extra Extra::colored(Color backColor, Color foreColor) const
{
    Extra e = *this;
    if (e.back == notSet)
        e.back = backColor;
    if (e.fore == notSet)
        e.fore = foreColor;
    return e;
}

KeptState::KeptState(Control *c) : owner(c), next(std::exchange(c->kept, this)) {}

void KeptState::touch() const
{
    owner->owner->touch();
}

Control::Control(In in, const char *name, const Place &p, const QString &text, const Extra &e)
    : on(e.events ? *e.events : *new Events), events(e.events ? e.events : std::shared_ptr<Events>(&on)),
      owner(in.container ? in.container->owner : nullptr), id(QString::fromUtf8(name)), number(e.index),
      part(in.part || (in.container && in.container->part)),
      aspect(this, {.place = p,
                    .container = in.container,
                    .page = in.page,
                    .caption = text,
                    .tag = e.tag,
                    .toolTip = e.toolTip,
                    .visible = e.visible,
                    .enabled = e.enabled,
                    .tabStop = e.tabStop,
                    .border = e.border,
                    .back = e.back == notSet ? SystemColor::Face : e.back,
                    .fore = e.fore == notSet ? SystemColor::WindowText : e.fore,
                    .font = e.font,
                    .pointer = e.pointer})
{
    if (!in.container)
        return; // a form
    in.container->inside.push_back(this);
    owner->adopt(*this);
}

Control::~Control()
{
    leave();
}

// Nobody finds it any more, though a handler of its own may still be running.
void Control::leave()
{
    View::release(std::move(shown));
    if (Control *from = container()) {
        std::erase(from->inside, this);
        if (!part) // a component may outlive the form
            owner->disown(*this);
        aspect.untouched().container = nullptr;
    }
    for (Control *c : std::exchange(inside, {}))
        c->aspect.untouched().container = nullptr;
}

std::unique_ptr<Control::View> Control::makeView()
{
    return nullptr;
}

void Control::makeShown()
{
    shown = makeView();
    if (!shown)
        return;
    const auto done = qScopeGuard([this] { shown->started(); });
    if (!shown->widget)
        return shown->update();
    const Look &l = aspect.untouched();
    shown->place();
    shown->widget->setEnabled(l.enabled);
    shown->widget->setToolTip(l.toolTip);
    if (l.pointer != Pointer::Default)
        shown->widget->setCursor(toQt(l.pointer));
    shown->update();
    if (!container())
        return;
    if (!l.visible)
        shown->widget->hide();
    else if (shown->widget->parentWidget()->isVisible())
        shown->widget->show();
    if (!shown->isGraphic())
        return;
    const auto isSolid = [this](const Control *c) {
        return c->part == part && c->shown && c->shown->widget && !c->shown->isGraphic();
    };
    if (const auto first = std::ranges::find_if(container()->inside, isSolid); first != container()->inside.end())
        shown->widget->stackUnder((*first)->shown->widget);
}

void Control::changed()
{
    if (shown)
        shown->update();
}

void Control::keep() const
{
    for (KeptState *k = kept; k; k = k->next)
        k->keep();
}

void Control::restore()
{
    Control *const before = container();
    for (KeptState *k = kept; k; k = k->next)
        k->restore();
    if (Control *designed = container(); designed != before) {
        std::erase(before->inside, this);
        designed->inside.push_back(this);
    }
}

void Control::join(const Control &model)
{
    owner->touch();
    if (!owner->isLoaded())
        model.keep();
    const Look own = aspect.untouched();
    const KeptState *from = model.kept;
    for (KeptState *k = kept; k; k = k->next, from = from->next)
        k->copy(*from);
    Look &l = aspect.untouched();
    l.container = own.container;
    l.page = own.page;
    l.visible = false;
    keep();
    if (owner->isLoaded())
        makeShown();
}

bool Control::contains(const Control *other) const
{
    while (other && other != this)
        other = other->container();
    return other;
}

void Control::setContainer(In in)
{
    if (aspect->container == in.container && aspect->page == in.page)
        return;
    std::erase(aspect->container->inside, this);
    aspect->container = in.container;
    aspect->page = in.page;
    in.container->inside.push_back(this);
    if (!shown || !shown->widget)
        return;
    shown->widget->setParent(in.container->shown->client(in.page));
    shown->place();
    shown->widget->setVisible(aspect->visible);
    Focus::check(*this);
}

void Control::setToolTip(const QString &text)
{
    if (set(aspect->toolTip, text) && shown && shown->widget)
        shown->widget->setToolTip(text);
}

void Control::place(const Place &p, At at)
{
    constexpr Twips largest = 16383 * twipsPerPixel;
    const Place before = aspect->place;
    const bool fits = p.width >= 0 && p.height >= 0 && p.width <= largest && p.height <= largest;
    if (!ensure(fits, Err::BadValue, at) || p == before)
        return;
    aspect->place = p;
    if (shown)
        shown->place();
    if (p.width == before.width && p.height == before.height)
        return;
    for (Control *c : inside)
        c->containerResized();
    on.resize.raise(*this);
}

void Control::setVisible(bool visible)
{
    if (!set(aspect->visible, visible) || !shown || !shown->widget)
        return;
    shown->widget->setVisible(visible);
    Focus::check(*this);
}

void Control::setEnabled(bool enabled)
{
    if (!set(aspect->enabled, enabled) || !shown || !shown->widget)
        return;
    shown->widget->setEnabled(enabled);
    Focus::check(*this);
}

// A component's parts stand where it does.
int Control::tabIndex() const
{
    if (part && container())
        return container()->tabIndex();
    const auto &order = owner->tabOrder;
    return int(std::ranges::find(order, this) - order.begin());
}

void Control::setTabIndex(int index)
{
    owner->touch();
    auto &order = owner->tabOrder;
    std::erase(order, this);
    order.insert(order.begin() + std::clamp(index, 0, int(order.size())), this);
}

void Control::setFocus(At at)
{
    owner->touch();
    resumable(at, [&] {
        if (!Focus::canTake(*this))
            throw Error(Err::BadCall);
        Focus::set(*this);
    });
}

bool Control::hasFocus() const
{
    return Focus::now() == this;
}

void Control::toFront()
{
    owner->touch();
    if (shown && shown->widget)
        shown->widget->raise();
}

void Control::toBack()
{
    owner->touch();
    if (shown && shown->widget)
        shown->widget->lower();
}

void Control::refresh()
{
    owner->touch();
    if (!shown || !shown->widget || !shown->widget->isVisible())
        return;
    Router::untilExposed(*shown->widget->window());
    if (shown) // A timer may have closed the form meanwhile.
        shown->widget->repaint();
}

Font Control::font() const
{
    const Look &l = *aspect;
    if (!l.font.name.isEmpty() || !l.container)
        return l.font;
    Font inherited = l.container->font();
    if (l.font != Font()) {
        inherited = l.font;
        inherited.name = l.container->font().name;
    }
    return inherited;
}

void Control::setFont(const Font &f)
{
    if (aspect->font == f)
        return;
    aspect->font = f;
    fontChanged();
}

void Control::fontChanged()
{
    changed();
    for (Control *c : inside)
        if (c->aspect->font.name.isEmpty())
            c->fontChanged();
}

void Control::setPointer(Pointer pointer)
{
    if (!set(aspect->pointer, pointer) || !shown || !shown->widget)
        return;
    if (pointer == Pointer::Default)
        shown->widget->unsetCursor();
    else
        shown->widget->setCursor(toQt(pointer));
}
