#include "price_frame.h"

#include "pricelist/files/price_row.h"

namespace Prices {

namespace {

constexpr Twips gap = 60;
enum SavedCheck { TopMost, QuoteClose };

QString savedText(const MenuItem &item)
{
    return item.checked() ? "True" : "False";
}

bool wasChecked(const QString &saved)
{
    return saved.compare("True", Qt::CaseInsensitive) == 0 || leadingNumber(saved) != 0;
}

}

PriceFrame::PriceFrame() : MainWindow("frmPriceList", "単価リスト", 5400, 6000)
{
    keyPreview = true;
    setInTaskbar(false);
    setMinBox(false);
    setIcon(Picture::resource(":/icons/prices.svg"));
    btnData.setVisible(false);
    text.mnuCut.setCaption("切り取り(&T)");
    for (MenuItem *byKeyOnly : {&text.mnuUndo, &text.mnuRedo, &text.line})
        byKeyOnly->setVisible(false);

    spdUnitPrice.takesNoFocus = true; // Its editor has it.
    for (Button *button : {&btnUse, &btnReg, &btnUP, &btnDN, &btnData, &btnReturn}) {
        button->takesNoFocus = true;
        button->on.mouseMove = [this, button] { StatusDisp(button->tag()); };
    }
    mnuQuoteClose.on.click = [this] { mnuQuoteClose.setChecked(!mnuQuoteClose.checked()); };
    mnuTopMost.on.click = [this] {
        mnuTopMost.setChecked(!mnuTopMost.checked());
        setTopMost(mnuTopMost.checked());
    };
}

PriceFrame::Editing PriceFrame::editing() const
{
    if (pctDetail.visible())
        return Editing::Detail;
    if (txtPrice.visible())
        return Editing::ItemName;
    return pctPriceLine.visible() ? Editing::LineNames : Editing::Nothing;
}

void PriceFrame::onLoad()
{
    prepareGrids();
    MainWindow::onLoad();
    const QStringList checks = loadPlace("[単価表]");
    mnuTopMost.setChecked(wasChecked(checks.value(TopMost)));
    mnuQuoteClose.setChecked(wasChecked(checks.value(QuoteClose)));
    setTopMost(mnuTopMost.checked());
}

void PriceFrame::savePlaceAndChecks()
{
    savePlace({savedText(mnuTopMost), savedText(mnuQuoteClose)});
}

void PriceFrame::prepareGrids()
{
    for (Grid *grid : {&spdPriceList, &spdUnitPrice}) {
        grid->setRows(priceLines + 1);
        grid->setCols(4);
        grid->setFixedRows(1);
        grid->setFixedCols(1);
    }
    spdPriceList.setScrollBars(Bars::Vertical);
    spdUnitPrice.setScrollBars(Bars::None);
    listCells.init(*this, spdPriceList, &txtPrice, {"L", "L", "L"});
    lineCells.init(*this, spdUnitPrice, &txtUnitPrice, {"R", "R", "L", "C"}, priceLines);
    boxHistory.init(txtRegUnit, this);
    spdUnitPrice.cells(0, 0, 0, DateCell).setClip("N\t単価\t担当\t日付").align(Align::Center);
    spdUnitPrice.setHighlight(false);
}

void PriceFrame::Form_Resize()
{
    if (windowState() == WindowState::Minimised)
        return;
    if (const double digit = textWidth("8"); width() < 25 * digit)
        return setWidth(Twips(26 * digit));
    MainWindow::Form_Resize();
    layOutDetail();
    layOutLineNames();
    if (resized)
        resized();
}

void PriceFrame::layOutDetail()
{
    const double line = textHeight("A");
    const double label = textWidth("名称") + gap;
    const double right = pctClient.innerWidth() - gap;
    const auto put = [&](Box box, double left, int row, double end) {
        const double top = gap + row * (1.5 * line + gap);
        Label1[box].place({left, top + 0.25 * line, label, line});
        txtRegUnit[box].place({left + label, top, std::max(0.0, end - left - label), 1.5 * line});
    };
    put(NameBox, gap, 0, right);
    put(ContentBox, gap, 1, right);
    put(UnitBox, gap, 2, 0.45 * right);
    put(CostBox, 0.45 * right + 2 * gap, 2, right);
    put(NoteBox, gap, 3, right);

    constexpr Twips edges = 30;
    Grid &lines = spdUnitPrice;
    lines.setRowHeights(1.4 * line);
    lines.place({gap, txtRegUnit[NoteBox].top() + 1.5 * line + gap, std::max(0.0, right - gap),
                 lines.rows() * lines.rowHeight(1) + edges});
    lines.setColWidth(0, textWidth("12") + 2 * gap);
    lines.setColWidth(PriceCell, textWidth("99,999,999") + 2 * gap);
    lines.setColWidth(DateCell, textWidth("9999/99/99 ") + 2 * gap);
    const double taken = lines.colWidth(0) + lines.colWidth(PriceCell) + lines.colWidth(DateCell) + edges;
    lines.setColWidth(PersonCell, std::max<double>(gap, lines.width() - taken));

    const double height = lines.top() + lines.height() + gap;
    pctDetail.place({0, pctClient.innerHeight() - height, pctClient.innerWidth(), height});
}

void PriceFrame::layOutLineNames()
{
    constexpr Twips margin = 200;
    const double line = textHeight("A");
    const double width = pctClient.innerWidth();
    const double label = textWidth("１行目") + 2 * gap;
    lblLineTitle.place({margin, 2 * gap, std::max(0.0, width - 2 * margin), line});
    double top = 4 * gap + line;
    for (int i = 0; i < priceLines; ++i) {
        lblPriceLine[i].place({margin, top + 0.25 * line, label, line});
        txtPriceLine[i].place({margin + label, top, std::max(0.0, width - 2 * margin - label), 1.5 * line});
        top += 1.5 * line + gap;
    }
    cmdPLok.place({width / 6, top + gap, width / 3 - gap, 1.8 * line});
    cmdPLesc.place({width / 2 + gap, top + gap, width / 3 - gap, 1.8 * line});
    pctPriceLine.place({0, 0, width, cmdPLok.top() + cmdPLok.height() + 2 * gap});
}

}
