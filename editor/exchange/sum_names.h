// How people call the sums in their tables. A name alone decides nothing: see table_ledger.h.
#pragma once

#include <QString>

int levelNamed(const QString &name); // of the subtotal line that is called so: 小計, "土工計", "【合計】"; 0: none is
bool namesCosts(const QString &name); // 工事価格 is among them. Without an amount it is the title of what follows.
bool namesSum(const QString &name);   // one of the two, or a total that was agreed on: 改め
bool namesTotal(const QString &name); // of a whole table
bool namesTax(const QString &name);   // The cover has it.
bool namesPage(const QString &name); // 頁計, 次頁へ繰越, 累計: sums of the paper that the table was laid out for
bool namesCarried(const QString &name);   // 前頁より繰越
bool namesUnitPrice(const QString &name); // "1m2当り"
