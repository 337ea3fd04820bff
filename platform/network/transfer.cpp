#include "transfer.h"

#include "platform/core/application.h"
#include "platform/core/later.h"
#include "platform/files/file.h"
#include "platform/forms/waits.h"
#include "platform/values/sjis.h"

#include <algorithm>
#include <curl/curl.h>
#include <QTimer>

namespace {

int errorOf(CURLcode code)
{
    switch (code) {
    case CURLE_OK: return 0;
    case CURLE_URL_MALFORMAT:
    case CURLE_UNSUPPORTED_PROTOCOL: return Err::BadAddress;
    case CURLE_OPERATION_TIMEDOUT: return Err::NoAnswer;
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_RESOLVE_PROXY:
    case CURLE_COULDNT_CONNECT:
    case CURLE_SSL_CONNECT_ERROR:
    case CURLE_PEER_FAILED_VERIFICATION:
    case CURLE_GOT_NOTHING:
    case CURLE_PARTIAL_FILE:
    case CURLE_SEND_ERROR:
    case CURLE_RECV_ERROR: return Err::NoConnection;
    default: return Err::Refused;
    }
}

QString slashed(QString name)
{
    return name.replace(u'\\', u'/');
}

// Servers know names in code page 932. A control character could end the command and begin another.
QByteArray encoded(const QString &name)
{
    const QByteArray bytes = Sjis::encode(slashed(name));
    if (std::ranges::any_of(bytes, [](char c) { return uchar(c) < ' '; }))
        fail(Err::BadAddress);
    return bytes;
}

QString withScheme(const QString &address)
{
    if (address.contains("://"))
        return address;
    return (address.startsWith("ftp", Qt::CaseInsensitive) ? "ftp://" : "http://") + address;
}

// A web address may be escaped already, but Qt escapes "%" whatever it is told.
QByteArray escapedForWeb(const QString &name)
{
    return encoded(name).toPercentEncoding("/?&=+:@,;!$'()*#[]").replace("%25", "%");
}

}

struct Transfer::Request : std::enable_shared_from_this<Transfer::Request> {
    Transfer *owner;
    const QString address;
    const QByteArray user, password;
    const bool http;
    QString folder; // entered over FTP; ends with "/"

    CURLM *const multi = curl_multi_init();
    CURL *const easy = curl_easy_init();
    // Asked every few moments instead of told by its sockets: with those it can miss an answer that comes at once.
    QTimer beat, patience;

    bool busy = false, ended = false, announced = false;
    State state = Idle;
    std::vector<State> states; // These have not been told yet.
    qint64 done = 0, all = 0, told = 0;
    int error = 0, fileError = 0;
    QByteArray answer, header;
    File file;
    qint64 position = 1;
    std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> command{nullptr, curl_slist_free_all};
    std::function<int()> conclude; // what a success means for this request; answers an error number

    Request(Transfer *transfer, const QString &spelled, const QString &name, const QString &secret)
        : owner(transfer), address(spelled), user(Sjis::encode(name)), password(Sjis::encode(secret)),
          http(spelled.startsWith("http", Qt::CaseInsensitive))
    {
        needApplication();
        beat.setSingleShot(true);
        patience.setSingleShot(true);
        QObject::connect(&beat, &QTimer::timeout, [this] { go(); });
        QObject::connect(&patience, &QTimer::timeout, [this] { end(Err::NoAnswer); });
    }
    ~Request()
    {
        curl_multi_remove_handle(multi, easy);
        curl_easy_cleanup(easy);
        curl_multi_cleanup(multi);
    }

    QByteArray url(const QString &name) const
    {
        const QString path = slashed(name).startsWith(u'/') ? name : folder + name;
        QByteArray start = escapedForWeb(address);
        if (path.isEmpty())
            return start;
        const QByteArray rest = http ? escapedForWeb(path) : encoded(path).toPercentEncoding("/");
        if (!rest.startsWith('/'))
            return start.endsWith('/') ? start + rest : start + '/' + rest;
        const qsizetype root = start.indexOf('/', start.indexOf("://") + 3);
        start.truncate(root < 0 ? start.size() : root);
        return start + (http ? rest : "/%2F" + rest.mid(1));
    }
    QByteArray folderUrl(const QString &name) const
    {
        const QByteArray result = url(name);
        return result.endsWith('/') ? result : result + '/';
    }

