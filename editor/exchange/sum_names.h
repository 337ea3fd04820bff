// How people call the rows of their tables that are no ordinary lines.
#pragma once

#include <QString>

bool namesCosts(const QString &name); // 工事価格. Without an amount it is the title of what follows.
bool namesSum(const QString &name);   // of lines, or what was agreed on instead: 改め

enum class Called {
    Item,
    Discount, // 出精値引: less, however it is written
    Sum,      // 小計, 土工計: of a section
    Total,    // 合計, 工事価格, 値引後金額: of all before it
    Page,     // 頁計, 次頁へ繰越: of the paper, not of the work
    Tax,      // The cover has it.
    Aside     // うち法定福利費, 参考, 1㎡当り
};

// The names of sums may also be those of things: whatever has a price of its own is a line.
Called calledBy(const QString &name);
