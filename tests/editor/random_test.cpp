// Whatever is done to the window, it shows what the document holds, and the document adds up.
#include "estimator.h"

#include "document/documents.h"

#include <QRandomGenerator>
#include <set>

namespace {

struct Action {
    const char *name;
    int weight;
    std::function<void()> run;

    bool isLook() const // It changes no sum, and no line either.
    {
        static const QStringList looks{"move",        "select",    "step",        "jump",      "zoom",
                                       "save",        "auto-save", "other panel", "wheel",     "costs",
                                       "formulas",    "by parts",  "select all",  "breakdown", "close panel",
                                       "close cover", "tile",      "new words"};
        return looks.contains(name);
    }
};

class Monkey : public Estimator, public testing::WithParamInterface<int> {
public:
    std::vector<Action> actions();
    void step(const std::vector<Action> &);
    void checkWindow() const;
    void checkGrid(int panel) const;
    void checkLines() const;

    int below(int limit) { return random.bounded(limit); }
    template<class T> T oneOf(std::initializer_list<T> choices) { return choices.begin()[below(int(choices.size()))]; }
    void typeFigure();
    void chooseRate(frmRate &);
    void chooseFormat(FormatSettings &);
    void chooseWords(FormatSettings &);
    void act(const Action &);
    bool hasNewPart() const;
    QString told(int lastSheet) const;
    void beginBesideAnother();
    void jump(const char *button) const;
    void point(const std::function<void(Hand)> &, int firstCol = 0);

