#include "spooler.h"

#include "device_state.h"

#include <algorithm>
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
        constexpr int patienceForAnswers = 15; // seconds
        // The library would ask on the terminal, and the program would seem to hang.
        cupsSetPasswordCB2(
            [](const char *, http_t *, const char *, const char *, void *) -> const char * { return nullptr; },
            nullptr);
        http = httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), 1, printerPatience, nullptr);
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

template<class Medium> QSizeF sizeOf(const Medium &medium)
{
    return QSizeF(medium.width, medium.length) / hundredths;
}

// What office and user have set for a printer, and over it what the program names.
class Options {
public:
    explicit Options(const cups_dest_t *printer)
    {
        for (int i = 0; printer && i < printer->num_options; ++i)
            count = cupsAddOption(printer->options[i].name, printer->options[i].value, count, &first);
    }
    ~Options() { cupsFreeOptions(count, first); }
    Options(const Options &) = delete;

    QByteArray value(const char *name) const { return cupsGetOption(name, count, first); }
    // A driver follows its own word for a setting before the common one.
    void set(const char *name, const QByteArray &value, std::initializer_list<const char *> driverWords = {})
    {
        for (const char *word : driverWords)
            remove(word);
        count = cupsAddOption(name, value.constData(), count, &first);
    }
    void remove(const char *name) { count = cupsRemoveOption(name, count, &first); }

    int count = 0;
    cups_option_t *first = nullptr;
};

// A printer that is only found in the network is called "_" if its name is Japanese. Users know it by the real one,
// which also tells it from the next "_".
QString nameOf(const cups_dest_t &printer)
{
    const Options told(&printer);
    const QString real = QString::fromUtf8(told.value("printer-info"));
    const bool hasQueue = told.value("printer-is-temporary") != "true" &&
                          !(told.value("printer-type").toUInt() & CUPS_PRINTER_DISCOVERED);
    const bool isJapanese = std::ranges::any_of(real, [](QChar letter) { return letter > QChar(0x7F); });
    return isJapanese && !hasQueue ? real : QString::fromUtf8(printer.name);
}

// The library itself would look a whole second for a printer that is not there.
QByteArray libraryName(const QString &name)
{
    if (const std::optional<QString> queue = queueCalled(name))
        return queue->toUtf8();
    for (const cups_dest_t &printer : Destinations())
        if (nameOf(printer) == name)
            return printer.name;
    return {};
}

// A printer, and what it says that it can do.
class Queue {
public:
    explicit Queue(const QString &name)
    {
        if (const QByteArray known = connection ? libraryName(name) : QByteArray(); !known.isEmpty())
            destination = cupsGetNamedDest(connection, known.constData(), nullptr);
        // For a printer without a queue CUPS makes one now, and tries that for a minute if nobody is there.
        const bool hasQueue = !settings().value("printer-state").isEmpty();
        if (destination && (hasQueue || isReachable(destination)))
            abilities = cupsCopyDestInfo(connection, destination);
    }
    ~Queue()
    {
        cupsFreeDestInfo(abilities);
        cupsFreeDests(destination ? 1 : 0, destination);
    }

    Options settings() const { return Options(destination); }

    std::optional<PrintObstacle> obstacle() const
    {
        if (!abilities)
            return PrintObstacle::Missing;
        const Options told = settings();
        if (told.value("printer-is-accepting-jobs") == "false")
            return PrintObstacle::Refusing;
        const int state = told.value("printer-state").toInt();
        const auto known = obstacleIn(state, told.value("printer-state-reasons").split(','));
        // An idle queue only remembers how its last job went.
        return known && state != IPP_PSTATE_IDLE ? known : deviceObstacle(destination);
    }

    bool can(const char *option, const char *value) const
    {
        return abilities && cupsCheckDestSupported(connection, destination, abilities, option, value);
    }

    bool isSetToBothSides() const
    {
        if (!abilities)
            return false;
        const Options users = settings();
        if (const QByteArray word = users.value("Duplex"); !word.isEmpty())
            return word != "None";
        if (const QByteArray word = users.value(CUPS_SIDES); !word.isEmpty())
            return word != CUPS_SIDES_ONE_SIDED;
        const auto offices = textsOf(cupsFindDestDefault(connection, destination, abilities, CUPS_SIDES));
        return offices.value(0).startsWith("two-sided");
    }

