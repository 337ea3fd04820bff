#include "station.h"

#include "settings/dialogs/frmPermit.h"

#include "shell/config/data_server.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/file_names.h"
#include "shell/files/section_files.h"
#include "shell/members/member_file.h"
#include "shell/members/members.h"

#include "menus.h"

namespace {

struct MembersPanelTest : StationTest {
    MembersPanel &panel = the<frmUtility>().pnlNetWorkFrm;

    void SetUp() override
    {
        StationTest::SetUp();
        useDataServer(folders.DataPath);
    }
    void openAs(int number)
    {
        signIn(number);
        panel.open();
        ASSERT_TRUE(panel.isOpen());
        said.clear();
    }
    void registerMember(const QString &name, const QString &code, const QString &rank = {})
    {
        panel.cmbChergeName.setText(name);
        if (!code.isEmpty())
            panel.txtChergeCode.setText(code);
        if (!rank.isEmpty())
            panel.lstChergeRank.setTopIndex(rank[0].unicode() - 'A');
        panel.cmdChergeSet.press();
    }
    static QString rankOf(const QString &name)
    {
        const int index = MemberIndexByName(name);
        return index ? members.ChergeTable[index].Rank.letter : "";
    }
};

}

TEST_F(MembersPanelTest, TheFirstMemberHasAllRights)
{
    File::replace("C:\\EST\\dic1.dt", "common");
    frmUtility &window = the<frmUtility>();
    click(window.btnNetWorkChg);
    commit(window, "田中");
    press(window, "Return");
    type(window, "12ab");
    press(window, "Return");

    EXPECT_EQ(said, QStringList());
    basBrisk::ChergeReload();
    ASSERT_EQ(members.ChergeTable.size(), 2);
    EXPECT_EQ(members.ChergeTable[1].Name, "田中");
    EXPECT_EQ(members.ChergeTable[1].Rank, "A");
    EXPECT_EQ(GetMemberCode(1), "12ab");
    EXPECT_EQ(members.ChergeNum, 1);
    EXPECT_EQ(members.ChergeRank, "A");
    EXPECT_TRUE(members.NetWork && folders.DataReady);
    EXPECT_EQ(File::content(folders.NetPath + "dic1.dt"), "common");
    EXPECT_EQ(window.lblMember.caption(), "田中");

    click(panel.cmdNetWorkOk);
    EXPECT_FALSE(panel.isOpen());
    EXPECT_EQ(members.TimeOut, 30);
}

TEST_F(MembersPanelTest, RanksBoundWhatAMemberMayDo)
{
    add("上", "A"), add("私", "B"), add("横", "B"), add("下", "D");
    members.PermitTable = {{{2, 8, 1}, 31}, {{2, 8, 2}, 3}, {{1, 1}, 3}, {{1, 4}, 3}};
    basBrisk::ChergeSave();
    openAs(2);

    struct Case {
        QString name, code, rank, answer, after;
    };
    for (const Case &c : {
             Case{"上", "", "B", "自分より上位のメンバーの変更はできません", "A"},
             Case{"下", "1111", "", "本人以外では暗証コードの変更はできません", "D"},
             Case{"下", "", "A", "", "B"}, // no higher than his own
             Case{"下", "", "E", "", "E"},
             Case{"新人", "", "", "暗証コードを入力しないとメンバーの登録はできません", ""},
             Case{"", "1111", "", "メンバー名が必要です", ""},
             Case{"新人", "1111", "A", "", "B"},
         }) {
        said.clear();
        registerMember(c.name, c.code, c.rank);
        EXPECT_EQ(said.join('|'), c.answer) << c.name.toStdString();
        EXPECT_EQ(rankOf(c.name), c.after) << c.name.toStdString();
    }

    members.PermitTable[{1, 4}] = 1; // ranks are for A alone now
    said.clear();
    registerMember("下", "", "C");
    registerMember("次", "1111", "B");
    EXPECT_EQ(rankOf("下"), "E");
    EXPECT_EQ(rankOf("次"), "D");
    EXPECT_EQ(said, QStringList(2, "使用者制限の為ランクは機能しません"));

    said.clear();
    panel.cmbChergeName.setText("上");
    panel.cmdChergeDel.press();
    EXPECT_EQ(said.join('|'), "自分より上位のメンバーの変更はできません");
    members.PermitTable[{2, 8, 2}] = 1;
    registerMember("下", "", "D");
    EXPECT_EQ(said.last(), "使用者制限の為メンバーの変更・削除は機能しません");
    EXPECT_EQ(rankOf("下"), "E");
}

