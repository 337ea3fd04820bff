// How a grid looks, and what it does with keys and mouse.
#include "grid_table.h"
#include "platform/forms/form.h"
#include "platform/forms/view.h"

#include <cmath>
#include <QKeyEvent>
#include <QScrollBar>
#include <QTimer>

namespace {

constexpr int padding = 3, treeStep = 14;

bool looksNumeric(const QString &text)
{
    const auto digit = std::any_of(text.begin(), text.end(), [](QChar c) { return c.isDigit(); });
    return digit && std::all_of(text.begin(), text.end(),
                                [](QChar c) { return c.isDigit() || QStringView(u" ,.+-()%\\¥△▲*").contains(c); });
}

// White or black, whichever stands out.
QColor readableOn(const QColor &ground)
{
    const auto linear = [](double v) { return v <= 0.04045 ? v / 12.92 : std::pow((v + 0.055) / 1.055, 2.4); };
    const double light =
        0.2126 * linear(ground.redF()) + 0.7152 * linear(ground.greenF()) + 0.0722 * linear(ground.blueF());
    return 1.05 / (light + 0.05) >= 4.5 ? Qt::white : Qt::black;
}

}

class Grid::Sheet final : public View {
public:
    explicit Sheet(Grid &);

    bool takesFocus() const override { return true; }
    bool clickedBy(int) const override { return true; }
    void update() override;
    void place() override;
    void key(QKeyEvent &) override;
    void dropped(QPointF at) override { locate(at.toPoint()); }

private:
    class Paper;
    void paint(QPainter &, const QRect &exposed) const;
    void press(const QMouseEvent &);
    void move(const QMouseEvent &);
    void release();
    void wheel(const QWheelEvent &);
    void locate(QPoint);
    int borderAt(QPoint) const; // the column whose width can be dragged there, or -1
    void extendTo(QPoint);
    void fitBars();

    struct Strip {
        int index, start, size;
    };
    struct Look { // It lasts for one painting.
        QPainter &painter;
        const Table &table;
        const Room room;
        const Font font;
        const double em, hair; // hair: one pixel of the screen
        const double drop;     // Texts drop to the cell editor's baseline, so that none moves when it opens.
        const std::vector<Strip> cols;
        const int frozenEdge;
    };
    std::vector<Strip> shownCols(const Room &) const;
    void paintRow(const Look &, const Strip &row) const;
    void paintText(const Look &, int row, int col, QRect, const QColor &) const;
    int paintTree(const Look &, int row, const QRect &) const; // the width it took
    QColor ground(const Look &, int row, int col) const;
    QColor ink(const Look &, int row, int col) const;

    Grid &grid;
    QScrollBar *const beside, *const below;
    QTimer beyond;                     // scrolls while a selection is drawn out of the grid
    QPoint mouse{-1, -1}, turned;      // turned: what is left of small wheel steps
    int resized = -1, resizedFrom = 0; // column whose border is held
    bool selecting = false, wholeRows = false;
};

class Grid::Sheet::Paper final : public QWidget {
public:
    Sheet *sheet = nullptr;

private:
    void paintEvent(QPaintEvent *event) override
    {
        QPainter painter(this);
        if (sheet->control)
            sheet->paint(painter, event->rect());
    }
    void mousePressEvent(QMouseEvent *event) override { sheet->press(*event); }
    void mouseDoubleClickEvent(QMouseEvent *event) override { sheet->press(*event); }
    void mouseMoveEvent(QMouseEvent *event) override { sheet->move(*event); }
    void mouseReleaseEvent(QMouseEvent *) override { sheet->release(); }
    void wheelEvent(QWheelEvent *event) override { sheet->wheel(*event); }
};

std::unique_ptr<Control::View> Grid::makeView()
{
    return std::make_unique<Sheet>(*this);
}