    QList<QByteArray> sources() const
    {
        if (!abilities)
            return {};
        QList<QByteArray> all = textsOf(cupsFindDestSupported(connection, destination, abilities, CUPS_MEDIA_SOURCE));
        all.removeAll(CUPS_MEDIA_SOURCE_AUTO);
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

    std::optional<QSizeF> usualPaper() const
    {
        const auto told = textsOf(cupsFindDestDefault(connection, destination, abilities, CUPS_MEDIA));
        const pwg_media_t *const usual = pwgMediaForPWG(told.value(0).constData());
        return usual ? std::optional(sizeOf(*usual)) : std::nullopt;
    }

    // A smaller sheet comes out whole, with an edge around it.
    bool hasRoomFor(QSizeF sheet) const
    {
        constexpr double tolerance = 1;
        const int count = cupsGetDestMediaCount(connection, destination, abilities, CUPS_MEDIA_FLAGS_DEFAULT);
        for (int i = 0; i < count; ++i) {
            cups_size_t one{};
            cupsGetDestMediaByIndex(connection, destination, abilities, i, CUPS_MEDIA_FLAGS_DEFAULT, &one);
            const QSizeF size = sizeOf(one).grownBy(QMarginsF(0, 0, tolerance, tolerance));
            if (size.boundedTo(sheet) == sheet)
                return true;
        }
        return false;
    }

    bool print(const QByteArray &title, const Options &options, const QByteArray &pdf)
    {
        if (!abilities)
            return false;
        const int job = cupsCreateJob(connection, destination->name, title.constData(), options.count, options.first);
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

// What the program does not name stays as it is set for the printer.
void choose(Options &options, const Printer &printer, const Queue &queue)
{
    const QSize size = (printer.paper * hundredths).toSize();
    QByteArray media = "{media-size={x-dimension=" + QByteArray::number(size.width()) +
                       " y-dimension=" + QByteArray::number(size.height()) + "}";
    for (const QByteArray &source : queue.sources()) {
        if (binOf(source).code != printer.bin)
            continue;
        media += " media-source=" + source;
        options.remove("InputSlot");
        break;
    }
    options.set("media-col", media + "}", {"media", "PageSize", "PageRegion"});
    options.set("copies", QByteArray::number(std::max(1, printer.copies)));
    options.set("multiple-document-handling", "separate-documents-collated-copies", {"collate", "Collate"});
    options.set("print-scaling", "none", {"fit-to-page", "fitplot", "scaling", "orientation-requested", "landscape"});
    if (printer.color)
        options.set("print-color-mode", *printer.color ? "color" : "monochrome", {"ColorModel"});
    // Every sheet goes out upright. The leaves of a book turn on the left, where a lying sheet has its short edge.
    const char *const likeABook = printer.landscape ? CUPS_SIDES_TWO_SIDED_LANDSCAPE : CUPS_SIDES_TWO_SIDED_PORTRAIT;
    if (printer.bothSides.value_or(printer.landscape && queue.isSetToBothSides()))
        options.set("sides", likeABook, {"Duplex"});
    else if (printer.bothSides)
        options.set("sides", CUPS_SIDES_ONE_SIDED, {"Duplex"});
}

}

QStringList printers()
{
    QStringList names;
    for (const cups_dest_t &destination : Destinations())
        if (!destination.instance)
            names.insert(destination.is_default ? 0 : names.size(), nameOf(destination));
    return names;
}

std::optional<QString> queueCalled(const QString &name)
{
    const Connection connection;
    if (!connection)
        return {};
    char uri[HTTP_MAX_URI];
    httpAssembleURIf(HTTP_URI_CODING_ALL, uri, sizeof uri, "ipp", nullptr, "localhost", ippPort(), "/printers/%s",
                     name.toUtf8().constData());
    ipp_t *const request = ippNewRequest(IPP_OP_GET_PRINTER_ATTRIBUTES);
    ippAddString(request, IPP_TAG_OPERATION, IPP_TAG_URI, "printer-uri", nullptr, uri);
    ippAddString(request, IPP_TAG_OPERATION, IPP_TAG_KEYWORD, "requested-attributes", nullptr, "printer-name");
    ipp_t *const answer = cupsDoRequest(connection, request, "/");
    const QByteArray found = textsOf(ippFindAttribute(answer, "printer-name", IPP_TAG_NAME)).value(0);
    ippDelete(answer);
    return found.isEmpty() ? std::nullopt : std::optional(QString::fromUtf8(found));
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

std::optional<PrintObstacle> obstacle(const QString &printer)
{
    return Queue(printer).obstacle();
}

bool hasColor(const QString &printer)
{
    return Queue(printer).can(CUPS_PRINT_COLOR_MODE, CUPS_PRINT_COLOR_MODE_COLOR);
}

bool hasBothSides(const QString &printer)
{
    return Queue(printer).can(CUPS_SIDES, CUPS_SIDES_TWO_SIDED_PORTRAIT);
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

std::optional<QSizeF> smallerPaper(const QString &printer, QSizeF paper)
{
    const Queue queue(printer);
    return !queue.namesItsPapers() || queue.medium(paper) || queue.hasRoomFor(paper) ? std::nullopt
                                                                                     : queue.usualPaper();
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
    Options options = queue.settings();
    choose(options, printer, queue);
    return queue.print(title.simplified().left(longestTitle).toUtf8(), options, pdf);
}

}
