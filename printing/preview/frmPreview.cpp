#include "frmPreview.h"

#include "shell/windows/window_place.h"

#include "platform/forms/screen.h"
#include "platform/forms/waits.h"

#include <algorithm>

namespace {

const QString placeSection = "[PreviewForm]";
const QString acrossMark = " ←→";
constexpr Twips gap = 30;
constexpr Twips deskEdge = 120;
constexpr Twips largestSide = 30000;

void setRange(ScrollBar &bar, double hidden)
{
    bar.setEnabled(hidden > 0);
    bar.setMax(std::max(0, qRound(hidden)));
}

void scrollTo(ScrollBar &bar, double value)
{
    bar.setValue(std::clamp(qRound(value), bar.min(), bar.max()));
}

}

frmPreview::frmPreview() : Form("frmPreview", "プレビュー", 9000, 6435)
{
    setIcon(Picture::resource(":/icons/preview.svg", {32, 32}));
    lblMessage.setAlign(Align::Center);
    on.resize = &frmPreview::Form_Resize;
    on.wheel = &frmPreview::Form_Wheel;
    keyPreview = true;
    on.keyDown = &frmPreview::Form_KeyDown;
    cmdPage.on.click = &frmPreview::cmdPage_Click;
    cmdCont.on.click = &frmPreview::cmdCont_Click;
    cmdEsc.on.click = &frmPreview::cmdEsc_Click;
    pctView.on.mouseUp = &frmPreview::pctView_MouseUp;
    pctDesk.on.gotFocus = [] {}; // A picture box takes the focus only when somebody listens.
    timPage.on.tick = &frmPreview::runOn;
    timClose.on.tick = [this] { hide(); };
    for (ScrollBar *bar : std::initializer_list<ScrollBar *>{&vscPreview, &hscPreview}) {
        bar->takesNoFocus = true;
        bar->setSmallChange(100);
        bar->setLargeChange(1000);
        bar->on.change = &frmPreview::scroll;
        bar->on.scroll = &frmPreview::scroll;
    }
}

void frmPreview::onLoad()
{
    pages.clear();
    state = State::Running;
    zoomed = false;
    wheelAcross = false;
}

// Whoever opened the window unloads it; the close box only ends the run.
void frmPreview::onQueryUnload(bool &cancel, CloseBy by)
{
    if (by != CloseBy::ControlMenu)
        return;
    cancel = true;
    hide();
}

bool frmPreview::turnPages(const QList<Page> &all, Subject of)
{
    hide();
    subject = of;
    setInnerSize(Screen::width() * 2 / 3, Screen::height() * 5 / 6);
    centre();
    const Place usual = place();
    pages = all;
    shownPage = 0; // A change of size already looks at it.
    basQuillon::FormLoad(*this, placeSection);
    restoreIfMinimised();
    if (windowState() == WindowState::Normal && (width() < usual.width / 3 || height() < usual.height / 3))
        place(usual); // It was once made too small to read in.
    pctDesk.setVisible(true);
    placeStrip();
    showPage(0);
    wait();

    const Pointer before = Screen::pointer();
    Screen::setPointer(Pointer::Default);
    showModal();
    Screen::setPointer(before);
    const bool seenWhole = onLastPage();
    pages.clear();
    if (isLoaded())
        basQuillon::FormSave(*this, placeSection);
    return seenWhole;
}

void frmPreview::showStrip(Subject of)
{
    subject = of;
    pctDesk.setVisible(false);
    setMaxBox(false);
    setPointer(Pointer::Arrow);
    Form_Resize();
    centre();
    enter(State::Running);
    showAlone();
}

bool frmPreview::goesOn(const QString &progress)
{
    if (state == State::Running)
        Message(progress);
    breatheStoppably(this);
    const auto isOpen = [this] { return isLoaded() && visible(); };
    waitUntil([&] { return !isOpen() || state != State::Interrupted; }, 0, this);
    return isOpen() && state == State::Running;
}

void frmPreview::sayEnd(const QString &how)
{
    hide();
    finish(how, 2);
    showModal();
}

void frmPreview::enter(State next)
{
    state = next;
    const bool asks = state == State::Waiting || state == State::Interrupted;
    const bool hasNext = asks && !(doPreview() && onLastPage());
    timPage.setRunning(state == State::Running && doPreview());
    cmdEsc.setCaption(state == State::Running ? "中断" : state == State::Waiting ? "中止" : "終了");
    const bool pausesList = state == State::Interrupted && subject == Subject::List && !doPreview();
    cmdCont.setCaption(pausesList ? "継続(&C)" : "連続(&C)");
    defaultButton = &cmdPage;
    cmdCont.setEnabled(asks);
    cmdPage.setEnabled(hasNext);

    // One Enter too many must not take the last page away.
    if (hasNext)
        cmdPage.setFocus();
    else if (asks)
        pctDesk.setFocus();
    else
        cmdEsc.setFocus();
}

void frmPreview::showPage(int index)
{
    shownPage = index;
    pctView.setPage(pages[index]);
    lblPage.setCaption(QString("%1 / %2").arg(index + 1).arg(pages.size()));
    PreSize();
}

