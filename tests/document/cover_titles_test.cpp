#include "document/data/cover.h"
#include "document/file/cover_titles.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/file_names.h"
#include "shell/files/section_files.h"

#include "home.h"
#include "office.h"
#include "print.h"

#include <gmock/gmock.h>
#include <QScopedValueRollback>

using basEstimate::GetEstFaceTitle;

namespace {

struct CoverTitles : testing::Test {
    Home home;
    QScopedValueRollback<Folders> keptFolders{folders, {.ProgPath = "C:\\EST\\"}};
    QScopedValueRollback<Membership> keptMembers{members, {}};

    CoverTitles()
    {
        Folder::makeAll("C:\\EST");
        Folder::makeAll("C:\\NET");
    }
    static void save(const QString &file, const QString &section, int count)
    {
        QStringList titles;
        for (int title = 0; title < count; ++title)
            titles += "T" + QString::number(title);
        if (!File::exists(file))
            File::replace(file, "Quillon Data\r\n");
        basQuillon::exSave(file, section, titles);
    }
};

}

TEST_F(CoverTitles, WithoutSettings)
{
    const QStringList estimate = GetEstFaceTitle(DocumentKind::Estimate, 0),
                      bill = GetEstFaceTitle(DocumentKind::Bill, 0);
    ASSERT_EQ(estimate.size(), Cover::fields);
    EXPECT_EQ(estimate[9], "別途工事");
    EXPECT_EQ(bill[10], "振 込 先");
    EXPECT_EQ(bill[9] + bill[11] + bill[12], "");
    EXPECT_EQ(estimate[27], "担　　当");
}

TEST_F(CoverTitles, AFirmKeepsItsOwnWhateverFieldsCameLater)
{
    const QStringList usual = GetEstFaceTitle(DocumentKind::Estimate, 0);
    QStringList own = usual.first(28);
    own[0] = "件　　名";
    File::replace(basQuillon::WinFileName(), "Quillon Data\r\n");
    storeForOffice("見積書表紙", own);
    EXPECT_EQ(GetEstFaceTitle(DocumentKind::Estimate, 0).first(Cover::fields), own + usual.mid(28));
}

TEST_F(CoverTitles, OldListsLackTheObjectNumber)
{
    save(basQuillon::NameFileName(1), "見積書表紙", 27);
    const QStringList titles = GetEstFaceTitle(DocumentKind::Estimate, 1);
    EXPECT_EQ(titles.mid(2, 3), (QStringList{"T2", "物件番号", "T3"}));
    EXPECT_EQ(titles[27], "T26");
}

TEST_F(CoverTitles, AShortListFromElsewhereGivesWay)
{
    folders.NetPath = "C:\\NET\\";
    members.NetWork = true;
    save("C:\\NET\\Win.dt", "見積書表紙", 5);
    save(basQuillon::NameFileName(0), "見積書表紙", 28);
    EXPECT_EQ(GetEstFaceTitle(DocumentKind::Estimate, 0)[27], "T26");
}
