#include "price_window.h"

#include "list_paper.h"
#include "menus.h"
#include "office.h"

#include "platform/system/system.h"
#include "pricelist/prices/item_levels.h"
#include "shell/core/build.h"

using testing::IsEmpty;

namespace {

struct Way {
    const char *keys;
    bool isTree = false;
    const char *rows = ""; // the keys that choose them there
};
// To the items, as a list and as a tree, to an item's names, to the variants of one and into the details of another.
const std::vector<Way> ways{{"Home"}, {"Home", true}, {"Return Home"}, {"Return End Return"}, {"Return Home Return"}};
// To each kind of row: an item, a heading, selected and free ones, with and without a name, and those that lead
// further.
const std::vector<Way> kindsOfRows{
    {"Home Down"},
    {"Home", true},
    {"Home", false, "End Down"},
    {"Return", false, "Home"},
    {"Return", false, "Home Down"},
    {"Return", false, "Home Down Shift+Down Shift+Down"},
    {"Return", false, "Home Down Down"},
    {"Return", false, "Home Down Down Down"},
    {"Return", false, "End Up"},
    {"Return", false, "End Down"},
    {"Return End Return", false, "Home"},
    {"Return End Return", false, "End"},
    {"Return End Up Return", false, "End"},
};

struct Rows {
    int list = -1; // 0: the items
    int first = 0;
    int last = 0;
    bool contain(int inList, int row) const { return inList == list && row >= first && row <= last; }
};

// Where an estimate finds a price, and all that it gets with it.
struct Found {
    QString place; // the item and the supplier
    QString name;
    QString price;
    bool operator==(const Found &) const = default;
};

// What holds for every command of the price list, and so for the next one.
struct PriceMenus : PriceWindow {
    QString cost = "777";
    int line = 0;                                 // the price line that the station works with
    std::map<PriceRow::Column, QString> inOthers; // Each price has these in the two other lines.
    static constexpr const char *ofTheEstimate = "窓";
    const QString otherFolder = "C:\\NEW\\";
    const QScopedValueRollback<decltype(basBrisk::PickFolder)> picker{basBrisk::PickFolder,
                                                                      [this](auto &&...) { return otherFolder; }};
    const QScopedValueRollback<basBrisk::Factory> costs{basBrisk::NewCostForm, [] {
                                                            const auto form = std::make_shared<StandInCostData>();
                                                            form->data = {.stp = {{{PriceRow::Name, "砂"}}}};
                                                            return form;
                                                        }};
    std::shared_ptr<PrinterStandIn> paper;
    const QScopedValueRollback<decltype(basBrisk::NewPrint)> printer{basBrisk::NewPrint, [this] { return paper; }};
    bool isOnlyShown = false;
    std::optional<PriceStation> other;
    QMap<QString, QByteArray> before;
    QList<QStringList> priced;
    Way way = ways.front();

    PriceMenus()
    {
        clsEstData &sheet = estimate->cEst.estm(0);
        sheet.Name(1, Side::Estimate, ofTheEstimate);
        sheet.price(1, Side::Estimate, 500);
        sheet.Name(2, Side::Estimate, "壁"); // The list has it already.
        sheet.Form(2, Side::Estimate, "塗装");
        sheet.price(2, Side::Estimate, 900);
        sheet.price(2, Side::Cost, 600);
    }

    using PriceLists::write;
    void write(int number, const QList<PriceRow> &given) const
    {
        QList<PriceRow> rows = given;
        for (PriceRow &row : rows)
            if (!inOthers.empty() && !row[PriceRow::FirstPrice].isEmpty()) {
                const QString price = row[PriceRow::FirstPrice];
                for (int each = 0; each < priceLines; ++each)
                    for (const auto &[column, text] : inOthers)
                        row.set(PriceRow::Column(column + PriceRow::price(each) - PriceRow::FirstPrice), text);
                row.set(PriceRow::price(line), price);
                row.set(PriceRow::person(line), "伊藤");
                row.set(PriceRow::date(line), "2026/02/03");
            }
        PriceLists::write(number, rows);
    }

