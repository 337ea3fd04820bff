#include "arrangement.h"

#include "platform/forms/restored_place.h"
#include "platform/forms/screen.h"

#include <algorithm>

namespace {

constexpr Twips usualTreeWidth = 2500;
constexpr Twips narrowSplitter = 30;
constexpr Twips wideSplitter = 70; // when the tree has just been called up
constexpr Twips gripWidth = 75;    // The splitter is too thin to hit, so the edge of the tree drags it too.
constexpr Twips cascadeStep = 350;
constexpr Color restingSplitter = 0xC0C0C0;
constexpr Color draggedSplitter = 0x808080;

Rectangle rectangleOf(const Place &place)
{
    return {qRound(place.left), qRound(place.top), qRound(place.width), qRound(place.height)};
}

Place placeOf(const Rectangle &rectangle)
{
    return {rectangle.left, rectangle.top, rectangle.width, rectangle.height};
}

}

Arrangement::Arrangement(const EstimateParts &parts, Totals &totalsPanel)
    : EstimateParts(parts), layout(cEst.layout), totals(totalsPanel), treeWidth(usualTreeWidth)
{
    window.menus.mnuTreeOn.on.click = {this, &Arrangement::mnuTreeOn_Click};
    window.menus.mnuPara.on.click = [this] {
        runner.run({.name = "mnuPara_Click", .changes = false, .right = std::nullopt}, [this] { tile(); });
    };
    window.menus.mnuOver.on.click = [this] {
        runner.run({.name = "mnuOver_Click", .changes = false, .right = std::nullopt}, [this] { cascade(); });
    };
    for (Control *handle : std::initializer_list<Control *>{&window.TreeBorder, &window.TreeGrip}) {
        handle->on.mouseDown = [this, handle](const Mouse &mouse) { TreeBorder_MouseDown(*handle, mouse); };
        handle->on.mouseMove = [this, handle](const Mouse &mouse) { TreeBorder_MouseMove(*handle, mouse); };
        handle->on.mouseUp = {this, &Arrangement::TreeBorder_MouseUp};
    }
    window.pctClient.on.resize = {this, &Arrangement::pctClient_Resize};
}

void Arrangement::Form_Resize()
{
    share(narrowSplitter);
}

static Twips clientExtent(Twips room)
{
    return room < 100 ? Twips(1000) : room;
}

void Arrangement::share(Twips splitterWidth)
{
    Place free = freeArea();
    free.height = clientExtent(free.height);
    const Twips tree = layout.mnuTreeOn ? std::min(treeWidth, std::max(free.width - splitterWidth, Twips(0))) : 0;
    const Twips left = layout.mnuTreeOn ? tree + splitterWidth : 0;
    window.pctTree.place({0, free.top, tree, free.height});
    window.EstTree.place({0, 0, tree, free.height});
    window.TreeGrip.place({tree - gripWidth, 0, gripWidth, free.height});
    window.TreeGrip.toFront();
    window.TreeBorder.place({tree, free.top, splitterWidth, free.height});
    window.pctTree.setVisible(layout.mnuTreeOn);
    window.TreeBorder.setVisible(layout.mnuTreeOn);
    window.pctClient.place({left, free.top, clientExtent(free.width - left), free.height});
    totals.AmountMove();
}

// A window that opens maximised gets its size only when it is shown, but its panels are fitted before that.
Place Arrangement::freeArea() const
{
    Place free = window.freeArea();
    if (window.windowState() == WindowState::Maximised && !window.visible()) {
        const Place screen = Screen::around(window);
        free.width += screen.width - window.width();
        free.height += screen.height - window.height();
    }
    return free;
}

void Arrangement::keepLayout()
{
    layout.screen = {0, 0, qRound(Screen::width()), qRound(Screen::height())};
    layout.client = rectangleOf(window.pctClient.place());
    layout.WindowState = window.windowState();
    layout.window = rectangleOf(restoredPlace(window));
    layout.faceIsNormal = window.mdiFace.windowState() == WindowState::Normal;
    layout.mdiFace = rectangleOf(window.mdiFace.place());
    layout.mnuStatus = window.menus.bars.mnuStatus.checked();
    totals.keepPlace();
}