void frmPreview::wait()
{
    if (subject == Subject::List && onLastPage())
        return finish("終了しました。", 600);
    Message(subject == Subject::List ? "続けて表示しますか" : "続けますか");
    enter(State::Waiting);
}

void frmPreview::finish(const QString &how, int seconds)
{
    Message(how);
    enter(State::Finished);
    timClose.setInterval(seconds * 1000);
    timClose.setRunning(true);
}

void frmPreview::runOn()
{
    if (onLastPage())
        return hide();
    showPage(shownPage + 1);
    if (subject == Subject::List && onLastPage())
        wait();
}

void frmPreview::cmdPage_Click()
{
    if (!doPreview())
        return cmdCont_Click();
    showPage(shownPage + 1);
    wait();
}

void frmPreview::cmdCont_Click()
{
    Message("");
    enter(State::Running);
    if (doPreview())
        runOn();
}

void frmPreview::cmdEsc_Click()
{
    if (state != State::Running)
        return hide();
    enter(State::Interrupted);
    if (subject == Subject::Document)
        return Message("続けますか");
    Message("印刷を中止しますか");
    defaultButton = &cmdEsc;
    cmdEsc.setFocus();
}

void frmPreview::Form_Resize()
{
    if (windowState() == WindowState::Minimised)
        return;
    if (!pctDesk.visible() && !doPreview())
        setInnerSize(7 * cmdEsc.width(), pctMessage.height());
    placeStrip();
    if (doPreview())
        PreSize();
}

// Behind the last page of a printed list nothing is asked any more: keys belong to the window that comes next.
void frmPreview::Form_KeyDown(Key &key)
{
    if (state != State::Finished || doPreview() || isOneOf(key.code, Keys::Enter, Keys::Escape, Keys::Space))
        return;
    hide();
    Keyboard::again();
    key.code = Keys::None;
}

void frmPreview::placeStrip()
{
    pctMessage.setWidth(Twips(innerSize().width()));
    Twips left = pctMessage.width() - gap;
    for (Button *button : {&cmdEsc, &cmdPage, &cmdCont}) {
        left -= button->width() + gap;
        button->setLeft(left);
    }
    lblPage.setVisible(doPreview());
    if (doPreview()) {
        left -= lblPage.width() + deskEdge;
        lblPage.setLeft(left);
    }
    lblMessage.setWidth(std::max<Twips>(0, left - lblMessage.left()));
}

void frmPreview::PreSize()
{
    QSizeF room(innerSize().width(), innerSize().height() - pctMessage.height());
    if (room.width() < 4 * deskEdge || room.height() < 4 * deskEdge)
        return;
    const QSizeF sheet = pages[shownPage].sheet;
    QSizeF size = sheet.scaled(room - QSizeF(2 * deskEdge, 2 * deskEdge), Qt::KeepAspectRatio);
    if (zoomed) {
        const double height = std::min<double>(2 * room.height(), largestSide);
        size = sheet.scaled(largestSide, height, Qt::KeepAspectRatio);
        room -= QSizeF(vscPreview.width(), hscPreview.height());
    }
    pctDesk.place({0, pctMessage.height(), room.width(), room.height()});
    pctView.place({pctView.left(), pctView.top(), size.width(), size.height()});

    vscPreview.place({room.width(), pctDesk.top(), vscPreview.width(), room.height()});
    hscPreview.place({0, pctDesk.top() + room.height(), room.width(), hscPreview.height()});
    vscPreview.setVisible(zoomed);
    hscPreview.setVisible(zoomed);
    setRange(vscPreview, size.height() - room.height());
    setRange(hscPreview, size.width() - room.width());
    scroll();
}

void frmPreview::scroll()
{
    const auto offset = [](const ScrollBar &bar, Twips spare) {
        return bar.enabled() ? Twips(-bar.value()) : spare / 2;
    };
    pctView.move(offset(hscPreview, pctDesk.width() - pctView.width()),
                 offset(vscPreview, pctDesk.height() - pctView.height()));
}

// What was clicked stays under the pointer.
void frmPreview::zoomAt(QPointF twips)
{
    const Place before = pctView.place();
    zoomed = !zoomed;
    PreSize();
    const QPointF after = twips * (pctView.width() / before.width);
    scrollTo(hscPreview, after.x() - before.left - twips.x());
    scrollTo(vscPreview, after.y() - before.top - twips.y());
}

void frmPreview::pctView_MouseUp(const Mouse &mouse)
{
    if (!doPreview())
        return;
    if (mouse.button == MouseButton::Left)
        return zoomAt({mouse.x, mouse.y});
    if (mouse.button != MouseButton::Middle)
        return;
    wheelAcross = !wheelAcross;
    setCaption(wheelAcross ? caption() + acrossMark : caption().chopped(acrossMark.size()));
}

void frmPreview::Form_Wheel(const Wheel &wheel)
{
    constexpr double twipsPerNotch = 300;
    ScrollBar &bar = wheelAcross ? static_cast<ScrollBar &>(hscPreview) : vscPreview;
    scrollTo(bar, bar.value() - wheel.delta / 120.0 * twipsPerNotch);
}