Grid::Sheet::Sheet(Grid &g)
    : View(g, new Paper), grid(g), beside(new QScrollBar(Qt::Vertical, widget)),
      below(new QScrollBar(Qt::Horizontal, widget))
{
    static_cast<Paper *>(widget.data())->sheet = this;
    widget->setMouseTracking(true);
    widget->setAttribute(Qt::WA_OpaquePaintEvent);
    beside->hide();
    below->hide();
    QObject::connect(beside, &QScrollBar::valueChanged, widget, [this](int row) { grid.setTopRow(row); });
    QObject::connect(below, &QScrollBar::valueChanged, widget, [this](int col) { grid.setLeftCol(col); });
    beyond.setInterval(50);
    QObject::connect(&beyond, &QTimer::timeout, widget, [this] { control ? extendTo(mouse) : beyond.stop(); });
}

void Grid::Sheet::place()
{
    View::place();
    grid.settle();
}

void Grid::Sheet::update()
{
    fitBars();
    View::update();
}

void Grid::Sheet::fitBars()
{
    const Table &t = grid.table();
    if (t.bars == Bars::None && beside->isHidden() && below->isHidden())
        return;
    const Room room = grid.room();
    const auto fit = [](QScrollBar &bar, bool shown, const GridAxis &axis, int length, QRect place) {
        const QSignalBlocker quiet(bar);
        bar.setGeometry(place);
        bar.setRange(axis.frozen(), axis.limit(length));
        bar.setPageStep(std::max(1, axis.last(length) - axis.first));
        bar.setValue(axis.first);
        bar.setVisible(shown);
    };
    fit(*beside, room.barBeside, t.down, room.height, {room.edge + room.width, room.edge, Room::bar, room.height});
    fit(*below, room.barBelow, t.across, room.width, {room.edge, room.edge + room.height, room.width, Room::bar});
}

std::vector<Grid::Sheet::Strip> Grid::Sheet::shownCols(const Room &room) const
{
    const GridAxis &across = grid.table().across;
    std::vector<Strip> shown;
    for (int c = 0, left = 0; c < across.count() && left < room.width; ++c) {
        if (c == across.frozen())
            c = across.first;
        if (across.has(c) && across.size(c) > 0)
            shown.push_back({c, left, across.size(c)});
        left += across.has(c) ? across.size(c) : 0;
    }
    return shown;
}

void Grid::Sheet::paint(QPainter &painter, const QRect &exposed) const
{
    const Table &t = grid.table();
    const Font font = grid.font();
    const Room room = grid.room();
    const Look look{painter,
                    t,
                    room,
                    font,
                    emPixels(font),
                    1 / widget->devicePixelRatioF(),
                    QFontMetricsF(toQt(font)).ascent() - emPixels(font) * textBaseline,
                    shownCols(room),
                    t.across.sum(0, t.across.frozen())};
    painter.fillRect(exposed, toQt(grid.backColor()));
    if (room.edge > 0) {
        drawFrame(painter, widget->rect(), toQt(SystemColor::Shadow));
        painter.translate(room.edge, room.edge);
    }
    painter.setClipRect(QRect(0, 0, room.width, room.height), Qt::IntersectClip);
    for (int r = 0, top = 0; r < t.down.count() && top < room.height; ++r) {
        if (r == t.down.frozen())
            r = t.down.first;
        if (!t.down.has(r))
            break;
        const int height = t.down.size(r);
        if (height > 0 && top + height >= exposed.top() && top <= exposed.bottom())
            paintRow(look, {r, top, height});
        top += height;
    }
}

