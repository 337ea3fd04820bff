#include "company_names.h"

#include "text_conversion.h"
#include "text_parts.h"
#include "shell/core/build.h"
#include "shell/core/folders.h"

#include <algorithm>
#include <QRegularExpression>

namespace basQuillon {

// 湯殿 and 御殿 are buildings, and inns are named after them.
static const QRegularExpression honorificAtEnd("(様|(?<![湯御])殿|御中|先生)$");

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

QString plainName(const QString &written, bool alsoHiragana)
{
    // clang-format off
    static const std::pair<QString, QString> longForms[] = {
        {"㈱", "株式会社"},   {"(株)", "株式会社"}, {"㈲", "有限会社"},   {"(有)", "有限会社"}, {"(資)", "合資会社"},
        {"(同)", "合同会社"}, {"(財)", "財団法人"}, {"(社)", "社団法人"}, {"㈹", "代表取締役"},
    };
    // clang-format on
    QString name = DelBlank(Z2A(written, alsoHiragana)).toUpper();
    const auto begins = [](QChar character) { return QStringView(u"(㈱㈲㈹").contains(character); };
    if (std::ranges::none_of(name, begins)) // as most texts of a list that is searched
        return name;
    for (const auto &[abbreviation, full] : longForms)
        name.replace(abbreviation, full);
    return name;
}

bool isSameCustomer(const QString &one, const QString &other)
{
    return plainName(withoutHonorific(one)) == plainName(withoutHonorific(other));
}

QString withoutHonorific(const QString &addressee)
{
    QString name = withoutEnd(addressee);
    while (name.contains(honorificAtEnd))
        name = withoutEnd(name.remove(honorificAtEnd));
    return name;
}

QString Honorific(const QString &addressee, const QString &choice)
{
    static const QRegularExpression corporate("会社|法人|[㈱㈲]|[(（][株有財合社][)）]");
    if (choice == "なし")
        return addressee;
    if (choice != "自動")
        return addressee + choice;
    if (addressee.isEmpty() || withoutEnd(addressee).contains(honorificAtEnd))
        return addressee;
    return addressee + (addressee.contains(corporate) ? "御中" : "様");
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