    QRandomGenerator random{quint32(GetParam())};
    QStringList done;
};

std::vector<Action> Monkey::actions()
{
    const auto key = [this](std::vector<const char *> names) {
        return [this, names] { keys(names[size_t(below(int(names.size())))]); };
    };
    const auto menu = [this](MenuItem EstimateMenus::*item) { return [this, item] { choose(window->menus.*item); }; };
    using Menus = EstimateMenus;
    // clang-format off
    return {
        {"word",         12, key({"'kabe'", "'n'", "'ko'", "'si'", "'ho'", "'ha'"})},
        {"figure",       20, [this] { typeFigure(); }},
        {"operator",      3, key({"'='", "'*'", "'/'", "'=3*4'"})},
        {"on",           30, key({"Enter", "Enter", "Tab"})},
        {"move",         14, key({"Shift+Tab", "Up", "Up", "Down", "Left", "Right", "PgUp", "PgDown", "Ctrl+Home", "Ctrl+End"})},
        {"delete",        4, key({"Backspace", "Del"})},
        {"select",        3, key({"Shift+Up", "Shift+Down", "Shift+PgDown"})},
        {"undo",          6, key({"Ctrl+Z", "Ctrl+Z", "Ctrl+Q"})},
        {"step",          9, key({"Ctrl+D", "Ctrl+D", "Ctrl+U", "Ctrl+N", "Ctrl+B", "Ctrl+J", "Ctrl+F", "Ctrl+L"})},
        {"jump",          2, [this] { jump(oneOf({"'5'", "'7'", "'8'", "'2'", "','"})); }},
        {"zoom",          1, key({"Ctrl+W Ctrl+K"})},
        {"save",          1, key({"Ctrl+S"})},
        {"auto-save",     2, [this] { EXPECT_EQ(document().file.autoSave(), Result::Done); }},
        {"click",         8, [this] { point([this](Hand hand) { click(grid(), hand); }); }},
        {"double click",  2, [this] { point([this](Hand hand) { doubleClick(grid(), hand); }, 1); }},
        {"other panel",   2, [this] { if (const int panel = below(4); window->mdiDetail[panel].visible()) click(window->DB[panel]); }},
        {"wheel",         1, [this] { point([this](Hand) { wheel(grid(), oneOf({-360, 120})); }); }},
        {"input mode",    1, [this] { choose(window->menus.conversion.mnuXferSW[oneOf({0, 3, 4})]); }},
        {"unit",          1, [this] { choose(window->menus.mnuUnitName[0]); }},
        {"costs",         2, menu(&Menus::mnuGenka)},
        {"formulas",      1, menu(&Menus::mnuEcal)},
        {"by parts",      3, [this] { choose(window->menus.*oneOf({&Menus::mnuBuiNorm, &Menus::mnuBuiNum, &Menus::mnuBuiTotal})); }},
        {"select all",    1, menu(&Menus::mnuAllSelect)},
        {"breakdown",     1, menu(&Menus::mnuItem)},
        {"close panel",   1, [this] { choose(window->menus.mnuClose); choose(window->menus.mnuItem); }},
        {"close cover",   1, [this] { choose(window->menus.mnuFace); choose(window->menus.mnuClose); }},
        {"tile",          1, menu(&Menus::mnuPara)},
        {"outward",       1, [this] { choose(window->menus.*oneOf({&Menus::mnuTake, &Menus::mnuOrderList, &Menus::mnuProcess, &Menus::mnuSeeCalc})); }},
        {"ledgers",       1, [this] { choose(window->menus.*oneOf({&Menus::mnuSiteMake, &Menus::mnuSiteCall, &Menus::mnuObjectMake, &Menus::mnuObjectCall, &Menus::mnuCustomMake, &Menus::mnuCustomCall})); }},
        {"drop on cover", 1, [this] { dropOnCover(list->imgEstDrag, oneOf({"E1", "E3", "B1"})); }},
        {"lines",         7, key({"Ctrl+I", "Ctrl+Y", "Ctrl+Y", "Ctrl+R", "Ctrl+R"})},
        {"line store",    4, [this] { choose(window->menus.*oneOf({&Menus::mnuLineCopy, &Menus::mnuStore, &Menus::mnuDump})); }},
        {"clipboard",     4, key({"Ctrl+X", "Ctrl+C", "Ctrl+V"})},
        {"spreadsheet",   1, [] { Clipboard::setText("a\t\t個\t3\t\t1,000\r\nb\tc\t％\t8\t250\r\n"); }},
        {"formula",       1, [] { Clipboard::setText("f\t\t個\t2\t=RL(-1)\t\t\r\n"); }},
        {"merge",         1, [this] { merge(); }},
        {"import",        1, [this] { import(); }},
        {"rate",          1, [this] { setRate([this](frmRate &dialog) { chooseRate(dialog); }); }},
        {"format",        2, [this] { setFormat([this](FormatSettings &settings) { chooseFormat(settings); }); }},
        {"new words",     1, [this] { setFormat([this](FormatSettings &settings) { chooseWords(settings); }); }},
        {"subtotal",      2, [this] { choose(window->menus.mnuMidleSet[below(window->menus.mnuMidleSet.count())]); }},
        {"whole column",  3, [this] { choose(window->menus.*oneOf({&Menus::mnuChCopy, &Menus::mnuChDel, &Menus::mnuChMulti, &Menus::mnuChDevide})); }},
    };
    // clang-format on
}

// One draw after the other, so that a seed means the same to every compiler.
void Monkey::typeFigure()
{
    const int places = below(3);
    const int number = below(2000);
    type(*window, QString::number(number / oneOf({1.0, 1.0, 8.0, 700.0}), 'f', places));
}

void Monkey::chooseRate(frmRate &dialog)
{
    dialog.optPlay[below(4)].setValue(true);
    dialog.optAll.setValue(below(2) == 0);
    dialog.chkCopy.setValue(below(3) == 0);
}

void Monkey::chooseFormat(FormatSettings &settings)
{
    bool &flag = settings.*oneOf({&FormatSettings::parts, &FormatSettings::interLock, &FormatSettings::NumberSkip});
    flag = !flag;
    if (settings.ex > 0)
        settings.sheetDecimals.estimate = oneOf({"//0", "//0", "211"});
}

void Monkey::chooseWords(FormatSettings &settings)
{
    if (settings.ex == 0)
        return;
    settings.SetUnit = oneOf({"式", "一式", ""});
    settings.SameUnit = oneOf({"〃", "同上", "="});
}

// The first document is left to be merged, and a file to be imported.
void Monkey::beginBesideAnother()
{
    keys("'a' Ctrl+D");
    paste("b//個/2/100|");
    ASSERT_TRUE(window->unload());
    create(3).menus.mnuItem.click();
    File::replace(importPath, "1,earth\r\n1-1,dig,300\r\n,other,40\r\n");
}

// The panel stays when the button is disabled, and then the next 0 would close the window.
void Monkey::jump(const char *button) const
{
    keys(QString("Escape ") + button);
    if (window->mdiMove.visible())
        keys("'5'");
}

void Monkey::point(const std::function<void(Hand)> &act, int firstCol)
{
    if (!window->panels.isOnSheet())
        return;
    const int row = below(20) == 0 ? 0 : std::min(grid().topRow() + below(12), grid().rows() - 1);
    const int col = firstCol + below(grid().cols() - firstCol);
    if (grid().isVisible(row, col))
        act(over(row, col, MouseButton::Left, below(8) == 0 ? Keys::Shift : 0));
}

void Monkey::step(const std::vector<Action> &table)
{
    int sum = 0;
    for (const Action &action : table)
        sum += action.weight;
    int drawn = below(sum);
    const Action &action = *std::ranges::find_if(table, [&](const Action &each) { return (drawn -= each.weight) < 0; });
    answer = oneOf<int>({Msg::yesPressed, Msg::noPressed});
    done += action.name;
    act(action);
}

void Monkey::act(const Action &action)
{
    const bool isLook = action.isLook() && window->editors.commit();
    // Units follow the document's words, and a new line of an old breakdown has its own from the start.
    const bool changesUnits = QString(action.name) == "new words" || document().ex == 0;
    const int sheets = changesUnits ? -1 : document().UboundEstm();
    const QString before = isLook ? told(sheets) : QString();
    const bool hadNewPart = hasNewPart();
    if (isLook)
        window->editors.resume();
    action.run();
    if (isLook && !hadNewPart && !hasNewPart()) {
        ASSERT_EQ(difference(before, told(sheets)), "") << action.name;
    }
}

// The cursor may have come to one. It has what all parts have in common, and stays only when it gets a name.
bool Monkey::hasNewPart() const
{
    for (int id = 0; id <= document().UboundEstm(); ++id)
        if (const clsEstData &of = document().estm(id); of.isPartHead() && of.isBlank(of.numEnd()))
            return true;
    return false;
}

// The totals, and what the lines say that are in memory. Asking for the others would read them.
QString Monkey::told(int lastSheet) const
{
    QString text = generalText(total()) + '/' + generalText(document().Total(Side::Cost)) + '\n';
    for (int id = 0; id <= lastSheet; ++id) {
        const clsEstData &of = document().estm(id);
        for (int line = 1; of.NonUse() == 0 && line <= of.numEnd(); ++line)
            if (!of.isBlank(line)) // The cursor may have come to a new one.
                text += listedLine(of, line, QString("%1.%2").arg(id).arg(line));
    }
    return text;
}

void Monkey::checkWindow() const
{
    ASSERT_FALSE(document().lock.isHeld());
    const bool takesKeys = window->editors.isTyping() || window->panels.hasSelection();
    ASSERT_TRUE(takesKeys || !window->panels.isOnSheet());
    if (const Cell *cell = window->cells.cell()) {
        ASSERT_TRUE(window->cells.box().hasFocus());
        ASSERT_EQ(window->cells.box().index(), window->panels.current());
        ASSERT_EQ(place(), (GridPlace{grid().row(), grid().col()}));
        ASSERT_LE(cell->line, std::max(sheet().numEnd(), 1));
    }
    for (int panel = 0; panel <= document().MaxDetail; ++panel)
        if (document().Ewn(panel).nephew >= 0)
            checkGrid(panel);
}

// Names may run on over their neighbour, and the profit rate follows what is being typed.
void Monkey::checkGrid(int panel) const
{
    const clsEstMdi &view = document().Ewn(panel);
    const clsEstData &shownSheet = document().estm(view.nephew);
    SheetTable table(document(), shownSheet, view, window->panels.mnuEcal);
    for (int row = 1; row <= rowOf(shownSheet.numEnd(), Side::Cost); ++row)
        for (int col = SheetTable::Unit; col <= std::min<int>(SheetTable::Amount, window->DB[panel].cols() - 1); ++col)
            ASSERT_EQ(window->DB[panel].text(row, col), table.text(RowToLine(row), col, sideOf(row)))
                << "panel " << panel << ", row " << row << ", column " << col;
}

// None can be taken for another one of its sheet, and costs in the estimate's unit follow it.
void Monkey::checkLines() const
{
    for (int id = 0; id <= document().UboundEstm(); ++id) {
        const clsEstData &of = document().estm(id);
        std::set<int> identities;
        for (int line = 0; of.NonUse() >= 0 && line <= of.numEnd(); ++line) {
            const auto &[estimate, cost] = of.line(line).side;
            ASSERT_TRUE(identities.insert(of.line(line).identity).second) << id << '.' << line;
            ASSERT_TRUE(cost.unit == estimate.unit ? cost.repeats || cost.unit.isEmpty() : !cost.repeats)
                << id << '.' << line;
        }
    }
}

}

