#include "print_job.h"

#include "replay.h"
#include "spooler.h"
#include "platform/core/application.h"
#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/files/file_name.h"
#include "platform/system/system.h"
#include "platform/values/foreign_text.h"

#include <algorithm>
#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QPdfWriter>

QString PrintJob::pdfFolder;
std::function<void()> PrintJob::pdfFolderChanged;

static const QString ending = ".pdf";

// All that tells a page from others, alike in each run of the program. No two PDFs have the same bytes.
static QByteArray contentOf(const Page &page)
{
    QByteArray bytes;
    const auto add = [&](const auto &...values) {
        char packed[(sizeof(values) + ...)], *end = packed;
        ((end = std::copy_n(reinterpret_cast<const char *>(&values), sizeof(values), end)), ...);
        bytes.append(packed, sizeof(packed));
    };
    const auto addAll = [&](const auto &list) {
        add(list.size());
        bytes.append(reinterpret_cast<const char *>(list.data()), list.size() * qsizetype(sizeof(*list.data())));
    };
    add(page.sheet, page.corner(), page.color);
    for (const auto &[areas, pictures, strokes, texts] : page.layers()) {
        for (const auto &[figure, fill] : areas) {
            add(fill.color, fill.hatch);
            addAll(figure.corners);
        }
        for (const auto &[box, picture] : pictures) {
            const QImage image = picture.image().convertToFormat(QImage::Format_ARGB32);
            add(box, image.size());
            bytes.append(reinterpret_cast<const char *>(image.constBits()), image.sizeInBytes());
        }
        for (const auto &[points, pen, closed] : strokes) {
            add(pen.color, pen.width, pen.dash, closed);
            addAll(points);
        }
        for (const auto &[at, text, font, color] : texts) {
            const auto &[name, size, bold, italic, underline, strikeout, wide, tall, angle] = font;
            add(at, color, size, bold, italic, underline, strikeout, wide, tall, angle);
            addAll(text);
            addAll(name);
        }
    }
    return bytes;
}

// What went out stays beside the newest, with its day and time.
static bool keepFormer(const QString &path, const QByteArray &former)
{
    return tried([&] {
               const QString dated = path.chopped(ending.size()) + File::date(path).toString(" M月d日HH時mm分");
               QString kept = dated + ending;
               for (int next = 2; File::exists(kept) && File::content(kept) != former; ++next)
                   kept = dated + QString(" (%1)").arg(next) + ending;
               File::copy(path, kept);
           }) == 0;
}

// A title may hold a dot, as in "No.12", so only the whole ending tells whether the name has one.
static std::optional<QString> askPdfFile(const QString &title, const QByteArray &mark)
{
    const FileQuestion question{.title = "PDFの保存",
                                .filter = "PDF|*.pdf",
                                .folder = Folder::exists(PrintJob::pdfFolder) ? PrintJob::pdfFolder : QString(),
                                .name = fileNameOf(title, ending)};
    while (auto path = askSaveFile(question)) {
        const qsizetype folderEnd = path->lastIndexOf(u'\\') + 1;
        const QString folder = path->left(folderEnd);
        if (PrintJob::pdfFolder != folder) {
            PrintJob::pdfFolder = folder;
            if (PrintJob::pdfFolderChanged)
                PrintJob::pdfFolderChanged();
        }
        if (!path->endsWith(ending, Qt::CaseInsensitive))
            *path += ending;
        QByteArray former;
        if (!File::exists(*path) ||
            (tried([&] { former = File::content(*path); }) == 0 &&
             (former.endsWith(mark) || keepFormer(*path, former))) ||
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
    if (printer.isPdf())
        pages.addData(contentOf(page));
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
    const QByteArray mark = "\n%" + pages.result().toHex() + '\n'; // Behind its end a PDF may have comments.
    const std::optional<QString> path = Printer::pdfFile.isEmpty() ? askPdfFile(title, mark) : Printer::pdfFile;
    if (!path)
        return false;
    return step(
        [&] {
            File::replace(*path, pdf->bytes() + mark);
            return true;
        },
        at);
}
