#include "station.h"

#include "input/dictionary.h"
#include "input/dictionary_file.h"

#include "document/pricing/tax.h"
#include "shell/config/base_settings.h"
#include "shell/config/data_server.h"
#include "shell/config/environment.h"
#include "shell/config/loaded_tables.h"
#include "shell/config/office_tax.h"
#include "shell/core/build.h"
#include "shell/core/list_printer.h"
#include "shell/files/file_names.h"
#include "shell/files/output_log.h"
#include "shell/files/section_files.h"
#include "shell/members/features.h"
#include "shell/members/member_file.h"
#include "shell/session/sign_in.h"
#include "shell/text/number_format.h"
#include "shell/text/text_conversion.h"

#include "platform/graphics/user_characters.h"
#include "platform/values/sjis.h"

#include "driver.h"
#include "options.h"

#include <algorithm>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

struct PanelsTest : StationTest {
    frmUtility &window = the<frmUtility>();

    void SetUp() override
    {
        StationTest::SetUp();
        dictionary = {};
        useDataServer(folders.DataPath);
        add("山田", "A");
        add("佐藤", "B");
        for (const FeatureGroup &group : featureGroups())
            for (const Feature &feature : group.features)
                members.PermitTable[feature.path] = 0b11;
        ASSERT_TRUE(basBrisk::ChergeSave());
        become(1);
    }
    void become(int member)
    {
        signIn(member);
        window.DataDisp();
    }
    static void forbid(std::initializer_list<Right::Path> rights)
    {
        for (const Right::Path right : rights)
            members.PermitTable[right] = 1;
    }
    static QStringList section(const QString &file, const QString &name)
    {
        QStringList values;
        Exload(file, name, values);
        return withoutEmptyEnd(values);
    }
};

// The boxes that can be filled in while a panel is open.
struct EachBox : PanelsTest {
    std::vector<Control *> boxes() const
    {
        std::vector<Control *> found;
        std::ranges::copy_if(window.controls(), std::back_inserter(found),
                             [](const Control *each) { return isBox(*each) && isReached(*each); });
        return found;
    }
    void pressOk() const
    {
        for (Control *control : window.controls())
            if (auto *button = dynamic_cast<Button *>(control);
                button && button->caption().compare("ok", Qt::CaseInsensitive) == 0 && isReached(*button))
                return button->press();
    }
    static bool isBox(const Control &control)
    {
        return dynamic_cast<const CheckBox *>(&control) || dynamic_cast<const ComboBox *>(&control) ||
               dynamic_cast<const TextBox *>(&control);
    }
    static void change(Control &control)
    {
        if (auto *box = dynamic_cast<CheckBox *>(&control))
            box->setValue(!box->value());
        else if (auto *list = dynamic_cast<ComboBox *>(&control))
            list->setListIndex(list->listIndex() > 0 ? 0 : list->count() - 1);
        else if (auto &text = dynamic_cast<TextBox &>(control); isNumeric(text.text()) && !text.text().isEmpty())
            text.setText(text.text() == "7" ? "8" : "7");
        else
            text.setText("x");
    }
    // Two hold until the program ends, one only chooses which key is shown, and one asks for a folder.
    const std::vector<const Control *> unstored{&window.pnlInputFrm.chkInputAuto, &window.pnlEnvironment.chkTopMostBar,
                                                &window.pnlInputFrm.cmbKeyFunction, &window.pnlBaseFrm.chkAutoCopy};
    void forEachBox(const std::vector<const Control *> &others,
                    const std::function<void(SettingsPanel &, Control &)> &act) const
    {
        const std::initializer_list<const SettingsPanel *> withoutSettings{&window.pnlDictionary, &window.pnlBackUpFrm,
                                                                           &window.pnlDiskFrm,    &window.pnlNetWorkFrm,
                                                                           &window.pnlFormatFrm,  &window.pnlGaiji};
        for (SettingsPanel *panel : window.panels) {
            if (std::ranges::count(withoutSettings, panel) > 0)
                continue;
            panel->open();
            const std::vector<Control *> all = boxes();
            panel->close();
            for (Control *box : all) {
                if (std::ranges::count(others, box) > 0)
                    continue;
                SCOPED_TRACE(qPrintable(box->name() + ' ' + QString::number(box->index())));
                look = {}, typing = {}, services = {};
                panel->open();
                act(*panel, *box);
                panel->close();
            }
        }
    }
    // Somebody starts the program anew, here or at another station of the office.
    void startAgain(int number = 1, const QString &folder = "C:\\EST\\") const
    {
        window.unload();
        window.unload(); // hidden by the first
        EnvironSave();
        BaseSave();
        Folders place = folders;
        place.ProgPath = folders.ProgPath = folder;
        company = {}, look = {}, typing = {}, services = {};
        SetBase(BaseChecks::Apply);
        company.DosCompat = false;
        folders = place;
        signIn(number);
        loadServerSettings();
        LoadMemberData();
        window.show();
    }
    static inline const QString firm = "the firm", member = "the member", station = "the station";
    QString ownerOf(const SettingsPanel &panel, const Control &box) const
    {
        const auto isOneOf = [](const auto &one, std::initializer_list<const void *> all) {
            return std::ranges::count(all, static_cast<const void *>(&one)) > 0;
        };
        PrinterPanel &printer = window.pnlPrinter;
        if (isOneOf(panel, {&window.pnlInputFrm, &window.pnlEnvironment}) ||
            isOneOf(box, {&printer.cmbPrinterFont[0], &printer.cmbPrinterFont[1], &printer.txtPrintFontSize,
                          &window.pnlErrFrm.chkErrorMail}))
            return member;
        return isOneOf(panel, {&printer}) ? station : firm;
    }
};

