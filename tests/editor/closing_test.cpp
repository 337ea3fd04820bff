#include "typist.h"

#include "document/view/sheet_table.h"
#include "platform/forms/termination.h"
#include "shell/files/backup_journal.h"

#include <filesystem>

namespace {

struct Leaving : Desk {
    Leaving()
    {
        create();
        fill(document().estm(0), 1, "足場", 3, 1000);
    }

    void tick(int seconds)
    {
        while (seconds-- > 0)
            window->timFileSave.on.tick.raise(window->timFileSave);
    }

    void renameDataFolder(const char *from, const char *to) const
    {
        const std::filesystem::path program = (home.path() + "/drives/c/EST").toStdString();
        std::filesystem::rename(program / from, program / to);
    }

    static std::unique_ptr<StoredEstimate> stored(const QString &path)
    {
        auto document = std::make_unique<StoredEstimate>();
        document->file.locate(path);
        document->file.FaceGet();
        document->file.FaceR();
        document->file.ItemGet();
        return document;
    }

    QDateTime time{{2026, 5, 11}, {9, 0}};
    const QScopedValueRollback<decltype(now)> clock{now, [this] { return time; }};
};

struct CalledAway : Typist {
    static QStringList content(const QString &path)
    {
        const auto document = Leaving::stored(path);
        const Payments paid = document->cover.payments();
        QStringList all = document->cover.Face;
        for (const Money amount : {paid.total, paid.before, paid.later, paid.paid, paid.elsewhere})
            all += generalText(amount);
        for (const clsEstData *const sheet : document->allSheets().value_or(std::vector<clsEstData *>()))
            for (int line = 1; line <= sheet->numEnd(); ++line)
                for (const Side side : bothSides)
                    all += QStringList{sheet->Name(line, side),         sheet->Form(line, side),
                                       sheet->Unit(line, side),         sheet->peace(line, side).text(),
                                       sheet->price(line, side).text(), generalText(sheet->LTotal(line, side)),
                                       sheet->Note(line, side)}
                               .join(u'|');
        return all;
    }

    // The session ends behind the typing. Then the file holds what it held before, or what Enter makes of it.
    void expectNoThirdThing(const std::function<void()> &typeSomething, const QString &what)
    {
        const DocumentToOpen source = entry(1, window->wk());
        const QString path = source.EstFile + ".mit";
        EXPECT_TRUE(window->unload());
        const QByteArray file = File::content(path);
        const QStringList before = content(source.EstFile);
        const auto after = [&](int answer) {
            const QScopedValueRollback<decltype(msgBoxReply)> reply(
                msgBoxReply, [=](const QString &, int, const QString &) { return answer; });
            File::replace(path, file);
            open(source);
            typeSomething();
            if (answer) {
                press(*window, "Return");
                if (!window->unload())
                    window->closeUnsaved();
            }
            else {
                const Unattended loggedOut;
                window->saveNow();
                EXPECT_TRUE(window->unload()) << qPrintable(what);
            }
            return content(source.EstFile);
        };
        const QStringList left = after(0);
        EXPECT_TRUE(left == before || left == after(Msg::yesPressed) || left == after(Msg::noPressed))
            << qPrintable(what + "\nbefore: " + before.join(u' ') + "\nleft:   " + left.join(u' ') +
                          "\nmeant:  " + after(Msg::yesPressed).join(u' '));
        File::replace(path, file);
        open(source);
    }
};

}

TEST_F(Leaving, SavesWritesTheRowAndGivesTheLockBack)
{
    reopen();
    ASSERT_TRUE(list->row);
    EXPECT_EQ(list->row->rawSums[Side::Estimate], 3000);
    EXPECT_EQ(document().Total(Side::Estimate), 3000);

    list->row.reset();
    EXPECT_TRUE(window->unload());
    EXPECT_FALSE(list->row);
    EXPECT_FALSE(list->isLocked);
    EXPECT_EQ(told, QStringList());
}

TEST_F(Leaving, TheRowIsWrittenWhenTheAutoSaveWasTheOnlySave)
{
    services.AutoSave = 1;
    reopen();
    fill(document().estm(0), 2, "養生", 1, 500);
    tick(60);
    EXPECT_FALSE(document().file.isChanged());
    EXPECT_TRUE(window->unload());
    EXPECT_EQ(list->row->rawSums[Side::Estimate], 3500);
}

