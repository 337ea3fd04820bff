#include "desk.h"

#include "platform/dialogs/dialogs.h"

#include <QScopedValueRollback>

namespace Prices {

void Desk::run(const char *procedure, const std::function<void()> &work)
{
    if (running)
        return;
    const QScopedValueRollback busy(running, true);
    try {
        const OnError report{Answer::Report, {"frmPriceList", procedure}};
        details.close();
        editors.commit();
        work();
    }
    catch (const Leave &) {
    }
    view.refresh();
    if (!closingWord.isEmpty())
        frame.StatusDisp(std::exchange(closingWord, {}));
}

// The steps that could be undone name rows by their places.
bool Desk::isRenewed()
{
    const bool isOther = book.isRenewed();
    if (isOther)
        frame.listCells.undoCls();
    return isOther;
}

void Desk::tellUsual(Outcome outcome)
{
    switch (outcome) {
    case Outcome::ReadOnly: return refuse(book.told("この単価リストは書込み禁止です"), "単価リスト");
    case Outcome::Full: return refuse(QString("登録可能行数制限(%1行)一杯です").arg(mostRows));
    case Outcome::NoNumber: return refuse("明細の追加はできません", "単価表");
    case Outcome::Done:
    case Outcome::Nothing:
    case Outcome::Marked:
    case Outcome::SponsorRow:
    case Outcome::Link:
    case Outcome::Failed: break;
    }
}

void Desk::tell(const ChangeAccount &account, const QString &done, const QString &title)
{
    sayAfterwards(account.done(done));
    if (account.leaves())
        msgBox(account.left(), Msg::Exclamation, title);
}

bool Desk::mayOverwrite(const QString &path)
{
    const QList<PriceItem> &items = book.index().items.all();
    const auto item = std::ranges::find_if(items, [&](const PriceItem &it) {
        return it.list > 0 && path.endsWith(u'\\' + PriceList::fileName(it.list), Qt::CaseInsensitive);
    });
    const QString name = item == items.end() ? path : "単価リストの「" + item->name.text() + "」";
    hasDeclined = !askYesNo(name + "は開いた後に他の端末で変更されています。\r上書きしますか",
                            Msg::Exclamation + Msg::SecondDefault, "単価リスト保存");
    return !hasDeclined;
}

bool Desk::maySaveFew(int items)
{
    return askYesNo(QString("単価リストの項目数が%1行しかありませんがこのまま保存しますか。").arg(items),
                    Msg::Exclamation + Msg::SecondDefault, "単価リスト保存");
}

void Desk::tellDamage(const QString &path)
{
    refuse(path + "は壊れています。\r読めた内容は表示できますが、書込みはできません。", "単価リスト");
}

bool hasRight(const QString &feature, Right::Path right)
{
    return basQuillon::isGranted({right, feature});
}

void refuse(const QString &reason, const QString &title)
{
    msgBox(reason, Msg::Critical, title);
}

}