TEST_F(EachBox, SaysAfterTheNextStartWhatItsOwnerHasChosen)
{
    Folder::make("C:\\EST2");
    File::copy("C:\\EST\\Name.dt", "C:\\EST2\\Name.dt");
    startAgain();
    forEachBox(unstored, [this](SettingsPanel &panel, Control &box) {
        const auto shown = [&](int number, const QString &folder) {
            startAgain(number, folder);
            panel.open();
            const QString text = told(box);
            panel.close();
            return text;
        };
        const QString before = told(box);
        const Company asBefore = company;
        change(box);
        const QString chosen = told(box);
        pressOk();
        panel.close();
        company = asBefore;
        refreshOffice();
        const Company running = company; // at a station that has been running all the time
        const bool isAnothers = shown(2, "C:\\EST\\") == chosen, isElsewhere = shown(1, "C:\\EST2\\") == chosen;
        const bool isKept = shown(1, "C:\\EST\\") == chosen;
        EXPECT_TRUE(isKept) << "It is not stored, or not read.";
        EXPECT_TRUE(running == company) << "Other stations learn of it only when they are started anew.";
        if (isKept && chosen != before) {
            EXPECT_EQ(isAnothers ? isElsewhere ? firm : station : member, ownerOf(panel, box))
                << "It is kept for another.";
        }
    });
}

TEST_F(EachBox, IsAsBeforeAfterCancel)
{
    // These act at once, for all to see, and one only chooses which key is shown.
    forEachBox({&window.pnlBaseFrm.chkAutoCopy, &window.pnlInputFrm.cmbKeyFunction, &window.pnlEnvironment.chkOldMenu,
                &window.pnlEnvironment.chkTopMostBar, &window.pnlPrinter.chkPDF},
               [this](SettingsPanel &panel, Control &box) {
                   if (!window.cancelButton)
                       return;
                   const QString before = told(box);
                   change(box);
                   click(*window.cancelButton);
                   panel.open();
                   EXPECT_EQ(told(box), before) << "It is taken without OK.";
               });
}