TEST_F(Leaving, TheAutoSaveComesInTimeHoweverSteadilySomebodyTypes)
{
    services.AutoSave = 1;
    reopen();
    fill(document().estm(0), 2, "養生", 1, 500);
    for (int second = 0; second < 60; ++second) {
        type(*window, "a");
        time = time.addSecs(1);
        tick(1);
    }
    EXPECT_EQ(stored(entry().EstFile)->Total(Side::Estimate), 3500);
}

TEST_F(Leaving, WorkThatCannotBeSavedStaysOpenOrOnThisComputer)
{
    int closes = Msg::noPressed;
    const QScopedValueRollback reply(msgBoxReply, decltype(msgBoxReply)([&](const QString &text, int, const QString &) {
                                         EXPECT_NE(text, "保存しないで閉じますか");
                                         return text.contains("このパソコンに残して閉じますか") ? closes
                                                                                                : Msg::yesPressed;
                                     }));
    document().cover.permits = {{7, {2026, 5, 11}}};
    renameDataFolder("DATA", "AWAY");
    EXPECT_FALSE(window->unload());
    EXPECT_TRUE(list->isLocked);
    closes = Msg::yesPressed;
    EXPECT_TRUE(window->unload());

    renameDataFolder("AWAY", "DATA");
    reopen();
    EXPECT_TRUE(window->unload());
    EXPECT_EQ(stored(entry().EstFile)->Total(Side::Estimate), 3000);
    EXPECT_TRUE(isApproved(Approvals::in(File::content(entry().EstFile + ".mit")).permits));
}

