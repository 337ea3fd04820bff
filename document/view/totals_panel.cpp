#include "totals_panel.h"

#include "sheet_table.h"

#include "document/file/stored_estimate.h"
#include "platform/forms/form.h"

#include <algorithm>

struct TotalsPanel::Shown {
    Shown(TotalsPanel &totals, int panel)
        : view(totals.document.Ewn(panel)), sheet(totals.document.estm(view.nephew)), grid(totals.controls.amount),
          frozen(grid), byPart(sheet.isBelowPartHead() && view.Bdsp == PartDisplay::Amounts)
    {}
    const clsEstMdi &view;
    const clsEstData &sheet;
    Grid &grid;
    const Grid::Frozen frozen;
    const bool byPart; // a column for each part

    int lastCol() const { return byPart ? sheet.Bnum + 1 : 3; }
    bool isBelowParts(int level) const { return sheet.isBelowPartHead() && level > sheet.Btop; }
};

static QString yen(Money amount)
{
    return format(amount, "#,###,###,##0");
}

TotalsPanel::TotalsPanel(StoredEstimate &shown, const Controls &window) : document(shown), controls(window) {}

bool TotalsPanel::shows(int panel) const
{
    return document.Ewn(panel).nephew >= 0;
}

void TotalsPanel::AmountFormat(int panel)
try {
    const OnError report;
    if (!shows(std::max(panel, 0)))
        return;
    {
        Shown it(*this, std::max(panel, 0));
        Grid &grid = it.grid;
        grid.setFont(grid.form().font());
        grid.setHighlight(false);
        grid.setCols(it.lastCol() + 1);
        for (int col = 1; col <= it.lastCol(); ++col) {
            const QStringList standard{"", wk == DocumentKind::Bill ? "請　求" : "見  積", "原  価", "率"};
            const QString title = !it.byPart ? standard[col] : col > it.sheet.Bnum ? "合計" : it.sheet.bttl(col);
            grid.setText(0, col, title);
            grid.setColAlign(col, Align::Right);
        }
        grid.setColAlign(0, Align::Left);
    }
    AmountDisp(panel);
}
catch (const Leave &) {
}

void TotalsPanel::AmountDisp(int panel)
try {
    const OnError report;
    panel = std::max(panel, 0);
    if (!shows(panel))
        return;
    if (clsEstMdi &view = document.Ewn(panel); view.mds <= 0)
        view.mds = 1;
    document.coverView->taxAdjust();
    controls.mdiAmount.setCaption(document.file.DataFree());
    {
        Shown it(*this, panel);
        fill(it);
        fit(it);
    }
    AmountMove();
}
catch (const Leave &) {
}

void TotalsPanel::fill(Shown &it)
{
    Grid &grid = it.grid;
    const clsEstData &sheet = it.sheet;
    const auto put = [&](int row, Money estimate, Money cost, bool hasRate) {
        grid.setText(row, 1, yen(estimate));
        grid.setText(row, 2, it.view.gk ? yen(cost) : QString());
        grid.setText(row, 3, !it.view.gk ? QString() : hasRate ? profitRate(estimate, cost, "*****") : "*****");
    };
    grid.setCols(it.lastCol() + 1);
    grid.setRows(sheet.mLebel() + 2);
    grid.cells(1, 0, grid.rows() - 1, it.lastCol()).clear();
    grid.setText(1, 0, "合 計");
    if (it.byPart)
        grid.setText(1, it.lastCol(), yen(floor(document.Total(Side::Estimate))));
    else
        put(1, floor(document.Total(Side::Estimate)), floor(document.Total(Side::Cost)), true);

    controls.linInter.setVisible(false);
    for (int level = 1; level <= sheet.mLebel(); ++level) {
        const int row = level + 1;
        grid.setText(row, 0, label(it, level));
        if (!it.byPart) {
            const int sum = it.isBelowParts(level) ? 3 * it.view.Bpos - 2 : 1; // Each part has three figures.
            put(row, sheet.midle(level, sum, Side::Estimate), sheet.midle(level, sum, Side::Cost),
                bool(sheet.midle(level, sum + 1, Side::Estimate)));
        }
        else if (!it.isBelowParts(level)) {
            grid.setText(row, it.lastCol(), yen(sheet.midle(level, 1, Side::Estimate)));
        }
        else {
            Money sum;
            for (int part = 1; part <= sheet.Bnum; ++part) {
                const Money amount = sheet.midle(level, 3 * part - 1, Side::Estimate);
                grid.setText(row, part, yen(amount));
                sum += amount;
            }
            grid.setText(row, it.lastCol(), yen(sum));
        }
        controls.linInter.setVisible(sheet.hCut(level));
    }
}