TEST_F(EachBox, KeepsWhatAnotherStationChangesMeanwhile)
{
    forEachBox(unstored, [this](SettingsPanel &panel, Control &box) {
        if (ownerOf(panel, box) == station)
            return;
        panel.close();
        startAgain();
        panel.open();
        std::vector<Control *> others = boxes();
        std::erase_if(others, [&](const Control *each) {
            return each == &box || std::ranges::count(unstored, each) > 0 || ownerOf(panel, *each) == station ||
                   each == &window.pnlErrFrm.chkErrorMail; // one number with the other logs
        });
        elsewhere([&] {
            for (Control *each : others)
                if (isReached(*each))
                    change(*each);
            QStringList chosen;
            for (const Control *each : others)
                chosen += told(*each);
            File::replace("C:\\chosen", chosen.join('\n').toUtf8());
            pressOk();
            EnvironSave();
        });
        change(box);
        const QString chosen = told(box);
        pressOk();
        panel.close();
        startAgain();
        panel.open();
        EXPECT_EQ(told(box), chosen);
        const QStringList theirs = QString::fromUtf8(File::content("C:\\chosen")).split('\n');
        for (size_t i = 0; i < others.size(); ++i)
            EXPECT_EQ(told(*others[i]), theirs[qsizetype(i)])
                << "from the other station: " << qPrintable(others[i]->name()) << others[i]->index();
    });
}

TEST_F(EachBox, ChangesNothingWithoutTheRight)
{
    for (const FeatureGroup &group : featureGroups())
        for (const Feature &feature : group.features)
            members.PermitTable[feature.path] = 1;
    for (const Right::Path opening : {Right::BaseSettings, Right::CompanySettings, Right::PrinterSettings,
                                      Right::InputSettings, Right::TaxSettings, Right::ScreenSettings})
        members.PermitTable[opening] = 0b11;
    become(2);
    // These act at once.
    forEachBox({&window.pnlEnvironment.chkOldMenu, &window.pnlEnvironment.chkTopMostBar, &window.pnlPrinter.chkPDF},
               [this](SettingsPanel &panel, Control &box) {
                   if (&panel == &window.pnlBaseFrm) // Whoever may open it may change it.
                       return;
                   const QString before = told(box);
                   change(box);
                   pressOk();
                   panel.close();
                   panel.open();
                   EXPECT_EQ(told(box), before);
               });
}

TEST_F(PanelsTest, TermsOfPaymentReachTheOtherStations)
{
    window.pnlBaseFrm.open();
    type(window, "20");
    press(window, "Tab");
    press(window, "Down");
    press(window, "Tab");
    type(window, "10");
    press(window, "Return");
    EXPECT_THAT(section(WinFileName(), "支払方法"), ElementsAre("締日=20;払月=2;払日=10;"));
}

TEST_F(PanelsTest, OkAtASecondStationWritesOnlyWhatWasChangedThere)
{
    const QStringList others{"山田建設", "東京", "", "", "", "a@example.com", ScrambleText("secret", Scramble::Store)};
    storeForOffice("会社名", others);
    storeForOffice("支払方法", {"締日=25;払月=2;払日=10;"});
    window.pnlMyName.open();
    EXPECT_EQ(window.pnlMyName.txtMyName[0].text(), "山田建設");
    QStringList changed = others;
    changed[1] = "横浜";
    storeForOffice("会社名", changed);
    window.pnlMyName.txtMyName[4].setText("example.com");
    window.pnlMyName.cmdMyNameOk.press();
    changed[4] = "example.com";
    EXPECT_EQ(section(WinFileName(), "会社名"), changed);

    window.pnlBaseFrm.open();
    storeForOffice("支払方法", {"締日=20;払月=2;払日=10;"});
    window.pnlBaseFrm.cmdBaseOk.press();
    EXPECT_THAT(section(WinFileName(), "支払方法"), ElementsAre("締日=20;払月=2;払日=10;"));
    window.pnlBaseFrm.open();
    window.pnlBaseFrm.txtPayDay.setText("5");
    window.pnlBaseFrm.cmdBaseOk.press();
    EXPECT_THAT(section(WinFileName(), "支払方法"), ElementsAre("締日=20;払月=2;払日=5;"));
}

TEST_F(PanelsTest, OneMemberSwitchesTheLogsForAll)
{
    const auto print = [] {
        RegistOut(OutputKind::Print, {.title = "見積書"});
        return File::exists(folders.NetPath + "print.log") ? File::content(folders.NetPath + "print.log").count('\n')
                                                           : 0;
    };
    EXPECT_EQ(print(), 0);
    window.pnlErrFrm.open();
    click(window.pnlErrFrm.chkRegist[0]);
    window.pnlErrFrm.cmdErrOK.press();
    EXPECT_EQ(print(), 1);
    become(2);
    services.LogMode = ErrorLog; // as his own settings have it
    EXPECT_EQ(print(), 2);
}

