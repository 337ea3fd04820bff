#include "print_job.h"

#include "replay.h"
#include "spooler.h"
#include "platform/core/application.h"
#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/files/file_name.h"
#include "platform/system/system.h"
#include "platform/values/foreign_text.h"

#include <QBuffer>
#include <QPainter>
#include <QPdfWriter>

QString PrintJob::pdfFolder;
std::function<void()> PrintJob::pdfFolderChanged;

// A title may hold a dot, as in "No.12", so only the whole ending tells whether the name has one.
static std::optional<QString> askPdfFile(const QString &title, bool isOwnFile)
{
    const FileQuestion question{.title = "PDFの保存",
                                .filter = "PDF|*.pdf",
                                .folder = Folder::exists(PrintJob::pdfFolder) ? PrintJob::pdfFolder : QString(),
                                .name = fileNameOf(title, ".pdf")};
    while (auto path = askSaveFile(question)) {
        const qsizetype folderEnd = path->lastIndexOf(u'\\') + 1;
        const QString folder = path->left(folderEnd);
        if (PrintJob::pdfFolder != folder) {
            PrintJob::pdfFolder = folder;
            if (PrintJob::pdfFolderChanged)
                PrintJob::pdfFolderChanged();
        }
        if (!path->endsWith(".pdf", Qt::CaseInsensitive))
            *path += ".pdf";
        if (!File::exists(*path) || (isOwnFile && path->mid(folderEnd) == question.name) ||
            askYesNo("同じ名前のﾌｧｲﾙがあります。 上書きしますか？", Msg::Question + Msg::SecondDefault, question.title))
            return path;
    }
    return {};
}

class PrintJob::Pdf {
public:
    explicit Pdf(const QString &title)
    {
        buffer.open(QIODevice::WriteOnly);
        writer.setTitle(title);
        writer.setCreator(App::name);
        writer.setResolution(qRound(25.4 * replayUnits));
    }

    void add(const Page &page, bool upright)
    {
        const bool turned = upright && page.sheet.width() > page.sheet.height();
        const QSizeF sheet = turned ? page.sheet.transposed() : page.sheet;
        const QPageSize size(sheet, QPageSize::Millimeter, {}, QPageSize::ExactMatch);
        writer.setPageLayout(QPageLayout(size, QPageLayout::Portrait, {}));
        if (painter.isActive())
            writer.newPage();
        else
            painter.begin(&writer);
        painter.save();
        if (turned) {
            painter.translate(0, sheet.height() * replayUnits);
            painter.rotate(-90);
        }
        replay(painter, page, Medium::Paper);
        painter.restore();
    }

    const QByteArray &bytes()
    {
        if (painter.isActive())
            painter.end();
        return buffer.data();
    }

private:
    QBuffer buffer;
    QPdfWriter writer{&buffer};
    QPainter painter;
};

PrintJob::PrintJob(const Printer &chosen, const QString &jobTitle)
    : printer(chosen), title(ForeignText::given(jobTitle))
{
    needApplication();
    printer.name = printer.deviceName();
    pdf = std::make_unique<Pdf>(title);
}

PrintJob::~PrintJob() = default;

// A printer gets every sheet upright. Which way it would turn a lying one, and so which edge lies where, nobody knows.
void PrintJob::add(const Page &recorded)
{
    Page page = recorded;
    page.color = printer.color.value_or(true);
    if (!printer.isPdf() && page.sheet.boundedTo(printer.sheet()) != page.sheet) {
        if (!smallerSheet)
            smallerSheet = printer.blankPage();
        page.shrinkTo(*smallerSheet);
    }
    pdf->add(page, !printer.isPdf());
}

bool PrintJob::finish(At at)
{
    if (pdf->bytes().isEmpty())
        return false;
    if (printer.isPdf())
        return save(at);
    return resumable(at, [&] {
        if (!Spooler::submit(printer, title, pdf->bytes()))
            fail(Err::PrinterFault);
        return true;
    });
}

bool PrintJob::save(At at)
{
    const std::optional<QString> path = Printer::pdfFile.isEmpty() ? askPdfFile(title, isOwnFile) : Printer::pdfFile;
    if (!path)
        return false;
    return step(
        [&] {
            File::replace(*path, pdf->bytes());
            return true;
        },
        at);
}
