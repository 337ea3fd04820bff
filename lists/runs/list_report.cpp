#include "list_report.h"

#include "document/data/cover.h"
#include "lists/book/entry_rules.h"
#include "platform/print/page.h"
#include "shell/config/sender.h"
#include "shell/core/books.h"
#include "shell/core/company.h"
#include "shell/text/company_names.h"
#include "shell/text/text_conversion.h"
#include "shell/text/text_parts.h"

#include <cmath>

using namespace basQuillon;
using Column = ListPrinter::Column;
using Across = ListPrinter::Across;
using Down = ListPrinter::Down;

namespace {

QString figure(Money amount)
{
    return format(amount, "###,###,##0");
}

QString share(Money part, Money whole, const QString &pattern)
{
    return whole ? format(part.number() / whole.number(), pattern) : QString();
}

// A customer may be given by his number.
bool isNumber(const QString &customer)
{
    return isNumeric(Z2A(customer));
}

}

ListReport::ListReport(ListRequest wanted, DocumentKind documents, ListPrinter &engine)
    : request(std::move(wanted)), kind(documents), printer(engine), font(request.font),
      addressee(request.criteria.customer)
{
    constexpr double largest = 24; // The dates of a larger one could not be read in their column.
    font.size = std::min(font.size, largest);
    if (addressee == "\"\"") // It stands for customers without a name.
        addressee.clear();
}

int ListReport::arrange()
{
    const bool isLetter = request.layout == ListRequest::TotalSheet;
    const QString title = isLetter                               ? "合計" + kindLabel() + "書"
                          : request.layout == ListRequest::Costs ? kindLabel() + " 原価表"
                                                                 : kindLabel() + "リスト一覧表";
    const bool isInternal = addressee.isEmpty() && !conditions().isEmpty();
    if (!isLetter || request.isExport() || isInternal) // A letter to a customer has a head of its own.
        printer.Header = title + conditions();
    columns = layOut();
    if (request.isExport()) {
        QStringList titles;
        for (const Shown &it : columns)
            titles.append(it.column.title);
        const bool isTabbed = request.FileName.endsWith(".txt", Qt::CaseInsensitive);
        return printer.Arrange(request.FileName, titles,
                               isTabbed ? ListPrinter::Separator::Tab : ListPrinter::Separator::Comma);
    }
    printer.PaperSize = "A4";
    printer.Orient = isLetter ? "縦" : "横";
    printer.strPrinterName = request.printer;
    printer.upSide = 16;
    printer.bottomSide = 5;
    printer.leftSide = 10;
    printer.rightSide = 10;
    ListPrinter::Setup setup{.Prev = request.output, .bin = request.bin};
    for (const Shown &it : columns) {
        Column &column = setup.columns.emplace_back(it.column);
        column.font = font;
        column.isWhole = true;
    }
    if (isLetter) // A PDF gets this name.
        setup.reportMode = isNumber(addressee) ? title : withoutEnd(title + ' ' + ShortCorp(addressee));
    printer.Arrange(setup);
    return 0;
}

void ListReport::print(CoverScan &scan, const ListProgress &goOn, const Question &mayGoOut)
{
    if (request.layout == ListRequest::TotalSheet)
        printTotalSheet(scan, goOn, mayGoOut);
    else
        printList(scan, goOn);
    printer.LineDraw();
    printer.OneLine(totals());
    // A letter goes to a customer, and a file to other programs.
    const qsizetype leftOut = scan.absent() + scan.unreadable().size();
    if (leftOut > 0 && request.layout != ListRequest::TotalSheet && !request.isExport())
        printer.OneLine({progressAt(request.last), {"", "  文書が読めず除いたもの", QString::number(leftOut) + "件"}});
    printer.fin();
}

QString ListReport::kindLabel() const
{
    const QString label = books.KindTable.value(int(kind)).label;
    return label.left(1) + label.right(1);
}

// The compiler refuses a column that leaves its texts or what stands below them open.
#pragma GCC diagnostic push
#pragma GCC diagnostic error "-Wmissing-field-initializers"

