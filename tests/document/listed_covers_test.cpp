#include "documents.h"
#include "print.h"

#include "document/file/listed_covers.h"

#include <gmock/gmock.h>

namespace {

struct Asked : Messages {
    void tell(const QString &text, const QString &caption, Icon) override { told += caption + ": " + text; }
    QStringList told;
};

TEST(ListedCovers, ReadAndWrittenByNumber)
{
    const Documents documents;
    folders.DataPath = "C:\\EST\\DATA\\";
    Asked user;
    ListedCovers covers(DocumentKind::Estimate,
                        [](int number) { return "C:\\EST\\DATA\\est\\MI" + QString::number(number); });
    covers.messages = &user;
    EXPECT_TRUE(covers.estGet("12", true).empty() && user.told.isEmpty());
    EXPECT_TRUE(covers.estGet("12").empty());
    EXPECT_THAT(user.told, testing::ElementsAre(
                               "見積データの読込: ファイルがないかパスが存在しないなどでデータの読込ができません"));

    File::replace("C:\\EST\\DATA\\est\\file.mit", "");
    for (const int number : {12, 15}) {
        ListedCover cover{.fields = QStringList(29), .rawSums = {Money(number * 1'000'000), Money(number)}};
        cover.fields[0] = "2024/5/" + QString::number(number);
        cover.fields[1] = "邸" + QString::number(number);
        covers.ListFaceWrite(number, cover);
    }
    const auto listed = [&](const QString &list) {
        QString rows;
        for (const auto &row : covers.estGet(list))
            rows += QString::number(row.number) + ' ' + row.name + ' ' + row.date + ' ' + row.total + ';';
        return rows;
    };
    EXPECT_EQ(listed("x, 12,99,15"), "12 邸12 2024/05/12 12,000,000;15 邸15 2024/05/15 15,000,000;");
    EXPECT_EQ(listed("12"), "12 邸12 2024/05/12 12,000,000;");
    EXPECT_EQ(listed("12,15"), "15 邸15 2024/05/15 15,000,000;");

    auto cover = covers.ListFaceRead(12);
    ASSERT_TRUE(cover);
    EXPECT_EQ(cover->rawSums[Side::Cost], 12);
    cover->fields[1] = "新築";
    covers.ListFaceWrite(12, *cover);
    EXPECT_EQ(listed("12"), "12 新築 2024/05/12 12,000,000;");

    folders.ExportFile = "C:\\EST\\DATA\\est\\MI12.mit";
    basEstimate::SetExportAttr(33);
    EXPECT_TRUE(File::readOnly(folders.ExportFile));
    basEstimate::SetExportAttr(32);
    EXPECT_FALSE(File::readOnly(folders.ExportFile));
}

}
