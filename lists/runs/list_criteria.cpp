#include "list_criteria.h"

#include "site_links.h"

#include "document/data/cover.h"
#include "shell/text/text_conversion.h"
#include "shell/text/text_parts.h"

#include <algorithm>

using namespace basQuillon;

static QString halfWidth(const QString &text)
{
    return Z2A(text, true);
}

static bool hasOpenBracket(const QString &pattern)
{
    return pattern.lastIndexOf(u'[') > pattern.lastIndexOf(u']');
}

SoughtWord::SoughtWord(const QString &typed, Mode how)
    : word(halfWidth(typed)), mode(how), isReadable(mode == Contained || !hasOpenBracket(word))
{}

bool SoughtWord::isIn(const QString &text) const
{
    if (mode == Contained)
        return halfWidth(text).contains(word);
    bool matches = false;
    if (isReadable)
        tried([&] { matches = like(halfWidth(text), word); });
    return matches;
}

CoverFilter::CoverFilter(const ListCriteria &wanted) : criteria(wanted)
{
    const auto need = [this](const QString &typed, int field, int numberField = 0) {
        if (!typed.isEmpty())
            conditions.append(
                {{typed, criteria.patterns ? SoughtWord::Pattern : SoughtWord::Contained}, field, numberField});
    };
    need(criteria.name, Cover::Name, Cover::SiteNumber);
    need(criteria.customer, Cover::Customer, Cover::CustomerNumber);
    need(criteria.content, Cover::Work);
    need(criteria.branch, Cover::Department);
    need(criteria.person, Cover::PersonInCharge);
}

bool CoverFilter::ListPick(const ListedCover &cover) const
{
    const QDate issued = cover.issueDate;
    if (criteria.from.isValid() && (!issued.isValid() || issued < criteria.from))
        return false;
    if (criteria.to.isValid() && (!issued.isValid() || issued > criteria.to))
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
    if (!word.isPattern() && word.text() == "\"\"")
        return cover.fields.value(field).isEmpty();
    return word.isIn(cover.fields.value(field));
}
