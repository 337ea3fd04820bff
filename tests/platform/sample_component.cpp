// A component of a library of its own, as small as one can be.
#include "platform/components/component.h"
#include "platform/controls.h"

namespace {

class Box final : public Component {
public:
    explicit Box(ComponentControl &control) : Component(control)
    {
        surface.on.mouseDown = [this](const Mouse &m) { raise(1, {m.x, m.y}); };
        press.on.click = [this] {
            raise(2);
            edge = 7; // goes on, whatever the host has done in the event
            lblName.setCaption("後");
        };
    }
    ~Box() override { --alive; }

    const Members &members() const override
    {
        static const Members table{
            property<[](const Box &b) { return b.edge; }, [](Box &b, qint16 v) { b.edge = v; }>("Edge", 10),
            property<[](const Box &b) { return b.lblName.caption(); },
                     [](Box &b, const QString &v) { b.lblName.setCaption(v); }>("名前", 11),
            readOnly<[](const Box &) { return alive; }>("Alive", 12),
            method<[](Box &, float a, float b) { return a * b; }>("Product", 13),
            method<[](Box &b) { fail(b.edge); }>("Fail", 14),
        };
        return table;
    }
    void readProperties(const PropertyBag &bag) override { edge = bag.read("Edge", qint16(3)); }
    void writeProperties(PropertyBag &bag) const override { bag.write("Edge", edge, 3); }
    void resize() override
    {
        surface.place({0, 0, extender.width(), extender.height()});
        raise(3, {extender.width()});
    }
    void show() override { raise(4); }
    void enterFocus() override { raise(5); }
    void gotFocus() override { raise(6); }
    void exitFocus() override { raise(7); }

private:
    static inline qint32 alive = 0;
    qint16 edge = (++alive, 0);
    PictureBox surface{part(), "surface"};
    Label lblName{surface, "lblName", {0, 0, 600, 200}};
    Button press{part(), "press", {100, 300, 600, 300}, "押す"};
};

}

extern "C" Component *makeComponent(const char *name, ComponentControl &extender)
{
    return qstrcmp(name, "Box") == 0 ? new Box(extender) : nullptr;
}