    void begin()
    {
        window.Form_Close();
        folders.PricePath = path;
        Folder::makeAll(otherFolder);
        for (const QString &folder : {path, otherFolder})
            for (const QString &name : Folder::list(folder + "pr*"))
                File::remove(folder + name);
        write({itemOf("内装", 1, 1), itemOf("外装", 2), itemOf("予備", 0, 1)}, 4); // A heading hides the second.
        write(1, {rowOf({{PriceRow::Name, "床"},
                         {PriceRow::Unit, "㎡"},
                         {PriceRow::Cost, cost},
                         {PriceRow::Note, "特価"},
                         {PriceRow::ListPrice, "2000"},
                         {PriceRow::price(0), "1200"},
                         {PriceRow::price(1), "1300"},
                         {PriceRow::price(2), "1400"}}),
                  rowOf("", "杉", "1527"),
                  rowOf({{PriceRow::Name, "壁"},
                         {PriceRow::Content, "塗装"},
                         {PriceRow::Cost, cost},
                         {PriceRow::price(0), "800"}}),
                  rowOf("", "漆喰", "953.5"), rowOf("建材店", "}4"), rowOf("扉", ">3")});
        write(2, {rowOf("屋根", "瓦", "9000")});
        write(3, {rowOf("扉", "片開き", "30000"), rowOf("", "両開き", "55000")});
        write(4, {rowOf("巾木", "H60", "400"), rowOf("", "H90", "600")});
        if (isOnlyShown)
            other.emplace();
        before = files();
        priced = prices();
        estimate->quoted.clear();
        open();
        if (window.mnuItemTree.checked() != way.isTree)
            window.mnuItemTree.click();
        if (window.mnuUnit.checked())
            window.mnuUnit.click();
        window.mnuPriceLine[line].click();
        keys(way.keys);
        if (window.editing() == PriceFrame::Editing::Nothing) { // so that a row can be revived
            window.mnuIns.click();
            window.mnuDel.click();
            window.DataPut();
        }
        if (*way.rows)
            keys(way.rows);
        told.clear();
        Clipboard::clear();
        paper = std::make_shared<PrinterStandIn>();
    }

    void forEachCommand(const std::function<void(MenuItem &)> &act, const std::vector<Way> &from = ways,
                        bool (*isMeant)(MenuItem &) = isShown)
    {
        const YesMan yesMan([this](const Form &form) { return &form == &window || &form == estimate.get(); }, "104");
        for (const Way &each : from) {
            way = each;
            begin();
            std::vector<MenuItem *> meant = commandsOf(window);
            std::erase_if(meant, [&](MenuItem *item) { return !isMeant(*item); });
            for (MenuItem *item : meant) {
                SCOPED_TRACE(qPrintable(item->name() + ' ' + item->caption() + " after " + each.keys +
                                        (each.isTree ? " in the tree" : "")));
                begin();
                act(*item);
                EXPECT_THAT(errors, IsEmpty());
            }
        }
    }
    void forEachOffer(const std::function<void(MenuItem &)> &act) { forEachCommand(act, ways, isOffered); }

    void expectNoChange(MenuItem &item)
    {
        item.click();
        window.Form_Close();
        EXPECT_TRUE(files() == before) << "It changes the list for who may not, or asks for another right.";
    }

    // Each item and row: its place, and then its cells. The numbers of the lists say nothing to the user.
    QList<QStringList> prices() const
    {
        QList<QStringList> lines;
        const std::function<void(const QString &, int)> add = [&](const QString &place, int list) {
            if (list == 0 || !exists(PriceList::fileName(list)))
                return;
            const PriceList below = stored(list);
            for (int number = 1; number <= below.rows.count(); ++number) {
                const PriceRow &row = below.rows[number];
                const std::optional<Link> link = row.link();
                if (link) { // Nobody sees what else it holds.
                    lines += {place + QChar(link->kind), below.nameOf(number)};
                    add(lines.last().first(), link->list);
                    continue;
                }
                lines += {place, below.nameOf(number)};
                for (int column = PriceRow::Content; column <= row.columns(); ++column)
                    lines.last() += row[PriceRow::Column(column)];
            }
        };
        const PriceIndex index = storedIndex();
        for (const PriceItem &item : index.items.all()) {
            lines += {QString::number(item.level), item.name.text()};
            add("row ", item.list);
        }
        return lines;
    }

