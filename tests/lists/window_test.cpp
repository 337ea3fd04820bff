#include "desk.h"

#include "lists/dialogs/frmEstNew.h"
#include "platform/forms/termination.h"
#include "platform/system/system.h"
#include "shell/files/section_files.h"

#include <QFile>
#include <random>

using testing::ElementsAre;

namespace {

struct ListWindow : Desk {
    void fillMany(int count) const
    {
        ListImage image;
        for (int number = 1; number <= count; ++number)
            image.append({.number = number, .name = "工事", .customer = number == 77 ? "ｻﾄｳ工務店" : "鈴木"});
        File::replace(book.place().listPath(), image.bytes());
    }
    void changeOneWhileTheListIsHeld()
    {
        fill(book, {1, 2});
        keys({"F2"});
        document()->Face(Cover::Name, "改");
        book.keepHold();
    }
    static int top() { return list().EB.text(1, 0).toInt(); }
};

}

TEST_F(ListWindow, KeysAndWheelKeepTheMarkInSight)
{
    fillMany(32767);
    const int room = list().EB.rows() - 1;
    EXPECT_EQ(std::tuple(marked(), top(), list().EBVscroll.max()), std::tuple(32767, 32768 - room, 32768 - room));
    keys({"Down", "Home", "Up"});
    EXPECT_EQ(marked(), 1);
    for (int held = 0; held < room + 2; ++held)
        keyDown(list(), "Down", held > 0);
    keyUp(list(), "Down");
    EXPECT_EQ(std::tuple(marked(), top()), std::tuple(room + 3, 4));
    wheel(list().EB, -120);
    EXPECT_EQ(std::tuple(marked(), top()), std::tuple(room + 3, 5));
    keys({"PgDown"});
    EXPECT_EQ(top(), 4 + room);
    list().EBVscroll.setValue(1000);
    EXPECT_EQ(std::tuple(marked(), top()), std::tuple(1000, 1000));
    keys({"End"});
    EXPECT_EQ(marked(), 32767);

    clerk->on<frmEstNew>([](frmEstNew &dialog) { dialog.cmdHierarchy.press(); });
    list().btnNew.press();
    EXPECT_THAT(heard(), ElementsAre("一覧がいっぱいです。これ以上は登録できません", "見積書は開けません"));
}

TEST_F(ListWindow, RowsAndColumnsFollowTheWindowsSize)
{
    fillMany(10);
    frmEstimatePick &window = list();
    const auto columns = [&] {
        QString shown;
        for (int column = 0; column < 6; ++column)
            shown += window.EB.colWidth(column) > 0 ? QString::number(column) : "";
        return shown;
    };
    window.setWidth(14000);
    window.setHeight(5000);
    EXPECT_EQ(columns(), "012345");
    EXPECT_EQ(window.EB.height(), window.pctClient.height());
    EXPECT_FALSE(window.EBVscroll.visible());
    window.place({0, 0, 100, 100});
    EXPECT_EQ(std::tuple(window.width(), marked()), std::tuple(3500.F, 10));
    EXPECT_TRUE(window.EBVscroll.visible());
    EXPECT_FALSE(columns().contains('3'));

    window.setWidth(11000);
    window.mnuColFix.click();
    window.EB.setColWidth(1, 1500);
    window.unload();
    EXPECT_EQ(std::tuple(list().mnuColFix.checked(), list().EB.colWidth(1), list().width()),
              std::tuple(false, 1500.0, 11000.F));
}

// As the stations have stored them. Whoever adds a column puts it behind the others, and then its width at the end.
TEST_F(ListWindow, StoredWidthsStayWithTheirColumns)
{
    const QString section = '[' + list().CaptionBase() + ']';
    list().unload();
    const QStringList place{"0", "0", "0", "14000", "5000", "3"}, font{"9"}, isAutomatic{"0"};
    basQuillon::exSave(basQuillon::MemberFileName(), section,
                       place + font + isAutomatic + QStringList{"900", "2700", "1500", "2100", "1200", "1050"});
    QStringList columns;
    for (int column = 0; column < list().EB.cols(); ++column)
        columns += list().EB.text(0, column).remove(u' ') + ' ' + generalText(list().EB.colWidth(column));
    EXPECT_THAT(columns.first(6),
                ElementsAre("番号 900", "名称 2700", "金額 1500", "顧客名 2100", "日付 1200", "担当者 1050"));
}

TEST_F(ListWindow, ALockOfAnotherDayShowsNothing)
{
    const PickEntry open{.number = 1, .name = "a"};
    PickEntry left = open;
    left.lock = now().date().addDays(-1).day(), left.member = 1;
    EXPECT_EQ(ListColumns::texts(left), ListColumns::texts(open));
}

