#include "help.h"

#include "dialogs.h"
#include "help_answers.h"
#include "platform/core/application.h"
#include "platform/forms/focus.h"
#include "platform/forms/user_font.h"
#include "platform/graphics/painting.h"
#include "platform/system/system.h"

#include <algorithm>
#include <QApplication>
#include <QDialog>
#include <QDirIterator>
#include <QFontDatabase>
#include <QKeyEvent>
#include <QLineEdit>
#include <QListWidget>
#include <QPointer>
#include <QScreen>
#include <QScrollBar>
#include <QSplitter>
#include <QTextBlock>
#include <QTextBrowser>
#include <QTextList>
#include <QTextTable>
#include <QToolButton>
#include <QVBoxLayout>

QList<HelpTopic> helpTopics(const QString &folder)
{
    QList<HelpTopic> topics;
    QDirIterator files(folder, {"*.md"}, QDir::Files);
    while (files.hasNext()) {
        QFile file(files.next());
        if (!file.open(QIODevice::ReadOnly))
            continue;
        const QString text = QString::fromUtf8(file.readAll());
        QString title = text.section(u'\n', 0, 0).trimmed();
        while (title.startsWith(u'#') || title.startsWith(u' '))
            title.remove(0, 1);
        topics.append({files.fileInfo().baseName().toInt(), title, text});
    }
    std::ranges::sort(topics, {}, &HelpTopic::number);
    if (topics.isEmpty())
        return topics;
    const QString contents = topics.first().text;
    const auto place = [&contents](const HelpTopic &topic) {
        const qsizetype link = contents.indexOf(QString("](%1)").arg(topic.number));
        return link < 0 ? contents.size() : link;
    };
    std::ranges::stable_sort(topics.begin() + 1, topics.end(), {}, place);
    return topics;
}

const HelpAnswers &shippedAnswers()
{
    static const HelpAnswers answers = [] {
        QFile wordings(":/help/questions.txt");
        return HelpAnswers(helpTopics(),
                           wordings.open(QIODevice::ReadOnly) ? QString::fromUtf8(wordings.readAll()) : "");
    }();
    return answers;
}

namespace {

constexpr int questionsTopic = 41290;
const QString answersPage = "answers"; // has what was found

// A topic's address is its number; behind "#" may stand one of its headings, or a question in it.
QUrl addressOf(const QString &page, const QString &heading = {})
{
    QUrl address(page);
    if (!heading.isEmpty())
        address.setFragment(heading, QUrl::DecodedMode);
    return address;
}

QUrl addressOf(int topic, const QString &heading = {})
{
    return addressOf(QString::number(topic), heading);
}

void stripe(QTextTable &table)
{
    QTextTableFormat format = table.format();
    const auto percent = [](int share) { return QTextLength(QTextLength::PercentageLength, share); };
    format.setWidth(percent(100));
    format.setColumnWidthConstraints({percent(38), percent(62)});
    format.setBorder(0);
    format.setCellSpacing(0);
    format.setCellPadding(5);
    format.setTopMargin(6);
    format.setBottomMargin(12);
    table.setFormat(format);

    QTextBlockFormat close;
    close.setLineHeight(115, QTextBlockFormat::ProportionalHeight);
    for (int row = 0; row < table.rows(); ++row)
        for (int column = 0; column < table.columns(); ++column) {
            QTextTableCell cell = table.cellAt(row, column);
            cell.firstCursorPosition().mergeBlockFormat(close);
            QTextCharFormat ground = cell.format();
            ground.setBackground(row % 2 ? QApplication::palette().base() : QApplication::palette().window());
            cell.setFormat(ground);
        }
}

// A heading, or the question in bold with which a line of a list begins.
QString titleOf(const QTextBlock &block)
{
    if (block.blockFormat().headingLevel() > 1)
        return block.text();
    QString title;
    if (block.textList())
        for (auto part = block.begin(); !part.atEnd() && part.fragment().charFormat().font().bold(); ++part)
            title += part.fragment().text();
    return title;
}

// Markdown alone gives crowded lines, headings that stick to the text above and lead nowhere, and tables in a grid.
void layOut(QTextDocument &page)
{
    for (QTextBlock block = page.begin(); block.isValid(); block = block.next()) {
        QTextCursor cursor(block);
        QTextBlockFormat airy;
        airy.setLineHeight(150, QTextBlockFormat::ProportionalHeight);
        if (block.blockFormat().headingLevel() > 1)
            airy.setTopMargin(18);
        cursor.mergeBlockFormat(airy);
        if (const QString title = titleOf(block); !title.isEmpty()) {
            QTextCharFormat anchor;
            anchor.setAnchor(true);
            anchor.setAnchorNames({title});
            cursor.setPosition(block.position() + int(title.size()), QTextCursor::KeepAnchor);
            cursor.mergeCharFormat(anchor);
        }
    }
    for (QTextFrame *frame : page.rootFrame()->childFrames())
        if (auto *table = qobject_cast<QTextTable *>(frame))
            stripe(*table);
}

class Page : public QTextBrowser {
public:
    explicit Page(const QList<HelpTopic> &all) : topics(all)
    {
        setOpenLinks(false);
        setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff); // Every line is wrapped.
        setFont(toQt(dialogFont()));
    }

