#include "home.h"
#include "office.h"
#include "print.h"
#include "user.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/forms/termination.h"
#include "platform/forms/waits.h"
#include "platform/system/system.h"
#include "shell/config/base_settings.h"
#include "shell/config/data_folder.h"
#include "shell/config/environment.h"
#include "shell/core/books.h"
#include "shell/core/build.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/input_seam.h"
#include "shell/core/look.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"
#include "shell/core/typing.h"
#include "shell/dialogs/frmStatus.h"
#include "shell/files/section_files.h"
#include "shell/members/member_file.h"
#include "shell/members/members.h"
#include "shell/members/moved_server.h"
#include "shell/session/frmClose.h"
#include "shell/session/frmMenu.h"
#include "shell/session/frmOpen.h"
#include "shell/session/sign_in.h"
#include "shell/session/start_up.h"

#include <gmock/gmock.h>
#include <QDir>
#include <QScopedValueRollback>

using namespace basQuillon;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

struct StartUp : testing::Test {
    Home home;
    std::vector<QString> asked;
    int answer = Msg::okPressed;
    QScopedValueRollback<decltype(msgBoxReply)> answers{msgBoxReply, [this](const QString &text, int, const QString &) {
                                                            asked.push_back(text);
                                                            return answer;
                                                        }};
    QScopedValueRollback<decltype(basBrisk::AskDataDisk)> dataDisk{basBrisk::AskDataDisk, [this] {
                                                                       asked.push_back("data disk");
                                                                       EstDataDir("C:\\EST\\DATA\\");
                                                                       useDataFolder("C:\\EST\\DATA\\");
                                                                   }};

    void SetUp() override { forget(); }
    void TearDown() override
    {
        {
            const User<frmClose> user([](frmClose &closing) { closing.fin = true, closing.hide(); });
            EXPECT_TRUE(the<frmMenu>().unload());
        }
        EXPECT_THAT(Form::all(), IsEmpty());
    }

    static void forget()
    {
        folders = {}, books = {}, company = {}, look = {}, typing = {}, services = {}, members = {};
        carried = {};
        forgetSections();
    }
    // The office's data, as an earlier run has left them.
    static void prepare(const QString &data = "C:\\EST\\DATA\\")
    {
        folders.ProgPath = "C:\\EST\\";
        MakeProgramFolder();
        EstDataDir(data);
        useDataFolder(data);
        folders.NetPath = folders.DataPath;
        File::copy(NameFileName(), folders.NetPath + "Win.dt");
    }
    static void addMember(const QString &name, const QString &code, const QString &rank = "A")
    {
        const int number = ++members.ChergeMax;
        members.ChergeTable.append({.Number = number, .Name = name, .Rank = rank});
        SetMemberCode(number, code);
        basBrisk::ChergeSave();
    }
};

class frmEstimatePick : public Form, public ClosingWindow { // its user does not want to leave a document
public:
    frmEstimatePick() : Form("frmEstimatePick", "見積書", 5000, 3000) {}
    Closes closes() const override { return Closes::WithLists; }
    bool refuses = true;
    bool mayAsk = true;

private:
    void onUnload(bool &cancel) override
    {
        cancel = refuses;
        mayAsk = !Unattended::now();
    }
};

// The opening screen asks a moment after it has appeared.
struct Visitor : User<frmOpen> {
    explicit Visitor(std::function<void(frmOpen &)> act)
        : User(std::move(act), [](frmOpen &opening) { return opening.txtChergeCode.hasFocus(); })
    {}
};

}

