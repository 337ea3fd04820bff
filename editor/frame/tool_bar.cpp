#include "tool_bar.h"

#include "platform/dialogs/dialogs.h"
#include "shell/core/build.h"

using Tool = EstimateWindow::Tool;

static QString showOrHide(const QString &what, bool isShown)
{
    return what + (isShown ? "の非表示" : "の表示");
}

ToolBar::ToolBar(const EstimateParts &parts, Editors &editors, JumpPanel &jump, const OrderCommands &orderCommands,
                 const WayBack &wayBack)
    : EstimateParts(parts), orders(orderCommands)
{
    for (Button &button : window.btnEstm.each())
        button.takesNoFocus = true;
    window.btnReturn.takesNoFocus = true;
    const std::pair<Tool, bool> windows[] = {{Tool::Object, basBrisk::offered[basBrisk::Objects]},
                                             {Tool::Site, basBrisk::offered[basBrisk::Sites]},
                                             {Tool::Customer, basBrisk::offered[basBrisk::Customers]},
                                             {Tool::Process, bool(basBrisk::NewProcessForm)},
                                             {Tool::Orders, bool(basBrisk::NewOrderForm)}};
    for (const auto &[tool, isThere] : windows)
        window.btnEstm[tool].setEnabled(isThere);
    window.btnEstm.on.mouseDown = [this, &editors, &jump](int tool, const Mouse &mouse) {
        if (mouse.button != MouseButton::Left)
            return;
        if (window.mdiMove.visible()) {
            jump.hide();
            editors.resume();
        }
        press(Tool(tool));
    };
    window.btnEstm.on.mouseMove = [this](int tool) { notices.hint(hintOf(Tool(tool))); };
    window.btnReturn.on.click = [this] { window.menus.mnuReturn.click(); };
    window.btnReturn.on.mouseMove = [this, &wayBack] { notices.hint(wayBack.hint()); };
}

ToolBar::Ledger ToolBar::ledgerOf(Tool tool) const
{
    EstimateMenus &menus = window.menus;
    if (tool == Tool::Object)
        return {"物件台帳", Cover::ObjectNumber, menus.mnuObjectMake, menus.mnuObjectCall};
    if (tool == Tool::Site)
        return {"工事台帳", Cover::SiteNumber, menus.mnuSiteMake, menus.mnuSiteCall};
    return {"顧客台帳", Cover::CustomerNumber, menus.mnuCustomMake, menus.mnuCustomCall};
}

void ToolBar::press(Tool tool)
{
    EstimateMenus &menus = window.menus;
    switch (tool) {
    case Tool::Face: return menus.mnuFace.click();
    case Tool::Items: return menus.mnuItem.click();
    case Tool::Tree: return menus.mnuTreeOn.click();
    case Tool::Cost: return menus.mnuGenka.click();
    case Tool::Prices: return menus.mnuPrice.click();
    case Tool::Process: return menus.mnuProcess.click();
    case Tool::Print: return menus.mnuPrint.click();
    case Tool::Total: return menus.mnuAmountDisp.click();
    case Tool::Orders:
        return window.isOldStyle() ? notices.refuse("従来型では発注書は作ることはできません", "発注書")
                                   : menus.mnuOrderList.click();
    case Tool::Object:
    case Tool::Site:
    case Tool::Customer: return openLedger(ledgerOf(tool));
    }
}

void ToolBar::openLedger(const Ledger &ledger)
{
    const int answer = isLinked(ledger)
                           ? Msg::noPressed
                           : msgBox(ledger.name + QString("を作成しますか？\r「いいえ」では、一覧から呼び出します"),
                                    Msg::YesNoCancel + Msg::Question, window.estTitle());
    if (answer == Msg::yesPressed)
        ledger.make.click();
    else if (answer == Msg::noPressed)
        ledger.call.click();
}

QString ToolBar::hintOf(Tool tool) const
{
    const Layout &layout = cEst.layout;
    switch (tool) {
    case Tool::Face: return "表紙の表示";
    case Tool::Items: return "内訳書の表示";
    case Tool::Tree: return showOrHide("ツリー", layout.mnuTreeOn);
    case Tool::Cost: return panels.isOnSheet() ? showOrHide("原価行", panels.view().gk) : QString();
    case Tool::Prices: return "単価リストの表示";
    case Tool::Process: return orders.isChartShown() ? showOrHide("工程表", *orders.isChartShown()) : QString();
    case Tool::Orders: return "発注書リストの表示";
    case Tool::Print: return "印刷設定画面の表示";
    case Tool::Total: return showOrHide("合計表", layout.mnuAmount);
    case Tool::Object:
    case Tool::Site:
    case Tool::Customer: break;
    }
    const Ledger ledger = ledgerOf(tool);
    return ledger.name + QString(isLinked(ledger) ? "の呼び出し" : "の作成");
}
