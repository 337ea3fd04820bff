// How people call the sums in their tables. A name alone decides nothing: see table_ledger.h.
#pragma once

#include <QString>

int levelNamed(const QString &name);      // of the subtotal line called so: "土工計"; 0: none
bool namesCosts(const QString &name);     // 工事価格. Without an amount it is the title of what follows.
bool namesSum(const QString &name);       // one of the two, or a total that was agreed on: 改め
bool namesTotal(const QString &name);     // of a whole table
bool isCalledSum(const QString &name);    // and nothing else: 計, 合計
bool namesTax(const QString &name);       // The cover has it.
bool namesPage(const QString &name);      // 頁計, 次頁へ繰越, 累計: sums of the paper, not of the work
bool namesCarried(const QString &name);   // 前頁より繰越
bool namesUnitPrice(const QString &name); // "1m2当り"
