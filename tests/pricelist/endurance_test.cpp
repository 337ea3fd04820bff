// Random commands beside a plain tree, with full disks and kills, and eight stations on one folder.
#include "price_lists.h"

#include "platform/dialogs/dialogs.h"

#include "print.h"

#include <gtest/gtest.h>
#include <QRandomGenerator>
#include <sys/wait.h>
#include <unistd.h>

namespace {

struct Endurance : testing::Test, PriceLists {};

// An item or a row. Each row has a tag of its own, which begins with its item's name.
struct Node {
    QString name;
    QString tag;
    char sign = 0; // of a link
    std::vector<Node> below;
};
using Nodes = std::vector<Node>;

QString outline(const Nodes &nodes)
{
    QString text;
    for (const Node &node : nodes)
        text += node.name + '=' + (node.sign ? QString(QChar(node.sign)) : node.tag) + '(' + outline(node.below) + ") ";
    return text;
}

QStringList tagsOf(const Nodes &nodes)
{
    QStringList tags;
    for (const Node &node : nodes)
        tags += node.sign || node.tag.isEmpty() ? tagsOf(node.below) : QStringList(node.tag);
    return tags;
}

// Everything that can be reached from the index, as a station that may not write finds it.
Nodes reachable(const QString &path)
{
    struct : PriceQuestions {
        bool mayOverwrite(const QString &) override { return false; }
        bool maySaveFew(int) override { return false; }
        void tellDamage(const QString &) override {}
    } nobody;
    PriceFolder folder(path, nobody);
    QSet<int> seen;
    const auto rowsOf = [&](const auto &self, int number, const QString &item) -> Nodes {
        EXPECT_FALSE(seen.contains(number)) << "two ways lead to list " << number;
        seen += number;
        const PriceList list = folder.udGet(number, PriceRow::usualColumns).value();
        EXPECT_FALSE(list.damaged);
        Nodes nodes;
        for (const PriceRow &row : list.rows.all()) {
            nodes.push_back({row[PriceRow::Name], row[PriceRow::Note]});
            EXPECT_TRUE(nodes.back().tag.startsWith(item + '/')) << "a foreign row in list " << number;
            if (const std::optional<Link> link = row.link()) {
                nodes.back().sign = link->kind;
                nodes.back().below = self(self, link->list, item);
            }
        }
        return nodes;
    };
    const PriceIndex index = PriceIndex::ofBytes(File::content(folder.indexPath()));
    EXPECT_FALSE(index.damaged);
    Nodes items;
    for (const PriceItem &item : index.items.all())
        items.push_back({item.name.text(), {}, 0, item.list ? rowsOf(rowsOf, item.list, item.name.text()) : Nodes()});
    return items;
}

class RandomWork {
public:
    explicit RandomWork(quint32 seed) : random(seed) {}

    void step()
    {
        book().SetCurRow(random.bounded(1, book().RowCount() + 2));
        std::optional<FullDisk> full;
        if (random.bounded(6) == 0)
            full.emplace(random.bounded(2) * 150);
        const int choice = random.bounded(100);
        // clang-format off
        const std::pair<int, void (RandomWork::*)()> commands[] = {
            {28, &RandomWork::add},    {50, &RandomWork::down},   {62, &RandomWork::up},       {70, &RandomWork::remove},
            {76, &RandomWork::revive}, {84, &RandomWork::branch}, {91, &RandomWork::dissolve}, {93, &RandomWork::save},
            {97, &RandomWork::close},  {100, &RandomWork::kill},
        };
        // clang-format on
        (this->*std::ranges::find_if(commands, [&](const auto &command) { return choice < command.first; })->second)();
        full.reset();
        ASSERT_EQ(int(book().level()), places.size());
        ASSERT_EQ(book().RowCount(), int(level().size()));
        ASSERT_TRUE(station->asked.isEmpty());
    }

private:
    PriceBook &book() { return station->book; }
    int openList() { return places.isEmpty() ? 0 : book().list().number; }
    size_t at() { return size_t(book().CurRow() - 1); }
    Nodes &level(qsizetype above = 0)
    {
        Nodes *nodes = &tree;
        for (const size_t place : places.first(places.size() - above))
            nodes = &(*nodes)[place].below;
        return *nodes;
    }
    void enter(size_t place)
    {
        places += place;
        wasChanged = false;
    }
    void leave()
    {
        if (places.size() == 2 && level().empty() && wasChanged)
            level(1)[places.last()].sign = 0;
        places.removeLast();
    }

