#include "platform/system/screen_saver.h"

#include <gmock/gmock.h>
#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVirtualObject>
#include <QProcess>
#include <QThread>

namespace {

class Desktop : public QDBusVirtualObject {
public:
    std::vector<std::string> heard;

    QString introspect(const QString &) const override { return {}; }
    bool handleMessage(const QDBusMessage &message, const QDBusConnection &bus) override
    {
        heard.push_back(message.member().toStdString() + " " +
                        message.arguments().constFirst().toString().toStdString());
        return bus.send(message.createReply(42U));
    }
};

}

TEST(ScreenSaver, IsHeldOffAndGivenBack)
{
    QProcess daemon;
    daemon.start("dbus-daemon", {"--session", "--nofork", "--print-address"});
    if (!daemon.waitForReadyRead())
        GTEST_SKIP() << "there is no dbus-daemon";
    qputenv("DBUS_SESSION_BUS_ADDRESS", daemon.readLine().trimmed());
    int count = 0;
    const QCoreApplication application(count, nullptr);

    EXPECT_TRUE(ScreenSaver::active());
    ScreenSaver::setActive(false); // nobody listens
    EXPECT_FALSE(ScreenSaver::active());
    ScreenSaver::setActive(true);

    Desktop desktop;
    QThread thread; // it answers while the program waits
    thread.start();
    desktop.moveToThread(&thread);
    auto bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "desktop");
    ASSERT_TRUE(bus.registerVirtualObject("/org/freedesktop/ScreenSaver", &desktop));
    ASSERT_TRUE(bus.registerService("org.freedesktop.ScreenSaver"));
    for (const bool on : {false, false, true, true})
        ScreenSaver::setActive(on);
    for (int i = 0; i < 3000 && desktop.heard.size() < 2; ++i)
        QThread::msleep(10);
    thread.quit();
    thread.wait();
    EXPECT_THAT(desktop.heard, testing::ElementsAre("Inhibit brisk", "UnInhibit 42"));
    daemon.kill();
    daemon.waitForFinished();
}