TEST_F(PanelsTest, TheUpdateFolderMustHoldTheProgramAndWhatCopiesIt)
{
    const QScopedValueRollback pick(basBrisk::PickFolder,
                                    decltype(basBrisk::PickFolder)([](auto &&...) { return QString("C:\\NEW"); }));
    BasePanel &panel = window.pnlBaseFrm;
    Folder::make("C:\\NEW");
    panel.open();
    click(panel.chkAutoCopy);
    EXPECT_THAT(section(NameFileName(), "自動更新"), ElementsAre());
    File::replace("C:\\NEW\\brisk", "program");
    click(panel.cmdAutoCopy);
    EXPECT_THAT(section(NameFileName(), "自動更新"), ElementsAre("C:\\NEW\\", "1"));
    EXPECT_EQ(said.size(), 1);
    File::replace("C:\\NEW\\renew.exe", "copies it");
    click(panel.cmdAutoCopy);
    EXPECT_EQ(said.size(), 1);
    click(panel.chkAutoCopy);
    EXPECT_THAT(section(NameFileName(), "自動更新"), ElementsAre("C:\\NEW\\", "0"));
}

TEST_F(PanelsTest, TheCompanyIsTypedBoxByBoxAndItsPasswordIsHidden)
{
    CompanyPanel &panel = window.pnlMyName;
    panel.open();
    press(window, "Alt+L");
    type(window, "me@example.com");
    press(window, "Tab");
    type(window, "secret");
    press(window, "Return");
    press(window, "Alt+N");
    for (const char *line : {"Yamada  ", "Tokyo", "", "03", "example.com", "Mihon Bank 123"}) {
        type(window, line);
        press(window, "Return");
    }
    EXPECT_FALSE(panel.isOpen());
    EXPECT_EQ(window.lblUserName.caption(), "Yamada");
    for (const QString &file : {QString(WinFileName()), NameFileName()}) {
        EXPECT_THAT(section(file, "会社名").mid(0, 6),
                    ElementsAre("Yamada", "Tokyo", "", "03", "example.com", "me@example.com"));
        EXPECT_FALSE(File::content(file).contains("secret"));
    }
    company = {};
    NameLoad();
    EXPECT_EQ(company.MailPassword, "secret");
}

TEST_F(PanelsTest, UndoGoesBackIntoTheBoxBefore)
{
    CompanyPanel &panel = window.pnlMyName;
    panel.open();
    type(window, "Yamada");
    press(window, "Down");
    press(window, "Ctrl+Z");
    EXPECT_EQ(panel.txtMyName[0].text(), "");
    EXPECT_EQ(window.activeControl(), &panel.txtMyName[0]);
    press(window, "Ctrl+Q");
    EXPECT_EQ(panel.txtMyName[0].text(), "Yamada");
}

TEST_F(PanelsTest, OneCompanyIsNeverStoredAsAnother)
{
    CompanyPanel &panel = window.pnlMyName;
    storeForOffice("会社名(2)", {"第二建設"});
    panel.open();
    type(window, "First");
    books.CurBook = 2;
    NameLoad();
    panel.cmdMyNameOk.press();
    EXPECT_EQ(panel.txtMyName[0].text(), "第二建設");
    panel.cmdMyNameOk.press();
    EXPECT_EQ(section(WinFileName(), "会社名(2)").value(0), "第二建設");
    EXPECT_THAT(section(NameFileName(), "会社名(2)"), ElementsAre());
}

