// Three members of different rank share an office for weeks: documents stay open over night, locks are released, and
// whatever may happen to a document happens while others have it open. BRISK_DEEDS asks for a longer run.
#include "office.h"
#include "user.h"
#include "lists/books.h"

#include "editor/frmEstimate.h"
#include "input/clsKeyin.h"
#include "lists/frmEstimatePick.h"
#include "lists/runs/document_copy.h"
#include "lists/runs/reorganisation.h"
#include "platform/dialogs/dialogs.h"
#include "platform/forms/waits.h"
#include "shell/core/build.h"
#include "shell/core/look.h"
#include "shell/core/services.h"
#include "shell/core/typing.h"
#include "shell/dialogs/frmInput.h"

#include <gtest/gtest.h>
#include <QScopedValueRollback>
#include <random>

namespace {

QString textOf(StoredEstimate &document)
{
    QStringList names{document.cover.Face[Cover::Name]};
    for (int line = 1; line <= document.estm(0).numEnd(); ++line)
        names.append(document.estm(0).Name(line, Side::Estimate));
    while (names.size() > 1 && names.last().isEmpty())
        names.removeLast();
    return names.join('/');
}

struct Stored {
    int number;
    QString text;
    Approvals approvals;
    PickEntry row;
};

struct Seat {
    int member;
    std::shared_ptr<frmEstimate> window;
    QUuid identity; // The document was opened as that,
    QString text;   // said this when it was last read or saved here,
    Approvals approvals;
};

struct Nights : testing::Test, DataFolder {
    Book book{BookPlace::own(Estimate, 0)};
    std::shared_ptr<frmEstimatePick> list;
    std::array<Seat, 3> seats{Seat{1}, Seat{2}, Seat{3}};
    std::map<std::pair<int, QDate>, QStringList> approved; // texts that a member has stamped on a day
    std::map<QUuid, QByteArray> backup;
    std::mt19937 random;
    int words = 0;
    QStringList diary;

    QDateTime time{{2026, 5, 11}, {9, 0}};
    const QScopedValueRollback<decltype(now)> clock{now, [this] { return time; }};
    const QScopedValueRollback<decltype(msgBoxReply)> boxes{
        msgBoxReply, [this](const QString &text, int style, const QString &) {
            diary.append("   " + text);
            if (text.contains("保存しないで"))
                ADD_FAILURE() << "work would be lost";
            return (style & 15) == Msg::YesNo ? Msg::yesPressed : Msg::okPressed;
        }};

    const QScopedValueRollback<decltype(reportError)> errors{
        reportError, [](const Error &error, const Where &where, int line) {
            ADD_FAILURE() << "Error " << error.number << " in " << where.procedure.toStdString() << ", line " << line;
            return Answer::Leave;
        }};

    int upTo(int highest) { return std::uniform_int_distribution(0, highest)(random); }

    void SetUp() override
    {
        look = {};
        services = {};
        typing = {};
        folders.DataReady = true;
        folders.DiskState = Folders::ByKind;
        books.DetailMax = {1, 1};
        installInputMethod();
        for (const char *rank : {"A", "B", "C"})
            add(QString(rank) + "さん", rank);
        members.NetWork = true;
        members.PermitTable[Right::Approve(Estimate)] = 0xFF;
        File::replace(book.place().listPath(), "");
        basBrisk::PickForms[basBrisk::Estimates] = list = std::make_shared<frmEstimatePick>(Estimate);
        list->show();
        fill(book, {1, 2, 3});
    }

    void TearDown() override
    {
        list->unload();
        basBrisk::PickForms = {};
    }

    std::map<QUuid, Stored> stored()
    {
        std::map<QUuid, Stored> all;
        const ListImage image = book.read().image();
        const Shelf shelf = book.shelf();
        for (int index = 1; index <= image.count(); ++index) {
            const auto files = shelf.find(image.number(index));
            if (!files) {
                ADD_FAILURE() << "nothing lies under " << image.number(index);
                continue;
            }
            StoredEstimate document;
            document.file.locate(files->base);
            document.file.FaceGet();
            document.file.FaceR();
            document.file.ItemGet();
            const Stored found{image.number(index), textOf(document), Approvals::in(File::content(files->coverFile())),
                               image.entry(index)};
            EXPECT_TRUE(all.emplace(FileHead::readIdentity(files->coverFile()).value(), found).second) << "two are one";
            for (const Permit &stamp : found.approvals.permits)
                EXPECT_TRUE(stamp.number == 0 || hasSeen(stamp, found.text))
                    << "member " << stamp.number << " has never seen " << found.text.toStdString();
        }
        return all;
    }

    bool hasSeen(const Permit &stamp, const QString &text) const
    {
        const auto texts = approved.find({stamp.number, stamp.regdate});
        return texts != approved.end() && texts->second.contains(text);
    }

