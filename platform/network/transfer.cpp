#include "transfer.h"

#include "curl_list.h"
#include "platform/core/application.h"
#include "platform/files/file.h"
#include "platform/forms/waits.h"
#include "platform/system/station_mark.h"
#include "platform/values/sjis.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <optional>
#include <QCoreApplication>
#include <QTimer>
#include <set>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace {

int errorOf(CURLcode code)
{
    switch (code) {
    case CURLE_OK: return 0;
    case CURLE_URL_MALFORMAT:
    case CURLE_UNSUPPORTED_PROTOCOL: return Err::BadAddress;
    case CURLE_OPERATION_TIMEDOUT: return Err::NoAnswer;
    case CURLE_LOGIN_DENIED: return Err::NoAccess;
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

// What a line that broke has left there makes room for this station's next upload. Only those that go on beside it, or
// were cut off in this run and may still be written by the server, keep their names.
std::set<QByteArray> passingNames;

QByteArray freePassingName()
{
    const QByteArray station = "Brisk" + formerMark(networkCards().join(u' ')).toLatin1();
    QByteArray name = station + ".tmp";
    for (int number = 2; !passingNames.insert(name).second; ++number)
        name = station + '-' + QByteArray::number(number) + ".tmp";
    return name;
}

// A web address may be escaped already, but Qt escapes "%" whatever it is told.
QByteArray escapedForWeb(const QString &name)
{
    return encoded(name).toPercentEncoding("/?&=+:@,;!$'()*#[]").replace("%25", "%");
}

}

// Curl works in a thread of its own, since it waits for some of a server's answers inside one call. What it hears is
// told here, between two events.
struct Transfer::Request : std::enable_shared_from_this<Transfer::Request> {
    Transfer *owner;
    const QString address;
    const QByteArray user, password;
    const bool http;
    QString folder; // entered over FTP; ends with "/"

    CURLM *const multi = curl_multi_init();
    CURL *const easy = curl_easy_init();
    QTimer patience;

    bool busy = false, ended = false;
    State state = Idle;
    std::vector<State> states; // These have not been told yet.
    qint64 done = 0, all = 0, told = 0, noted = 0;
    int error = 0;
    QByteArray answer, header, unsent;
    File file;
    qint64 position = 1, sent = 0;
    CurlList before, after, otherwise;
    QByteArray passing; // what an upload is called until it is whole
    std::unique_ptr<curl_mime, decltype(&curl_mime_free)> form{nullptr, curl_mime_free};
    std::function<int()> conclude; // what a success means for this request; answers an error number

    struct News {
        State reached = Idle;
        qint64 done = 0, all = 0;
        QByteArray header, body;
        std::optional<CURLcode> result;
    };
    std::thread curl;
    std::atomic<bool> stopped = false;
    std::mutex guard; // for all that follows
    News news;
    bool announced = false;
    std::set<curl_socket_t> sockets;

    Request(Transfer *transfer, const QString &spelled, const QString &name, const QString &secret)
        : owner(transfer), address(spelled), user(Sjis::encode(name)), password(Sjis::encode(secret)),
          http(spelled.startsWith("http", Qt::CaseInsensitive))
    {
        needApplication();
        patience.setSingleShot(true);
        QObject::connect(&patience, &QTimer::timeout, [this] {
            end(Err::NoAnswer);
            announce();
        });
    }
    ~Request()
    {
        hangUp();
        curl_easy_cleanup(easy);
        curl_multi_cleanup(multi);
    }

    // Curl says good-bye to a server and waits for its answer, unless the line is dead.
    void hangUp()
    {
        stopped = true;
        curl_multi_wakeup(multi);
        {
            const std::lock_guard lock(guard);
            for (const curl_socket_t open : sockets)
                ::shutdown(open, SHUT_RDWR);
        }
        if (curl.joinable())
            curl.join();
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

    // The server gets the file under a passing name, so that a line that drops leaves the one before it whole.
    void uploadBeside(const QString &name, const QString &nameOfEarlier)
    {
        const QString path = slashed(name);
        const QString place = path.left(path.lastIndexOf(u'/') + 1);
        const QByteArray wanted = encoded(path.mid(place.size()));
        passing = freePassingName();
        set(CURLOPT_URL, url(place + QString::fromLatin1(passing)).constData());
        set(CURLOPT_FTP_CREATE_MISSING_DIRS, long(CURLFTP_CREATE_DIR_RETRY));
        QByteArrayList renaming{"RNFR " + passing, "RNTO " + wanted};
        if (const QByteArray earlier = encoded(slashed(nameOfEarlier).section(u'/', -1)); !earlier.isEmpty())
            renaming = QByteArrayList{"*DELE " + earlier, "*RNFR " + wanted, "*RNTO " + earlier} + renaming;
        after = curlList(renaming);
        // Some servers never rename over a file that is there.
        otherwise = curlList({"DELE " + wanted, "RNFR " + passing, "RNTO " + wanted});
    }

    void prepare(const QByteArray &target)
    {
        if (busy)
            fail(Err::StillBusy);
        file = File();
        unsent.clear();
        passing.clear();
        for (CurlList *list : {&before, &after, &otherwise})
            list->reset();
        conclude = [this] { return tried([&] { file.close(); }); };
        curl_easy_reset(easy);
        form.reset();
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
                return static_cast<Request *>(self)->moved(down + up, downAll + upAll) ? 0 : 1;
            });
        set(CURLOPT_OPENSOCKETDATA, this);
        set(
            CURLOPT_OPENSOCKETFUNCTION,
            +[](void *self, curlsocktype, curl_sockaddr *to) { return static_cast<Request *>(self)->openSocket(*to); });
        set(CURLOPT_CLOSESOCKETDATA, this);
        set(
            CURLOPT_CLOSESOCKETFUNCTION,
            +[](void *self, curl_socket_t open) { return static_cast<Request *>(self)->closeSocket(open); });
        set(CURLOPT_PREREQDATA, this);
        set(
            CURLOPT_PREREQFUNCTION, +[](void *self, char *, char *, int, int) {
                static_cast<Request *>(self)->note(
                    [](News &heard) { heard.reached = std::max(heard.reached, Asking); });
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
                static_cast<Request *>(self)->note([&](News &heard) {
                    heard.reached = Answering;
                    heard.body.append(bytes, qsizetype(size * count));
                });
                return size * count;
            });
    }

    void start()
    {
        set(CURLOPT_PREQUOTE, before.get());
        set(CURLOPT_POSTQUOTE, after.get());
        busy = true;
        ended = false;
        error = 0;
        done = all = told = noted = 0;
        position = 1;
        sent = 0;
        state = Idle;
        states.clear();
        answer.clear();
        header.clear();
        news = {};
        reach(Resolving);
        patience.start(owner->patience * 1000);
        announce();
        run();
    }

    void run()
    {
        if (curl.joinable())
            curl.join(); // It has told its result already.
        stopped = false;
        curl = std::thread([this] {
            curl_multi_add_handle(multi, easy);
            for (int running = 1; running && !stopped;) {
                curl_multi_perform(multi, &running);
                // Curl may miss that a server's data line is open, and sleeps on. This must not cost a second a file.
                constexpr int longest = 10; // milliseconds
                if (running)
                    curl_multi_poll(multi, nullptr, 0, longest, nullptr);
            }
            int left = 0;
            const CURLMsg *message = curl_multi_info_read(multi, &left);
            const CURLcode result = message ? message->data.result : CURLE_ABORTED_BY_CALLBACK;
            curl_multi_remove_handle(multi, easy);
            note([&](News &heard) { heard.result = result; });
        });
    }

    // Called by curl, in its thread.

    template<class F> void note(F change)
    {
        const std::lock_guard lock(guard);
        change(news);
        if (!stopped)
            announceLocked();
    }
    bool moved(qint64 now, qint64 total)
    {
        if (const std::lock_guard lock(guard); now == news.done && total == news.all)
            return !stopped;
        note([&](News &heard) { std::tie(heard.done, heard.all) = std::tie(now, total); });
        return !stopped;
    }
    void heard(QByteArrayView line)
    {
        note([&](News &heard) {
            if (line.startsWith("HTTP/"))
                heard.header.clear(); // It belonged to a page which only led to this one.
            heard.header.append(line);
            if (http)
                heard.reached = Answering;
        });
    }
    curl_socket_t openSocket(const curl_sockaddr &to)
    {
        note([](News &heard) { heard.reached = std::max(heard.reached, Connecting); });
        const std::lock_guard lock(guard);
        if (stopped)
            return CURL_SOCKET_BAD;
        const curl_socket_t open = ::socket(to.family, to.socktype | SOCK_CLOEXEC, to.protocol);
        if (open != CURL_SOCKET_BAD)
            sockets.insert(open);
        return open;
    }
    int closeSocket(curl_socket_t open)
    {
        const std::lock_guard lock(guard);
        sockets.erase(open);
        return ::close(open);
    }
    size_t give(char *to, size_t room)
    {
        const QByteArray piece = unsent.mid(sent, qsizetype(room));
        sent += piece.size();
        std::ranges::copy(piece, to);
        return size_t(piece.size());
    }

    // All others belong to the thread of the windows.

    void end(int number)
    {
        if (curl.joinable())
            hangUp();
        patience.stop();
        file = File(); // unfinished, it leaves its target as it was
        unsent.clear();
        error = number;
        ended = true;
        if (number == 0)
            reach(Answered);
        states.push_back(number == 0 ? Complete : number == Err::Cancelled ? Disconnected : Failed);
    }

    void announce()
    {
        const std::lock_guard lock(guard);
        announceLocked();
    }
    void announceLocked()
    {
        if (!std::exchange(announced, true))
            QMetaObject::invokeMethod(
                qApp,
                [weak = weak_from_this()] {
                    if (const auto held = weak.lock())
                        held->tell();
                },
                Qt::QueuedConnection);
    }
    void reach(State next)
    {
        while (state < next)
            states.push_back(state = State(state + 1));
    }

    // A server that sends a byte now and then is no better than a silent one.
    void beImpressed(const News &heard)
    {
        constexpr qint64 enough = 1000;
        if (heard.reached == state && heard.header.size() == header.size() && heard.done < noted + enough)
            return;
        noted = heard.done;
        patience.start(owner->patience * 1000);
    }

    void listen()
    {
        News heard;
        {
            const std::lock_guard lock(guard);
            announced = false;
            heard = news;
            news.body.clear();
        }
        if (ended || !busy || !owner)
            return;
        beImpressed(heard);
        reach(heard.reached);
        header = heard.header;
        done = heard.done;
        all = heard.all;
        if (const int refused = take(heard.body))
            return end(refused);
        if (heard.result)
            finish(*heard.result);
    }

    int take(const QByteArray &bytes)
    {
        constexpr qsizetype most = 20'000'000;
        if (file) {
            const int wrong = tried([&] { file.put(position, bytes); });
            position += bytes.size();
            return wrong;
        }
        answer += bytes;
        return answer.size() > most ? int(Err::NoMemory) : 0;
    }

    void finish(CURLcode result)
    {
        if (result == CURLE_QUOTE_ERROR && otherwise) {
            set(CURLOPT_UPLOAD, 0L);
            set(CURLOPT_NOBODY, 1L);
            set(CURLOPT_POSTQUOTE, nullptr);
            set(CURLOPT_PREQUOTE, (before = std::move(otherwise)).get());
            {
                const std::lock_guard lock(guard);
                news.result.reset();
            }
            return run();
        }
        curl.join();
        if (result == CURLE_OK)
            passingNames.erase(passing);
        long status = 0;
        curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
        end(result ? errorOf(result) : http && status >= 400 ? Err::Refused : conclude());
    }

    // A server that still answers need not keep the half file.
    void clearAway()
    {
        if (passing.isEmpty() || state < Asking)
            return;
        constexpr long patience = 1000; // milliseconds
        before = curlList({"DELE " + passing});
        set(CURLOPT_UPLOAD, 0L);
        set(CURLOPT_NOBODY, 1L);
        set(CURLOPT_POSTQUOTE, nullptr);
        set(CURLOPT_PREQUOTE, before.get());
        set(CURLOPT_TIMEOUT_MS, patience);
        stopped = false;
        if (curl_easy_perform(easy) == CURLE_OK)
            passingNames.erase(passing);
    }

    // Runs from the event loop: a handler may cancel, begin anew, or drop the transfer.
    void tell()
    {
        const auto held = shared_from_this();
        listen();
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

void Transfer::put(const QString &file, const QString &name, const QString &nameOfEarlier, At at)
{
    step(
        [&] {
            request->prepare(request->url(name));
            request->unsent = File::content(file);
            request->conclude = [] { return 0; };
            if (!request->http)
                request->uploadBeside(name, nameOfEarlier);
            request->set(CURLOPT_UPLOAD, 1L);
            request->set(CURLOPT_INFILESIZE_LARGE, curl_off_t(request->unsent.size()));
            request->set(CURLOPT_READDATA, request.get());
            request->set(
                CURLOPT_READFUNCTION, +[](char *bytes, size_t size, size_t count, void *self) {
                    return static_cast<Request *>(self)->give(bytes, size * count);
                });
            request->start();
        },
        at);
}

void Transfer::post(const QString &file, const QString &page, const QString &name, At at)
{
    step(
        [&] {
            request->prepare(request->url(page));
            const QByteArray content = File::content(file);
            request->form.reset(curl_mime_init(request->easy));
            curl_mimepart *part = curl_mime_addpart(request->form.get());
            curl_mime_name(part, "file");
            curl_mime_filename(part, encoded(name).constData());
            curl_mime_type(part, "text/plain");
            curl_mime_data(part, content.constData(), size_t(content.size()));
            request->set(CURLOPT_MIMEPOST, request->form.get());
            request->set(CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_0)); // Old pages know no other.
            request->conclude = [] { return 0; };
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
            request->before = curlList({"MKD " + encoded(name)});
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
    request->clearAway();
    request->tell();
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
