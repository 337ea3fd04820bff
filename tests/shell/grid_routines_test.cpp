#include "platform/forms/form.h"
#include "shell/windows/grid_routines.h"

#include "print.h"

#include <gtest/gtest.h>

using namespace basQuillon;

namespace {

class frmTable : public Form {
public:
    frmTable() : Form("frmTable", "表", 12000, 6000)
    {
        db.setRows(3);
        db.setCols(4);
        db.setFixedRows(1);
        db.setFixedCols(1);
    }
    // clang-format off
    Grid db{this, "db", {0, 0, 9000, 3000}};
    TextBox txtCell{this, "txtCell", {0, 4000, 900, 300}};
    // clang-format on
};

struct GridRoutines : testing::Test {
    std::shared_ptr<frmTable> form = std::make_shared<frmTable>();
    Grid &db = form->db;

    ~GridRoutines() override { form->unload(); }
    std::array<int, 4> selected() const { return {db.row(), db.col(), db.rowSel(), db.colSel()}; }
};

using Cells = std::array<int, 4>;

}

TEST_F(GridRoutines, TextsReachEveryRow)
{
    GridPutText(db, 1, -1, "last");
    EXPECT_EQ(db.text(1, 3), "last");
    EXPECT_EQ(GridGetText(db, 1, -1), "last");
    GridPutText(db, 1, 5, "next row");
    EXPECT_EQ(db.text(2, 1), "next row");
    GridPutText(db, 10, 0, 5);
    EXPECT_EQ(db.rows(), 11);
    EXPECT_EQ(GridGetText(db, 12, 0), "");
    EXPECT_EQ(db.rows(), 13);
    EXPECT_EQ(GridGetText(db, -2, 0), "");
    EXPECT_NE(tried([&] { GridPutText(db, -2, 0, "x"); }), 0);

    db.setText(0, 0, "corner"), db.setText(0, 2, "head"), db.setText(3, 0, "side"), db.setText(3, 3, "x");
    GridClear(db, ClearFixedRows);
    EXPECT_EQ(db.text(0, 0) + db.text(0, 2) + db.text(3, 0) + db.text(3, 3), "cornerside");
    GridClear(db, ClearFixedRows + ClearFixedCols);
    EXPECT_EQ(db.text(0, 0), "");
}

TEST_F(GridRoutines, SelectionsAreCutToTheGrid)
{
    SelRec(db, 1, 1, 9, 9);
    EXPECT_EQ(selected(), (Cells{1, 1, 2, 3}));
    EXPECT_TRUE(db.highlight());
    SelRec(db, 2, 9);
    EXPECT_EQ(selected(), (Cells{2, 3, 2, 3}));
    SelRec(db, 1);
    EXPECT_EQ(selected(), (Cells{1, 3, 1, 3}));
}

TEST_F(GridRoutines, AlignmentLeavesTheCursorAlone)
{
    SelRec(db, 1, 1, 2, 2);
    CellAlign(db, "right", 1, 2, 2, 3);
    CellAlign(db, 2, 0, 0);
    EXPECT_EQ(selected(), (Cells{1, 1, 2, 2}));
    EXPECT_EQ(GetCellAlign(db, 2, 3), Align::Right);
    EXPECT_EQ(GetCellAlign(db, 0, 0), Align::Center);
    CellAlign(db, "x", 2, 3);
    EXPECT_EQ(GetCellAlign(db, 2, 3), Align::Right);

    SetCellColor(db, 2, 2, 0xFF);
    SetCellColor(db, 99, 2, 0xFF);
    EXPECT_EQ(GetCellColor(db, 2, 2), 0xFFU);
    EXPECT_EQ(GetCellColor(db, 99, 2), 0U);
    EXPECT_EQ(selected(), (Cells{1, 1, 2, 2}));
}

TEST_F(GridRoutines, TheTextBoxCoversItsCell)
{
    db.setFont({.name = "ＭＳ ゴシック", .size = 12});
    db.setColWidth(2, 1500);
    db.setRowHeight(1, 600);
    db.setText(1, 2, "塗装");
    db.select(1, 2, 1, 2);
    form->txtCell.setFont({.name = "ＭＳ 明朝", .size = 18});
    CellEdit(db, form->txtCell);
    EXPECT_EQ(form->txtCell.text(), "塗装");
    EXPECT_EQ(form->txtCell.font().name, "ＭＳ ゴシック");
    EXPECT_EQ(form->txtCell.height(), 360);
    EXPECT_NEAR(form->txtCell.left(), db.cellLeft() + 20, 1);
    EXPECT_NEAR(form->txtCell.width(), db.cellWidth() - 40, 1);
    EXPECT_NEAR(form->txtCell.top() + form->txtCell.height() / 2, db.cellTop() + db.cellHeight() / 2, 1);
}
