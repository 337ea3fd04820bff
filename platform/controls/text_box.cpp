#include "text_box.h"

#include "text_view.h"
#include "platform/forms/keys.h"

#include <optional>
#include <QApplication>
#include <QDrag>
#include <QGuiApplication>
#include <QInputMethod>
#include <QKeyEvent>
#include <QPlainTextEdit>
#include <QScopedValueRollback>
#include <QTextBlock>

LineEdit::LineEdit(QWidget *parent) : QLineEdit(parent)
{
    setMaxLength(INT_MAX);
    setAcceptDrops(false);
}

void LineEdit::show(const EditedText &e)
{
    if (const QString seen = withYen(e.text); text() != seen)
        setText(seen);
    if (e.length())
        setSelection(e.anchor, e.caret - e.anchor);
    else
        setCursorPosition(e.caret);
}

void LineEdit::take(EditedText &e) const
{
    e.caret = cursorPosition();
    e.anchor = !hasSelectedText() ? e.caret : selectionStart() == e.caret ? selectionEnd() : selectionStart();
}

bool LineEdit::isCaretKey(const QKeyEvent &event, bool lines)
{
    switch (event.key()) {
    case Qt::Key_Left:
    case Qt::Key_Right:
    case Qt::Key_Home:
    case Qt::Key_End: return true;
    case Qt::Key_Up:
    case Qt::Key_Down:
    case Qt::Key_PageUp:
    case Qt::Key_PageDown: return lines;
    default: return false;
    }
}

// The selection stays when a message box has closed.
bool LineEdit::event(QEvent *event)
{
    return event->type() == QEvent::WindowActivate || QLineEdit::event(event);
}

// The selection stays when the focus goes, but then it is seen only where it can be dragged away.
void LineEdit::colour(const QPalette &palette)
{
    colors = palette;
    QPalette seen = palette;
    if (!hasFocus() && !dragEnabled()) {
        seen.setColor(QPalette::Highlight, palette.color(QPalette::Base));
        for (const auto group : {QPalette::Active, QPalette::Inactive, QPalette::Disabled})
            seen.setColor(group, QPalette::HighlightedText, palette.color(group, QPalette::Text));
    }
    setPalette(seen);
}

void LineEdit::focusInEvent(QFocusEvent *event)
{
    QLineEdit::focusInEvent(event);
    colour(colors);
}

void LineEdit::focusOutEvent(QFocusEvent *)
{
    QFocusEvent quiet(QEvent::FocusOut, Qt::ActiveWindowFocusReason);
    QLineEdit::focusOutEvent(&quiet);
    colour(colors);
}

void LineEdit::mousePressEvent(QMouseEvent *event)
{
    isAimed = false;
    if (event->button() == Qt::LeftButton)
        QLineEdit::mousePressEvent(event);
}

void LineEdit::mouseReleaseEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton)
        return;
    QLineEdit::mouseReleaseEvent(event);
    if (std::exchange(staysWhole, false) && !hasSelectedText())
        selectAll();
}

TextView::TextView(TextBox &b, QWidget *w) : EditingView(b, w), box(b) {}

void TextView::key(QKeyEvent &event)
{
    if (editKey(event))
        return;
    if (event.key() == Qt::Key_Delete && !(event.modifiers() & Qt::ControlModifier))
        type(127);
    else if (LineEdit::isCaretKey(event, box.multiLine()))
        static_cast<QObject &>(*widget).event(&event);
}

TextView::Rules TextView::rules() const
{
    return {.readOnly = box.readOnly(),
            .secret = box.passwordChar() != 0,
            .multiLine = box.multiLine(),
            .maxLength = box.maxLength()};
}

QPalette TextView::colors() const
{
    QPalette colors = palette();
    colors.setColor(QPalette::Base, toQt(box.backColor()));
    colors.setColor(QPalette::Window, toQt(box.backColor()));
    colors.setColor(QPalette::Text, toQt(box.foreColor()));
    if (plain(box.backColor()) == White) // On a tinted ground grey could not be read.
        colors.setColor(QPalette::Disabled, QPalette::Text, toQt(SystemColor::GreyText));
    return colors;
}