QList<ListReport::Shown> ListReport::layOut() const
{
    using Entry = const Listed &;
    using All = const Sums &;
    const auto nothing = [](All) { return QString(); };
    const auto count = [](All all) { return "以上" + QString::number(all.count) + "件"; };
    const auto total = [](All) { return QString("  合　計"); };
    const auto name = [](Entry it) { return ShortCorp(it.cover.fields.value(Cover::Name)); };
    const auto customer = [](Entry it) { return it.customer; };
    const auto person = [](Entry it) {
        const QString inCharge = it.cover.fields.value(Cover::PersonInCharge);
        return ShortCorp(it.isExport ? withoutTelephone(inCharge) : inCharge);
    };
    const auto date = [](Entry it) { return EntryRules::dateText(it.cover.issueDate); };
    const auto site = [](Entry it) { return it.cover.fields.value(Cover::SiteNumber); };
    const auto starred = [](Entry it) {
        const bool isStarred = !it.isExport && it.cover.fields.value(Cover::Tax).contains("外税");
        return figure(it.amount) + (isStarred ? '*' : ' ');
    };

    const double widest = font.width(' ' + QString::number(request.last)) / twipsPerMillimetre;
    const bool oneCustomer = !request.criteria.customer.isEmpty();

    // clang-format off
    const Shown number{{"番号", std::max(int(std::lround(widest)), 10), Column::Right},
                       [](Entry it) { return QString::number(it.number); }, nothing};
    const Shown amount{{kindLabel() + "金額", 30, Column::Right},
                       [](Entry it) { return figure(it.amount); }, [](All all) { return figure(all.amount); }};
    const Shown issued{{"発行日", 24, Column::Right}, date, count};

    switch (request.layout) {
    case ListRequest::List:
        return {
            number,
            {{"名  称", 70},                  name,     total},
            {{"金  額", 30, Column::Right},   starred,  [](All all) { return figure(all.amount) + ' '; }},
            {{"顧 客 名", 60},                customer, count},
            {{"発行日", 24, Column::Right},   date,     nothing},
            {{"担当者", 24},                  person,   nothing},
            {{"工事番号", 18, Column::Right}, site,     nothing},
        };
    case ListRequest::Costs:
        return {
            number,
            {{"名  称", 55},   name,     total},
            {{"顧 客 名", 40}, customer, nothing},
            amount,
            {{"原価金額", 30, Column::Right},
             [](Entry it) { return figure(it.cost); },
             [](All all) { return figure(all.cost); }},
            {{"粗利益", 30, Column::Right},
             [](Entry it) { return figure(it.amount - it.cost); },
             [](All all) { return figure(all.amount - all.cost); }},
            {{"率", 12, Column::Right},
             [](Entry it) { return share(it.amount - it.cost, it.amount, "###%"); },
             [](All all) { return share(all.amount - all.cost, all.amount, "###0%"); }},
            issued,
            {{"担当者", 20},   person,   nothing},
        };
    case ListRequest::TotalSheet: break;
    }
    return {
        number,
        {{"名  称", oneCustomer ? 90 : 60},  name,     total},
        {{"お客様名", oneCustomer ? 0 : 30}, customer, nothing},
        amount,
        issued,
        {{"担当者", 20},                     person,   nothing},
    };
    // clang-format on
}

#pragma GCC diagnostic pop

QString ListReport::conditions() const
{
    const ListCriteria &criteria = request.criteria;
    return QString(request.ofExtract ? " 抽出分" : "") + (criteria.contracted ? " 成約" : "") +
           (request.period.isEmpty() ? QString() : " 期間:" + request.period) + criteria.told();
}

void ListReport::printList(CoverScan &scan, const ListProgress &goOn)
{
    for (const int number : scan.numbers(request.first, request.last)) {
        if (request.isExport() && !goOn(number, request.last)) {
            printer.Break = ListPrinter::Stop::Stopped;
            return;
        }
        if (const auto cover = scan.passing(number))
            printer.OneLine(rowOf(number, *cover));
        if (isStopped())
            return;
        printer.Counter(progressAt(number));
    }
}

