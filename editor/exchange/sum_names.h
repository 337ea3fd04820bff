// How people call the sums in their tables. A name alone decides nothing: see table_account.h.
#pragma once

#include <QString>

bool namesCosts(const QString &name); // 工事価格. Without an amount it is the title of what follows.
bool namesSum(const QString &name);   // of lines, or what was agreed on instead: 改め

bool namesUnitPrice(const QString &); // "1m2当り"

enum class Called {
    Item,
    LikeSum, // "土工計", but also "水準計"
    Sum,     // 計, 小計
    Total,   // 合計
    Page,    // 頁計, 次頁へ繰越, 累計: sums of the paper, not of the work
    Tax,     // The cover has it.
    Aside    // "うち法定福利費", "参考", "B案"
};

Called calledBy(const QString &name);