    void open(Seat &seat, const Stored &document)
    {
        const Book::Opening opening = book.open({document.number}, Station::here());
        ASSERT_TRUE(opening.outcome == ListOutcome::Done || opening.outcome == ListOutcome::Locked);
        seat.window = std::make_shared<frmEstimate>();
        ASSERT_TRUE(seat.window->Form_Set({.id = {.EstNum = document.number},
                                           .name = opening.entry.name,
                                           .customer = opening.entry.customer,
                                           .EstFile = opening.files.base,
                                           .Locked = opening.outcome == ListOutcome::Locked,
                                           .father = std::shared_ptr<Form>(list)},
                                          Showing::Unseen));
        seat.window->timFileSave.setRunning(false); // Only its own member's tick counts.
        seat.identity = FileHead::readIdentity(opening.files.coverFile()).value();
        seat.text = document.text;
        seat.approvals = document.approvals;
    }

    void write(Seat &seat)
    {
        if (seat.window->Protect())
            return;
        clsEstData &sheet = seat.window->cEst.estm(0);
        const QString word = "w" + QString::number(++words);
        if (upTo(4) == 0)
            seat.window->cover.Face(Cover::Name, word);
        else
            sheet.Name(sheet.numEnd() + (sheet.Name(1, Side::Estimate).isEmpty() ? 0 : 1), Side::Estimate, word);
        seat.window->protection.takeStampsOff();
    }

    void stamp(Seat &seat, int slot)
    {
        const User<frmInput> user([](frmInput &box) {
            box.txtInput.setText("1234");
            box.cmdOk.press();
        });
        EstimateMenus &menus = seat.window->menus;
        menus.mnuEstFormat.click(); // It lists the slots.
        menus.mnuPermissionRegOrder.on.click.raise(menus.mnuPermissionRegOrder[slot]);
        if (seat.window->cEst.cover.permits.value(slot).number == seat.member)
            approved[{seat.member, time.date()}].append(textOf(seat.window->cEst));
    }

    // Whatever the seat has saved went where its member had read it, or into a document of its own.
    void check(Seat &seat, const std::map<QUuid, Stored> &before, const QString &text, bool isClosing)
    {
        const bool isChanged = text != seat.text;
        const auto own = before.find(seat.identity);
        const bool isFree = own != before.end() && own->second.text == seat.text &&
                            own->second.approvals.stampsSince(seat.approvals).isEmpty();
        const bool isTaken = isFree && !EntryRules::mayWrite(own->second.row, Station::here());
        const auto after = stored();
        for (const auto &[identity, document] : before) {
            const auto found = after.find(identity);
            ASSERT_NE(found, after.end());
            if (found->second.text != document.text) {
                EXPECT_TRUE(identity == seat.identity && isFree) << document.text.toStdString() << " was written over";
            }
        }
        const auto came = std::ranges::find_if(after, [&](const auto &each) { return !before.contains(each.first); });
        const auto kept = came == after.end() ? after.find(seat.identity) : came; // The former may still say the same.
        const auto holder = kept != after.end() && kept->second.text == text ? kept : after.end();
        if (isChanged && isClosing) {
            EXPECT_NE(holder, after.end()) << text.toStdString() << " is lost";
        }
        if (!isTaken) {
            EXPECT_EQ(after.size(), before.size() + (came != after.end() && !isFree));
        }
        if (holder != after.end()) {
            seat.identity = holder->first;
            seat.text = text;
            seat.approvals = holder->second.approvals;
        }
    }

    void save(Seat &seat, const std::map<QUuid, Stored> &before)
    {
        const QString text = textOf(seat.window->cEst);
        const bool hasWork = seat.window->cEst.file.isChanged();
        const int way = upTo(3);
        diary.last() += QStringList{" by timer", " by key", " and closes", " and closes"}[way];
        if (way == 0)
            (void)seat.window->cEst.file.autoSave();
        else if (way == 1)
            (void)seat.window->cEst.file.DataPut();
        else
            EXPECT_TRUE(seat.window->unload());
        if (hasWork || way > 1)
            check(seat, before, text, way > 1);
        if (way > 1)
            seat.window.reset();
    }

    // Work of his own stays. Without any he sees what the file says, and writes on from there.
    void lookAgain(Seat &seat)
    {
        const bool hadWork = seat.window->cEst.file.isChanged();
        const QString text = textOf(seat.window->cEst);
        const News news = seat.window->catchUp();
        seat.window->timFileSave.setRunning(false);
        if (hadWork) {
            EXPECT_EQ(textOf(seat.window->cEst), text);
            return;
        }
        const auto all = stored();
        const auto own = all.find(seat.identity);
        EXPECT_EQ(news == News::Gone, own == all.end());
        if (own == all.end())
            return;
        seat.text = own->second.text;
        seat.approvals = own->second.approvals;
        EXPECT_EQ(textOf(seat.window->cEst), seat.text);
        EXPECT_EQ(Approvals({}, seat.window->cEst.cover.permits), Approvals({}, seat.approvals.permits));
        EXPECT_EQ(seat.window->opened().id.EstNum, own->second.number);
        EXPECT_TRUE(!seat.window->cEst.flags.Locked || !EntryRules::mayWrite(own->second.row, Station::here()));
    }