TEST_F(StartUp, GreetsByTheHour)
{
    // clang-format off
    struct { int hour; const char *text; Color color; } const cases[] = {
        {0, "遅くまでご苦労様", 0xFF0000}, {5, "遅くまでご苦労様", 0xFF0000}, {6, "おはようございます", 0xFF00FF}, {10, "おはようございます", 0xFF00FF},
        {11, "こんにちは", 0x77}, {16, "こんにちは", 0x77}, {17, "お帰りなさい", 0x8000}, {20, "お帰りなさい", 0x8000}, {21, "遅くまでご苦労様", 0xFF0000},
    };
    // clang-format on
    for (const auto &c : cases) {
        EXPECT_EQ(greetingAt(c.hour).text, c.text) << c.hour;
        EXPECT_EQ(greetingAt(c.hour).color, c.color) << c.hour;
    }
}

TEST_F(StartUp, AFreshMachineGetsItsFoldersAndWaitsForItsFirstMember)
{
    const User<frmStatus> user([](frmStatus &box) { press(box, "Return"); });
    Main();
    EXPECT_THAT(asked, ElementsAre("data disk"));
    EXPECT_TRUE(the<frmMenu>().visible());
    EXPECT_FALSE(the<frmOpen>().isLoaded());
    EXPECT_FALSE(folders.DataReady);
    EXPECT_TRUE(File::exists("C:\\EST\\Name.dt"));
    EXPECT_EQ(folders.ProgPath, "C:\\EST\\");
    EXPECT_EQ(company.RateTable.size(), 2);
    EXPECT_EQ(company.RateTable[1].text(), "   ");
}

TEST_F(StartUp, WindowsCloseAndHooksAreCalledInTheirOrder)
{
    struct Window : Form, ClosingWindow {
        Window(const char *type, Closes when, std::vector<QString> &log)
            : Form(type, "", 3000, 2000), moment(when), closed(log)
        {}
        Closes closes() const override { return moment; }
        void onUnload(bool &) override { closed.push_back(typeName()); }
        Closes moment;
        std::vector<QString> &closed;
    };
    const auto make = [&](const char *type, Closes when) { return std::make_shared<Window>(type, when, asked); };
    const auto note = [&](const char *what) { return [this, what](auto &&...) { asked.push_back(what); }; };
    using namespace basBrisk;
    const QScopedValueRollback<Factory> factory(NewPreview, [&] { return make("preview", Closes::WithHelpers); });
    const QScopedValueRollback kept(Preview);
    const QScopedValueRollback<decltype(SiteAnalysis)> analysis(SiteAnalysis, note("analysis"));
    const QScopedValueRollback<decltype(ErrorMail)> mail(ErrorMail, note("mail"));
    const QScopedValueRollback<decltype(CloseHook)> last(CloseHook, note("end"));

    prepare();
    storeForOffice("[SITEANALYSIS]", {"0", "a", "b", "c", "d", "1"});
    {
        const User<frmStatus> user([](frmStatus &box) { press(box, "Return"); });
        forget();
        Main();
    }
    ASSERT_TRUE(Preview);
    EXPECT_FALSE(Preview->isLoaded());
    EXPECT_THAT(asked, testing::Not(testing::Contains("analysis")));

    asked.clear();
    services.LogMode |= MailErrorLog;
    File::appendLine(folders.ProgPath + "error.dt", "an error");
    const auto list = make("list", Closes::WithLists);
    const auto document = make("document", Closes::WithDocuments);
    Preview->show();
    list->show();
    document->show();
    {
        const User<frmClose> user([](frmClose &closing) { closing.fin = true, closing.hide(); });
        EXPECT_TRUE(the<frmMenu>().unload());
    }
    EXPECT_THAT(asked, ElementsAre("document", "list", "mail", "analysis", "preview", "end"));
    the<frmMenu>().load();
}