TEST_F(PanelsTest, WithoutTheRightNothingChanges)
{
    forbid({Right::ChangeCompany, Right::ChangeTaxOrInitialise, Right::ChangeInput, Right::ChangeScreen,
            Right::ChangePrinter, Right::SetPrintLog, Right::ChangeBackup, Right::ChangeFtp});
    storeForOffice("会社名", {"山田建設"});
    services.LogMode = PrintLog | ErrorLog;
    become(2);
    const auto pressOk = [](SettingsPanel &panel, Button &ok, const std::function<void()> &change) {
        panel.open();
        change();
        ok.press();
        panel.close();
    };
    pressOk(window.pnlMyName, window.pnlMyName.cmdMyNameOk, [&] {
        drop(window.pnlMyName.txtMyName[1], "dropped");
        EXPECT_EQ(window.pnlMyName.txtMyName[1].text(), "");
        window.pnlMyName.txtMyName[0].setText("left by another");
    });
    pressOk(window.pnlTaxFrm, window.pnlTaxFrm.cmdTaxOk, [&] { window.pnlTaxFrm.txtTaxrate.setText("10"); });
    pressOk(window.pnlInputFrm, window.pnlInputFrm.cmdInputOk, [&] { click(window.pnlInputFrm.chkInputFep); });
    pressOk(window.pnlEnvironment, window.pnlEnvironment.cmdEnvOk,
            [&] { window.pnlEnvironment.txtStrSize.setText("20"); });
    pressOk(window.pnlPrinter, window.pnlPrinter.PrinterOk, [&] { window.pnlPrinter.txtPrintFontSize.setText("20"); });
    pressOk(window.pnlErrFrm, window.pnlErrFrm.cmdErrOK, [&] { click(window.pnlErrFrm.chkRegist[1]); });
    pressOk(window.pnlBackUpFrm, window.pnlBackUpFrm.cmdBackupOk, [&] {
        type(window, "C:\\EST");
        click(window.pnlBackUpFrm.cmdFTP);
        type(window, "me");
        press(window, "Return");
    });
    EXPECT_THAT(section(WinFileName(), "会社名"), ElementsAre("山田建設"));
    EXPECT_EQ(company.TaxRate, 50);
    EXPECT_TRUE(typing.ComInput);
    EXPECT_EQ(look.ScreenFont, FontSpec::standard());
    EXPECT_EQ(look.EstFont, FontSpec::standard());
    EXPECT_EQ(services.LogMode, PrintLog | MailLog | ErrorLog);
    EXPECT_EQ(folders.BackupTo + services.FtpUser, "");
}

TEST_F(PanelsTest, AFontThatDoesNotExistIsRefused)
{
    const auto choose = [&](SettingsPanel &panel, ComboBox &box, Button &ok) {
        panel.open();
        box.setText("99");
        ok.press();
        EXPECT_EQ(said.last(), "「99」というフォントはありません");
        box.setText(Font::names().last());
        ok.press();
        EXPECT_FALSE(panel.isOpen());
    };
    choose(window.pnlEnvironment, window.pnlEnvironment.cmbStrFont, window.pnlEnvironment.cmdEnvOk);
    choose(window.pnlPrinter, window.pnlPrinter.cmbPrinterFont[0], window.pnlPrinter.PrinterOk);
    EXPECT_EQ(look.ScreenFont.name, Font::names().last());
    EXPECT_EQ(look.EstFont.name, Font::names().last());
}

TEST_F(PanelsTest, ACompanysMailIsStoredByItsOwnOkAndAsNobodyElses)
{
    CompanyPanel &panel = window.pnlMyName;
    storeForOffice("会社名", {"第一建設", "", "", "", "", "first@example.com"});
    storeForOffice("会社名(2)", {"第二建設"});
    const auto mailOf = [](const char *company) { return section(WinFileName(), company).value(5); };
    for (const int book : {2, 0}) {
        books.CurBook = book;
        NameLoad();
        panel.open();
        type(window, "typed");
        click(panel.cmdCorpMail);
        EXPECT_EQ(window.pnlMailSet.txtMailAddress.text(), book ? "" : "first@example.com");
        window.pnlMailSet.txtMailAddress.setText(QString::number(book) + "@example.com");
        window.pnlMailSet.txtMailPassword.setText("secret");
        window.pnlMailSet.cmdMailOk.press();
        EXPECT_EQ(panel.txtMyName[0].text(), "typed") << "It waits for its own Ok.";
        click(window.btnTaxChg);
        EXPECT_EQ(mailOf("会社名(2)") + mailOf("会社名"),
                  book ? "2@example.comfirst@example.com" : "2@example.com0@example.com");
    }
    EXPECT_EQ(section(WinFileName(), "会社名(2)").value(0) + section(WinFileName(), "会社名").value(0),
              "第二建設第一建設");
}

