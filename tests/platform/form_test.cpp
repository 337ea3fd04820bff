#include "driver.h"
#include "platform/controls/buttons.h"
#include "platform/controls/label.h"
#include "platform/controls/text_box.h"
#include "platform/controls/timer.h"
#include "platform/forms/curtain.h"
#include "platform/forms/form_view.h"
#include "platform/forms/menu_bar.h"
#include "platform/forms/restored_place.h"
#include "platform/forms/waits.h"

#include <gmock/gmock.h>
#include <QScreen>
#include <set>

using testing::ElementsAre;

namespace {

QStringList told;

std::vector<std::string> takeTold()
{
    std::vector<std::string> all;
    for (const QString &t : std::exchange(told, {}))
        all.push_back(t.toStdString());
    return all;
}

class frmLife : public Form {
public:
    explicit frmLife(const QString &formCaption = "A") : Form("frmLife", formCaption, 4000, 2000)
    {
        cmdClose.on.click = [this] {
            unload();
            lblText.setCaption("nach"); // goes on as if nothing had happened
        };
        txtOne.on.gotFocus = [this] { told += caption() + " got"; };
        txtOne.on.lostFocus = [this] { told += caption() + " lost"; };
        on.resize = [this] { told += QString("resize %1 %2").arg(width()).arg(height()); };
    }
    int field = 0;
    bool refuses = false;
    // clang-format off
    TextBox txtOne   {this, "txtOne",   { 200,  200, 3000,  300}, "eins"};
    Label   lblText  {this, "lblText",  { 200,  600, 3000,  300}, "Text"};
    Button  cmdClose {this, "cmdClose", { 200, 1000, 1500,  400}, "閉じる"};
    MenuItem mnuPopUp{this, "mnuPopUp", "", {.visible = false}};
    // clang-format on

private:
    void onLoad() override { told += caption() + " load"; }
    void onShow() override { told += caption() + " show"; }
    void onActivate() override { told += caption() + " activate"; }
    void onDeactivate() override { told += caption() + " deactivate"; }
    void onQueryUnload(bool &, CloseBy by) override
    {
        told += caption() + (by == CloseBy::Code ? " query" : " close box");
    }
    void onUnload(bool &cancel) override
    {
        told += caption() + " unload";
        cancel = refuses;
    }
};

class FormTest : public testing::Test {
protected:
    void SetUp() override { told.clear(); }
    void TearDown() override
    {
        for (const auto &form : Form::all()) {
            if (auto *life = dynamic_cast<frmLife *>(form.get()))
                life->refuses = false;
            form->unload();
        }
    }
};

TEST_F(FormTest, TheFirstTouchLoadsAndUnloadingBringsBackTheDesign)
{
    const auto form = std::make_shared<frmLife>();
    form->field = 7;
    EXPECT_FALSE(form->isLoaded());
    EXPECT_EQ(form->txtOne.text(), "eins");
    EXPECT_THAT(takeTold(), ElementsAre("A load"));
    EXPECT_FALSE(form->visible());

    form->txtOne.setText("zwei");
    form->txtOne.setContainer(form->cmdClose);
    form->lblText.setLeft(5);
    form->setWidth(9000);
    EXPECT_TRUE(form->unload());
    takeTold();
    EXPECT_EQ(form->field, 7);
    EXPECT_FALSE(form->isLoaded());
    EXPECT_EQ(form->txtOne.text(), "eins");
    EXPECT_EQ(form->txtOne.container(), form.get());
    EXPECT_EQ(form->lblText.left(), 200);
    EXPECT_EQ(form->innerSize(), QSizeF(4000, 2000));
    EXPECT_THAT(takeTold(), ElementsAre("A load"));
}

TEST_F(FormTest, ShowingTellsInOrderAndHidingComesLate)
{
    const auto a = std::make_shared<frmLife>("A"), b = std::make_shared<frmLife>("B");
    a->show();
    EXPECT_THAT(takeTold(), ElementsAre("A load", "A show", "A activate", "A got"));
    b->show();
    EXPECT_THAT(takeTold(), ElementsAre("B load", "B show", "A lost", "A deactivate", "B activate", "B got"));
    EXPECT_EQ(Form::active(), b.get());
    b->hide();
    EXPECT_THAT(takeTold(), ElementsAre("B lost", "B deactivate", "A activate", "A got"));
    b->show();
    EXPECT_THAT(takeTold(), ElementsAre("B show", "A lost", "A deactivate", "B activate", "B got"));
    b->unload();
    EXPECT_THAT(takeTold(), ElementsAre("B query", "B unload", "A activate", "A got"));
}

TEST_F(FormTest, OfButtonsTheDefaultOneHasTheFocusFirst)
{
    class frmAsk : public Form {
    public:
        frmAsk() : Form("frmAsk", "", 3000, 1000) {}
        // clang-format off
        Button cmdNo  {this, "cmdNo",  {   0, 0, 1000, 400}, "いいえ"};
        Button cmdYes {this, "cmdYes", {1100, 0, 1000, 400}, "はい", {.isDefault = true}};
        // clang-format on
    };
    const auto form = std::make_shared<frmAsk>();
    form->show();
    EXPECT_TRUE(form->cmdYes.hasFocus());
    form->unload();
    form->load();
    form->cmdNo.setFocus(); // asked for before it shows
    form->show();
    EXPECT_TRUE(form->cmdNo.hasFocus());
}

TEST_F(FormTest, AFormLivesWhileItIsLoaded)
{
    Ref<frmLife> ref;
    {
        const auto form = std::make_shared<frmLife>();
        ref = form;
        form->show();
    }
    ASSERT_TRUE(ref);
    click(ref->cmdClose); // closes the window from inside its own event
    EXPECT_FALSE(ref);

    const auto again = std::make_shared<frmLife>();
    again->show();
    click(again->cmdClose);
    EXPECT_FALSE(again->isLoaded()); // what the handler did afterwards is forgotten
    EXPECT_EQ(again->lblText.caption(), "Text");
    again->unload();

    EXPECT_EQ(tried([&] { ref->hide(); }), 91);
    EXPECT_TRUE(Form::all().empty());
}

TEST_F(FormTest, UnloadingMayBeRefusedAndNests)
{
    const auto a = std::make_shared<frmLife>("A"), b = std::make_shared<frmLife>("B");
    a->show();
    b->load();
    b->refuses = true;
    EXPECT_FALSE(b->unload(CloseBy::ControlMenu));
    EXPECT_TRUE(b->isLoaded());
    b->refuses = false;
    takeTold();

    class frmMain : public Form {
    public:
        frmMain() : Form("frmMain", "M", 1000, 1000) {}
        void onUnload(bool &) override
        {
            for (const auto &form : Form::all())
                EXPECT_TRUE(form->unload());
        }
    };
    const auto main = std::make_shared<frmMain>();
    main->load();
    EXPECT_TRUE(main->unload());
    EXPECT_TRUE(Form::all().empty());
    EXPECT_THAT(takeTold(), ElementsAre("A query", "A unload", "B query", "B unload"));
}

TEST_F(FormTest, ResizeComesInsideTheAssignmentAlsoWhileHidden)
{
    const auto form = std::make_shared<frmLife>();
    form->load();
    const Twips width = form->width(), height = form->height();
    takeTold();
    form->setWidth(width);
    EXPECT_TRUE(takeTold().empty());
    form->setWidth(5000.5f);
    form->setHeight(3000);
    EXPECT_THAT(takeTold(), ElementsAre(QString("resize 5000.5 %1").arg(height).toStdString(), "resize 5000.5 3000"));
    form->on.resize = [&] {
        told += QString::number(form->width());
        if (form->width() < 6000)
            form->setWidth(6000); // snaps, from inside its own resize
        told += QString::number(form->width());
    };
    form->setWidth(5500);
    EXPECT_THAT(takeTold(), ElementsAre("5500", "6000", "6000", "6000"));
    EXPECT_EQ(tried([&] { form->setWidth(-1); }), 380);
    EXPECT_EQ(form->width(), 6000);
    form->setLeft(-75000);
    EXPECT_EQ(form->left(), -75000);
}

TEST_F(FormTest, ModalOverModalAndNothingBeside)
{
    const auto a = std::make_shared<frmLife>("A"), b = std::make_shared<frmLife>("B"),
               c = std::make_shared<frmLife>("C");
    a->txtOne.on.click = [&] {
        told += "in A";
        b->showModal();
        told += "back in A";
        a->unload();
    };
    b->txtOne.on.click = [&] {
        EXPECT_EQ(tried([&] { c->show(); }), 401);
        c->overModal = true;
        EXPECT_EQ(tried([&] { c->show(); }), 0);
        EXPECT_EQ(Form::active(), b.get()); // a status box leaves the focus where it is
        c->unload();
        b->hide();
    };
    Timer timer(*b, "timer", 10);
    timer.on.tick = [&] {
        timer.setRunning(false);
        click(b->txtOne);
    };
    Timer first(*a, "first", 10);
    first.on.tick = [&] {
        first.setRunning(false);
        click(a->txtOne);
    };
    a->showModal();
    EXPECT_FALSE(a->isLoaded());
    EXPECT_TRUE(b->isLoaded()); // hidden: keeps its contents
    EXPECT_TRUE(told.contains("back in A"));
}

TEST_F(FormTest, BehindTheCurtainNothingCanBeReadAndNothingChanges)
{
    const auto form = std::make_shared<frmLife>();
    form->show();
    form->txtOne.setText("halb");
    takeTold();
    const auto colours = [&] {
        const QImage picture = form->view()->widget->grab().toImage();
        std::set<QRgb> found;
        for (int y = 0; y < picture.height(); ++y)
            for (int x = 0; x < picture.width(); ++x)
                found.insert(picture.pixel(x, y));
        return found.size();
    };
    EXPECT_GT(colours(), 1U);
    {
        const Curtain curtain;
        EXPECT_EQ(colours(), 1U);
        form->view()->widget->resize(600, 400);
        EXPECT_EQ(colours(), 1U);
    }
    EXPECT_GT(colours(), 1U);
    EXPECT_EQ(form->txtOne.text(), "halb");
    EXPECT_TRUE(form->txtOne.hasFocus());
    EXPECT_THAT(takeTold(), testing::Not(testing::Contains("A lost")));
}

TEST_F(FormTest, ControlsAreFoundByNameAndIndex)
{
    class frmArray : public Form {
    public:
        frmArray() : Form("frmArray", "", 4000, 4000)
        {
            txtFace.on.change = [this](int index) { last = index; };
        }
        int last = -1;
        // clang-format off
        Array<TextBox> txtFace{this, "txtFace", {{0, {90, 90, 2000, 300}, "null"}, {99, {90, 400, 2000, 300}}}};
        MenuItem mnuView{this, "mnuView", "表示(&V)"};
        Array<MenuItem> mnuArray{mnuView, "mnuArray", {{0, "-", {.visible = false}}}};
        MenuItem mnuLast{mnuView, "mnuLast", "取消し"};
        // clang-format on
    };
    const auto form = std::make_shared<frmArray>();
    form->txtFace[99].setText("x");
    EXPECT_EQ(form->last, 99);
    EXPECT_EQ(form->control("TXTFACE", 99), &form->txtFace[99]);
    EXPECT_EQ(form->find<Label>("txtFace", 99), nullptr);
    EXPECT_EQ(form->control("nothing"), nullptr);

    form->txtFace[0].setText("changed");
    TextBox &added = form->txtFace.load(5);
    EXPECT_EQ(added.text(), "null");
    EXPECT_EQ(added.width(), 2000);
    EXPECT_FALSE(added.visible());
    added.setText("y");
    EXPECT_EQ(form->last, 5);
    form->mnuArray.load(1).setCaption("明細");
    EXPECT_EQ(form->mnuArray[1].container(), &form->mnuView);
    form->mnuArray[1].setVisible(true);
    EXPECT_THAT(MenuBar::heads(form->mnuView), testing::ElementsAre(&form->mnuArray[1], &form->mnuLast));
    EXPECT_EQ(tried([&] { form->txtFace.load(5); }), 360);
    EXPECT_EQ(tried([&] { form->txtFace.unload(99); }), 362);
    EXPECT_EQ(tried([&] { form->txtFace[7].text(); }), 340);
    form->txtFace.on.change = [&](int index) {
        form->txtFace.unload(index); // from inside its own event
        form->txtFace[index].text();
    };
    EXPECT_EQ(tried([&] { form->txtFace[5].setText("z"); }), 0);
    EXPECT_FALSE(form->txtFace.has(5));
    form->txtFace.load(6);
    form->unload();
    EXPECT_FALSE(form->txtFace.has(6));
    EXPECT_EQ(form->mnuArray.count(), 1);
}

}

