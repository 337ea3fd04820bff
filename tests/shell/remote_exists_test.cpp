#include "shell/core/services.h"
#include "shell/network/file_transfer.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <QScopedValueRollback>
#include <thread>
#include <unistd.h>

namespace {

// Knows one user and no files.
class FtpServer {
public:
    FtpServer()
    {
        sockaddr_in place{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        socklen_t length = sizeof place;
        ::bind(listener, reinterpret_cast<sockaddr *>(&place), length);
        ::getsockname(listener, reinterpret_cast<sockaddr *>(&place), &length);
        ::listen(listener, 8);
        port = ntohs(place.sin_port);
        thread = std::thread([this] {
            for (int client; (client = ::accept(listener, nullptr, nullptr)) >= 0; ::close(client))
                serve(client);
        });
    }
    ~FtpServer()
    {
        ::shutdown(listener, SHUT_RDWR);
        thread.join();
        ::close(listener);
    }
    QString address(const char *path) const { return QString("ftp://127.0.0.1:%1%2").arg(port).arg(path); }

private:
    static void serve(int client)
    {
        std::string command = "220 ready\r\n";
        for (char bytes[512]; ::write(client, command.data(), command.size()) > 0;) {
            const ssize_t length = ::read(client, bytes, sizeof bytes);
            if (length <= 0)
                return;
            const std::string said(bytes, size_t(length));
            command = said.starts_with("USER")   ? "331 code?\r\n"
                      : said.starts_with("PASS") ? said.find("right") != said.npos ? "230 welcome\r\n" : "530 no\r\n"
                      : said.starts_with("PWD")  ? "257 \"/\"\r\n"
                      : said.starts_with("TYPE") ? "200 ok\r\n"
                                                 : "550 no such file\r\n";
        }
    }
    int listener = ::socket(AF_INET, SOCK_STREAM, 0), port = 0;
    std::thread thread;
};

}

TEST(RemoteExists, OnlyAnUnreachableServerOrARefusedSignInFails)
{
    const QScopedValueRollback saved(services);
    QString gone;
    {
        FtpServer server;
        gone = server.address("/a/b");
        EXPECT_FALSE(basQuillon::RemoteExists(gone)); // no account, no question
        services.FtpUser = "user", services.FtpPassword = "right";
        EXPECT_FALSE(basQuillon::RemoteExists(gone));
        EXPECT_FALSE(basQuillon::RemoteExists("D:\\BACKUP\\"));
        services.FtpPassword = "wrong";
        EXPECT_TRUE(basQuillon::RemoteExists(gone));
        services.FtpPassword = "right";
    }
    EXPECT_TRUE(basQuillon::RemoteExists(gone));
}
