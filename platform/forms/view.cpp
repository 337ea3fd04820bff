#include "view.h"

#include "focus.h"
#include "form.h"

#include <QHash>
#include <QScopedValueRollback>
#include <QStyle>

namespace {

class Painted final : public QWidget {
public:
    explicit Painted(Control::View &v) : view(v) {}

private:
    void paintEvent(QPaintEvent *) override
    {
        if (!view.control)
            return;
        QPainter painter(this);
        view.paint(painter);
    }
    Control::View &view;
};

// Never destroyed: static forms end after everything else.
auto &views = *new QHash<const QObject *, Control::View *>;
auto &released = *new std::vector<std::unique_ptr<Control::View>>;

}

Control::View::View(Control &c) : View(c, new Painted(*this)) {}

Control::View::View(Control &c, QWidget *w) : control(&c), widget(w)
{
    if (!w)
        return;
    views.insert(w, this);
    QObject::connect(w, &QObject::destroyed, [w] { views.remove(w); });
    w->setFocusPolicy(Qt::NoFocus); // the router moves the focus
    w->setMouseTracking(true);
    w->setAttribute(Qt::WA_NoMousePropagation);
    w->setContextMenuPolicy(Qt::PreventContextMenu);
    if (const Control *container = c.container())
        w->setParent(container->view()->client(c.aspect->page));
}

Control::View::~View()
{
    delete widget;
}

void Control::View::place()
{
    const Place p = control->aspect->place;
    if (widget)
        widget->setGeometry(toPixels(p.left), toPixels(p.top), std::max(0, toPixels(p.width)),
                            std::max(0, toPixels(p.height)));
}

void Control::View::update()
{
    if (widget)
        widget->update();
}

void Control::View::click()
{
    control->on.click.raise(*control);
}

bool Control::View::hasAccessKey(QChar letter) const
{
    return Caption(control->caption()).isCalledBy(letter);
}

void Control::View::initStyle(QStyleOption &option) const
{
    option.initFrom(widget);
    const Font font = control->font();
    option.fontMetrics = QFontMetrics(toQt(font));
    option.palette.setColor(QPalette::Button, toQt(control->backColor()));
    option.palette.setColor(QPalette::ButtonText, toQt(control->foreColor()));
    option.palette.setColor(QPalette::WindowText, toQt(control->foreColor()));
    option.state.setFlag(QStyle::State_Sunken, down);
    option.state.setFlag(QStyle::State_Raised, !down);
    option.state.setFlag(QStyle::State_HasFocus, control->hasFocus());
    option.state.setFlag(QStyle::State_KeyboardFocusChange, control->hasFocus());
}

void Control::View::drawCaption(QPainter &painter, const QRectF &box, const QString &text, Align align, Wrap wrap,
                                bool greyed) const
{
    const Font font = control->font();
    const Caption caption(text);
    const QStringList lines = brokenLines(caption.text, font, wrap == Wrap::AtEdge ? box.width() : 1e9);
    const double em = emPixels(font), lineHeight = std::clamp(box.height() / double(lines.size()), em, em * 1.2);
    // A window that only waits for another one stays legible.
    const QColor color =
        widget->isEnabledTo(widget->window()) && !greyed ? toQt(control->foreColor()) : toQt(SystemColor::GreyText);
    const int column = int(align) / 3, row = int(align) % 3; // 0 to 8: left, centre, right × top, middle, bottom
    double y = box.top() + (row == 0 ? 0 : (box.height() - double(lines.size()) * lineHeight) / (row == 1 ? 2 : 1));
    qsizetype start = 0;
    for (const QString &line : lines) {
        const double width = textWidth(line, font);
        const double x = std::round(box.left() + (column == 0 ? 0 : (box.width() - width) / (column == 1 ? 2 : 1)));
        drawText(painter, {x, std::round(y + (lineHeight - em) / 2)}, line, font, color);
        const qsizetype letter = caption.letter - start;
        if (letter >= 0 && letter < line.size()) {
            const double from = textWidth(QStringView(line).left(letter), font),
                         to = textWidth(QStringView(line).left(letter + 1), font);
            painter.fillRect(onPixels(painter, {x + from, std::round(y + lineHeight) - 1, to - from, 1}), color);
        }
        start += line.size();
        y += lineHeight;
    }
}

void Control::View::drawFocus(QPainter &painter, const QRectF &box) const
{
    QStyleOptionFocusRect option;
    initStyle(option);
    option.rect = box.toRect();
    widget->style()->drawPrimitive(QStyle::PE_FrameFocusRect, &option, &painter, widget);
}

void Control::View::make(Control &c)
{
    if (c.owner->isLoaded() && !c.shown)
        c.makeShown();
}

Control::View *Control::View::of(const QObject *part)
{
    for (; part; part = part->parent()) {
        if (const auto found = views.constFind(part); found != views.cend())
            return *found;
        if (part->isWidgetType() && static_cast<const QWidget *>(part)->isWindow())
            return nullptr;
    }
    return nullptr;
}

void Control::View::leaveToQt(const QWidget *widget)
{
    views.insert(widget, nullptr);
    QObject::connect(widget, &QObject::destroyed, [widget] { views.remove(widget); });
}

void Control::View::release(std::unique_ptr<View> view)
{
    if (!view)
        return;
    view->ended();
    view->control = nullptr;
    released.push_back(std::move(view));
}

void Control::View::clearReleased()
{
    static bool clearing = false;
    if (clearing)
        return;
    const QScopedValueRollback once(clearing, true);
    while (!released.empty()) { // the form's first: it takes all others with it
        const auto last = std::move(released.back());
        released.pop_back();
    }
}
