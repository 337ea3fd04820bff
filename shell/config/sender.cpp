#include "sender.h"

#include "loaded_tables.h"
#include "shell/core/company.h"

#include "platform/dialogs/dialogs.h"
#include "platform/system/system.h"

QStringList basQuillon::sender()
{
    const auto &[book, day, name] = company.lentName;
    const bool isLent = company.CompanyData.value(0).isEmpty() && book == books.CurBook && day == now().date();
    return isLent ? name : company.CompanyData;
}

void basQuillon::settleSender(const QString &title)
{
    const QStringList first = books.CurBook > 0 && sender().value(0).isEmpty() ? companyOf(0) : QStringList();
    if (!first.value(0).isEmpty() &&
        askYesNo("この会社には、名前と住所が入っていません。\r「" + first[0] + "」の名前と住所を印刷しますか",
                 Msg::Question + Msg::SecondDefault, title))
        company.lentName = {books.CurBook, now().date(), first};
}
