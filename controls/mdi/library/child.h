// A panel that behaves as a window inside its container: title bar, borders to drag, states, scroll bars.
#pragma once

#include "client_area.h"
#include "platform/forms/form.h"

namespace mdi {

class MDIchild final : public ClientArea {
public:
    explicit MDIchild(ComponentControl &);

    const Members &members() const override; // members.cpp
    void initProperties() override { resize(); }
    void readProperties(const PropertyBag &) override;
    void writeProperties(PropertyBag &) const override;
    void resize() override;
    void show() override { raise(ActivateEvent); }
    void enterFocus() override { setActive(true); }
    void gotFocus() override;
    void exitFocus() override;
    void terminate() override;

    // The surface is seen while maximising hides the frame. The keeper has the focus when only the panel's own parts
    // were pressed.
    // clang-format off
    //                      in        name            left   top  width height
    PictureBox surface     {part(),   "surface",     {},                       "", {.border = 0}};
    Panel3D    sspFrame    {part(),   "sspFrame",    {  60,  120, 6120, 3945}, "", {.border = 1}};
    PictureBox TitleBar    {part(),   "TitleBar",    { 144,  216, 5880,  270}, "", {.border = 0, .back = SystemColor::ActiveTitle}};
    Image      imgControl  {TitleBar, "imgControl",  { 105,    0,  270,  270}, "", {.stretch = true, .picture = ":/mdi/panel.svg"}};
    Label      lblCaption  {TitleBar, "lblCaption",  { 540,   60,   60,  180}, "", {.transparent = true, .fore = SystemColor::ActiveTitleText}};
    Image      cmdMin      {TitleBar, "cmdMin",      {5000,   30,  210,  210}, "", {.stretch = true, .picture = ":/mdi/minimise.svg"}};
    Image      cmdMax      {TitleBar, "cmdMax",      {5300,   30,  210,  210}, "", {.stretch = true, .picture = ":/mdi/maximise.svg"}};
    Image      cmdClose    {TitleBar, "cmdClose",    {5600,   30,  210,  210}, "", {.stretch = true, .picture = ":/mdi/close.svg"}};
    HScrollBar HScroll     {part(),   "HScroll",     { 210, 3675, 5385,  255}, "", {.visible = false}};
    VScrollBar VScroll     {part(),   "VScroll",     {5760,  480,  255, 3285}, "", {.visible = false}};
    PictureBox pctRBcorner {part(),   "pctRBcorner", {5592, 3672,  312,  312}, "", {.visible = false, .border = 0, .picture = ":/mdi/grip.svg"}};
    PictureBox keeper      {part(),   "keeper",      {}};
    MenuItem   mnuMDI      {part(),   "mnuMDI",      "menu", {.visible = false}};
    MenuItem   mnuMin      {mnuMDI,   "mnuMin",      "最小化(&M)"};
    MenuItem   mnuMax      {mnuMDI,   "mnuMax",      "最大化(&X)"};
    MenuItem   mnuSep1     {mnuMDI,   "mnuSep1",     "-"};
    MenuItem   mnuClose    {mnuMDI,   "mnuClose",    "閉じる(&C)"};
    // clang-format on

    using State = ::WindowState;

    mdBorder BorderStyle = mdBorder::なし;
    qint16 BorderWidth = 80;
    qint16 ZoneSize = 300;
    State WindowState = State::Normal;
    qint16 ScrollBars = 0;
    bool MaxButton = true;
    bool MinButton = true;
    bool ControlBox = true;
    bool ResizeOnPlay = false;
    Place Placement;     // The next layout applies it.
    Place RestoreBounds; // The panel had them in its normal state.
    Twips MinWidth = 2000;
    Twips MinHeight = TitleBar.height() + 160;
    QString CaptionText;

    bool Active() const { return TitleBar.backColor() == SystemColor::ActiveTitle; }
    void setActive(bool);
    void onFocus(bool);
    void setCaption(const QString &);
    void Finish();
    void SetFocus()
    {
        tried([this] { extender.setFocus(); });
    }
    void setBorderStyle(mdBorder);
    void setWindowState(qint16);
    void setScrollBars(qint32);
    void setMaxButton(bool);
    void setMinButton(bool);
    void setControlBox(bool);
    void setLeft(float left)
    {
        tried([&] { extender.setLeft(left); });
    }
    void setTop(float top)
    {
        tried([&] { extender.setTop(top); });
    }
    void MinimizeRestore();
    void MaximizeRestore();
    float ScaleLeft() const;
    float ScaleTop() const;
    float ScaleWidth() const;
    float ScaleHeight() const;

private:
    enum class Zone { None, Top, TopRight, Right, BottomRight, Bottom, BottomLeft, Left, TopLeft };

    bool shows(Bars bar) const { return ScrollBars & int(bar); }
    bool holdsFocus() const { return extender.contains(extender.form().activeControl()); }
    void openMenu();
    void pressed();
    void fit(float innerWidth, float innerHeight) override;
    void layoutAnew() override { LayoutBusy = false; }

    // layout.cpp
    void Layout();
    void layoutSizable(Twips &bw);
    void layoutButtons();
    void layoutCaption();
    void layoutBars();
    void applyPlacement() { extender.place(Placement); }
    void hideContained();
    void showContained();
    void freeSlot();
    std::vector<Control *> containedControls() const;

    // drag.cpp
    void wireDragging();
    Zone zoneAt(double x, double y) const;
    QPointF pointer(const Control &part, const Mouse &) const;
    void frameDown(const Mouse &);
    void frameMove(const Mouse &);
    void cornerDown(const Mouse &);
    void cornerMove(const Mouse &);
    void frameUp(const char *procedure);
    void titleDown(const Mouse &);
    void titleMove(const Mouse &);
    void titleUp();
    Place draggedBy(Twips dx, Twips dy) const;
    void SizeMoving(double x, double y);
    void band() const;

    QString ContainedVisibility; // "1" for each contained control that minimising has hidden
    std::optional<int> MinimizedSlot;
    bool LayoutBusy = false;
    bool closing = false;

    bool TitleDrag = false;
    bool FirstStep = false;
    Zone DragZone = Zone::None;
    double DragStartX = 0;
    double DragStartY = 0;
    Place DragRect;
};

}