TEST_F(MembersPanelTest, NobodyChangesWhoStandsAboveHimOrTakesASealAway)
{
    const QString ranks = "ABCDE", seal = "CST3.bmp";
    add("所長", "A"), add("私", "A"), add("相手", "A");
    for (const FeatureGroup &group : featureGroups())
        for (const Feature &feature : group.features)
            members.PermitTable[feature.path] = 0xFF;
    const YesMan yesMan([](const Form &form) { return !dynamic_cast<const frmPermit *>(&form); });
    const auto changes = [&](QChar own, QChar other, Button &button) {
        members.ChergeTable[2].Rank = QString(own);
        members.ChergeTable[3].Rank = QString(other);
        members.ChergeTable[3].Retired.clear();
        members.ChergeTable[3].StampFile = seal;
        basBrisk::ChergeSave();
        openAs(2);
        panel.cmbChergeName.setText("相手");
        panel.lstChergeRank.setTopIndex(other == u'E' ? 3 : 4);
        const ChergeRec before = memberNumbered(3);
        File::replace(folders.NetPath + seal, "his seal");
        button.press();
        panel.close();
        basBrisk::ChergeReload();
        EXPECT_TRUE(File::exists(folders.NetPath + seal) && memberNumbered(3).StampFile == seal)
            << qPrintable(button.caption()) << " takes the seal off what he has approved.";
        return memberNumbered(3) != before;
    };
    int found = 0;
    for (Control *control : the<frmUtility>().controls())
        if (auto *button = dynamic_cast<Button *>(control);
            button && button->container() == panel.cmdChergeDel.container())
            for (const QChar own : ranks)
                for (const QChar other : ranks)
                    if (changes(own, other, *button)) {
                        ++found;
                        EXPECT_GE(other, own) << qPrintable(button->caption()) << " changes a member of rank "
                                              << char(other.unicode()) << " for one of rank " << char(own.unicode());
                    }
    EXPECT_GT(found, 0);
    the<frmPermit>().unload(); // It keeps the rights that it has shown.
}

TEST_F(MembersPanelTest, SomebodyKeepsRankA)
{
    add("一", "A"), add("二", "A"), add("三", "C"), add("四", "A");
    members.ChergeTable[2].Retired = "2024/05/01";
    members.ChergeMax = 3;
    basBrisk::ChergeSave();
    openAs(1);
    registerMember("四", "", "B");
    EXPECT_EQ(rankOf("四"), "B");
    registerMember("一", "", "B");
    EXPECT_EQ(said.join('|'), "ランクＡのメンバーがいなくなる設定はできません");
    EXPECT_EQ(rankOf("一"), "A");

    said.clear();
    panel.cmbChergeName.setText("一");
    panel.cmdChergeDel.press();
    EXPECT_EQ(said.join('|'), "自分自身を削除できません");
    panel.cmbChergeName.setText("三");
    panel.cmdChergeDel.press();
    EXPECT_EQ(members.ChergeMax, 2);
    registerMember("五", "5555");
    EXPECT_EQ(members.ChergeTable.last().Number, 5);
    EXPECT_EQ(MemberIndexByName("三"), 0);

    registerMember("四", "", "A"); // now he may step back, and has his new rank at once
    registerMember("一", "", "C");
    EXPECT_EQ(members.ChergeRank, "C");
}

TEST_F(MembersPanelTest, AMembersWordsOutliveChanges)
{
    File::replace("C:\\EST\\dic1.dt", "common");
    add("一", "A"), add("二", "C");
    basBrisk::ChergeSave();
    File::replace(folders.NetPath + "dic1.dt", "his own");
    openAs(1);
    registerMember("一", "9999");
    EXPECT_EQ(GetMemberCode(1), "9999");
    EXPECT_EQ(File::content(folders.NetPath + "dic1.dt"), "his own");
    registerMember("二", "", "B"); // had none yet
    EXPECT_EQ(File::content(folders.NetPath + "dic2.dt"), "common");
}