TEST_F(ListWindow, GrowsWithTheFontSoThatNoColumnGoes)
{
    fillMany(1);
    const QScopedValueRollback before(look.ScreenFont.size);
    list().setWidth(9000);
    list().unload();
    look.ScreenFont.size *= 1.25;
    EXPECT_NEAR(list().width(), 9000 * 1.25, 15);
    list().unload();
    EXPECT_NEAR(list().width(), 9000 * 1.25, 15);
}

TEST_F(ListWindow, ASearchFindsAnyWidthAndIsRepeatedByKeys)
{
    fillMany(200);
    clerk->on<frmSearch>([](frmSearch &dialog) {
        dialog.txtWord.setText("さとう");
        dialog.cmdUpper.setFocus();
        dialog.cmdUpper.press();
        EXPECT_EQ(dialog.activeControl(), &dialog.cmdUpper); // The next Enter must not cancel.
        dialog.txtWord.setFocus();
        dialog.chkSch[1].setValue(true);
        press(dialog, "Up");
        press(dialog, "Esc");
    });
    type(list(), "s");
    EXPECT_THAT(heard(), ElementsAre("先頭まで探しました。続けて探しますか", "見当たりません"));
    EXPECT_EQ(std::tuple(marked(), top()), std::tuple(77, 75));
    keys({"Home", "Shift+Down"});
    EXPECT_EQ(marked(), 77);
    EXPECT_TRUE(list().mnuRsUp.enabled());
}

TEST_F(ListWindow, ARowIsDraggedByItsNumber)
{
    fillMany(3);
    click(list().EB, onRow(8));
    EXPECT_EQ(rows(), "1 2 >3");
    frmEstimatePick &window = list();
    const Hand start = onRow(2);
    const Hand end = onRow(3);
    mouseDown(window.EB, start);
    mouseMove(window.EB, {start.x + 15, start.y});
    EXPECT_FALSE(window.imgEstDrag.visible());
    mouseMove(window.EB, end);
    EXPECT_EQ(window.imgEstDrag.tag(), "E2 ");
    mouseUp(window.EB, end);
    EXPECT_FALSE(window.imgEstDrag.visible());
    EXPECT_EQ(rows(), "1 >2 3");
}

TEST_F(ListWindow, ItClosesOnlyWithItsDocuments)
{
    basQuillon::exSave(basQuillon::MemberFileName(), "[明細書ﾀｲﾄﾙ]", {"", "品名"});
    fill(book, {1});
    doubleClick(list().EB, onRow(1));
    EXPECT_EQ(document()->opened().DetailTitle.mid(0, 3), (QStringList{"番号", "品名", "内容"}));
    document()->refusesToClose = true;
    EXPECT_FALSE(list().unload());
    document()->refusesToClose = false;
    frmEstimatePick &window = list();
    window.show();
    press(window, "Esc");
    EXPECT_FALSE(window.isLoaded() || document());
    EXPECT_EQ(entry(1).lock, 0);
}

TEST_F(ListWindow, APrintFormGoesWhereItWasNotChangedWhateverTheClocksSay)
{
    folders.RemoteUse = true;
    const QString home = folders.DataPath + "fiOrgn.mit", own = folders.ProgPath + "fiOrgn.mit";
    const auto change = [](const QString &form, const char *text, int years) {
        File::replace(form, text);
        QFile file(QString::fromUtf8(qgetenv("BRISK_HOME")) + "/drives/c" + QString(form).mid(2).replace('\\', '/'));
        ASSERT_TRUE(file.open(QFile::ReadWrite));
        file.setFileTime(QDateTime::currentDateTime().addYears(years), QFile::FileModificationTime);
    };
    for (const int years : {1, -1}) {
        change(home, "theirs", years);
        list().Form_Set();
        EXPECT_EQ(File::content(own), "theirs");
        change(own, "ours", -years);
        years > 0 ? list().Form_Close() : list().unload();
        EXPECT_EQ(File::content(home), "ours");
    }
    list().Form_Set();
    heard();
    File::replace(home, "theirs meanwhile");
    File::replace(own, "ours, too");
    list().Form_Close();
    EXPECT_EQ(File::content(home), "ours, too");
    EXPECT_EQ(File::content(folders.DataPath + "fiOrgn.DEL"), "theirs meanwhile");
    EXPECT_TRUE(heard().join('|').contains("ほかのパソコンでも変えられていました"));
}

