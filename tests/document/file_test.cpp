#include "documents.h"

#include "document/data/file_head.h"
#include "document/data/records.h"

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

struct Answers : Messages {
    bool yes = true;
    QStringList told, asked;
    void tell(const QString &text, const QString &, Icon) override { told += text; }
    bool confirm(const QString &text, const QString &, Icon) override
    {
        asked += text;
        return yes;
    }
};

struct DocumentFiles : testing::Test, Documents {};
struct SizeClasses : testing::TestWithParam<int>, Documents {};

}

TEST_P(SizeClasses, WhatIsWrittenReadsBackEqual)
{
    RandomEdits random{unsigned(GetParam())};
    auto document = created(GetParam());
    Answers answers;
    document->messages = &answers;
    for (int field = 1; field <= Cover::fields; field++)
        document->cover.Face[size_t(field)] = random.text(14);
    document->cover.issueDate = QDate(2026, 4, 1);
    for (int i = 0; i < 26; i++)
        document->cover.permits += Permit{i, QDate(2026, 1, 1).addDays(i)};

    for (int round = 0; round < 12; round++) {
        random.edit(*document, 60);
        const QString before = listed(*document);
        ASSERT_FALSE(document->file.DataPut());
        EXPECT_EQ(difference(listed(*document), before), "");
        for (int id = 0; id <= document->UboundEstm(); id++)
            EXPECT_FALSE(document->estm(id).dirty);

        const auto again = opened(&answers);
        ASSERT_EQ(difference(listed(*again), before), "") << round;
        EXPECT_EQ(again->Total(0), document->Total(0));
        EXPECT_EQ(again->cover.issueDate, QDate(2026, 4, 1));
        ASSERT_EQ(again->cover.permits.size(), 26);
        EXPECT_EQ(again->cover.permits[25].regdate, QDate(2026, 1, 26));
    }
    EXPECT_EQ(answers.told, QStringList());
    EXPECT_EQ(answers.asked, QStringList());
}

INSTANTIATE_TEST_SUITE_P(, SizeClasses, testing::Values(2, 4, 8, 11, 12, 18, 24));