TEST_F(PanelsTest, MailAndStampCloseWithTheirMemberAndStoreNothing)
{
    window.pnlNetWorkFrm.open();
    click(window.pnlNetWorkFrm.cmdMailSet);
    type(window, "yamada@example.com");
    for (int i = 0; i < 25; ++i) {
        press(window, "Tab");
        EXPECT_NE(window.activeControl()->container(), window.pnlNetWorkFrm.cmdMailSet.container());
    }
    become(2);
    EXPECT_FALSE(window.pnlMailSet.isOpen());
    window.pnlNetWorkFrm.open();
    click(window.pnlNetWorkFrm.cmdPermission);
    click(window.btnTaxChg);
    EXPECT_FALSE(window.pnlPermission.isOpen());
    EXPECT_EQ(members.ChergeTable[1].MailAddress + members.ChergeTable[2].MailAddress, "");
}

TEST_F(PanelsTest, WhoeverUsesAMailProgramCanStillTypeTheFtpAccount)
{
    window.pnlNetWorkFrm.open();
    click(window.pnlNetWorkFrm.cmdMailSet);
    click(window.pnlMailSet.chkUseOutLook);
    EXPECT_FALSE(window.pnlMailSet.txtMailAddress.enabled());
    press(window, "Return");
    window.pnlBackUpFrm.open();
    click(window.pnlBackUpFrm.cmdFTP);
    type(window, "office");
    press(window, "Return");
    press(window, "Return"); // behind the password
    EXPECT_EQ(services.FtpUser, "office");
    EXPECT_TRUE(services.UseOutlook);
}

TEST_F(PanelsTest, TheSealChangesOnlyWithOkAndItsDateKeepsItsPlace)
{
    StampPanel &panel = window.pnlPermission;
    const QString seal = folders.NetPath + "CST1.bmp";
    const QScopedValueRollback reply(fileReply,
                                     decltype(fileReply)([](const FileQuestion &) { return QString("C:\\seal.bmp"); }));
    File::replace("C:\\seal.bmp", Picture::empty({8, 8}, 255).bmp());
    window.pnlNetWorkFrm.open();
    for (Button *end : {&panel.cmdPermissionEsc, &panel.cmdPermissionOk}) {
        EXPECT_FALSE(File::exists(seal));
        click(window.pnlNetWorkFrm.cmdPermission);
        click(panel.cmdPermissionFile);
        click(panel.chkPermissionDate);
        mouseDown(panel.lblPermissionDate, {30, 30});
        const Place picture = panel.imgPermission.place();
        mouseMove(panel.lblPermissionDate, {30 + picture.width / 4, 30 + picture.height / 2});
        mouseUp(panel.lblPermissionDate);
        click(*end);
    }
    EXPECT_EQ(File::content(seal), File::content("C:\\seal.bmp"));
    ASSERT_TRUE(basBrisk::ChergeReload());
    const ChergeRec stored = members.ChergeTable[1];
    EXPECT_EQ(stored.StampFile + " " + stored.DateFormat, "CST1.bmp yyyy/mm/dd");
    EXPECT_NEAR(stored.DateX, 0.25, 0.01);
    EXPECT_NEAR(stored.DateY, 0.5, 0.01);

    panel.txtPermissionDateFormat.setText("left by another");
    panel.lblPermissionDate.move(0, 0);
    click(window.pnlNetWorkFrm.cmdPermission);
    click(panel.cmdPermissionOk);
    EXPECT_EQ(members.ChergeTable[1].DateFormat, stored.DateFormat);
    EXPECT_NEAR(members.ChergeTable[1].DateY, stored.DateY, 0.001);
    EXPECT_NEAR(members.ChergeTable[1].DateWidth, stored.DateWidth, 0.001);
}

