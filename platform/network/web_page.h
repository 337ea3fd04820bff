// Shows one page of the web or of a disk: text, tables, pictures and links. It runs nothing that stands in it; what it
// cannot show goes to the system's own viewer.
#pragma once

#include "platform/forms/control.h"

class WebPage : public Control {
public:
    struct Events : Control::Events {
        Event<> titleChange{"TitleChange"};
    } & on;
    WebPage(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "WebBrowser"; }

    static bool shows(const QString &address); // else the system's own viewer is asked for it
    void navigate(const QString &address);     // "http://…", "www.…" or a file; comes while events run
    QString locationName() const;              // the page's title, or its address

private:
    class Browser;
    class PageView;
    std::unique_ptr<View> makeView() override;
    struct Location {
        QString address, name;
    };
    Kept<Location> location;
};
