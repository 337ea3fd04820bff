#include "member_register.h"

#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/text/text_parts.h"

#include "platform/files/file.h"
#include "platform/system/system.h"

#include <QRandomGenerator>

using namespace basQuillon;

namespace {

struct Station {
    qint16 member, major, minor, revision;
    bool older() const { return std::tie(major, minor, revision) < std::tuple(App::major, App::minor, App::revision); }
};

class Register {
public:
    void enter(int member)
    {
        if (!file) {
            const QString name = HexPad(5, QRandomGenerator::system()->bounded(0x100000));
            file = File::binary(folders.NetPath + "Sign" + name + ".dt", File::WriteAlone);
        }
        file.put(1, Station{qint16(member), qint16(App::major), qint16(App::minor), qint16(App::revision)});
    }
    void leave()
    {
        const QString path = file.path();
        file.close();
        if (!path.isEmpty())
            File::remove(path);
        file = {};
    }
    template<class F> void others(F visit) const
    {
        for (const QString &name : Folder::list(folders.NetPath + "Sign*.dt"))
            if (const QString path = folders.NetPath + name; path != file.path())
                tried([&] { visit(File::binary(path, File::Read).get<Station>(1), path); });
    }
    // Only the file of a station that is no more can be removed.
    static bool lives(const QString &path)
    {
        return tried([&] { File::remove(path); }) == Err::Locked;
    }

private:
    File file;
} stations;

bool isKept()
{
    return !folders.NetPath.isEmpty() && members.NetWork;
}

}

basBrisk::OtherStations basBrisk::ChergeEntry(Registration step, int member)
{
    if (step == Registration::SignOut) {
        tried([] { stations.leave(); });
        return {};
    }
    if (!isKept())
        return {};
    OtherStations found;
    tried([&] {
        const int sought = step == Registration::Ask ? member : members.ChergeNum;
        stations.others([&](const Station &station, const QString &path) {
            const OtherStations withIt{.sameMember = found.sameMember || (sought > 0 && station.member == sought),
                                       .olderVersion = found.olderVersion || station.older()};
            if (withIt != found && Register::lives(path))
                found = withIt;
        });
        if (step == Registration::SignIn)
            stations.enter(members.ChergeNum);
    });
    return found;
}

int basBrisk::signedInCount()
{
    if (!isKept())
        return 0;
    int count = 0;
    tried([&] {
        stations.others(
            [&](const Station &station, const QString &path) { count += station.member > 0 && Register::lives(path); });
        count += members.ChergeNum > 0;
    });
    return count;
}