    template<class V> void set(CURLoption option, V value) { curl_easy_setopt(easy, option, value); }

    void prepare(const QByteArray &target)
    {
        if (busy)
            fail(Err::StillBusy);
        file = File();
        conclude = [this] { return tried([&] { file.close(); }); };
        curl_easy_reset(easy);
        set(CURLOPT_URL, target.constData());
        set(CURLOPT_PROTOCOLS_STR, "ftp,ftps,http,https");
        set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, 10L);
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_QUICK_EXIT, 1L); // a slow name server does not hold up cancel()
        if (!user.isEmpty()) {
            set(CURLOPT_USERNAME, user.constData());
            set(CURLOPT_PASSWORD, password.constData());
        }
        set(CURLOPT_NOPROGRESS, 0L);
        set(CURLOPT_XFERINFODATA, this);
        set(
            CURLOPT_XFERINFOFUNCTION,
            +[](void *self, curl_off_t downAll, curl_off_t down, curl_off_t upAll, curl_off_t up) {
                static_cast<Request *>(self)->moved(down + up, downAll + upAll);
                return 0;
            });
        set(CURLOPT_SOCKOPTDATA, this);
        set(
            CURLOPT_SOCKOPTFUNCTION, +[](void *self, curl_socket_t, curlsocktype) {
                static_cast<Request *>(self)->reach(Connecting);
                return CURL_SOCKOPT_OK;
            });
        set(CURLOPT_PREREQDATA, this);
        set(
            CURLOPT_PREREQFUNCTION, +[](void *self, char *, char *, int, int) {
                static_cast<Request *>(self)->reach(Asking);
                return CURL_PREREQFUNC_OK;
            });
        set(CURLOPT_HEADERDATA, this);
        set(
            CURLOPT_HEADERFUNCTION, +[](char *bytes, size_t size, size_t count, void *self) {
                static_cast<Request *>(self)->heard(QByteArrayView(bytes, qsizetype(size * count)));
                return size * count;
            });
        set(CURLOPT_WRITEDATA, this);
        set(
            CURLOPT_WRITEFUNCTION, +[](char *bytes, size_t size, size_t count, void *self) {
                return static_cast<Request *>(self)->take(QByteArrayView(bytes, qsizetype(size * count))) ? size * count
                                                                                                          : 0;
            });
    }

    void start()
    {
        busy = true;
        ended = false;
        error = fileError = 0;
        done = all = told = 0;
        position = 1;
        state = Idle;
        states.clear();
        answer.clear();
        header.clear();
        reach(Resolving);
        curl_multi_add_handle(multi, easy);
        beat.start(0);
    }

    void go()
    {
        const qint64 before = position;
        int running = 0, left = 0;
        curl_multi_perform(multi, &running);
        beat.start(position != before ? 0 : 10);
        while (const CURLMsg *message = curl_multi_info_read(multi, &left)) {
            const CURLcode result = message->data.result;
            long status = 0;
            curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
            end(fileError ? fileError : result ? errorOf(result) : http && status >= 400 ? Err::Refused : conclude());
        }
    }

    void end(int number)
    {
        curl_multi_remove_handle(multi, easy);
        beat.stop();
        file = File(); // unfinished, it leaves its target as it was
        error = number;
        ended = true;
        if (number == 0)
            reach(Answered);
        patience.stop();
        announce();
        states.push_back(number == 0 ? Complete : number == Err::Cancelled ? Disconnected : Failed);
    }

    void alive()
    {
        patience.start(owner ? owner->patience * 1000 : 0);
        announce();
    }
    void announce()
    {
        if (!std::exchange(announced, true))
            later(shared_from_this(), &Request::tell);
    }
    void reach(State next)
    {
        while (state < next)
            states.push_back(state = State(state + 1));
        alive();
    }
    void moved(qint64 now, qint64 total)
    {
        if (now != done || total != all)
            alive();
        done = now;
        all = total;
    }
    void heard(QByteArrayView line)
    {
        if (line.startsWith("HTTP/"))
            header.clear(); // It belonged to a page which only led to this one.
        header.append(line);
        if (http)
            reach(Answering);
        else
            alive();
    }
    bool take(QByteArrayView bytes)
    {
        reach(Answering);
        if (file)
            fileError = tried([&] { file.put(position, bytes); });
        else
            answer.append(bytes);
        position += bytes.size();
        return fileError == 0;
    }
    size_t give(char *to, size_t room)
    {
        QByteArray piece;
        fileError = tried([&] { piece = file.get(position, int(std::min(qint64(room), file.size() - position + 1))); });
        position += piece.size();
        std::ranges::copy(piece, to);
        return fileError ? CURL_READFUNC_ABORT : size_t(piece.size());
    }

    // Runs from the event loop, never inside curl: a handler may cancel, begin anew, or drop the transfer.
    void tell()
    {
        announced = false;
        const bool last = ended;
        if (done != told && owner && owner->progress) {
            told = done;
            const auto progress = owner->progress;
            progress(done, all);
        }
        for (const State reached : std::exchange(states, {})) {
            if (const auto changed = owner ? owner->changed : nullptr)
                changed(reached);
        }
        if (!last || !busy)
            return;
        busy = false;
        if (const auto finished = owner ? owner->finished : nullptr)
            finished();
    }
};

