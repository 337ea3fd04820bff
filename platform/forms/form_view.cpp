#include "form_view.h"

#include "canvas.h"
#include "focus.h"
#include "menu_bar.h"
#include "patience.h"
#include "restored_place.h"
#include "router.h"
#include "screen.h"
#include "platform/values/foreign_text.h"

#include <algorithm>
#include <QApplication>
#include <QDateTime>
#include <QEvent>
#include <QMenuBar>
#include <QScopedValueRollback>
#include <QScreen>
#include <QWindow>

namespace {

class Window final : public QWidget {
public:
    explicit Window(FormView &v) : view(v) {}

private:
    bool event(QEvent *event) override
    {
        if (!view.control)
            return QWidget::event(event);
        switch (event->type()) {
        case QEvent::Close:
            event->ignore(); // unloading closes it, if the form agrees
            view.form.unload(CloseBy::ControlMenu);
            return true;
        case QEvent::Resize:
            if (event->spontaneous())
                view.resized(size());
            break;
        case QEvent::Move:
            if (event->spontaneous())
                view.moved(pos());
            break;
        case QEvent::WindowActivate: view.turnedTo(); break;
        case QEvent::WindowStateChange:
            if (event->spontaneous())
                view.stateChanged();
            break;
        default: break;
        }
        return QWidget::event(event);
    }
    FormView &view;
};

class Area final : public QWidget {
public:
    explicit Area(FormView &v) : QWidget(v.widget), view(v) {}

private:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        if (view.control)
            view.paint(painter);
    }
    FormView &view;
};

bool isSizable(const Form &form)
{
    return form.border() == Border::Sizable || form.border() == Border::SizableTool;
}

}

FormView::FormView(Form &f) : View(f, new Window(*this)), form(f), area(new Area(*this))
{
    area->setAcceptDrops(true);
    area->setMouseTracking(true);
    keeping.setSingleShot(true);
    keeping.callOnTimeout([this] { keepPlace(); });
    pushing.setSingleShot(true);
    pushing.callOnTimeout([this] { push(); });
    repeating.setSingleShot(true);
    repeating.callOnTimeout([this] { --rounds ? repeating.start(Patience::settled) : sent.clear(); });
    turning.setSingleShot(true);
    turning.callOnTimeout([this] {
        if (!control || !Focus::hasKeys(*widget))
            return;
        QWidget *const awaited = Focus::awaited();
        if (!awaited)
            return Focus::activate(form);
        Focus::handKeysTo(*awaited); // The window manager has chosen this one by itself, not the user.
        turning.start();
    });
    QObject::connect(qApp, &QGuiApplication::screenRemoved, widget, [this] {
        if (control && form.visible())
            form.bringOntoScreen();
    });
    updateFlags();
    updateMenu();
}

void FormView::updateFlags()
{
    const Border border = form.border();
    Qt::WindowFlags flags = Qt::Window | Qt::CustomizeWindowHint;
    if (!form.inTaskbar() || border == Border::FixedTool || border == Border::SizableTool)
        flags |= Qt::Tool;
    if (border == Border::None)
        flags |= Qt::FramelessWindowHint;
    else
        flags |= Qt::WindowTitleHint;
    const bool box = form.controlBox() && border != Border::None;
    flags.setFlag(Qt::WindowSystemMenuHint, box);
    flags.setFlag(Qt::WindowCloseButtonHint, box);
    const bool isMain = border == Border::Fixed || border == Border::Sizable;
    flags.setFlag(Qt::WindowMinimizeButtonHint, form.controlBox() && form.minBox() && isMain);
    flags.setFlag(Qt::WindowMaximizeButtonHint, form.controlBox() && form.maxBox() && border == Border::Sizable);
    flags.setFlag(Qt::WindowStaysOnTopHint, form.topMost() || lifted);
    if (widget->windowFlags() == flags)
        return;
    if (QWindow *window = widget->windowHandle()) {
        widget->overrideWindowFlags(flags); // This way the window is neither hidden, moved nor resized.
        window->setFlags(flags);
    }
    else {
        widget->setWindowFlags(flags);
    }
}

