#include "price_quoting.h"

#include "document/peers/price_list_window.h"
#include "document/view/rows.h"
#include "shell/core/build.h"
#include "shell/text/number_format.h"
#include "shell/text/text_parts.h"

using namespace basQuillon;

namespace {

// A price that was registered as a formula comes back as one.
Value priceOf(const QString &text)
{
    return text.startsWith('=') ? Value(text) : Value(ToCurrency(text));
}

// The list calls a lump sum 式, whatever the document's word is.
QString unitOf(const QuoteLine &entry, const UnitWords &words)
{
    const QString unit = entry.unit.trimmed();
    return UnitWords().isLumpSum(unit) && !words.lumpSum.isEmpty() ? words.lumpSum : unit;
}

LineBlock::Line PriceGetOne(const QuoteLine &entry, const UnitWords &words, bool hasCostTexts)
{
    LineBlock::Line line;
    SideCells &estimate = line.side.estimate;
    estimate.name = withoutEnd(entry.name);
    estimate.form = withoutEnd(entry.specification);
    estimate.unit = unitOf(entry, words);
    estimate.price = priceOf(entry.price);
    if (const Money listPrice = ToCurrency(entry.listPrice))
        estimate.note = '\\' + format(listPrice, "#,###");

    line.side.cost.price = priceOf(entry.costPrice);
    if (hasCostTexts) {
        line.side.cost.name = entry.costName;
        line.side.cost.form = entry.costSpecification;
    }
    return line;
}

// The list stands in front, so no editor opens in the sheet and scrolls to its cell.
void reveal(Grid &grid, int from, int to)
{
    grid.reveal(rowOf(from), grid.leftCol());
    grid.reveal(rowOf(to, Side::Cost), grid.leftCol());
}

}

PriceQuoting::PriceQuoting(const EstimateParts &parts, LineCommands &lineCommands, ClipboardCommands &clipboardCommands)
    : EstimateParts(parts), lines(lineCommands), clipboard(clipboardCommands)
{
    window.menus.mnuPrice.on.click = {this, &PriceQuoting::PriceClick};
    window.DB.on.drop = {this, &PriceQuoting::DB_DragDrop};
}

// The lines of a part head are its parts, and all of them share one sheet.
bool PriceQuoting::refusesPartHead()
{
    const bool isPartHead = panels.sheet().isPartHead();
    if (isPartHead)
        notices.refuse("部位別筆頭では単価リストは呼び出せません", "単価");
    return isPartHead;
}

// The list may have questions and may wait for another station, so it opens when the command is over.
void PriceQuoting::PriceClick()
{
    if (panels.current() == coverPanel)
        window.menus.mnuItem.click();
    bool isCalled = false;
    runner.run({.name = "PriceClick", .object = "clsEstimate", .changes = false, .right = std::nullopt}, [&] {
        if (!panels.isOnSheet())
            return notices.refuse("内訳明細書より単価ﾘｽﾄを呼び出してください", "単価");
        if (refusesPartHead() || protection.refuses({Right::OpenPriceList, "単価リスト"}))
            return;
        if (!panels.hasSelection())
            panels.select(panels.line(), panels.line());
        isCalled = true;
    });
    if (isCalled && !basBrisk::PriceForm)
        basBrisk::PriceForm = basBrisk::NewPriceList();
    const std::shared_ptr<Form> form = basBrisk::PriceForm;
    if (auto *list = as<PriceListWindow>(form.get()); list && isCalled)
        list->open(window.shared_from_this());
}

bool PriceQuoting::insert(const QList<QuoteLine> &entries, int line)
{
    clsEstData &sheet = panels.sheet();
    LineBlock block{.words = cEst.flags.words()};
    block.costsOf = Right::Kind(DocumentKind::Estimate).code(); // The list's costs are theirs.
    QString above;
    for (const QuoteLine &entry : entries) {
        block.lines.push_back(PriceGetOne(entry, block.words, !window.isOldStyle()));
        if (std::exchange(above, entry.name) == entry.name && entry.isNamedAbove)
            block.lines.back().side.estimate.name.clear();
    }

    if (!lines.put(block, line))
        return false;
    if (!window.isOldStyle())
        for (int added = line; added < line + block.count(); ++added)
            sheet.Unit(added, Side::Cost, sheet.SetSameUnit(added, Side::Cost));
    panels.sheetChanged(sheet.id);
    // The list's row may have one in another of its price lines.
    const auto lacksPrice = [](const QuoteLine &it) {
        return (it.price.isEmpty() || it.price == "0") &&
               !UnitWords().isLumpSum(it.unit); // 0: as older versions had it
    };
    if (const auto count = std::ranges::count_if(entries, lacksPrice))
        notices.lastWord(QString("引用した行のうち、%1行には単価がありません").arg(count));
    return true;
}

void PriceQuoting::nameUntitledSheet(const QString &title)
{
    const clsEstData &sheet = panels.sheet();
    const int level = sheet.mLebel();
    if (level == 0 || !sheet.hTitle(level, Side::Estimate, panels.view().Bpos).isEmpty())
        return;
    clsEstData &mother = cEst.estm(sheet.Mother);
    mother.Name(panels.ownLine(), Side::Estimate, title);
    mother.dirty = true;
    panels.lineChanged(mother.id, panels.ownLine());
    panels.DetailCaption(panels.current());
}

void PriceQuoting::PriceQuoteData(const QList<QuoteLine> &entries, const QString &MidleName)
{
    if (!panels.isOnSheet() || entries.isEmpty() || protection.refuses({Right::QuotePrices, "単価引用"}))
        return;
    const Command command{.name = "PriceQuoteData",
                          .object = "clsEstimate",
                          .changes = true,
                          .right = protection.toInsertLines(),
                          .whenBusy = {"保存ができないので挿入ができません", "単価"}};
    runner.run(command, [&] {
        if (refusesPartHead())
            return;
        const clsEstData &sheet = panels.sheet();
        const int line = std::min(panels.line(), sheet.numEnd() + 1);
        const QList<QuoteLine> fitting = entries.mid(0, cEst.rack.room(sheet.id));
        if (fitting.size() < entries.size())
            panels.tellFull(sheet.id);
        notices.status("単価表の取り込み中");
        if (!fitting.isEmpty() && insert(fitting, line)) {
            nameUntitledSheet(MidleName);
            const int next = line + int(fitting.size());
            next <= sheet.numEnd() ? panels.select(next, next) : panels.aim(rowOf(next));
            reveal(panels.grid(), line, next);
        }
        notices.hint("");
    });
}

void PriceQuoting::DB_DragDrop(int panel, const Drop &drop)
{
    if (!drop.source)
        return clipboard.drop(panel, drop.text);
    const auto *list = as<PriceListWindow>(&drop.source->form());
    if (!list || drop.source->name() != "imgPriceDrag")
        return;
    const int row = window.DB[panel].mouseRow();
    runner.run({.name = "DB_DragDrop", .changes = true, .right = protection.toInsertLines()}, [&] {
        panels.makeCurrent(panel);
        if (refusesPartHead())
            return;
        const int end = panels.sheet().numEnd() + 1;
        const int line = row < 0 ? end : std::clamp(RowToLine(row), 1, end);
        if (const QList<QuoteLine> entries = list->DragBuffer(); insert(entries, line)) {
            nameUntitledSheet(list->DragItem());
            const int last = line + int(entries.size()) - 1;
            panels.select(line, last);
            reveal(panels.grid(), line, last);
        }
    });
}
