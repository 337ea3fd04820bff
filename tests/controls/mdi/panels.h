// A form with two panels on it and two in its picture box, and a way to their parts.
#pragma once

#include "driver.h"
#include "print.h"
#include "controls/mdi/MDIchild.h"
#include "platform/controls.h"

#include <gmock/gmock.h>

class frmPanels : public Form {
public:
    frmPanels() : Form("frmPanels", "パネル", 12000, 9000)
    {
        for (MDIchild *panel : {&mdiOne, &mdiTwo, &mdiFace, &mdiOther}) {
            const auto say = [this, panel](const char *what) {
                return [this, panel, what] { told += panel->name() + ' ' + what; };
            };
            panel->on.click = say("Click");
            panel->on.resize = say("Resize");
            panel->on.activate = say("Activate");
            panel->on.deactivate = say("Deactivate");
            panel->on.mdiClose = say("mdiClose");
            panel->on.gotFocus = say("GotFocus");
            panel->on.hScrollChange = say("HScrollChange");
            panel->on.vScrollChange = say("VScrollChange");
        }
    }
    QStringList told;
    std::vector<std::string> take()
    {
        std::vector<std::string> all;
        for (const QString &t : std::exchange(told, {}))
            all.push_back(t.toStdString());
        return all;
    }

    // clang-format off
    PictureBox pctClient {this,      "pctClient", {   0, 4500, 12000, 4000}, "", {.border = 0}};
    MDIchild   mdiOne    {this,      "mdiOne",    { 300,  300,  4500, 3000}, "内訳書"};
    MDIchild   mdiTwo    {this,      "mdiTwo",    {5100,  300,  4500, 3000}, "明細書"};
    MDIchild   mdiFace   {pctClient, "mdiFace",   { 300,  300,  4500, 3000}, "表紙"};
    MDIchild   mdiOther  {pctClient, "mdiOther",  {5100,  300,  4500, 3000}};
    TextBox    txtOne    {mdiOne,    "txtOne",    { 300,  800,  1500,  300}, "一"};
    TextBox    txtTwo    {mdiTwo,    "txtTwo",    { 300,  800,  1500,  300}, "二"};
    Timer      timAnswer {this,      "timAnswer"};
    Label      lblHidden {mdiOne,    "lblHidden", { 300, 1300,  1500,  300}, "", {.visible = false}};
    // clang-format on
};

// A part of a panel by its name: "TitleBar", "cmdMax".
inline Control &part(const Control &of, const QString &name)
{
    std::vector<Control *> open = of.contained();
    while (!open.empty()) {
        Control *const c = open.back();
        open.pop_back();
        if (c->isPart() && c->name() == name)
            return *c;
        open.insert(open.end(), c->contained().begin(), c->contained().end());
    }
    throw std::runtime_error("no part " + name.toStdString());
}

// Where its corner lies on the form, in twips.
inline QPointF cornerOf(const Control &control)
{
    QPointF corner;
    for (const Control *c = &control; c->container(); c = c->container())
        corner += QPointF(c->left(), c->top());
    return corner;
}

// Presses the part, moves the pointer step by step, lets go. Moves count from the press, in twips of the form.
inline void drag(
    Control &what, Hand from, const std::vector<QPointF> &moves, const std::function<void()> &beforeRelease = [] {})
{
    const QPointF start = cornerOf(what) + QPointF(from.x, from.y);
    const auto handAt = [&](QPointF move) { // the part may have moved along
        const QPointF here = start + move - cornerOf(what);
        return Hand{here.x(), here.y()};
    };
    mouseDown(what, from);
    for (const QPointF &move : moves)
        mouseMove(what, handAt(move));
    beforeRelease();
    mouseUp(what, handAt(moves.empty() ? QPointF() : moves.back()));
}
