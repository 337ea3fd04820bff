// Whatever the program asks for in the data folder belongs in a backup (shell/files/backup_table.h), or is known here
// not to be worth it. Each test program says at its end which file is neither.
#include "platform/files/paths.h"
#include "shell/core/folders.h"
#include "shell/files/backup_table.h"
#include "shell/files/file_names.h"

#include <gtest/gtest.h>
#include <QSet>

namespace {

// clang-format off
const char *const withoutBackup[] = {
    "*.del", "*.bak", "Back.mit", "*Swap*.mit",                         // what was replaced, or moves aside for a moment
    "*.tmp", "*.tdr", "*.trn",                                          // what is being written
    "Done.bat", "Did.bat", "Backups.dt", "Copied*.dt",                  // the backup's own notes
    "Clock*.dt", "Sign*.dt", "Moved.txt",                               // signs between the stations
    "Win*.dt", "Member.dt*", "Dic*.dt", "*.log",                        // settings, members and logs are no documents
    "Estimate.ini", "Object.ini", "Site.ini", "Custom.ini", "Urge.ini", // They come with the program.
    "Op1.txt",
    "Mi*.txt",        // what somebody has made of a document
    "*.bmp", "*.jpg", // pictures, which come from elsewhere
};
// clang-format on

class DataFiles : public testing::Environment {
    void SetUp() override
    {
        Paths::asked = [this](const QString &path) {
            const QString name = basQuillon::FilePart(path);
            if (!folders.DataPath.isEmpty() && folders.DataPath != folders.ProgPath &&
                path.startsWith(folders.DataPath, Qt::CaseInsensitive) && name.contains(u'.'))
                names += name.toLower();
        };
    }
    void TearDown() override
    {
        Paths::asked = nullptr;
        const QList<BackupCategory> table = basQuillon::backupTable();
        for (const QString &name : names)
            EXPECT_TRUE(isBackedUp(table, name) || isWorthless(name))
                << qPrintable(name) << " is lost with the disk: no backup has it.";
    }
    // The older pair of files is looked for beside each file.
    static bool isBackedUp(const QList<BackupCategory> &table, const QString &name)
    {
        const QString title = basQuillon::TitlePart(name);
        for (const BackupCategory &category : table)
            for (const BackupSet &set : category.sets)
                for (const QString &each : {name, title + ".mit", title + ".dt"})
                    if (set.names().match(each).hasMatch())
                        return true;
        return false;
    }
    static bool isWorthless(const QString &name)
    {
        return std::ranges::any_of(withoutBackup, [&](const char *pattern) {
            return QRegularExpression::fromWildcard(QString(pattern), Qt::CaseInsensitive).match(name).hasMatch();
        });
    }

    QSet<QString> names;
};

auto *const dataFiles = testing::AddGlobalTestEnvironment(new DataFiles);

}
