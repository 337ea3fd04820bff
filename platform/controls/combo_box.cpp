#include "line_list.h"
#include "lists.h"
#include "text_view.h"
#include "platform/forms/view.h"

#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QScreen>
#include <QStyle>
#include <QStyleOptionComboBox>

// The face, the text that is edited on it, and the list that drops down. The list is a window of its own that never
// takes the focus: the box has it until an entry is chosen, and after.
class ComboBox::Field final : public EditingView {
public:
    explicit Field(ComboBox &);

    bool takesFocus() const override { return true; }
    bool takesText() const override { return line; }
    bool takesEnter() const override { return box.takesEnter; }
    Ime imeMode() const override { return box.imeMode(); }
    bool clickedBy(int) const override { return false; } // a click is a choice
    void aim(QPointF) override;
    void focusGot() override;
    void update() override;
    void place() override;
    void key(QKeyEvent &) override;
    void compose(QInputMethodEvent &) override;

private:
    class Face;
    class Dropped;
    QStyleOptionComboBox option() const;
    QRect part(QStyle::SubControl) const;
    void paint(QPainter &) override;
    void drop();
    EditedText &edited() override { return box.edited.untouched(); }
    void enter(char16_t) override;
    void replaceSelection(const QString &text) override { box.setSelText(text); }

    ComboBox &box;
    LineEdit *line = nullptr;
    std::unique_ptr<Dropped> dropped;
    bool showing = false;
};

class ComboBox::Field::Face final : public QWidget {
public:
    Field *field = nullptr;

private:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        if (field->control)
            field->paint(painter);
    }
    void mousePressEvent(QMouseEvent *event) override
    {
        if (event->button() == Qt::LeftButton)
            field->drop();
    }
    void mouseDoubleClickEvent(QMouseEvent *event) override { mousePressEvent(event); }
};

class ComboBox::Field::Dropped final : public LineList {
public:
    explicit Dropped(Field &f) : field(f), mark(f.box.listIndex())
    {
        setWindowFlags(Qt::Popup);
        setMouseTracking(true);
        look = [this] { return Look{field.box.font(), toQt(SystemColor::WindowText), toQt(SystemColor::Window)}; };
        line = [this](int i) { return Line{field.box.item(i), 0, Sign::None, i == mark}; };
        scrolled = [this](int first) { show(field.box.count(), top = first); };
        touched = [this](int i, Touch) { point(i); };
    }

    void open()
    {
        const Font font = field.box.font();
        double widest = field.widget->width();
        for (int i = 0; i < field.box.count(); ++i)
            widest = std::max(widest, textWidth(field.box.item(i), font) + 28);
        const QSize size(int(widest), std::clamp(field.box.count(), 1, 16) * lineHeight(font) + 2);
        const QRect screen = field.widget->screen()->availableGeometry(),
                    face(field.widget->mapToGlobal(QPoint()), field.widget->size());
        const int under = face.bottom() + 1, y = under + size.height() <= screen.bottom() + 1
                                                     ? under
                                                     : std::max(face.top() - size.height(), screen.top());
        setGeometry(QRect(
            QPoint(std::clamp(face.left(), screen.left(), std::max(screen.left(), screen.right() - size.width())), y),
            size));
        point(mark);
        QWidget::show();
    }

private:
    void point(int i)
    {
        mark = i;
        show(field.box.count(), top = mark < 0 ? top : revealing(mark));
    }
    void choose(int i)
    {
        hide();
        if (field.control && i >= 0)
            field.box.setListIndex(i);
    }
    void mousePressEvent(QMouseEvent *event) override
    {
        const QRect face(field.widget->mapToGlobal(QPoint()), field.widget->size());
        setAttribute(Qt::WA_NoMouseReplay,
                     face.contains(event->globalPosition().toPoint())); // there it closes, no more
        if (!rect().contains(event->position().toPoint()))
            hide();
    }
    void mouseMoveEvent(QMouseEvent *event) override
    {
        const int i = lineAt(event->position().toPoint());
        if (i != mark && i >= 0 && rect().contains(event->position().toPoint()))
            point(i);
    }
    void mouseReleaseEvent(QMouseEvent *event) override
    {
        if (rect().contains(event->position().toPoint()))
            choose(lineAt(event->position().toPoint()));
    }
    void keyPressEvent(QKeyEvent *event) override
    {
        if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter || event->key() == Qt::Key_Space)
            choose(mark);
        else if (event->key() == Qt::Key_Escape || event->key() == Qt::Key_F4 || event->key() == Qt::Key_Tab)
            hide();
        else
            point(key(event->key(), mark));
    }

    Field &field;
    int mark, top = 0;
};

ComboBox::Field::Field(ComboBox &b) : EditingView(b, new Face), box(b)
{
    static_cast<Face &>(*widget).field = this;
    if (box.listOnly())
        return;
    line = new LineEdit(widget);
    line->setFrame(false);
    line->setFocusPolicy(Qt::NoFocus);
    widget->setFocusProxy(line);
    const auto moved = [this] {
        if (control && !showing)
            line->take(box.edited.untouched());
    };
    QObject::connect(line, &QLineEdit::selectionChanged, moved);
    QObject::connect(line, &QLineEdit::cursorPositionChanged, moved);
}

void ComboBox::Field::aim(QPointF)
{
    if (line)
        line->aim();
}

// One entry is taken in another's place, whether it is chosen or typed.
void ComboBox::Field::focusGot()
{
    EditingView::focusGot();
    if (!line)
        return;
    selectAll();
    line->selectedWhole();
}