namespace {

class LineView final : public TextView {
public:
    explicit LineView(TextBox &b) : TextView(b, new LineEdit), line(static_cast<LineEdit &>(*widget))
    {
        const auto moved = [this] {
            if (control && !showing)
                line.take(edited());
        };
        QObject::connect(&line, &QLineEdit::selectionChanged, moved);
        QObject::connect(&line, &QLineEdit::cursorPositionChanged, moved);
    }

    void update() override
    {
        const QScopedValueRollback quiet(showing, true);
        line.colour(colors());
        line.setFont(toQt(box.font()));
        line.setFrame(box.border() != 0);
        const int column = int(box.align()) / 3;
        const Qt::Alignment side = column == 0 ? Qt::AlignLeft : column == 1 ? Qt::AlignHCenter : Qt::AlignRight;
        if (line.alignment() != side) {
            line.setAlignment(side);
            QGuiApplication::inputMethod()->update(Qt::ImCursorRectangle); // Its candidates stand at the caret.
        }
        line.setEchoMode(box.passwordChar() ? QLineEdit::Password : QLineEdit::Normal);
        line.show(edited());
    }

    void replaced(int, int, const QString &) override
    {
        const QScopedValueRollback quiet(showing, true);
        line.show(edited());
    }

    void aim(QPointF) override { line.aim(); }
    void selectedWhole() override { line.selectedWhole(); }

    // Dragged text goes where it is let go; on the selection, it takes that one's place.
    void dropped(QPointF at) override
    {
        const int position = line.cursorPositionAt(at.toPoint());
        if (line.dragEnabled() && (position < line.selectionStart() || position > line.selectionEnd()))
            line.setCursorPosition(position);
    }

    // What is selected is out of sight while something is written over it, and goes when that is committed.
    void compose(QInputMethodEvent &event) override
    {
        const QScopedValueRollback quiet(showing, true);
        if (line.hasSelectedText()) {
            EditedText rest = edited();
            rest.insert({});
            line.show(rest);
        }
        static_cast<QObject &>(line).event(&event);
        if (event.preeditString().isEmpty())
            line.show(edited());
    }

private:
    LineEdit &line;
    bool showing = false;
};

// The font's own lines would touch each other.
class Spaced final : public QPlainTextDocumentLayout {
public:
    using QPlainTextDocumentLayout::QPlainTextDocumentLayout;

private:
    QRectF blockBoundingRect(const QTextBlock &block) const override
    {
        QRectF box = QPlainTextDocumentLayout::blockBoundingRect(block);
        double y = 0;
        for (int i = 0; i < block.layout()->lineCount(); ++i) {
            QTextLine line = block.layout()->lineAt(i);
            const double height = std::round(line.height() * 1.25);
            line.setPosition({line.x(), y + std::floor((height - line.height()) / 2)});
            y += height;
        }
        box.setHeight(y + (block.next().isValid() ? 0 : document()->documentMargin()));
        return box;
    }
};

class Lines final : public QPlainTextEdit {
public:
    Lines()
    {
        const auto text = new QTextDocument(this);
        text->setDocumentLayout(new Spaced(text));
        setDocument(text);
        setUndoRedoEnabled(false);
        setAcceptDrops(false);
        viewport()->setAcceptDrops(false);
        setWordWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
        setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
        document()->setDocumentMargin(2);
    }

private:
    bool event(QEvent *event) override
    {
        const bool done = QPlainTextEdit::event(event);
        if (event->type() == QEvent::Paint &&
            frameShape() != QFrame::NoFrame) { // Qt's own loses sides at odd screen scales
            QPainter painter(this);
            ::drawFrame(painter, rect(), toQt(hasFocus() ? SystemColor::Highlight : SystemColor::Shadow));
        }
        return done;
    }
    void mousePressEvent(QMouseEvent *event) override
    {
        if (event->button() != Qt::LeftButton)
            return;
        const QTextCursor pressed = cursorForPosition(event->pos()), selection = textCursor();
        const bool extends = event->modifiers() & Qt::ShiftModifier;
        if (!extends && property(draggedOut).toBool() && pressed.position() > selection.selectionStart() &&
            pressed.position() < selection.selectionEnd()) {
            grip = event->pos();
            return;
        }
        if (!extends)
            setTextCursor(pressed); // Qt's own drag would move the text behind the box's back.
        QPlainTextEdit::mousePressEvent(event);
    }
    void mouseMoveEvent(QMouseEvent *event) override
    {
        if (!grip)
            return QPlainTextEdit::mouseMoveEvent(event);
        if ((event->pos() - *grip).manhattanLength() < QApplication::startDragDistance())
            return;
        grip.reset();
        const auto drag = new QDrag(this);
        drag->setMimeData(createMimeDataFromSelection());
        drag->exec(Qt::CopyAction);
    }
    void mouseReleaseEvent(QMouseEvent *event) override
    {
        if (std::exchange(grip, std::nullopt))
            setTextCursor(cursorForPosition(event->pos()));
        else if (event->button() == Qt::LeftButton)
            QPlainTextEdit::mouseReleaseEvent(event);
    }