    void sleep(const std::map<QUuid, Stored> &all)
    {
        for (const auto &[identity, document] : all)
            backup[identity] = File::content(book.shelf().find(document.number)->coverFile());
        time = time.addDays(1);
    }

    void restore(int number)
    {
        const QString file = book.shelf().find(number)->coverFile();
        if (const auto copied = backup.find(FileHead::readIdentity(file).value()); copied != backup.end())
            File::replace(file, copied->second);
    }

    void act(Seat &seat)
    {
        const Station here = Station::here();
        const auto all = stored();
        const auto any = [&] { return std::next(all.begin(), upTo(int(all.size()) - 1))->second; };
        const Stored one = any(), other = any();
        const int choice = upTo(seat.window ? 21 : 9);
        const auto note = [&](const QString &deed) {
            diary.append(QString("%1 %2 %3 (%4)").arg(time.date().day()).arg(seat.member).arg(deed).arg(one.number));
        };
        if (choice >= 20)
            return note("looks again"), lookAgain(seat);
        if (choice >= 16)
            return note("writes"), write(seat);
        if (choice >= 13)
            return note("saves"), save(seat, all);
        if (choice >= 11)
            return note("stamps"), stamp(seat, upTo(2));
        if (choice == 10)
            return note("ticks"), seat.window->timFileSave.on.tick.raise(seat.window->timFileSave);
        if (choice >= 6 && !seat.window)
            return note("opens"), open(seat, one);
        if (choice == 5 && EntryRules::isLocked(one.row, here))
            return note("releases"), void(book.toggleMemberLock(one.row, here));
        if (choice == 4 && all.size() < 9)
            return note("copies"),
                   void(DocumentCopy::of(book.shelf(), one.number, book.place(), {})->addTo(book, book.end().next));
        if (choice == 3 && all.size() > 2)
            return note("deletes"), void(book.remove(one.row, here));
        if (choice == 2)
            return note("exchanges"), void(book.swap(one.row, other.row, Book::Charts::Stay, here));
        if (choice == 1 && upTo(1) == 0)
            return note("restores"), restore(one.number);
        if (choice == 1)
            return note("sleeps"), sleep(all);
        if (upTo(3) == 0)
            return note("reorganises"), void(Reorganisation(book, here, {}).run([](int, int) { return true; }));
        std::swap(members.ChergeTable[1 + upTo(2)].Rank, members.ChergeTable[1 + upTo(2)].Rank);
    }
};

}

TEST_F(Nights, LeaveNoLockWhereWorkHasBecomeNew)
{
    signIn(1);
    Seat &seat = seats[0];
    open(seat, stored().begin()->second);
    seat.window->cover.Face(Cover::Name, "改");
    FileHead::renewIdentity(seat.window->cEst.file.EstFile + ".mit"); // as if another document had taken its place
    EXPECT_TRUE(seat.window->unload());
    const auto after = stored();
    EXPECT_EQ(after.size(), 4);
    for (const auto &[identity, document] : after)
        EXPECT_EQ(document.row.lock, 0) << document.number;
}

TEST_F(Nights, LeaveEachTextWhereItBelongsAndUnderTheSealsOfThoseWhoSawIt)
{
    const unsigned seed = qEnvironmentVariableIsSet("BRISK_SEED") ? qEnvironmentVariableIntValue("BRISK_SEED") : 1;
    random.seed(seed);
    const int deeds = qEnvironmentVariableIsSet("BRISK_DEEDS") ? qEnvironmentVariableIntValue("BRISK_DEEDS") : 300;
    for (int deed = 0; deed < deeds && !HasFailure(); ++deed) {
        Seat &seat = seats[size_t(upTo(2))];
        signIn(seat.member);
        act(seat);
        stored();
    }
    for (Seat &seat : seats) {
        signIn(seat.member);
        if (seat.window && !HasFailure()) {
            const auto before = stored();
            const QString text = textOf(seat.window->cEst);
            EXPECT_TRUE(seat.window->unload());
            check(seat, before, text, true);
        }
        else if (seat.window) {
            seat.window->closeUnsaved();
        }
    }
    if (HasFailure() || getenv("BRISK_SHOW"))
        std::cout << "seed " << seed << '\n'
                  << diary.mid(std::max<qsizetype>(diary.size() - 60, 0)).join('\n').toStdString() << '\n';
}
