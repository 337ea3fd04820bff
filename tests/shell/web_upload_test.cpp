#include "print.h"
#include "servers.h"

#include "platform/files/file.h"
#include "platform/system/system.h"
#include "shell/core/services.h"
#include "shell/network/web_upload.h"

#include <gmock/gmock.h>
#include <QScopedValueRollback>
#include <QTimer>

using basQuillon::WebUpload;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

struct Upload : testing::Test {
    Home home;
    void SetUp() override
    {
        Folder::makeAll("C:\\EST");
        File::replace("C:\\EST\\表.mit", "12345");
    }
    void TearDown() override { services = {}; }
};

}

TEST_F(Upload, SendsTheFileAsAFormAndReadsTheAnswerToItsEnd)
{
    std::string asked;
    const Server server(
        [&](const std::string &, int client) {
            say(client, "HTTP/1.0 200 OK\r\nContent-Length: 7\r\n\r\nsuc");
            ::usleep(100'000);
            say(client, "cess");
        },
        &asked);
    services.DataServer = server.address() + "/";
    EXPECT_EQ(WebUpload("C:\\EST\\表.mit", "office"), Result::Done);
    EXPECT_THAT(asked, StartsWith("POST /dataserver/dataupload.asp HTTP/1.0\r\n"));
    EXPECT_THAT(asked, HasSubstr("Content-Disposition: form-data; name=\"file\"; "
                                 "filename=\"/dataserver/office/\x95\x5c.mit\"\r\n"
                                 "Content-Type: text/plain\r\n\r\n12345\r\n--"));
}

TEST_F(Upload, TellsEveryKindOfFailure)
{
    // clang-format off
    struct { const char *first, *later; bool fails; } const cases[] = {
        {"HTTP/1.0 200 OK\r\n\r\n", "success", false},          // ends when the server closes
        {"HTTP/1.1 404 Not Found\r\nContent-Length: 2\r\n\r\nno", "", true},
        {"HTTP/1.1 500 Internal\r\n\r\n", "", true},
        {"HTTP/1.0 200 OK\r\nContent-Length: 8\r\n\r\n12", " ERROR", true},
        {"HTTP/1.0 200 OK\r\n\r\n", "\x83\x47\x83\x89\x81\x5b", true},
        {"", "", true},
    };
    // clang-format on
    for (const auto &c : cases) {
        const Server server([&](const std::string &, int client) {
            say(client, c.first);
            ::usleep(50'000);
            say(client, c.later);
        });
        services.DataServer = server.address();
        EXPECT_EQ(WebUpload("C:\\EST\\表.mit", "x") == Result::Failed, c.fails) << c.first << c.later;
    }
    services.DataServer = QString("http://127.0.0.1:%1/").arg(freePort());
    EXPECT_EQ(WebUpload("C:\\EST\\表.mit", "x"), Result::Failed);
    EXPECT_EQ(WebUpload("C:\\EST\\missing.mit", "x"), Result::Failed);
}

TEST_F(Upload, RefusesASecondOneMeanwhile)
{
    const Server server([](const std::string &, int client) {
        ::usleep(100'000);
        say(client, "HTTP/1.0 200 OK\r\n\r\nsuccess");
    });
    services.DataServer = server.address();
    Result second = Result::Done;
    QTimer::singleShot(0, [&] { second = WebUpload("C:\\EST\\表.mit", "second"); });
    EXPECT_EQ(WebUpload("C:\\EST\\表.mit", "first"), Result::Done);
    EXPECT_EQ(second, Result::Failed);
}