    std::optional<QPoint> grip; // where the selection was pressed
};

// The document has one character for a line end where the text has CR LF, or whatever was assigned:
// `starts` holds where each line begins in the text.
class LinesView final : public TextView {
public:
    explicit LinesView(TextBox &b) : TextView(b, new Lines), lines(static_cast<Lines &>(*widget))
    {
        QObject::connect(&lines, &QPlainTextEdit::cursorPositionChanged, [this] { take(); });
        QObject::connect(&lines, &QPlainTextEdit::selectionChanged, [this] { take(); });
        replaced(0, 0, edited().text);
    }

    void update() override
    {
        const QScopedValueRollback quiet(showing, true);
        lines.setPalette(colors());
        lines.setFont(toQt(box.font()));
        lines.setFrameShape(box.border() == 0 ? QFrame::NoFrame : QFrame::Box);
        show();
    }

    void replaced(int start, int length, const QString &text) override
    {
        const QScopedValueRollback quiet(showing, true);
        const bool whole = start == 0 && text.size() == edited().text.size();
        if (whole) {
            lines.setPlainText(withYen(text));
        }
        else {
            QTextCursor cursor(lines.document());
            cursor.setPosition(inDocument(start));
            cursor.setPosition(inDocument(start + length), QTextCursor::KeepAnchor);
            cursor.insertText(withYen(text));
        }
        findStarts(start, length, int(text.size()));
        if (lines.blockCount() != int(starts.size())) // a CR and a LF have met
            lines.setPlainText(withYen(edited().text));
        show();
    }

    void dropped(QPointF at) override
    {
        const QTextCursor place = lines.cursorForPosition(lines.viewport()->mapFromParent(at.toPoint()));
        const QTextCursor selection = lines.textCursor();
        if (lines.property(draggedOut).toBool() &&
            (place.position() < selection.selectionStart() || place.position() > selection.selectionEnd()))
            lines.setTextCursor(place);
    }

