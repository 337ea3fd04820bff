// Servers to speak to: one over HTTP that answers as a test wants, and a real one over FTP.
#pragma once

#include "home.h"
#include "unpacked_server.h"

#include <arpa/inet.h>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <functional>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace fs = std::filesystem;

// Nobody listens there until the test does; the open socket keeps it from all other programs.
inline int freePort()
{
    const int s = ::socket(AF_INET, SOCK_STREAM, 0), yes = 1;
    ::setsockopt(s, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    sockaddr_in a{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    socklen_t length = sizeof a;
    ::bind(s, reinterpret_cast<sockaddr *>(&a), length);
    ::getsockname(s, reinterpret_cast<sockaddr *>(&a), &length);
    return ntohs(a.sin_port);
}

// Answers one connection after the other; the work gets the request's first line and the socket.
class Server {
public:
    const int port = freePort();
    explicit Server(std::function<void(const std::string &, int)> work, std::string *whole = nullptr) // the request
    {
        listener = ::socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in a{.sin_family = AF_INET,
                      .sin_port = htons(uint16_t(port)),
                      .sin_addr = {htonl(INADDR_LOOPBACK)},
                      .sin_zero = {}};
        const int yes = 1;
        ::setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
        ::bind(listener, reinterpret_cast<sockaddr *>(&a), sizeof a);
        ::listen(listener, 8);
        thread = std::thread([this, work, whole] {
            for (int client; (client = ::accept(listener, nullptr, nullptr)) >= 0; ::close(client)) {
                const std::string all = request(client);
                if (whole)
                    *whole = all;
                work(all.substr(0, all.find("\r\n")), client);
            }
        });
    }
    ~Server()
    {
        ::shutdown(listener, SHUT_RDWR);
        thread.join();
        ::close(listener);
    }
    QString address() const { return QString("http://127.0.0.1:%1").arg(port); }

private:
    // With all that its head announces, which may come in several pieces.
    static std::string request(int client)
    {
        const std::string announced = "\r\nContent-Length: ";
        std::string all;
        char bytes[4096];
        for (ssize_t n; (n = ::read(client, bytes, sizeof bytes)) > 0;) {
            all.append(bytes, size_t(n));
            const size_t body = all.find("\r\n\r\n"), length = all.find(announced);
            if (body == std::string::npos || length > body ||
                all.size() >= body + 4 + std::stoul(all.substr(length + announced.size())))
                break;
        }
        return all;
    }

    int listener;
    std::thread thread;
};

inline void say(int client, const std::string &text)
{
    (void)!::write(client, text.data(), text.size());
}
inline void untilClosed(int client)
{
    for (char c; ::read(client, &c, 1) > 0;) {}
}
inline std::string page(const std::string &body, const std::string &status = "200 OK")
{
    return "HTTP/1.0 " + status + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\nX-Mark: 1\r\n\r\n" + body;
}

struct Ftp : testing::Test {
    Home home;
    const fs::path folder = home.path().toStdString() + "/ftp", root = folder / "root";
    const int port = freePort();
    pid_t server = 0;

    void SetUp() override
    {
        fs::create_directories(root / "in");
        const std::string me = std::getenv("USER") ? std::getenv("USER") : "root";
        std::ofstream(folder / "conf")
            << "listen=YES\nlisten_address=127.0.0.1\nlisten_port=" << port << "\nbackground=NO\n"
            << "run_as_launching_user=YES\nftp_username=" << me
            << "\nanonymous_enable=YES\nno_anon_password=YES\nanon_root=" << root.string()
            << "\nwrite_enable=YES\nanon_upload_enable=YES\nanon_mkdir_write_enable=YES\nanon_other_write_enable=YES\nanon_umask=022\n"
            << "anon_world_readable_only=NO\nallow_writeable_chroot=YES\nconnect_from_port_20=NO\nseccomp_sandbox=NO\nisolate=NO\n"
            << "isolate_network=NO\nxferlog_enable=NO\nsecure_chroot_dir=" << root.string() << "\n";
        const QByteArray program = unpackedServer("vsftpd/usr/sbin/vsftpd");
        server = ::fork();
        if (server == 0) {
            ::execl(program, "vsftpd", (folder / "conf").c_str(), nullptr);
            ::_exit(1);
        }
        for (int i = 0; i < 3000 && !listening(); ++i)
            ::usleep(10'000);
    }
    void TearDown() override
    {
        ::kill(server, SIGTERM);
        ::waitpid(server, nullptr, 0);
        fs::remove_all(folder); // names that Qt cannot spell
    }
    bool listening() const
    {
        const int s = ::socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in a{.sin_family = AF_INET,
                      .sin_port = htons(uint16_t(port)),
                      .sin_addr = {htonl(INADDR_LOOPBACK)},
                      .sin_zero = {}};
        const bool answers = ::connect(s, reinterpret_cast<sockaddr *>(&a), sizeof a) == 0;
        ::close(s);
        return answers;
    }
    QString address() const { return QString("ftp://127.0.0.1:%1").arg(port); }
};

inline std::string content(const fs::path &file)
{
    std::ifstream in(file);
    return {std::istreambuf_iterator<char>(in), {}};
}
