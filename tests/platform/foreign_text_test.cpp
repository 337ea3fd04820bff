#include "platform/system/system.h"
#include "platform/values/foreign_text.h"
#include "platform/values/sjis.h"

#include <gtest/gtest.h>
#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

TEST(ForeignText, KeepsItsMeaningInThePage)
{
    // clang-format off
    struct { const char *foreign, *taken; } const cases[] = {
        // units and numbers
        {"㎥", "ｍ\uE565"}, {"m³", "ｍ\uE565"}, {"ｍ²", "㎡"}, {"kN/m²", "kN/㎡"}, {"N/mm²", "N/mm2"}, {"㎤", "cm\uE565"},
        {"10⁶", "10^6"}, {"3½", "3 1/2"}, {"½", "1/2"}, {"㉑工区", "(21)工区"}, {"CO₂", "CO2"}, {"2ℓ", "2L"},
        {"50µm Ø50 ⌀9", "50μm φ50 φ9"}, {"≤300 ≥5", "≦300 ≧5"}, {"45˚", "45°"}, {"25℃ 5Ω 3\u00C5", "25℃ 5Ω 3\u212B"},
        // dashes and blanks
        {"100–150 1〜2 −5 a‑b", "100－150 1～2 －5 a‐b"}, {"a\u00A0b\u2003c\u2028d", "a b c d"},
        {"¥100 £5 €3", "\\100 ￡5 EUR3"}, {"• 足場 · 養生", "・ 足場 ・ 養生"}, {"☐要 ☑済", "□要 ■済"},
        // kana
        {"カ\u3099ラス ハ\u309Aイフ\u309A", "ガラス パイプ"}, {"う\u3099", "う゛"}, {"ｶﾞﾗｽ", "ｶﾞﾗｽ"},
        // kanji: variants, radicals, selected forms, and those of the page that Unicode would change
        {"𠮷野石膏 充塡 剝離", "吉野石膏 充填 剥離"}, {"⼯事 ⽊⼯ ⼾建 ⻑尺", "工事 木工 戸建 長尺"},
        {"葛\U000E0100城 辻\uFE00", "葛城 辻"}, {"髙﨑 ①Ⅳ∵ 神\uFA19", "髙﨑 ①Ⅳ∵ 神\uFA19"},
        // Latin
        {"Café Müller naïve", "Cafe Muller naive"}, {"ﬁlm ™ ©", "film TM (C)"}, {"a\u200Bb\uFEFF\u00ADc", "abc"},
        // no equivalent: one sign for what people see as one
        {"👷\u200D♂\uFE0F大工🇯🇵", "〓大工〓"}, {"한글", "〓〓"}, {"a≰b", "a〓b"}, {"\uF000", "〓"}, {"¸", "〓"},
    };
    // clang-format on
    for (const auto &c : cases) {
        const QString taken = ForeignText::taken(QString(c.foreign));
        EXPECT_EQ(taken, c.taken) << c.foreign;
        EXPECT_EQ(Sjis::foreign(taken), -1) << c.foreign;
    }
}

TEST(ForeignText, NoCharacterVanishes)
{
    QString all;
    for (char32_t c = 0x21; c < 0x30000; ++c)
        if (QChar::isPrint(c) && !QChar::isMark(c))
            all += QString::fromUcs4(&c, 1) + '\n';
    const QString taken = ForeignText::taken(all);
    EXPECT_EQ(taken.count(u'\n'), all.count(u'\n'));
    EXPECT_EQ(taken.indexOf("\n\n"), -1);
    EXPECT_EQ(Sjis::foreign(taken), -1);
}

TEST(ForeignText, WhatIsCopiedHereComesBackAsItWas)
{
    QString page;
    for (char16_t c = ' '; c < 0xFFFF; ++c)
        if (c != QChar::Nbsp && Sjis::foreign(QString(QChar(c))) < 0)
            page += Sjis::decode(Sjis::encode(QString(QChar(c))));
    page += "10ｍ\uE565 m\uE565";
    Clipboard::setText(page);
    EXPECT_EQ(Clipboard::text(), page);

    Clipboard::setText("10ｍ\uE565 cm\uE565");
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "10㎥ cm³");
    QGuiApplication::clipboard()->setText(QGuiApplication::clipboard()->text()); // as a clipboard manager does
    EXPECT_EQ(Clipboard::text(), "10ｍ\uE565 cm\uE565");
}

TEST(ForeignText, ATextFileMayBeUtf8)
{
    const QString text = "土砂,㎥,1\r\n";
    EXPECT_EQ(ForeignText::taken(text.toUtf8()), Sjis::encode(u"土砂,ｍ\uE565,1\r\n"));
    EXPECT_EQ(ForeignText::taken("\xEF\xBB\xBF" + text.toUtf8()), Sjis::encode(u"土砂,ｍ\uE565,1\r\n"));
    for (const QString page : {"土砂,ｍ,1", "ｶﾞﾗｽ", "ﾃｽ", "a"})
        EXPECT_EQ(ForeignText::taken(Sjis::encode(page)), Sjis::encode(page)) << page.toStdString();
}
