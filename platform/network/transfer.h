// One connection over FTP or HTTP, one request at a time; another one meanwhile is Err::StillBusy.
#pragma once

#include "platform/core/errors.h"

#include <functional>
#include <memory>
#include <QByteArray>
#include <QString>

class Transfer {
public:
    // "ftp://server/folder", "http://server", "www.server"; over FTP names count from the login folder
    explicit Transfer(const QString &address, const QString &user = {}, const QString &password = {});
    Transfer(const Transfer &) = delete;
    ~Transfer();

    // The server's file changes only when all has arrived. Folders in the name are made on the way.
    // Over FTP, what had the name before can go on under another one.
    void put(const QString &file, const QString &name, const QString &nameOfEarlier = {}, At = {});
    // Fills the web page's form with the file, which the server is told under this name.
    void post(const QString &file, const QString &page, const QString &name, At = {});
    void get(const QString &name, const QString &file, At = {}); // the file changes only when all has arrived
    void text(const QString &name, At = {});                     // The text arrives in answer().
    void list(const QString &folder, At = {});                   // names, a line each
    void size(const QString &name, At = {});
    void makeFolder(const QString &name, At = {});
    void enter(const QString &folder, At = {});
    void cancel();

    bool
    wait(int seconds = 0); // Pumps events until the request has ended, which is true. With 0 seconds there is no limit.
    int error() const;     // It is 0 if the last request succeeded.
    QByteArray answer() const; // It holds what has arrived so far.
    QByteArray header() const;

    enum State {
        Idle,
        Resolving,
        Resolved,
        Connecting,
        Connected,
        Asking,
        Asked,
        Answering,
        Answered,
        Disconnecting,
        Disconnected,
        Failed,
        Complete
    };
    std::function<void(State)> changed;                    // ends with Complete, Failed, or Disconnected after cancel()
    std::function<void(qint64 done, qint64 all)> progress; // all: 0 when the server does not say
    std::function<void()> finished;                        // once for each request
    int patience = 20;                                     // seconds without progress

private:
    struct Request;
    std::shared_ptr<Request> request;
};
