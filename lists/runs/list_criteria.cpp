#include "list_criteria.h"

#include "site_links.h"

#include "document/data/cover.h"
#include "shell/members/members.h"
#include "shell/text/company_names.h"
#include "shell/text/text_conversion.h"
#include "shell/text/text_parts.h"

#include <algorithm>
#include <QRegularExpression>

using namespace basQuillon;

static bool hasOpenBracket(const QString &pattern)
{
    return pattern.lastIndexOf(u'[') > pattern.lastIndexOf(u']');
}

static bool hasWildcard(const QString &pattern)
{
    static const QRegularExpression wildcard("[*?#[]");
    return Z2A(pattern).contains(wildcard);
}

SoughtWord::SoughtWord(const QString &typed, Mode how)
    : word(soughtName(typed)), name(how == Whole ? typed : soughtName(withoutHonorific(typed))), mode(how),
      isReadable(mode != Pattern || !hasOpenBracket(word))
{
    if (name.isEmpty()) // "先生" alone is what is sought.
        name = word;
}

bool SoughtWord::isIn(const QString &text) const
{
    if (mode == Whole)
        return isSameCustomer(text, name);
    if (mode == Contained)
        return soughtName(text).contains(word);
    bool matches = false;
    if (isReadable)
        tried([&] { matches = like(soughtName(text), word); });
    return matches;
}

bool SoughtWord::isInCustomer(const QString &customer) const
{
    if (mode == Contained)
        return soughtName(customer).contains(name);
    return isIn(customer) || (mode == Pattern && isIn(withoutHonorific(customer)));
}

QString ListCriteria::told() const
{
    const auto named = [](const char *label, const QString &text) { return text.isEmpty() ? QString() : label + text; };
    return named(" 名称:", name) + named(" 顧客:", customer) + named(" 部署:", branch) +
           named(" 担当:", members.isEmpty() ? person : members.join("、")) + named(" 内容:", content) +
           (uncollected ? " 未収" : "");
}

CoverFilter::CoverFilter(const ListCriteria &wanted) : criteria(wanted)
{
    const auto need = [&](const QString &typed, int field, int numberField = 0) {
        const bool isName = field == Cover::Customer || field == Cover::PersonInCharge;
        const bool isWhole = (field == Cover::Customer && criteria.isLetter) ||
                             (field == Cover::PersonInCharge && !criteria.patterns) ||
                             (isName && criteria.patterns && !hasWildcard(typed) && typed != "\"\"");
        if (!typed.isEmpty())
            conditions.append({{typed, isWhole             ? SoughtWord::Whole
                                       : criteria.patterns ? SoughtWord::Pattern
                                                           : SoughtWord::Contained},
                               field,
                               numberField});
    };
    need(criteria.name, Cover::Name, Cover::SiteNumber);
    need(criteria.customer, Cover::Customer, Cover::CustomerNumber);
    need(criteria.content, Cover::Work);
    need(criteria.branch, Cover::Department);
    need(criteria.person, Cover::PersonInCharge);
}

bool CoverFilter::findMember(const QStringList &persons, MemberBy how)
{
    const QString sought = soughtName(criteria.person);
    const auto hasWholeName = [&](const QString &name) { return isSameCustomer(name, criteria.person); };
    const auto isOfFamily = [&](const QString &name) {
        static const QRegularExpression blank("[ 　]");
        return name.contains(blank) && soughtName(name.section(blank, 0, 0)) == sought;
    };
    const auto hasPart = [&](const QString &name) { return soughtName(name).contains(sought); };
    const auto take = [&](const auto &isMeant) {
        std::ranges::copy_if(persons, std::back_inserter(criteria.members), isMeant);
        return !criteria.members.isEmpty();
    };
    criteria.members.clear();
    const bool isFound = how == MemberBy::Part ? take(hasPart) : take(hasWholeName) || take(isOfFamily);
    criteria.members.removeDuplicates();
    for (Condition &condition : conditions)
        if (condition.field == Cover::PersonInCharge)
            condition.anyOf = criteria.members;
    return isFound;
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

QString CoverFilter::nearMiss(const ListedCover &cover) const
{
    const auto holds = [&](const Condition &condition) { return condition.holds(cover); };
    if (!isInPeriod(cover.issueDate))
        return !cover.issueDate.isValid() && std::ranges::all_of(conditions, holds) ? "発行日のないもの" : "";
    for (const Condition &condition : conditions) {
        const auto isMet = [&](const Condition &other) { return &other == &condition || other.holds(cover); };
        const bool isOfLetter = criteria.isLetter && condition.field == Cover::Customer;
        const QString name = cover.fields.value(condition.field);
        if (condition.mayMean(name) && (isOfLetter || std::ranges::all_of(conditions, isMet)))
            return withoutHonorific(name);
    }
    return {};
}

// The office's other members are known not to be him.
static bool mayBeMember(const QString &person, const QString &sought)
{
    const QString name = soughtName(person);
    const auto isHe = [&](const ChergeRec &member) { return isSameCustomer(member.Name, person); };
    return !name.isEmpty() && (name.contains(sought) || sought.contains(name)) &&
           std::ranges::none_of(membersInUse(), isHe);
}

bool CoverFilter::Condition::mayMean(const QString &name) const
{
    if (!word.isWhole() || isNumber())
        return false;
    return field == Cover::Customer ? isSimilarCustomer(name, word.text())
                                    : mayBeMember(withoutTelephone(name), word.text());
}

bool CoverFilter::Condition::holds(const ListedCover &cover) const
{
    const QString text = cover.fields.value(field);
    if (isNumber()) // or a shop that is called 109
        return toMoney(word.text()) == Money(TextNum(cover.fields.value(numberField))) ||
               isSameCustomer(text, word.text());
    if (!word.isPattern() && word.text() == "\"\"")
        return text.isEmpty();
    if (field == Cover::PersonInCharge)
        return anyOf.contains(withoutTelephone(text)) || word.isIn(withoutTelephone(text));
    return field == Cover::Customer ? word.isInCustomer(text) : word.isIn(text);
}
