#include "data_server_client.h"

#include "shell/core/company.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"
#include "shell/network/file_transfer.h"
#include "shell/network/web_upload.h"

#include "platform/values/sjis.h"
#include "platform/values/value.h"

#include <algorithm>

QString ServerCompany::nextNumber() const
{
    return generalText(leadingNumber(ReplyField('l')) + 1);
}

QString ServerCompany::ReplyField(char key) const
{
    const QString marker = QString("|%1|").arg(key);
    const qsizetype place = line.indexOf(marker);
    return place < 0 ? QString() : line.mid(place + marker.size()).section('|', 0, 0);
}

namespace DataServerClient {

using Query = QList<std::pair<QString, QString>>;

static QString request(const QString &page, const Query &query)
{
    QStringList parameters;
    for (const auto &[key, value] : query)
        parameters.append(key + '=' + QString::fromLatin1(Sjis::encode(value).toPercentEncoding()));
    const QString server = services.DataServer + (services.DataServer.endsWith('/') ? "" : "/");
    return basQuillon::GetUrlText(server + "dataserver/" + page + '?' + parameters.join('&'));
}

Search search(const QString &companyName)
{
    QString reply;
    const auto inquire = [&] { reply = request("search.asp", {{"name", companyName.trimmed()}}); };
    if (services.DataServer.isEmpty() || tried(inquire) != 0 || reply == "ERROR")
        return {Trouble::NoConnection};
    if (reply.isEmpty())
        return {Trouble::NoSuchCompany};
    if (reply.contains("</head>") || reply.contains("</body>"))
        return {Trouble::WebPage};

    constexpr qsizetype longest = 1000; // No company's line is longer, and a message would not fit on the screen.
    const QStringList lines = reply.split("\r\n");
    if (std::ranges::any_of(lines, [](const QString &line) { return line.size() > longest; }))
        return {Trouble::WebPage};
    Search found;
    for (const QString &line : lines)
        found.companies.append(ServerCompany(line));
    return found;
}

Result upload(const QString &file, const ServerCompany &receiver)
{
    return basQuillon::WebUpload(file, receiver.folder());
}

Result announce(const ServerCompany &receiver)
{
    Query query{{"name", receiver.folder()}, {"number", receiver.nextNumber()}};
    if (!company.CompanyName.isEmpty())
        query.append({"myName", company.CompanyName});
    if (members.ChergeIndex > 0)
        query.append({"myCherge", members.ChergeTable.value(members.ChergeIndex).Name});
    return request("upload.asp", query) == "success" ? Result::Done : Result::Failed;
}

}