    // Rows that are left out still give their name to those below.
    QList<Found> found(const Rows &leftOut = {}, QList<int> *lists = nullptr) const
    {
        QList<Found> prices;
        const std::function<void(int, const QString &, const QString &)> add = [&](int list, const QString &place,
                                                                                   const QString &variantsOf) {
            if (list == 0 || !exists(PriceList::fileName(list)))
                return;
            if (lists)
                *lists += list;
            const PriceList below = stored(list);
            for (int number = 1; number <= below.rows.count(); ++number) {
                if (leftOut.contain(list, number))
                    continue;
                const PriceRow &row = below.rows[number];
                const std::optional<Link> link = row.link();
                const QString name = below.nameOf(number);
                if (link && link->kind == Link::Variants)
                    add(link->list, place, name);
                else if (link)
                    add(link->list, place + ' ' + name, "");
                else
                    prices += {place, variantsOf.isEmpty() ? name : variantsOf,
                               QStringList{row[PriceRow::Content], row[PriceRow::Unit], row[PriceRow::price(0)],
                                           row[PriceRow::price(1)], row[PriceRow::price(2)], row[PriceRow::ListPrice]}
                                   .join(' ')};
            }
        };
        const PriceTable<PriceItem> items = storedIndex().items;
        for (int item = 1; item <= items.count(); ++item)
            if (!leftOut.contain(0, item))
                add(items[item].list, items[item].name.text(), "");
        return prices;
    }
    Rows selected() const
    {
        const auto [first, last] = std::minmax({grid.row(), grid.rowSel()});
        return {window.book().level() == Level::Items ? 0 : window.book().list().number, first, last};
    }

    // The rights to all that has changed in the list since the beginning.
    QList<Right::Path> changes()
    {
        window.DataPut();
        const QList<QStringList> now = prices();
        const auto differ = [&](qsizetype first, qsizetype count = 1) {
            const auto part = [=](const QStringList &line) { return line.mid(first, count); };
            return !std::ranges::equal(now, priced, {}, part, part);
        };
        QList<Right::Path> rights;
        if (header() == "LOCKED" || storedIndex().lineNames != PriceIndex().lineNames)
            rights += Right::EditPriceItems;
        const auto cells = [](const QStringList &line) { return line.mid(PriceRow::Content); };
        if (differ(0) ||
            (differ(PriceRow::Content, -1) && std::ranges::is_permutation(now, priced, {}, cells, cells))) {
            const bool isRegistered =
                std::ranges::any_of(now, [](const QStringList &line) { return line[PriceRow::Name] == ofTheEstimate; });
            return rights << (isRegistered ? Right::RegisterPrices : Right::ArrangePrices);
        }
        for (const auto &[right, column] : cellRights)
            if (differ(column, column == PriceRow::FirstPrice ? -1 : 1))
                rights += right;
        return rights;
    }
    QList<Right::Path> deeds()
    {
        QList<Right::Path> rights = changes();
        if (!estimate->quoted.isEmpty())
            rights += Right::QuotePrices;
        if (folders.PricePath != path)
            rights += Right::MovePrices;
        else if (File::exists(otherFolder + "Price.dt"))
            rights += Right::CopyPrices;
        return rights;
    }

    static QString nameOf(Right::Path right)
    {
        for (const FeatureGroup &group : featureGroups())
            for (const Feature &feature : group.features)
                if (feature.path == QList<int>(right))
                    return feature.name;
        return "?";
    }

    // Whatever editor it opens is used.
    void choose(MenuItem &item)
    {
        const PriceFrame::Editing former = window.editing();
        if (::choose(item) && window.editing() != former)
            type(window, "9");
    }