    void add()
    {
        const int row = book().CurRow();
        if (places.isEmpty() && tree.size() > 4)
            return;
        ASSERT_EQ(book().LineIns({row, 1}), Outcome::Done);
        Node node{QString("item%1").arg(++serial)};
        if (places.isEmpty()) {
            book().store(row, itemOf(node.name));
        }
        else {
            node = {QString(QChar('A' + random.bounded(2))), QString("%1/%2").arg(tree[places[0]].name).arg(serial)};
            book().store(row, rowOf({{PriceRow::Name, node.name}, {PriceRow::Note, node.tag}}));
        }
        level().insert(level().begin() + row - 1, node);
        wasChanged = true;
    }
    void down()
    {
        const size_t place = at();
        if (place < level().size() && station->down(book().CurRow()) == Outcome::Done)
            enter(place);
    }
    void up()
    {
        if (book().goUp() == Outcome::Done)
            leave();
    }
    void remove()
    {
        const size_t first = at();
        const int count = random.bounded(1, 3);
        if (book().LineDel({book().CurRow(), count}) != Outcome::Done)
            return;
        const auto from = level().begin() + qsizetype(first);
        const auto to = from + std::min<qsizetype>(count, level().end() - from);
        deleted.assign(from, to);
        deletedFrom = openList();
        level().erase(from, to);
        for (const QString &tag : tagsOf(deleted))
            confirmed.removeOne(tag);
        wasChanged = true;
    }
    void revive()
    {
        const bool isHere = !deleted.empty() && deletedFrom == openList();
        ASSERT_EQ(book().revive(), isHere ? Outcome::Done : Outcome::Nothing);
        if (!isHere)
            return;
        level().insert(level().begin() + qsizetype(at()), deleted.begin(), deleted.end());
        deleted.clear();
    }
    void branch()
    {
        const size_t first = at();
        const bool groups = random.bounded(3) > 0;
        if (first >= level().size() || (groups ? book().group() : book().makeSupplierRow()) != Outcome::Done)
            return;
        Nodes &rows = level();
        Node link = rows[first];
        link.sign = groups ? '>' : '}';
        while (groups && first < rows.size() && !rows[first].sign && rows[first].name == link.name) {
            link.below.push_back(rows[first]);
            rows.erase(rows.begin() + qsizetype(first));
        }
        if (groups)
            rows.insert(rows.begin() + qsizetype(first), link);
        else
            confirmed.removeOne(std::exchange(rows[first], link).tag);
        enter(first);
        wasChanged = !groups;
    }
    void dissolve()
    {
        if (book().dissolve() != Outcome::Done)
            return;
        const size_t place = places.last();
        wasChanged = true;
        leave();
        Nodes &rows = level();
        const Node link = rows[place];
        if (link.below.empty())
            return;
        rows.erase(rows.begin() + qsizetype(place));
        for (auto row = link.below.rbegin(); row != link.below.rend(); ++row)
            rows.insert(rows.begin() + qsizetype(place), {link.name, row->tag});
    }
    void save()
    {
        const bool isSaved = book().DataPut() == Outcome::Done;
        EXPECT_TRUE(isSaved || book().isChanged());
    }
    void close()
    {
        const Outcome outcome = book().close();
        while (places.size() > int(book().level()))
            leave();
        if (outcome != Outcome::Done)
            return;
        ASSERT_EQ(outline(reachable(folders.PricePath)), outline(tree));
        confirmed = tagsOf(tree);
        kill();
    }
    void kill()
    {
        tree = reachable(folders.PricePath);
        const QStringList found = tagsOf(tree);
        for (const QString &tag : std::as_const(confirmed))
            ASSERT_EQ(found.count(tag), 1) << qPrintable(tag);
        station.emplace();
        places.clear();
        deleted.clear();
    }