// Each cover is read once, so the sum at the top is that of the rows even while somebody saves a bill.
void ListReport::printTotalSheet(CoverScan &scan, const ListProgress &goOn, const Question &mayGoOut)
{
    QList<ListPrinter::Row> rows;
    bool isPaid = false;
    const auto isStoppedAt = [&](int number) {
        if (!goOn(number, request.last))
            printer.Break = ListPrinter::Stop::Stopped;
        return isStopped();
    };
    for (const int number : scan.numbers(request.first, request.last)) {
        if (isStoppedAt(number))
            return;
        const auto cover = scan.passing(number);
        if (!cover)
            continue;
        if (isNumber(addressee))
            addressee = cover->fields.value(Cover::Customer);
        if (isOfDebts() && !cover->claim(kind).open)
            isPaid = true;
        else
            rows.append(rowOf(number, *cover));
    }
    // A customer's letter may lack bills by their numbers, or because the list shows an extract.
    for (const int number : addressee.isEmpty() ? QList<int>() : scan.others(request.first, request.last)) {
        if (isStoppedAt(number))
            return;
        scan.passOver(number);
    }
    letter = rows.isEmpty()                  ? (isPaid ? NothingOwed : NothingFound)
             : isToCustomer() && !mayGoOut() ? Withheld
                                             : Printed;
    if (letter != Printed) {
        printer.Break = ListPrinter::Stop::Stopped;
        return;
    }
    letterHead();
    for (const ListPrinter::Row &row : rows) {
        printer.OneLine(row);
        if (isStopped())
            return;
        printer.Counter(row.progress);
    }
}

void ListReport::letterHead()
{
    printer.PitchRatio = 1.1;
    const QString title = "合 計 " + books.KindTable.value(int(kind)).label + " 書";
    printer.DirectPrint(title, {Across::Centre}, {Down::Top, 0}, Font{.size = 24});

    double y = 0;
    if (!addressee.isEmpty()) {
        y = 10;
        constexpr double room = 165;
        const QString name = Honorific(addressee);
        Font large{.name = font.name, .size = 16, .underline = true};
        large.size *= std::min(1.0, room * twipsPerMillimetre / large.width(name));
        printer.DirectPrint(name, {Across::Left, 10}, {Down::Top, y}, large);
        if (!request.period.isEmpty()) // The dialog keeps it for the next letter.
            printer.DirectPrint("期間 " + request.period, {Across::Left, 30}, {Down::Top, y + 25}, Font{.size = 10});
    }
    printer.DirectPrint("合計金額 \\" + figure(sums.amount) + "※", {Across::Left, 30}, {Down::Top, y + 15},
                        Font{.size = 21, .underline = true});

    const QStringList own = sender();
    printer.DirectPrint(own.value(0), {Across::Right}, {Down::Top, 35}, Font{.size = 15});
    y = 42;
    printer.DirectPrint(own.value(1), {Across::Right}, {Down::Top, y}, Font{.size = 10});
    for (const QString &line : own.mid(2))
        if (!line.isEmpty())
            printer.DirectPrint(line, {Across::Right}, {Down::Top, y += 5}, Font{.size = 10});
    const double lineHeight = font.height() / twipsPerMillimetre * ListPrinter::Setup().lpitch;
    printer.HeadNew(y + std::max(10.0, 4 + lineHeight)); // Today's date stands in the line above.
}

ListPrinter::Row ListReport::rowOf(int number, const ListedCover &cover)
{
    QString customer = ShortCorp(cover.fields.value(Cover::Customer));
    if (request.isExport()) { // A spreadsheet sums up what is written alike.
        QString &written = customers[customerKey(customer)];
        if (written.isEmpty())
            written = withoutHonorific(customer);
        customer = written;
    }
    const Claim claim = cover.claim(kind);
    const Listed entry{number, cover, customer, amountOf(claim), claim.cost.value_or(Money()), request.isExport()};
    sums.amount += entry.amount;
    sums.cost += entry.cost;
    ++sums.count;

    ListPrinter::Row row{progressAt(number), {}};
    for (const Shown &it : columns)
        row.cells.append(it.text(entry));
    return row;
}

ListPrinter::Row ListReport::totals() const
{
    ListPrinter::Row row{progressAt(request.last), {}};
    for (const Shown &it : columns)
        row.cells.append(it.total(sums));
    return row;
}

Money ListReport::amountOf(const Claim &claim) const
{
    switch (request.layout) {
    case ListRequest::List: return claim.amount;
    case ListRequest::Costs: return claim.net;
    case ListRequest::TotalSheet: break;
    }
    return claim.open;
}