TEST_F(MembersPanelTest, OneStationAtATimeChangesMembers)
{
    add("一", "A"), add("二", "A");
    basBrisk::ChergeSave();
    const auto lock = [] {
        QStringList values;
        Exload(WinFileName(), "LOCK", values);
        return values.join(' ').trimmed();
    };
    const QString today = now().date().toString("yyyy/MM/dd ");
    elsewhere([] {
        signIn(2);
        NetworkLock().take();
    });
    EXPECT_EQ(lock(), today + "2");

    signIn(1);
    panel.open();
    EXPECT_EQ(said.join('|'), "ネットワークはロックされています 変更できません");
    said.clear();
    registerMember("三", "3333");
    panel.cmbChergeName.setText("二");
    panel.cmdChergeDel.press();
    panel.cmdChergePos.press();
    EXPECT_EQ(said, QStringList(3, "ネットワークはロックされています"));
    panel.cmdNetWorkEsc.press();
    the<frmUtility>().unload();
    EXPECT_EQ(lock(), today + "2");

    storeForOffice("LOCK", {"2024/05/01", "2"}); // forgotten
    panel.open();
    EXPECT_EQ(lock(), today + "1");
    the<frmUtility>().DataDisp();
    EXPECT_TRUE(panel.isOpen());
    signIn(2); // from the main menu
    the<frmUtility>().DataDisp();
    EXPECT_FALSE(panel.isOpen());
    EXPECT_EQ(lock(), "");
}

TEST_F(MembersPanelTest, OfTwoStationsThatComeTogetherOneGetsTheLock)
{
    storeForOffice("LOCK", {"2024/05/01", "3"});
    for (int round = 0; round < 20; ++round) {
        const pid_t second = ::fork();
        members.ChergeNum = second == 0 ? 2 : 1;
        NetworkLock lock;
        lock.take();
        if (second == 0)
            ::_exit(lock.elsewhere());
        int status = 0;
        ::waitpid(second, &status, 0);
        ASSERT_EQ(WEXITSTATUS(status) + lock.elsewhere(), 1) << round;
        storeForOffice("LOCK", {});
    }
}

TEST_F(MembersPanelTest, RightsAreGivenByCellOrByColumn)
{
    add("一", "A"), add("二", "B"), add("三", "C");
    basBrisk::ChergeSave();
    signIn(1);
    frmPermit &rights = the<frmPermit>();
    rights.show();
    const auto clickCell = [&](int row, int col) {
        const Grid &grid = rights.spdRights;
        double x = grid.colWidth(col) / 2, y = grid.rowHeight(row) / 2;
        for (int before = 0; before < col; ++before)
            x += grid.colWidth(before);
        for (int before = 0; before < row; ++before)
            y += grid.rowHeight(before);
        click(rights.spdRights, {.x = x, .y = y});
    };
    clickCell(1, 0);
    clickCell(1, 1); // rank A keeps them all
    clickCell(2, 2);
    clickCell(0, 3);
    rights.cmdOk.press();
    basBrisk::ChergeReload();
    EXPECT_EQ((members.PermitTable[{3, 1, 17}]), 0b101);
    EXPECT_EQ((members.PermitTable[{3, 1, 1}]), 0b111);
    EXPECT_EQ((members.PermitTable[{4, 1, 17}]), 1);
    signIn(2);
    EXPECT_EQ(ChergeProtect(Right::OpenList(DocumentKind::Estimate)), Access::Refused);
    EXPECT_EQ(ChergeProtect(Right::NewDocument(DocumentKind::Estimate)), Access::Allowed);

    signIn(1);
    rights.show();
    clickCell(1, 5);
    // Meanwhile a colleague has taken the list away from rank C, and this station has heard of it.
    members.PermitTable[{3, 1, 17}] = 0b001;
    basBrisk::ChergeSave();
    rights.cmdOk.press();
    basBrisk::ChergeReload();
    EXPECT_EQ((members.PermitTable[{3, 1, 17}]), 0b10001);
}

TEST_F(MembersPanelTest, AServerWithoutMembersCanBeGivenUp)
{
    storeForOffice("支払方法", {"締日=20;払月=1;払日=10;"});
    panel.open();
    answers["使用者の登録がされていません。サーバー設定を解除しますか？"] = Msg::cancelPressed;
    panel.cmdNetWorkOk.press();
    EXPECT_TRUE(panel.isOpen());

    answers.clear();
    panel.cmdNetWorkOk.press();
    QStringList terms;
    Exload("C:\\EST\\Name.dt", "支払方法", terms);
    EXPECT_EQ(terms.value(0), "締日=20;払月=1;払日=10;");
    EXPECT_EQ(folders.NetPath, "");
    EXPECT_FALSE(File::exists("C:\\EST\\DATA\\Win.dt"));
}

TEST_F(MembersPanelTest, WhoComesSecondSignsIn)
{
    panel.open();
    elsewhere([] {
        add("先", "A");
        basBrisk::ChergeSave();
        signIn(1);
    });
    code = "1234"; // for the sign-in that follows
    registerMember("後", "2222");
    EXPECT_EQ(MemberIndexByName("後"), 0);
    EXPECT_EQ(members.ChergeNum, 1);
}
