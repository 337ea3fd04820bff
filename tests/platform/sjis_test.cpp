#include "platform/values/sjis.h"

#include <gtest/gtest.h>
#include <set>

TEST(Sjis, EveryCharacterOfThePageSurvives)
{
    int pairs = 0;
    std::set<QString> severalCodes;
    for (int byte = 0; byte < 256; ++byte) {
        const QByteArray bytes(1, char(byte));
        const QString text = Sjis::decode(bytes);
        EXPECT_TRUE(text.isEmpty() || Sjis::encode(text) == bytes) << byte;
    }
    for (int lead = 0x81; lead <= 0xFC; lead += lead == 0x9F ? 0x41 : 1) {
        for (int trail = 0x40; trail <= 0xFC; ++trail) {
            const char bytes[] = {char(lead), char(trail)};
            const QString text = Sjis::decode(QByteArrayView(bytes, 2));
            if (text.size() != 1 || text == "・")
                continue;
            ++pairs;
            const QByteArray again = Sjis::encode(text);
            ASSERT_EQ(Sjis::decode(again), text) << lead << ' ' << trail;
            if (again != QByteArrayView(bytes, 2))
                severalCodes.insert(text);
        }
    }
    EXPECT_EQ(pairs, 9603);
    EXPECT_EQ(severalCodes.size(), 396);
}

TEST(Sjis, Codes)
{
    // clang-format off
    struct { const char *text, *bytes; } const cases[] = {
        {"見積書", "8ca990cf8f91"}, {"ﾒﾝﾊﾞｰ", "d2ddcadeb0"}, {"\\~", "5c7e"}, {"～－∥―￠￡￢", "8160817c8161815c8191819281ca"},
        {"〜−‖—¢£¬", "8160817c8161815c8191819281ca"}, {"髙﨑①Ⅳ∵", "fbfcfab18740875781e6"}, {"😀é", "3f3f"},
        {"\uE000\uE565\uE757", "f040f782f9fc"}, {"\x1A\x1C\x7F", "1a1c7f"},
    };
    // clang-format on
    for (const auto &c : cases) {
        const QString text = QString::fromUtf8(c.text);
        EXPECT_EQ(Sjis::encode(text).toHex(), c.bytes) << c.text;
        EXPECT_EQ(Sjis::length(text) * 2, qsizetype(strlen(c.bytes))) << c.text;
    }
    EXPECT_EQ(Sjis::foreign(u"見積😀書é"), 2);
    EXPECT_EQ(Sjis::foreign(u"見積書〜"), -1);
}

TEST(Sjis, NeverHalfACharacter)
{
    EXPECT_EQ(Sjis::cut(u"a見積", 4), Sjis::encode(u"a見"));
    EXPECT_EQ(Sjis::cut(u"a見積", 5), Sjis::encode(u"a見積"));
    EXPECT_EQ(Sjis::decode(Sjis::encode(u"見積").first(3)), "見");
    EXPECT_EQ(Sjis::decode(QByteArray("\x8C\r\nnext")), "・\r\nnext");
}
