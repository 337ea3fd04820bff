#include "host.h"
#include "print.h"

#include "document/view/sheet_table.h"

#include <gmock/gmock.h>
#include <random>

namespace {

using testing::ElementsAre;

struct View : testing::Test {
    void SetUp() override { form->show(); }
    void TearDown() override { form->unload(); }

    QString row(int panel, int number) const
    {
        QStringList cells;
        for (int col = 0; col < form->DB[panel].cols(); ++col)
            cells += form->DB[panel].text(number, col);
        return cells.join('|');
    }
    QStringList total(int number) const
    {
        QStringList cells;
        for (int col = 0; col < form->amount.cols(); ++col)
            cells += form->amount.text(number, col);
        return cells;
    }
    QStringList all(int panel) const
    {
        QStringList rows;
        const Grid &grid = form->DB[panel];
        for (int number = 0; number < grid.rows(); ++number)
            rows += row(panel, number) + ' ' + QString::number(grid.back(number, 1)) + ' ' +
                    QString::number(grid.back(number, 0));
        return rows;
    }

    const std::shared_ptr<frmHost> form = std::make_shared<frmHost>();
    StoredEstimate &document = form->cEst;
    SheetView &sheets = form->sheets;
};

constexpr Place whole{0, 0, 9000, 6000};

TEST_F(View, ShowsALineInTwoRows)
{
    Sample sample(document, 3);
    clsEstData &top = document.estm(0);
    top.raw().numEnd(8);
    top.Name(4, Side::Estimate, "値引");
    top.Unit(4, Side::Estimate, "％");
    top.peace(4, Side::Estimate, 1);
    top.price(4, Side::Estimate, 5'000);
    top.Name(5, Side::Estimate, "別途");
    top.Unit(5, Side::Estimate, "台");
    top.peace(5, Side::Estimate, "一式");
    top.price(5, Side::Estimate, "=200*3");
    top.Note(5, Side::Estimate, "=1+2");
    top.peace(6, Side::Estimate, 12);
    top.price(6, Side::Estimate, 1'000);
    top.price(6, Side::Cost, 750);
    top.peace(6, Side::Cost, 12);
    top.Unit(8, Side::Estimate, "式");
    top.price(8, Side::Estimate, "サービス");
    top.MidleTotal(7, 1);
    top.Name(8, Side::Estimate, "二十文字を超える長い名称は仕様欄に続きます");
    form->open(0, 0, whole);

    EXPECT_EQ(form->mdiDetail[0].caption(), "内訳書");
    EXPECT_EQ(row(0, 0), "番号|名称|内容|単位|数量|単価|金額|備考");
    EXPECT_EQ(row(0, 5), " 3|諸経費||式|1 ||350,000 |");
    EXPECT_EQ(row(0, 6).section('|', 4), "1 ||280,000 |20.0%");
    EXPECT_EQ(row(0, 7).section('|', 3), "％|1 |5,000|50 |") << "a percentage has a price";
    EXPECT_EQ(row(0, 8).section('|', 7), "100.0%");
    EXPECT_EQ(row(0, 9).section('|', 3, 5), "台|一式|600");
    EXPECT_EQ(row(0, 9).section('|', 7), "3");
    EXPECT_EQ(row(0, 12).section('|', 6), "9,000 |25.0%");
    EXPECT_EQ(top.Name(7, Side::Estimate), "") << "to show a line is not to name it";
    EXPECT_EQ(row(0, 13).section('|', 1, 5), "小計||||");
    EXPECT_EQ(form->DB[0].back(13, 1), White - 48);
    EXPECT_EQ(form->DB[0].fore(12, 4), 255u) << "cost lines look different";
    EXPECT_EQ(form->DB[0].text(15, 2), top.Name(8, Side::Estimate));
    EXPECT_EQ(row(0, 15).section('|', 4, 6), "1 |サービス|") << "no amount repeats it";
    EXPECT_EQ(row(0, 16).section('|', 7), " **.*%");
    EXPECT_EQ(form->DB[0].back(1, 0), 1u) << "it has items below";
    EXPECT_EQ(form->DB[0].back(5, 0), 0u);
    EXPECT_EQ(row(0, 17), "|||||||");

    sheets.mnuEcal = true;
    sheets.DetailAllDisp();
    EXPECT_EQ(row(0, 9).section('|', 4, 5), "一式|=200*3");
    EXPECT_EQ(row(0, 9).section('|', 7), "=1+2");
}

TEST_F(View, ShowsPartsSideBySide)
{
    Sample sample(document, 3);
    clsEstData &sheet = document.estm(sample.byPart);
    sheet.Bpos(2);
    form->open(0, sample.byPart, whole);
    EXPECT_EQ(form->mdiDetail[0].caption(), "2.2>２階 (部位別)");
    EXPECT_EQ(row(0, 1).section('|', 4, 6), "12 |1,200|14,400 ");
    document.Ewn(1).Bdsp = PartDisplay::Quantities;
    sheet.Bpos(1);
    form->open(1, sample.byPart, whole);
    EXPECT_EQ(form->mdiDetail[1].caption(), "2.1>１階 (部位別数量表)");
    EXPECT_EQ(row(1, 0), "番号|名称|内容|単価|単位|１階|２階|３階|計");
    EXPECT_EQ(row(1, 3), " 2|単管ブラケット足場||2,400|㎡|21|22|23|66");
    document.Ewn(2).Bdsp = PartDisplay::Amounts;
    form->open(2, sample.byPart, whole);
    EXPECT_EQ(row(2, 0).section('|', 3), "１階|２階|３階|合　計");
    EXPECT_EQ(row(2, 3).section('|', 3), "50,400|52,800|55,200|158,400");
    EXPECT_THAT(total(0), ElementsAre("", "１階", "２階", "３階", "合計"));
    EXPECT_THAT(total(2), ElementsAre("2 内装仕上工事", "", "", "", "7,603,200"));
    EXPECT_THAT(total(3), ElementsAre("1 １階", "2,491,200", "2,534,400", "2,577,600", "7,603,200"));

    sheets.DetailDisp(0);
    EXPECT_EQ(row(0, 1).section('|', 4, 4), "12 ") << "each panel keeps its part";
    EXPECT_EQ(sheet.Bpos(), 1) << "and the sheet the one that is worked on";
    document.estm(sample.head).Name(2, Side::Estimate, "中階");
    sheets.sheetChanged(sample.head);
    EXPECT_EQ(form->mdiDetail[0].caption(), "2.2>中階 (部位別)");
    EXPECT_EQ(form->DB[1].text(0, 6), "中階");

    EXPECT_EQ(document.rack.insert(sample.head, 1, 1), LineRack::Done);
    EXPECT_EQ(row(2, 0).section('|', 3), "|１階|中階|３階|合　計");
    EXPECT_EQ(row(2, 3).section('|', 4), "50,400|52,800|55,200|158,400");

    document.Ewn(3).Bdsp = PartDisplay::Amounts;
    form->open(3, sample.detail, whole);
    EXPECT_EQ(document.Ewn(3).Bdsp, PartDisplay::Standard) << "there are no parts";
}

TEST_F(View, FitsGridAndBarsToThePanel)
{
    Sample sample(document, 200);
    MDIchild &panel = form->mdiDetail[0];
    Grid &grid = form->DB[0];
    form->open(0, sample.detail, whole);
    EXPECT_EQ(panel.scrollBars(), Bars::Vertical);
    EXPECT_FLOAT_EQ(grid.width(), panel.scaleWidth());
    EXPECT_EQ(grid.rowHeight(2), 0);
    panel.setVScrollValue(panel.vScrollMax());
    EXPECT_TRUE(grid.isVisible(399, 1)) << "the last line";
    EXPECT_EQ(panel.vScrollSmallChange(), 2);

    const double before = grid.rowHeight(1);
    document.Ewn(0).gk = true;
    document.Ewn(0).mds = 1.5;
    form->open(0, sample.detail, whole);
    EXPECT_NEAR(grid.rowHeight(1), 1.5 * before, 15);
    EXPECT_EQ(grid.rowHeight(2), grid.rowHeight(1));
    EXPECT_EQ(panel.vScrollSmallChange(), 1);
    panel.setVScrollValue(panel.vScrollMax());
    EXPECT_TRUE(grid.isVisible(400, 1));

    clsEstData &longest = document.estm(sample.deeper);
    longest.raw().numEnd(clsEstData::lastLine);
    form->open(1, sample.deeper, whole);
    form->mdiDetail[1].setVScrollValue(form->mdiDetail[1].vScrollMax());
    EXPECT_TRUE(form->DB[1].isVisible(2 * clsEstData::lastLine - 1, 1));
    form->DB[1].setTopRow(20'001);
    EXPECT_EQ(form->mdiDetail[1].vScrollValue(), 10'001);

    form->open(0, sample.detail, {14000, 0, 9000, 6000});
    EXPECT_FLOAT_EQ(panel.left() + panel.width(), float(form->pctClient.innerSize().width()));
    EXPECT_EQ(panel.scrollBars(), Bars::Both);
    EXPECT_EQ(panel.vScrollLargeChange(), 10);

    document.Ewn(0).mds = 1;
    form->open(0, 0, whole); // a shorter sheet in the same grid
    EXPECT_EQ(panel.scrollBars(), Bars::None);
    EXPECT_EQ(row(0, 7), "|||||||");
    panel.setWindowState(WindowState::Minimised);
    const Place minimised = panel.place();
    sheets.sheetChanged(0);
    EXPECT_EQ(panel.place(), minimised);
    EXPECT_FALSE(grid.visible());
    panel.setWindowState(WindowState::Normal);
    EXPECT_TRUE(grid.visible());
    document.closePanels(0);
    EXPECT_FALSE(panel.visible());
}

TEST_F(View, AChangedLineTakesItsSubtotalsAlong)
{
    Sample sample(document, 120);
    form->open(0, sample.detail, whole);
    clsEstData &sheet = document.estm(sample.detail);
    std::mt19937 random(7);
    for (int edit = 0; edit < 60; ++edit) {
        const int line = int(random() % 120) + 1;
        const Side side = Side(random() % 2);
        if (sheet.MidleTotal(line))
            continue;
        if (random() % 3)
            sheet.price(line, side, Money(int(random() % 90'000)));
        else
            sheet.Form(line, side, random() % 2 ? "" : "t=12.5");
        sheets.lineChanged(sample.detail, line);
        const QStringList shown = all(0);
        sheets.DetailDisp(0);
        ASSERT_EQ(shown, all(0)) << "edit " << edit << ", line " << line;
    }
}

TEST_F(View, ALineAtTheEndLooksAsAfterARedraw)
{
    Sample sample(document, 30);
    document.estm(sample.detail).LNumbering(2, false);
    form->open(0, sample.detail, whole);
    for (int added = 0; added < 20; ++added)
        ASSERT_EQ(document.rack.append(sample.detail), LineRack::Done);
    EXPECT_EQ(form->DB[0].text(99, 0), " 49");
    const QStringList shown = all(0);
    sheets.DetailDisp(0);
    EXPECT_EQ(shown, all(0));
}

TEST_F(View, ShowsAllDigitsInTheNarrowestColumn)
{
    Sample sample(document, 3);
    clsEstData &top = document.estm(0);
    top.peace(4, Side::Estimate, "922337203685478");
    top.price(4, Side::Estimate, 123'456'789'012);
    form->open(0, 0, whole);
    EXPECT_EQ(form->DB[0].text(7, SheetTable::Price), "123,456,789,012");
}

TEST_F(View, TotalsOfEachLevel)
{
    Sample sample(document, 3);
    document.Ewn(0).gk = true;
    form->totals.wk = DocumentKind::Bill;
    document.estm(sample.detail).LPrint(1, 2);
    document.estm(sample.deeper).hCut(2, true);
    form->open(0, sample.deeper, whole);
    EXPECT_EQ(form->mdiDetail[0].caption(), "1.1>" + document.estm(sample.detail).Name(1, Side::Estimate));
    EXPECT_EQ(form->amount.rows(), 4);
    EXPECT_THAT(total(0), ElementsAre("", "請　求", "原  価", "率"));
    const auto amounts = [](const clsEstData &sheet) {
        return format(sheet.Total(Side::Estimate), "#,##0") + ' ' + format(sheet.Total(Side::Cost), "#,##0");
    };
    for (int number = 1; const int id : {0, sample.detail, sample.deeper})
        EXPECT_EQ(total(number++).mid(1, 2).join(' '), amounts(document.estm(id)));
    EXPECT_EQ(total(2)[0], "1 仮設工事");
    EXPECT_EQ(total(3)[0], "1x" + document.estm(sample.detail).Name(1, Side::Estimate));
    EXPECT_TRUE(form->linInter.visible());
    EXPECT_GT(form->amount.colWidth(3), 0);

    document.Ewn(0).gk = false;
    form->totals.AmountDisp(0);
    EXPECT_EQ(form->amount.colWidth(2), 0);
    EXPECT_EQ(total(1)[2], "");
    EXPECT_FLOAT_EQ(form->mdiAmount.scaleWidth(), form->amount.width() + 50);

    document.InitAll();
    document.Ewn(0).gk = true;
    document.Ewn(0).nephew = 0;
    form->totals.AmountFormat(-1);
    EXPECT_EQ(form->amount.rows(), 2);
    EXPECT_EQ(total(1)[3], "*****");
}

TEST_F(View, OutlineFollowsTheItemTree)
{
    Sample sample(document, 4);
    ItemTree &tree = document.tree;
    form->items.fill();
    const auto same = [&] {
        QStringList outline, items;
        for (int i = 0; i < form->EstTree.count(); ++i)
            outline += QString::number(form->EstTree.indent(i)) + (form->EstTree.expanded(i) ? '-' : '+') +
                       form->EstTree.item(i);
        for (int i = 0; i < tree.count(); ++i)
            items +=
                QString::number(tree[i].indent) + (tree[i].expanded && tree.hasItems(i) ? '-' : '+') + tree.caption(i);
        EXPECT_EQ(outline.join('\n'), items.join('\n'));
        EXPECT_EQ(form->EstTree.listIndex(), tree.ListIndex);
    };
    same();
    tree.select(tree.TreeLookup(sample.deeper));
    same();
    EXPECT_EQ(form->EstTree.item(2), "1." + document.estm(sample.detail).Name(1, Side::Estimate));
    tree.select(tree.TreeLookup(sample.byPart));
    tree.collapse(1);
    same();
    EXPECT_EQ(document.rack.insert(0, 1, 2), LineRack::Done);
    same();
    EXPECT_EQ(form->EstTree.item(1), "3.仮設工事");
    EXPECT_EQ(document.rack.remove(0, 3, 1), LineRack::Done);
    same();
    EXPECT_EQ(document.rack.restore(0, 1), LineRack::Done);
    same();
}

}