    QRandomGenerator random;
    std::optional<PriceStation> station{std::in_place};
    Nodes tree;
    QList<size_t> places;
    Nodes deleted;
    int deletedFrom = 0;
    bool wasChanged = false; // the open list
    QStringList confirmed;   // by the last closing, and not deleted since
    int serial = 0;
};

// Adds a row and sometimes groups it, again and again, and tells the pipe of each row whose closing was confirmed.
[[noreturn]] void work(int pipe)
{
    QRandomGenerator random{quint32(getpid())};
    const QString writer = folders.PricePath + "writer";
    for (int round = 0;; ++round, usleep(random.bounded(40'000))) {
        PriceStation station;
        PriceBook &book = station.book;
        if (book.Locked())
            continue;
        File alone;
        if (tried([&] { alone = File::binary(writer, File::WriteAlone); }) || !station.asked.isEmpty())
            _exit(1);
        station.down(random.bounded(1, 4));
        const QString tag = QString("%1/%2.%3").arg(book.item().name.text()).arg(getpid()).arg(round);
        (void)book.LineIns({1, 1});
        const bool isStored = book.store(1, rowOf({{PriceRow::Name, tag}, {PriceRow::Note, tag}})) == Outcome::Done;
        if (random.bounded(2) && book.group() == Outcome::Done && random.bounded(2))
            (void)book.dissolve();
        alone.close();
        while (book.close() != Outcome::Done)
            if (!station.asked.isEmpty())
                _exit(1);
        const QByteArray line = tag.toUtf8() + '\n';
        if (isStored && ::write(pipe, line.data(), size_t(line.size())) < 0)
            _exit(1);
    }
}

}

TEST_F(Endurance, RandomCommandsAgreeWithAPlainTree)
{
    for (quint32 seed = 1; seed <= 2; ++seed) {
        for (const QString &name : files().keys())
            File::remove(path + name);
        write({});
        errorAnswer = seed % 2 ? Answer::Leave : Answer::Next;
        RandomWork user(seed);
        for (int step = 0; step < 700; ++step) {
            SCOPED_TRACE(testing::Message() << "seed " << seed << ", step " << step);
            user.step();
            ASSERT_FALSE(HasFailure());
        }
    }
    EXPECT_FALSE(errors.isEmpty());
}

TEST_F(Endurance, EightStationsAreKilledAtAnyMoment)
{
    members.NetWork = true;
    write({itemOf("a"), itemOf("b"), itemOf("c")});
    reportError = [](const Error &, const Where &, int) { return Answer::Leave; };
    msgBoxReply = [](const QString &, int, const QString &) { return Msg::noPressed; }; // They go on waiting.
    QRandomGenerator random(1);
    QStringList confirmed;
    for (day = 1; day <= 8; ++day) { // The lock of a killed station ends with its day.
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        QList<pid_t> stations;
        for (int i = 0; i < 8; ++i)
            if (stations += fork(); stations.last() == 0)
                work(ends[1]);
        ::close(ends[1]);

        QByteArray told;
        char byte = 0;
        while (told.count('\n') < 2 && read(ends[0], &byte, 1) == 1)
            told += byte;
        usleep(random.bounded(30'000));
        for (const pid_t station : std::as_const(stations))
            kill(station, SIGKILL);
        for (const pid_t station : std::as_const(stations)) {
            int status = 0;
            waitpid(station, &status, 0);
            EXPECT_TRUE(WIFSIGNALED(status)) << "a station met another one at work";
        }
        while (read(ends[0], &byte, 1) == 1)
            told += byte;
        ::close(ends[0]);

        confirmed += QString::fromUtf8(told).split('\n', Qt::SkipEmptyParts);
        const QStringList found = tagsOf(reachable(path));
        for (const QString &tag : std::as_const(confirmed))
            ASSERT_EQ(found.count(tag), 1) << qPrintable(tag);
    }
}