TEST_F(StartUp, BringsBackWhatTheOfficeHasSet)
{
    prepare();
    company.DosCompat = false;
    storeForOffice("[支払方法]", {"締日=0;払月=2;払日=45;"});
    storeForOffice("[別会社]", {"本社", "支店", "工場", "倉庫", "", "", "x", "y"});
    storeForOffice("会社名(1)", {"支店の名"});
    storeForOffice("会社名", {"本社の名"});
    exSave(NameFileName(), "[DATASERVER]", {"http://data.example.com/"});
    exSave(NameFileName(), "[メニュー]", {"0", "-300", "200", "915", "5000", "0", "1"});
    exSave(NameFileName(), "[掛け率]", {"80", "", "90"});
    books.CurBook = 1, books.BookMax = 3;
    services.AutoSave = 25;
    EnvironSave();
    books = {};
    BaseSave();
    forget();

    Main();
    EXPECT_THAT(asked, IsEmpty());
    EXPECT_TRUE(folders.DataReady);
    EXPECT_EQ(folders.EstPath, "C:\\EST\\DATA\\est\\");
    EXPECT_EQ(services.AutoSave, 25);
    EXPECT_EQ(services.DataServer, "http://data.example.com/");
    EXPECT_EQ(company.PayClose, 31);
    EXPECT_EQ(company.PayMonth, 2);
    EXPECT_EQ(company.PayDay, 31);
    EXPECT_EQ(books.BookMax, 3);
    EXPECT_EQ(books.BookTable[2].extension, "o.mit");
    EXPECT_EQ(books.CurBook, 1);
    EXPECT_EQ(company.CompanyData[0], "支店の名");
    EXPECT_EQ(the<frmMenu>().left(), 0);
    EXPECT_EQ(the<frmMenu>().top(), 200);
}

TEST_F(StartUp, AServerThatWasOffIsFoundAgain)
{
    prepare();
    BaseSave();
    forget();
    const QString data = home.path() + "/drives/c/EST/DATA";
    ASSERT_TRUE(QFile::rename(data, data + ".off"));
    const QScopedValueRollback on(msgBoxReply, std::function([&](const QString &text, int, const QString &) {
                                      asked.push_back(text);
                                      QFile::rename(data + ".off", data);
                                      return Msg::okPressed;
                                  }));
    Main();
    ASSERT_EQ(asked.size(), 1);
    EXPECT_TRUE(asked[0].startsWith("データフォルダ「C:\\EST\\DATA\\」が見つかりません。"));
    EXPECT_EQ(folders.NetPath, folders.DataPath);
}

TEST_F(StartUp, StaysInAnotherProgramFolderWhenTheUserWants)
{
    Folder::makeAll("C:\\EST2");
    File::replace("C:\\EST2\\brisk.exe", "");
    Folder::enter("C:\\EST2");
    answer = Msg::cancelPressed;
    const User<frmStatus> user([](frmStatus &box) { press(box, "Return"); });
    Main();
    EXPECT_EQ(asked[0], "プログラムフォルダが「\\EST2」です。\r「EST」に変更しますか");
    EXPECT_EQ(folders.ProgPath, "C:\\EST2\\");
}

TEST_F(StartUp, AMemberSignsInWithHisCode)
{
    prepare();
    addMember("TANAKA", "abc1");
    addMember("SUZUKI", "9", "C");
    members.LastNum = 1;
    BaseSave();
    forget();

    answer = Msg::noPressed;
    const Visitor user([](frmOpen &opening) {
        EXPECT_EQ(members.ChergeNum, 0);
        EXPECT_EQ(opening.cmbChergeName.text(), "TANAKA");
        type(opening, "wrong");
        press(opening, "Return");
        EXPECT_EQ(opening.txtChergeCode.text(), "");
        EXPECT_EQ(opening.cmbChergeName.text(), "TANAKA");
        type(opening, "ABC1"); // where it is not read
        press(opening, "Return");
    });
    Main();
    EXPECT_THAT(asked, ElementsAre("暗証コードが違います\rビジターで開きますか"));
    EXPECT_EQ(members.ChergeNum, 1);
    EXPECT_EQ(members.ChergeRank, "A");
    EXPECT_TRUE(the<frmMenu>().visible());
}

