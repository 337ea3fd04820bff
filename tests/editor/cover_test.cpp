#include "cover_clerk.h"

#include "document/data/cover_field.h"
#include "document/pricing/claim.h"
#include "platform/system/system.h"
#include "shell/core/company.h"
#include "shell/text/number_format.h"

namespace {

struct OnTheCover : CoverClerk {
    OnTheCover() { create(); }

    void createBill() { create(2, DocumentKind::Bill); }
    void reopenBill() { reopen().menus.mnuFace.click(); }
    Claim claim() const
    {
        const Cover &cover = document().cover;
        return Claim::of(company, DocumentKind::Bill, cover.Face, cover.payments(),
                         {document().Total(Side::Estimate), 0});
    }
    void stampByNumber(const QString &number, const QString &code)
    {
        std::optional<User<frmInput>> signing;
        const User<frmInput> user([&](frmInput &box) {
            signing.emplace([&](frmInput &next) {
                type(next, code);
                press(next, "Return");
            });
            type(box, number);
            press(box, "Return");
        });
        window->menus.mnuPermissionRegNum.click();
    }
};

}

TEST(CoverKeys, LeadFromFieldToField)
{
    using enum CoverFields::Step;
    // clang-format off
    const struct { int from; CoverFields::Step step; int to; } cases[] = {
        {9, Up, 5}, {14, Down, 17}, {14, Next, 16}, {16, Previous, 14}, {16, Up, 14}, {17, Up, 14}, {7, Down, 10},
        {28, Next, 28}, {27, Down, 27}, {0, Up, 0}, {1, Up, 0}, {2, Up, 0}, {6, Down, 7}, {8, Up, 5},
    };
    // clang-format on
    for (const auto &[from, step, to] : cases)
        EXPECT_EQ(CoverFields::neighbour(from, step, 28), to) << from;
}

TEST_F(OnTheCover, EachFieldHasAPlaceOfItsOwnAndKeepsWhatIsTyped)
{
    window->menus.mnuFace.click();
    auto &boxes = window->cover.txtFace;
    const auto row = [&](int field) { return std::tuple(boxes[field].top(), boxes[field].left()); };
    const auto text = [](int field) {
        const bool isDate = CoverField::of(field).mode == FieldMode::Date;
        return (isDate ? "2024/04/" : "") + QString::number(field);
    };
    for (int field = Cover::Name; field <= Cover::fields; ++field) {
        SCOPED_TRACE(field);
        EXPECT_GT(boxes[field].width(), 0);
        for (int other = Cover::IssueDate; other < field; ++other)
            EXPECT_NE(row(other), row(field)) << other;
        if (!CoverFields::isAmount(field))
            enter(field, text(field).remove(u'/'));
    }
    EXPECT_GE(window->cover.pctFace.height(), boxes[Cover::fields].top() + boxes[Cover::fields].height());
    reopen();
    for (int field = Cover::Name; field <= Cover::fields; ++field)
        EXPECT_TRUE(CoverFields::isAmount(field) || shown(field) == text(field)) << field;
}

TEST_F(OnTheCover, CtrlASelectsAFieldAsItFillsAColumnInASheet)
{
    enter(Cover::Name, "ab");
    window->cover.txtFace[Cover::Name].setFocus();
    doEvents();
    press(*window, "End");
    press(*window, "Ctrl+A");
    EXPECT_EQ(window->cover.txtFace[Cover::Name].selText(), "ab");
}

TEST_F(OnTheCover, WhatWasSeenWholeIsSoInALargerFontToo)
{
    const QScopedValueRollback before(look.ScreenFont.size);
    look.ScreenFont.size = 14;
    reopen().menus.mnuFace.click();
    EXPECT_EQ(window->mdiFace.vScrollMax(), 0);

    window->mdiFace.setHeight(4000);
    reopen().menus.mnuFace.click();
    EXPECT_EQ(window->mdiFace.height(), 4000) << "as its user left it";
}

