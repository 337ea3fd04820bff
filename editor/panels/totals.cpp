#include "totals.h"

#include <algorithm>

Totals::Totals(EstimateWindow &owner, Notices &notices)
    : TotalsPanel(owner.cEst, {owner.mdiAmount, owner.amount, owner.linInter}), window(owner), layout(owner.cEst.layout)
{
    window.amount.takesNoFocus = true;
    window.cmdRecalc.takesNoFocus = true;
    window.menus.mnuAmountDisp.on.click = {this, &Totals::mnuAmountDisp_Click};
    window.menus.mnuAmountPos.on.click = {this, &Totals::mnuAmountPos_Click};
    window.mdiAmount.on.resize = {this, &Totals::mdiAmount_Resize};
    window.mdiAmount.on.mdiClose = [this] { layout.mnuAmount = false; };
    window.cmdRecalc.on.click = window.amount.on.dblClick = [this] { window.menus.mnuRecalc.click(); };
    window.cmdRecalc.on.mouseMove = [&notices] { notices.hint("再計算の実行"); };
    window.amount.on.mouseMove = [&notices] { notices.hint(""); };
}

void Totals::open()
{
    wk = window.wk();
    if (layout.amountPos < Free || layout.amountPos > TopLeft)
        layout.amountPos = TopRight;
    window.mdiAmount.setBorderStyle(mdBorder::固定);
    window.mdiAmount.setMinButton(false);
    window.mdiAmount.setMaxButton(false);
    window.mdiAmount.setIcon(window.icon());
    if (layout.amountPos == Free)
        window.mdiAmount.move(Twips(layout.amountLeft * window.innerWidth()),
                              Twips(layout.amountTop * window.innerHeight()));
    window.mdiAmount.setVisible(layout.mnuAmount);
    AmountFormat(0);
}

void Totals::keepPlace()
{
    layout.amountLeft = window.mdiAmount.left() / std::max(window.innerWidth(), 1.0);
    layout.amountTop = window.mdiAmount.top() / std::max(window.innerHeight(), 1.0);
}

void Totals::AmountMove()
{
    MDIchild &frame = window.mdiAmount;
    if (!frame.visible())
        return;
    fitFrame();
    const Twips button = window.toolBox.visible() ? window.btnReturn.width() : 0;
    const Twips bar = window.pctStatus.visible() ? window.pctStatus.height() : 0;
    const Twips right = Twips(window.innerWidth()) - frame.width();
    const Twips bottom = Twips(window.innerHeight()) - frame.height() - bar;
    switch (layout.amountPos) {
    case TopRight: frame.move(besideTitleButtons(right - button), 0); break;
    case BottomRight: frame.move(right, bottom); break;
    case BottomLeft: frame.move(0, bottom); break;
    case TopLeft: frame.move(0, 0); break;
    }
    frame.toFront();
}

// Below the tool bar the panel in front has its title buttons. They stay free, if the tools leave room for that.
Twips Totals::besideTitleButtons(Twips usual)
{
    const MDIchild &front = window.frameOf(window.cEst.dtIndex), &frame = window.mdiAmount;
    const Twips end = window.pctClient.left() + front.left() + front.width();
    const Twips left = end - 3 * front.scaleTop() - frame.width();
    const Twips title = window.pctClient.top() + front.top() + front.scaleLeft(); // It stands below the border.
    const bool covers = front.visible() && frame.height() > title && usual > left && usual < end;
    Twips tools = 0;
    for (const Button &tool : window.btnEstm.each())
        if (tool.visible())
            tools = std::max(tools, tool.left() + tool.width());
    return covers && left >= tools ? left : usual;
}

void Totals::mnuAmountDisp_Click()
{
    layout.mnuAmount = !layout.mnuAmount;
    if (layout.mnuAmount)
        window.mdiAmount.setCaption("合計表");
    window.mdiAmount.setVisible(layout.mnuAmount);
    AmountMove();
}

void Totals::mnuAmountPos_Click(int corner)
{
    layout.amountPos = corner;
    AmountMove();
}

void Totals::mdiAmount_Resize()
{
    Grid &grid = window.amount;
    grid.move(window.mdiAmount.scaleLeft(), window.mdiAmount.scaleTop());
    window.cmdRecalc.place({0, 0, grid.colWidth(0), grid.rowHeight(0)});
}
