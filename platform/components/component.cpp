#include "component.h"

#include "component_library.h"
#include "platform/forms/focus.h"
#include "platform/forms/form.h"
#include "platform/forms/view.h"

namespace {

// In an event of the component its host may unload the control or the whole form: they end when the work is done.
class Working {
public:
    explicit Working(const Control &c) : form(c.form().weak_from_this().lock()), handler(c.form()) {}

private:
    const std::shared_ptr<Form> form;
    const Form::Handler handler;
};

}

Members::Members(std::initializer_list<Member> published) : rows(published)
{
    for (const Member &m : rows) {
        byId.insert(m.id, &m);
        byName.insert(QString::fromUtf8(m.name).toLower(), &m);
    }
}

const Member &Members::operator[](const MemberKey &key) const
{
    const Member *found = key.id ? byId.value(key.id) : byName.value(key.name.toLower());
    return found ? *found : throw Error(Err::NoMember);
}

void PropertyBag::set(const QString &key, const Variant &value)
{
    for (auto &[name, old] : values)
        if (name.compare(key, Qt::CaseInsensitive) == 0) {
            old = value;
            return;
        }
    values.append({key, value});
}

const Variant *PropertyBag::find(const QString &key) const
{
    for (const auto &[name, value] : values)
        if (name.compare(key, Qt::CaseInsensitive) == 0)
            return &value;
    return nullptr;
}

QStringList PropertyBag::keys() const
{
    QStringList keys;
    for (const auto &value : values)
        keys += value.first;
    return keys;
}

// The widget draws nothing: the component's own controls cover it.
class ComponentView final : public Control::View {
public:
    explicit ComponentView(ComponentControl &c) : View(c, new Pane(*this)), extender(c) {}

    std::unique_ptr<Component> component;

    bool takesFocus() const override { return component && component->takesFocus(); }
    bool watchesFocus() const override { return takesFocus(); }
    void focusEntered() override { tell(&Component::enterFocus); }
    void focusGot() override { tell(&Component::gotFocus); }
    void focusLeft() override { tell(&Component::exitFocus); }

    void started() override
    {
        const QString library = extender.progId().section(u'.', 0, 0), name = extender.progId().section(u'.', 1);
        if (const ComponentMaker make = makerOf(library))
            component.reset(make(name.toUtf8().constData(), extender));
        if (!component)
            return;
        showParts(extender);
        const ComponentControl::Design &design = extender.designed.untouched();
        if (design.bag)
            component->readProperties(*design.bag);
        else
            component->initProperties();
        for (const auto &[member, value] : design.put)
            if (const int error = tried([&] { set(component->members()[member], value); }))
                qWarning("%s refuses its design: error %d", qPrintable(extender.name()), error);
    }

    void set(const Member &member, const Variant &value) const
    {
        if (!member.put)
            throw Error(Err::NoMember);
        member.put(*component, value);
    }

    void place() override
    {
        View::place();
        const QSizeF size(extender.width(), extender.height());
        if (std::exchange(known, size) != size)
            tell(&Component::resize);
    }

    // Its functions may still be running: it ends with this view, when nobody does any more.
    void ended() override { endParts(extender); }

    void terminate() { tell(&Component::terminate); }
    void becomeVisible()
    {
        if (!std::exchange(seen, true))
            tell(&Component::show);
    }
    bool seen = false;

private:
    class Pane final : public QWidget {
    public:
        explicit Pane(ComponentView &v) : view(v) {}

    private:
        void showEvent(QShowEvent *) override
        {
            if (view.control)
                view.becomeVisible();
        }
        ComponentView &view;
    };

    void tell(void (Component::*what)())
    {
        const Focus::Running together;
        const Working working(extender);
        if (component)
            (component.get()->*what)();
    }
    static void showParts(Control &in)
    {
        for (Control *c : std::vector(in.inside))
            if (c->isPart() && !c->shown)
                c->makeShown(), showParts(*c);
    }
    static void endParts(Control &in)
    {
        for (Control *c : std::vector(in.inside))
            if (c->isPart()) {
                endParts(*c);
                Focus::forget(*c);
                View::release(std::move(c->shown));
            }
    }

    ComponentControl &extender;
    QSizeF known;
};

In Component::part() const
{
    In in(extender);
    in.part = true;
    return in;
}

void Component::raise(int event, const Variants &arguments) const
{
    extender.raised(event, arguments);
}

Event<const Mouse &>::Handler Component::passOn(int event) const
{
    return [this, event](const Mouse &m) { raise(event, {qint16(m.button), qint16(m.shift), float(m.x), float(m.y)}); };
}

Mouse ComponentControl::mouseOf(const Variants &a)
{
    return {a[0].as<int>(), a[1].as<int>(), a[2].as<double>(), a[3].as<double>()};
}

ComponentControl::ComponentControl(const char *prog, In in, const char *name, const Place &place,
                                   const QString &caption, const Extra &extra)
    : Control(in, name, place, caption, extra), id(QString::fromUtf8(prog)), designed(this, {})
{}

ComponentControl::~ComponentControl() = default;

std::unique_ptr<Control::View> ComponentControl::makeView()
{
    return std::make_unique<ComponentView>(*this);
}

void ComponentControl::unloading()
{
    if (const auto shown = static_cast<ComponentView *>(view()))
        shown->terminate();
}

// Null in the form's constructor, and for a handler that goes on after it has unloaded its form.
Component *ComponentControl::running() const
{
    *designed; // loads the form
    const auto shown = static_cast<ComponentView *>(view());
    if (shown && !shown->component)
        throw Error(Err::NoComponent);
    return shown ? shown->component.get() : nullptr;
}

Variant ComponentControl::value(const MemberKey &key, At at) const
{
    return step(
        [&]() -> Variant {
            Component *const c = running();
            if (!c)
                return {};
            const Member &m = c->members()[key];
            return m.get ? m.get(*c) : throw Error(Err::NoMember);
        },
        at);
}

Variant ComponentControl::answer(const MemberKey &key, const Variants &arguments, At at) const
{
    return step(
        [&]() -> Variant {
            Component *const c = running();
            if (!c)
                return {};
            const Working working(*this);
            const Member &m = c->members()[key];
            return m.call ? m.call(*c, arguments) : throw Error(Err::NoMember);
        },
        at);
}

void ComponentControl::put(const MemberKey &key, const Variant &value, At at)
{
    step(
        [&] {
            Component *const c = running();
            if (!c) {
                if (form().weak_from_this().expired())
                    designed.untouched().put.append({key, value});
                return;
            }
            const Working working(*this);
            static_cast<ComponentView *>(view())->set(c->members()[key], value);
        },
        at);
}

const Members &ComponentControl::members() const
{
    const Component *const c = running();
    return c ? c->members() : throw Error(Err::NoComponent);
}

PropertyBag ComponentControl::properties() const
{
    PropertyBag bag;
    if (const Component *c = running())
        c->writeProperties(bag);
    return bag;
}

void ComponentControl::setVisible(bool visible)
{
    const auto shown = static_cast<ComponentView *>(view());
    const bool appears = visible && !this->visible();
    if (shown && appears)
        shown->seen = false;
    Control::setVisible(visible);
    if (shown && appears)
        shown->becomeVisible();
}
