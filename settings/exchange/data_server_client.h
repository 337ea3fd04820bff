// The conversation with the data server on the web, where each company has a folder for the documents sent to it.
#pragma once

#include "shell/core/result.h"

#include <QList>
#include <QString>

// One line of the server's reply: "名前|p|password|f|folder|l|last number|".
class ServerCompany {
public:
    explicit ServerCompany(QString replyLine) : line(std::move(replyLine)) {}

    QString name() const { return line.section('|', 0, 0); }
    QString password() const { return ReplyField('p'); }
    QString folder() const { return ReplyField('f'); }
    QString nextNumber() const;

private:
    QString ReplyField(char key) const;

    QString line;
};

namespace DataServerClient {

enum class Trouble { None, NoConnection, NoSuchCompany, WebPage };

struct Search {
    Trouble trouble = Trouble::None;
    QList<ServerCompany> companies = {};
};
Search search(const QString &companyName);

Result upload(const QString &file, const ServerCompany &);

// Tells the server that the file with the company's next number is there, and who has sent it.
Result announce(const ServerCompany &);

}
