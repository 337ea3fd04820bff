#include "help.h"

#include "dialogs.h"
#include "platform/core/application.h"
#include "platform/forms/focus.h"
#include "platform/forms/user_font.h"
#include "platform/graphics/painting.h"
#include "platform/system/system.h"

#include <algorithm>
#include <QApplication>
#include <QDialog>
#include <QDirIterator>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPointer>
#include <QScreen>
#include <QScrollBar>
#include <QSplitter>
#include <QTextBlock>
#include <QTextBrowser>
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

// Topics that hold every word; those with a word in the title come first. Captions are quoted in the narrow kana that
// they have on the screen, so the width of a letter does not count.
QList<HelpTopic> topicsWith(const QString &words, const QList<HelpTopic> &topics)
{
    const QStringList wanted = words.normalized(QString::NormalizationForm_KC).split(u' ', Qt::SkipEmptyParts);
    const auto holds = [](const QString &text) {
        return [plain = text.normalized(QString::NormalizationForm_KC)](const QString &word) {
            return plain.contains(word, Qt::CaseInsensitive);
        };
    };
    QList<HelpTopic> result;
    std::ranges::copy_if(topics, std::back_inserter(result),
                         [&](const HelpTopic &t) { return std::ranges::all_of(wanted, holds(t.text)); });
    std::ranges::stable_partition(result,
                                  [&](const HelpTopic &t) { return std::ranges::any_of(wanted, holds(t.title)); });
    return result;
}

namespace {

// The part that says most. Kanji and katakana carry the sense; what stands between and behind them in a sentence only
// lengthens a part. One letter alone would be found anywhere.
QString bestPart(const QString &word, const QString &text)
{
    const auto weight = [](QStringView part) {
        const auto isHiragana = [](QChar c) { return c >= u'ぁ' && c <= u'ゖ'; };
        return std::pair(part.size() - std::ranges::count_if(part, isHiragana), part.size());
    };
    QStringView best;
    for (qsizetype start = 0; start < word.size(); ++start)
        for (qsizetype length = 2; start + length <= word.size(); ++length) {
            const QStringView part = QStringView(word).sliced(start, length);
            if (!text.contains(part, Qt::CaseInsensitive))
                break;
            if (weight(part) > weight(best))
                best = part;
        }
    return best.toString();
}

}

QString foundOf(const QString &words, const QList<HelpTopic> &topics)
{
    if (!topicsWith(words, topics).isEmpty())
        return words;
    QString all;
    for (const HelpTopic &topic : topics)
        all += topic.text.normalized(QString::NormalizationForm_KC) + '\n';
    QStringList found;
    for (const QString &word : words.normalized(QString::NormalizationForm_KC).split(u' ', Qt::SkipEmptyParts))
        if (const QString part = all.contains(word, Qt::CaseInsensitive) ? word : bestPart(word, all); !part.isEmpty())
            found.append(part);
    while (!found.isEmpty() && topicsWith(found.join(u' '), topics).isEmpty())
        found.removeLast();
    return found.join(u' ');
}

// Where the words stand, however wide their letters are there: "ﾌｧｲﾙ" is found as "ファイル".
QList<TextPlace> placesOf(const QString &words, const QString &text)
{
    QList<TextPlace> places;
    for (const QString &word : words.normalized(QString::NormalizationForm_KC).split(u' ', Qt::SkipEmptyParts))
        for (qsizetype start = 0; start < text.size(); ++start) {
            const qsizetype longest = std::min(2 * word.size(), text.size() - start);
            for (qsizetype length = 1; length <= longest; ++length) {
                const QString part = text.mid(start, length).normalized(QString::NormalizationForm_KC);
                if (part.compare(word, Qt::CaseInsensitive) != 0)
                    continue;
                places.append({start, length});
                start += length - 1;
                break;
            }
        }
    return places;
}

