#include "device_state.h"

#include <cerrno>
#include <QScopeGuard>
#include <sys/socket.h>
#include <unistd.h>

QList<QByteArray> textsOf(ipp_attribute_t *attribute)
{
    QList<QByteArray> all;
    for (int i = 0; i < ippGetCount(attribute); ++i)
        all += ippGetString(attribute, i, nullptr);
    return all;
}

// A printer that refuses to talk is busy with another station's job.
static bool isOn(const QByteArray &address)
{
    char scheme[32], user[256], host[256], resource[1024];
    int port = 0;
    httpSeparateURI(HTTP_URI_CODING_ALL, address.constData(), scheme, sizeof scheme, user, sizeof user, host,
                    sizeof host, &port, resource, sizeof resource);
    http_addrlist_t *const places = httpAddrGetList(host, AF_UNSPEC, QByteArray::number(port).constData());
    bool answers = false;
    for (const http_addrlist_t *place = places; place && !answers; place = place->next) {
        const int line = ::socket(place->addr.addr.sa_family, SOCK_STREAM, 0);
        constexpr timeval limit{.tv_sec = printerPatience / 1000, .tv_usec = 0};
        ::setsockopt(line, SOL_SOCKET, SO_SNDTIMEO, &limit, sizeof limit); // connecting heeds it too
        answers =
            ::connect(line, &place->addr.addr, socklen_t(httpAddrLength(&place->addr))) == 0 || errno == ECONNREFUSED;
        ::close(line);
    }
    httpAddrFreeList(places);
    return answers;
}

// Many a printer has a tray that is always empty, and reports it all the time.
std::optional<PrintObstacle> obstacleIn(int state, const QList<QByteArray> &reasons)
{
    const bool isStopped = state == IPP_PSTATE_STOPPED;
    for (const QByteArray &reason : reasons) {
        const bool isHarmless = !isStopped && (reason.endsWith("-report") || reason.endsWith("-warning"));
        if (reason.startsWith("media-needed") || (reason.startsWith("media-empty") && !isHarmless))
            return PrintObstacle::NoPaper;
        if (reason.startsWith("offline"))
            return PrintObstacle::Off;
    }
    return isStopped ? std::optional(PrintObstacle::Stopped) : std::nullopt;
}

// "type=sheetFeedAutoRemovableTray;level=0;name=main": a negative level is unknown.
static bool hasOnlyEmptyTrays(ipp_attribute_t *trays)
{
    int empty = 0;
    for (int i = 0; i < ippGetCount(trays); ++i) {
        int length = 0;
        const auto *const text = static_cast<const char *>(ippGetOctetString(trays, i, &length));
        const QList<QByteArray> words = QByteArray(text, length).split(';');
        if (words.contains("level=0"))
            ++empty;
        else if (!words.contains("name=auto"))
            return false;
    }
    return empty > 0;
}

static http_t *connectTo(cups_dest_t *printer, char *resource, size_t room)
{
    http_t *const device =
        cupsConnectDest(printer, CUPS_DEST_FLAGS_DEVICE, printerPatience, nullptr, resource, room, nullptr, nullptr);
    httpSetTimeout(device, printerPatience / 1000, nullptr, nullptr);
    return device;
}

bool isReachable(cups_dest_t *printer)
{
    char resource[1024];
    http_t *const device = connectTo(printer, resource, sizeof resource);
    const auto closing = qScopeGuard([&] { httpClose(device); });
    return httpGetFd(device) >= 0;
}

std::optional<PrintObstacle> deviceObstacle(cups_dest_t *printer)
{
    const QByteArray address = cupsGetOption("device-uri", printer->num_options, printer->options);
    if (address.startsWith("socket:") || address.startsWith("lpd:"))
        return isOn(address) ? std::nullopt : std::optional(PrintObstacle::Off);
    if (!address.startsWith("ipp"))
        return {};
    char resource[1024];
    http_t *const device = connectTo(printer, resource, sizeof resource);
    const auto closing = qScopeGuard([&] { httpClose(device); });
    if (httpGetFd(device) < 0)
        return PrintObstacle::Off;
    char host[256], uri[1024];
    httpAssembleURI(HTTP_URI_CODING_ALL, uri, sizeof uri, "ipp", nullptr, httpGetHostname(device, host, sizeof host),
                    ippPort(), resource);
    ipp_t *const request = ippNewRequest(IPP_OP_GET_PRINTER_ATTRIBUTES);
    ippAddString(request, IPP_TAG_OPERATION, IPP_TAG_URI, "printer-uri", nullptr, uri);
    ipp_t *const answer = cupsDoRequest(device, request, resource);
    const auto deleting = qScopeGuard([&] { ippDelete(answer); });
    if (hasOnlyEmptyTrays(ippFindAttribute(answer, "printer-input-tray", IPP_TAG_STRING)))
        return PrintObstacle::NoPaper;
    return obstacleIn(ippGetInteger(ippFindAttribute(answer, "printer-state", IPP_TAG_ENUM), 0),
                      textsOf(ippFindAttribute(answer, "printer-state-reasons", IPP_TAG_KEYWORD)));
}