// Some window managers tell of the new state first, and some of the new size. Some leave the way back to the program.
TEST(Form, FindsItsSizeAgainAfterItWasMaximised)
{
    for (const bool isStateFirst : {true, false}) {
        const auto form = std::make_shared<frmLife>();
        const Place usual(300, 300, 6000, 4500);
        form->place(usual);
        form->on.resize = [&] { // A list shows whole rows.
            if (form->windowState() == WindowState::Normal)
                form->setHeight(std::floor(form->height() / 900) * 900);
        };
        form->show();
        auto &view = static_cast<FormView &>(*form->view());
        const QSize before = view.widget->size(), whole(790, 700);
        view.widget->setWindowState(Qt::WindowMaximized);
        if (!isStateFirst)
            view.resized(whole);
        view.stateChanged();
        view.resized(whole);
        EXPECT_EQ(form->windowState(), WindowState::Maximised);
        EXPECT_EQ(restoredPlace(*form), usual);
        waitUntil([] { return false; }, 0.5);
        EXPECT_EQ(restoredPlace(*form), usual);
        view.widget->setWindowState(Qt::WindowNoState);
        if (isStateFirst)
            view.widget->resize(view.widget->screen()->size());
        else
            view.resized(before);
        view.stateChanged();
        waitUntil([] { return false; }, 0.5);
        EXPECT_EQ(form->place(), usual);
        form->unload();
    }
    told.clear();
}
