#include "menu_state.h"

#include "document/view/sheet_table.h"
#include "input/clsKeyin.h"
#include "platform/system/system.h"
#include "shell/core/build.h"
#include "shell/core/company.h"
#include "shell/members/members.h"

struct MenuState::Facts {
    bool cover = false;
    bool sheet = false;
    bool writable = false;
    bool newStyle = false;
    bool typing = false;

    // Of the current sheet
    int level = 0;
    int ownLine = 0;
    bool partHead = false;
    bool byParts = false; // a part head, or a sheet below one
    bool lumpSumPart = false;
    bool oneLine = false;
    int subtotal = 0;

    // Of the open cell
    bool unitCell = false; // that can be typed into
    bool profitRate = false;
    bool text = false;
};

namespace {

struct Rule {
    MenuItem &item;
    bool holds;
};

}

MenuState::MenuState(const EstimateParts &parts, CellEditor &cellEditor, CoverEditor &coverEditor, Editors &boxes,
                     const OrderCommands &orderCommands)
    : EstimateParts(parts), menus(window.menus), cells(cellEditor), fields(coverEditor), editors(boxes),
      orders(orderCommands)
{
    for (MenuItem *head : {&menus.mnuMove, &menus.mnuEdit, &menus.mnuEstFormat, &menus.mnuView, &menus.mnuPop})
        head->on.click = [this] {
            notices.hint("");
            MenuChecked();
        };
}

void MenuState::MenuChecked()
{
    const Facts now = facts();
    enable(now);
    check(now);
    listPanels();
    listUnits();
    listStamps();
}

MenuState::Facts MenuState::facts() const
{
    Facts now{.cover = panels.current() == coverPanel,
              .sheet = panels.isOnSheet(),
              .writable = !protection.isProtected(),
              .newStyle = !window.isOldStyle(),
              .typing = editors.isTyping()};
    if (!now.sheet)
        return now;
    const clsEstData &sheet = panels.sheet();
    now.level = sheet.mLebel();
    now.ownLine = panels.ownLine();
    now.partHead = sheet.isPartHead();
    now.byParts = sheet.isPartHead() || sheet.isBelowPartHead();
    now.lumpSumPart = sheet.isBelowPartHead() && cEst.estm(sheet.Mother).isLumpSum(now.ownLine, Side::Estimate);
    now.oneLine = panels.selection().count() == 1;
    now.subtotal = sheet.MidleTotal(panels.selection().first);
    now.unitCell = cells.isWritable() && cells.cell()->kind == Cell::Unit;
    now.profitRate = cells.isOpen() && cells.cell()->kind == Cell::ProfitRate;
    now.text = cells.isOpen() && !cells.cell()->holdsFigure();
    return now;
}