QString TotalsPanel::label(const Shown &it, int level) const
{
    const clsEstData &sheet = it.sheet;
    const clsEstData *above = &sheet;
    while (above->mLebel() >= level && above->Mother >= 0)
        above = &document.estm(above->Mother);
    const int line = sheet.hNumOf(level, it.view.Bpos), print = above->LPrint(line);
    const QString title = sheet.hTitle(level, Side::Estimate, it.view.Bpos);
    const QString number = document.sNumber(sheet.id, line, level - 1); // as in the tree and in the sheet's title
    const QChar mark = print == SheetAttributes::Inline ? u'|' : print == SheetAttributes::CostsOnly ? u'x' : u' ';
    return number + mark + title;
}

// The panel is as large as what it shows, but many parts must not hide the window's tools.
void TotalsPanel::fit(Shown &it)
{
    Grid &grid = it.grid;
    const Font font = grid.font();
    grid.setRowHeightMin(1.1 * font.height());
    grid.setRowHeights(1.1 * font.height());
    grid.setFixedRows(1);
    grid.setFixedCols(1);

    const auto widthOf = [&](int col, const QString &least) {
        double widest = font.width(least);
        for (int row = 1; row < grid.rows(); ++row)
            widest = std::max(widest, font.width(grid.text(row, col).trimmed() + u' '));
        return widest;
    };
    grid.setColWidth(0, widthOf(0, ""));
    for (int col = 1; col <= it.lastCol(); ++col) {
        const bool isShown = it.byPart || col == 1 || it.view.gk;
        grid.setColWidth(col, isShown ? widthOf(col, !it.byPart && col == 3 ? "######%" : "##########,###") : 0);
    }

    const auto &colors = document.layout;
    const int last = grid.rows() - 1;
    grid.cells(0, 0, 0, it.lastCol()).back(SystemColor::Face).fore(Black).align(Align::Center);
    grid.cells(0, 0, last, 0).back(SystemColor::Face).fore(Black);
    grid.cells(1, 1, last, it.lastCol()).back(colors.ground(Side::Estimate)).fore(colors.ColFore[Side::Estimate]);
    if (!it.byPart)
        grid.cells(1, 2, last, 2).back(colors.ground(Side::Cost)).fore(colors.ColFore[Side::Cost]);

    const MDIchild &frame = controls.mdiAmount;
    const double forIconAndButton = 3 * double(frame.scaleTop());
    const double lacking = std::max(font.width(frame.caption()) + forIconAndButton - columnsWidth(), 0.0);
    grid.setColWidth(1, grid.colWidth(1) + lacking);
}

double TotalsPanel::columnsWidth() const
{
    double width = 0;
    for (int col = 0; col < controls.amount.cols(); ++col)
        width += controls.amount.colWidth(col);
    return width;
}

void TotalsPanel::fitFrame()
{
    Grid &grid = controls.amount;
    MDIchild &frame = controls.mdiAmount;
    const int last = grid.rows() - 1;
    double width = columnsWidth(), height = 0;
    for (int row = 0; row <= last; ++row)
        height += grid.rowHeight(row);
    constexpr double scrollBar = 255;
    const double widestPanel = frame.form().innerSize().width() * 2 / 3;
    const bool scrolls = width > widestPanel;
    if (scrolls) {
        width = widestPanel;
        height += scrollBar;
    }
    grid.setScrollBars(scrolls ? Bars::Horizontal : Bars::None); // A rounded pixel is no reason for a bar.
    frame.place({frame.left(), frame.top(), frame.width() - frame.scaleWidth() + Twips(width) + 50,
                 frame.height() - frame.scaleHeight() + Twips(height) + 50});
    grid.place({frame.scaleLeft(), frame.scaleTop(), Twips(width), Twips(height)});
    const Twips lower = Twips(grid.rowHeight(0) * last);
    controls.linInter.setPoints(Twips(grid.colWidth(0)), lower, Twips(width), lower);
}