TEST_F(PanelsTest, AFunctionTakesItsKeyAtOnceAndLeavesTheOthersAlone)
{
    InputPanel &panel = window.pnlInputFrm;
    panel.open();
    panel.cmbKeyFunction.setListIndex(3);
    panel.lstKeyList.setListIndex(11);
    panel.optShiftKey[3].setValue(true);
    for (int function = 0; function < 8; ++function)
        panel.cmbKeyFunction.setListIndex(function);
    panel.cmdInputEsc.press();
    QStringList labels;
    for (const FuncKey &key : typing.FuncKeys)
        labels.append(key.label);
    EXPECT_EQ(labels.join(','), "^F6,+F6, F6,~F12, F9, F2, F3, F4");
    EXPECT_EQ(typing.FuncKeys[3].code, Keys::F12);
    EXPECT_EQ(typing.FuncKeys[3].shift, Keys::Alt);
}

TEST_F(PanelsTest, ThePdfPrinterIsMarkedOnlyAfterAYes)
{
    PrinterPanel &panel = window.pnlPrinter;
    panel.open();
    panel.cmbPrinterName.setText("PDF");
    click(panel.chkPDF);
    EXPECT_EQ(services.PdfPrinter, "PDF");
    click(panel.chkPDF);
    answers[said.last()] = Msg::noPressed;
    click(panel.chkPDF);
    EXPECT_EQ(panel.chkPDF.value(), 0);
    EXPECT_EQ(services.PdfPrinter, "");
    press(window, "Return");
    EXPECT_EQ(look.EstFont, FontSpec::standard());
    EXPECT_TRUE(window.keyPreview);
}

TEST_F(PanelsTest, TheFirstPrintFormatIsChosenAmongThoseThatThereAre)
{
    PrinterPanel &panel = window.pnlPrinter;
    services.PrintDefault = "=== BA1U 7"; // The format for bills is out of reach.
    panel.open();
    EXPECT_EQ(panel.cmbStandard.text(), "B5");
    panel.cmbStandard.setText("A4");
    panel.cmbFirstForm[0].setListIndex(1);
    press(window, "Return");
    EXPECT_EQ(services.PrintDefault, "=== BA1U17 A4");
}

TEST_F(PanelsTest, APaperPrinterMakesNoPdfAndStaysChosenWhenItIsOff)
{
    PrinterPanel &panel = window.pnlPrinter;
    services.PdfPrinter = "Distiller";
    panel.open();
    panel.cmbPrinterName.setText("PDF");
    EXPECT_EQ(panel.chkPDF.value(), 1);
    panel.cmbPrinterName.add("Laser");
    panel.cmbPrinterName.setText("Laser");
    EXPECT_FALSE(panel.chkPDF.enabled());
    press(window, "Return");

    panel.open();
    EXPECT_EQ(panel.cmbPrinterName.text(), "Laser");
    press(window, "Return");
    EXPECT_EQ(services.PrinterName, "Laser");
}

TEST_F(PanelsTest, TheTaxRateIsKeptUnlessTheBoxHoldsABetterOne)
{
    for (const auto &[typed, rate] : {std::pair{"8", 80},
                                      {"１０", 100},
                                      {"7.25", 72},
                                      {"100", 72},
                                      {"", 72},
                                      {"0", 72},
                                      {"-5", 72},
                                      {"9999", 72}}) {
        window.pnlTaxFrm.open();
        window.pnlTaxFrm.txtTaxrate.setText(typed);
        press(window, "Alt+R");
        press(window, "Return");
        EXPECT_EQ(company.TaxRate, rate) << typed;
        EXPECT_EQ(window.pnlTaxFrm.isOpen(), !said.isEmpty()) << typed; // until it holds one
        said.clear();
    }
    EXPECT_EQ(company.TaxRound, Rounding::Up);
    window.pnlTaxFrm.close();
    window.pnlTaxFrm.open();
    EXPECT_EQ(window.pnlTaxFrm.txtTaxrate.text(), "7.2"); // not what was typed last
}