void MenuState::enable(const Facts &is)
{
    const auto isEmpty = [this](Cover::Field field) { return cEst.cover.Face[field].isEmpty(); };
    const bool takesLines = is.sheet && !is.partHead;
    // clang-format off
    const Rule rules[] = {
        {menus.mnuSite,        basBrisk::offered[basBrisk::Sites]},
        {menus.mnuObject,      basBrisk::offered[basBrisk::Objects]},
        {menus.mnuCustom,      basBrisk::offered[basBrisk::Customers]},
        {menus.mnuTake,        window.relatives.any()},
        {menus.mnuDataRead,    is.sheet && !is.byParts && basBrisk::ReadOtherData},
        {menus.mnuPrintForm,   bool(basBrisk::PaperForm)},
        {menus.mnuPrint,       true},
        {menus.mnuOrderList,   is.newStyle && basBrisk::NewOrderForm},
        {menus.edit.mnuRedo,   cEst.history.canRedo() || (is.typing && keyin().CheckUndoEnabled(History::Redo))},
        {menus.edit.mnuCut,    true},
        {menus.edit.mnuCopy,   true},
        {menus.edit.mnuPaste,  Clipboard::hasText()},
        {menus.mnuIns,         is.sheet},
        {menus.mnuDel,         is.sheet},
        {menus.mnuRev,         is.sheet && !cEst.rack.content().empty()},
        {menus.mnuPoprev,      is.sheet && !cEst.rack.content().empty()},
        {menus.mnuLineCopy,    takesLines},
        {menus.mnuStore,       takesLines},
        {menus.mnuDump,        takesLines},
        {menus.mnuMerge,       is.sheet && is.newStyle && !is.byParts},
        {menus.mnuCherge,      is.sheet},
        {menus.mnuChCopy,      is.sheet && !is.text},
        {menus.mnuRecalc,      is.sheet},
        {menus.conversion.mnuXfer, is.writable && is.typing && !is.profitRate},
        {menus.mnuDic,         is.writable},
        {menus.mnuDate,        true},
        {menus.mnuMidleTotal,  is.sheet && is.newStyle && !is.byParts && is.oneLine},
        {menus.mnuFormat,      true},
        {menus.mnuTax,         is.cover},
        {menus.mnuChergeSet,   is.sheet},
        {menus.mnuZip,         is.cover && fields.field() == Cover::Site},
        {menus.mnuFace,        true},
        {menus.mnuItem,        true},
        {menus.mnuDetail,      true},
        {menus.mnuTop,         is.sheet},
        {menus.mnuNext,        is.level > 0},
        {menus.mnuBefore,      is.level > 0 && is.ownLine > 1},
        {menus.mnuUP,          is.level > 0},
        {menus.mnuPopUp,       is.level > 0},
        {menus.mnuDown,        is.sheet && is.level + 1 < cEst.flags.EstDepth},
        {menus.mnuEnd,         is.sheet},
        {menus.mnuReload,      is.sheet && !is.newStyle},
        {menus.mnuPrePos,      !panels.PrePosList.isEmpty()},
        {menus.mnuMoveTo,      true},
        {menus.mnuClose,       true},
        {menus.mnuGenka,       is.sheet},
        {menus.mnuUnit,        is.unitCell},
        {menus.mnuBuiDsp,      is.newStyle && is.lumpSumPart},
        {menus.mnuAmount,      is.sheet},
        {menus.mnuTreeOn,      true},
        {menus.mnuPrice,       takesLines},
        {menus.mnuBank,        is.cover && fields.isOnBank() && basBrisk::NewBankForm},
        {menus.mnuProcess,     bool(basBrisk::NewProcessForm)},
        {menus.mnuScale,       true},
        {menus.mnuOver,        true},
        {menus.mnuPara,        true},
        {menus.bars.mnuToolBox, true},
        {menus.bars.mnuStatus, true},
    };
    // clang-format on
    for (const auto &[item, holds] : rules)
        item.setEnabled(holds && !window.mdiMove.visible());

    // Also from the jump panel: Escape leads there from what was typed.
    menus.edit.mnuUndo.setEnabled(cEst.history.canUndo() || (is.typing && keyin().CheckUndoEnabled(History::Undo)));

    constexpr int dateMode = 5;
    const bool isOnDate = is.cover && fields.field() == Cover::IssueDate;
    for (MenuItem &mode : menus.conversion.mnuXferSW.each())
        mode.setEnabled(isOnDate ? mode.index() == dateMode : mode.index() < dateMode);
    menus.mnuSiteMake.setEnabled(isEmpty(Cover::SiteNumber));
    menus.mnuObjectMake.setEnabled(isEmpty(Cover::ObjectNumber));
    menus.mnuCustomMake.setEnabled(isEmpty(Cover::CustomerNumber));
    menus.mnuPermission.setEnabled(is.newStyle);
    menus.mnuObject.setVisible(is.newStyle && window.wk() == DocumentKind::Estimate);
    menus.mnuDataRead.setVisible(is.newStyle);
    menus.mnuMidleTotal.setVisible(is.newStyle);
    menus.mnuSeeCalc.setVisible(window.SEE);
}

