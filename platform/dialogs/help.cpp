#include "help.h"

#include "dialogs.h"
#include "platform/core/application.h"
#include "platform/forms/focus.h"
#include "platform/graphics/painting.h"
#include "platform/system/system.h"

#include <algorithm>
#include <QApplication>
#include <QDialog>
#include <QDirIterator>
#include <QLineEdit>
#include <QListWidget>
#include <QPointer>
#include <QScreen>
#include <QSplitter>
#include <QTextBlock>
#include <QTextBrowser>
#include <QTextTable>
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

// Markdown alone gives crowded lines, headings that stick to the text above, and tables in a grid.
void layOut(QTextDocument &page)
{
    for (QTextBlock block = page.begin(); block.isValid(); block = block.next()) {
        QTextBlockFormat airy;
        airy.setLineHeight(150, QTextBlockFormat::ProportionalHeight);
        if (block.blockFormat().headingLevel() > 1)
            airy.setTopMargin(18);
        QTextCursor(block).mergeBlockFormat(airy);
    }
    for (QTextFrame *frame : page.rootFrame()->childFrames())
        if (auto *table = qobject_cast<QTextTable *>(frame))
            stripe(*table);
}

class HelpWindow : public QDialog {
public:
    HelpWindow(QWidget *parent, QList<HelpTopic> topics);
    void show(int topic); // missing: the contents
    void search();

private:
    void fill();

    const QList<HelpTopic> topics;
    QLineEdit words;
    QListWidget titles;
    QTextBrowser page;
};

HelpWindow::HelpWindow(QWidget *parent, QList<HelpTopic> all) : QDialog(parent), topics(std::move(all))
{
    setWindowTitle(App::title + " ヘルプ");
    setAttribute(Qt::WA_DeleteOnClose);
    connect(this, &QDialog::finished, &Focus::takeBack);
    const auto left = new QWidget;
    const auto column = new QVBoxLayout(left);
    column->setContentsMargins(0, 0, 0, 0);
    column->addWidget(&words);
    column->addWidget(&titles);
    const auto halves = new QSplitter;
    halves->addWidget(left);
    halves->addWidget(&page);
    halves->setSizes({240, 560});
    halves->setChildrenCollapsible(false);
    const auto whole = new QVBoxLayout(this);
    whole->addWidget(halves);
    resize(QSize(840, 600).boundedTo(screen()->availableSize() * 0.9));

    words.setPlaceholderText("キーワードで検索");
    words.setClearButtonEnabled(true);
    page.setOpenLinks(false);
    page.setFont(toQt(Font{"ＭＳ Ｐゴシック", 11}));
    page.document()->setDocumentMargin(16);
    connect(&words, &QLineEdit::textChanged, this, &HelpWindow::fill);
    connect(&titles, &QListWidget::currentItemChanged, this, [this](const QListWidgetItem *item) {
        if (!item)
            return;
        const int number = item->data(Qt::UserRole).toInt();
        page.setMarkdown(std::ranges::find(topics, number, &HelpTopic::number)->text);
        layOut(*page.document());
    });
    connect(&page, &QTextBrowser::anchorClicked, this, [this](const QUrl &link) {
        if (link.isRelative())
            show(link.path().toInt());
        else
            tried([&] { openAddress(link.toString()); });
    });
    fill();
}

void HelpWindow::fill()
{
    titles.clear();
    for (const HelpTopic &topic : topicsWith(words.text(), topics)) {
        const auto item = new QListWidgetItem(topic.title, &titles);
        item->setData(Qt::UserRole, topic.number);
    }
    if (titles.count())
        titles.setCurrentRow(0);
    else
        page.setPlainText("見つかりません。");
}

void HelpWindow::show(int topic)
{
    words.clear();
    int row = 0;
    for (int i = 0; i < titles.count(); ++i)
        if (titles.item(i)->data(Qt::UserRole).toInt() == topic)
            row = i;
    titles.setCurrentRow(row);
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