void Grid::Sheet::paintRow(const Look &look, const Strip &row) const
{
    static const QColor inner = toQt(rgb(0xDD, 0xE1, 0xE6)), outer = toQt(rgb(0xB9, 0xC1, 0xCA));
    const Table &t = look.table;
    const bool heading = row.index < t.down.frozen();
    const double bottom = row.start + row.size - look.hair;
    for (const Strip &col : look.cols) {
        look.painter.fillRect(QRect(col.start, row.start, col.size, row.size), ground(look, row.index, col.index));
        const bool fixed = heading || col.index < t.across.frozen();
        if (t.merged(row.index, col.index).second == col.index)
            look.painter.fillRect(QRectF(col.start + col.size - look.hair, row.start, look.hair, row.size),
                                  fixed ? outer : inner);
        look.painter.fillRect(QRectF(col.start, bottom, col.size, look.hair), fixed ? outer : inner);
    }
    int done = -1; // last column of the merged cell whose text stands already
    for (const Strip &col : look.cols) {
        if (col.index <= done)
            continue;
        const auto [from, to] = t.merged(row.index, col.index);
        done = to;
        const int start = col.start - t.across.sum(from, col.index);
        paintText(look, row.index, col.index, {start, row.start, t.across.sum(from, to + 1), row.size},
                  ink(look, row.index, col.index));
    }
    const auto cursor = std::ranges::find(look.cols, t.col, &Strip::index);
    if (row.index != t.row || heading || cursor == look.cols.end())
        return;
    if (grid.hasFocus()) {
        look.painter.setPen(QPen(ink(look, t.row, t.col), 0, Qt::DotLine));
        look.painter.drawRect(QRectF(cursor->start, row.start, cursor->size - 2 * look.hair, row.size - 2 * look.hair));
    }
    else if (grid.contains(grid.form().activeControl())) { // An editor has no border of its own.
        look.painter.setPen(QPen(toQt(t.selectionColor), 2, Qt::SolidLine, Qt::SquareCap, Qt::MiterJoin));
        look.painter.drawRect(QRectF(cursor->start, row.start, cursor->size - 1, row.size - 1));
    }
}

QColor Grid::Sheet::ground(const Look &look, int row, int col) const
{
    const Table &t = look.table;
    if (t.selected(row, col))
        return toQt(t.selectionColor);
    if (const Color own = t.cell(row, col).back)
        return toQt(own);
    return toQt(row < t.down.frozen() || col < t.across.frozen() ? SystemColor::Face : grid.backColor());
}

QColor Grid::Sheet::ink(const Look &look, int row, int col) const
{
    const Table &t = look.table;
    if (t.selected(row, col))
        return readableOn(toQt(t.selectionColor));
    const Color own = t.cell(row, col).fore;
    return toQt(!grid.enabled() ? SystemColor::GreyText : own ? own : grid.foreColor());
}

// A number is condensed as far as it can be read. Beyond that signs stand for it: shortened it would be another one.
// A name is condensed a little, and then loses its end.
static void fit(QString &text, Font &font, double room)
{
    const bool isNumber = looksNumeric(text);
    const double share = room / textWidth(text, font);
    if (share >= (isNumber ? 0.5 : 0.9)) {
        font.wide *= share;
    }
    else if (isNumber) {
        text.fill('#', std::max(1, int(room / textWidth(u"#", font))));
    }
    else {
        qsizetype end = 0, next = 0;
        for (double used = textWidth(u"…", font); used <= room && next < text.size();) {
            end = next;
            next += text[end].isHighSurrogate() ? 2 : 1;
            used += textWidth(QStringView(text).mid(end, next - end), font);
        }
        text.truncate(end);
        text += u'…';
    }
}