TEST_F(ListWindow, AFolderThatIsGoneForAMomentCostsNothing)
{
    fill(book, {1, 2, 3});
    keys({"Up"});
    answer = [this](const QString &text) {
        if (text.contains("を削除します"))
            File::rename(data + "est", data + "away");
        return 0;
    };
    list().mnuDel.click();
    EXPECT_EQ(heard().last(), "一覧に書き込みできませんでした");
    EXPECT_EQ(rows(), "");
    EXPECT_FALSE(list().mnuModal.enabled());
    EXPECT_EQ(list().caption(), "見積書は開きません");
    list(Bill);
    File::rename(data + "away", data + "est");
    keys({"Return"});
    EXPECT_EQ(std::tuple(rows(), list().caption()), std::tuple("1 >2 3", "見積書一覧 (C:)"));

    list().unload();
    File::rename(data + "est", data + "away");
    list();
    EXPECT_THAT(
        heard(),
        ElementsAre(
            "ディスクの初期化およびデータディスクの設定が必要です\r各種構成を開いてディスクの初期化を選んでください"));
}

TEST_F(ListWindow, ADamagedListIsShownAndLeftAsItIs)
{
    fill(book, {1, 2, 3});
    const QString path = book.place().listPath();
    const QByteArray sound = File::content(path);
    answer = [](const QString &text) { return text.contains("を削除します") ? Msg::cancelPressed : 0; };
    std::mt19937 random(1);
    for (int round = 0; round < 40; ++round) {
        QByteArray damaged = round % 4 ? sound : sound.left(qsizetype(random() % sound.size()) + 1);
        for (int hit = 0; hit < 60; ++hit)
            damaged[qsizetype(random() % damaged.size())] = char(random());
        File::replace(path, damaged);
        list().mnuRedisp.click();
        keys({"Home", "Down", "PgDown", "End"});
        list().mnuDel.click();
        EXPECT_EQ(File::content(path), damaged);
        EXPECT_THAT(heard().filter(": error"), testing::IsEmpty()) << round;
    }

    File::replace(path, sound.chopped(128));
    clerk->on<frmEstNew>([](frmEstNew &dialog) { dialog.cmdFormer.press(); });
    list().mnuNew.click();
    EXPECT_THAT(heard(),
                ElementsAre("見積書のインデックスが不正です。索引再編成をお勧めします。\r新規作成を中止しますか",
                            "見積書は開けません"));
}

TEST_F(ListWindow, AHeldListIsNotWaitedForWhenTheSessionEnds)
{
    changeOneWhileTheListIsHeld();
    double clock = 0;
    const QScopedValueRollback<decltype(monotonic)> fast(monotonic, [&] { return clock += 2; });
    {
        const LastMoments sessionEnds;
        EXPECT_TRUE(document()->unload());
    }
    book.endHold();
    EXPECT_THAT(heard(), testing::IsEmpty());
    EXPECT_EQ(contents(book), "1.工事1 2.工事2≠改") << "The document is saved, its row is not.";
}

TEST_F(ListWindow, AHeldListIsWaitedForUntilTheUserGivesUp)
{
    changeOneWhileTheListIsHeld();
    double clock = 0;
    const QScopedValueRollback<decltype(monotonic)> fast(monotonic, [&] { return clock += 2; });
    list().show();
    keys({"Up"});
    list().mnuLock.click();
    EXPECT_EQ(heard()[1], "見積書一覧が開きません。(C:\\EST\\DATA\\est\\File.MIT)\r 中止しますか");
    EXPECT_EQ(list().caption(), "見積書は開きません");

    book.endHold();
    document()->unload();
    EXPECT_EQ(contents(book), "1.工事1 2.改");
    keys({"Ctrl+Shift+Alt+L"});
    EXPECT_EQ(list().caption(), "L 見積書一覧 (C:)");
    EXPECT_EQ(tried([&] { book.addNew(3, ito); }), Err::Locked);
    list().unload();
    EXPECT_EQ(book.addNew(3, ito), ListOutcome::Done);
}

TEST_F(ListWindow, APickerAnswersADocumentAndLeavesTheListAlone)
{
    fill(book, {1, 2, 3});
    keys({"F2"});
    File::replace(Extract::path(Estimate), "kept");
    const auto picker = std::make_shared<frmEstimatePick>(Estimate);
    const User<frmEstimatePick> user(
        [](frmEstimatePick &window) {
            EXPECT_EQ(std::tuple(window.btnModal.caption(), window.mnuDel.enabled()), std::tuple("合体", false));
            for (const char *key : {"Enter", "Up", "Enter"})
                press(window, key);
        },
        [](frmEstimatePick &window) { return window.MergeFlag == -1 && window.visible(); });
    EXPECT_EQ(picker->pickForMerge(), (DocumentId{Estimate, 0, 2}));
    EXPECT_THAT(heard(), ElementsAre(" 3.工事3はロックされています"));
    EXPECT_TRUE(document() && File::exists(Extract::path(Estimate)) && !picker->isLoaded());
}