    void showAnswers(const QString &text)
    {
        answers = text;
        if (source().path() == answersPage)
            reload();
        else
            setSource(answersPage);
    }

    QVariant loadResource(int type, const QUrl &address) override
    {
        const auto topic = std::ranges::find(topics, address.path().toInt(), &HelpTopic::number);
        const bool isAnswers = address.path() == answersPage;
        if (type != QTextDocument::HtmlResource || (topic == topics.end() && !isAnswers))
            return QTextBrowser::loadResource(type, address);
        QTextDocument page;
        page.setDefaultFont(font());
        page.setMarkdown(isAnswers ? answers : topic->text);
        layOut(page);
        return page.toHtml();
    }

    // Which answer is meant; on any other page, where the very words stand.
    void mark(const QString &question, const QString &heading)
    {
        QTextCharFormat bright;
        bright.setBackground(QColor(0xFFE28A));
        QList<ExtraSelection> marks;
        QTextCursor place(document());
        for (QTextBlock block = document()->begin(); block.isValid() && !heading.isEmpty(); block = block.next())
            if (titleOf(block) == heading) {
                place.setPosition(block.position());
                place.setPosition(block.position() + int(heading.size()), QTextCursor::KeepAnchor);
            }
        if (source().path() == answersPage)
            marks.append({place, bright});
        else if (!question.isEmpty())
            while (!(place = document()->find(question, place)).isNull())
                marks.append({place, bright});
        setExtraSelections(marks);
    }

    // The whole line, also above its letters.
    void goTo(const QString &heading)
    {
        scrollToAnchor(heading);
        verticalScrollBar()->setValue(verticalScrollBar()->value() - fontMetrics().height() / 2);
    }

    // What is further down in a long answer comes into sight.
    void goToMark()
    {
        if (extraSelections().isEmpty())
            return;
        const int top = cursorRect(extraSelections().first().cursor).top();
        if (const int height = viewport()->height(); top > height * 3 / 4)
            verticalScrollBar()->setValue(verticalScrollBar()->value() + top - height / 4);
    }

    // Some fonts have no bold face, and Qt makes none up for those of one width.
    void embolden()
    {
        QList<QTextCursor> bold;
        for (QTextBlock block = document()->begin(); block.isValid(); block = block.next())
            for (auto part = block.begin(); !part.atEnd(); ++part) {
                const QTextFragment text = part.fragment();
                const QFont face = text.charFormat().font();
                if (!face.bold() || QFontDatabase::styles(QFontInfo(face).family()).contains("Bold"))
                    continue;
                bold.append(QTextCursor(block));
                bold.last().setPosition(text.position());
                bold.last().setPosition(text.position() + text.length(), QTextCursor::KeepAnchor);
            }
        QTextCharFormat thick;
        thick.setTextOutline(QPen(palette().color(QPalette::Text), QFontInfo(font()).pixelSize() / 32.0));
        for (QTextCursor &text : bold)
            text.mergeCharFormat(thick);
    }

private:
    const QList<HelpTopic> &topics;
    QString answers;
};

class HelpWindow : public QDialog {
public:
    explicit HelpWindow(QWidget *parent);
    void show(const QUrl &);

private:
    bool eventFilter(QObject *, QEvent *) override;
    QWidget *steps();
    void fill();
    void choose(const QUrl &);

    const QList<HelpTopic> topics = helpTopics();
    QLineEdit words;
    QListWidget titles;
    Page page{topics};
    QUrl opened; // before anything was asked
};

HelpWindow::HelpWindow(QWidget *parent) : QDialog(parent)
{
    setWindowTitle(App::name + " ヘルプ");
    setAttribute(Qt::WA_DeleteOnClose);
    connect(this, &QDialog::finished, &Focus::takeBack);
    const auto column = [](std::initializer_list<QWidget *> widgets) {
        const auto whole = new QWidget;
        const auto rows = new QVBoxLayout(whole);
        rows->setContentsMargins(0, 0, 0, 0);
        for (QWidget *widget : widgets)
            rows->addWidget(widget);
        return whole;
    };
    const auto halves = new QSplitter;
    halves->addWidget(column({&words, &titles}));
    halves->addWidget(column({steps(), &page}));
    halves->setSizes({240, 560});
    halves->setChildrenCollapsible(false);
    const auto whole = new QVBoxLayout(this);
    whole->addWidget(halves);
    fitDialog(*this, {840, 600});

    titles.setSpacing(2);
    titles.setWordWrap(true);
    words.setPlaceholderText("聞きたいことを入れる");
    words.setClearButtonEnabled(true);
    words.installEventFilter(this);
    connect(&words, &QLineEdit::textChanged, this, &HelpWindow::fill);
    connect(&titles, &QListWidget::currentItemChanged, this, [this](const QListWidgetItem *item) {
        if (item)
            page.setSource(item->data(Qt::UserRole).toUrl());
    });
    connect(&page, &QTextBrowser::sourceChanged, this, [this](const QUrl &address) {
        page.document()->setDocumentMargin(16);
        page.embolden();
        const QString heading = address.fragment(QUrl::FullyDecoded);
        if (!heading.isEmpty())
            page.goTo(heading);
        choose(address);
        page.mark(words.text(), heading);
        page.goToMark();
    });
    connect(&page, &QTextBrowser::anchorClicked, this, [this](const QUrl &link) {
        if (link.isRelative())
            page.setSource(link);
        else
            tried([&] { openAddress(link.toString()); });
    });
    fill();
}

