// An estimate by parts: whatever is done to it, each flat keeps the quantities that were typed for it, and a panel goes
// on showing the flat that it shows.
#include "estimator.h"

#include "shell/text/number_format.h"

#include <QRandomGenerator>

namespace {

struct Flat {
    QString name;
    QMap<QString, int> quantities; // by the names of the works
};

QString text(const QList<Flat> &flats)
{
    QStringList rows;
    for (const Flat &flat : flats) {
        QStringList cells{flat.name};
        for (auto [work, quantity] : flat.quantities.asKeyValueRange())
            cells += work + ' ' + QString::number(quantity);
        rows += cells.join(u',');
    }
    rows.sort();
    return rows.join(u'\n');
}

class House : public Estimator, public testing::WithParamInterface<int> {
public:
    House();
    void step();
    QStringList done;

private:
    struct State {
        QMap<int, Flat> flats, removed; // removed: they can be revived
        QStringList works;
        int typedIn = 0; // The step before this state was typed in that flat.
    };

    int below(int limit) { return random.bounded(limit); }
    template<class List> auto oneOf(const List &list) { return list[below(int(std::size(list)))]; }
    State &now() { return states[size_t(at)]; }
    void becomes(const State &next, int typedIn = 0);
    int anyFlat() { return oneOf(now().flats.keys()); }
    int works() const { return document().estm(head).son(1); } // the sheet below it
    bool isOnFlat() const { return sheet().id == works(); }
    PartDisplay &display() const { return window->panels.view().Bdsp; }
    int flatShown(int panel) const; // 0: none
    int lineOf(int id, const QString &name) const;
    void goToFlat(int flat) { goTo(rowOf(lineOf(head, now().flats[flat].name)), Name); }
    QList<Flat> kept() const;
    void check() const;

    // Each answers whether it was possible.
    bool type();
    bool rename();
    bool insert();
    bool remove();
    bool revive();
    bool move();
    bool changeWorks();
    bool undo(bool isRedo);
    bool look();
    void goToHead();