TEST_F(StartUp, ANewMemberWithoutWordsBeginsWithTheDesktopsInputMethod)
{
    prepare();
    addMember("TANAKA", "");
    addMember("SUZUKI", "");
    members.NetWork = true;
    const auto typesWithOurs = [](int number, const QByteArray &method) {
        qputenv("QT_IM_MODULE", method);
        typing = {};
        members.ChergeNum = number;
        LoadMemberData();
        return typing.ComInput;
    };
    EXPECT_TRUE(typesWithOurs(1, ""));
    EnvironSave();
    EXPECT_TRUE(typesWithOurs(1, "ibus")); // He is used to it.
    EXPECT_FALSE(typesWithOurs(2, "ibus"));
    DicLoad = [] { return true; };
    EXPECT_TRUE(typesWithOurs(2, "ibus"));
    DicLoad = [] { return false; };
    qunsetenv("QT_IM_MODULE");
}

TEST_F(StartUp, CopiedCostsOutliveTheProgramOnlyForWhoeverCopiedThem)
{
    prepare();
    addMember("TANAKA", "1", "B"), addMember("SUZUKI", "2", "C"), addMember("SATO", "3");
    for (const auto &[member, stays] : {std::pair{1, true}, {2, false}, {3, true}}) {
        members.ChergeNum = 0;
        members.LastNum = 1;
        Clipboard::setText("800", "lines");
        SignIn(member);
        EXPECT_EQ(Clipboard::text(), stays ? "800" : "") << member;
    }
}

TEST_F(StartUp, NobodyGoesOnAloneWhereTheServerHasMovedAway)
{
    prepare();
    addMember("TANAKA", "1");
    members.LastNum = 1;
    BaseSave();
    basBrisk::leaveSign(folders.NetPath, "M:\\DATA\\");
    forget();
    Main();
    ASSERT_EQ(asked.size(), 1u);
    EXPECT_TRUE(asked[0].contains("「M:\\DATA\\」へ移動しました"));
    the<frmMenu>().btnEstimate_Click();
    EXPECT_EQ(asked.back(), asked[0]);
    EXPECT_FALSE(basBrisk::PickForms[basBrisk::Estimates]);
}

TEST_F(StartUp, WhoeverGoesOnWithoutTheServerSignsInAsBefore)
{
    const QString disk = home.path() + "/drives/d";
    QDir().mkpath(disk);
    prepare("D:\\EST\\DATA\\");
    addMember("TANAKA", "1");
    addMember("SUZUKI", "2", "C");
    members.PermitTable[Right::OpenList(DocumentKind::Estimate)] = 7;
    basBrisk::ChergeSave();
    members.ChergeNum = 2;
    basBrisk::rememberMembers();
    BaseSave();
    forget();
    ASSERT_TRUE(QFile::rename(disk, home.path() + "/off"));

    answer = Msg::cancelPressed;
    const Visitor user([](frmOpen &opening) {
        EXPECT_EQ(opening.cmbChergeName.text(), "SUZUKI");
        type(opening, "2");
        press(opening, "Return");
    });
    Main();
    ASSERT_EQ(asked.size(), 2u) << "where the server is, and for another disk";
    EXPECT_EQ(folders.DataPath, "C:\\EST\\DATA\\");
    EXPECT_EQ(members.ChergeNum, 2);
    EXPECT_FALSE(members.NetWork);
    EXPECT_EQ(ChergeProtect(Right::OpenList(DocumentKind::Estimate)), Access::Allowed);
    EXPECT_EQ(ChergeProtect(Right::ChangeDrive), Access::Refused);
    EXPECT_EQ(asked.size(), 3u) << "about the new right, not about a file that cannot be written";
    EXPECT_EQ(MemberFileName(), NameFileName());

    exSave(NameFileName(), "[サーバのない日]", {"C:\\EST\\DATA\\", "2026-12-01T09:00:00"});
    BaseSave();
    ASSERT_TRUE(QFile::rename(home.path() + "/off", disk));
    for (const int goesHome : {Msg::noPressed, Msg::yesPressed}) {
        forget();
        answer = goesHome;
        asked.clear();
        const Visitor again([](frmOpen &opening) {
            type(opening, "2");
            press(opening, "Return");
        });
        Main();
        ASSERT_EQ(asked.size(), 1u);
        EXPECT_TRUE(asked[0].contains("データサーバに戻りますか"));
        EXPECT_EQ(folders.DataPath, goesHome == Msg::yesPressed ? "D:\\EST\\DATA\\" : "C:\\EST\\DATA\\");
        EXPECT_EQ(members.NetWork, goesHome == Msg::yesPressed);
    }
}

