#include "sender.h"

#include "loaded_tables.h"
#include "shell/core/company.h"

#include "platform/dialogs/dialogs.h"
#include "platform/system/system.h"

static struct {
    int book;
    QDate day;
    QStringList name; // of the first company, with its address
} lent;

QStringList basQuillon::sender()
{
    const bool isLent =
        company.CompanyData.value(0).isEmpty() && lent.book == books.CurBook && lent.day == now().date();
    return isLent ? lent.name : company.CompanyData;
}

void basQuillon::settleSender(const QString &title)
{
    const QStringList first = books.CurBook > 0 && sender().value(0).isEmpty() ? companyOf(0) : QStringList();
    if (!first.value(0).isEmpty() &&
        askYesNo("この会社には、名前と住所が入っていません。\r「" + first[0] + "」の名前と住所を印刷しますか",
                 Msg::Question + Msg::SecondDefault, title))
        lent = {books.CurBook, now().date(), first};
}
