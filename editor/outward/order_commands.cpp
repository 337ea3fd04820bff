#include "order_commands.h"

#include "document/file/cover_titles.h"
#include "platform/forms/screen.h"
#include "shell/core/build.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/dialogs/status_box.h"
#include "shell/files/section_files.h"
#include "shell/members/members.h"
#include "shell/text/number_format.h"
#include "shell/windows/grid_routines.h"

#include <algorithm>
#include <QScopeGuard>

using namespace basQuillon;

namespace {

// clang-format off
enum OrderColumn { Appendix, SupplierNumber, Supplier, Delivery, Item, Specification, Quantity, Unit, Price, Note,
                   Maker, MakerText, Position, OrderColumns = 15 };
enum PaymentColumn { RowNumber, PaidOn, PayeeNumber, Payee, PaidFor, Paid };
// clang-format on

QString numberText(int number)
{
    return number > 0 ? QString::number(number) : QString();
}

QMap<QString, QString> makersByKey()
{
    QStringList lines;
    Exload(folders.PricePath + "Price.dt", "[SPONSER]", lines);
    QMap<QString, QString> makers;
    for (const QString &line : std::as_const(lines)) {
        int position = 0;
        const QString name = SplitField(line, position);
        if (const QString key = SplitField(line, position); !key.isEmpty() && !makers.contains(key))
            makers[key] = name;
    }
    return makers;
}

QString tagOf(Grid &grid, int row)
{
    const auto cell = [&](OrderColumn column) { return GridGetText(grid, row, column).trimmed(); };
    const auto after = [&](const char *sign, OrderColumn column) {
        return cell(column).isEmpty() ? QString() : sign + cell(column);
    };
    return cell(cell(SupplierNumber).isEmpty() ? Supplier : SupplierNumber) + after("::", Delivery) +
           after(">>", Appendix);
}

int rowFor(PaymentSheet &sheet, const Orders::Payment &payment)
{
    Grid &grid = sheet.spdPayment();
    const auto holds = [&](int row, PaymentColumn column, const QString &text) {
        return !text.isEmpty() && GridGetText(grid, row, column).trimmed() == text;
    };
    for (int row = 1; row <= sheet.PayEnd; ++row)
        if (Value(GridGetText(grid, row, PaidOn)).date().date() == payment.date &&
            (holds(row, PayeeNumber, numberText(payment.supplierNumber)) || holds(row, Payee, payment.supplier)))
            return row;
    const int row = ++sheet.PayEnd;
    grid.setRows(std::max(grid.rows(), row + 3));
    grid.setText(row, RowNumber, QString::number(row));
    grid.setText(row, PaidOn, payment.date.toString("yyyy/MM/dd"));
    grid.setText(row, PayeeNumber, numberText(payment.supplierNumber));
    grid.setText(row, Payee, payment.supplier);
    return row;
}

bool isShown(const std::shared_ptr<Form> &form)
{
    return form && form->isLoaded() && form->visible();
}

}

OrderCommands::OrderCommands(const EstimateParts &parts) : EstimateParts(parts)
{
    window.menus.mnuOrderList.on.click = {this, &OrderCommands::mnuOrderList_Click};
    window.menus.mnuProcess.on.click = {this, &OrderCommands::mnuProcess_Click};
    window.menus.mnuSeeCalc.on.click = {this, &OrderCommands::mnuSeeCalc_Click};
}

void OrderCommands::mnuOrderList_Click()
{
    if (window.isOldStyle())
        return;
    const NeededRight right{Right::OrderSheet(DocumentKind::Estimate), "発注書"};
    runner.run({.name = "mnuOrderList_Click", .changes = false, .right = right}, [this] {
        if (!fOrder)
            fOrder = basBrisk::NewOrderForm();
        auto *sheet = as<OrderSheet>(fOrder.get());
        if (!sheet)
            return;
        sheet->father = window.shared_from_this();
        if (!isShown(fOrder))
            OrderList(*sheet, gather());
        fOrder->show();
    });
}

// Half a list would pass for a whole one: a walk that has not reached the end gives nothing.
std::vector<Orders::Order> OrderCommands::gather()
try {
    const OnError report{Answer::Report, Where("clsEstimate", "OrderLoadSub")};
    constexpr int box = Box::Cancel + Msg::Information;
    StatusBox("発注データの抽出中", box, "発注書");
    Orders::Gathered found = [&] {
        const auto closeBox = qScopeGuard([] { StatusBox("", Box::Close); });
        return Orders::gather(cEst, [](int level) {
            return StatusBox("発注データの抽出中 " + QString::number(level), box) != Msg::cancelPressed;
        });
    }();
    if (found.end == Orders::Gathered::Damaged) {
        notices.refuse("データに異常があります 0", "発注");
        cEst.flags.GFLAG = FileState::Damaged;
    }
    return found.end == Orders::Gathered::Whole ? std::move(found.orders) : std::vector<Orders::Order>();
}
catch (const Leave &) {
    return {};
}