TEST_F(Leaving, ABillThatWasKeptHereTellsTheListWhatIsNewOnceItIsHome)
{
    create(2, DocumentKind::Bill);
    fill(document().estm(0), 1, "足場", 1, 900'000);
    window->cover.taxAdjust();
    reopen();
    const Payments before = document().cover.payments();
    document().cover.agree(before.withOpen(300'000).withReceived(100'000));
    document().flags.FaceDirty = true;
    document().file.noteReceived(100'000);
    renameDataFolder("DATA", "AWAY");
    EXPECT_TRUE(window->unload());
    renameDataFolder("AWAY", "DATA");
    open(entry(2, DocumentKind::Bill));
    EXPECT_TRUE(window->unload());
    EXPECT_TRUE(list->news.isReceivedEntered);
    EXPECT_EQ(list->news.former.value(0), before) << "The next bill may go on from there.";
}

TEST_F(Leaving, RowAndJournalNameOnlyWorkThatHasComeHome)
{
    ASSERT_TRUE(window->unload());
    folders.RemoteUse = true;
    folders.BackupFrom = folders.DataPath;
    folders.BackupTo = "C:\\BACK\\";
    for (const bool comesHome : {false, true}) {
        open(entry());
        const auto other = stored(entry().EstFile);
        fill(other->estm(0), 2, "看板", 1, 200);
        ASSERT_EQ(other->file.DataPut(), Result::Done);
        fill(document().estm(0), 2, "養生", 1, 500);
        list->row.reset();
        answer = comesHome ? Msg::yesPressed : Msg::noPressed; // Is it to be a new document?
        EXPECT_TRUE(window->unload());
        EXPECT_EQ(list->row.has_value(), comesHome);
        EXPECT_EQ(File::exists(basQuillon::journalPath()), comesHome);
    }
}

TEST_F(Leaving, AFarStationWorksInACopyFromTheFirstKeyOn)
{
    folders.RemoteUse = true;
    create(2);
    const QString home = entry(2).EstFile;
    EXPECT_TRUE(document().file.EstFile.startsWith("C:\\EST\\etmp"));
    EXPECT_TRUE(File::exists(home + ".mit"));
    fill(document().estm(0), 1, "足場", 1, 700);
    renameDataFolder("DATA", "AWAY");
    EXPECT_EQ(document().file.DataPut(), Result::Done);
    EXPECT_TRUE(window->isAheadOfServer()) << "A list would copy and sum up what the server has.";
    EXPECT_TRUE(window->unload());
    renameDataFolder("AWAY", "DATA");
    EXPECT_EQ(stored(home)->Total(Side::Estimate), 0);

    told.clear();
    open(entry(2));
    EXPECT_EQ(document().Total(Side::Estimate), 700);
    EXPECT_EQ(told.size(), 1);
    EXPECT_TRUE(window->unload());
    EXPECT_EQ(stored(home)->Total(Side::Estimate), 700);
    EXPECT_EQ(list->row->rawSums[Side::Estimate], 700);
}

TEST_F(Leaving, TellsOfALockThatStaysBehind)
{
    reopen();
    members.NetWork = true;
    list->isOutOfReach = true;
    EXPECT_TRUE(window->unload());
    EXPECT_EQ(told, QStringList("一覧に書き込みできませんでした"));
}

TEST_F(Leaving, IsRefusedDuringACheck)
{
    const auto hold = document().WaitForSaving(EditingLock::Recalculating);
    press(*window, "Escape");
    EXPECT_TRUE(document().flags.Esc);
    click(window->btnReturn);
    EXPECT_FALSE(window->unUse());
    EXPECT_EQ(told, QStringList{"検算中または合体中のため閉じることができません"});
}

TEST_F(Leaving, ALockLostOverNightMakesTheWindowReadOnly)
{
    members.NetWork = true;
    list->renewal = DocumentList::Renewal::TakenByOther;
    time = time.addDays(1);
    tick(1);
    EXPECT_TRUE(document().flags.Locked);
    EXPECT_EQ(told, QStringList()) << "Whoever types would answer it unread.";
    EXPECT_EQ(window->lblStatus.caption(), "この見積書は佐藤が開いています。書込み禁止になりました");

    answer = Msg::noPressed;
    EXPECT_FALSE(window->unload());
    EXPECT_FALSE(list->row);
    answer = Msg::yesPressed;
    EXPECT_TRUE(window->unload());
    EXPECT_TRUE(list->row) << "in an entry of its own";
    EXPECT_TRUE(File::exists(folders.EstPath + "MI99.mit"));
}

TEST_F(Leaving, AnApprovalOfAnotherStationKeepsItsTextAndTheWorkBecomesNew)
{
    add("社長", "A");
    signIn(1);
    services.AutoSave = 1;
    reopen().menus.mnuItem.click();
    const auto approving = stored(entry().EstFile);
    approving->cover.permits = {{1, {2026, 5, 11}}};
    ASSERT_EQ(approving->file.DataPut(), Result::Done);

    fill(document().estm(0), 2, "養生", 1, 500);
    window->panels.aim(rowOf(2), SheetTable::Quantity);
    window->editors.resume();
    type(*window, "7");
    tick(60);
    type(*window, "8");
    EXPECT_EQ(std::exchange(told, {}), QStringList{"この見積書は書込み禁止です\r社長によって承認済みです。\r"
                                                   "ここでの変更は、保存すると新しい見積書になります"});
    EXPECT_TRUE(window->unload());
    EXPECT_EQ(told, (QStringList{"この見積書は社長によって承認済みです。\rここでの変更を新しい見積書として保存しますか",
                                 "この見積書は新しく99番として保存します"}));
    EXPECT_EQ(stored(entry().EstFile)->estm(0).numEnd(), 1);
    const auto kept = stored(folders.EstPath + "MI99");
    EXPECT_EQ(kept->estm(0).peace(2, Side::Estimate), 7) << "it was still being typed";
    EXPECT_FALSE(isApproved(kept->cover.permits));
}

TEST_F(Leaving, WorkOnADocumentThatHasGoneGetsAnEntryOfItsOwn)
{
    reopen();
    const QString former = document().file.EstFile + ".mit";
    File::replace(former, "another job");
    fill(document().estm(0), 2, "養生", 1, 500);
    document().cover.permits = {{7, {2026, 5, 11}}};
    list->renewal = DocumentList::Renewal::Gone;
    EXPECT_TRUE(window->unload());
    EXPECT_EQ(File::content(former), "another job");
    EXPECT_EQ(list->row->rawSums[Side::Estimate], 3500);
    EXPECT_TRUE(Approvals::in(File::content(folders.EstPath + "MI99.mit")).permits.value(0).number == 0);
    EXPECT_EQ(told.size(), 1);
}

// Enter is meant for the next cell then.
TEST_F(Leaving, TheAutoSaveAsksNothingWhenAnotherStationHasSaved)
{
    services.AutoSave = 1;
    reopen();
    const auto other = stored(entry().EstFile);
    fill(other->estm(0), 2, "看板", 1, 200);
    ASSERT_EQ(other->file.DataPut(), Result::Done);
    fill(document().estm(0), 2, "養生", 1, 500);
    tick(60);
    EXPECT_EQ(told, QStringList());
    EXPECT_EQ(window->lblStatus.caption(), "この見積書は他の端末で変更されています。書込み禁止です");
    EXPECT_EQ(stored(entry().EstFile)->Total(Side::Estimate), 3200);
}

TEST_F(Leaving, WithNobodyThereAsksNothingAndLosesNothing)
{
    reopen();
    fill(document().estm(0), 2, "養生", 1, 500);
    renameDataFolder("DATA", "AWAY");
    {
        const Unattended nobodyAnswers;
        EXPECT_TRUE(window->unload());
    }
    renameDataFolder("AWAY", "DATA");
    EXPECT_EQ(told, QStringList());
    EXPECT_EQ(stored(entry().EstFile)->Total(Side::Estimate), 3000);
    EXPECT_EQ(stored("C:\\EST\\etmp1")->Total(Side::Estimate), 3500);
}

TEST_F(Leaving, WhereTheServerHangsKeepsWhatWasTypedOnThisComputer)
{
    reopen();
    fill(document().estm(0), 2, "養生", 1, 500);
    renameDataFolder("DATA", "AWAY");
    {
        const Unattended nobodyAnswers;
        window->keepHere();
    }
    renameDataFolder("AWAY", "DATA");
    EXPECT_EQ(stored("C:\\EST\\etmp1")->Total(Side::Estimate), 3500);
}

TEST_F(CalledAway, LeavesOnTheCoverWhatWasThereOrWhatWasMeant)
{
    for (const DocumentKind kind : {DocumentKind::Estimate, DocumentKind::Bill}) {
        EXPECT_TRUE(window->unload());
        create(1, kind);
        fill(document().estm(0), 1, "足場", 1, 1'050'000);
        document().cover.agree(Payments{.total = 1'050'000, .before = 200'000, .later = 100'000}.withReceived(500'000));
        for (int field = Cover::Name; field <= Cover::fields; ++field)
            for (const char *text : {"20260401", "-7"})
                expectNoThirdThing(
                    [&] {
                        window->menus.mnuFace.click();
                        window->cover.txtFace[field].setFocus();
                        type(*window, text);
                    },
                    QString("%1 in field %2 of kind %3").arg(text).arg(field).arg(int(kind)));
    }
}

TEST_F(CalledAway, LeavesInTheCellsWhatWasThereOrWhatWasMeant)
{
    ASSERT_TRUE(window->editors.commit());
    fill(sheet(), 1, "足場", 3, 1000);
    fill(sheet(), 2, "経費", 1, 3000);
    sheet().Unit(2, Side::Estimate, "％");
    sheet().Name(3, Side::Estimate, "小計");
    sheet().MidleTotal(3, 1);
    fill(sheet(), 4, "看板", 1, 0);
    window->panels.DetailAllDisp();
    goTo(rowOf(4, Side::Estimate), SheetTable::Name);
    keys("Ctrl+D 'ita' Enter Enter Enter 'ko' '2' Enter '500' Ctrl+U");
    for (int line = 1; line <= 5; ++line)
        for (const Side side : bothSides)
            for (int col = 1; col < grid().cols(); ++col)
                for (const char *text : {"12", "ko"})
                    expectNoThirdThing(
                        [&] {
                            window->menus.mnuItem.click();
                            if (side == Side::Cost)
                                window->panels.showCosts(window->panels.current(), true);
                            goTo(rowOf(line, side), col);
                            type(*window, text);
                        },
                        QString("%1 in line %2, column %3, side %4").arg(text).arg(line).arg(col).arg(int(side)));
}