    QString rowsShown() const
    {
        QStringList texts;
        for (int row = 0; row <= window.book().RowCount(); ++row)
            texts += shown(row);
        return texts.join(u'\n');
    }
    QString screen() const
    {
        QStringList texts{status(), rowsShown()};
        for (Control *control : window.controls())
            if (auto *box = dynamic_cast<TextBox *>(control); box && box->visible())
                texts += box->text();
        return texts.join(u'\n');
    }

    // What the user can come to know. An estimate hides the costs that it gets.
    QString withoutCosts() { return known({PriceRow::Cost}); }
    QString known(const QList<PriceRow::Column> &hidden)
    {
        QStringList texts{screen(), told.join(u'\n'), Clipboard::text(), paper->lines.join(u'\n')};
        for (const QuoteLine &line : estimate->quoted)
            texts += QStringList{line.name, line.specification, line.unit, line.price, line.listPrice}.join(u'|');
        window.DataPut();
        for (QStringList line : prices()) {
            for (const PriceRow::Column column : hidden)
                if (line.size() > column)
                    line[column].clear();
            texts += line.join(u'|');
        }
        // The list itself has the costs, and the settings tell what was chosen before.
        const QString ownFiles = "drives/c/EST/";
        const QMap<QString, QByteArray> all = home.files();
        for (const auto &[name, content] : all.asKeyValueRange())
            if (const QString own = name.startsWith(ownFiles) ? name.mid(ownFiles.size()) : QString();
                !files().contains(own) && own != "Name.dt")
                texts += name + u' ' + QString::fromLatin1(content.toPercentEncoding());
        return texts.join(u'\n');
    }

    QString colours() const
    {
        QStringList all;
        for (int row = 0; row <= window.book().RowCount(); ++row)
            for (int col = 0; col < grid.cols(); ++col)
                all += QString("%1/%2 %3 %4").arg(row).arg(col).arg(grid.fore(row, col)).arg(grid.back(row, col));
        return all.join(u'\n');
    }

    void expectTheSameWhenOpenedAnew()
    {
        const PriceBook &book = window.book();
        const QString seen = rowsShown();
        const Level level = book.level();
        const int item = book.currentItem();
        const PriceRow link = level == Level::SubList ? book.linkRow() : PriceRow();
        const bool withUnit = window.mnuUnit.checked();
        window.unload();
        open();
        if (window.mnuUnit.checked() != withUnit)
            window.mnuUnit.click();
        const auto follow = [this](qsizetype row) { keys("Home" + QString(" Down").repeated(row - 1) + " Return"); };
        if (level != Level::Items)
            follow(item);
        if (level == Level::SubList)
            follow(book.list().rows.all().indexOf(link) + 1);
        if (book.level() == level) { // An empty list goes when it is left.
            EXPECT_EQ(difference(rowsShown(), seen), "") << "The window has shown something else than is stored.";
        }
    }

    // What has come in is deleted as any other row.
    std::optional<QStringList> lost() const
    {
        const QList<QStringList> now = prices();
        auto next = now.begin();
        for (const QStringList &line : priced) {
            next = std::find(next, now.end(), line);
            if (next == now.end())
                return line;
            ++next;
        }
        return {};
    }
    bool canBeTakenBack(MenuItem &item)
    {
        const std::function<void()> roads[] = {
            [this] { keys("Ctrl+Z"); },           [this] { ::choose(window.mnuRev); },
            [this] { ::choose(window.mnuDel); },  [this] { ::choose(window.mnuFloor); },
            [this] { ::choose(window.mnuRef); },  [this] { ::choose(window.mnuFloorUP); },
            [this] { ::choose(window.mnuLock); },
        };
        return std::ranges::any_of(roads, [&](const std::function<void()> &back) {
            begin();
            ::choose(item);
            back();
            return changes().isEmpty();
        });
    }
};

}

