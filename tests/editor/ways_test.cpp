// Nothing that only looks, and no way there and back, changes what a document is worth, whatever words it has set.
#include "estimator.h"

#include "document/documents.h"
#include "document/peers/print_dialog.h"
#include "printing/estimate/estimate_layout.h"
#include "printing/estimate/part_table_layout.h"

namespace {

struct Way {
    const char *name;
    std::function<void()> go;
    bool isLook = false; // It leaves nothing to save.
};

// Lays out what a preview shows, and then cancels.
struct Previewer : Form, PrintDialog {
    Previewer() : Form("Previewer", "", 1, 1) {}

    bool ask(PrintChoice &choice) override { return std::exchange(choice.firstPass, false); }
    bool record(clsEstimate &document) override
    {
        const PrintedDocument printed{document};
        EXPECT_TRUE(PrintOut(printed, {}, {.costs = CostMode::TwoRows}, {}));
        if (document.estm(0).LBui(1) == PartMark::Head) {
            EXPECT_TRUE(BuiPrint(printed, {}, {.head = "1"}, {}));
        }
        return true;
    }
    Outcome deliver() override { return Outcome::Kept; }
};

class Ways : public Estimator, public testing::WithParamInterface<int> {
protected:
    void begin();
    void addFee();
    std::vector<Way> ways();
    int selectLines(int last);
    int lastUnread() const { return sheet().id > 0 || !subtotal ? sheet().numEnd() - 1 : subtotal - 1; }
    bool takesLines() const { return !sheet().isPartHead(); } // There they are no more than names.
    void completeLines();
    void goBelow();
    void setWords();
    void visitAnother();
    void fixFormat();
    void preview();
    void moveOn(const std::function<void()> &bring);
    void send(); // as a transfer file

    int below(int limit) { return random.number(0, limit - 1); }
    std::string worth() const
    {
        return (generalText(total()) + " / " + generalText(document().Total(Side::Cost))).toStdString();
    }

