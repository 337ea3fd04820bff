#include "field_rules.h"

#include "platform/values/value.h"
#include "shell/text/text_conversion.h"
#include "shell/text/text_parts.h"

#include <QRegularExpression>

bool NumberField::accepts(const QString &text)
{
    return text.isEmpty() || text == "-" || text == "+" || isNumeric(text);
}

bool NumberField::type(EditedText &field, QChar key)
{
    const bool isSigned = field.text.startsWith('-') || field.text.startsWith('+');
    const bool isFormula = field.text.startsWith('=');
    if ((key == '-' || key == '+') && !isFormula) {
        field.text.replace(0, isSigned, key);
        const int added = !isSigned; // What is selected begins behind the sign, so that the next digit leaves it.
        field.anchor = std::max(field.anchor + added, 1);
        field.caret = std::max(field.caret + added, 1);
        return true;
    }
    EditedText typed = field;
    typed.insert(key);
    const bool isInFront = (isSigned || isFormula) && field.start() == 0 && field.length() == 0;
    if (isInFront || !QStringView(isFormula ? u"0123456789.-+" : u"0123456789.").contains(key) ||
        (typed.text.count('.') > 1 && !typed.text.startsWith('=')))
        return false;
    field = typed;
    return true;
}

bool NumberField::isSignBehind(const EditedText &field, QChar key)
{
    const QString before = field.text.left(field.start());
    return QStringView(u"+-*/^xX").contains(key) && !before.startsWith('=') && basQuillon::holdsDigit(before);
}

QString TimeField::blank(FieldMode mode, const QString &text)
{
    return mode == FieldMode::Date ? "    /  /  " : text.size() < 6 ? "  :  " : "  :  :  ";
}

bool TimeField::accepts(FieldMode mode, const QString &text)
{
    static const QRegularExpression date("^[ 0-9]{4}/[ 0-9]{2}/[ 0-9]{2}$"), time("^[ 0-9]{2}:[ 0-9]{2}(:[ 0-9]{2})?$");
    return (mode == FieldMode::Date ? date : time).match(text).hasMatch();
}

QString TimeField::filled(FieldMode mode, const QString &text)
{
    if (text.trimmed().isEmpty())
        return blank(mode);
    static const QRegularExpression digits(R"(^\s*(\d{4})(\d\d)(\d\d)\s*$)"); // 20270105
    const auto value =
        accepts(mode, text) ? std::nullopt : toDate(basQuillon::Z2A(text).replace(digits, "\\1/\\2/\\3"));
    const bool isTime = value && value->date().year() < 1900;
    if (!value || isTime != (mode == FieldMode::Time))
        return text;
    return value->toString(mode == FieldMode::Date ? "yyyy/MM/dd" : text.size() < 6 ? "HH:mm" : "HH:mm:ss");
}

static bool isSeparator(const EditedText &field, int at)
{
    return at >= 0 && at < field.text.size() && QStringView(u"/:").contains(field.text[at]);
}

void TimeField::type(EditedText &field, FieldMode mode, QChar key)
{
    if (!accepts(mode, field.text))
        field = {blank(mode, field.text), 0, 0};
    if (field.length())
        clearSelected(field, mode);
    int at = field.caret;
    at += isSeparator(field, at);
    if (at >= field.text.size())
        return;
    field.text[at++] = key;
    at += isSeparator(field, at);
    field.select(at, 0);
}

void TimeField::deleteBack(EditedText &field, FieldMode mode)
{
    if (field.length())
        return clearSelected(field, mode);
    int at = field.caret;
    at -= isSeparator(field, at - 1);
    if (at > 0)
        field.text[--at] = ' ';
    field.select(at, 0);
}

void TimeField::clearSelected(EditedText &field, FieldMode mode)
{
    const int from = field.start(), to = from + field.length();
    if (!accepts(mode, field.text))
        field.text = blank(mode, field.text);
    for (int i = from; i < to && i < field.text.size(); ++i)
        if (!isSeparator(field, i))
            field.text[i] = ' ';
    field.select(from, 0);
}

void TimeField::move(EditedText &field, FieldMode mode, int step)
{
    int at = field.caret + step;
    if (accepts(mode, field.text) && isSeparator(field, step < 0 ? at : at - 1))
        at += step;
    field.select(at, 0);
}