    QRandomGenerator random{quint32(GetParam())};
    std::vector<State> states;
    int at = 0, newest = 4;
    int head = 0;                 // the list of the flats
    std::array<int, 4> staying{}; // Whatever is done, the panels go on with these flats.
};

House::House()
{
    paste("flats//式/1/|");
    keys("Ctrl+D");
    paste("f1/|f2/|f3/|f4/|");
    head = sheet().id;
    setFormat([](FormatSettings &settings) { settings.parts = true; });
    goTo(1, Name);
    keys("Ctrl+D");
    paste("w1//㎡/0/1000|w2//㎡/0/10|w3//㎡/0/1|");
    State first{.works = {"w1", "w2", "w3"}};
    for (int flat = 1; flat <= newest; ++flat)
        first.flats[flat] = {QString("f%1").arg(flat), {{"w1", 0}, {"w2", 0}, {"w3", 0}}};
    states = {first};
    document().history.clear();
    document().history.endStep();
}

void House::becomes(const State &next, int typedIn)
{
    states.resize(size_t(++at));
    states.push_back(next);
    states.back().typedIn = typedIn;
}

int House::lineOf(int id, const QString &name) const
{
    const clsEstData &of = document().estm(id);
    int line = of.numEnd();
    while (line > 0 && of.Name(line, Side::Estimate) != name)
        --line;
    return line;
}

int House::flatShown(int panel) const
{
    const clsEstMdi &view = document().Ewn(panel);
    if (view.nephew != works() || !window->mdiDetail[panel].visible())
        return 0;
    const QString name = document().estm(head).Name(view.Bpos, Side::Estimate);
    const QMap<int, Flat> &flats = states[size_t(at)].flats;
    const auto shown = std::ranges::find(flats, name, &Flat::name);
    return shown == flats.end() ? -1 : std::next(flats.keyBegin(), std::distance(flats.begin(), shown)).operator*();
}

QList<Flat> House::kept() const
{
    QList<Flat> flats;
    const clsEstData &names = document().estm(head), &sheet = document().estm(works());
    for (int part = 1; part <= names.numEnd(); ++part) {
        Flat flat{names.Name(part, Side::Estimate), {}};
        for (int line = 1; line <= sheet.numEnd(); ++line)
            if (const QString work = sheet.Name(line, Side::Estimate); !work.isEmpty())
                flat.quantities[work] = sheet.Data(line, {DataColumn::Quantity, part}, Side::Estimate).text().toInt();
        if (!flat.name.isEmpty()) // The cursor may have come to a new one.
            flats += flat;
    }
    return flats;
}

bool House::type()
{
    if (!isOnFlat() || display() == PartDisplay::Amounts)
        return false;
    const bool seesOne = display() == PartDisplay::Standard;
    const int flat = seesOne ? flatShown(document().dtIndex) : anyFlat(), quantity = 1 + below(90);
    const QString work = oneOf(now().works);
    State next = now();
    if (std::exchange(next.flats[flat].quantities[work], quantity) == quantity)
        return false;
    goTo(rowOf(lineOf(works(), work)), seesOne ? int(Quantity) : 4 + lineOf(head, next.flats[flat].name));
    keys(QString("'%1' Enter").arg(quantity));
    becomes(next, seesOne ? flat : 0);
    return true;
}

bool House::rename()
{
    goToHead();
    const int flat = anyFlat();
    goToFlat(flat);
    State next = now();
    next.flats[flat].name = QString("g%1").arg(++newest);
    keys("Ctrl+A '" + next.flats[flat].name + "' Enter");
    becomes(next);
    return true;
}

bool House::insert()
{
    if (now().flats.size() > 8)
        return false;
    goToHead();
    goToFlat(anyFlat());
    State next = now();
    ++newest;
    for (const QString &work : next.works)
        next.flats[newest].quantities[work] = 0;
    keys("Ctrl+I");
    becomes(next);
    next.flats[newest].name = QString("f%1").arg(newest);
    keys("'" + next.flats[newest].name + "' Enter");
    becomes(next);
    return true;
}

bool House::remove()
{
    if (now().flats.size() < 3)
        return false;
    goToHead();
    const int flat = anyFlat();
    goToFlat(flat);
    keys("Ctrl+Y");
    State next = now();
    next.removed = {{flat, next.flats.take(flat)}};
    becomes(next);
    return true;
}

bool House::revive()
{
    if (now().removed.isEmpty())
        return false;
    goToHead();
    goToFlat(anyFlat());
    keys("Ctrl+R");
    State next = now();
    for (auto [id, flat] : std::exchange(next.removed, {}).asKeyValueRange())
        for (const QString &work : next.works) { // Some may have come or gone meanwhile.
            next.flats[id].name = flat.name;
            next.flats[id].quantities[work] = flat.quantities.value(work);
        }
    becomes(next);
    return true;
}

bool House::move()
{
    const int flat = anyFlat(), from = lineOf(head, now().flats[flat].name);
    const int to = 1 + below(int(now().flats.size()) - 1);
    const bool areAll = below(5) == 0;
    if (to == from && !areAll) // Nothing changes, and there is nothing to be undone.
        return false;
    goToHead();
    const auto select = [this](int line, int count) {
        goTo(rowOf(line), Name);
        keys(QString("Shift+Down ").repeated(count));
    };
    select(areAll ? 1 : from, areAll ? int(now().flats.size()) : 1);
    keys("Ctrl+X");
    select(areAll ? 1 : to, 1);
    keys("Ctrl+V");
    State next = now();
    next.removed.clear();
    becomes(next);
    for (int &shown : staying) // Panels have closed when their flats were cut.
        shown = areAll || shown == flat ? 0 : shown;
    return true;
}

bool House::changeWorks()
{
    if (!isOnFlat() || display() != PartDisplay::Standard)
        return false;
    State next = now();
    next.removed.clear();
    if (below(2) && next.works.size() > 1) {
        const QString work = next.works.takeAt(below(int(next.works.size())));
        goTo(rowOf(lineOf(works(), work)), Name);
        keys("Ctrl+Y");
        for (Flat &flat : next.flats)
            flat.quantities.remove(work);
        becomes(next);
        return true;
    }
    const int shown = flatShown(document().dtIndex);
    next.works += QString("w%1").arg(++newest);
    next.removed = now().removed;
    goTo(1, Name);
    paste(next.works.last() + "//㎡/7/100|");
    for (auto [id, flat] : next.flats.asKeyValueRange())
        flat.quantities[next.works.last()] = id == shown ? 7 : 0;
    becomes(next, shown);
    return true;
}

bool House::undo(bool isRedo)
{
    do {
        if (isRedo ? size_t(at) + 1 == states.size() : !document().history.canUndo())
            return false;
        const int typedIn = states[size_t(at) + isRedo].typedIn;
        keys(isRedo ? "Ctrl+Q" : "Ctrl+Z");
        at += isRedo ? 1 : -1;
        if (typedIn) {
            EXPECT_EQ(flatShown(document().dtIndex), typedIn) << "It is shown where it was typed.";
        }
    } while (std::ranges::any_of(now().flats, &QString::isEmpty, &Flat::name));
    return true;
}

void House::goToHead()
{
    for (int panel = 0; panel <= document().MaxDetail && sheet().id != head; ++panel)
        if (document().Ewn(panel).nephew == head && window->mdiDetail[panel].visible())
            click(window->DB[panel]);
    if (isOnFlat())
        keys("Ctrl+U");
    if (sheet().id == head)
        return;
    goTo(1, Name);
    keys("Ctrl+D");
}

bool House::look()
{
    using Menus = EstimateMenus;
    staying.fill(0);
    switch (below(5)) {
    case 0: return choose(window->menus.*oneOf(std::array{&Menus::mnuBuiNorm, &Menus::mnuBuiNum, &Menus::mnuBuiTotal}));
    case 1: keys(oneOf(std::array{"Ctrl+U", "Ctrl+B", "Ctrl+L", "Ctrl+L"})); return true;
    case 2:
        if (const int panel = below(4); window->mdiDetail[panel].visible())
            click(window->DB[panel]);
        return true;
    default:
        goToHead();
        goToFlat(anyFlat());
        below(2) ? keys("Ctrl+D") : doubleClick(grid(), over(grid().row(), Name)); // The click opens another panel.
        return true;
    }
}

void House::step()
{
    const struct {
        const char *name;
        int weight;
        std::function<bool()> act;
    } actions[] = {{"type", 6, [this] { return type(); }},         {"rename", 1, [this] { return rename(); }},
                   {"insert", 2, [this] { return insert(); }},     {"remove", 2, [this] { return remove(); }},
                   {"revive", 2, [this] { return revive(); }},     {"move", 2, [this] { return move(); }},
                   {"works", 1, [this] { return changeWorks(); }}, {"undo", 3, [this] { return undo(false); }},
                   {"redo", 2, [this] { return undo(true); }},     {"look", 5, [this] { return look(); }}};
    for (int panel = 0; panel < 4; ++panel)
        staying[size_t(panel)] = flatShown(panel);
    int drawn = below(26);
    const auto &action = *std::ranges::find_if(actions, [&](const auto &each) { return (drawn -= each.weight) < 0; });
    if (!action.act())
        return;
    done += action.name;
    ASSERT_TRUE(window->editors.commit());
    document().delayed.DelayTimer();
    check();
    window->editors.resume();
}

void House::check() const
{
    const QMap<int, Flat> &flats = states[size_t(at)].flats;
    EXPECT_EQ(text(kept()), text(flats.values()));
    for (int panel = 0; panel < 4; ++panel) {
        const clsEstMdi &view = document().Ewn(panel);
        if (view.nephew < 0 || !window->mdiDetail[panel].visible())
            continue;
        SCOPED_TRACE("panel " + std::to_string(panel));
        const int shown = flatShown(panel), before = staying[size_t(panel)];
        EXPECT_GE(shown, 0) << "There is no such flat.";
        if (panel != document().dtIndex && flats.contains(before)) {
            EXPECT_EQ(shown, before);
        }
        if (shown > 0) {
            EXPECT_TRUE(window->mdiDetail[panel].caption().contains(flats[shown].name));
        }
        const clsEstData &of = document().estm(view.nephew);
        SheetTable table(document(), of, view, false);
        ASSERT_EQ(window->DB[panel].cols(), int(table.columns.size()));
        for (int line = 1; line <= of.numEnd(); ++line)
            for (int col = Unit; col < window->DB[panel].cols(); ++col)
                EXPECT_EQ(window->DB[panel].text(rowOf(line), col), table.text(line, col, Side::Estimate))
                    << "line " << line << ", column " << col;
    }
}

}

TEST_P(House, KeepsTheQuantitiesOfEachFlat)
{
    for (int count = 1; count <= 100 && !HasFailure(); ++count)
        step();
    EXPECT_FALSE(HasFailure()) << done.mid(std::max<qsizetype>(done.size() - 12, 0)).join(", ").toStdString();
}

INSTANTIATE_TEST_SUITE_P(Seeds, House, testing::Range(1, 7));
