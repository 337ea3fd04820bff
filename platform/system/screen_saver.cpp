#include "screen_saver.h"

#include "system.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingReply>

static bool isOff = false;
static QDBusPendingReply<uint> held; // what the desktop wants back to switch it on again

static QDBusPendingCall tell(const QString &command, const QVariantList &arguments)
{
    constexpr int patience = 1000;
    auto message = QDBusMessage::createMethodCall("org.freedesktop.ScreenSaver", "/org/freedesktop/ScreenSaver",
                                                  "org.freedesktop.ScreenSaver", command);
    message.setArguments(arguments);
    return QDBusConnection::sessionBus().asyncCall(message, patience);
}

bool ScreenSaver::active()
{
    return !isOff;
}

void ScreenSaver::setActive(bool on)
{
    if (on == active())
        return;
    isOff = !on;
    if (isOff) {
        held = tell("Inhibit", {App::name, "保存中"});
        return;
    }
    held.waitForFinished();
    if (held.isValid()) // there may be no desktop that has one
        tell("UnInhibit", {held.value()});
}