TEST_F(OnTheCover, TheAmountsFollowTotalAndTax)
{
    company.TaxRate = 100;
    fill(document().estm(0), 1, "足場", 1, 1'000'000);
    window->menus.mnuTaxOut.click();
    EXPECT_EQ(shown(Cover::Tax), "外税 税率１０％");
    EXPECT_EQ(shown(Cover::Total), "1,100,000");

    window->cover.txtFace[Cover::Received].setFocus();
    doEvents();
    EXPECT_EQ(shown(Cover::Received), "") << "a figure typed before a 0 is ten times as large";
    enter(Cover::Received, "300000");
    EXPECT_EQ(shown(Cover::ThisTime), "800,000");
    enter(Cover::ThisTime, "200000");
    EXPECT_EQ(shown(Cover::Later), "600,000");

    ASSERT_TRUE(window->editors.commit());
    ASSERT_TRUE(document().history.undo());
    EXPECT_EQ(shown(Cover::ThisTime), "800,000");
    EXPECT_EQ(shown(Cover::Later), "");

    click(window->cover.txtFace[Cover::Received]);
    type(*window, "500000");
    press(*window, "Return");
    EXPECT_EQ(shown(Cover::Received), "500,000");
}

TEST_F(OnTheCover, WhatIsAskedForStaysWhateverHappensElsewhere)
{
    company.TaxRate = 100;
    fill(document().estm(0), 1, "足場", 1, 1'000'000);
    window->menus.mnuTaxOut.click();
    enter(Cover::ThisTime, "300000");
    const auto amounts = [&] {
        return QStringList{shown(Cover::Received), shown(Cover::ThisTime), shown(Cover::Later)}.join('|');
    };
    EXPECT_EQ(amounts(), "|300,000|800,000");
    fill(document().estm(0), 2, "養生", 1, 10'000);
    window->cover.taxAdjust();
    EXPECT_EQ(amounts(), "|300,000|811,000");
    fill(document().estm(0), 2, "養生", 1, -727'272); // Hardly anything is left for later,
    window->cover.taxAdjust();
    fill(document().estm(0), 2, "養生", 1, -900'000);
    window->cover.taxAdjust();
    EXPECT_EQ(amounts(), "|110,000|");
    fill(document().estm(0), 2, "養生", 1, 0); // and all of it comes back.
    window->cover.taxAdjust();
    EXPECT_EQ(amounts(), "|300,000|800,000");
    reopen().menus.mnuFace.click();
    EXPECT_EQ(amounts(), "|300,000|800,000");

    enter(Cover::Received, "299560"); // paid, less the bank's fee
    EXPECT_EQ(amounts(), "299,560|440|800,000");
    ASSERT_TRUE(window->editors.commit());
    ASSERT_TRUE(document().history.undo());
    EXPECT_EQ(amounts(), "|300,000|800,000");
    ASSERT_TRUE(document().history.redo());
    EXPECT_EQ(amounts(), "299,560|440|800,000");
}

TEST_F(OnTheCover, APaymentIsNotedInAnApprovedBillToo)
{
    add("社長", "A");
    members.NetWork = true;
    for (const Right::Path right : {Right::Approve(DocumentKind::Bill), Right::EditCover(DocumentKind::Bill)})
        members.PermitTable[right] = 0xFF;
    signIn(1);
    createBill();
    fill(document().estm(0), 1, "足場", 1, 1'000'000);
    window->Face(Cover::Tax, "税抜");
    const auto amounts = [&] {
        return QStringList{shown(Cover::Received), shown(Cover::ThisTime), generalText(claim().amount)}.join('|');
    };
    for (const auto &[answered, wanted] :
         {std::pair(Msg::yesPressed, "300,000|700,000|700000"), {Msg::noPressed, "300,000|700,000|1000000"}}) {
        answer = answered;
        enter(Cover::Received, "0"); // The question comes with the figure.
        enter(Cover::Received, "300000");
        EXPECT_EQ(amounts(), wanted);
    }
    told.clear();

    stamp(0, "1234");
    enter(Cover::Received, "1000000");
    EXPECT_EQ(told, QStringList()) << "It was approved as it is, so this came afterwards.";
    EXPECT_EQ(amounts(), "1,000,000||1000000");
    press(*window, "Ctrl+Z");
    press(*window, "Return"); // An open field shows its figure without commas.
    EXPECT_EQ(amounts(), "300,000|700,000|1000000");
    enter(Cover::ThisTime, "5");
    EXPECT_EQ(told, QStringList{"この請求書は社長によって承認済みです"});
    EXPECT_EQ(amounts(), "300,000|700,000|1000000");
    EXPECT_EQ(document().cover.permits[0].number, 1);
}

TEST_F(OnTheCover, ADocumentOfAnotherTimeTakesTodaysTaxWithTodaysDate)
{
    company.TaxRate = 50;
    fill(document().estm(0), 1, "足場", 1, 1'000'000);
    for (const auto &[tax, answered, total] : {std::tuple("外税", Msg::noPressed, "1,050,000"),
                                               {"外税 税率５％", Msg::noPressed, "1,050,000"},
                                               {"外税 税率５％", Msg::yesPressed, "1,100,000"}}) {
        company.TaxRate = 50;
        window->Face(Cover::IssueDate, "2006/04/01");
        window->Face(Cover::Tax, tax);
        reopen().menus.mnuFace.click();
        company.TaxRate = 100;
        enter(Cover::IssueDate, "20060501");
        EXPECT_EQ(shown(Cover::Total), "1,050,000");
        answer = answered;
        window->menus.mnuDateToday.click();
        EXPECT_EQ(shown(Cover::Total), total) << tax;
        EXPECT_EQ(std::exchange(told, {}).size(), 1);
    }
}

TEST_F(OnTheCover, ANarrowPanelShowsLargeSumsWhole)
{
    fill(document().estm(0), 1, "足場", 1, 146'096'719'619);
    window->cover.taxAdjust();
    window->mdiFace.setWidth(4000);
    for (const int field : {Cover::Total, Cover::Received, Cover::ThisTime, Cover::Later}) {
        const TextBox &box = window->cover.txtFace[field];
        EXPECT_GT(box.width(), box.font().width("146,096,719,619")) << field;
    }
    EXPECT_GT(window->cover.txtFace[Cover::PlannedPeriod].width(), 0);
}

TEST_F(OnTheCover, WhatWasSavedWithoutARateKeepsTheOneOfItsDay)
{
    company.TaxRate = 80;
    fill(document().estm(0), 1, "足場", 1, 1'000'000);
    window->Face(Cover::Tax, "外税");
    window->cover.taxAdjust();
    reopen();
    company.TaxRate = 100;
    reopen();
    EXPECT_EQ(shown(Cover::Total), "1,080,000");
    EXPECT_EQ(shown(Cover::Tax), "外税 税率８％");
    document().estm(0).price(1, Side::Estimate, 2'000'000);
    window->menus.mnuRecalc.click();
    reopen();
    EXPECT_EQ(shown(Cover::Total), "2,160,000");
}

TEST_F(OnTheCover, WhatAnOlderVersionLeftWithoutARateKeepsItUntilTheUserAgrees)
{
    company.TaxRate = 100;
    fill(document().estm(0), 1, "足場", 1, 1'000'000);
    reopen();
    const int number = window->opened().id.EstNum;
    const QString path = document().file.EstFile + document().file.xf;
    EXPECT_TRUE(window->unload());
    ListedCover older = *FileHead::FaceRead(path);
    older.fields[Cover::Tax] = "外税";
    older.fields[Cover::Total] = "1050000";
    FileHead::FaceWrite(path, older);
    open(entry(number));
    window->menus.mnuRecalc.click();
    EXPECT_EQ(shown(Cover::Total), "1,050,000");
    answer = Msg::noPressed;
    window->menus.mnuDateToday.click();
    EXPECT_EQ(shown(Cover::Total), "1,050,000");
    EXPECT_EQ(shown(Cover::Tax), "外税 税率５％");
}

TEST_F(OnTheCover, ARefreshLeavesTheFigureBeingTypedAndClosingKeepsIt)
{
    window->cover.txtFace[Cover::Received].setFocus();
    doEvents();
    type(*window, "1234");
    window->cover.taxAdjust();
    type(*window, "5");
    reopen();
    EXPECT_EQ(shown(Cover::Received), "12,345");
}

TEST_F(OnTheCover, OneCopiedCellIsAnAmountAndTwoAreNone)
{
    const std::pair<const char *, const char *> cases[] = {
        {"1,200\t", "1200"}, {"1,200\t5", ""}, {"300,000\r\n200,000\r\n", ""}, {"1\t200", ""}};
    for (const auto &[copied, taken] : cases) {
        TextBox &box = window->cover.txtFace[Cover::Received];
        box.setFocus();
        doEvents();
        Clipboard::setText(copied);
        press(*window, "Ctrl+V");
        EXPECT_EQ(box.text().remove(u','), taken) << copied;
        EXPECT_EQ(window->lblStatus.caption().endsWith("は数字として読めません"), !*taken) << copied;
        if (*taken)
            press(*window, "Ctrl+Z");
    }
}

TEST_F(OnTheCover, TheDateIsShownInEitherStyleAndComesBackByUndo)
{
    window->Face(Cover::IssueDate, "2019/05/01");
    EXPECT_EQ(shown(Cover::IssueDate), "令和1年05月01日");
    window->menus.mnuDateNengo.click();
    enter(Cover::IssueDate, "1224");
    EXPECT_EQ(shown(Cover::IssueDate), "2019年12月24日");
    enter(Cover::IssueDate, "0230");
    EXPECT_EQ(std::exchange(told, {}), QStringList{"2019/02/30 という日付はありません"});
    EXPECT_EQ(shown(Cover::IssueDate), "2019年12月24日");

    ASSERT_TRUE(window->editors.commit());
    ASSERT_TRUE(document().history.undo());
    reopen();
    EXPECT_EQ(shown(Cover::IssueDate), "2019年05月01日");
}

TEST_F(OnTheCover, ACommandBetweenTwoWordsIsAStepOfItsOwn)
{
    window->cover.txtFace[Cover::Name].setFocus();
    doEvents();
    type(*window, "abc");
    window->menus.mnuTaxOut.click();
    const QString tax = document().cover.Face[Cover::Tax];
    type(*window, "def");
    press(*window, "Return");
    press(*window, "Ctrl+Z");
    EXPECT_EQ(document().cover.Face[Cover::Name], "abc");
    EXPECT_EQ(document().cover.Face[Cover::Tax], tax);
    press(*window, "Ctrl+Z");
    EXPECT_NE(document().cover.Face[Cover::Tax], tax);
    EXPECT_EQ(document().cover.Face[Cover::Name], "abc");
}

TEST_F(OnTheCover, ADoubleClickChangesNothing)
{
    ASSERT_EQ(document().file.DataPut(), Result::Done);
    doubleClick(window->cover.txtFace[Cover::Name]);
    ASSERT_TRUE(window->editors.commit());
    EXPECT_FALSE(document().file.isChanged());
}

TEST_F(OnTheCover, AStampProtectsAgainstItsRankAndThoseBelow)
{
    add("社長", "A");
    add("部長", "B");
    members.NetWork = true;
    for (const Right::Path right : {Right::Approve(DocumentKind::Estimate), Right::EditCover(DocumentKind::Estimate)})
        members.PermitTable[right] = 0xFF;
    signIn(2);
    stamp(0, "9999");
    EXPECT_EQ(std::exchange(told, {}), QStringList{"暗証コードが間違えています。"});
    stamp(0, "1234");
    reopen().menus.mnuFace.click();

    enter(Cover::Name, "x");
    window->menus.mnuTaxOut.click();
    EXPECT_EQ(std::exchange(told, {}), QStringList(2, "この見積書は部長によって承認済みです"));
    EXPECT_FALSE(document().file.isChanged());

    add("次長", "B");
    add("課長", "C");
    for (const auto &[member, number] : {std::pair(4, 0), {3, 3}}) { // His own rank's stamp hinders nobody.
        signIn(member);
        stampByNumber("2", "1234");
        EXPECT_EQ(document().cover.permits[1].number, number);
    }
    EXPECT_EQ(std::exchange(told, {}), QStringList{"部長によって承認済みです"});

    signIn(1);
    window->menus.mnuPermissionCancel.click();
    EXPECT_EQ(told, QStringList{"すべての承認を取り消します"});
    reopen();
    EXPECT_EQ(document().cover.permits[0].number, 0);
}

TEST_F(OnTheCover, WhoeverMayChangeAnApprovedTextTakesTheApprovalOff)
{
    add("社長", "A");
    add("部長", "B");
    members.NetWork = true;
    signIn(1);
    window->menus.mnuFace.click();
    document().cover.permits = {{2, {2026, 5, 11}}, {}, {}};
    reopen().menus.mnuFace.click();
    const QString question = "この見積書は部長 (2026/05/11)によって承認済みです。\r"
                             "変更すると、承認は取り消されます。変更しますか";

    answer = Msg::noPressed;
    enter(Cover::Name, "橋");
    EXPECT_EQ(std::exchange(told, {}), QStringList{question});
    EXPECT_FALSE(document().file.isChanged());

    answer = Msg::yesPressed;
    EXPECT_FALSE(window->Protect());
    EXPECT_TRUE(isApproved(document().cover.permits)) << "nothing has changed yet";
    enter(Cover::Name, "橋梁塗装");
    EXPECT_EQ(told, QStringList{question});
    EXPECT_FALSE(isApproved(document().cover.permits));
    reopen();
    EXPECT_EQ(shown(Cover::Name), "橋梁塗装");
    EXPECT_FALSE(isApproved(document().cover.permits));
}

TEST_F(OnTheCover, ADocumentThatIsReadInKeepsItsDate)
{
    create().document().cover.issueDate = QDate(2010, 4, 16);
    File written = File::output("sent.txt");
    ASSERT_TRUE(window->DataPrint(written, {.cost = true}));
    written.close();
    File read = File::binary("sent.txt", File::Read);
    ASSERT_TRUE(window->DataInput(read));
    EXPECT_EQ(reopen().document().cover.issueDate, QDate(2010, 4, 16));
}

// What another firm sends counts as 0 where it is no figure.
TEST_F(OnTheCover, ARepairKeepsTheTextsAmongTheFiguresAndTheCover)
{
    create();
    clsEstData &sheet = document().estm(0);
    for (const auto &[line, price] : {std::pair{1, Value("別途")}, {2, Value(Money(500))}}) {
        sheet.Data(line, DataColumn::Name, Side::Estimate, "空調機");
        sheet.Data(line, DataColumn::Unit, Side::Estimate, "台");
        sheet.Data(line, DataColumn::Quantity, Side::Estimate, Money(1));
        sheet.Data(line, DataColumn::Price, Side::Estimate, price);
    }
    document().Account();
    document().cover.givenOut = 300;
    const QStringList before = document().cover.Face;
    File written = File::output("repair.txt");
    ASSERT_TRUE(window->DataPrint(written, {.cost = true}));
    written.close();
    File read = File::binary("repair.txt", File::Read);
    ASSERT_TRUE(window->rebuild(read));
    EXPECT_EQ(document().estm(0).price(1, Side::Estimate).text(), "別途");
    EXPECT_EQ(document().cover.Face, before);
    EXPECT_EQ(document().cover.givenOut, Money(300));
}
