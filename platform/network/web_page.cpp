#include "web_page.h"

#include "transfer.h"
#include "platform/files/file.h"
#include "platform/files/paths.h"
#include "platform/forms/view.h"
#include "platform/system/system.h"
#include "platform/values/sjis.h"

#include <map>
#include <QRegularExpression>
#include <QStringDecoder>
#include <QTextBrowser>
#include <QUrl>

namespace {

bool isOfTheWeb(const QUrl &url)
{
    return url.scheme() == "http" || url.scheme() == "https";
}

bool isWebAddress(const QString &address)
{
    return address.startsWith("http", Qt::CaseInsensitive) || address.startsWith("www.", Qt::CaseInsensitive);
}

QString suffixOf(const QString &name)
{
    return name.section('.', -1).toLower();
}

bool isPicture(const QString &suffix)
{
    return QStringList{"bmp", "gif", "jpg", "jpeg", "png", "svg"}.contains(suffix);
}

bool isText(const QString &suffix)
{
    return QStringList{"txt", "csv", "log"}.contains(suffix);
}

// What the user sees of a file's place is its name in the program.
QString spelled(const QUrl &url)
{
    return url.isLocalFile() ? Paths::stored(url.toLocalFile().toUtf8()) : url.toDisplayString();
}

QString decoded(const QByteArray &page, const QString &named)
{
    static const QRegularExpression charset("charset=[\"']?([\\w-]+)", QRegularExpression::CaseInsensitiveOption);
    QString name = charset.match(named).captured(1);
    if (name.isEmpty())
        name = charset.match(QString::fromLatin1(page.left(1024))).captured(1);
    if (name.contains("jis", Qt::CaseInsensitive) || name == "windows-31j" || (name.isEmpty() && !page.isValidUtf8()))
        return Sjis::decode(page);
    QStringDecoder decoder(name.toLatin1());
    return decoder.isValid() ? QString(decoder(page)) : QString::fromUtf8(page);
}

}

class WebPage::Browser final : public QTextBrowser {
public:
    explicit Browser(WebPage &p) : page(p)
    {
        setOpenLinks(false);
        setFont(toQt(Font{"ＭＳ Ｐゴシック", 11}));
        document()->setDocumentMargin(12);
        connect(this, &QTextBrowser::anchorClicked, [this](const QUrl &link) {
            const QUrl here = document()->baseUrl(), url = here.resolved(link);
            if (isOfTheWeb(url) || !isOfTheWeb(here)) // the web has no business on our disks
                go(url);
        });
    }

    void go(const QUrl &url)
    {
        if (isOfTheWeb(url))
            fetch(url, [this, url](const Transfer &answer) {
                if (answer.error())
                    showFailure(url);
                else
                    arrived(url, answer.answer(), QString::fromLatin1(answer.header()));
            });
        else if (url.isLocalFile() && tried([&] { read(url); }) != 0)
            showFailure(url);
    }

private:
    void read(const QUrl &file) { arrived(file, File::content(Paths::stored(file.toLocalFile().toUtf8())), ""); }

    void showFailure(const QUrl &url)
    {
        setPlainText("ページを表示できません。\n" + spelled(url));
        setTitle(spelled(url));
    }

    void setTitle(const QString &title)
    {
        page.location->name = title;
        page.on.titleChange.raise(page);
    }

    void arrived(const QUrl &url, const QByteArray &content, const QString &header)
    {
        const QString type =
            header.section("ontent-type:", -1, -1, QString::SectionCaseInsensitiveSeps).section('\n', 0, 0).trimmed();
        const QString suffix = suffixOf(url.fileName());
        const bool picture = type.startsWith("image/") || isPicture(suffix);
        const bool plain = type.startsWith("text/plain") || isText(suffix);
        const bool isPage = url.isLocalFile() ? shows(spelled(url)) : type.isEmpty() || type.startsWith("text/");
        if (!picture && !plain && !isPage) {
            tried([&] { openAddress(url.isLocalFile() ? spelled(url) : url.toString()); });
            return;
        }
        document()->clear();
        document()->setBaseUrl(url);
        if (picture) {
            document()->addResource(QTextDocument::ImageResource, url, QImage::fromData(content));
            setHtml("<img src=\"" + url.toString().toHtmlEscaped() + "\">");
        }
        else if (plain)
            setPlainText(decoded(content, type));
        else
            setHtml(decoded(content, type));
        const QString title = document()->metaInformation(QTextDocument::DocumentTitle);
        setTitle(title.isEmpty() ? spelled(url) : title);
    }

    // Pictures come later; the page then makes room for them.
    QVariant loadResource(int type, const QUrl &name) override
    {
        const QUrl url = document()->baseUrl().resolved(name);
        if (!isOfTheWeb(url))
            return isOfTheWeb(document()->baseUrl()) ? QVariant() : QTextBrowser::loadResource(type, url);
        if (type == QTextDocument::ImageResource && !underWay.contains(url))
            fetch(url, [this, name](const Transfer &answer) {
                if (answer.error())
                    return;
                document()->addResource(QTextDocument::ImageResource, name, QImage::fromData(answer.answer()));
                document()->markContentsDirty(0, document()->characterCount());
            });
        return {};
    }

    void fetch(const QUrl &url, std::function<void(const Transfer &)> done)
    {
        auto &transfer = underWay[url] =
            std::make_unique<Transfer>(url.toString(QUrl::RemovePath | QUrl::RemoveQuery | QUrl::RemoveFragment));
        transfer->finished = [this, url, done] {
            if (const auto ended = underWay.find(url); ended != underWay.end())
                done(*ended->second);
        };
        tried([&] { transfer->text(url.toString(QUrl::RemoveScheme | QUrl::RemoveAuthority | QUrl::RemoveFragment)); });
    }

    WebPage &page;
    std::map<QUrl, std::unique_ptr<Transfer>> underWay;
};

class WebPage::PageView final : public View {
public:
    explicit PageView(WebPage &p) : View(p, new Browser(p)), page(p) { leaveToQt(widget); }
    void update() override
    {
        const QString address = page.location->address;
        if (address == shown)
            return;
        shown = address;
        static_cast<Browser &>(*widget).go(isWebAddress(address)
                                               ? QUrl::fromUserInput(address)
                                               : QUrl::fromLocalFile(QString::fromUtf8(Paths::real(address))));
    }

private:
    WebPage &page;
    QString shown;
};

WebPage::WebPage(In in, const char *name, const Place &place, const QString &caption, const Extra &extra)
    : Control(in, name, place, caption, extra.with<Events>()), on(static_cast<Events &>(Control::on)),
      location(this, {})
{}

std::unique_ptr<Control::View> WebPage::makeView()
{
    return std::make_unique<PageView>(*this);
}

bool WebPage::shows(const QString &address)
{
    const QString suffix = suffixOf(address);
    return isWebAddress(address) || isPicture(suffix) || isText(suffix) ||
           QStringList{"htm", "html", "xhtml"}.contains(suffix);
}

QString WebPage::locationName() const
{
    return location->name;
}
void WebPage::navigate(const QString &address)
{
    set(location->address, address);
}
