// Who is signed in: each station keeps a file open on the data server.
#include "shell/core/build.h"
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

}

int basBrisk::ChergeEntry(int mode, int member)
{
    if (mode == -1)
        tried([] { stations.leave(); });
    if (mode == -1 || folders.NetPath.isEmpty() || !members.ChergeMax)
        return 0;
    int answer = 0;
    tried([&] {
        const int sought = member ? member : members.ChergeNum;
        stations.others([&](const Station &station, const QString &path) {
            if (mode == 2)
                answer += station.member > 0 && Register::lives(path);
            const int flags = (sought > 0 && station.member == sought ? 1 : 0) | (station.older() ? 2 : 0);
            if (mode != 2 && (flags & ~answer) && Register::lives(path))
                answer |= flags;
        });
        if (mode == 2)
            answer += members.ChergeNum > 0;
        else if (!member)
            stations.enter(members.ChergeNum);
    });
    return answer;
}