void Grid::Sheet::paintText(const Look &look, int row, int col, QRect box, const QColor &color) const
{
    const Table &t = look.table;
    const Table::Cell &cell = t.cell(row, col);
    if (col == t.treeCol && row >= t.down.frozen())
        box.setLeft(box.left() + paintTree(look, row, box));
    if (cell.text.isEmpty())
        return;
    Font font = look.font;
    font.bold |= cell.bold;
    const int align = int(t.align(row, col) == Align::Default ? Align::Left : t.align(row, col));
    QString text = cell.text;
    qsizetype end = text.size();
    while (end > 0 && text[end - 1] == ' ')
        --end;
    double width = textWidth(text, font), inked = textWidth(QStringView(text).left(end), font);
    const double room = box.width() - 1 - padding;
    if (inked > room) {
        text.truncate(end);
        fit(text, font, room);
        end = text.size();
        width = inked = textWidth(text, font);
    }
    double x = box.left() + padding;
    if (align / 3 == 1)
        x = std::max(double(box.left()), std::round(box.left() + (box.width() - 1 - width) / 2));
    else if (align / 3 == 2) // blanks behind a number are its distance from the edge
        x = box.left() + std::max(0.0, box.width() - width - (end < text.size() ? 0 : padding));
    const double spare = box.height() - look.em, centred = std::round(spare / 2 / look.hair) * look.hair;
    const double y = box.top() + look.drop + (align % 3 == 0 ? 0 : align % 3 == 1 ? centred : spare);
    const bool clipped = inked > room || look.em > box.height() || box.left() < look.frozenEdge;
    if (clipped) {
        look.painter.save();
        const int left = col < t.across.frozen() ? 0 : look.frozenEdge;
        look.painter.setClipRect(box.intersected(QRect(left, 0, look.room.width - left, look.room.height)),
                                 Qt::IntersectClip);
    }
    drawText(look.painter, {x, y}, text, font, color);
    if (clipped)
        look.painter.restore();
}

int Grid::Sheet::paintTree(const Look &look, int row, const QRect &box) const
{
    const int depth = look.table.depth(row);
    static const QColor guide = toQt(rgb(0xB9, 0xC1, 0xCA));
    for (int d = 0; d < depth; ++d)
        look.painter.fillRect(QRectF(box.left() + d * treeStep + treeStep / 2, box.top(), look.hair, box.height()),
                              guide);
    if (look.table.hasContents(row)) {
        const QPointF centre(box.left() + (depth + 0.5) * treeStep, box.top() + box.height() / 2);
        const bool closed = look.table.rows[size_t(row)].collapsed;
        drawTriangle(look.painter, centre, closed ? Qt::RightArrow : Qt::DownArrow, 3.5, 2,
                     toQt(SystemColor::WindowText));
    }
    return (depth + 1) * treeStep;
}

void Grid::Sheet::locate(QPoint at)
{
    Table &t = grid.table();
    const int edge = grid.room().edge;
    t.mouseRow = t.down.at(at.y() - edge);
    t.mouseCol = t.across.at(at.x() - edge);
}

int Grid::Sheet::borderAt(QPoint at) const
{
    const Table &t = grid.table();
    const Room room = grid.room();
    if (!t.resizing || at.y() - room.edge >= t.down.sum(0, t.down.frozen()))
        return -1;
    for (const Strip &col : shownCols(room))
        if (std::abs(at.x() - room.edge - col.start - col.size) <= 3)
            return col.index;
    return -1;
}

void Grid::Sheet::press(const QMouseEvent &e)
{
    Table &t = grid.table();
    const QPoint at = mouse = e.position().toPoint();
    if (e.type() != QEvent::MouseButtonDblClick) // The first press may have scrolled its row away from under the mouse.
        locate(at);
    const int r = t.mouseRow, c = t.mouseCol;
    if (e.button() != Qt::LeftButton || !t.has(r, c))
        return;
    if ((resized = borderAt(at)) >= 0) {
        resizedFrom = at.x() - t.across.size(resized);
        ownMouse = true;
        return;
    }
    const int depth = c == t.treeCol && t.hasContents(r) ? t.depth(r) : -1;
    if (depth >= 0 && (at.x() - grid.room().edge - t.across.start(c)) / treeStep == depth) {
        ownMouse = true;
        grid.setCollapsed(r, !t.rows[size_t(r)].collapsed);
        return;
    }
    if (r < t.down.frozen())
        return;
    selecting = true;
    wholeRows = c < t.across.frozen();
    const int from = wholeRows ? std::min(t.across.frozen(), t.across.count() - 1) : c,
              to = wholeRows ? t.across.count() - 1 : c;
    e.modifiers() & Qt::ShiftModifier ? grid.go(t.row, wholeRows ? from : t.col, r, to) : grid.go(r, from, r, to);
}

