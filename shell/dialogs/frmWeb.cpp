#include "frmWeb.h"

#include "shell/windows/screen_font.h"
#include "shell/windows/window_place.h"

frmWeb::frmWeb() : Form("frmWeb", "WEB", 12000, 8000)
{
    on.resize = [this] {
        const QSizeF inner = innerSize();
        brwWeb.place({0, 0, inner.width(), inner.height()});
    };
    brwWeb.on.titleChange = [this] { setCaption(brwWeb.locationName()); };
}

void frmWeb::setURL(const QString &address)
{
    URL = address;
    if (isLoaded())
        brwWeb.navigate(URL);
}

void frmWeb::onLoad()
{
    basQuillon::ApplyUserFont(*this);
    basQuillon::FormLoad(*this, "[WEB]");
    if (!URL.isEmpty())
        brwWeb.navigate(URL);
}

void frmWeb::onUnload(bool &)
{
    basQuillon::FormSave(*this, "[WEB]");
}
