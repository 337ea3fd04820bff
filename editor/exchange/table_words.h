// What people write into their tables: figures, and names of rows that are no ordinary lines.
#pragma once

#include "platform/values/money.h"

#include <optional>
#include <QString>

// "10%" is a tenth, and a lone dash is nothing, also behind a yen sign. Decimals beyond the fourth are cut, as when
// they are typed.
std::optional<Money> figureIn(const QString &cell);

// "12.5㎡", "１式" and "一式" hold a quantity and its unit.
struct CountedUnit {
    QString quantity, unit;
};
std::optional<CountedUnit> countedUnitIn(const QString &cell);

bool namesCosts(const QString &name);      // 工事価格. Without an amount it is the title of what follows.
bool namesSum(const QString &name);        // of lines, or what was agreed on instead: 改め
bool namesOnlySum(const QString &name);    // 土工計, even if it counts 1 式, but not 温度計
bool isBlankOrSum(const QStringList &row); // without figures
int levelNamedBy(const QString &name);     // 小計, 中計, 大計, 計, 合計 or 総合計; 0: none of them

enum class Called {
    Item,
    Discount, // 出精値引: less, however it is written
    Sum,      // 小計, 土工計: of a section
    Total,    // 合計, 工事価格, 値引後金額: of all before it
    Page,     // 頁計, 次頁へ繰越: of the paper, not of the work
    Tax,      // The cover has it.
    Aside     // うち法定福利費, 参考, 1㎡当り, 10%対象
};

// The names of sums may also be those of things: whatever has a price of its own is a line.
Called calledBy(const QString &name);
