// The files of one price list, as one station reads and writes them.
//
// The header of the index lets one station write at a time. But it ends at midnight and can be cleared by anyone, so a
// file is replaced or deleted only while it is what was read; otherwise the user is asked.
// What fails has been reported when the call returns, and never counts as done, whatever the user answered.
#pragma once

#include "price_index.h"
#include "price_list.h"

#include "platform/files/file.h"

#include <functional>
#include <QHash>
#include <QMap>
#include <QSet>

namespace Prices {

struct PriceQuestions {
    virtual ~PriceQuestions() = default;
    virtual bool mayOverwrite(const QString &path) = 0; // another station has changed it
    virtual bool maySaveFew(int items) = 0;
    virtual void tellDamage(const QString &path) = 0;
};

class PriceFolder {
public:
    PriceFolder(QString folder, PriceQuestions &user);

    QString path() const { return place; }
    QString indexPath() const { return place + "Price.dt"; }

    // Leaving frees the day lock, and forcing frees even that of another station. Who only passes on to another list
    // saves so often that the backups would soon be no older than the file: the first such save alone makes one.
    enum class Use { Passing, Staying, Leaving, Forcing };
    enum class Saved { Done, Locked, Failed };
    struct Opened {
        PriceIndex index;
        bool writable = false;
    };
    std::optional<Opened> uiGet(); // In a network it takes the day lock, when that is free.
    [[nodiscard]] bool lock();
    [[nodiscard]] bool unlock(); // whoever has locked it
    [[nodiscard]] Saved uiSave(const PriceIndex &, Use);
    [[nodiscard]] bool uiHead(Use);
    enum class News { None, Free, Changed }; // Free: nothing has changed, but this station may write by now.
    News news(const QSet<int> &lists);       // in them or the index, since these were read; a silent folder has none
    static bool isSilent();                  // Ask before saving what nobody has told the program to save just now.
    QString whyReadOnly() const; // "佐藤が開いています", if somebody keeps this station from writing
    // What can't be saved while nobody is there waits on this computer. The next uiGet that may write brings it home,
    // unless the user leaves standing what others have changed meanwhile.
    void keepHere(const QList<PriceList> &, const PriceIndex *) const;
    void dropKept() const { File::remove(keptPath()); }
    void forgetDayLock() { ownHeader = PriceHeader(); } // The next one of this day is another station's.
    void backUpIndex() const
    {
        tried([&] { File::copy(indexPath(), place + "Price.bak"); });
    }

    // A missing list is empty, unless it was put aside: then something still leads there, and it is taken back.
    std::optional<PriceList> udGet(int number, int columnsIfMissing);
    [[nodiscard]] bool udSave(const PriceList &);
    [[nodiscard]] bool mayRemove(int number); // asks now what `remove` would ask
    [[nodiscard]] bool remove(int number);
    bool putAside(int number); // false: there was no file, or it stays
    void takeBack(int number);

    bool hasList(int number) const { return File::exists(listPath(number)); }
    std::optional<QList<int>> lists() const;                      // in their order
    int NewListNumber(int counter, const QSet<int> &named) const; // 0: the folder does not answer

    bool mayWrite = false; // Without it, not even a list that was put aside is moved.

private:
    bool isOthers(const PriceHeader &found) const;
    PriceHeader headerFor(Use, const PriceHeader &found) const;
    PriceHeader dayLock() const;
    void putHeader(File &held, const PriceHeader &);
    void remember(const PriceIndex &, QByteArrayView file);
    void rotateBackups() const;

    using Kept = QMap<int, std::pair<quint64, QByteArray>>; // what was read, and what is to be saved; 0 is the index
    QString keptPath() const;
    Kept kept() const;
    void keep(const Kept &) const;
    bool bringHome();
    QString listPath(int number) const { return place + PriceList::fileName(number); }
    QString asidePath(int number) const { return place + QString("Pr%1.del").arg(number); }

    bool isAsRead(const QString &path, QByteArrayView found) const;
    bool acceptChange(const QString &path, QByteArrayView found);
    using Renewal = std::function<std::optional<QByteArray>(const QByteArray &found)>;
    bool replace(const char *procedure, const QString &path, const Renewal &);

    QString place;
    PriceQuestions *questions;
    QHash<QString, size_t> fingerprints;
    QSet<int> namedByIndex;  // on the disk, which may be older than the one in memory
    QByteArray station;      // tells its day lock from that of another
    PriceHeader ownHeader;   // the last that this station wrote
    PriceHeader foundHeader; // the last that it read
    std::optional<size_t> releasedDamage;
    bool hasBackup = false; // of the index as it was opened
};

}
