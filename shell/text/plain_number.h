// Numbers as people and other programs write them: "▲1,200円", "¥1 200-", "85,000円也（税別）", "（５００）", "−3".
#pragma once

#include "platform/values/money.h"

#include <optional>
#include <QString>

namespace basQuillon {

// All that is typed, pasted or handed over by an input method passes here. The answer is the same number as stored
// texts have it, "-1,200"; a text that is none has no answer.
std::optional<QString> plainNumber(const QString &written);
QString toldAmount(Money); // in a sentence: "-1,200", "0"
QString yen(Money);        // "1,200円"

// Formulas likewise: "＝３．６×２" is "=3.6*2". Any other text stays.
QString plainFormula(const QString &written);
char16_t plainInFormula(char16_t written);

}
