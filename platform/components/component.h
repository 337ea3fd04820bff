// The seam to the component libraries. A library publishes components by ProgID: "MDI.MDIchild" lies in libMDI.so,
// which is loaded when a form first needs it. The program sees a face, a control with typed members:
//
//     class Box : public ComponentControl {
//         int edge() const { return get<int>(3); }
//         void setEdge(int v) { put(3, v); }
//     };
//
// The library's side is a Component that draws and listens with the platform's own controls:
//
//     class Box final : public Component {
//         const Members &members() const override
//         {
//             static const Members table{property<&Box::edge, &Box::setEdge>("Edge", 3), method<&Box::fill>("Fill",
//             4)}; return table;
//         }
//         PictureBox surface{part(), "surface"};
//     };
//     extern "C" Component *makeComponent(const char *name, ComponentControl &extender);
#pragma once

#include "variant.h"
#include "platform/forms/control.h"

#include <optional>
#include <QHash>

class Component;
class ComponentControl;

struct Member {
    enum Kind { Property, ReadOnly, WriteOnly, Method };
    enum Type { Nothing, Any, Boolean, Short, Long, Float, String, Colour, FontObject, PictureObject };
    const char *name;
    quint32 id;
    Kind kind;
    Type type; // A method has the type of its answer.
    Variant (*get)(Component &) = nullptr;
    void (*put)(Component &, const Variant &) = nullptr;
    Variant (*call)(Component &, const Variants &) = nullptr;
};

struct MemberKey { // a member by its id or its name
    quint32 id = 0;
    QString name = {};
    MemberKey(std::integral auto number) : id(quint32(number)) {}
    MemberKey(const char *text) : name(QString::fromUtf8(text)) {}
    MemberKey(QString text) : name(std::move(text)) {}
};

class Members { // They stand in the order in which they are published.
public:
    Members(std::initializer_list<Member>);
    Members(const Members &) = delete;
    const Member &operator[](const MemberKey &) const; // names without regard to case; missing: Err::NoMember
    auto begin() const { return rows.begin(); }
    auto end() const { return rows.end(); }

private:
    const std::vector<Member> rows;
    QHash<quint32, const Member *> byId;
    QHash<QString, const Member *> byName;
};

// Rows of the table. A getter, setter or method is a member function or a lambda that takes the component.
template<auto get, auto put> Member property(const char *name, quint32 id);
template<auto get> Member readOnly(const char *name, quint32 id);
template<auto put> Member writeOnly(const char *name, quint32 id);
template<auto function> Member method(const char *name, quint32 id);

// What is saved of a component, in order, keys without regard to case. A value equal to its default is left out.
class PropertyBag {
public:
    template<class T> T read(const QString &key, const T &otherwise) const // also for what is no T
    {
        T value = otherwise;
        if (const Variant *found = find(key))
            tried([&] { value = found->as<T>(); });
        return value;
    }
    template<class T> void write(const QString &key, const T &value, const std::type_identity_t<T> &otherwise)
    {
        if (value != otherwise)
            set(key, value);
    }
    void set(const QString &key, const Variant &);
    const Variant *find(const QString &key) const;
    QStringList keys() const;

private:
    QList<std::pair<QString, Variant>> values;
};

// Lives from the loading of its form to the unloading.
class Component {
public:
    explicit Component(ComponentControl &control) : extender(control) {}
    virtual ~Component() = default;
    Component(const Component &) = delete;

    virtual const Members &members() const = 0;
    virtual void initProperties() {} // placed anew: after its constructor
    // A component that was designed or saved gets this call instead.
    virtual void readProperties(const PropertyBag &) {}
    virtual void writeProperties(PropertyBag &) const {}
    virtual void resize() {} // the extender has a new size
    virtual void show() {}   // it becomes visible
    virtual bool takesFocus() const { return true; }
    virtual void enterFocus() {} // The focus has come into it or anything in it, the host's controls included.
    virtual void gotFocus() {}   // itself; the host's event follows
    virtual void exitFocus() {}  // The focus has gone to another control of the same form.
    virtual void terminate() {}  // it is unloaded alone: its form goes on

protected:
    ComponentControl &extender; // place, name, container and form, as any control has them
    In part() const;            // where its own controls stand: their names are no names of the form
    void raise(int event, const Variants & = {}) const;
    Event<const Mouse &>::Handler passOn(int event) const; // Makes a part's mouse event the component's own.
};

class ComponentControl : public Control {
public:
    ComponentControl(const char *progId, In, const char *name, const Place &, const QString &caption, const Extra &);
    ~ComponentControl() override;
    QString progId() const { return id; }

    // A missing member is Err::NoMember, a missing library Err::NoComponent. What a form's constructor puts is the
    // design, which comes back when the form is loaded anew.
    template<class T = Variant> T get(const MemberKey &key, At at = {}) const { return value(key, at).as<T>(); }
    void put(const MemberKey &, const Variant &, At = {});
    template<class T = Variant> T call(const MemberKey &key, const Variants &arguments = {}, At at = {}) const
    {
        return answer(key, arguments, at).as<T>();
    }
    const Members &members() const;
    PropertyBag properties() const;                                         // They are as they would be saved.
    void design(const PropertyBag &bag) { designed.untouched().bag = bag; } // Call it in a form's constructor.

    void setVisible(bool) override;

protected:
    virtual void raised([[maybe_unused]] int event, [[maybe_unused]] const Variants &arguments) {}
    static Mouse mouseOf(const Variants &arguments);
    std::unique_ptr<View> makeView() override;
    void unloading() override;

private:
    friend class Component;
    friend class ComponentView;
    struct Design {
        std::optional<PropertyBag> bag;
        QList<std::pair<MemberKey, Variant>> put;
    };
    Component *running() const;
    Variant value(const MemberKey &, At) const;
    Variant answer(const MemberKey &, const Variants &, At) const;

    const QString id;
    Kept<Design> designed;
};

#include "component_impl.h"
