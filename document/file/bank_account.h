// The account that new bills of a company name; the first line of it, if there are more.
#pragma once

#include <QString>

namespace basEstimate {

QString bankAccount(int book);
void saveBankAccount(int book, const QString &);

}
