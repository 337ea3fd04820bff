#include "list_report.h"

#include "document/data/cover.h"
#include "lists/book/entry_rules.h"
#include "platform/print/page.h"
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

// Covers also come from other firms, and a spreadsheet would run such a text as a formula.
QString withoutFormula(const QString &text)
{
    const QString start = text.trimmed().left(1);
    const bool looksLikeFormula = !start.isEmpty() && QString("=+-@＝＋－＠").contains(start);
    return looksLikeFormula && !isNumeric(text) ? '\'' + text : text;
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
    QList<Column> all = columns();
    if (request.isExport()) {
        QStringList titles;
        for (const Column &column : all)
            titles.append(column.title);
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
    for (Column &column : all) {
        column.font = font;
        column.isWhole = true;
    }
    ListPrinter::Setup setup{.columns = all, .Prev = request.output, .bin = request.bin};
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

QList<Column> ListReport::columns() const
{
    const double widest = font.width(' ' + QString::number(request.last)) / twipsPerMillimetre;
    const Column number{"番号", std::max(int(std::lround(widest)), 10), Column::Right};
    const Column amount{kindLabel() + "金額", 30, Column::Right};
    const Column issued{"発行日", 24, Column::Right};
    const bool oneCustomer = !request.criteria.customer.isEmpty();

    // clang-format off
    switch (request.layout) {
    case ListRequest::List:
        return {number, {"名  称", 70}, {"金  額", 30, Column::Right}, {"顧 客 名", 60}, issued, {"担当者", 24},
                {"工事番号", 18, Column::Right}};
    case ListRequest::Costs:
        return {number, {"名  称", 55}, {"顧 客 名", 40}, amount, {"原価金額", 30, Column::Right},
                {"粗利益", 30, Column::Right}, {"率", 12, Column::Right}, issued, {"担当者", 20}};
    case ListRequest::TotalSheet: break;
    }
    return {number, {"名  称", oneCustomer ? 90 : 60}, {"お客様名", oneCustomer ? 0 : 30}, amount, issued, {"担当者", 20}};
    // clang-format on
}

QString ListReport::conditions() const
{
    const ListCriteria &criteria = request.criteria;
    const auto named = [](const char *label, const QString &text) { return text.isEmpty() ? QString() : label + text; };
    return QString(request.ofExtract ? " 抽出分" : "") + (criteria.contracted ? " 成約" : "") +
           named(" 期間:", request.period) + named(" 名称:", criteria.name) + named(" 顧客:", criteria.customer) +
           named(" 部署:", criteria.branch) + named(" 担当:", criteria.person) + named(" 内容:", criteria.content) +
           (criteria.uncollected ? " 未収" : "");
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
        rows.append(rowOf(number, *cover));
    }
    // A customer's letter may lack bills by their numbers, or because the list shows an extract.
    for (const int number : addressee.isEmpty() ? QList<int>() : scan.others(request.first, request.last)) {
        if (isStoppedAt(number))
            return;
        scan.passOver(number);
    }
    letter = rows.isEmpty() ? NothingFound : isToCustomer() && !mayGoOut() ? Withheld : Printed;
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
    }
    printer.DirectPrint("合計金額 \\" + figure(amounts) + "※", {Across::Left, 30}, {Down::Top, y + 15},
                        Font{.size = 21, .underline = true});

    printer.DirectPrint(company.CompanyData.value(0), {Across::Right}, {Down::Top, 35}, Font{.size = 15});
    y = 42;
    printer.DirectPrint(company.CompanyData.value(1), {Across::Right}, {Down::Top, y}, Font{.size = 10});
    for (const QString &line : company.CompanyData.mid(2, 2))
        if (!line.isEmpty())
            printer.DirectPrint(line, {Across::Right}, {Down::Top, y += 5}, Font{.size = 10});
    const double lineHeight = font.height() / twipsPerMillimetre * ListPrinter::Setup().lpitch;
    printer.HeadNew(y + std::max(10.0, 4 + lineHeight)); // Today's date stands in the line above.
}

ListPrinter::Row ListReport::rowOf(int number, const ListedCover &cover)
{
    const QString id = QString::number(number);
    const auto cell = [this](const QString &text) { return request.isExport() ? withoutFormula(text) : text; };
    const QString name = cell(ShortCorp(cover.fields.value(Cover::Name)));
    QString customer = ShortCorp(cover.fields.value(Cover::Customer));
    if (request.isExport()) { // A spreadsheet sums up what is written alike.
        QString &written = customers[customerKey(customer)];
        if (written.isEmpty())
            written = cell(withoutHonorific(customer));
        customer = written;
    }
    const QString inCharge = cover.fields.value(Cover::PersonInCharge);
    const QString person = cell(ShortCorp(request.isExport() ? withoutTelephone(inCharge) : inCharge));
    const QString issued = EntryRules::dateText(cover.issueDate);

    const Claim claim = cover.claim(kind);

    ++count;
    if (request.layout == ListRequest::TotalSheet) {
        amounts += claim.open;
        return {progressAt(number), {id, name, customer, figure(claim.open), issued, person}};
    }
    if (request.layout == ListRequest::Costs) {
        const Money cost = claim.cost.value_or(Money());
        const Money profit = claim.net - cost;
        amounts += claim.net;
        costs += cost;
        return {progressAt(number),
                {id, name, customer, figure(claim.net), figure(cost), figure(profit), share(profit, claim.net, "###%"),
                 issued, person}};
    }
    const bool isStarred = !request.isExport() && cover.fields.value(Cover::Tax).contains("外税");
    amounts += claim.amount;
    return {progressAt(number),
            {id, name, figure(claim.amount) + (isStarred ? '*' : ' '), customer, issued, person,
             cell(cover.fields.value(Cover::SiteNumber))}};
}

ListPrinter::Row ListReport::totals() const
{
    const QString title = "  合　計";
    const QString rows = "以上" + QString::number(count) + "件";
    const QString progress = progressAt(request.last);
    const Money profit = amounts - costs;
    if (request.layout == ListRequest::TotalSheet)
        return {progress, {"", title, "", figure(amounts), rows, ""}};
    if (request.layout == ListRequest::Costs)
        return {
            progress,
            {"", title, "", figure(amounts), figure(costs), figure(profit), share(profit, amounts, "###0%"), rows, ""}};
    return {progress, {"", title, QString(figure(amounts) + ' '), rows, "", "", ""}};
}

QString ListReport::progressAt(int number) const
{
    return QString::number(number) + '/' + QString::number(request.last);
}