void FormView::updateMenu()
{
    const bool wantsMenu = !MenuBar::heads(form).empty();
    if (wantsMenu && !menuBar) {
        menuBar = new QMenuBar(widget);
        menuBar->setNativeMenuBar(false);
        leaveToQt(menuBar);
    }
    if (!menuBar)
        return;
    MenuBar::update(*menuBar, form);
    menuBar->setVisible(wantsMenu);
}

void FormView::updateState()
{
    const WindowState state = form.windowState();
    widget->setWindowState(state == WindowState::Minimised   ? Qt::WindowMinimized
                           : state == WindowState::Maximised ? Qt::WindowMaximized
                                                             : Qt::WindowNoState);
}

void FormView::update()
{
    widget->setWindowTitle(ForeignText::given(form.caption()));
    if (!form.icon().isEmpty()) // Without one it has the program's.
        widget->setWindowIcon(toIcon(form.icon()));
    area->update();
}

QSize FormView::wanted() const
{
    const QSize inner = (form.innerSize() / twipsPerPixel).toSize().expandedTo({1, 1});
    return {inner.width(), inner.height() + (form.hasMenu() ? menuBarHeight : 0)};
}

void FormView::place()
{
    const QSize size = wanted();
    const int top = form.hasMenu() ? menuBarHeight : 0;
    if (menuBar)
        menuBar->setGeometry(0, 0, size.width(), menuBarHeight);
    area->setGeometry(0, top, size.width(), size.height() - top);
    widget->isVisible() ? keeping.start(Patience::settled) : keepPlace();
    if (userResizes)
        pushing.start(Patience::settled);
    else
        push();
}

void FormView::push()
{
    if (widget->isVisible() && form.windowState() == WindowState::Maximised)
        return; // it would not be maximised any more
    const QSize size = wanted();
    const QPoint corner(toPixels(form.left()), toPixels(form.top()));
    if (const bool isVisible = widget->isVisible(); isVisible ? stands != corner : widget->pos() != corner) {
        placed = QDateTime::currentMSecsSinceEpoch();
        const QMargins margins = isVisible ? widget->windowHandle()->frameMargins() : QMargins();
        const QPoint frame(margins.left(), margins.top());
        // A widget may not have noticed yet which frame it has got, and would stand higher by it.
        if (isVisible && frame != widget->geometry().topLeft() - widget->pos())
            widget->windowHandle()->setPosition(corner + frame);
        else
            widget->move(corner);
    }
    stands = corner;
    if (!isSizable(form))
        widget->setFixedSize(size);
    if (widget->size() == size)
        return;
    if (widget->isVisible()) {
        sent.push_back(size);
        rounds = 2; // the first may come late, after a long handler
        repeating.start(Patience::settled);
    }
    widget->resize(size);
}

void FormView::resized(QSize size)
{
    if (const qsizetype known = sent.indexOf(size); known >= 0) {
        sent.remove(0, known + 1);
        return;
    }
    if (size == wanted() || !isSizable(form))
        return;
    const QScopedValueRollback guard(userResizes, true);
    const QSizeF more = QSizeF(size - wanted()) * twipsPerPixel;
    form.place({form.left(), form.top(), form.width() + more.width(), form.height() + more.height()});
    if (control && wanted() == size)
        pushing.stop();
}

void FormView::moved(QPoint corner)
{
    if (const QWindow *window = widget->windowHandle())
        corner = window->framePosition();
    const bool ours = QDateTime::currentMSecsSinceEpoch() - placed < Patience::settled;
    if (ours || form.windowState() != WindowState::Normal ||
        corner == QPoint(toPixels(form.left()), toPixels(form.top())))
        return;
    stands = corner;
    const QScopedValueRollback guard(userResizes, true); // A maximised window tells of its corner before its size.
    form.move(Twips(corner.x() * twipsPerPixel), Twips(corner.y() * twipsPerPixel));
}

void FormView::keepPlace()
{
    if (control && (!widget->isVisible() || form.windowState() == WindowState::Normal))
        normal = form.place();
}