TEST_F(StartUp, ADeletedMemberAndAnOldCodeNoLongerSignIn)
{
    const QString path = "C:\\EST\\DATA\\Member.dt";
    prepare();
    addMember("TANAKA", "1");
    addMember("SUZUKI", "2");
    const QByteArray before = File::content(path);
    members.ChergeTable[1].Retired = "2024/05/01";
    SetMemberCode(2, "3");
    basBrisk::ChergeSave();
    const QByteArray after = File::content(path);
    File::replace(path, before);
    members.LastNum = 1;
    BaseSave();
    forget();
    const auto enter = [](frmOpen &opening, const char *name, const char *code) {
        opening.cmbChergeName.setText(name);
        opening.txtChergeCode.setText(code);
        click(opening.cmdOk);
    };
    {
        const Visitor user([&](frmOpen &opening) { enter(opening, "TANAKA", "1"); });
        Main();
    }
    answer = Msg::noPressed;
    const Visitor user([&](frmOpen &opening) {
        File::replace(path, after); // Another station stores this while the question stands.
        enter(opening, "TANAKA", "1");
        EXPECT_EQ(members.ChergeRank, "H");
        enter(opening, "SUZUKI", "2");
        EXPECT_EQ(members.ChergeNum, 0);
        enter(opening, "SUZUKI", "3");
    });
    the<frmMenu>().btnCherge_Click();
    EXPECT_EQ(members.ChergeNum, 2);
}

TEST_F(StartUp, WhoeverWasJustRegisteredElsewhereStandsInTheListThatIsAlreadyOpen)
{
    const QString path = "C:\\EST\\DATA\\Member.dt";
    prepare();
    addMember("TANAKA", "1");
    const QByteArray before = File::content(path);
    addMember("ITO", "2");
    const QByteArray after = File::content(path);
    File::replace(path, before);
    members.LastNum = 1;
    BaseSave();
    forget();
    QString listed;
    const Visitor user([&](frmOpen &opening) {
        File::replace(path, after);
        opening.cmbChergeName.on.dropDown.raise(opening.cmbChergeName);
        listed = opening.cmbChergeName.item(1);
        opening.txtChergeCode.setText("1");
        click(opening.cmdOk);
    });
    Main();
    EXPECT_EQ(std::tuple(listed, members.ChergeNum), std::tuple("ITO", 1));
}

TEST_F(StartUp, WhoeverLeavesTheQuestionIsTheVisitor)
{
    prepare();
    addMember("TANAKA", "1");
    members.LastNum = 1;
    BaseSave();
    forget();
    const Visitor user([](frmOpen &opening) { press(opening, "Ctrl+Shift+A"); });
    Main();
    EXPECT_EQ(members.ChergeNum, 0);
    EXPECT_EQ(members.ChergeRank, "H");
    EXPECT_EQ(ChergeProtect(Right::ChangeRank), Access::Refused);
}