TEST_F(PriceMenus, HaveAnEffectAndAKeyOfTheirOwn)
{
    open();
    expectSoundMenus(window);
}

TEST_F(PriceMenus, ChangeNothingAndShowNoCostToWhoMayNot)
{
    members.NetWork = true;
    enter("E", 1);
    forEachCommand([this](MenuItem &item) {
        item.click();
        EXPECT_FALSE(screen().contains(cost));
        expectNoChange(item);
        EXPECT_THAT(estimate->quoted, IsEmpty());
    });
}

TEST_F(PriceMenus, ComeToTheSameWhateverTheCostsForWhoMayNotSeeThem)
{
    deny(Right::ShowPriceCosts);
    forEachOffer([this](MenuItem &item) {
        choose(item);
        const QString first = withoutCosts();
        const QScopedValueRollback time(YesMan::hesitates, true);
        const auto outcomeWith = [&](const QString &othersCost) {
            const QScopedValueRollback others(cost, othersCost);
            begin();
            choose(item);
            return withoutCosts();
        };
        const std::string found = difference(outcomeWith("8881"), first);
        EXPECT_EQ(found, "") << (found.empty() || outcomeWith(cost) == first ? "It tells something about the costs."
                                                                             : tickMistake);
    });
}

TEST_F(PriceMenus, GoByThePriceLineThatTheStationWorksWith)
{
    using enum PriceRow::Column;
    const QStringList choosesALineOrTheWholeList{"mnuPriceLine", "mnuPriceCopy", "mnuPath"};
    for (line = 0; line < priceLines; ++line) {
        QList<PriceRow::Column> hidden;
        for (int other = 0; other < priceLines; ++other)
            if (other != line)
                hidden << PriceRow::price(other) << PriceRow::person(other) << PriceRow::date(other);
        const auto outcome = [&](MenuItem &item, const char *price, const char *person, const char *date) {
            inOthers = {{FirstPrice, price}, {PriceRow::person(0), person}, {PriceRow::date(0), date}};
            begin();
            const QString before = rowsShown() + colours();
            choose(item);
            return before + known(hidden) + colours();
        };
        const auto act = [&](MenuItem &item) {
            if (choosesALineOrTheWholeList.contains(item.name()))
                return;
            const QString first = outcome(item, "55", "加藤", "2001/01/01");
            EXPECT_EQ(difference(outcome(item, "66660", "", "2026/05/07"), first), "")
                << "It goes by another price line than " << line + 1 << ", which the station works with.";
        };
        forEachCommand(act, {{"Home"}, {"Return Home"}, {"Return Home Return"}}, isOffered);
    }
}

TEST_F(PriceMenus, NeedTheRightToWhatTheyDo)
{
    forEachOffer([this](MenuItem &item) {
        choose(item);
        for (const Right::Path &right : deeds()) {
            begin();
            const QScopedValueRollback<Membership> allRights(members);
            deny(right);
            choose(item);
            EXPECT_FALSE(deeds().contains(right))
                << "It does not ask for the right 「" << qPrintable(nameOf(right)) << "」.";
        }
    });
}

TEST_F(PriceMenus, ShowWhatIsStoredAndAskBeforeWhatNothingTakesBack)
{
    forEachOffer([this](MenuItem &item) {
        ::choose(item);
        const bool hasAsked = !told.isEmpty();
        if (window.visible() && window.editing() == PriceFrame::Editing::Nothing)
            expectTheSameWhenOpenedAnew();
        if (changes().isEmpty())
            return;
        const QList<QStringList> agreed = prices();
        if (!hasAsked) {
            const std::optional<QStringList> price = lost();
            EXPECT_TRUE(!price || canBeTakenBack(item))
                << "It changes or removes what no other command brings back, and does not ask the user before: "
                << qPrintable(price->join(u' '));
            return;
        }
        begin();
        replies = QList<int>(9, Msg::noPressed);
        ::choose(item);
        EXPECT_TRUE(changes().isEmpty() || (!lost() && prices() != agreed)) << "The user has said no.";
        replies.clear();
    });
}