void OrderCommands::OrderList(OrderSheet &sheet, const std::vector<Orders::Order> &orders)
try {
    const OnError report{Answer::Report, Where("clsEstimate", "OrderList")};
    Grid &grid = sheet.spdOrder();
    const Grid::Frozen frozen(grid);
    sheet.maxLines = int(orders.size());
    grid.setCols(OrderColumns);
    grid.setRows(std::max(sheet.maxLines + 1, 2));
    GridClear(grid, ClearFixedCols);
    for (int column = SupplierNumber;
         const char *title : {"番号", "発注先", "納期", "品目", "仕様", "数量", "単位", "発注単価", "備考", "メーカー"})
        grid.setText(0, column++, title);

    const QMap<QString, QString> makers = makersByKey();
    for (int row = 1; const Orders::Order &order : orders) {
        // clang-format off
        const QString cells[] = {order.extra, numberText(order.supplierNumber), order.supplier, order.delivery,
                                 order.item, order.specification, NumFormat(order.quantity), order.unit,
                                 NumFormat(order.price), order.note, makers.value(order.makerKey), order.makerText,
                                 order.position};
        // clang-format on
        for (int column = Appendix; column <= Position; ++column)
            grid.setText(row, column, cells[column]);
        listedTags[order.position] = tagOf(grid, row++);
    }
    grid.select(1, SupplierNumber, 1, OrderColumns - 1);
}
catch (const Leave &) {
}

// A line below a part head has a row for each part but one supplier, so the rows that were edited come last.
void OrderCommands::OrderReset()
{
    auto *sheet = as<OrderSheet>(fOrder.get());
    if (!sheet)
        return;
    runner.run({.name = "OrderReset", .object = "clsEstimate", .changes = true, .right = std::nullopt}, [&] {
        Grid &grid = sheet->spdOrder();
        std::vector<int> rows;
        for (int row = 1; row <= sheet->maxLines; ++row)
            if (!tagOf(grid, row).isEmpty())
                rows.push_back(row);
        std::ranges::stable_partition(
            rows, [&](int row) { return tagOf(grid, row) == listedTags.value(grid.text(row, Position)); });
        bool isWhole = true;
        for (const int row : rows)
            isWhole &= Orders::setSupplier(cEst, grid.text(row, Position), grid.text(row, Item), tagOf(grid, row));
        panels.DetailAllDisp();
        if (!isWhole)
            notices.refuse("ﾃﾞｰﾀ不良");
    });
}

void OrderCommands::PayTrase(PaymentSheet &sheet)
try {
    const OnError report{Answer::Report, Where("clsEstimate", "PayTrase")};
    Grid &grid = sheet.spdPayment();
    for (const Orders::Payment &payment : Orders::payments(gather())) {
        const int row = rowFor(sheet, payment);
        if (GridGetText(grid, row, PaidFor).isEmpty())
            grid.setText(row, PaidFor, payment.item);
        const QString before = GridGetText(grid, row, Paid).trimmed();
        const Money sum = payment.amount + (before.endsWith(u'*') ? Money() : ToCurrency(before));
        grid.setText(row, Paid, format(sum, "##############,###"));
    }
}
catch (const Leave &) {
}

std::optional<bool> OrderCommands::isChartShown() const
{
    return fProc ? std::optional(isShown(fProc)) : std::nullopt;
}

QString OrderCommands::processFile() const
{
    return basEstimate::processChartPath(window.wk(), window.source.id.EstNum);
}

void OrderCommands::mnuProcess_Click()
{
    if (window.source.id.BS > 0)
        return notices.refuse("｢通常｣の" + window.estTitle() + "以外では工程表は作れません", "工程表");
    const NeededRight right{Right::OpenProcessChart, "工事工程表"};
    runner.showDialog({.name = "mnuProcess_Click", .changes = false, .right = right}, [this] { toggleChart(); });
}

void OrderCommands::toggleChart()
{
    if (isShown(fProc))
        return fProc->hide();
    const BusyPointer busy;
    if (!fProc)
        fProc = basBrisk::NewProcessForm();
    auto *chart = as<ProcessChart>(fProc.get());
    if (!chart)
        return;
    if (!File::exists(processFile()) && ChergeProtect("工事工程表新規", Right::NewProcessChart) == Access::Refused)
        return;
    chart->father = window.shared_from_this();
    chart->IndexNumber = window.source.indexNum;
    chart->procNumber = window.source.id.EstNum;
    chart->Locked = cEst.flags.Locked;
    chart->FileName = processFile();
    fProc->show();
}

void OrderCommands::mnuSeeCalc_Click()
{
    if (company.DosCompat)
        return;
    if (isShown(fCalc)) {
        std::exchange(fCalc, nullptr)->unload();
    }
    else if (fCalc = basBrisk::NewCalcForm(); auto *reference = as<FormulaReference>(fCalc.get())) {
        reference->father = window.shared_from_this();
        fCalc->show();
    }
    window.menus.mnuSeeCalc.setChecked(isShown(fCalc));
}

void OrderCommands::closeWindows()
{
    for (std::shared_ptr<Form> *form : {&fOrder, &fProc, &fCalc})
        if (*form && (*form)->unload())
            form->reset();
}
