#include "bank_account.h"

#include "cover_titles.h"
#include "platform/values/value.h"
#include "shell/config/cover_contents.h"

#include <algorithm>

// A firm may have given the account another field.
static qsizetype accountIn(int book)
{
    const QStringList titles = basEstimate::GetEstFaceTitle(DocumentKind::Bill, book);
    const auto found = std::ranges::find_if(titles, [](const QString &title) { return like(title, u"振*込*先"); });
    return found == titles.end() ? -1 : found - titles.begin();
}

QString basEstimate::bankAccount(int book)
{
    QStringList contents;
    GetFaceContent(DocumentKind::Bill, book, contents);
    return contents.value(accountIn(book));
}

void basEstimate::saveBankAccount(int book, const QString &account)
{
    if (const qsizetype field = accountIn(book); field >= 0)
        changeFaceContent(DocumentKind::Bill, book, field, [&](QString &text) { text = account; });
}
