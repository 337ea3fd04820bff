#include "orders.h"

#include "document/data/clsEstimate.h"
#include "shell/core/company.h"
#include "shell/text/company_names.h"
#include "shell/text/number_format.h"
#include "shell/text/text_parts.h"

#include <algorithm>

using namespace basQuillon;

namespace Orders {

namespace {

struct Tag {
    qsizetype start = -1; // behind its opening sign
    qsizetype length = 0;

    explicit operator bool() const { return start >= 0; }
};

Tag findTag(const QString &text, QChar opening, QChar closing)
{
    const qsizetype open = text.indexOf(opening);
    const qsizetype close = open < 0 ? -1 : text.indexOf(closing, open);
    return close < 0 ? Tag() : Tag{open + 1, close - open - 1};
}

void readTags(Order &order, QString text)
{
    if (const Tag tag = findTag(text, u'[', u']')) {
        const QString inner = text.mid(tag.start, tag.length);
        const QString before = inner.section(">>", 0, 0);
        order.extra = inner.section(">>", 1);
        order.delivery = before.section("::", 1);
        order.supplier = before.section("::", 0, 0);
        text.remove(tag.start, tag.length);
    }
    if (isNumeric(order.supplier) || order.supplier.startsWith(u'@')) {
        order.supplierNumber = TextNum(order.supplier);
        order.supplier = CustomHeadText(order.supplier);
    }
    if (const Tag tag = findTag(text, u'<', u'>')) {
        const QString inner = text.mid(tag.start, tag.length);
        order.makerKey = inner.section("::", 0, 0);
        order.makerText = inner.section("::", 1);
    }
}

Order orderOf(const clsEstData &sheet, int line, const QString &position)
{
    const Side counted = sheet.ePEACE(line, Side::Cost).money() != 0 ? Side::Cost : Side::Estimate;
    const Side named = sheet.fUnit(line, Side::Cost).isEmpty() ? Side::Estimate : Side::Cost;
    Order order{.item = sheet.Name(line, Side::Estimate),
                .specification = sheet.Form(line, Side::Estimate),
                .unit = sheet.fUnit(line, named),
                .note = sheet.Note(line, Side::Estimate),
                .quantity = sheet.ePEACE(line, counted).money(),
                .price = sheet.ePRICE(line, Side::Cost).money(),
                .position = position};
    tried([&] { order.amount = order.quantity * order.price / (sheet.isPercentage(line, named) ? 100 : 1); });
    readTags(order, sheet.Form(line, Side::Cost));
    return order;
}

void walk(clsEstimate &document, int id, const QString &above, const std::function<bool(int)> &goOn, Gathered &found)
{
    const clsEstData &sheet = document.estm(id);
    if (!goOn(sheet.mLebel()) || std::exchange(document.flags.Esc, false))
        found.end = Gathered::Stopped;
    for (int line = 1; line <= sheet.numEnd() && found.end == Gathered::Whole; ++line) {
        const QString position = above + QString::number(line);
        if (!sheet.hasSheetBelow(line)) {
            const bool isBlank =
                sheet.Name(line, Side::Estimate).isEmpty() && sheet.ePEACE(line, Side::Cost).money() == 0;
            if (!isBlank && sheet.kind(line).takesFigures())
                found.orders.push_back(orderOf(sheet, line, position));
        }
        else if (const int below = document.LinePush(id, line); below > 0) {
            walk(document, below, position + u'.', goOn, found);
        }
        else {
            found.end = Gathered::Damaged;
        }
    }
}

// What the text leaves out is taken from today.
QDate deliveryDate(const QString &text)
{
    if (const auto date = toDate(text))
        return date->date();
    const QDate today = now().date();
    const auto number = [&](int place, int otherwise) {
        const int found = ToInteger(text.section(u'/', place, place));
        return found > 0 ? found : otherwise;
    };
    const int year = number(0, today.year());
    return dateOf(year < 50    ? year + 2000
                  : year < 100 ? year + 1900
                               : year,
                  number(1, today.month()), number(2, today.day()));
}

}

Gathered gather(clsEstimate &document, const std::function<bool(int)> &goOn)
{
    Gathered found;
    walk(document, 0, {}, goOn, found);
    return found;
}

bool setSupplier(clsEstimate &document, const QString &position, const QString &item, const QString &tag)
{
    QStringList numbers = position.split(u'.');
    const int line = numbers.takeLast().toInt();
    int id = 0;
    for (const QString &number : std::as_const(numbers))
        if (id = document.LinePush(id, number.toInt()); id <= 0)
            return false;
    clsEstData &sheet = document.estm(id);
    if (line < 1 || line > sheet.numEnd() || sheet.Name(line, Side::Estimate) != item)
        return false;
    const QString before = sheet.Form(line, Side::Cost);
    const Tag old = findTag(before, u'[', u']');
    const QString after = old ? QString(before).replace(old.start, old.length, tag) : before + u'[' + tag + u']';
    if (after != before)
        sheet.Form(line, Side::Cost, after);
    return true;
}

QDate payDay(const QString &delivery)
{
    const QDate delivered = deliveryDate(delivery);
    const int months = (delivered.day() > company.PayClose ? 1 : 0) + company.PayMonth;
    const QDate first = QDate(delivered.year(), delivered.month(), 1).addMonths(months);
    return first.addDays(std::clamp(company.PayDay, 1, std::max(first.daysInMonth(), 1)) - 1);
}

std::vector<Payment> payments(const std::vector<Order> &orders)
{
    const QString several = "等";
    std::vector<Payment> due;
    for (const Order &order : orders) {
        if ((order.supplierNumber <= 0 && order.supplier.isEmpty()) || order.quantity == 0 || order.price == 0)
            continue;
        const QDate date = payDay(order.delivery);
        const auto same = std::ranges::find_if(due, [&](const Payment &payment) {
            return payment.date == date && payment.supplierNumber == order.supplierNumber &&
                   payment.supplier == order.supplier;
        });
        if (same == due.end()) {
            due.push_back({date, order.supplierNumber, order.supplier, order.item, order.amount});
            continue;
        }
        same->amount += order.amount;
        if (!same->item.endsWith(several))
            same->item += several;
    }
    return due;
}

}