QStyleOptionComboBox ComboBox::Field::option() const
{
    QStyleOptionComboBox o;
    initStyle(o);
    o.editable = true; // a white field with an arrow, whether it can be typed into or not
    o.subControls = QStyle::SC_ComboBoxFrame | QStyle::SC_ComboBoxArrow | QStyle::SC_ComboBoxEditField;
    o.palette.setColor(QPalette::Base, toQt(box.backColor()));
    return o;
}

QRect ComboBox::Field::part(QStyle::SubControl part) const
{
    const QStyleOptionComboBox o = option();
    return widget->style()->subControlRect(QStyle::CC_ComboBox, &o, part, widget);
}

void ComboBox::Field::place()
{
    View::place();
    if (line)
        line->setGeometry(part(QStyle::SC_ComboBoxEditField));
}

void ComboBox::Field::update()
{
    View::update();
    if (!line)
        return;
    const QScopedValueRollback quiet(showing, true);
    QPalette colors = palette();
    colors.setColor(QPalette::Base, toQt(box.backColor()));
    colors.setColor(QPalette::Text, toQt(box.foreColor()));
    if (plain(box.backColor()) == White) // On a tinted ground grey could not be read.
        colors.setColor(QPalette::Disabled, QPalette::Text, toQt(SystemColor::GreyText));
    line->colour(colors);
    line->setFont(toQt(box.font()));
    line->show(box.edited.untouched());
}

void ComboBox::Field::paint(QPainter &painter)
{
    const QStyleOptionComboBox o = option();
    widget->style()->drawComplexControl(QStyle::CC_ComboBox, &o, &painter, widget);
    if (line)
        return;
    const QRect room = part(QStyle::SC_ComboBoxEditField);
    const Font font = box.font();
    const bool marked = box.hasFocus();
    if (marked)
        painter.fillRect(room.adjusted(1, 1, -1, -1), toQt(SystemColor::Highlight));
    painter.setClipRect(room);
    const Color color = !widget->isEnabled() ? SystemColor::GreyText
                        : marked             ? SystemColor::HighlightText
                                             : box.foreColor();
    drawText(painter, QPointF(room.left() + 3, room.top() + std::round((room.height() - emPixels(font)) / 2)),
             box.text(), font, toQt(color));
}

void ComboBox::Field::drop()
{
    box.on.dropDown.raise(box);
    if (box.count() == 0)
        return;
    dropped = std::make_unique<Dropped>(*this);
    dropped->open();
}

void ComboBox::Field::key(QKeyEvent &event)
{
    if (line && editKey(event))
        return;
    const bool alt = event.modifiers() & Qt::AltModifier;
    const int key = event.key(), last = box.count() - 1;
    if (key == Qt::Key_F4 || (alt && (key == Qt::Key_Down || key == Qt::Key_Up)))
        drop();
    else if (key == Qt::Key_Up || key == Qt::Key_Down)
        box.setListIndex(std::clamp(box.listIndex() + (key == Qt::Key_Down ? 1 : -1), std::min(0, last), last));
    else if (line && key == Qt::Key_Delete)
        type(127);
    else if (line && LineEdit::isCaretKey(event, false))
        static_cast<QObject &>(*line).event(&event);
    else if (!line && (key == Qt::Key_Home || key == Qt::Key_End))
        box.setListIndex(key == Qt::Key_Home ? std::min(0, last) : last);
}

void ComboBox::Field::enter(char16_t c)
{
    if (!line) {
        if (c > ' ')
            box.setListIndex(box.startingWith(c));
        return;
    }
    if (c == 8)
        box.edited->selectBack();
    else if (c == 127)
        box.edited->selectForward();
    else if (c < ' ')
        return;
    box.setSelText(c == 8 || c == 127 ? QString() : QString(QChar(c)));
}

void ComboBox::Field::compose(QInputMethodEvent &event)
{
    if (!line)
        return;
    const QScopedValueRollback quiet(showing, true);
    static_cast<QObject &>(*line).event(&event);
    if (event.preeditString().isEmpty())
        line->show(box.edited.untouched());
}

ComboBox::ComboBox(In in, const char *name, const Place &place, const QString &text, const Extra &e)
    : ItemList(in, name, place, e), aspect(this, {e.listOnly, e.ime}), edited(this, {text})
{}

std::unique_ptr<Control::View> ComboBox::makeView()
{
    return std::make_unique<Field>(*this);
}

void ComboBox::setText(const QString &text)
{
    if (listOnly()) {
        const auto same = std::ranges::find(items->all, text, &Entry::text);
        if (same != items->all.end())
            setListIndex(int(same - items->all.begin()));
        return;
    }
    if (edited->text == text)
        return;
    *edited = {text};
    items->index = -1;
    changed();
    on.change.raise(*this);
}

void ComboBox::select(int start, int length)
{
    edited->select(start, length);
    changed();
}

void ComboBox::setSelText(const QString &text)
{
    if (listOnly())
        return;
    const QString before = edited->text;
    edited->insert(text);
    changed();
    if (edited->text == before)
        return;
    items->index = -1; // even when it reads like an entry
    on.change.raise(*this);
}

void ComboBox::clear()
{
    *edited = {};
    ItemList::clear();
}

void ComboBox::chosen()
{
    const QString text = item(listIndex());
    if (!listOnly())
        *edited = {text, 0, int(text.size())};
    ItemList::chosen();
}
