// What the shell asks of the window that shows web pages: as<WebWindow>(form).
#pragma once

#include <QString>

namespace basBrisk {

struct WebWindow {
    virtual ~WebWindow() = default;
    virtual void setURL(const QString &) = 0;
};

}