TEST_F(PriceMenus, LeaveEachPriceWhereItIsFound)
{
    estimate->cEst.estm(0).price(2, Side::Estimate, 800); // Registering it again changes nothing.
    const auto act = [this](MenuItem &item) {
        if (&item == &window.mnuRepaire) // It makes an item of every list, as it says.
            return;
        Rows rows = selected();
        if (&item == &window.mnuRaise && rows.list == 0) // It takes all below a heading.
            rows.last = lastBelow(window.book().index().items, rows.last);
        const QList<Found> all = found(), others = found(rows);
        ::choose(item);
        window.Form_Close();
        QList<int> lists;
        const QList<Found> now = found({}, &lists);
        for (const Found &price : all) {
            const bool hasGone = std::ranges::none_of(
                now, [&](const Found &each) { return each.place == price.place && each.price == price.price; });
            EXPECT_TRUE(now.contains(price) || (hasGone && !others.contains(price)))
                << "This price is no longer found under its name: "
                << qPrintable(price.place + ' ' + price.name + ' ' + price.price);
        }
        EXPECT_EQ(QSet<int>(lists.begin(), lists.end()).size(), lists.size())
            << "Two rows lead to one list: what is changed behind one of them changes behind the other.";
    };
    forEachCommand(act, kindsOfRows, isOffered);
}

TEST_F(PriceMenus, SignAndDateThePricesThatTheyChange)
{
    const QString person = estimate->Face(Cover::PersonInCharge), today = now().toString("yyyy/MM/dd");
    const auto act = [&](MenuItem &item) {
        ::choose(item);
        window.Form_Close();
        for (const QStringList &row : prices())
            for (int line = 0; line < priceLines; ++line) {
                const QString price = row.value(PriceRow::price(line));
                const auto had = [&](const QStringList &former) {
                    return former.value(PriceRow::price(line)) == price;
                };
                EXPECT_TRUE(price.isEmpty() || std::ranges::any_of(priced, had) ||
                            ((row[PriceRow::person(line)] == person || &item == &window.mnuRaise) &&
                             row[PriceRow::date(line)] == today))
                    << "The price " << qPrintable(price) << " does not say who has changed it and when.";
            }
    };
    forEachCommand(act, kindsOfRows, isOffered);
}

TEST_F(PriceMenus, ChangeNothingWhereThePricesAreOnlyShown)
{
    members.NetWork = isOnlyShown = true;
    forEachCommand([this](MenuItem &item) {
        if (&item == &window.mnuLock) // It takes the other one's lock off, as it asks.
            return;
        told.clear();
        const bool tellsWho = &item == &window.mnuReg || &item == &window.mnuAllReg;
        if (isOffered(item) && window.editing() == PriceFrame::Editing::Nothing) {
            item.click();
            EXPECT_EQ(told.join(u' ').contains("書込み"), tellsWho) << "It should be grey.";
        }
        expectNoChange(item);
    });
}

TEST_F(PriceMenus, ChangeNothingByTheirKeysWhileTheyAreGrey)
{
    for (const Way &each : ways) {
        way = each;
        begin();
        for (MenuItem *item : commandsOf(window))
            if (!item->shortcut().isEmpty() && !isOffered(*item)) {
                keys(item->shortcut());
                EXPECT_FALSE(window.book().isChanged()) << item->name().toStdString();
            }
        EXPECT_THAT(changes(), IsEmpty());
    }
}

TEST_F(PriceMenus, ChangeNothingUnseenThatIsFoldedAway)
{
    forEachCommand(
        [this](MenuItem &item) {
            grid.setCollapsed(1, true);
            keys("Shift+Down");
            ::choose(item);
            const bool isSeen = window.book().level() == Level::Items && !grid.collapsed(1);
            window.unload();
            EXPECT_TRUE(isSeen || files()["pr2.dt"] == before["pr2.dt"]);
            EXPECT_TRUE(isSeen || storedIndex().items[2].name.text() == "外装");
        },
        {{"Home", true}});
}
