// Names of firms and customers as lists and printouts show them.
#pragma once

#include <QString>

namespace basQuillon {

// For narrow columns: "株式会社ＡＢＣ" gives "㈱ABC".
QString ShortCorp(const QString &name);

// A customer is written in many ways. This form is the same for "㈱ 桜台建設", "（株）桜台建設" and "株式会社桜台建設",
// for "TOTO" and "Toto", 霞ヶ丘 and 霞ケ丘, 髙橋 and 高橋, and for every dash that stands for a long vowel.
QString plainName(const QString &written);
// Words are sought in this form. It also makes one of さくら and サクラ, and of 澤田 and 沢田.
QString soughtName(const QString &written);

// The whole names are compared, and an honorific makes no difference: "山田様" is "山田", but not "山田一郎".
QString customerKey(const QString &written);
bool isSameCustomer(const QString &, const QString &);
// These may be one or two, as "桜台建設", "㈱桜台建設" and "㈱桜台建設 北支店": only the office knows.
bool isSimilarCustomer(const QString &, const QString &);

// How every paper and mail addresses a customer. The choice is 自動, なし or what is to follow the name.
QString Honorific(const QString &addressee, const QString &choice = "自動");
QString withoutHonorific(const QString &addressee);

// A cover may also tell how the person in charge can be reached: "森 090-1234-5678" is 森.
QString withoutTelephone(const QString &person);

// The mail address of the customer with that number, or "".
QString CustomText(const QString &number);

// The header of the customer that "12" or "@code" refers to. Any other text is its own header.
QString CustomHeadText(const QString &reference);

}
