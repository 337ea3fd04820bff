#include "web_upload.h"

#include "shell/core/services.h"
#include "shell/files/error_log.h"
#include "shell/files/file_names.h"

#include "platform/files/file.h"
#include "platform/forms/form.h"
#include "platform/forms/waits.h"
#include "platform/network/transfer.h"
#include "platform/values/sjis.h"

#include <QScopedValueRollback>
#include <QUrl>

namespace basQuillon {

namespace {

// A word that the file does not hold as a line of its own.
QByteArray separatorFor(const QByteArray &content)
{
    QByteArray word = "sep";
    while (content.contains("\r\n--" + word))
        word += "-sep";
    return word;
}

QByteArray request(const QString &url, const QString &remoteName, const QByteArray &content)
{
    const QByteArray word = separatorFor(content);
    const QByteArray body = "--" + word + "\r\nContent-Disposition: form-data; name=\"file\"; filename=\"" +
                            Sjis::encode(remoteName) + "\"\r\nContent-Type: text/plain\r\n\r\n" + content + "\r\n--" +
                            word + "--\r\n";
    return "POST " + Sjis::encode(url) + " HTTP/1.0\r\nContent-Type: multipart/form-data; boundary=\"" + word +
           "\"\r\nContent-Length:" + QByteArray::number(body.size()) + "\r\n\r\n" + body;
}

bool isComplete(const QByteArray &answer)
{
    const qsizetype head = answer.indexOf("\r\n\r\n");
    if (head < 0)
        return false;
    const QByteArray field = "\r\ncontent-length:";
    const qsizetype at = answer.left(head + 2).toLower().indexOf(field);
    if (at < 0)
        return false; // The answer goes on until the server closes.
    const qsizetype from = at + field.size();
    return answer.size() - head - 4 >= answer.mid(from, answer.indexOf('\r', from) - from).trimmed().toLongLong();
}

bool isRefusal(const QByteArray &answer)
{
    const QString text = Sjis::decode(answer);
    const bool refused = answer.startsWith("HTTP/") && !answer.mid(answer.indexOf(' ') + 1).startsWith('2');
    return answer.isEmpty() || refused || text.contains("エラー") || text.contains("ERROR");
}

bool running = false;

}

Result WebUpload(const QString &fileName, const QString &folder)
{
    constexpr double patience = 30;
    const QString base = services.DataServer.endsWith('/') ? services.DataServer : services.DataServer + '/';
    const QUrl server(base);
    if (running || server.host().isEmpty() || fileName.isEmpty() || !File::exists(fileName))
        return Result::Failed;
    const QScopedValueRollback alone(running, true);

    QByteArray answer, question;
    bool ended = false;
    if (tried([&] {
            question = request(base + "dataserver/dataupload.asp", "/dataserver/" + folder + "/" + FilePart(fileName),
                               File::content(fileName));
        }))
        return Result::Failed;
    Socket socket;
    socket.connected = [&] { ended = tried([&] { socket.send(question); }) != 0; };
    socket.data = [&](const QByteArray &piece) { answer += piece; };
    socket.closed = [&] { ended = true; };
    socket.failed = [&](int error) {
        ErrorSave("frmMenu", "WinsockError", error, 0, "");
        ended = true;
    };
    socket.connect(server.host(), server.port(80));
    const bool arrived = waitUntil([&] { return ended || isComplete(answer); }, patience) == Wait::Done;
    socket.close();
    return !arrived || isRefusal(answer) ? Result::Failed : Result::Done;
}

}
