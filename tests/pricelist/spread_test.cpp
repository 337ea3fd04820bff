#include "pricelist/window/clsSpread.h"

#include "platform/forms/menu.h"
#include "platform/system/system.h"

#include "print.h"

#include <gtest/gtest.h>

namespace {

struct Table : Form, SpreadOwner {
    Table() : Form("Table", "", 4000, 3000) {}

    // clang-format off
    Grid     grid    {this,    "grid",   {0, 0, 4000, 3000}};
    TextBox  editor  {grid,    "editor", {}, "", {.visible = false}};
    MenuItem mnuEdit {this,    "mnuEdit", "編集"};
    MenuItem mnuUndo {mnuEdit, "mnuUndo", "undo"};
    MenuItem mnuRedo {mnuEdit, "mnuRedo", "redo"};
    // clang-format on
};

struct Spread : testing::Test {
    std::shared_ptr<Table> form = std::make_shared<Table>();
    Grid &grid = form->grid;
    clsSpread spread;

    ~Spread() override { form->unload(); }

    void fill(const QString &letters, TextBox *editor = nullptr)
    {
        grid.setRows(int(letters.size()) + 2);
        grid.setCols(4);
        grid.setFixedRows(1);
        grid.setFixedCols(1);
        for (int row = 1; row <= letters.size(); ++row)
            grid.setText(row, 1, letters[row - 1]);
        spread.init(*form, grid, editor, {1, 0, "C"}, int(letters.size()) / spread.skip);
    }
    void select(int first, int last)
    {
        grid.select(first, 1, last, 3);
        grid.setHighlight(true);
    }
    QString shown() const
    {
        QStringList rows;
        for (int row = 1; row < grid.rows(); ++row)
            rows += grid.text(row, 0) + grid.text(row, 1);
        return rows.join(' ').trimmed();
    }
};

}

TEST_F(Spread, DeletesRevivesAndInsertsWithUndo)
{
    fill("abcde");
    select(5, 2);
    EXPECT_EQ(spread.LineDel(), 5);
    select(3, 4);
    EXPECT_EQ(spread.LineDel(), 3);
    EXPECT_EQ(shown(), "1a 2b 3e");
    select(1, 1);
    spread.LineRev();
    select(2, 3);
    spread.LineIns();
    EXPECT_EQ(shown(), "1c 2 3 4d 5a 6b 7e");

    for (const char *before : {"1c 2d 3a 4b 5e", "1a 2b 3e", "1a 2b 3c 4d 5e"}) {
        spread.mnuUndo();
        EXPECT_EQ(shown(), before);
    }
    EXPECT_FALSE(form->mnuUndo.enabled());
    spread.mnuRedo();
    EXPECT_EQ(spread.mnuRedo(), 5);
    EXPECT_EQ(shown(), "1c 2d 3a 4b 5e");
}

TEST_F(Spread, KeepsFiveStepsAndForgetsWhatWasUndone)
{
    fill("0");
    for (int i = 1; i <= 6; ++i) {
        spread.UndoPush(clsSpread::Change::Cell, 1, 1);
        spread.Matrix(1, 1, QString::number(i));
    }
    for (int i = 0; i < 6; ++i)
        spread.mnuUndo();
    EXPECT_EQ(spread.Matrix(1, 1), "1");
    spread.UndoPush(clsSpread::Change::Cell, 1, 1);
    EXPECT_FALSE(form->mnuRedo.enabled());
}

TEST_F(Spread, RecordsOfSeveralRowsStayWhole)
{
    spread.skip = 3;
    fill("aaabbbcccddd");
    select(5, 5);
    EXPECT_EQ(spread.LineDel(), 3);
    spread.swap(1, 3);
    EXPECT_EQ(shown(), "1d d d 2c c c 3a a a");
}

TEST_F(Spread, NumbersStayWhenRowsAreMovedOrSorted)
{
    fill("cab");
    spread.RowMove(1, 3);
    EXPECT_EQ(shown(), "1a 2b 3c");
    spread.RowMove(2, 1);
    spread.LineSort(1, clsSpread::Order::Ascending);
    EXPECT_EQ(shown(), "1a 2b 3c");
    grid.select(1, 1, 2, 2);
    spread.mnuCopy();
    EXPECT_EQ(Clipboard::text(), "a\t\r\nb\t\r\n");
}

TEST_F(Spread, KeysWalkTheCellsAndAddRecords)
{
    fill("ab", &form->editor);
    grid.setColWidth(2, 0);
    grid.select(1, 1, 1, 1);
    // clang-format off
    const struct { Key key; int row, col, records; } cases[] = {
        {{Keys::Tab, Keys::Shift},  1, 1, 2}, {{Keys::Enter, 0}, 1, 3, 2}, {{Keys::Tab, 0},   2, 1, 2},
        {{Keys::Tab, Keys::Shift},  1, 3, 2}, {{Keys::Down, 0},  2, 3, 2}, {{Keys::Down, 0},  2, 3, 2},
        {{Keys::Enter, 0},          3, 1, 3}, {{Keys::Down, Keys::Shift}, 4, 1, 4}, {{Keys::Up, 0}, 3, 1, 4},
    };
    // clang-format on
    for (const auto &[key, row, col, records] : cases) {
        EXPECT_EQ(spread.KeyDown(key), records);
        EXPECT_EQ(std::pair(form->nextRow, form->nextCol), std::pair(row, col));
    }
    form->nextRow = 2;
    spread.InputDisp();
    EXPECT_EQ(form->editor.text(), "b");
    EXPECT_EQ(form->nextRow, -1);
}
