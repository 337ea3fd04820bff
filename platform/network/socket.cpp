#include "transfer.h"
#include "platform/core/application.h"
#include "platform/core/later.h"

#include <QTcpSocket>

struct Socket::Connection : std::enable_shared_from_this<Socket::Connection> {
    Socket *owner;
    QTcpSocket socket;
    bool up = false, announced = false;
    bool cameUp = false, wentDown = false, broke = false; // These have not been told yet.

    explicit Connection(Socket *s) : owner(s)
    {
        needApplication();
        QObject::connect(&socket, &QTcpSocket::connected, [this] {
            up = cameUp = true;
            announce();
        });
        QObject::connect(&socket, &QTcpSocket::disconnected, [this] {
            up = false;
            wentDown = true;
            announce();
        });
        QObject::connect(&socket, &QTcpSocket::readyRead, [this] { announce(); });
        QObject::connect(&socket, &QTcpSocket::errorOccurred, [this](QAbstractSocket::SocketError error) {
            broke = error != QAbstractSocket::RemoteHostClosedError;
            announce();
        });
    }

    ~Connection() { socket.disconnect(); } // Its own end is no news.

    void announce()
    {
        if (!std::exchange(announced, true))
            later(shared_from_this(), &Connection::tell);
    }
    template<class... A> void call(std::function<void(A...)> Socket::*handler, A... arguments)
    {
        if (const auto function = owner ? owner->*handler : nullptr)
            function(arguments...);
    }
    void tell()
    {
        announced = false;
        if (std::exchange(cameUp, false))
            call(&Socket::connected);
        if (socket.bytesAvailable())
            call<const QByteArray &>(&Socket::data, socket.readAll());
        const bool down = std::exchange(wentDown, false);
        if (std::exchange(broke, false))
            call(&Socket::failed, int(Err::NoConnection));
        else if (down)
            call(&Socket::closed);
    }
};

Socket::Socket() : connection(std::make_shared<Connection>(this)) {}

Socket::~Socket()
{
    connection->owner = nullptr;
}

void Socket::connect(const QString &host, int port)
{
    close();
    connection->socket.connectToHost(host, quint16(port));
}

void Socket::send(QByteArrayView bytes, At at)
{
    resumable(at, [&] {
        if (!connection->up || connection->socket.write(bytes.data(), bytes.size()) < 0)
            fail(Err::NoConnection);
    });
}

void Socket::close()
{
    const auto old = std::exchange(connection, std::make_shared<Connection>(this));
    old->owner = nullptr;
    old->socket.flush();
}
