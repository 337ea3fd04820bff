// Plays an input method of the desktop that behaves as a widespread one does: what the user has taken back it only
// hides, and when it is told to begin anew, it writes what stood there.
#include "driver.h"

#include "platform/controls/text_box.h"
#include "platform/forms/waits.h"

#include <gmock/gmock.h>
#include <QDBusArgument>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusObjectPath>
#include <QDBusVariant>
#include <QDBusVirtualObject>
#include <QProcess>
#include <QThread>

#include <atomic>

namespace {

const QString path = "/org/freedesktop/IBus";

template<class... T> QDBusVariant serialized(const char *kind, const T &...parts)
{
    QDBusArgument object;
    object.beginStructure();
    object << QString(kind);
    object.beginMap(QMetaType::fromType<QString>(), QMetaType::fromType<QDBusVariant>());
    object.endMap();
    (object << ... << parts);
    object.endStructure();
    return QDBusVariant(QVariant::fromValue(object));
}

class Method : public QDBusVirtualObject {
public:
    explicit Method(const QDBusConnection &b) : bus(b) {}

    void compose(const QString &reading)
    {
        inItsThread([&] {
            shown = reading;
            signal("UpdatePreeditText", {text(reading), 0U, true});
        });
    }
    void hide()
    {
        inItsThread([&] {
            shown.clear();
            signal("HidePreeditText", {});
        });
    }

    std::atomic<bool> isUsed = false;

private:
    void inItsThread(const std::function<void()> &act)
    {
        QMetaObject::invokeMethod(this, act, Qt::BlockingQueuedConnection);
    }
    static QVariant text(const QString &characters)
    {
        const QDBusVariant none = serialized("IBusAttrList", QVariantList());
        return QVariant::fromValue(serialized("IBusText", characters, none));
    }
    void signal(const char *name, const QVariantList &arguments) const
    {
        QDBusMessage message = QDBusMessage::createSignal(path, "org.freedesktop.IBus.InputContext", name);
        message.setArguments(arguments);
        bus.send(message);
    }
    QString introspect(const QString &) const override { return {}; }
    bool handleMessage(const QDBusMessage &message, const QDBusConnection &connection) override
    {
        if (message.member() == "CreateInputContext") {
            isUsed = true;
            return connection.send(message.createReply(QVariant::fromValue(QDBusObjectPath(path))));
        }
        if (message.member() == "Reset" && !shown.isEmpty())
            signal("CommitText", {text(std::exchange(shown, {}))});
        return connection.send(message.createReply());
    }

    const QDBusConnection bus;
    QString shown;
};

class frmFirm : public Form {
public:
    frmFirm() : Form("frmFirm", "", 4000, 2000) {}
    void onUnload(bool &) override { atEnd = name.text() + other.text(); }
    QString atEnd;
    TextBox name{this, "name", {100, 100, 2000, 300}, "旧", {.ime = Ime::Hiragana}};
    TextBox other{this, "other", {100, 500, 2000, 300}, "", {.ime = Ime::Hiragana}};
};

}

TEST(InputMethod, WhatIsTakenBackIsGoneAndNothingIsLostOrDoubled)
{
    QProcess daemon;
    daemon.start("dbus-daemon", {"--session", "--nofork", "--print-address"});
    if (!daemon.waitForReadyRead())
        GTEST_SKIP() << "there is no dbus-daemon";
    qputenv("DBUS_SESSION_BUS_ADDRESS", daemon.readLine().trimmed());
    qputenv("IBUS_USE_PORTAL", "1");
    qputenv("QT_IM_MODULE", "ibus");
    auto bus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "method");
    Method method(bus);
    QThread thread; // it answers while the program waits
    thread.start();
    ASSERT_TRUE(bus.registerVirtualObject(path, &method, QDBusConnection::SubPath));
    method.moveToThread(&thread);
    ASSERT_TRUE(bus.registerService("org.freedesktop.portal.IBus"));

    const auto form = std::make_shared<frmFirm>();
    form->show();
    form->other.setFocus();
    form->name.setFocus();
    doEvents();
    if (!method.isUsed)
        GTEST_SKIP() << "this Qt has no such input method";
    const auto settle = [] { waitUntil([] { return false; }, 0.3); };

    method.compose("まど");
    settle();
    method.hide();
    settle();
    form->other.setFocus();
    settle();
    EXPECT_EQ(form->name.text() + form->other.text(), "旧");

    method.compose("まど");
    settle();
    click(form->other);
    settle();
    EXPECT_EQ(form->other.text(), "まど");

    method.compose("いえ");
    settle();
    form->unload();
    EXPECT_EQ(form->atEnd, "旧まどいえ");
    thread.quit();
    thread.wait();
    bus.unregisterObject(path);
    QDBusConnection::disconnectFromBus("method");
    daemon.kill();
    daemon.waitForFinished();
}