Transfer::Transfer(const QString &address, const QString &user, const QString &password)
    : request(std::make_shared<Request>(this, withScheme(slashed(address.trimmed())), user, password))
{}

Transfer::~Transfer()
{
    request->owner = nullptr;
}

void Transfer::put(const QString &file, const QString &name, At at)
{
    step(
        [&] {
            request->prepare(request->url(name));
            request->file = File::binary(file, File::Read);
            request->conclude = [] { return 0; };
            request->set(CURLOPT_UPLOAD, 1L);
            request->set(CURLOPT_INFILESIZE_LARGE, curl_off_t(request->file.size()));
            request->set(CURLOPT_READDATA, request.get());
            request->set(
                CURLOPT_READFUNCTION, +[](char *bytes, size_t size, size_t count, void *self) {
                    return static_cast<Request *>(self)->give(bytes, size * count);
                });
            request->start();
        },
        at);
}

void Transfer::get(const QString &name, const QString &file, At at)
{
    step(
        [&] {
            request->prepare(request->url(name));
            request->file = File::output(file);
            request->start();
        },
        at);
}

void Transfer::text(const QString &name, At at)
{
    step(
        [&] {
            request->prepare(request->url(name));
            request->start();
        },
        at);
}

void Transfer::list(const QString &folder, At at)
{
    step(
        [&] {
            request->prepare(request->folderUrl(folder));
            request->set(CURLOPT_DIRLISTONLY, 1L);
            request->start();
        },
        at);
}

void Transfer::size(const QString &name, At at)
{
    step(
        [&] {
            request->prepare(request->url(name));
            request->set(CURLOPT_NOBODY, 1L);
            request->conclude = [r = request.get()] {
                curl_off_t length = -1;
                curl_easy_getinfo(r->easy, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
                r->answer = length < 0 ? QByteArray() : QByteArray::number(qint64(length));
                return length < 0 ? int(Err::Refused) : 0;
            };
            request->start();
        },
        at);
}

void Transfer::makeFolder(const QString &name, At at)
{
    step(
        [&] {
            request->prepare(request->folderUrl({}));
            request->command.reset(curl_slist_append(nullptr, ("MKD " + encoded(name)).constData()));
            request->set(CURLOPT_PREQUOTE, request->command.get());
            request->set(CURLOPT_NOBODY, 1L);
            request->start();
        },
        at);
}

void Transfer::enter(const QString &folder, At at)
{
    step(
        [&] {
            request->prepare(request->folderUrl(folder));
            request->set(CURLOPT_NOBODY, 1L);
            request->conclude = [r = request.get(), name = slashed(folder)] {
                r->folder = (name.startsWith(u'/') ? name : r->folder + name) + (name.endsWith(u'/') ? "" : "/");
                return 0;
            };
            request->start();
        },
        at);
}

void Transfer::cancel()
{
    if (!request->busy || request->ended)
        return;
    request->end(Err::Cancelled);
    request->tell();
}

bool Transfer::busy() const
{
    return request->busy;
}

bool Transfer::wait(int seconds)
{
    return waitUntil([r = request] { return !r->busy; }, seconds) == Wait::Done;
}

int Transfer::error() const
{
    return request->error;
}

QByteArray Transfer::answer() const
{
    return request->answer;
}

QByteArray Transfer::header() const
{
    return request->header;
}
