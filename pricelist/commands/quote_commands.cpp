#include "quote_commands.h"

#include "platform/dialogs/dialogs.h"
#include "pricelist/prices/item_levels.h"
#include "shell/dialogs/input_box.h"
#include "shell/members/absent_server.h"
#include "shell/members/members.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"
#include "shell/text/text_parts.h"

#include <numeric>

namespace Prices {

QuoteCommands::QuoteCommands(Desk &shared, LevelCommands &levelCommands, Session &use)
    : desk(shared), book(shared.book), levels(levelCommands), session(use)
{
    PriceFrame &frame = desk.frame;
    frame.mnuUse.on.click = frame.btnUse.on.click =
        desk.command("mnuUse_Click", NeededRight{Right::QuotePrices, "単価引用"}, this, &QuoteCommands::quote);
    frame.mnuAllUse.on.click =
        desk.command("mnuAllUse_Click", NeededRight{Right::QuotePrices, "単価引用"}, this, &QuoteCommands::quoteAll);
    frame.mnuReg.on.click = frame.btnReg.on.click = desk.command(
        "mnuReg_Click", NeededRight{Right::RegisterPrices, "単価登録"}, this, &QuoteCommands::registerLines);
    frame.mnuAllReg.on.click = desk.command("mnuAllReg_Click", NeededRight{Right::RegisterPrices, "単価登録"}, this,
                                            &QuoteCommands::registerAllLines);
    frame.mnuRaise.on.click = desk.command("mnuRaise_Click", NeededRight{Right::EditPrices, "単価の一括変更"}, this,
                                           &QuoteCommands::raisePrices);

    // As a second click, a double click would quote or register once more, and neither can be undone.
    frame.btnUse.on.dblClick = frame.btnReg.on.dblClick = [] {};
}

bool QuoteCommands::hasSheet() const
{
    if (!desk.father.sheet())
        refuse("内訳明細書より単価ﾘｽﾄを呼び出してください");
    return desk.father.sheet();
}

bool QuoteCommands::showsOldPrices()
{
    desk.hasDeclined = false;
    if (book.isChanged())
        desk.tellUsual(book.DataPut());
    if (desk.hasDeclined) {
        refuse("ほかの端末が変えた単価を残すので、引用できません。\r「復帰」を押して自分の変更を破棄してから、"
               "もう一度引用してください。");
        return true;
    }
    const int marked = book.marks().count();
    const bool isOld = desk.isRenewed();
    const int gone = marked - book.marks().count();
    if (isOld)
        refuse("ほかの端末が単価を変えたので、読み直しました。\r" +
               (gone > 0 ? QString("印を付けた%1行は、なくなりました。\r").arg(gone) : QString()) +
               "単価を確かめて、もう一度引用してください。");
    return isOld;
}

// ------------------------------------------------------------------------------------------------ marks

void QuoteCommands::sayCount()
{
    const int count = book.marks().count();
    desk.sayAfterwards(count > 0 ? QString("引用数 %1").arg(count) : "引用される単価はありません");
}

void QuoteCommands::udTake()
{
    if (desk.father.EstLock())
        return refuse("見積書が書き込み禁止です");
    if (showsOldPrices())
        return;
    const Outcome outcome = book.udTake();
    if (outcome == Outcome::Link)
        return levels.udDown();
    if (outcome == Outcome::Full)
        return refuse("引用制限一杯です。一度引用してください。");
    outcome == Outcome::Done ? sayCount() : beep();
}

void QuoteCommands::udRemove()
{
    if (!book.markedLine(book.CurRow()))
        return;
    book.udRemove();
    sayCount();
}

// ------------------------------------------------------------------------------------------------ quoting

// A sheet that has no title yet is named after the item from which it gets its first line.
void QuoteCommands::handOver(const QList<QuoteLine> &lines, const QString &item)
{
    if (DocumentWindow *estimate = desk.father.window())
        estimate->PriceQuote(lines, item);
    book.clearMarks();
}

void QuoteCommands::quote()
{
    if (desk.father.EstLock())
        return refuse("見積書は書込み禁止です");
    if (!hasSheet() || showsOldPrices())
        return;
    const bool hasMarks = !book.marks().isEmpty();
    const QList<int> rows = desk.view.selectedRows();
    if (!hasMarks && rows.size() == 1 && book.linkAt(rows.first()))
        return levels.udDown();
    const std::optional<QList<QuoteLine>> lines = hasMarks ? book.marks().records() : book.records(rows);
    if (!lines || lines->isEmpty())
        return beep();
    const int item = book.level() == Level::Items ? rows.value(0) : book.currentItem();
    const QString title = hasMarks ? book.marks().all().first().item : itemName(item);
    const bool closes = desk.frame.mnuQuoteClose.checked(); // Closing saves too.
    if (!closes)
        desk.tellUsual(book.DataPut());
    handOver(*lines, title);
    if (closes)
        session.leave();
}

void QuoteCommands::quoteAll()
{
    if (book.RowCount() == 0 || !hasSheet())
        return;
    if (desk.father.showsOldBreakdown())
        return refuse("従来型の内訳書のため全行引用はできません");
    if (!book.marks().isEmpty())
        return refuse("引用マークをしていると全行引用はできません");
    if (desk.father.EstLock())
        return refuse("見積書が書込み禁止です");
    if (showsOldPrices())
        return;
    QList<int> rows(book.RowCount());
    std::iota(rows.begin(), rows.end(), 1);
    const std::optional<QList<QuoteLine>> lines =
        book.records(rows, [this](int count) { desk.frame.StatusDisp(QString("引用中 %1").arg(count)); });
    if (!lines || lines->isEmpty())
        return;
    handOver(*lines, itemName(book.currentItem()));
    session.leave();
}

void QuoteCommands::beginDrag(RowRange rows)
{
    dragged.clear();
    const std::optional<Link> link = book.linkAt(rows.first);
    if (rows.first > book.RowCount() || (link && link->kind == Link::Variants) ||
        !hasRight("単価引用", Right::QuotePrices) || showsOldPrices())
        return;
    for (int row = rows.first; row < rows.first + rows.count && row <= book.RowCount(); ++row)
        dragged += book.record(row, book.shownLine(row));
    desk.frame.imgPriceDrag.setTag(QString::number(dragged.size()));
    desk.frame.imgPriceDrag.beginDrag();
}

// ------------------------------------------------------------------------------------------------ registering

bool QuoteCommands::mayRegister(const QString &refusalOfMarks) const
{
    if (basBrisk::lacksOfficePrices()) {
        refuse("事務所の単価リストはデータサーバにあります。\rつながってから登録してください。");
        return false;
    }
    (void)desk.isRenewed(); // Whoever had the list open may have left.
    const Outcome outcome = book.mayMoveRows();
    if (outcome != Outcome::Done)
        refuse(outcome == Outcome::Marked ? refusalOfMarks : book.told("単価表は書込みできません"));
    const QString question =
        "項目リストに登録すると、名称だけの項目ができ、単価は入りません。\r単価も登録するには、"
        "「いいえ」を押し、入れたい項目を Enter で開いてから登録します。\r名称だけの項目を作りますか";
    return outcome == Outcome::Done && hasSheet() &&
           (book.level() != Level::Items ||
            (askYesNo(question, Msg::Exclamation + Msg::SecondDefault, "単価登録") && hasSheet()));
}

Outcome QuoteCommands::registerWith(Outcome (*way)(PriceBook &, const Registration &), bool upToLimit)
{
    const Right::Path seeingCosts = Right::ShowCosts(desk.father.window()->opened().id.wk);
    const bool withCosts = basQuillon::ChergeProtect(seeingCosts) == Access::Allowed;
    desk.frame.listCells.undoCls();
    const int before = book.RowCount();
    QStringList lost;
    ToldRows elsewhere;
    auto known = Registration::GiveUp;
    const auto attempt = [&] {
        const SelectedLines lines = *desk.father.window()->selection();
        return way(book, {.sheet = *desk.father.sheet(),
                          .first = lines.first,
                          .last = lines.last,
                          .person = desk.father.person(),
                          .withCosts = withCosts,
                          .part = desk.father.part(),
                          .upToLimit = upToLimit,
                          .known = [&](const QStringList &losses) { return lost = losses, known; },
                          .isBelow = [&](auto &&...row) { elsewhere.add(row...); }});
    };
    Outcome outcome = attempt();
    if (!lost.isEmpty()) {
        const QString question = "前からある行の単価が変わります。元には戻せません。\r" +
                                 basQuillon::firstOf(lost).join(u'\r') +
                                 "\r新しい単価にしますか。「いいえ」のときは、この単価だけを前のまま残します";
        known = askYesNo(question, Msg::Question, "単価登録") ? Registration::Replace : Registration::Keep;
        if (!hasSheet()) // The estimate may have closed meanwhile.
            return Outcome::Nothing;
        outcome = attempt();
    }
    desk.hasDeclined = false;
    const bool isStored = book.isChanged();
    book.keep();
    if (desk.hasDeclined)
        desk.sayAfterwards("ほかの端末が変えた単価を残したので、登録していません");
    else if (outcome == Outcome::Done && known == Registration::Keep)
        desk.sayAfterwards(isStored ? "前の単価を残し、ほかを登録しました" : "前の単価を残しました");
    else if (outcome == Outcome::Done && book.RowCount() == before && (isStored || elsewhere.isEmpty()))
        desk.sayAfterwards(isStored ? "前からある行に登録しました" : "前からある行の単価は、そのままです");
    if (!elsewhere.isEmpty())
        msgBox(elsewhere.below("次の%1行は、もうあるので登録していません。") +
                   "\r単価を直すときは、その行を Enter で開きます。",
               Msg::Exclamation, "単価登録");
    return outcome;
}

void QuoteCommands::registerLines()
{
    if (!mayRegister("引用マーク中は登録はできません"))
        return;
    const Outcome outcome = registerWith(registerSelected);
    if (outcome == Outcome::SponsorRow)
        refuse("スポンサー行の上では登録はできません");
    if (outcome == Outcome::Full)
        refuse(QString("登録制限(最大%1行)にかかりました").arg(mostRows), "単価登録");
}

void QuoteCommands::registerAllLines()
{
    if (!mayRegister("引用マークをしていると全行登録はできません"))
        return;
    const QString question =
        QString("単価表の登録数制限(%1行)にかかりました\r制限いっぱいまで登録しますか").arg(mostRows);
    Outcome outcome = registerWith(registerAll);
    if (outcome == Outcome::Full) {
        if (!askYesNo(question, Msg::Question, "単価") || !hasSheet())
            return;
        outcome = registerWith(registerAll, true);
    }
    if (outcome == Outcome::SponsorRow)
        refuse("スポンサー行の上では登録はできません");
    desk.view.select({book.CurRow(), 1});
}

// ------------------------------------------------------------------------------------------------ raising

void QuoteCommands::raisePrices()
{
    const QString title = "単価の一括変更";
    if (book.mayMoveRows() == Outcome::Marked)
        return refuse("引用マーク中は変更できません", title);
    RowRange rows = desk.view.selection();
    if (book.level() == Level::Items) // A heading stands for all below it.
        rows.count = lastBelow(book.index().items, rows.first + rows.count - 1) - rows.first + 1;
    const int count = std::min(rows.count, book.RowCount() - rows.first + 1);
    if (count < 1)
        return beep();
    const std::optional<QList<PriceList>> lists = book.listsOf(rows);
    if (!lists)
        return;
    if (rows.count > desk.view.selection().count)
        desk.view.select(rows);
    const QString what = QString(book.level() == Level::Items ? "%1項目の中のすべての単価" : "%1行の単価").arg(count);
    QString percent = "100";
    const QString typed = basQuillon::AskInput(desk.view.revealSelection() + what +
                                                   "を、いまの何％にしますか。\r（4％上げるときは 104 と入れます）",
                                               title, percent, FieldMode::Number);
    const Money rate = basQuillon::ToCurrency(basQuillon::plainNumber(typed).value_or(QString()));
    if (percent == "Cancel" || rate == 100)
        return;
    if (rate <= 0 || rate > 1000)
        return refuse("1から1000までの数字で入力してください", title);
    // Whoever types 4 for a raise of 4 % would have no way back.
    const QString example = "10,000円の単価は" + basQuillon::yen(rate * 100) + "になります。";
    if (!askYesNo(what + "を" + generalText(rate) + "％にします。\r" + example + "\rよろしいですか",
                  Msg::Exclamation + Msg::SecondDefault, title))
        return;
    const auto hasCosts = [](const PriceList &list) {
        return std::ranges::any_of(list.rows.all(), [](const PriceRow &row) { return !row[PriceRow::Cost].isEmpty(); });
    };
    const bool withCosts =
        std::ranges::any_of(*lists, hasCosts) && basQuillon::ChergeProtect(Right::EditCostPrices) == Access::Allowed &&
        askYesNo("原価も同じ率で変えますか。\r（55％のように率で入っている原価は、どちらでも定価について動きます）",
                 Msg::Question, title);
    ChangeAccount account;
    const Outcome outcome = book.raise(*lists, rows, {rate, withCosts}, account);
    desk.tellUsual(outcome);
    if (outcome == Outcome::Nothing && !account.leaves())
        refuse(what + "には、率で変わる単価がありません", title);
    if (outcome == Outcome::Done || outcome == Outcome::Nothing)
        desk.tell(account, "%1行の単価を" + generalText(rate) + "％にしました", title);
}

}