namespace {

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

// Markdown alone gives crowded lines, headings that stick to the text above and lead nowhere, and tables in a grid.
void layOut(QTextDocument &page)
{
    for (QTextBlock block = page.begin(); block.isValid(); block = block.next()) {
        QTextCursor cursor(block);
        QTextBlockFormat airy;
        airy.setLineHeight(150, QTextBlockFormat::ProportionalHeight);
        if (block.blockFormat().headingLevel() > 1) {
            airy.setTopMargin(18);
            QTextCharFormat anchor;
            anchor.setAnchor(true);
            anchor.setAnchorNames({block.text()});
            cursor.movePosition(QTextCursor::EndOfBlock, QTextCursor::KeepAnchor);
            cursor.mergeCharFormat(anchor);
        }
        cursor.mergeBlockFormat(airy);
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
        setFont(toQt(dialogFont()));
    }

    // A topic's address is its number; behind "#" may stand one of its headings.
    QVariant loadResource(int type, const QUrl &address) override
    {
        const auto topic = std::ranges::find(topics, address.path().toInt(), &HelpTopic::number);
        if (type != QTextDocument::HtmlResource || topic == topics.end())
            return QTextBrowser::loadResource(type, address);
        QTextDocument page;
        page.setDefaultFont(font());
        page.setMarkdown(topic->text);
        layOut(page);
        return page.toHtml();
    }

    void mark(const QString &words)
    {
        QTextCharFormat bright;
        bright.setBackground(QColor(0xFFE28A));
        QList<ExtraSelection> marks;
        for (QTextBlock block = document()->begin(); block.isValid(); block = block.next())
            for (const TextPlace &place : placesOf(words, block.text())) {
                QTextCursor found(block);
                found.setPosition(block.position() + int(place.start));
                found.setPosition(found.position() + int(place.length), QTextCursor::KeepAnchor);
                marks.append({found, bright});
            }
        setExtraSelections(marks);
    }

    // Some lines stay above it, and what it is about follows.
    void goToMark()
    {
        if (extraSelections().isEmpty())
            return;
        const int top = cursorRect(extraSelections().first().cursor).top();
        verticalScrollBar()->setValue(verticalScrollBar()->value() + top - viewport()->height() / 4);
    }

private:
    const QList<HelpTopic> &topics;
};

class HelpWindow : public QDialog {
public:
    HelpWindow(QWidget *parent, QList<HelpTopic> topics);
    void show(int topic); // missing: the contents
    void search();

private:
    QWidget *steps();
    void fill();
    void choose(int topic);

    const QList<HelpTopic> topics;
    QLineEdit words;
    QLabel instead; // names what was found of them
    QString searched;
    QListWidget titles;
    Page page{topics};
};

HelpWindow::HelpWindow(QWidget *parent, QList<HelpTopic> all) : QDialog(parent), topics(std::move(all))
{
    setWindowTitle(App::title + " ヘルプ");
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
    halves->addWidget(column({&words, &instead, &titles}));
    halves->addWidget(column({steps(), &page}));
    halves->setSizes({240, 560});
    halves->setChildrenCollapsible(false);
    const auto whole = new QVBoxLayout(this);
    whole->addWidget(halves);
    fitDialog(*this, {840, 600});

    titles.setSpacing(2);
    words.setPlaceholderText("キーワードで検索");
    words.setClearButtonEnabled(true);
    instead.setTextFormat(Qt::PlainText);
    instead.setWordWrap(true);
    connect(&words, &QLineEdit::textChanged, this, &HelpWindow::fill);
    connect(&titles, &QListWidget::currentItemChanged, this, [this](const QListWidgetItem *item) {
        if (item)
            page.setSource(QUrl(item->data(Qt::UserRole).toString()));
    });
    connect(&page, &QTextBrowser::sourceChanged, this, [this](const QUrl &address) {
        page.document()->setDocumentMargin(16);
        choose(address.path().toInt());
        page.mark(searched);
        if (!address.hasFragment())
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
    titles.clear();
    searched = foundOf(words.text(), topics);
    const bool isFound = !searched.isEmpty() || words.text().trimmed().isEmpty();
    instead.setVisible(isFound && searched != words.text());
    instead.setText("「" + searched + "」で検索しました。");
    for (const HelpTopic &topic : isFound ? topicsWith(searched, topics) : QList<HelpTopic>()) {
        const auto item = new QListWidgetItem(topic.title, &titles);
        item->setData(Qt::UserRole, QString::number(topic.number));
    }
    if (titles.count())
        titles.setCurrentRow(0);
    else
        page.setPlainText("見つかりません。");
    page.mark(searched);
    page.goToMark();
}

// The list follows the page, without turning it again.
void HelpWindow::choose(int topic)
{
    const QSignalBlocker quiet(titles);
    for (int i = 0; i < titles.count(); ++i)
        if (titles.item(i)->data(Qt::UserRole).toInt() == topic)
            return titles.setCurrentRow(i);
    titles.setCurrentRow(-1);
}

void HelpWindow::show(int topic)
{
    words.clear();
    const bool exists = std::ranges::count(topics, topic, &HelpTopic::number);
    if (!topics.isEmpty())
        page.setSource(QUrl(QString::number(exists ? topic : topics.first().number)));
    if (!isVisible())
        page.clearHistory();
    titles.setFocus();
    QDialog::show();
    raise();
    activateWindow();
    Focus::await(*this);
}

void HelpWindow::search()
{
    show(0);
    words.setFocus();
}

// Above the dialog that asks for it, if one is open, or that dialog would shut it out.
HelpWindow &window()
{
    needApplication();
    static QPointer<HelpWindow> open;
    QWidget *const above = QApplication::activeModalWidget();
    if (!open || open->parentWidget() != above) {
        delete open;
        open = new HelpWindow(above, helpTopics());
    }
    return *open;
}

}

void showHelp(int topic)
{
    window().show(topic);
}

void searchHelp()
{
    window().search();
}