void MenuState::check(const Facts &is)
{
    const QString tax = cEst.cover.Face[Cover::Tax];
    const PartDisplay display = is.sheet ? panels.view().Bdsp : PartDisplay::Standard;
    // clang-format off
    const Rule rules[] = {
        {menus.mnuDateNengo,  cEst.layout.mnuDateNengo},
        {menus.mnuTaxOut,     tax.contains("外税")},
        {menus.mnuTaxIn,      tax.contains("内税")},
        {menus.mnuTaxNo,      tax.contains("税抜")},
        {menus.mnuTaxOff,     tax.isEmpty()},
        {menus.mnuUnCalc,     is.sheet && panels.sheet().UnCalcLine(panels.line()) != 0},
        {menus.mnuFace,       is.cover},
        {menus.mnuItem,       is.sheet && is.level == 0},
        {menus.mnuEcal,       panels.mnuEcal},
        {menus.mnuGenka,      is.sheet && panels.view().gk},
        {menus.mnuBuiNorm,    display == PartDisplay::Standard},
        {menus.mnuBuiNum,     display == PartDisplay::Quantities},
        {menus.mnuBuiTotal,   display == PartDisplay::Amounts},
        {menus.mnuAmountDisp, cEst.layout.mnuAmount},
        {menus.mnuProcess,    orders.isChartShown().value_or(false)},
        {menus.mnuTreeOn,     cEst.layout.mnuTreeOn},
    };
    // clang-format on
    for (const auto &[item, holds] : rules)
        item.setChecked(holds);
    for (MenuItem &level : menus.mnuMidleSet.each())
        level.setChecked(is.sheet && level.index() == is.subtotal);
    for (MenuItem &corner : menus.mnuAmountPos.each())
        corner.setChecked(corner.index() == cEst.layout.amountPos);
}

void MenuState::listPanels()
{
    for (int panel = 1; panel <= menus.mnuArray.highest(); ++panel) {
        MenuItem &item = menus.mnuArray[panel];
        const clsEstMdi &view = cEst.Ewn(panel);
        item.setVisible(view.nephew >= 0);
        if (view.nephew < 0)
            continue;
        const clsEstData &sheet = cEst.estm(view.nephew);
        QString title = sheet.hTitle(sheet.mLebel(), Side::Estimate, view.Bpos);
        if (sheet.isBelowPartHead() && sheet.Btop + 1 < sheet.mLebel())
            title.prepend(u'(' + sheet.bttl(view.Bpos) + u')');
        item.setUserText(title.isEmpty() ? window.mdiDetail[panel].caption() : title);
        item.setChecked(panel == panels.current());
        item.setEnabled(!window.mdiMove.visible());
    }
}

void MenuState::listUnits()
{
    if (std::exchange(listedUnits, company.UnitTable.value(1)) == company.UnitTable.value(1))
        return;
    const QStringList units = listedUnits.split(u'\t');
    for (int index = 0; index < std::max(int(units.size()), menus.mnuUnitName.count()); ++index) {
        MenuItem &item = menus.mnuUnitName.has(index) ? menus.mnuUnitName[index] : menus.mnuUnitName.load(index);
        item.setUserText(units.value(index));
        item.setVisible(!units.value(index).isEmpty());
    }
}

void MenuState::listStamps()
{
    const QList<Permit> &permits = cEst.cover.permits;
    Array<MenuItem> &items = menus.mnuPermissionRegOrder;
    for (int slot = 0; slot < std::max(int(permits.size()), items.count()); ++slot) {
        MenuItem &item = items.has(slot) ? items[slot] : items.load(slot);
        const int approver = permits.value(slot).number;
        const QString name =
            approver == 0 ? QString() : u' ' + basQuillon::memberNumbered(approver).Name.replace(u'&', "&&");
        item.setCaption("(&" + QString::number(slot + 1) + u')' + name);
        item.setVisible(slot < permits.size());
    }
}
