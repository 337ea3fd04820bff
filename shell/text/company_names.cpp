#include "company_names.h"

#include "text_conversion.h"
#include "text_parts.h"
#include "shell/core/build.h"
#include "shell/core/folders.h"

namespace basQuillon {

QString ShortCorp(const QString &name)
{
    // clang-format off
    static const QList<std::pair<QString, QString>> shortForms{
        {"株式会社", "㈱"}, {"有限会社", "㈲"}, {"合資会社", "(資)"}, {"代表取締役", "㈹"},
        {"(株)",     "㈱"}, {"(有)",     "㈲"}, {"（株）",   "㈱"},   {"（有）",     "㈲"},
    };
    // clang-format on
    return Z2A(ReplacePairs(name, shortForms).replace("\r\n", ".."));
}

QString CustomText(const QString &number)
{
    constexpr int mailAddress = 64;
    basBrisk::LedgerFields customer;
    if (const int wanted = TextNum(number); wanted > 0)
        tried([&] { customer = basBrisk::CustomGet(folders.CustomPath, wanted); });
    return customer.value(mailAddress).text();
}

QString CustomHeadText(const QString &reference)
{
    basBrisk::LedgerFields customer;
    if (reference.startsWith('@') || isNumeric(reference))
        tried([&] { customer = basBrisk::CustomHeader(reference); });
    const QString header = customer.value(0).text();
    return header.isEmpty() ? reference : header;
}

}
