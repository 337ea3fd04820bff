#include "driver.h"
#include "platform/controls/outline.h"

#include <gmock/gmock.h>
#include <random>

namespace {

class frmTree : public Form {
public:
    frmTree() : Form("frmTree", "項目", 4000, 4000)
    {
        tree.on.click = [this] { log += QString("click %1").arg(tree.listIndex()); };
        tree.on.pictureClick = [this](int i) { log += QString("picture %1").arg(i); };
        tree.on.expand = [this](int i) { log += QString("expand %1").arg(i); };
        tree.on.collapse = [this](int i) { log += QString("collapse %1").arg(i); };
    }
    QStringList take() { return std::exchange(log, {}); }
    QStringList log;
    Outline tree{this, "EstTree", {0, 0, 4000, 3000}, "", {.font = {"ＭＳ ゴシック", 9}}}; // lines of 17 pixels

    void fill(std::initializer_list<int> indents)
    {
        tree.clear();
        for (const int indent : indents) {
            tree.add(QString::number(tree.count()));
            tree.setIndent(tree.count() - 1, indent);
        }
    }
};

TEST(Outline, ClickChoosesAndPictureOnlyTells)
{
    const auto form = std::make_shared<frmTree>();
    Outline &tree = form->tree;
    form->fill({0, 1, 2, 2, 1});
    form->show();
    tree.setListIndex(4);
    tree.setExpanded(4, true); // nothing below it
    tree.setExpanded(0, true);
    EXPECT_EQ(form->take(), QStringList{"expand 0"});
    click(tree, {900, 15 * 26}); // the text of the second line
    EXPECT_EQ(form->take(), QStringList{"click 1"});
    click(tree, {15 * 24, 15 * 26});
    EXPECT_EQ(form->take(), QStringList{"picture 1"});
    EXPECT_FALSE(tree.expanded(1));
    tree.setFocus();
    press(*form, "Down"); // past the two that are hidden
    EXPECT_EQ(form->take(), QStringList{"click 4"});
    click(tree, {900, 2900}); // below the last line
    EXPECT_TRUE(form->take().isEmpty());
    form->unload();
}

// Order and indent alone make the tree, whatever they say for a moment.
TEST(Outline, RandomTreesShowWhatTheirParentsShow)
{
    const auto form = std::make_shared<frmTree>();
    Outline &tree = form->tree;
    std::mt19937 random(7);
    for (int turn = 0; turn < 3000; ++turn) {
        const int i = int(random() % unsigned(tree.count() + 1)), value = int(random() % 5);
        switch (random() % 5) {
        case 0:
        case 1:
            if (tree.count() < 40)
                tree.add("項目", i);
            break;
        case 2: tree.setIndent(i, value); break;
        case 3: tree.setExpanded(i, value & 1); break;
        case 4: {
            int end = i + 1;
            while (end < tree.count() && tree.indent(end) > tree.indent(i))
                ++end;
            const int expected = i < tree.count() && value == 0 ? tree.count() - (end - i) : tree.count();
            if (value == 0)
                tree.remove(i);
            ASSERT_EQ(tree.count(), expected);
        }
        }
        std::vector<int> shown;
        for (int k = 0; k < tree.count(); ++k) {
            int parent = k - 1;
            while (parent >= 0 && tree.indent(parent) >= tree.indent(k))
                --parent;
            if (parent < 0 || (std::ranges::count(shown, parent) && tree.expanded(parent)))
                shown.push_back(k);
        }
        ASSERT_EQ(tree.shown(), shown) << turn;
    }
    form->unload();
}

TEST(Outline, TopIndexPassesHiddenItems)
{
    const auto form = std::make_shared<frmTree>();
    Outline &tree = form->tree;
    form->fill({0, 0, 1, 1, 1, 0});
    for (int i = 0; i < 40; ++i)
        tree.add("行");
    tree.setTopIndex(5);
    EXPECT_EQ(tree.topIndex(), 5);
    tree.setTopIndex(4); // as one turn of the wheel does
    EXPECT_EQ(tree.topIndex(), 1);
    tree.setTopIndex(2);
    EXPECT_EQ(tree.topIndex(), 5);
    tree.setTopIndex(999);
    EXPECT_LT(tree.topIndex(), 40);
    form->unload();
}

}