    void compose(QInputMethodEvent &event) override
    {
        const QScopedValueRollback quiet(showing, true);
        if (lines.textCursor().hasSelection()) {
            QTextCursor cursor = lines.textCursor();
            cursor.setPosition(cursor.selectionStart());
            lines.setTextCursor(cursor);
        }
        static_cast<QObject &>(lines).event(&event);
        if (event.preeditString().isEmpty())
            show();
    }

private:
    bool beginsLine(int place)
    {
        const QStringView text = edited().text;
        if (place == 0 || text[place - 1] == '\n' || text[place - 1] == QChar::ParagraphSeparator)
            return true;
        return text[place - 1] == '\r' && !text.sliced(place).startsWith('\n');
    }
    // Only what is new is searched: a log has megabytes, and this runs for every key.
    void findStarts(int start, int removed, int added)
    {
        const std::vector<int> behind(std::ranges::upper_bound(starts, start + removed), starts.end());
        starts.erase(std::ranges::lower_bound(starts, start), starts.end());
        for (int place = start; place <= start + added; ++place)
            if (beginsLine(place))
                starts.push_back(place);
        for (const int place : behind)
            starts.push_back(place + added - removed);
    }
    int inDocument(int place) const
    {
        const auto line = std::ranges::upper_bound(starts, place) - starts.begin() - 1;
        const QTextBlock block = lines.document()->findBlockByNumber(int(line));
        return block.position() + std::min(place - starts[size_t(line)], block.length() - 1);
    }
    int inText(int position) const
    {
        const QTextBlock block = lines.document()->findBlock(position);
        return starts[size_t(block.blockNumber())] + position - block.position();
    }
    void show()
    {
        QTextCursor cursor = lines.textCursor();
        cursor.setPosition(inDocument(edited().anchor));
        cursor.setPosition(inDocument(edited().caret), QTextCursor::KeepAnchor);
        lines.setTextCursor(cursor);
    }
    void take()
    {
        if (!control || showing)
            return;
        edited().anchor = inText(lines.textCursor().anchor());
        edited().caret = inText(lines.textCursor().position());
    }

    Lines &lines;
    std::vector<int> starts{0};
    bool showing = false;
};

}

TextBox::TextBox(In in, const char *name, const Place &place, const QString &text, const Extra &e)
    : Control(in, name, place, {}, e.colored(SystemColor::Window)),
      aspect(this, {e.multiLine, e.readOnly, e.maxLength, e.passwordChar, e.align, e.ime, text}), edited(this, {text})
{}

std::unique_ptr<Control::View> TextBox::makeView()
{
    if (aspect->multiLine)
        return std::make_unique<LinesView>(*this);
    return std::make_unique<LineView>(*this);
}

void TextBox::selectAll()
{
    select(0, int(text().size()));
    if (view())
        static_cast<TextView &>(*view()).selectedWhole();
}

void TextBox::selectAllOnFocus()
{
    on.gotFocus = [this] { selectAll(); };
}

void TextBox::setText(const QString &text)
{
    aspect->assigned = text;
    if (edited->text == text)
        return;
    const int before = int(edited->text.size());
    edited->text = text;
    edited->select(0, 0);
    replace(0, before, text);
}

void TextBox::select(int start, int length)
{
    edited->select(start, length);
    changed();
}

void TextBox::setSelText(const QString &text)
{
    if (text.isEmpty() && !edited->length())
        return;
    const int start = edited->start(), length = edited->length();
    const bool same = edited->selected() == text;
    edited->insert(text);
    if (same)
        return changed();
    replace(start, length, text);
}

void TextBox::replace(int start, int length, const QString &text)
{
    if (view())
        static_cast<TextView &>(*view()).replaced(start, length, text);
    on.change.raise(*this);
}

void TextBox::type(char16_t c)
{
    if (readOnly())
        return;
    if (c == 8 || c == 127) {
        c == 8 ? edited->selectBack() : edited->selectForward();
        return setSelText({});
    }
    const QString typed = c == 13 ? (multiLine() ? "\r\n" : "") : c < ' ' ? "" : QString(QChar(c));
    if (!typed.isEmpty() && (!maxLength() || edited->text.size() - edited->length() + typed.size() <= maxLength()))
        setSelText(typed);
}

void TextBox::setImeMode(Ime mode)
{
    if (mode == Ime::Off && aspect->ime != mode && hasFocus())
        Keys::finishComposing();
    if (set(aspect->ime, mode) && hasFocus())
        QGuiApplication::inputMethod()->update(Qt::ImEnabled);
}
