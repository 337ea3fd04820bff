#include "driver.h"
#include "platform/forms/view.h"
#include "platform/grid/grid.h"

#include <algorithm>
#include <gmock/gmock.h>
#include <random>

namespace {

using testing::ElementsAre;

class frmTable : public Form {
public:
    frmTable() : Form("frmTable", "表", 12000, 6000)
    {
        db.on.cellChange = [this] { log += QString("cell %1,%2").arg(db.row()).arg(db.col()); };
        db.on.scroll = [this] { log += QString("top %1").arg(db.topRow()); };
        db.on.mouseDown = [this](const Mouse &) { log += "down"; };
        db.on.mouseUp = [this](const Mouse &) { log += "up"; };
        db.on.click = [this] { log += "click"; };
        db.on.dblClick = [this] { log += "double"; };
        db.on.collapse = [this](int row) { log += QString("fold %1").arg(row); };
        db.on.columnResize = [this](int col) { log += QString("width %1").arg(col); };
    }
    QStringList take() { return std::exchange(log, {}); }
    QStringList log;
    Grid db{this, "db", {0, 0, 9000, 3000}}; // 600 by 200 pixels: ten rows of 20
};

struct GridTest : testing::Test {
    std::shared_ptr<frmTable> form = std::make_shared<frmTable>();
    Grid &db = form->db;

