#include "spooler.h"

#include <algorithm>
#include <cups/cups.h>
#include <memory>

namespace Spooler {

namespace {

constexpr int hundredths = 100; // CUPS measures in these parts of a millimetre.

struct KnownBin {
    const char *source;
    const char *name;
    int code;
};
// clang-format off
constexpr KnownBin knownBins[] = {
    {"top",            "上段",         1},
    {"bottom",         "下段",         2},
    {"middle",         "中段",         3},
    {"manual",         "手差し",       4},
    {"envelope",       "封筒",         5},
    {"by-pass-tray",   "手差しトレイ", 6},
    {"auto",           "自動",         PaperBin::automatic},
    {"large-capacity", "大容量",       11},
    {"main",           "カセット",     14},
};
// clang-format on

// Codes are stored, so they follow from the source's name alone and not from its place in a list.
PaperBin binOf(const QByteArray &source)
{
    constexpr int trays = 256;
    constexpr int others = 1024;
    for (const KnownBin &known : knownBins)
        if (source == known.source)
            return {QString::fromUtf8(known.name), known.code};
    if (const int tray = source.startsWith("tray-") ? source.mid(5).toInt() : 0; tray > 0)
        return {"トレイ" + QString::number(tray), trays + tray};
    return {QString::fromUtf8(source), others + qChecksum(source) % others};
}

// One for each request: the library's own connection would outlive a server that was started anew.
class Connection {
public:
    Connection()
    {
        constexpr int patience = 3; // seconds
        constexpr int patienceForAnswers = 15;
        // The library would ask on the terminal, and the program would seem to hang.
        cupsSetPasswordCB2(
            [](const char *, http_t *, const char *, const char *, void *) -> const char * { return nullptr; },
            nullptr);
        http = httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), 1, patience * 1000, nullptr);
        if (http)
            httpSetTimeout(http, patienceForAnswers, nullptr, nullptr);
    }
    ~Connection() { httpClose(http); }
    Connection(const Connection &) = delete;
    operator http_t *() const { return http; }

private:
    http_t *http;
};

class Destinations {
public:
    Destinations() : count(connection ? cupsGetDests2(connection, &first) : 0) {}
    ~Destinations() { cupsFreeDests(count, first); }
    cups_dest_t *begin() const { return first; }
    cups_dest_t *end() const { return first + count; }
    void save() const { cupsSetDests2(connection, count, first); }

private:
    Connection connection;
    cups_dest_t *first = nullptr;
    int count;
};

// A printer, and what it says that it can do.
class Queue {
public:
    explicit Queue(const QString &name)
    {
        if (connection)
            destination = cupsGetNamedDest(connection, name.toUtf8().constData(), nullptr);
        if (destination)
            abilities = cupsCopyDestInfo(connection, destination);
    }
    ~Queue()
    {
        cupsFreeDestInfo(abilities);
        cupsFreeDests(destination ? 1 : 0, destination);
    }

    QList<QByteArray> sources() const
    {
        ipp_attribute_t *const supported =
            abilities ? cupsFindDestSupported(connection, destination, abilities, CUPS_MEDIA_SOURCE) : nullptr;
        QList<QByteArray> all;
        for (int i = 0; i < ippGetCount(supported); ++i)
            all += ippGetString(supported, i, nullptr);
        return all;
    }

    bool namesItsPapers() const
    {
        return abilities && cupsGetDestMediaCount(connection, destination, abilities, CUPS_MEDIA_FLAGS_DEFAULT) > 0;
    }

    std::optional<cups_size_t> medium(QSizeF paper) const
    {
        const QSize size = (paper * hundredths).toSize();
        cups_size_t found{};
        if (abilities && cupsGetDestMediaBySize(connection, destination, abilities, size.width(), size.height(),
                                                CUPS_MEDIA_FLAGS_DEFAULT, &found))
            return found;
        return {};
    }

    bool print(const QByteArray &title, const QList<std::pair<const char *, QByteArray>> &settings,
               const QByteArray &pdf)
    {
        if (!abilities)
            return false;
        cups_option_t *options = nullptr;
        int count = 0;
        for (const auto &[name, value] : settings)
            count = cupsAddOption(name, value.constData(), count, &options);
        const int job = cupsCreateJob(connection, destination->name, title.constData(), count, options);
        cupsFreeOptions(count, options);
        if (job <= 0)
            return false;
        if (send(job, title, pdf))
            return true;
        if (const Connection anew; anew)
            cupsCancelJob2(anew, destination->name, job, 0);
        return false;
    }

private:
    bool send(int job, const QByteArray &title, const QByteArray &pdf)
    {
        constexpr int lastDocument = 1;
        const char *const name = destination->name;
        return cupsStartDocument(connection, name, job, title.constData(), CUPS_FORMAT_PDF, lastDocument) ==
                   HTTP_STATUS_CONTINUE &&
               cupsWriteRequestData(connection, pdf.constData(), size_t(pdf.size())) == HTTP_STATUS_CONTINUE &&
               cupsFinishDocument(connection, name) <= IPP_STATUS_OK_CONFLICTING;
    }

    Connection connection;
    cups_dest_t *destination = nullptr;
    cups_dinfo_t *abilities = nullptr;
};

QByteArray mediaOf(const Printer &printer, const Queue &queue)
{
    const QSize size = (printer.paper * hundredths).toSize();
    QByteArray media = "{media-size={x-dimension=" + QByteArray::number(size.width()) +
                       " y-dimension=" + QByteArray::number(size.height()) + "}";
    for (const QByteArray &source : queue.sources())
        if (binOf(source).code == printer.bin)
            return media + " media-source=" + source + "}";
    return media + "}";
}

}

QStringList printers()
{
    QStringList names;
    for (const cups_dest_t &destination : Destinations())
        if (!destination.instance)
            names.insert(destination.is_default ? 0 : names.size(), QString::fromUtf8(destination.name));
    return names;
}

void makeDefault(const QString &printer)
{
    const Destinations all;
    const auto isMeant = [&](const cups_dest_t &one) {
        return !one.instance && printer == QString::fromUtf8(one.name);
    };
    if (std::none_of(all.begin(), all.end(), isMeant))
        return;
    for (cups_dest_t &destination : all)
        destination.is_default = isMeant(destination);
    all.save();
}

QList<PaperBin> bins(const QString &printer)
{
    QList<PaperBin> all;
    for (const QByteArray &source : Queue(printer).sources())
        all += binOf(source);
    return all;
}

bool takes(const QString &printer, QSizeF paper)
{
    const Queue queue(printer);
    return !queue.namesItsPapers() || queue.medium(paper);
}

std::optional<QMarginsF> border(const QString &printer, QSizeF paper)
{
    const auto medium = Queue(printer).medium(paper);
    if (!medium)
        return {};
    return QMarginsF(medium->left, medium->top, medium->right, medium->bottom) / hundredths;
}

bool submit(const Printer &printer, const QString &title, const QByteArray &pdf)
{
    constexpr int longestTitle = 80; // A job's name holds 255 bytes.
    Queue queue(printer.deviceName());
    return queue.print(title.simplified().left(longestTitle).toUtf8(),
                       {{"media-col", mediaOf(printer, queue)},
                        {"copies", QByteArray::number(std::max(1, printer.copies))},
                        {"multiple-document-handling", "separate-documents-collated-copies"},
                        {"print-color-mode", printer.color ? "color" : "monochrome"},
                        {"print-scaling", "none"}},
                       pdf);
}

}
