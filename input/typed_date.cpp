#include "typed_date.h"

#include "field_rules.h"

#include "platform/values/value.h"

namespace {

struct Part {
    int at, size, most;
    int end() const { return at + size; }
};
constexpr Part year{0, 4, 9999}, month{5, 2, 12}, day{8, 2, 31};
constexpr Part inOrder[] = {year, month, day};

const Part &partAt(int place)
{
    return place < year.end() ? year : place < month.end() ? month : day;
}

int behind(int place) // The caret passes over the "/".
{
    return place == year.end() || place == month.end() ? place + 1 : place;
}

// "8" is the year of the era that covers show, and in its year 8 "9" is the next one. "26" is 2026.
QString yearOf(const QString &typed)
{
    const int present = now().date().year(), presentInEra = format(now(), "e").toInt();
    if (const int inEra = typed.size() <= 2 ? typed.toInt() : 0; inEra >= 1 && inEra <= presentInEra + 1)
        return QString::number(present - presentInEra + inEra);
    const auto date = toDate(typed + "/12/31"); // Two digits will do, and so will "R9".
    return date ? QString::number(date->date().year()).rightJustified(year.size, '0') : typed;
}

// However much of it is typed yet.
bool canBecomeDate(const QString &text)
{
    const QString century = text.first(2).trimmed();
    const auto isWithin = [&](const Part &part) { return text.mid(part.at, part.size).toInt() <= part.most; };
    return (QString("19").startsWith(century) || QString("20").startsWith(century)) && isWithin(month) && isWithin(day);
}

}

bool TypedDate::type(EditedText &field, QChar key)
{
    if (field != after)
        begin(field);
    if (key == '/' && (keys.isEmpty() || !keys.back().isDigit()))
        return false;
    if (key.isLetter() && !keys.isEmpty())
        return false;
    keys += key;
    auto typed = keys.contains('/') ? replaced(keys.split('/')) : keys[0].isLetter() ? inEra() : overwritten();
    if (!typed) {
        keys.chop(1);
        return false;
    }
    if (typed->text.first(year.size).trimmed().isEmpty())
        typed->text.replace(year.at, year.size, QString::number(now().date().year()));
    field = after = *typed;
    return true;
}

void TypedDate::begin(const EditedText &field)
{
    keys.clear();
    before = field;
    if (!TimeField::accepts(FieldMode::Date, before.text))
        before = {TimeField::blank(FieldMode::Date), 0, 0};
    TimeField::clearSelected(before, FieldMode::Date);
    before.select(behind(before.caret), 0);
}

// Digits that make no date where the caret is were meant for the whole of its part, for month and day, or for a date.
std::optional<EditedText> TypedDate::overwritten() const
{
    const Part &part = partAt(before.caret);
    const bool staysInPart = before.caret + keys.size() <= part.end();
    for (const int from : {staysInPart ? before.caret : part.at, part.at, month.at, year.at})
        if (const auto typed = typedFrom(from); typed && canBecomeDate(typed->text))
            return from == month.at ? inNearestYear(*typed) : typed;
    return typedFrom(part.at);
}

std::optional<EditedText> TypedDate::inEra() const
{
    const QString typed = keys.size() == 1 ? keys + '1' : keys;
    if (!toDate(typed + "/12/31"))
        return {};
    EditedText field = before;
    field.text.replace(year.at, year.size, yearOf(typed));
    field.select(year.end(), 0);
    return field;
}

std::optional<EditedText> TypedDate::typedFrom(int at) const
{
    EditedText field = before;
    for (const QChar digit : keys) {
        if (at == day.end())
            return {};
        const Part &part = partAt(at);
        if (at == part.at)
            field.text.replace(at, part.size, QString(part.size, ' '));
        field.text[at] = digit;
        at = behind(at + 1);
    }
    field.select(at, 0);
    return field;
}

// What is not typed stays.
std::optional<EditedText> TypedDate::replaced(QStringList parts) const
{
    const bool isMonthAndDay =
        parts.size() == 2 && parts[0].size() <= month.size && !parts[0][0].isLetter() && parts[0].toInt() <= month.most;
    if (isMonthAndDay)
        parts.prepend({});
    if (parts.size() > qsizetype(std::size(inOrder)))
        return {};
    EditedText field = before;
    for (qsizetype i = 0; i < parts.size(); ++i) {
        const Part &part = inOrder[i];
        const bool isEnded = i + 1 < parts.size();
        QString text = parts[i];
        if (text.size() > part.size)
            return {};
        if (text.isEmpty()) {
            field.select(part.at, part.size);
            continue;
        }
        if (isEnded)
            text = i == 0 ? yearOf(text) : text.rightJustified(part.size, '0');
        field.text.replace(part.at, part.size, text.leftJustified(part.size));
        field.select(behind(part.at + int(text.size())), 0);
    }
    return isMonthAndDay ? inNearestYear(field) : field;
}

// In December "1/25" is next month, and in January "12/31" last month. An old date keeps its year, unless the field has
// limits: there it is what somebody else's question has left.
EditedText TypedDate::inNearestYear(EditedText field) const
{
    constexpr int monthsOfPresent = 3;
    const auto number = [](const QString &text, const Part &part) {
        return text.mid(part.at, part.size).trimmed().toInt();
    };
    const QDate today = now().date();
    const int standing = number(before.text, year);
    const QDate was(standing, number(before.text, month), number(before.text, day));
    const bool hasLimits = from.isValid() || until.isValid();
    const bool isOld = was.isValid() ? was.addMonths(monthsOfPresent) < today || was.addMonths(-monthsOfPresent) > today
                                     : standing && standing != today.year();
    if (isOld && !hasLimits)
        return field;
    const QDate origin = from.isValid() ? from : today;
    QDate nearest;
    for (const int other : {origin.year(), origin.year() - 1, origin.year() + 1}) {
        const QDate typed(other, number(field.text, month), number(field.text, day));
        const bool isMeant =
            typed.isValid() && !(from.isValid() && typed < from) && !(until.isValid() && typed > until);
        if (isMeant && (!nearest.isValid() || std::abs(typed.daysTo(origin)) < std::abs(nearest.daysTo(origin))))
            nearest = typed;
    }
    field.text.replace(year.at, year.size, QString::number((nearest.isValid() ? nearest : today).year()));
    return field;
}

QString TypedDate::completed(const QString &typed)
{
    QString date = typed;
    for (const Part &part : {month, day})
        if (const QString digits = date.mid(part.at, part.size).trimmed(); digits.size() == 1)
            date.replace(part.at, part.size, '0' + digits);
    return date;
}
