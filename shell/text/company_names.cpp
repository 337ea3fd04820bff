#include "company_names.h"

#include "text_conversion.h"
#include "text_parts.h"
#include "shell/core/build.h"

namespace basQuillon {

static CustomerLedger *ledger()
{
    return as<CustomerLedger>(basBrisk::PickForms[basBrisk::Customers].get());
}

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
    const int customer = TextNum(number);
    QString text;
    if (customer > 0 && ledger())
        tried([&] { text = ledger()->dataText(customer, mailAddress); });
    return text;
}

QString CustomHeadText(const QString &reference)
{
    if (!ledger())
        return reference;
    QStringList customer;
    tried([&] {
        if (reference.startsWith('@'))
            customer = ledger()->customerByCode(reference.mid(1));
        else if (isNumeric(reference))
            customer = ledger()->customerByNumber(toLong(reference));
    });
    return customer.value(0).isEmpty() ? reference : customer.first();
}

}
