#include "list_criteria.h"

#include "site_links.h"

#include "document/data/cover.h"
#include "shell/text/company_names.h"
#include "shell/text/text_parts.h"

#include <algorithm>

using namespace basQuillon;

static QString anyWriting(const QString &text)
{
    constexpr bool alsoHiragana = true;
    return plainName(text, alsoHiragana);
}

static bool hasOpenBracket(const QString &pattern)
{
    return pattern.lastIndexOf(u'[') > pattern.lastIndexOf(u']');
}

SoughtWord::SoughtWord(const QString &typed, Mode how)
    : word(anyWriting(typed)), customerName(how == Contained ? anyWriting(withoutHonorific(typed)) : typed), mode(how),
      isReadable(mode != Pattern || !hasOpenBracket(word))
{}

bool SoughtWord::isIn(const QString &text) const
{
    if (mode != Pattern)
        return anyWriting(text).contains(word);
    bool matches = false;
    if (isReadable)
        tried([&] { matches = like(anyWriting(text), word); });
    return matches;
}

bool SoughtWord::isInCustomer(const QString &customer) const
{
    switch (mode) {
    case Contained: return anyWriting(customer).contains(customerName);
    case WholeCustomer: return isSameCustomer(customer, customerName);
    case Pattern: break;
    }
    return isIn(customer);
}

CoverFilter::CoverFilter(const ListCriteria &wanted) : criteria(wanted)
{
    const SoughtWord::Mode part = criteria.patterns ? SoughtWord::Pattern : SoughtWord::Contained;
    const auto need = [&](const QString &typed, int field, int numberField = 0) {
        const bool isWhole = field == Cover::Customer && criteria.isWholeCustomer;
        if (!typed.isEmpty())
            conditions.append({{typed, isWhole ? SoughtWord::WholeCustomer : part}, field, numberField});
    };
    need(criteria.name, Cover::Name, Cover::SiteNumber);
    need(criteria.customer, Cover::Customer, Cover::CustomerNumber);
    need(criteria.content, Cover::Work);
    need(criteria.branch, Cover::Department);
    need(criteria.person, Cover::PersonInCharge);
}

bool CoverFilter::isInPeriod(QDate issued) const
{
    return (!criteria.from.isValid() || (issued.isValid() && issued >= criteria.from)) &&
           (!criteria.to.isValid() || (issued.isValid() && issued <= criteria.to));
}

bool CoverFilter::mayMean(const PickEntry &entry) const
{
    ListedCover cover{.fields = QStringList(Cover::fields + 1)};
    cover.fields[Cover::Name] = entry.name;
    cover.fields[Cover::Customer] = entry.customer;
    cover.fields[Cover::PersonInCharge] = entry.person;
    const auto isUnknown = [](const Condition &condition) {
        return condition.field != Cover::Name && condition.field != Cover::Customer &&
               condition.field != Cover::PersonInCharge;
    };
    return !entry.name.isEmpty() && isInPeriod(entry.date) && (!criteria.contracted || entry.site) &&
           std::ranges::all_of(
               conditions, [&](const Condition &condition) { return isUnknown(condition) || condition.holds(cover); });
}

bool CoverFilter::ListPick(const ListedCover &cover) const
{
    if (!isInPeriod(cover.issueDate))
        return false;
    if (!std::ranges::all_of(conditions, [&](const Condition &condition) { return condition.holds(cover); }))
        return false;
    const QString site = cover.fields.value(Cover::SiteNumber);
    if (criteria.contracted && site.isEmpty())
        return false;
    return !criteria.uncollected || !SiteLinks::isCollected(TextNum(site));
}

bool CoverFilter::Condition::holds(const ListedCover &cover) const
{
    if (numberField && isNumeric(word.text()))
        return toMoney(word.text()) == Money(TextNum(cover.fields.value(numberField)));
    const QString text = cover.fields.value(field);
    if (!word.isPattern() && word.text() == "\"\"")
        return text.isEmpty();
    return field == Cover::Customer ? word.isInCustomer(text) : word.isIn(text);
}