// Whoever types goes through the answers, and reads, without leaving the line.
bool HelpWindow::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::KeyPress)
        switch (static_cast<QKeyEvent *>(event)->key()) {
        case Qt::Key_Up:
        case Qt::Key_Down: return QApplication::sendEvent(&titles, event);
        case Qt::Key_PageUp:
        case Qt::Key_PageDown: return QApplication::sendEvent(&page, event);
        default: break;
        }
    return QDialog::eventFilter(watched, event);
}

// Back and forward through the pages that were read.
QWidget *HelpWindow::steps()
{
    const auto bar = new QWidget;
    const auto row = new QHBoxLayout(bar);
    row->setContentsMargins(0, 0, 0, 0);
    const auto add = [&](const QString &caption, QKeySequence::StandardKey key, void (QTextBrowser::*go)(),
                         void (QTextBrowser::*canGo)(bool)) {
        const auto button = new QToolButton;
        button->setText(caption);
        button->setAutoRaise(true);
        button->setShortcut(key);
        button->setEnabled(false);
        connect(button, &QToolButton::clicked, &page, go);
        connect(&page, canGo, button, &QToolButton::setEnabled);
        row->addWidget(button);
    };
    add("← 戻る", QKeySequence::Back, &QTextBrowser::backward, &QTextBrowser::backwardAvailable);
    add("進む →", QKeySequence::Forward, &QTextBrowser::forward, &QTextBrowser::forwardAvailable);
    row->addStretch();
    return bar;
}

void HelpWindow::fill()
{
    const auto add = [this](const QString &title, const QUrl &address) {
        (new QListWidgetItem(title, &titles))->setData(Qt::UserRole, address);
    };
    const QString question = words.text().trimmed();
    titles.clear();
    if (question.isEmpty()) {
        for (const HelpTopic &topic : topics)
            add(topic.title, addressOf(topic.number));
        return page.setSource(opened);
    }
    QString text;
    for (const HelpAnswer &answer : shippedAnswers().to(question)) {
        const QUrl chapter = addressOf(answer.topic, answer.heading);
        add(answer.caption, answer.text.isEmpty() ? chapter : addressOf(answersPage, answer.heading));
        text += answer.text.isEmpty() ? QString("- [%1](%2)").arg(answer.caption, chapter.toString(QUrl::FullyEncoded))
                                      : answer.text;
        text += "\n\n";
    }
    if (!titles.count())
        text = QString("「%1」は見つかりません。\n\n別の言葉で探すか、[こんなときは](%2)をご覧ください。")
                   .arg(question)
                   .arg(questionsTopic);
    page.showAnswers(text);
    titles.setCurrentRow(0);
}

// The list follows the page, without turning it again.
void HelpWindow::choose(const QUrl &address)
{
    const QSignalBlocker quiet(titles);
    for (int i = 0; i < titles.count(); ++i)
        if (const QUrl listed = titles.item(i)->data(Qt::UserRole).toUrl();
            listed == (words.text().isEmpty() ? address.adjusted(QUrl::RemoveFragment) : address))
            return titles.setCurrentRow(i);
    titles.setCurrentRow(-1);
}

void HelpWindow::show(const QUrl &address)
{
    opened = address;
    words.clear();
    page.setSource(address);
    if (!isVisible())
        page.clearHistory();
    words.setFocus();
    QDialog::show();
    raise();
    activateWindow();
    Focus::await(*this);
}

// Above the dialog that asks for it, if one is open, or that dialog would shut it out.
void open(const QUrl &address)
{
    needApplication();
    static QPointer<HelpWindow> window;
    QWidget *const above = QApplication::activeModalWidget();
    if (!window || window->parentWidget() != above) {
        delete window;
        window = new HelpWindow(above);
    }
    window->show(address);
}

}

void showHelp(int topic)
{
    const QList<HelpTopic> topics = helpTopics();
    const bool exists = std::ranges::count(topics, topic, &HelpTopic::number);
    open(exists ? addressOf(topic) : topics.isEmpty() ? QUrl() : addressOf(topics.first().number));
}

bool showHelpAbout(const QString &message)
{
    const HelpAnswer *answer = shippedAnswers().about(message);
    if (answer)
        open(addressOf(answer->topic, answer->heading));
    return answer;
}