TEST_F(PanelsTest, EachRoundingIsChosenKeptAndAskedForByItsSigns)
{
    for (int option = 0; const RoundingRule &rule : RoundingRule::all) {
        SCOPED_TRACE(rule.title);
        window.pnlTaxFrm.open();
        window.pnlTaxFrm.optTaxRound[option++].setValue(true);
        press(window, "Return");
        company.TaxRound = Rounding::AsSet;
        basQuillon::TaxLoad();
        EXPECT_EQ(company.TaxRound, rule.way);
        for (const QChar sign : QString(rule.signs))
            for (int amount = 1; amount <= 25; ++amount) // The tax of 8 % gives them all fractions that there are.
                EXPECT_EQ(basEstimate::TaxCalc(company, amount, QString("外税８％") + sign).total,
                          basQuillon::RoundOff(amount * Money(1.08), rule.way))
                    << QString(sign).toStdString();
    }
}

TEST_F(PanelsTest, ALogGoesOnlyWhenItsCopyIsMade)
{
    const QString log = folders.NetPath + "print.log";
    File::replace(log, "printed");
    Folder::make("C:\\EST\\print.del");
    window.pnlErrFrm.open();
    click(window.pnlErrFrm.cmdRegClear[0]);
    EXPECT_TRUE(File::exists(log));
    Folder::remove("C:\\EST\\print.del");
    click(window.pnlErrFrm.cmdRegClear[0]);
    EXPECT_FALSE(File::exists(log));
    EXPECT_EQ(File::content("C:\\EST\\print.del"), "printed");
}

TEST_F(PanelsTest, CopiedCharactersReachThePlatform)
{
    File::replace("C:\\EST\\userfont.fon", "old");
    window.pnlGaiji.open();
    EXPECT_EQ(window.pnlGaiji.spdGaijitable.text(24, 0), "F797");
    click(window.pnlGaiji.cmdGaijiCopy);
    EXPECT_TRUE(said.last().startsWith("外字の複写に失敗しました:"));
    File::replace("C:\\EST\\eudc.tte", "no font at all");
    click(window.pnlGaiji.cmdGaijiCopy);
    EXPECT_TRUE(said.last().startsWith("外字を複写しました。"));
    EXPECT_EQ(UserCharacters::font(), "no font at all");
    EXPECT_GT(Font().width("ｍ\uE565"), 0);
}

TEST_F(PanelsTest, InitialisingMakesTheDataFolderBelowThePath)
{
    for (const auto &[typed, made] : {std::pair{"c:\\A\\data\\", "C:\\A\\Data"},
                                      {"C:\\B\\DATA", "C:\\B\\Data"},
                                      {"C:\\MYDATA", "C:\\MYDATA\\Data"}}) {
        window.pnlFormatFrm.open();
        window.pnlFormatFrm.txtFormat.setText(typed);
        press(window, "Return");
        EXPECT_TRUE(File::exists(made + QString("\\est\\file.mit"))) << typed;
        EXPECT_EQ(said.last(), "Cﾄﾞﾗｲﾌﾞのﾃﾞｨｽｸを初期化しました");
    }
}

TEST_F(PanelsTest, AColleaguesWordsAreMergedOnceAndNoWordsAreNeverLoaded)
{
    DictionaryPanel &panel = window.pnlDictionary;
    const auto useColleagues = [&](Button &command) {
        click(command);
        click(panel.chkCherge);
        panel.cmbCherge.setText("佐藤");
        press(window, "Return");
    };
    dictionary.DicAppend("ﾎﾝ", {"本"});
    panel.open();
    File::replace(folders.NetPath + "Dic2.dt", DicFile({}));
    useColleagues(panel.cmdDicLoad);
    EXPECT_EQ(said.last(), "辞書がありません");
    EXPECT_EQ(dictionary.DicUserCount(), 1);

    const QList<DicEntry> theirs{{"ｱｼ", {{"足"}}}, {"ﾎﾝ", {{"本"}, {.word = "翻", .manual = true}}}};
    File::replace(folders.NetPath + "Dic2.dt", DicFile(theirs));
    for (int round = 0; round < 2; ++round) {
        useColleagues(panel.cmdDicAppend);
        EXPECT_EQ(dictionary.DicTable(), theirs);
    }
    click(panel.cmdDicWrite);
    press(window, "Return");
    EXPECT_EQ(DicEntries(File::content("C:\\EST\\Dic1.dt")), theirs);
}

}