    int subtotal = 0; // The breakdown has one in this line, and formulas read it. Old files have none.
    RandomEdits random{unsigned(GetParam())};
    const std::vector<UnitWords> known{{}, {"一式", "〃"}, {"式", "同上"}, {"", "〃"}, {"本", "="}, {"", "同上"}};
};

// What is entered below an item completes it. Here its sheet was filled in another way.
void Ways::completeLines()
{
    for (int id = 0; id <= document().UboundEstm(); ++id)
        for (int line = 1; line <= document().estm(id).numEnd(); ++line)
            if (clsEstData &items = document().estm(id); items.hasSheetBelow(line) && !items.isPartHead())
                for (const Side side : bothSides)
                    if (items.peace(line, side) == Value(Money()))
                        items.peace(line, side, 1);
}

// At the end stand a subtotal and a fee on it.
void Ways::begin()
{
    window->closeUnsaved();
    DocumentToOpen entered = entry(2);
    entered.Append = true;
    entered.ex = GetParam() % 8 == 0 ? 0 : GetParam() % 2 ? 2 : 12;
    open(entered).menus.mnuItem.click();
    window->editors.drop();
    const UnitWords &words = known[size_t(GetParam()) % known.size()];
    document().flags.SetUnit = words.lumpSum;
    document().flags.SameUnit = words.ditto;
    if (entered.ex > 0 && GetParam() % 3 == 0)
        RandomEdits::addParts(document(), 1, GetParam() % 100 == 90 ? 260 : 3);
    RandomEdits(unsigned(GetParam()), words).edit(document(), 200);
    completeLines();
    if (entered.ex > 0)
        addFee();
    document().Account();
    reopen();
    document().Account();
}

void Ways::addFee()
{
    clsEstData &items = document().estm(0);
    const int last = items.numEnd();
    items.Name(last + 1, Side::Estimate, "小計");
    items.MidleTotal(subtotal = last + 1, 1);
    fill(items, last + 2, "経費", 1, 0);
    items.price(last + 2, Side::Estimate, QString("=RL(%1,4)*0.1").arg(last + 1));
    fill(items, last + 3, "値引", 1, -500);
}

// The last line stays, so that the others come back to their places.
int Ways::selectLines(int last)
{
    const int first = 1 + below(std::max(last, 1)), more = below(last - first + 1);
    goTo(rowOf(first), Name);
    for (int count = 0; count <= more; ++count)
        keys("Shift+Down");
    return more + 1;
}

void Ways::goBelow()
{
    goTo(rowOf(1 + below(sheet().numEnd())), Name);
    keys("Ctrl+D");
}

void Ways::setWords()
{
    const UnitWords words = known[size_t(below(int(known.size())))];
    setFormat([&](FormatSettings &settings) {
        settings.SetUnit = words.lumpSum;
        settings.SameUnit = words.ditto;
    });
}

// The lines leave for an estimate with other words, and come back from there.
void Ways::visitAnother()
{
    if (sheet().Bnum > 0 || !takesLines())
        return;
    selectLines(lastUnread());
    keys("Ctrl+X");
    const auto own = window;
    create(50).menus.mnuItem.click(); // None of those that the lines move on to has this number.
    setWords();
    keys("Ctrl+V");
    menus().mnuAllSelect.click();
    keys("Ctrl+X");
    window->closeUnsaved();
    window = own;
    keys("Ctrl+V");
}

void Ways::fixFormat()
{
    setFormat([](FormatSettings &settings) { settings.ColFix = !settings.ColFix; });
}

void Ways::preview()
{
    const QScopedValueRollback<basBrisk::Factory> dialog(basBrisk::NewPrintDialog,
                                                         [] { return std::make_shared<Previewer>(); });
    menus().mnuPrint.click();
}

// All lines go on into a new estimate with words of its own.
void Ways::moveOn(const std::function<void()> &bring)
{
    const int number = window->opened().id.EstNum;
    ASSERT_TRUE(window->unload());
    DocumentToOpen next = entry(number + 1);
    next.Append = true;
    next.ex = document().ex > 0 ? document().ex : 2;
    open(next).menus.mnuItem.click();
    setWords();
    list->picked = number;
    bring();
}

void Ways::send()
{
    const QString path = "C:\\EST\\sent.txt";
    File sent = File::output(path);
    ASSERT_TRUE(window->DataPrint(sent, {.cost = true, .oldForm = below(2) == 0}));
    sent.close();
    moveOn([&] {
        File received = File::binary(path, File::Read);
        ASSERT_TRUE(window->DataInput(received));
    });
}

std::vector<Way> Ways::ways()
{
    const auto key = [this](const char *names) { return [this, names] { keys(names); }; };
    const auto onLines = [this](const std::function<void(int count)> &act) {
        return [this, act] {
            if (takesLines())
                act(selectLines(sheet().numEnd() - 1));
        };
    };
    using Menus = EstimateMenus;
    const auto menu = [this](MenuItem Menus::*item) { return [this, item] { (menus().*item).click(); }; };
    // clang-format off
    return {
        {"open again",             [this] { reopen(); }, true},
        {"go below",               [this] { goBelow(); }, true},
        {"go up",                  key("Ctrl+U"), true},
        {"breakdown",              menu(&Menus::mnuItem), true},
        {"costs",                  menu(&Menus::mnuGenka), true},
        {"quantities of parts",    menu(&Menus::mnuBuiNum), true},
        {"amounts of parts",       menu(&Menus::mnuBuiTotal), true},
        {"format as it is",        [this] { setFormat([](FormatSettings &) {}); }, true},
        {"check",                  [this] { document().Account(); }, true},
        {"preview",                [this] { preview(); }, true},
        {"merge into another",     [this] { moveOn([this] { merge(); }); }},
        {"send",                   [this] { send(); }},
        {"fix the format",         [this] { fixFormat(); }},
        {"other words",            [this] { setWords(); }},
        {"save",                   key("Ctrl+S")},
        {"cut and paste",          onLines([this](int) { keys("Ctrl+X Ctrl+V"); })},
        {"delete and revive",      onLines([this](int) { keys("Ctrl+Y Ctrl+R"); })},
        {"store and put",          [this] { if (takesLines()) { selectLines(lastUnread()); menus().mnuStore.click(); menus().mnuDump.click(); } }},
        {"copy and delete",        onLines([this](int count) { keys("Ctrl+C Ctrl+V" + QString(" Ctrl+Y").repeated(count)); })},
        {"visit another estimate", [this] { visitAnother(); }},
        {"type and undo",          [this] { goTo(rowOf(sheet().numEnd()), Quantity); keys("'7' Enter Ctrl+Z"); }},
        {"undo and redo",          [this] { if (document().history.canUndo()) keys("Ctrl+Z Ctrl+Q"); }},
    };
    // clang-format on
}

}

TEST_P(Ways, LeadBackToTheSameSums)
{
    begin();
    const std::vector<Way> all = ways();
    QStringList gone;
    for (int step = 1; step <= 25 && !HasFailure(); ++step) {
        const Way &way = all[size_t(below(int(all.size())))];
        const std::string before = worth();
        const bool wasChanged = document().file.isChanged();
        gone += way.name;
        way.go();
        EXPECT_EQ(worth(), before);
        EXPECT_TRUE(wasChanged || !way.isLook || !document().file.isChanged());
    }
    EXPECT_FALSE(HasFailure()) << gone.join(", ").toStdString();
}

INSTANTIATE_TEST_SUITE_P(Seeds, Ways, testing::Range(1, 15));
INSTANTIATE_TEST_SUITE_P(FoundFaults, Ways, testing::Values(38, 97));
