// Private to the platform: a call from the event loop, dropped when its object is gone by then.
#pragma once

#include <memory>
#include <QCoreApplication>

template<class T> void later(const std::shared_ptr<T> &object, void (T::*call)())
{
    QMetaObject::invokeMethod(
        qApp,
        [weak = std::weak_ptr(object), call] {
            if (const auto held = weak.lock())
                (held.get()->*call)();
        },
        Qt::QueuedConnection);
}
