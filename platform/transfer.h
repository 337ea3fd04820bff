// One connection over FTP or HTTP, one request at a time; another one meanwhile is error 35764.
#pragma once

#include "errors.h"

#include <functional>
#include <memory>
#include <QByteArray>
#include <QString>

class Transfer {
public:
    explicit Transfer(const QString &address, const QString &user = {}, const QString &password = {});
    ~Transfer();

    void put(const QString &file, const QString &name, At = {});
    void get(const QString &name, const QString &file, At = {});
    void text(const QString &name, At = {});                        // into answer()
    void list(const QString &folder, At = {});
    void size(const QString &name, At = {});
    void makeFolder(const QString &name, At = {});
    void enter(const QString &folder, At = {});
    void cancel();

    bool busy() const;
    bool wait(int seconds = 0);             // pumps events; true when the request has ended; 0: no limit
    int error() const;                      // of the last request; 0 = it succeeded
    QByteArray answer() const, header() const;

    std::function<void(qint64 done, qint64 all)> progress;
    std::function<void()> finished;
    int patience = 20;                      // seconds without progress

private:
    struct Request;
    std::unique_ptr<Request> request;
};

// A plain connection for protocols that the program speaks itself.
class Socket {
public:
    Socket();
    ~Socket();

    void connect(const QString &host, int port, At = {});
    void send(QByteArrayView, At = {});
    void close();

    std::function<void()> connected, closed;
    std::function<void(const QByteArray &)> data;
    std::function<void(int error)> failed;

private:
    struct Connection;
    std::unique_ptr<Connection> connection;
};