Place restoredPlace(const Form &form)
{
    const auto *view = static_cast<const FormView *>(form.view());
    return view && view->normal && form.windowState() != WindowState::Normal ? *view->normal : form.place();
}

// Window managers know the window's own place, even if it has filled half a screen meanwhile. Some leave it as large as
// it was, for the program to resize it.
void FormView::restore()
{
    const QSize screen = widget->screen()->availableSize(), size = widget->frameGeometry().size();
    const bool fillsScreen = size.width() >= screen.width() && size.height() >= screen.height();
    if (fillsScreen && control && normal && form.windowState() == WindowState::Normal) {
        form.place(*normal);
        form.bringOntoScreen();
    }
    if (control)
        form.on.resize.raise(form);
    keepPlace();
}

// The click that brings the window forward also chooses a control: it comes first, if there is one.
void FormView::turnedTo()
{
    Focus::arrived(*widget);
    MenuBar::leave(form); // which may have had the keys when the user left the window
    if (Focus::activeForm() == &form || form.overModal)
        return;
    turning.start(Patience::clickInside);
}

void FormView::stateChanged()
{
    const Qt::WindowStates now = widget->windowState();
    const WindowState state = now & Qt::WindowMinimized   ? WindowState::Minimised
                              : now & Qt::WindowMaximized ? WindowState::Maximised
                                                          : WindowState::Normal;
    if (state == form.windowState())
        return;
    if (state == WindowState::Minimised && !isSeen) { // A new session remembers how yesterday's window ended.
        updateState();
        return bringToFront();
    }
    const WindowState before = form.windowState();
    form.setWindowState(state);
    if (before == WindowState::Maximised && state == WindowState::Normal && isSizable(form)) {
        keeping.stop();
        QTimer::singleShot(Patience::settled, widget, [this] { restore(); });
        return; // The handler may change the size, and nobody could tell then what the window manager has done.
    }
    form.on.resize.raise(form);
}

void FormView::paint(QPainter &painter)
{
    isSeen = true;
    form.canvas->paint(painter);
}

QPointF FormView::scaled(QPointF pixels) const
{
    return form.canvas->scaled(pixels);
}

bool FormView::meetsTopMostWindow() const
{
    return std::ranges::any_of(QApplication::topLevelWidgets(), [this](const QWidget *other) {
        return other->isVisible() && other->windowFlags().testFlag(Qt::WindowStaysOnTopHint) &&
               other->frameGeometry().intersects(widget->frameGeometry());
    });
}

void FormView::show(bool modal)
{
    if (modal) { // Its screen may have gone since it was last shown, or its document may stand on another one.
        if (!Screen::shows(form))
            form.centre();
        form.bringOntoScreen();
    }
    lifted = (modal || form.overModal) && meetsTopMostWindow();
    updateFlags();
    placed = QDateTime::currentMSecsSinceEpoch();
    widget->setWindowModality(modal ? Qt::ApplicationModal : Qt::NonModal);
    widget->setAttribute(Qt::WA_ShowWithoutActivating, form.overModal);
    const QWidget *above = QApplication::activeModalWidget();
    if (!modal && !form.overModal)
        above = nullptr;
    else if (!above && Focus::activeForm() && Focus::activeForm()->view())
        above = Focus::activeForm()->view()->widget;
    widget->setWindowRole(form.role());
    widget->winId();
    widget->windowHandle()->setTransientParent(above && above != widget ? above->windowHandle() : nullptr);
    updateState();
    isSeen = false;
    widget->setVisible(true);
}

void FormView::hide()
{
    // A key that is pressed while no window has the keys is lost.
    if (QWidget *const next = Focus::awaited(); next && next != widget && Focus::hasKeys(*widget)) {
        Router::untilExposed(*next);
        Focus::handKeysTo(*next);
    }
    widget->hide();
    if (QWindow *window = widget->windowHandle())
        window->setTransientParent(nullptr); // Otherwise its owner counts as active, and never asks to be.
    sent.clear();
}

void FormView::bringToFront()
{
    form.restoreIfMinimised();
    widget->raise();
    if (!form.overModal)
        widget->activateWindow();
}
