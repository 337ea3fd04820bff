#include "platform/components/component.h"

#include "driver.h"
#include "print.h"
#include "platform/controls.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class Box : public ComponentControl {
public:
    Box(In in, const char *name, const Place &place = {}, const QString &caption = {}, const Extra &extra = {})
        : ComponentControl("Sample.Box", in, name, place, caption, extra)
    {}
    const char *typeName() const override { return "Box"; }
    std::function<void(int)> heard = [](int) {};

protected:
    void raised(int event, const Variants &) override { heard(event); }
};

class frmHost : public Form {
public:
    frmHost() : Form("frmHost", "", 6000, 4000)
    {
        box.design({});
        box.put("edge", 5);
        box.heard = [this](int event) { told.push_back(event); };
        txtIn.on.gotFocus = [this] { told.push_back(100); };
        txtOut.on.gotFocus = [this] { told.push_back(200); };
        box.on.gotFocus = [this] { told.push_back(300); };
    }
    std::vector<int> told;
    // clang-format off
    Box     box    {this, "box",    {100, 100, 3000, 2000}};
    TextBox txtIn  {box,  "txtIn",  {100, 900, 1000, 300}};
    TextBox txtOut {this, "txtOut", {100, 3000, 1000, 300}};
    Label   press  {this, "press",  {3500, 3000, 1000, 300}};
    // clang-format on
};

std::vector<int> take(frmHost &form)
{
    return std::exchange(form.told, {});
}

Control &part(Control &of, const QString &name)
{
    for (Control *c : of.contained())
        if (c->isPart() && c->name() == name)
            return *c;
    throw std::runtime_error("no such part");
}

}

TEST(ComponentTest, MembersAnswerByIdAndByNameInTheirTypes)
{
    const auto form = std::make_shared<frmHost>();
    Box &box = form->box;
    EXPECT_EQ(box.get<int>(10), 5);
    EXPECT_EQ(box.get<QString>("EDGE"), "5");
    box.put(10, "12.5"); // halves go to even
    EXPECT_EQ(box.get<int>("Edge"), 12);
    box.put("名前", "箱");
    EXPECT_EQ(box.get<QString>(11), "箱");
    EXPECT_EQ(box.call<double>("product", {1.5, 4}), 6);

    EXPECT_EQ(tried([&] { box.put(10, 32768); }), 6);
    EXPECT_EQ(tried([&] { box.put(10, "abc"); }), 13);
    EXPECT_EQ(tried([&] { box.put("Alive", 1); }), 438);
    EXPECT_EQ(tried([&] { box.get(99); }), 438);
    EXPECT_EQ(tried([&] { box.call("Fail"); }), 12);
    EXPECT_EQ(box.get<int>(10), 12);
    form->unload();
}

TEST(ComponentTest, WhatItsFormDesignedComesBack)
{
    const auto form = std::make_shared<frmHost>();
    form->box.put(10, 9);
    EXPECT_THAT(form->box.properties().keys(), ElementsAre("Edge"));
    form->unload();
    doEvents();
    EXPECT_EQ(form->box.get<int>(10), 5);
    EXPECT_EQ(form->box.get<int>("Alive"), 1);
    form->box.put(10, 3);
    EXPECT_TRUE(form->box.properties().keys().isEmpty());
    form->unload();
}

TEST(ComponentTest, ItsOwnControlsHaveNamesOfTheirOwn)
{
    const auto form = std::make_shared<frmHost>();
    form->load();
    EXPECT_EQ(form->control("press"), &form->press);
    EXPECT_EQ(form->control("surface"), nullptr);
    EXPECT_EQ(form->controls().size(), 4);
    form->unload();
}

TEST(ComponentTest, HearsOfTheFocusInEverythingThatStandsInIt)
{
    const auto form = std::make_shared<frmHost>();
    form->show();
    take(*form);
    form->txtOut.setFocus();
    EXPECT_THAT(take(*form), ElementsAre(7, 200));
    form->txtIn.setFocus();
    EXPECT_THAT(take(*form), ElementsAre(5, 100));
    form->box.setFocus();
    EXPECT_THAT(take(*form), ElementsAre(6, 300));
    form->box.setWidth(3300);
    form->box.setVisible(false);
    form->box.setVisible(true);
    EXPECT_THAT(take(*form), ElementsAre(3, 7, 200, 4));
    form->unload();
}

TEST(ComponentTest, MayEndInItsOwnEvent)
{
    auto form = std::make_shared<frmHost>();
    form->show();
    form->box.heard = [&form](int event) {
        if (event == 2)
            form->unload(), form.reset();
    };
    click(part(form->box, "press"));
    EXPECT_EQ(form, nullptr);
    EXPECT_TRUE(Form::all().empty());
}

TEST(ComponentTest, AMissingLibraryIsAnErrorOfEachUse)
{
    class frmBare : public Form {
    public:
        frmBare() : Form("frmBare", "", 3000, 2000) {}
        struct Nothing : ComponentControl {
            explicit Nothing(Form *f) : ComponentControl("Missing.Thing", f, "thing", {}, {}, {}) {}
            const char *typeName() const override { return "Thing"; }
        } thing{this};
    };
    const auto form = std::make_shared<frmBare>();
    form->load();
    EXPECT_EQ(tried([&] { form->thing.get(1); }), 429);
    EXPECT_EQ(tried([&] { form->thing.put("x", 1); }), 429);
    form->unload();
}
