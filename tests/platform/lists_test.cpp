#include "driver.h"
#include "home.h"
#include "platform/controls/line_list.h"
#include "platform/controls/lists.h"
#include "platform/controls/ranges.h"
#include "platform/files/file.h"
#include "platform/forms/view.h"

#include <gmock/gmock.h>
#include <QApplication>
#include <QMouseEvent>
#include <QScopedValueRollback>
#include <QWidget>

namespace {

class frmLists : public Form {
public:
    frmLists() : Form("frmLists", "一覧", 9000, 6000)
    {
        for (Control *c : {static_cast<Control *>(&units), static_cast<Control *>(&ranks),
                           static_cast<Control *>(&words), static_cast<Control *>(&bar)}) {
            c->on.click = [this, c] { log += c->name() + " click"; };
            c->on.change = [this, c] { log += c->name() + " change"; };
        }
        bar.on.scroll = [this] { log += "scroll"; };
    }
    QStringList take() { return std::exchange(log, {}); }
    QStringList log;
    // clang-format off
    ComboBox   units {this, "units", {   0,   0, 2000,  330}, "式"};
    ComboBox   ranks {this, "ranks", {3000,   0, 2000,  330}, "", {.listOnly = true}};
    ListBox    words {this, "words", {   0, 600, 2000, 1000}};
    ListBox    sizes {this, "sizes", {3000, 600, 1000,  285}};
    VScrollBar bar   {this, "bar",   {8000,   0,  255, 3000}};
    // clang-format on
};

struct Lists : testing::Test {
    std::shared_ptr<frmLists> form = std::make_shared<frmLists>();
    ~Lists() override { form->unload(); }
    void fill(ItemList &list, const QStringList &texts)
    {
        for (const QString &text : texts)
            list.add(text);
    }
};

TEST_F(Lists, CutThroughNoLine)
{
    fill(form->words, {"■■■", "■■■", "■■■", "■■■", "■■■"});
    form->show();
    const QImage picture = form->words.view()->widget->grab().toImage();
    const int bottom = picture.height() - 2, rest = (bottom - 1) % LineList::lineHeight(form->words.font());
    ASSERT_GT(rest, 1);
    for (int y = bottom - rest + 1; y < bottom; ++y)
        EXPECT_EQ(picture.pixelColor(10, y), picture.pixelColor(2, 1)) << y;
}

TEST_F(Lists, SelectedEntryStaysSelectedWhileOthersComeAndGo)
{
    ItemList &list = form->ranks;
    fill(list, {"A", "B", "C"});
    list.setListIndex(1);
    list.setListIndex(1);
    EXPECT_EQ(form->take(), QStringList{"ranks click"});
    list.add("0", 0);
    list.setData(list.newIndex(), 7);
    EXPECT_EQ(list.item(list.listIndex()), "B");
    list.remove(0);
    list.remove(2);
    EXPECT_EQ(list.item(list.listIndex()), "B");
    list.setItem(1, "b");
    EXPECT_EQ(form->ranks.text(), "b");
    list.remove(1);
    EXPECT_EQ(list.listIndex(), -1);
    EXPECT_EQ(form->ranks.text(), "");
    EXPECT_TRUE(form->take().isEmpty());
}

TEST_F(Lists, TypedTextIsNoEntry)
{
    ComboBox &units = form->units;
    fill(units, {"式", "ｍ", "㎡"});
    EXPECT_EQ(units.text(), "式");
    units.setListIndex(1);
    units.setText("式");
    EXPECT_EQ(units.listIndex(), -1);
    units.select(0, 1);
    units.setSelText("m3");
    EXPECT_EQ(form->take(), (QStringList{"units click", "units change", "units change"}));
    EXPECT_EQ(units.text(), "m3");
    EXPECT_EQ(units.selStart(), 2);
    form->show();
    units.setFocus();
    press(*form, "End"); // Who goes there is offered the whole text.
    press(*form, "Backspace");
    type(*form, "a");
    EXPECT_EQ(units.text(), "ma");
    press(*form, "Down");
    EXPECT_EQ(units.text(), "式");
    EXPECT_EQ(form->take(), (QStringList{"units change", "units change", "units click"}));
    units.clear();
    EXPECT_EQ(units.text(), "");
}

TEST_F(Lists, ListOnlyComboHandsItsKeysOutFirst)
{
    ComboBox &ranks = form->ranks;
    fill(ranks, {"A", "B", "C"});
    QList<int> codes;
    ranks.on.keyDown = [&](Key &key) {
        codes += key.code;
        if (codes.size() == 1)
            key.code = 0;
    };
    form->show();
    ranks.setFocus();
    press(*form, "Down");
    EXPECT_EQ(ranks.listIndex(), -1);
    press(*form, "Down");
    type(*form, " ");
    EXPECT_EQ(ranks.text(), "A");
    EXPECT_EQ(codes, (QList<int>{40, 40, 32}));
}

// The list is a window of its own: no event and no change of focus before an entry is chosen.
TEST_F(Lists, EntryIsChosenFromTheDroppedList)
{
    ComboBox &ranks = form->ranks;
    fill(ranks, {"A", "B", "C"});
    form->show();
    form->words.setFocus();
    mouseDown(ranks, {100, 100});
    QWidget *list = QApplication::activePopupWidget();
    ASSERT_TRUE(list);
    const QPointF at(20, list->height() * 0.5);
    for (const auto type : {QEvent::MouseMove, QEvent::MouseButtonRelease}) {
        QMouseEvent event(type, at, list->mapToGlobal(at), Qt::LeftButton, Qt::NoButton, {});
        QApplication::sendEvent(list, &event);
    }
    EXPECT_EQ(ranks.text(), "B");
    EXPECT_EQ(form->take(), QStringList{"ranks click"});
    EXPECT_FALSE(QApplication::activePopupWidget());
}

TEST_F(Lists, ListBoxWithRoomForOneLineShowsItsValue)
{
    ListBox &sizes = form->sizes;
    fill(sizes, {"1", "2", "4", "8"});
    sizes.setTopIndex(1);
    form->show();
    sizes.setFocus();
    press(*form, "Down");
    EXPECT_EQ(sizes.item(sizes.topIndex()), "4");
    EXPECT_EQ(sizes.listIndex(), -1);
    sizes.setTopIndex(9);
    EXPECT_EQ(sizes.topIndex(), 3);
    EXPECT_EQ(sizes.height(), 285);
}

TEST_F(Lists, ClickInTheListBoxTellsOnceAndKeysScroll)
{
    ListBox &words = form->words;
    for (int i = 0; i < 30; ++i)
        words.add(QString::number(i));
    form->show();
    click(words, {300, 15 * 20});
    EXPECT_EQ(words.text(), "1");
    click(words, {300, 15 * 20});
    press(*form, "End");
    EXPECT_EQ(words.text(), "29");
    EXPECT_GT(words.topIndex(), 20);
    EXPECT_EQ(form->take(), (QStringList{"words click", "words click", "words click"}));
}

TEST_F(Lists, ScrollBarKeepsSixteenBits)
{
    VScrollBar &bar = form->bar;
    EXPECT_EQ(bar.max(), 32767);
    // clang-format off
    const struct { int error; std::function<void()> change; } refused[] = {
        {6,   [&] { bar.setMax(32768); }},
        {6,   [&] { bar.setValue(-40000); }},
        {380, [&] { bar.setValue(-1); }},
        {380, [&] { bar.setSmallChange(0); }},
    };
    // clang-format on
    for (const auto &r : refused)
        EXPECT_EQ(tried(r.change), r.error);
    EXPECT_TRUE(form->take().isEmpty());
    bar.setValue(100);
    bar.setValue(100);
    bar.setMin(200); // the value is moved into the new limits
    EXPECT_EQ(bar.value(), 200);
    bar.setMax(100); // for a moment the wrong way round
    bar.setMin(1);
    EXPECT_EQ(bar.value(), 100);
    EXPECT_EQ(form->take(), (QStringList{"bar change", "bar change", "bar change"}));
}

class frmFolders : public Form {
public:
    frmFolders() : Form("frmFolders", "フォルダ", 6000, 6000)
    {
        drives.on.change = [this] { log += "drive " + drives.drive().left(2); };
        folders.on.change = [this] { log += folders.path(); };
    }
    QStringList log;
    // clang-format off
    DriveList  drives  {this, "drvDisk", {0,   0, 3000,  330}};
    FolderList folders {this, "dirDisk", {0, 600, 3000, 3000}, "", {.font = {"ＭＳ ゴシック", 9}}};
    // clang-format on
};

TEST(FolderLists, OnlyWhatIsThereIsTaken)
{
    const Home home;
    Folder::makeAll("C:\\EST\\Data\\est");
    const auto form = std::make_shared<frmFolders>();
    form->folders.setPath("c:\\est\\DATA");
    EXPECT_EQ(form->folders.path(), "C:\\EST\\Data"); // as it is spelled on disk
    EXPECT_EQ(tried([&] { form->folders.setPath("c:\\est\\none"); }), 76);
    EXPECT_EQ(tried([&] { form->folders.setPath("q:\\est"); }), 68);
    EXPECT_EQ(form->folders.path(), "C:\\EST\\Data");
    form->show();
    doubleClick(form->folders, {1500, 15 * 14 * 3 + 200}); // the folder in it
    EXPECT_EQ(form->folders.path(), "C:\\EST\\Data\\est");
    doubleClick(form->folders, {1500, 15 * 14 + 100}); // and back up
    EXPECT_EQ(form->log, (QStringList{"C:\\EST\\Data", "C:\\EST\\Data\\est", "C:\\EST"}));
    EXPECT_EQ(form->drives.drive().left(2), "c:");
    form->drives.setDrive("C:\\EST");
    EXPECT_EQ(tried([&] { form->drives.setDrive("Q:"); }), 68);
    EXPECT_EQ(tried([&] { form->drives.setDrive("\\\\server\\est"); }), 68);
    EXPECT_EQ(form->log.size(), 3);

    Folder::remove("C:\\EST\\Data\\est");
    Folder::remove("C:\\EST\\Data");
    int reported = 0;
    const QScopedValueRollback<decltype(reportError)> reporter(reportError,
                                                               [&](const Error &error, const Where &, int) {
                                                                   reported = error.number;
                                                                   return Answer::Leave;
                                                               });
    doubleClick(form->folders, {1500, 15 * 14 * 2 + 200}); // the folder that has gone
    EXPECT_EQ(reported, Err::NoPath);
    EXPECT_EQ(form->folders.path(), "C:\\EST");

    ASSERT_TRUE(QFile::link(home.path(), home.path() + "/drives/n")); // while the window is open
    form->drives.setFocus();
    press(*form, "n");
    EXPECT_EQ(form->drives.drive().left(2), "n:");
    form->unload();
}

}
