// Names of firms and customers as lists and printouts show them.
#pragma once

#include <QString>

namespace basQuillon {

// For narrow columns: "株式会社ＡＢＣ" gives "㈱ABC".
QString ShortCorp(const QString &name);

// A customer is written in many ways. This form is the same for "㈱ 桜台建設", "（株）桜台建設" and "株式会社桜台建設",
// for "TOTO" and "Toto", and a part of a name can be sought in it. `alsoHiragana` makes hiragana and katakana one, too.
QString plainName(const QString &written, bool alsoHiragana = false);

// The whole names are compared, and an honorific makes no difference: "山田様" is "山田", but not "山田一郎".
bool isSameCustomer(const QString &, const QString &);

// How every paper and mail addresses a customer. The choice is 自動, なし or what is to follow the name.
QString Honorific(const QString &addressee, const QString &choice = "自動");
QString withoutHonorific(const QString &addressee);

// The mail address of the customer with that number, or "".
QString CustomText(const QString &number);

// The header of the customer that "12" or "@code" refers to. Any other text is its own header.
QString CustomHeadText(const QString &reference);

}
