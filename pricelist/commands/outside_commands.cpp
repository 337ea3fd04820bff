#include "outside_commands.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/dialogs/show_web.h"

#include <QScopeGuard>

namespace Prices {

namespace {

QString resolved(const QString &reference)
{
    for (const QString &folder : {QString(), folders.ProgPath, folders.DataPath})
        if (File::exists(folder + reference))
            return folder + reference;
    return reference;
}

}

OutsideCommands::OutsideCommands(Desk &shared) : desk(shared), book(shared.book)
{
    PriceFrame &frame = desk.frame;
    frame.mnuDataShow.on.click = frame.btnData.on.click =
        desk.command("mnuDataShow_Click", std::nullopt, this, &OutsideCommands::showReference);
    frame.mnuSponserDel.on.click =
        desk.command("mnuSponserErase_Click", NeededRight{Right::ArrangePrices, "ｽﾎﾟﾝｻｰの削除"}, this,
                     &OutsideCommands::removeSuppliers);
    frame.mnuCost.on.click = desk.command("mnuCost_Click", std::nullopt, this, &OutsideCommands::takeCostData);
}

void OutsideCommands::showReference()
{
    const QString title = "参考データ";
    if (book.level() == Level::Items)
        return refuse("項目では表示できません", title);
    const PriceRow row = book.currentRow();
    if (!row.has(PriceRow::Reference))
        return refuse("参考用の設定がありません", title);
    if (row[PriceRow::Reference].isEmpty())
        return refuse("参考用のファイルの登録がありません", title);

    basQuillon::ShowWeb(resolved(row[PriceRow::Reference]));
}

void OutsideCommands::removeSuppliers()
{
    if (!book.index().supplierLines.isEmpty() && askYesNo("ｽﾎﾟﾝｻｰ企業を削除しますか？", Msg::Question, "単価詳細"))
        desk.details.removeSuppliers();
}

void OutsideCommands::takeCostData()
{
    const std::shared_ptr<Form> form = basBrisk::NewCostForm();
    CostDataWindow *window = as<CostDataWindow>(form.get());
    if (!window || book.level() == Level::Items || !hasRight("積算資料の取り込み", Right::ArrangePrices) ||
        !hasRight("積算資料の取り込み", Right::EditPrices))
        return;
    const auto unload = qScopeGuard([&] { form->unload(); });
    window->father = desk.frame.shared_from_this();
    form->showModal();
    const std::optional<CostData> data = window->answer();
    if (!data)
        return;

    passSupplierRows(book);
    if (data->bringsRows())
        return insertCostRows(data->stp);
    if (!book.list().blankRow().has(PriceRow::CostCode))
        return;
    if (!data->stp.isEmpty() || askYesNo("積算資料の単価データの置換をしますか", Msg::Question, "積算単価"))
        updateByCode(book, *data);
}

void OutsideCommands::insertCostRows(const QList<CostRecord> &records)
{
    const QString title = "積算資料登録";
    if (records.size() > book.room() &&
        !askYesNo("行数制限を越えます。制限一杯まで取り込みますか", Msg::Exclamation, title))
        return;
    if (book.room() == 0)
        return refuse("行数制限を越えました", title);
    desk.tellUsual(insertRecords(book, records.mid(0, book.room())));
}

}