void Grid::Sheet::move(const QMouseEvent &e)
{
    const QPoint at = e.position().toPoint();
    const bool moved = at != std::exchange(mouse, at);
    if (e.buttons() == Qt::NoButton) // Until it is released, a button means what it was pressed on.
        locate(at);
    if (resized >= 0)
        grid.setColWidth(resized, std::max(at.x() - resizedFrom, 4) * twipsPerPixel);
    else if (selecting && moved)
        extendTo(at);
    if (e.buttons() == Qt::NoButton)
        borderAt(at) >= 0 ? widget->setCursor(Qt::SplitHCursor) : widget->unsetCursor();
}

void Grid::Sheet::release()
{
    beyond.stop();
    selecting = false;
    if (const int col = std::exchange(resized, -1); col >= 0)
        grid.on.columnResize.raise(grid, col);
}

void Grid::Sheet::wheel(const QWheelEvent &e)
{
    const Table &t = grid.table();
    turned += e.angleDelta();
    const QPoint steps = turned / 120;
    turned -= steps * 120;
    int row = t.down.first, col = t.across.first;
    for (int i = 0; i < 3 * std::abs(steps.y()); ++i)
        row = t.down.next(row, steps.y() < 0 ? 1 : -1);
    for (int i = 0; i < std::abs(steps.x()); ++i)
        col = t.across.next(col, steps.x() < 0 ? 1 : -1);
    const Room room = grid.room();
    row = std::min(row, t.down.limit(room.height));
    col = std::min(col, t.across.limit(room.width));
    if (row != t.down.first || col != t.across.first)
        grid.scroll(row, col);
}

void Grid::Sheet::extendTo(QPoint at)
{
    const Table &t = grid.table();
    const Room room = grid.room();
    const int headings = t.down.sum(0, t.down.frozen());
    const int y = at.y() - room.edge, x = at.x() - room.edge;
    int r = t.down.at(std::clamp(y, headings, std::max(room.height - 1, headings)));
    int c = wholeRows ? t.across.count() - 1
                      : t.across.at(std::clamp(x, t.across.sum(0, t.across.frozen()), std::max(room.width - 1, 0)));
    const bool above = y < headings, under = y >= room.height, after = !wholeRows && x >= room.width;
    if (above || under)
        r = t.down.next(r, above ? -1 : 1);
    if (after)
        c = t.across.next(c, 1);
    grid.go(t.row, t.col, r, c);
    if (!control)
        return; // a handler has closed the form
    if (above || under || after) {
        grid.reveal(r, wholeRows ? t.col : c);
        beyond.start();
    }
    else
        beyond.stop();
}

void Grid::Sheet::key(QKeyEvent &e)
{
    const Table &t = grid.table();
    const Room room = grid.room();
    const bool extend = e.modifiers() & Qt::ShiftModifier, whole = e.modifiers() & Qt::ControlModifier;
    const int page = room.height - t.down.sum(0, t.down.frozen());
    int r = extend ? t.rowSel : t.row, c = extend ? t.colSel : t.col;
    switch (e.key()) {
    case Qt::Key_Up: r = t.down.next(r, -1); break;
    case Qt::Key_Down: r = t.down.next(r, 1); break;
    case Qt::Key_Left: c = t.across.next(c, -1); break;
    case Qt::Key_Right: c = t.across.next(c, 1); break;
    case Qt::Key_PageUp: r = t.down.page(r, -1, page); break;
    case Qt::Key_PageDown: r = t.down.page(r, 1, page); break;
    case Qt::Key_Home:
        c = t.across.next(-1, 1);
        r = whole ? t.down.next(-1, 1) : r;
        break;
    case Qt::Key_End:
        c = t.across.next(t.across.count(), -1);
        r = whole ? t.down.next(t.down.count(), -1) : r;
        break;
    default: return;
    }
    if (!t.has(r, c))
        return;
    if (extend)
        grid.go(t.row, t.col, r, c);
    else
        grid.go(r, c, r, c);
    if (control)
        grid.reveal(r, c);
}
