// One web page in a window of its own.
#pragma once

#include "shell/core/web_window.h"
#include "shell/windows/help_topics.h"

#include "platform/forms/form.h"
#include "platform/network/web_page.h"

class frmWeb : public Form, public basBrisk::WebWindow, public ExplainedIn<WindowHelp::Contents> {
public:
    frmWeb();
    QString URL;
    void setURL(const QString &) override;

    WebPage brwWeb{this, "brwWeb", {0, 0, 12000, 8000}};

private:
    void onLoad() override;
    void onUnload(bool &cancel) override;
};