void Arrangement::applyLayout()
{
    if (window.windowState() == WindowState::Normal || !window.visible()) {
        window.place(placeOf(layout.window));
        window.bringOntoScreen();
    }
    window.Form_Resize();
    // Old documents do not say where their cover stood, and some were last seen on a larger screen.
    Place face = placeOf(layout.mdiFace);
    const Twips room = Twips(window.pctClient.innerSize().width());
    face.width = std::min(face.width, room);
    face.left = std::clamp(face.left, Twips(0), room - face.width);
    window.mdiFace.place(face);
}

void Arrangement::mnuTreeOn_Click()
{
    layout.mnuTreeOn = !layout.mnuTreeOn;
    treeWidth = usualTreeWidth;
    share(wideSplitter);
}

void Arrangement::TreeBorder_MouseDown(const Control &handle, const Mouse &mouse)
{
    if (mouse.button != MouseButton::Left || !cEst.WaitForSaving())
        return;
    treeGrabX = handle.left() + mouse.x - window.TreeBorder.left();
    window.TreeBorder.setBackColor(draggedSplitter);
    window.TreeBorder.toFront();
}

void Arrangement::TreeBorder_MouseMove(const Control &handle, const Mouse &mouse)
{
    if (treeGrabX)
        window.TreeBorder.setLeft(handle.left() + Twips(mouse.x - *treeGrabX));
}

void Arrangement::TreeBorder_MouseUp()
{
    if (!std::exchange(treeGrabX, {}))
        return;
    window.TreeBorder.setBackColor(restingSplitter);
    if (const auto hold = cEst.WaitForSaving()) {
        treeWidth = window.TreeBorder.left();
        layout.mnuTreeOn = treeWidth >= 10;
    }
    Form_Resize();
}

void Arrangement::pctClient_Resize()
{
    constexpr double pixel = 15;
    const QSizeF room = window.pctClient.innerSize();
    const double before = std::exchange(roomBefore, room.width());
    for (int panel = coverPanel; panel <= cEst.MaxDetail; ++panel) {
        MDIchild &frame = window.frameOf(panel);
        const bool filledWidth = std::abs(frame.left() + frame.width() - before) <= pixel;
        if (frame.windowState() == WindowState::Maximised)
            frame.place({0, 0, room.width(), room.height()});
        else if (panel != coverPanel && frame.visible() && filledWidth && room.width() != before)
            fitAnew(panel);
    }
}

void Arrangement::fitAnew(int panel)
{
    const bool hadSelection = panel == panels.current() && panels.hasSelection();
    const SelectedLines lines = hadSelection ? panels.selection() : SelectedLines();
    panels.DetailFormat(panel);
    if (hadSelection)
        panels.select(lines.first, lines.last);
}

std::vector<int> Arrangement::restoredPanels()
{
    std::vector<int> shown;
    for (int panel = coverPanel; panel <= cEst.MaxDetail; ++panel) {
        MDIchild &frame = window.frameOf(panel);
        if (frame.windowState() == WindowState::Maximised)
            frame.setWindowState(WindowState::Normal);
        if (frame.visible() && frame.windowState() == WindowState::Normal)
            shown.push_back(panel);
    }
    return shown;
}

void Arrangement::tile()
{
    const std::vector<int> shown = restoredPanels();
    const QSizeF room = window.pctClient.innerSize();
    const double band = room.height() / double(std::max<size_t>(shown.size(), 1));
    for (int place = 0; const int panel : shown)
        window.frameOf(panel).place({0, place++ * band, room.width(), band});
}

void Arrangement::cascade()
{
    std::vector<int> shown = restoredPanels();
    std::erase(shown, panels.current());
    shown.push_back(panels.current());
    Twips offset = 0;
    for (const int panel : shown) {
        MDIchild &frame = window.frameOf(panel);
        frame.move(offset, offset);
        if (panel != coverPanel) {
            frame.setHeight(Twips(0.7 * window.pctClient.innerSize().height()));
            panels.DetailFormat(panel);
        }
        frame.toFront();
        offset += cascadeStep;
    }
}
