#include "basMDI.h"
#include "child.h"

#include <QScopeGuard>

namespace mdi {

namespace {

float NonNegative(float value)
{
    return std::max(value, 0.0f);
}

QString trimmedRight(QString text)
{
    while (text.endsWith(u' '))
        text.chop(1);
    return text;
}

QString fitting(QString text, const Font &font, Twips room)
{
    if (font.width(text) <= room)
        return text;
    while (!text.isEmpty() && font.width(text + "…") > room)
        text.chop(text.back().isLowSurrogate() ? 2 : 1);
    return text + "…";
}

void setPicture(Image &button, const char *name)
{
    button.setPicture(Picture::resource(QString(":/mdi/%1.svg").arg(name)));
}

}

void MDIchild::Layout()
try {
    if (DragZone != Zone::None || LayoutBusy)
        return;
    LayoutBusy = true;
    const auto ended = qScopeGuard([this] { LayoutBusy = false; });
    const auto report = basMDI::reporting("MDIchild", "Layout");
    MinHeight = std::max(MinHeight, Twips(10));
    const Twips forCaption = std::max(Twips(lblCaption.font().height()) - TitleBar.height(), Twips(0));
    TitleBar.setHeight(TitleBar.height() + forCaption);
    MinHeight += forCaption;
    Twips bw = 80;

    switch (BorderStyle) {
    case mdBorder::なし:
        applyPlacement();
        BorderWidth = 80;
        sspFrame.place({0, 0, extender.width(), extender.height()});
        TitleBar.setVisible(false);
        pctClient.place({bw, bw, extender.width() - 2 * bw, extender.height() - 2 * bw});
        pctClient.toFront();
        break;
    case mdBorder::固定:
        applyPlacement();
        BorderWidth = 80;
        sspFrame.place({0, 0, extender.width(), extender.height()});
        sspFrame.setBevel(Panel3D::Bevel::Flat);
        TitleBar.setVisible(true);
        TitleBar.place({2 * bw / 3, 2 * bw / 3, extender.width() - 5 * bw / 3, TitleBar.height()});
        TitleBar.toFront();
        cmdClose.move(TitleBar.width() - cmdClose.width() - BorderWidth, (TitleBar.height() - cmdClose.height()) / 2);
        cmdMax.setVisible(false);
        cmdMin.setVisible(false);
        mnuMax.setEnabled(false);
        mnuMin.setEnabled(false);
        pctClient.toFront();
        pctClient.place({TitleBar.left(), TitleBar.top() + TitleBar.height(), TitleBar.width(),
                         extender.height() - TitleBar.height() - bw});
        break;
    case mdBorder::可変:
        layoutSizable(bw);
        layoutButtons();
        break;
    }
    layoutCaption();
    layoutBars();
    sspFrame.toBack();
    surface.place({0, 0, extender.width(), extender.height()});
    surface.toBack();
    raise(ResizeEvent);
}
catch (const Leave &) {
}

void MDIchild::layoutSizable(Twips &bw)
{
    TitleBar.setVisible(true);
    mnuMax.setEnabled(true);
    mnuMin.setEnabled(true);
    switch (WindowState) {
    case State::Normal:
        showContained();
        Placement.width = std::max(Placement.width, Twips(1000));
        Placement.height = std::max(Placement.height, MinHeight);
        applyPlacement();
        break;
    case State::Minimised: {
        hideContained();
        const Control &container = *extender.container();
        const Twips left = Twips(*MinimizedSlot) * MinWidth;
        const Twips height = 2 * bw + TitleBar.height();
        extender.place(
            {left > container.width() ? 0 : left, container.innerSize().height() - height, MinWidth, height});
        break;
    }
    case State::Maximised:
        bw = 0;
        applyPlacement();
        showContained();
        break;
    }
    const Twips width = extender.width(), height = extender.height();
    BorderWidth = qint16(bw);
    sspFrame.setVisible(WindowState != State::Maximised);
    sspFrame.place({0, 0, width, height});
    sspFrame.setBevel(WindowState == State::Normal ? Panel3D::Bevel::Raised : Panel3D::Bevel::Flat);
    TitleBar.place({bw, bw, NonNegative(width - 2 * bw), TitleBar.height()});
    setPicture(cmdMax, WindowState == State::Maximised ? "restore" : "maximise");
    setPicture(cmdMin, WindowState == State::Minimised ? "restore" : "minimise");
    mnuMax.setCaption(WindowState == State::Maximised ? "元に戻す(&X)" : "最大化(&X)");
    mnuMin.setCaption(WindowState == State::Minimised ? "元に戻す(&M)" : "最小化(&M)");
    WindowState == State::Minimised ? pctClient.toFront() : pctClient.toBack();
    pctClient.place({bw, bw + TitleBar.height(), TitleBar.width(), NonNegative(height - TitleBar.height() - 2 * bw)});
}

void MDIchild::layoutButtons()
{
    for (Control *part : std::initializer_list<Control *>{&TitleBar, &cmdMax, &cmdMin, &cmdClose})
        part->toFront();
    setControlBox(ControlBox);
    cmdClose.move(TitleBar.width() - cmdClose.width() - 80, (TitleBar.height() - cmdClose.height()) / 2);
    cmdMax.move(cmdClose.left() - cmdMax.width() - 10, cmdClose.top());
    cmdMin.move(cmdMax.left() - cmdMin.width(), cmdClose.top());
}

// Cut before the buttons. An "&" is part of the name, no access key.
void MDIchild::layoutCaption()
{
    Twips end = TitleBar.width();
    for (const Image *button : {&cmdClose, &cmdMax, &cmdMin})
        if (button->visible())
            end = std::min(end, button->left() - 60);
    const Twips left = imgControl.left() + imgControl.width() + 100;
    QString shown = fitting(CaptionText, lblCaption.font(), end - left - 15);
    const Twips width = Twips(lblCaption.font().width(shown)) + 15;
    lblCaption.setCaption(shown.replace('&', "&&"));
    const Twips height = std::max(lblCaption.height(), Twips(lblCaption.font().height()));
    lblCaption.place({left, (TitleBar.height() - height) / 2, NonNegative(std::min(width, end - left)), height});
}

void MDIchild::layoutBars()
{
    const bool across = shows(Bars::Horizontal);
    const bool down = shows(Bars::Vertical);
    Place client = pctClient.place();
    HScroll.setVisible(across);
    if (across) {
        HScroll.place({client.left, extender.height() - BorderWidth - HScroll.height(),
                       NonNegative(client.width - (down ? VScroll.width() : 0)), HScroll.height()});
        if (client.height > HScroll.height())
            client.height -= HScroll.height();
    }
    VScroll.setVisible(down);
    if (down) {
        VScroll.place({client.left + client.width - VScroll.width(), client.top, VScroll.width(), client.height});
        if (client.width > VScroll.width())
            client.width -= VScroll.width();
    }
    pctClient.place(client);
    pctRBcorner.setVisible(across && down);
    if (across && down)
        pctRBcorner.place({VScroll.left(), HScroll.top(), VScroll.width(), HScroll.height()});
}

std::vector<Control *> MDIchild::containedControls() const
{
    std::vector<Control *> own;
    std::ranges::copy_if(extender.contained(), std::back_inserter(own), [](const Control *c) { return !c->isPart(); });
    return own;
}

// The minimised panels of a container stand in a row of slots; its tag tells which are taken.
void MDIchild::hideContained()
{
    if (MinimizedSlot)
        return;
    if (holdsFocus()) // else it goes on to another panel, or comes back and restores this one
        tried([this] { keeper.setFocus(); });
    ContainedVisibility.clear();
    for (Control *c : containedControls()) {
        ContainedVisibility += c->visible() ? '1' : '0';
        c->setVisible(false);
    }
    QString slots = extender.container()->tag();
    const qsizetype free = slots.indexOf(u' ');
    MinimizedSlot = int(free < 0 ? slots.size() : free);
    extender.container()->setTag(slots.replace(*MinimizedSlot, 1, '1'));
}

void MDIchild::showContained()
{
    if (!MinimizedSlot)
        return;
    const std::vector<Control *> controls = containedControls();
    for (size_t i = 0; i < controls.size() && i < size_t(ContainedVisibility.size()); ++i)
        if (ContainedVisibility[qsizetype(i)] == u'1')
            controls[i]->setVisible(true);
    ContainedVisibility.clear();
    freeSlot();
}

void MDIchild::freeSlot()
{
    if (!MinimizedSlot)
        return;
    QString slots = extender.container()->tag();
    extender.container()->setTag(trimmedRight(slots.replace(*std::exchange(MinimizedSlot, {}), 1, ' ')));
}

}