TEST_P(Monkey, LeavesADocumentThatAddsUp)
{
    beginBesideAnother();
    if (GetParam() % 5 == 0)
        beginOldStyle();
    else if (GetParam() % 2 == 0)
        makeParts();
    company.RateTable = {Value(Money(85)), Value(QString("0 X"))};
    document().cover.entry.autoCostQuantity = GetParam() % 3 == 0;
    Clipboard::clear();
    const std::vector<Action> table = actions();
    for (int count = 1; count <= 500 && !HasFailure(); ++count) {
        step(table);
        checkWindow();
        checkLines();
        if (count % 50 == 0 && window->editors.commit()) {
            const int sheets = document().UboundEstm();
            const QString before = told(sheets).section(u'\n', 1);
            EXPECT_EQ(document().Account(), Recalculation::Consistent)
                << "It was not reckoned anew: " << difference(before, told(sheets).section(u'\n', 1));
            window->panels.DetailAllDisp();
            window->editors.resume();
        }
    }
    ASSERT_FALSE(HasFailure()) << "after " << done.size() << ": " << done.mid(done.size() - 8).join(", ").toStdString();

    const BySide<Money> totals{total(), document().Total(Side::Cost)};
    const QString cells = document().ex > 0 ? listed(document()) : QString(); // Old files keep less of a line.
    reopen();
    EXPECT_EQ(document().Account(), Recalculation::Consistent);
    EXPECT_EQ(totals, (BySide<Money>{total(), document().Total(Side::Cost)}));
    if (document().ex > 0) {
        EXPECT_EQ(difference(cells, listed(document())), "");
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, Monkey, testing::Range(15, 31));
