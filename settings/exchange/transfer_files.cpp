#include "transfer_files.h"

#include "document/file/cover_titles.h"
#include "shell/files/backup_journal.h"
#include "shell/files/byte_lines.h"
#include "shell/files/file_names.h"

#include "platform/values/sjis.h"

#include <algorithm>
#include <QStringDecoder>

using namespace basQuillon;

static const QString chartHeading = "[PROCESS]";

static QString chartPath(const DocumentId &document)
{
    return basEstimate::processChartPath(document.wk, document.EstNum);
}

static QString nextLine(File &file)
{
    QString line;
    nLineInput(file, line);
    return line;
}

static QStringList remainingLines(File &file)
{
    QStringList lines;
    while (!file.atEnd())
        lines.append(nextLine(file));
    return lines;
}

// Japanese of the usual code page is never sound UTF-8.
static bool isResaved(const QByteArray &bytes)
{
    QStringDecoder utf8(QStringDecoder::Utf8);
    const QString text = utf8(bytes);
    return !bytes.contains('\r') || (!utf8.hasError() && text.size() < bytes.size());
}

// It is one step, so that "ignore" in the error dialog cannot leave a file with a gap in it.
Result DataWrite(DocumentWindow &window, const QString &path, const TransferOptions &options)
{
    const bool written = step([&] {
        File file;
        if (tried([&] { file = File::output(path); }) != 0 || !window.DataPrint(file, options))
            return false;
        if (const QString chartFile = chartPath(window.opened().id); options.withProcess && File::exists(chartFile)) {
            File chart = File::binary(chartFile, File::Read);
            file.printLine(chartHeading);
            for (const QString &line : remainingLines(chart))
                file.printLine(line);
        }
        file.close();
        return true;
    });
    return written ? Result::Done : Result::Failed;
}

namespace ReceivedFiles {

bool isPattern(const QString &source)
{
    return source.contains('*');
}

QStringList named(QString source)
{
    const bool hasEnding =
        isPattern(source) ? FilePart(source).contains('.') : source.endsWith(".txt", Qt::CaseInsensitive);
    if (!File::exists(source) && !hasEnding)
        source += ".txt";
    if (!isPattern(source))
        return File::exists(source) ? QStringList{source} : QStringList();

    QStringList names;
    tried([&] { names = Folder::list(source); });
    const QString pattern = FilePart(source);
    const qsizetype star = pattern.indexOf('*');
    std::ranges::stable_sort(names, {}, [star](const QString &name) { return leadingNumber(name.mid(star)); });
    for (QString &name : names)
        name.prepend(source.chopped(pattern.size()));
    return names;
}

std::optional<ReceivedFile> readHead(const QString &path)
{
    return step([&]() -> std::optional<ReceivedFile> {
        constexpr qsizetype markLength = 21;
        File file = File::binary(path, File::Read);
        const QString first = nextLine(file);
        if (!first.startsWith("Quillon Estimate Data") && !first.startsWith("QUILLON ESTIMATE DATA"))
            return {};
        nextLine(file);
        const QString sizes = nextLine(file);
        nextLine(file);
        nextLine(file);
        return ReceivedFile{.path = path,
                            .sizeClass = toInteger(leadingNumber(sizes.left(sizes.indexOf(' ', 1)))),
                            .name = nextLine(file),
                            .withProcess = first.mid(markLength).contains("with Process"),
                            .isBill = first.mid(markLength).contains("Bill"),
                            .isResaved = isResaved(File::content(path))};
    });
}

bool endsWithinChart(const ReceivedFile &received)
{
    const QByteArray bytes = received.withProcess ? File::content(received.path) : QByteArray();
    const qsizetype heading = bytes.indexOf('\n' + chartHeading.toLatin1());
    return heading >= 0 && !QByteArrayView("\r\n\x1A").contains(bytes.back());
}

Result DataRead(DocumentWindow &window, ReceivedFile &received)
{
    const bool whole = step([&] {
        File file = File::binary(received.path, File::Read);
        if (!window.DataInput(file))
            return false;
        if (received.withProcess && !file.atEnd() && nextLine(file) == chartHeading) {
            received.chart = QByteArray();
            for (const QString &line : remainingLines(file))
                *received.chart += Sjis::encode(line) + "\r\n";
        }
        return true;
    });
    return whole ? Result::Done : Result::Failed;
}

Result storeChart(const DocumentId &document, const QByteArray &chart)
{
    const bool stored = step([&] {
        File::replace(chartPath(document), chart);
        return true;
    });
    // The backup has no folders, and there a bill's chart would replace that of the estimate with its number.
    if (stored && document.wk == DocumentKind::Estimate)
        Done(chartPath(document));
    return stored ? Result::Done : Result::Failed;
}

}
