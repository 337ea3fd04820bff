// Names of firms and customers as lists and printouts show them.
#pragma once

#include <QString>

namespace basQuillon {

// For narrow columns: "株式会社ＡＢＣ" gives "㈱ABC".
QString ShortCorp(const QString &name);

// The mail address of the customer with that number, or "".
QString CustomText(const QString &number);

// The header of the customer that "12" or "@code" refers to. Any other text is its own header.
QString CustomHeadText(const QString &reference);

}