TEST_F(StartUp, EndingAtAChangeOfMemberCanBeCalledOff)
{
    prepare();
    addMember("TANAKA", "1");
    members.LastNum = 1;
    BaseSave();
    forget();
    const auto signIn = [](frmOpen &opening) {
        type(opening, "1");
        press(opening, "Return");
    };
    {
        const Visitor user(signIn);
        Main();
    }
    bool calledOff = false;
    const Visitor user([&](frmOpen &opening) {
        const User<frmClose> undecided([](frmClose &closing) { click(closing.cmdBack); },
                                       [](frmClose &closing) { return closing.visible() && closing.cmdOk.enabled(); });
        click(opening.lblWindows);
        calledOff = opening.visible();
        opening.txtChergeCode.setText("1");
        click(opening.cmdOk);
    });
    the<frmMenu>().btnCherge_Click();
    EXPECT_TRUE(calledOff);
    EXPECT_EQ(members.ChergeNum, 1);
}

TEST_F(StartUp, AChangeOfMemberSavesTheOldOnesSettings)
{
    prepare();
    addMember("TANAKA", "1");
    addMember("SUZUKI", "2", "C");
    members.LastNum = 1;
    BaseSave();
    forget();
    const auto signIn = [](const char *name, const char *code) {
        return [=](frmOpen &opening) {
            opening.cmbChergeName.setText(name);
            type(opening, code);
            press(opening, "Return");
        };
    };
    {
        const Visitor user(signIn("TANAKA", "1"));
        Main();
    }
    typing.ExwInp = 7;
    {
        const Visitor user(signIn("SUZUKI", "2"));
        the<frmMenu>().btnCherge_Click();
    }
    EXPECT_EQ(members.ChergeNum, 2);
    EXPECT_EQ(members.ChergeRank, "C");
    QStringList stored;
    EXPECT_GT(Exload("C:\\EST\\DATA\\Win1.dt", "[ENVIRON]", stored), 0);
    EXPECT_EQ(stored[1], "7");

    {
        const auto document = std::make_shared<frmEstimatePick>();
        document->show();
        const Visitor user([&](frmOpen &opening) {
            signIn("TANAKA", "1")(opening);
            EXPECT_EQ(members.ChergeNum, 2);
            EXPECT_EQ(waitUntil([&] { return opening.txtChergeCode.hasFocus(); }, 5), Wait::Done);
            document->refuses = false;
            signIn("TANAKA", "1")(opening);
        });
        the<frmMenu>().btnCherge_Click();
        EXPECT_EQ(members.ChergeNum, 1);
        EXPECT_FALSE(document->isLoaded());
        EXPECT_FALSE(document->mayAsk) << "the answer would come from somebody else";
    }
    {
        const Visitor user(signIn("SUZUKI", "2"));
        the<frmMenu>().btnCherge_Click();
    }

    members.TimeOut = 2; // he walks away, and somebody else comes by
    basBrisk::ChergeSave();
    Timer &minute = the<frmMenu>().timChergeTimeOut;
    EXPECT_TRUE(minute.running());
    for (int i = 0; i < 3; ++i)
        minute.on.tick.raise(minute);
    EXPECT_EQ(members.ChergeRank, "C");
    {
        const auto dialog = std::make_shared<frmEstimatePick>(); // Only he himself can go on with this.
        dialog->refuses = false;
        dialog->showAlone();
        const Visitor user([&](frmOpen &opening) {
            signIn("TANAKA", "1")(opening);
            EXPECT_EQ(members.ChergeNum, 2);
            opening.cmbChergeName.setText("SUZUKI");
            opening.txtChergeCode.setText("2");
            click(opening.cmdOk);
        });
        minute.on.tick.raise(minute);
        EXPECT_TRUE(dialog->visible());
        dialog->unload();
    }
    {
        const Visitor user([](frmOpen &opening) { press(opening, "Ctrl+Shift+A"); });
        members.IdleCount = members.TimeOut;
        minute.on.tick.raise(minute);
    }
    EXPECT_EQ(members.ChergeRank, "H");
    EXPECT_TRUE(the<frmMenu>().visible());
}