    void make(int rows, int cols)
    {
        db.setRowHeightMin(300);
        db.setRows(rows);
        db.setCols(cols);
        db.setRowHeights(300);
        for (int c = 0; c < cols; ++c)
            db.setColWidth(c, 1500);
        form->take();
    }
    ~GridTest() override { form->unload(); }
};

// Everything that moves rows about, against a plain table.
TEST_F(GridTest, RandomChangesKeepEveryCellWithItsRow)
{
    struct Line {
        std::vector<QString> texts;
        std::vector<Color> backs;
        double height;
        int level;
    };
    std::mt19937 random(20240501);
    const auto pick = [&](int below) { return int(random() % unsigned(below)); };
    make(6, 4);
    std::vector<Line> model(6, {std::vector<QString>(4), std::vector<Color>(4), 300, 0});
    for (int turn = 0; turn < 4000; ++turn) {
        const int rows = int(model.size()), cols = int(model[0].texts.size()), r = pick(rows), c = pick(cols);
        const QString text = QString::number(pick(50));
        switch (pick(9)) {
        case 0: {
            const int count = std::clamp(rows + pick(7) - 3, 2, 60);
            db.setRows(count);
            model.resize(size_t(count), {std::vector<QString>(size_t(cols)), std::vector<Color>(size_t(cols)), 300, 0});
            break;
        }
        case 1: {
            const int count = std::clamp(cols + pick(3) - 1, 1, 9);
            db.setCols(count);
            for (Line &l : model)
                l.texts.resize(size_t(count)), l.backs.resize(size_t(count));
            break;
        }
        case 2: {
            const int to = pick(rows);
            db.moveRow(r, to);
            const Line moved = model[size_t(r)];
            model.erase(model.begin() + r);
            model.insert(model.begin() + to, moved);
            break;
        }
        case 3:
            db.setRowHeight(r, 450);
            db.setLevel(r, pick(5), false);
            model[size_t(r)].height = 450;
            model[size_t(r)].level = db.level(r);
            break;
        case 4: { // the far corner may lie above and left
            const int toRow = pick(rows), toCol = pick(cols);
            db.select(r, c, toRow, toCol);
            ASSERT_THAT((std::array{db.row(), db.col(), db.rowSel(), db.colSel()}), ElementsAre(r, c, toRow, toCol));
            const QString clip = db.selection().clip();
            db.selection().back(Color(turn)).clear().setClip(clip);
            for (int i = std::min(r, toRow); i <= std::max(r, toRow); ++i)
                for (int k = std::min(c, toCol); k <= std::max(c, toCol); ++k)
                    model[size_t(i)].backs[size_t(k)] = Color(turn);
            break;
        }
        case 5:
            db.sortDownTo(rows - 1, c);
            std::stable_sort(model.begin() + 1, model.end(), [&](const Line &a, const Line &b) {
                const QString &x = a.texts[size_t(c)], &y = b.texts[size_t(c)];
                return x.isEmpty() || y.isEmpty() ? !x.isEmpty() && y.isEmpty() : x.toInt() < y.toInt();
            });
            break;
        default: db.setTextArray(r * cols + c, text); model[size_t(r)].texts[size_t(c)] = text;
        }
        ASSERT_EQ(db.rows(), model.size());
        ASSERT_EQ(db.cols(), model[0].texts.size());
        ASSERT_LT(db.row(), db.rows());
        ASSERT_LT(db.colSel(), db.cols());
        for (int i = 0; i < db.rows(); ++i) {
            ASSERT_EQ(db.rowHeight(i), model[size_t(i)].height) << turn;
            ASSERT_EQ(db.level(i), model[size_t(i)].level);
            for (int k = 0; k < db.cols(); ++k) {
                ASSERT_EQ(db.text(i, k), model[size_t(i)].texts[size_t(k)]) << turn << ' ' << i << ' ' << k;
                ASSERT_EQ(db.back(i, k), model[size_t(i)].backs[size_t(k)]);
            }
        }
    }
}

TEST_F(GridTest, CursorFromCodeCollapsesTheSelectionAndNeverScrolls)
{
    make(100, 3);
    db.select(5, 1, 2, 2);
    db.setRow(90);
    EXPECT_THAT((std::array{db.rowSel(), db.colSel(), db.topRow()}), ElementsAre(90, 1, 1));
    db.setRow(90);
    EXPECT_EQ(form->take(), (QStringList{"cell 5,1", "cell 90,1"}));
    EXPECT_EQ(tried([&] { db.setRow(100); }), 380);
    EXPECT_EQ(tried([&] { db.text(0, 3); }), 380);
    EXPECT_EQ(tried([&] { db.textArray(300); }), 380);
    EXPECT_EQ(tried([&] { db.cells(1, 0, 100, 0).clear(); }), 380);
    EXPECT_EQ(db.row(), 90);
    EXPECT_FALSE(db.isVisible(90, 1));
    EXPECT_EQ(db.cellTop(), 90 * 300);
    db.setRows(50);
    EXPECT_EQ(db.row(), 49);
}

TEST_F(GridTest, ScrollingCountsHiddenRows)
{
    make(43, 3); // 21 lines of two rows, the second hidden
    for (int r = 2; r < 43; r += 2)
        db.setRowHeight(r, 0);
    EXPECT_EQ(db.bottomRow(), 17);
    db.setTopRow(5);
    EXPECT_THAT((std::array{db.topRow(), db.bottomRow()}), ElementsAre(5, 21));
    EXPECT_TRUE(db.isVisible(21, 0));
    EXPECT_FALSE(db.isVisible(6, 0));
    EXPECT_FALSE(db.isVisible(3, 0));
    EXPECT_TRUE(db.isVisible(0, 0));
    form->take();
    db.setTopRow(99); // the last full page, told even when nothing moves
    db.setTopRow(99);
    EXPECT_EQ(form->take(), (QStringList{"top 25", "top 25"}));
    db.setHeight(6000); // no gap below the end
    EXPECT_EQ(db.topRow(), 5);
    db.setRowHeights(300);
    EXPECT_EQ(db.bottomRow(), 23);
}

TEST_F(GridTest, KeysMoveTheCursorPastHiddenRowsAndScroll)
{
    make(101, 4);
    for (int r = 2; r < 101; r += 2)
        db.setRowHeight(r, 0);
    form->show();
    db.setFocus();
    // clang-format off
    const struct { const char *key; int row, col, rowSel, colSel; } steps[] = {
        {"Down",             3, 1,  3, 1},
        {"Right",            3, 2,  3, 2},
        {"Shift+Up",         3, 2,  1, 2},
        {"Shift+Left",       3, 2,  1, 1},
        {"PgDown",          19, 2, 19, 2},
        {"Ctrl+End",        99, 3, 99, 3},
        {"Home",            99, 1, 99, 1},
        {"Ctrl+Shift+Home", 99, 1,  1, 1},
    };
    // clang-format on
    for (const auto &s : steps) {
        press(*form, s.key);
        EXPECT_THAT((std::array{db.row(), db.col(), db.rowSel(), db.colSel()}),
                    ElementsAre(s.row, s.col, s.rowSel, s.colSel));
        EXPECT_TRUE(db.isVisible(db.rowSel(), db.colSel()));
    }
    db.on.keyDown = [](Key &key) { key.code = 0; };
    press(*form, "Down");
    EXPECT_EQ(db.rowSel(), 1);
}

TEST_F(GridTest, MouseMovesTheCursorBeforeItsEvents)
{
    make(30, 4);
    form->show();
    click(db, {1600, 650});
    EXPECT_EQ(form->take(), (QStringList{"cell 2,1", "down", "up", "click"}));
    click(db, {3100, 950, 2}); // told, but the cursor stays
    EXPECT_EQ(form->take(), (QStringList{"down", "up", "click"}));
    EXPECT_THAT((std::array{db.row(), db.mouseRow(), db.mouseCol()}), ElementsAre(2, 3, 2));
    doubleClick(db, {1600, 650});
    EXPECT_EQ(form->take(), (QStringList{"down", "up", "click", "double", "up"}));
    click(db, {100, 950}); // the number column takes whole rows
    click(db, {100, 350, 1, 1});
    EXPECT_THAT((std::array{db.row(), db.col(), db.rowSel(), db.colSel()}), ElementsAre(3, 1, 1, 3));
    form->take();
    click(db, {3100, 50}); // a heading is only pointed at
    EXPECT_EQ(form->take(), (QStringList{"down", "up", "click"}));
    EXPECT_EQ(db.mouseRow(), 0);

    db.setUserResizing(true);
    mouseDown(db, {3000, 50});
    mouseMove(db, {3600, 50});
    mouseUp(db, {3600, 50});
    EXPECT_EQ(db.colWidth(1), 2100);
    EXPECT_EQ(form->take(), (QStringList{"top 1", "width 1"}));

    mouseDown(db, {1600, 650}); // a message box swallows the release
    mouseMove(db, {1600, 700, 0});
    EXPECT_EQ(form->take(), (QStringList{"cell 2,1", "down", "up"}));
    wheel(db, -120);
    EXPECT_EQ(db.topRow(), 4);
    EXPECT_EQ(db.mouseRow(), 2);
}

TEST_F(GridTest, APressMeansWhatStandsUnderTheMouse)
{
    make(30, 4);
    form->show();
    const Hand resting{1600, 650};
    click(db, resting);
    for (const int row : {5, 8}) {
        wheel(db, -120);
        click(db, resting);
        EXPECT_THAT((std::array{db.row(), db.mouseRow()}), ElementsAre(row, row));
    }
    form->take();
    wheel(db, 120);
    mouseDown(db, resting);
    mouseMove(db, {1600, 950}); // The hand is not quite still.
    EXPECT_EQ(db.mouseRow(), 5);
    mouseUp(db, {1600, 950});

    db.on.click = [this] { db.setTopRow(db.topRow() + 3); }; // The row that was clicked is shown whole.
    doubleClick(db, resting);
    EXPECT_EQ(db.mouseRow(), 5);
    EXPECT_EQ(form->take().count("double"), 1);
    db.on.click = {};
    wheel(db, 120);
    click(db, resting);
    wheel(db, -120);
    clickAgain(db, resting);
    EXPECT_EQ(form->take().count("double"), 0) << "The wheel has brought another row.";
}

TEST_F(GridTest, CollapsedHeadingHidesItsContents)
{
    make(9, 2);
    const int levels[] = {-1, 0, -1, 1, -1, -1, 0, -1, 1}; // -1: no heading
    for (int r = 1; r < 9; ++r)
        db.setLevel(r, levels[r], levels[r] >= 0);
    const auto shown = [&] {
        std::string rows;
        for (int r = 1; r < 9; ++r)
            rows += db.isVisible(r, 0) ? '1' : '0';
        return rows;
    };
    db.setCollapsed(3, true);
    EXPECT_EQ(shown(), "11100111");
    db.setCollapsed(1, true);
    EXPECT_EQ(shown(), "10000111");
    db.setRowHeights(450);
    EXPECT_EQ(shown(), "10000111");
    db.setCollapsed(1, false);
    EXPECT_EQ(shown(), "11100111");
    db.setCollapsed(1, false);
    EXPECT_EQ(form->take(), (QStringList{"fold 3", "fold 1", "fold 1"}));
}

TEST_F(GridTest, ClipEmptiesMissingCells)
{
    make(5, 4);
    db.cells(0, 0, 4, 3).text("x");
    db.cells(1, 1, 3, 3).setClip("a\tb\r\nc\r");
    EXPECT_EQ(db.cells(1, 0, 3, 3).clip(), "x\ta\tb\t\rx\tc\t\t\rx\t\t\t");
}

// What a cell shows, read from the picture.
TEST_F(GridTest, PaintsOnlyWholeNumbersAndMergesOnlyTexts)
{
    make(4, 4);
    form->show();
    const auto picture = [&] { return db.view()->widget->grab().toImage(); };
    const auto inked = [&](int row, int col) { // columns of pixels with something dark in them
        int count = 0;
        const QImage image = picture();
        for (int x = col * 100 + 1; x < col * 100 + 98; ++x)
            for (int y = row * 20 + 2; y < row * 20 + 18; ++y)
                if (qGray(image.pixel(x, y)) < 128) {
                    ++count;
                    break;
                }
        return count;
    };
    db.setRow(3);
    db.setHighlight(false);
    db.cells(1, 1).text("123,456,789,012,345,678,901,234,567,890").align(Align::Right);
    db.cells(2, 1).text("################").align(Align::Left);
    EXPECT_NEAR(inked(1, 1), inked(2, 1), 6);
    const Font font = db.font();
    // a number that fills its column, with the blank that stands behind it
    db.setColWidth(1, font.width("12,345,678 "));
    db.cells(1, 1).text("12,345,678 ");
    db.cells(2, 1).text("12,345,678").align(Align::Left);
    EXPECT_NEAR(inked(1, 1), inked(2, 1), 1);
    db.setColWidth(1, 1500);

    const auto border = [&](int row) { return picture().pixelColor(199, row * 20 + 10); };
    db.cells(1, 1, 1, 2).text("とても長い名称です");
    EXPECT_NE(border(1), QColor(Qt::white));
    db.setMergeRow(1, true);
    db.setMergeRow(3, true); // empty neighbours stay two cells
    EXPECT_EQ(border(1), QColor(Qt::white));
    EXPECT_NE(border(3), QColor(Qt::white));
}

TEST_F(GridTest, FrozenHoldsTheDrawingBack)
{
    make(4, 4);
    form->show();
    {
        const Grid::Frozen outer(db);
        {
            const Grid::Frozen inner(db);
            db.setText(1, 1, "１");
        }
        EXPECT_FALSE(db.drawing());
    }
    EXPECT_TRUE(db.drawing());
}

}
