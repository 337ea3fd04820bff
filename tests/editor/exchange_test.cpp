#include "print.h"

#include "document/documents.h"
#include "document/file/put_aside.h"
#include "document/formula_calls.h"
#include "document/pricing/tax.h"
#include "document/tax_texts.h"
#include "editor/exchange/line_store.h"
#include "editor/exchange/pasted_table.h"
#include "editor/exchange/record_import.h"
#include "editor/exchange/transfer_file.h"
#include "editor/rules/cover_fields.h"
#include "platform/values/sjis.h"
#include "shell/core/company.h"

#include <gtest/gtest.h>
#include <QRegularExpression>

using enum Side;

namespace {

QByteArray bytesOf(QString lines)
{
    return Sjis::encode(lines.replace(u'|', "\r\n"));
}

QString textOf(const QByteArray &bytes)
{
    return Sjis::decode(bytes).replace("\r\n", "|");
}

void fill(clsEstData &sheet, int line, const QString &name, const QString &unit, const Value &quantity,
          const Value &price, Side side = Estimate)
{
    sheet.Name(line, side, name);
    sheet.Unit(line, side, unit);
    sheet.peace(line, side, quantity);
    sheet.price(line, side, price);
}

QByteArray count(int coverFields)
{
    return "FACE=" + QByteArray::number(coverFields);
}

// "name/specification/unit/quantity/price/note" for each line, with its sheet behind it in brackets.
QString outline(const LineBlock &block, Side side = Estimate)
{
    QStringList lines;
    for (const LineBlock::Line &line : block.lines) {
        const SideCells &it = line.side[side];
        lines += QStringList{it.name, it.form, it.unit, it.peace.text(), it.price.text(), it.note}.join(u'/');
        if (line.below)
            lines.last() += u'[' + outline(*line.below, side) + u']';
    }
    return lines.join(u';');
}

struct Exchange : testing::Test, Documents {
    Exchange()
    {
        company = {};
        company.DosCompat = false;
    }

    // Two sheets deep, with a subtotal, a formula, awkward characters, a cut sheet, and three parts.
    std::unique_ptr<StoredEstimate> sample(int sizeClass = 2) const
    {
        auto document = created(sizeClass);
        document->cover.Face[Cover::Name] = "髙橋ビル";
        document->cover.Face[Cover::Received] = "1234567";
        document->cover.issueDate = {2008, 3, 7};
        clsEstData &items = document->estm(0);
        fill(items, 1, "仮設", "式", 1, 0);
        clsEstData &details = document->estm(document->ItemPush(0, 1));
        fill(details, 1, "水盛 1,800 3/4\"", "㎡", 17, 380);
        fill(details, 1, "下請", "〃", 17, 77771, Cost);
        fill(details, 2, "経費", "％", 8, "=RL(-1,4)");
        details.Name(3, Estimate, "小計");
        details.Note(3, Cost, "77772");
        details.MidleTotal(3, 1);
        details.UnCalcLine(1, 1);
        details.hPriod(1, Estimate, "122");
        document->keepHeader(details.id);

        fill(items, 2, "別途", "式", 1, 0);
        clsEstData &apart = document->estm(document->ItemPush(0, 2));
        fill(apart, 1, "内密", "個", 2, 50);
        apart.hCut(1, true);
        apart.hPrint(1, 2);
        document->keepHeader(apart.id);
        items.price(2, Estimate, 999);

        RandomEdits::addParts(*document, 3);
        clsEstData &byParts = document->estm(document->estm(items.son(3)).son(1));
        fill(byParts, 1, "吹付", "㎡", 0, 100);
        for (int part = 1; part <= 3; ++part)
            byParts.Data(1, {DataColumn::Quantity, part}, Estimate, part * 10);
        byParts.Data(1, {DataColumn::Price, 2}, Cost, 77773);
        document->Account();
        return document;
    }

    QByteArray written(StoredEstimate &document, const TransferOptions &options = {.cost = true}) const
    {
        File file = File::output(transferPath);
        EXPECT_TRUE(DocumentTransfer(document, isReference).DataPrint(file, options));
        file.close();
        return File::content(transferPath);
    }

    bool readInto(StoredEstimate &document, const QByteArray &bytes) const
    {
        File::replace(transferPath, bytes);
        File file = File::binary(transferPath, File::Read);
        return DocumentTransfer(document, isReference).DataInput(file);
    }

    // A damaged text has no answer.
    std::optional<LineBlock> storeIn(const QByteArray &bytes) const
    {
        std::optional<LineBlock> block;
        tried([&] { block = LineStore::read(textFile(bytes)); });
        return block;
    }

    std::optional<TransferFile> transferIn(const QByteArray &bytes) const
    {
        std::optional<TransferFile> file;
        TextItems text{textFile(bytes)};
        tried([&] { file = TransferFile::read(text); });
        return file;
    }

    File textFile(const QByteArray &bytes) const
    {
        tried([&] { File::remove(transferPath); });
        File::binary(transferPath).put(1, bytes);
        return File::input(transferPath);
    }

    static LineBlock all(clsEstimate &document, int sheet = 0)
    {
        return *LineBlock::take(document, sheet, 1, clsEstData::lastLine);
    }

    const QString transferPath = "C:\\EST\\repair.txt";
    bool isReference = false;
};

}

TEST_F(Exchange, AnyDocumentComesBackFromItsTransferFileAndItsLineStore)
{
    for (unsigned seed = 1; seed <= 12; ++seed) {
        SCOPED_TRACE(seed);
        const auto document = sample(seed % 2 ? 2 : 12);
        RandomEdits(seed).edit(*document, 150);
        document->Account();
        const QString before = listed(*document);

        const auto received = created(1);
        ASSERT_TRUE(readInto(*received, written(*document, {.cost = true, .oldForm = seed % 3 == 0})));
        EXPECT_EQ(difference(before, listed(*received)), "");
        EXPECT_EQ(received->cover.issueDate, document->cover.issueDate);
        ASSERT_EQ(received->file.DataPut(), Result::Done);
        EXPECT_EQ(difference(before, listed(*opened())), "");
        File::remove(path + ".mit");

        const auto other = created(seed % 4 < 2 ? 2 : 12);
        other->cover = document->cover;
        const auto stored = storeIn(LineStore::write(all(*document), document->ex));
        ASSERT_TRUE(stored);
        ASSERT_EQ(stored->put(*other, 0, 1), LineRack::Done);
        EXPECT_EQ(difference(before, listed(*other)), "");
        EXPECT_EQ(other->Account(), Recalculation::Consistent);
    }
}

TEST_F(Exchange, LinesAreWorthTheSameInTheWordsOfAnyDocument)
{
    const UnitWords known[] = {{}, {"一式", "〃"}, {"式", "同上"}, {"", "〃"}, {"本", "="}, {"", "同上"}};
    const auto begin = [&](int sizeClass, const UnitWords &words) {
        auto document = created(sizeClass);
        document->flags.SetUnit = words.lumpSum;
        document->flags.SameUnit = words.ditto;
        return document;
    };
    for (unsigned seed = 1; seed <= 200 && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        RandomEdits random(seed, known[seed % 6]);
        const UnitWords &others = known[random.number(0, 5)];
        const auto document = begin(seed % 2 ? 2 : 12, known[seed % 6]);
        if (seed % 3 == 0)
            RandomEdits::addParts(*document, 1);
        random.edit(*document, 60);
        document->Account();
        const auto totals = [](const clsEstimate &of) {
            return generalText(of.Total(Estimate)) + u'/' + generalText(of.Total(Cost));
        };
        const QString before = totals(*document);

        const auto taken = begin(2, others), stored = begin(12, others), received = begin(1, others);
        const LineBlock block = all(*document);
        ASSERT_EQ(block.put(*taken, 0, 1), LineRack::Done);
        EXPECT_EQ(totals(*taken), before);
        ASSERT_EQ(storeIn(LineStore::write(all(*document), document->ex))->put(*stored, 0, 1), LineRack::Done);
        EXPECT_EQ(totals(*stored), before);
        ASSERT_TRUE(readInto(*received, written(*document)));
        EXPECT_EQ(totals(*received), before);
        ASSERT_TRUE(document->takeWords(others));
        EXPECT_EQ(totals(*document), before);
        const QString cells = listed(*document);
        EXPECT_EQ(document->Account(), Recalculation::Consistent);
        EXPECT_EQ(difference(cells, listed(*document)), "");
        EXPECT_EQ(totals(*document), before);
    }
}

TEST_F(Exchange, ADocumentIsTheSameInAnotherOfficeAndBackAgain)
{
    struct Office {
        int TaxRate;
        Rounding TaxRound;
        UnitWords words;
        EntryFormat entry;
    };
    const Office ours{100, Rounding::Down, {"式", "同上"}, {{"220", "//0"}, true, 3}},
        theirs{50, Rounding::HalfUp, {"一式", "〃"}, {{"//0", "110"}, false, 1}};
    const auto newIn = [&](const Office &office, int sizeClass) {
        company.TaxRate = office.TaxRate;
        company.TaxRound = office.TaxRound;
        auto document = created(sizeClass);
        document->flags.SetUnit = office.words.lumpSum;
        document->flags.SameUnit = office.words.ditto;
        document->cover.entry = office.entry;
        return document;
    };
    const auto worth = [](StoredEstimate &document) {
        CoverFields::taxAdjust(document);
        return generalText(document.Total(Estimate)) + '/' + document.cover.Face[Cover::Total];
    };
    // A line that had nothing but costs has no unit any more.
    static const QRegularExpression costCell("\\n[^\\n/]*/(1/|0/2)[^\\n]*");
    enum Road { WithCosts, WithoutCosts, AsFile };
    for (unsigned seed = 1; seed <= std::max(36u, unsigned(std::size(taxExamples))) && !HasFailure(); ++seed) {
        const Road road = Road(seed % 3);
        const int sizeClass = seed % 2 ? 2 : 12;
        const QString tax = taxExamples[seed % std::size(taxExamples)].text;
        SCOPED_TRACE(std::to_string(seed) + " with the tax text " + tax.toStdString());
        const auto document = newIn(ours, sizeClass);
        if (seed % 5 == 0)
            RandomEdits::addParts(*document, 1);
        RandomEdits(seed, ours.words).edit(*document, 120);
        clsEstData &items = document->estm(0);
        const int last = items.numEnd();
        fill(items, last + 1, "足場", "個", 10, 1000);
        fill(items, last + 1, "下請", "個", 10, 7777123, Cost);
        fill(items, last + 2, "諸経費", "％", 10, "=RL(-1,5)");
        fill(items, last + 3, "抹消", "個", 1, 5);
        document->estm(document->ItemPush(0, last + 3)).Name(1, Estimate, "抹消");
        document->cover.Face[Cover::Tax] = tax;
        document->Account();
        ASSERT_EQ(document->file.DataPut(), Result::Done);
        ASSERT_EQ(document->rack.remove(0, last + 3, 1), LineRack::Done);
        const QString sums = worth(*document);
        ASSERT_EQ(document->file.DataPut(), Result::Done);

        const auto arrives = [&](StoredEstimate &from, const Office &office) {
            const QByteArray bytes = road == AsFile ? File::content(path + ".mit") : written(from, {.cost = !road});
            EXPECT_FALSE(bytes.contains(Sjis::encode(u"抹消")));
            EXPECT_EQ(bytes.contains(Sjis::encode(u"下請")), road != WithoutCosts);
            EXPECT_EQ(bytes.contains("7777123"), road != WithoutCosts);
            auto received = newIn(office, 1);
            if (road == AsFile)
                return opened();
            EXPECT_TRUE(readInto(*received, bytes));
            EXPECT_EQ(received->cover.entry.priceLine, office.entry.priceLine);
            return received;
        };
        const auto there = arrives(*document, theirs);
        EXPECT_EQ(worth(*there), sums);
        EXPECT_EQ(there->estm(0).price(last + 2, Estimate).text(), "=RL(-1,5)");
        const auto back = arrives(*there, ours);
        EXPECT_EQ(worth(*back), sums);
        // What travels names its rate.
        document->cover.Face[Cover::Tax] = basEstimate::taxWithRate(company, document->cover);
        const auto cells = [&](StoredEstimate &of) {
            return road == WithoutCosts ? listed(of).remove(costCell) : listed(of);
        };
        EXPECT_EQ(difference(cells(*document), cells(*back)), "");
        File::remove(path + ".mit");
    }
}

TEST_F(Exchange, OnlyAnEnglishEstimateHandsOnEnglishNames)
{
    const auto source = created(2);
    fill(source->estm(0), 1, "床", "個", 1, 100);
    source->estm(0).Name(1, Cost, "1300yen");
    for (const bool isEnglish : {false, true}) {
        source->flags.mEnglish = isEnglish;
        const auto target = created(2);
        target->flags.mEnglish = true;
        all(*source).put(*target, 0, 1);
        storeIn(LineStore::write(all(*source), source->ex))->put(*target, 0, 2);
        for (const int line : {1, 2})
            EXPECT_EQ(target->estm(0).Name(line, Cost), isEnglish ? "1300yen" : "[1300yen]");
    }
}

TEST_F(Exchange, ATransferFileHasItsFixedForm)
{
    const auto document = created(3);
    fill(document->estm(0), 1, "a,\"b\"\\\t", "個", 2, "=250*1");
    fill(document->estm(0), 1, "", "〃", 2, 200, Cost);
    document->cover.Face[Cover::Total] = "1500";
    const QString cover = "|//0//0 1//000 000 //0" + QString(Cover::Total, u'|') + "1,500" +
                          QString(Cover::fields - Cover::Total + 1, u'|') + "EX2|1,7|";
    EXPECT_EQ(textOf(written(*document)), "Quillon Estimate Data|" + count(Cover::fields) +
                                              "| 3  1 500,400|NullNullNull 29 " + cover +
                                              R"("a\c\db\d\\\t","","個","2","=250*1","500","",""|)"
                                              R"("","","〃","2","200","400","",""|)");
    document->cover.issueDate = {2008, 12, 1};
    EXPECT_EQ(textOf(written(*document, {.oldForm = true, .withProcess = true})),
              "QUILLON ESTIMATE DATA|" + count(Cover::fields) + "| 3  1 500| 8  12  1  29 " + cover +
                  "a,\"b\"\\ ||個| 2 | 250 | 500 |||||||||||");
}

TEST_F(Exchange, WhatWasPaidOfABillGoesAlong)
{
    const Payments bill{.total = 3'300'000, .before = 1'100'000, .paid = 1'100'000};
    const auto document = created(2), received = created(2);
    document->cover.agree(bill);
    ASSERT_TRUE(readInto(*received, written(*document)));
    EXPECT_EQ(received->cover.payments(), bill);
}

TEST_F(Exchange, WhatIsKeptBackIsNotInTheFile)
{
    const auto document = sample();
    document->estm(document->estm(0).son(1)).price(1, Estimate, "=RL(+0,4,1)*1.5");
    document->estm(document->estm(0).son(1)).price(2, Estimate, "=1191*1.3");
    document->Account();
    const QByteArray bytes = written(*document, {});
    for (const QString &secret :
         QStringList{"7777", "*1.5", "1191", "下請", "内密", generalText(document->Total(Cost))})
        EXPECT_FALSE(textOf(bytes).contains(secret)) << secret.toStdString();
    const auto received = created(2);
    ASSERT_TRUE(readInto(*received, bytes));
    EXPECT_EQ(received->Total(Estimate), document->Total(Estimate));
    EXPECT_EQ(received->Total(Cost), 0);
    EXPECT_EQ(received->estm(received->estm(0).son(1)).MidleTotal(3), 1);
    EXPECT_EQ(received->estm(received->estm(0).son(1)).UnCalcLine(1), 1);

    ASSERT_TRUE(readInto(*received, written(*document, {.cost = true, .noPrices = true})));
    EXPECT_EQ(received->Total(Estimate), 0);
    EXPECT_EQ(received->Total(Cost), 0);
}

TEST_F(Exchange, AFormulaThatTellsNoCostsGoesAlong)
{
    struct {
        const char *price;
        bool goesAlong;
    } const cases[] = {
        {"=RL(-1,5)", true},          {"=rl(1,5,0)+RL(1,4)", true},
        {"=RL(-1,5)*0.1", true},      {"=ROUND(0.1*RL(-1,5),2)", true},
        {"=RL(-1,5)/1.3*1.1", false}, {"=RL(-1,5)+1191*1.3", false},
        {"=1191*1.3", false},         {"=1191", false},
        {"=RL(1,5,1)*1.3", false},    {"=-RL(-1,5)#1000", true},
    };
    const auto sent = [&](const QString &price) {
        const auto document = created(2);
        fill(document->estm(0), 1, "足場", "個", 10, 1000);
        fill(document->estm(0), 1, "", "個", 10, 700, Cost);
        fill(document->estm(0), 2, "諸経費", "％", 10, price);
        document->Account();
        const auto received = created(2);
        EXPECT_TRUE(readInto(*received, written(*document, {})));
        EXPECT_EQ(received->Total(Estimate), document->Total(Estimate))
            << price.toStdString() << ": It comes to something else where there are no costs.";
        return received->estm(0).price(2, Estimate);
    };
    for (const auto &[price, goesAlong] : cases)
        EXPECT_EQ(sent(price).isText(), goesAlong) << price;
    for (const QString &price : formulaCalls({"", "1", "5"}))
        sent(price);
}

TEST_F(Exchange, TheReceiverIsToldWhatIsNotAsItWasSent)
{
    const auto document = sample(), received = created(2);
    Answers answers;
    received->messages = &answers;
    const QByteArray whole = written(*document);
    ASSERT_TRUE(readInto(*received, whole));
    EXPECT_TRUE(answers.told.isEmpty());

    ASSERT_TRUE(readInto(*received, QByteArray(whole).replace("\"380\"", QByteArray("\"\0\0\0\"", 5))));
    ASSERT_EQ(answers.told.size(), 1);
    EXPECT_TRUE(answers.told[0].contains("1行の金額が、元の金額と違います。\r　仮設　"))
        << answers.told[0].toStdString();
    ASSERT_TRUE(readInto(*received, QByteArray(whole).replace("\\c800", QByteArray("\\c8\0\0", 5))));
    EXPECT_EQ(answers.told.size(), 2);
}

TEST_F(Exchange, WhatADocumentWasBeforeItWasReplacedCanBeRestored)
{
    ASSERT_EQ(sample()->file.DataPut(), Result::Done);
    const QString file = path + ".mit";
    const QByteArray before = File::content(file);
    const auto document = opened();
    ASSERT_TRUE(readInto(*document, written(*document, {})));
    ASSERT_EQ(document->file.DataPut(), Result::Done);
    EXPECT_FALSE(File::content(file).contains("7777"));
    const QStringList kept = PutAside::of(file, file);
    ASSERT_EQ(kept.size(), 1);
    EXPECT_EQ(File::content(kept[0]), before);
}

TEST_F(Exchange, OldStyleDocumentsHaveALayoutOfTheirOwn)
{
    const QString lines = "仮設|240,300, 1 |水盛|平部|㎡|2,150,2, 120 |値引|0,-50, 0 |";
    const QString head =
        "Quillon Estimate Data|" + count(Cover::fields) + "| 0  2 250,240| 1999  1  2  29 |//0//0 1//000 000 //0|";
    const auto document = created(2);
    ASSERT_TRUE(readInto(*document, bytesOf(head + QString(Cover::fields, u'|') + lines)));
    EXPECT_EQ(outline(all(*document)), "仮設//式/1/300/[水盛/平部/㎡/2/150/];値引//〃/1/-50/");
    EXPECT_EQ(textOf(written(*document)), head + QString(Cover::fields, u'|') + lines);

    const QString oneItem =
        QString(head).replace(" 0  2 ", " 0  1 ") + QString(Cover::fields, u'|') + "仮設|0,300, 1 |水盛||㎡|";
    EXPECT_TRUE(readInto(*document, bytesOf(oneItem + "2,150|")));
    EXPECT_FALSE(readInto(*document, bytesOf(oneItem + "2,15")));

    company.DosCompat = true; // Nobody could enter so many lines here.
    const QString longItem =
        QString(oneItem).replace(", 1 |水盛||㎡|", ", 60 |") + QString("a|||1,5,0,0|").repeated(60);
    ASSERT_TRUE(readInto(*document, bytesOf(longItem)));
    EXPECT_EQ(document->Total(Estimate), 300);
    EXPECT_EQ(document->estm(document->estm(0).son(1)).numEnd(), 60);
}

TEST_F(Exchange, ADamagedTransferFileLeavesTheDocumentAsItWas)
{
    const auto document = sample();
    const QString before = listed(*document);
    Answers answers;
    document->messages = &answers;
    const QByteArray whole = written(*document);
    const QByteArray one = count(Cover::fields), less = count(Cover::fields - 1), more = count(Cover::fields + 1);
    const std::pair<QByteArray, QByteArray> falsehoods[] = {{one, less},         {one, more},
                                                            {one, count(-1)},    {"\n 2  3 ", "\n 10  3 "},
                                                            {"\n3,7", "\n2,7"},  {"\n3,7", "\n30000,7"},
                                                            {"\n3,7", "\n-3,7"}, {"\n3,7", "\n3,8"},
                                                            {"\n3,7", "\n3,11"}, {"\n4,19", "\n4,2000000003"},
                                                            {"\n3,7", "\n3"}};
    for (const auto &[right, wrong] : falsehoods) {
        const qsizetype at = whole.indexOf(right);
        ASSERT_GE(at, 0) << right.data();
        EXPECT_FALSE(readInto(*document, QByteArray(whole).replace(at, right.size(), wrong))) << wrong.data();
    }
    EXPECT_EQ(answers.told.size(), std::ssize(falsehoods));
    EXPECT_EQ(difference(before, listed(*document)), "");
    EXPECT_EQ(document->flags.GFLAG, FileState::Sound);
}

TEST_F(Exchange, NoCutAndNoDamageGetsPastTheReaders)
{
    const auto document = sample();
    const QByteArray store = LineStore::write(all(*document), document->ex);
    const QByteArray transfers[] = {written(*document), written(*document, {.cost = true, .oldForm = true})};
    const auto cuts = [](const QByteArray &text) {
        QList<QByteArray> shorter;
        for (qsizetype end = 0; end <= text.lastIndexOf('\n', -2); end += 7)
            shorter += text.left(end);
        return shorter << text.left(text.lastIndexOf('\n', -2) + 1);
    };
    for (const QByteArray &cut : cuts(store))
        EXPECT_FALSE(storeIn(cut)) << cut.size();
    for (const QByteArray &whole : transfers)
        for (const QByteArray &cut : cuts(whole) + QList{whole.chopped(3)})
            EXPECT_FALSE(transferIn(cut)) << cut.size();

    RandomEdits random(5);
    const auto damaged = [&](QByteArray text) {
        for (int times = 0; times < 3; ++times)
            text[random.number(0, int(text.size()) - 1)] = "0179Bb<=,\"\r -\x85"[random.number(0, 13)];
        return text;
    };
    for (int round = 0; round < 150; ++round) {
        const auto target = created(round % 3 ? 2 : 12);
        const QByteArray bytes = damaged(transfers[round % 2]);
        if (const auto file = transferIn(bytes))
            file->replace(*target);
        if (const auto block = storeIn(damaged(store)))
            block->put(*target, 0, 1);
    }
}

TEST_F(Exchange, TheReaderStopsBeforeTheProcessChartAndKeepsTextsOnlyInReferences)
{
    const auto document = created(2);
    fill(document->estm(0), 1, "足場", "個", 2, "別途");
    File::replace(transferPath, written(*document, {.withProcess = true}) + "[PROCESS]\r\nchart\r\n");
    for (const char *price : {"別途", "0"}) {
        isReference = *price != '0';
        File file = File::binary(transferPath, File::Read);
        ASSERT_TRUE(DocumentTransfer(*document, isReference).DataInput(file));
        EXPECT_EQ(file.get(file.position(), 9), "[PROCESS]");
        EXPECT_EQ(document->estm(0).price(1, Estimate).text(), price);
    }
}

TEST_F(Exchange, ALineStoreHasItsFixedForm)
{
    const auto document = created(12);
    fill(document->estm(0), 1, "土工", "式", 1, 0);
    document->estm(0).Unit(2, Estimate, "〃");
    document->estm(0).Name(2, Estimate, "二\r\n行");
    fill(document->estm(document->ItemPush(0, 2)), 1, "根切", "個", 2, -5);
    EXPECT_EQ(textOf(LineStore::write(*LineBlock::take(*document, 0, 2, 1), document->ex)),
              "EX2|1,7|二  行||式| 1 |-10 |-10 ||00//000|||| 1 ||||00//0|1,7|根切||個| 2 |-5 |-10 |||||||||||");
    EXPECT_EQ(outline(*storeIn(bytesOf(" 1 |a|b|c| 2 | 3 | 4 | 5 |")), Cost), "///4/5/");
}

TEST_F(Exchange, LinesKeepTheirSumsBetweenSheetsWithAndWithoutParts)
{
    const auto document = sample();
    const int head = document->estm(0).son(3);
    clsEstData &byParts = document->estm(document->estm(head).son(1));
    const Money total = document->Total(Estimate);

    ASSERT_EQ(LineBlock::take(*document, byParts.id, 1, 1)->put(*document, 0, 99), LineRack::Done);
    EXPECT_EQ(document->Total(Estimate), total + 6000);

    const LineBlock withoutParts = *LineBlock::take(*document, 0, 3, 2);
    byParts.Bpos(2);
    ASSERT_EQ(withoutParts.put(*document, byParts.id, 1), LineRack::Done);
    EXPECT_FALSE(byParts.hasSheetBelow(1)); // A part head has no place below another.
    EXPECT_EQ(document->estm(head).LTotal(1, Estimate), 1000);
    EXPECT_EQ(document->estm(head).LTotal(2, Estimate), 2000 + 2 * 6000);

    const LineBlock ofThreeParts = *LineBlock::take(*document, byParts.id, 3, 1);
    document->rack.insert(head, 4, 1);
    ASSERT_EQ(ofThreeParts.put(*document, byParts.id, 1), LineRack::Done);
    EXPECT_EQ(byParts.Data(1, {DataColumn::Price, 4}, Estimate), Value(100));
    EXPECT_EQ(document->Account(), Recalculation::Consistent);
}

TEST_F(Exchange, ALineWhoseSheetWouldLieTooDeepKeepsItsFigures)
{
    const auto document = sample();
    const LineBlock lines = all(*document);
    const auto shallow = created(2);
    shallow->flags.EstDepth = 1;
    ASSERT_EQ(lines.put(*shallow, 0, 1), LineRack::Done);
    EXPECT_EQ(shallow->UboundEstm(), 0);
    EXPECT_EQ(shallow->estm(0).Style(1, Estimate), "");
    EXPECT_EQ(shallow->Total(Estimate), document->Total(Estimate));
}

TEST_F(Exchange, EnglishTextsTravelWithoutTheCosts)
{
    const auto document = created(2);
    fill(document->estm(0), 1, "足場", "㎡", 17, 380);
    fill(document->estm(0), 1, "Scaffold [1300yen]", "m2", 17, 77771, Cost);
    EXPECT_FALSE(written(*document, {}).contains("Scaffold"));
    document->flags.mEnglish = true;
    const QByteArray text = written(*document, {});
    EXPECT_TRUE(text.contains("Scaffold"));
    EXPECT_TRUE(text.contains("m2"));
    EXPECT_FALSE(text.contains("1300yen") || text.contains("77771"));

    const auto received = created(2), back = created(2);
    ASSERT_TRUE(readInto(*received, text));
    ASSERT_TRUE(readInto(*back, written(*received, {.withProcess = true})));
    EXPECT_TRUE(back->flags.mEnglish);
    EXPECT_EQ(back->estm(0).Name(1, Cost), "Scaffold");
}

TEST_F(Exchange, ALineKeepsItsFiguresWhereASheetOfItsLengthHasNoRoom)
{
    const auto old = created(0);
    LineBlock block;
    block.lines.emplace_back().side.estimate = {.name = "仮設", .peace = 1, .price = 500};
    block.lines[0].below = std::make_unique<LineBlock>();
    block.lines[0].below->lines.resize(251);
    QStringList left;
    EXPECT_EQ(block.put(*old, 0, 1, {.leaves = [&](const QString &name, const QString &) { left += name; }}),
              LineRack::Done);
    EXPECT_EQ(left, QStringList("仮設"));
    EXPECT_EQ(old->Total(Estimate), 500);
}

TEST_F(Exchange, APastedTableBecomesLines)
{
    // clang-format off
    const std::pair<QString, QString> cases[] = {
        {"名前\t規格\t5\t個\r\n",                         "名前/規格/個/5/0/"},
        {"a \t\t㎡\t1,200.5 \t\\3,000\t\t備考\tx\r\n",  "a//㎡/1200.5/3000/備考 x"},
        {"a\t\t個\t5\t\t10,000\r\n",                      "a//個/5/2000/"},
        {"a\t\t％\t8\t\t400\r\nb\t\t〃\t4\t\t400\r\n",    "a//％/8/5000/;b//％/4/10000/"},
        {"値引\t\t式\t\t\t▲8,000 \r\n",                  "値引//式/1/-8000/"},
        {"管\t3/4\"\t本\t２\t=1+1\r\nb\t1\"\r\n",         "管/3/4\"/本/2/=1+1/;b/1\"//0/0/"},
        {"\"a\r\n\"\"b\"\"\"\t\"c\td\"\t\"e\r\n",         "a \"b\"/c d/\"e/0/0/"},
        {"名称\t内容\t単位\t数量\r\n\r\n",                "名称/内容/単位/数量/0/"},
        {"足場\t\t1式\t\t\t300\r\n塗装\t\t式\t\t70\t70\r\n", "足場//式/1/300/;塗装//式/1/70/"},
        {"経費\t\t式\t10%\t500\t50\r\n運搬\t\t式\t3\t200\r\n", "経費//式/1/50/;運搬//式/1/600/"},
        {"経費\t\t％\t10%\t500\r\n壁\t\t㎡\t12㎡\t5\r\n", "経費//％/10/500/;壁//㎡/12/5/"},
        {"運搬\t\t\t式\t5\t5\r\n",                        "運搬//式/1/5/"},
        {"a\t\t個\t3\t10\t30\r\nb\t\t個\t2\t5\t10\r\n小計\t\t\t\t\t40\r\n値引\t\t\t\t\t▲4\r\n",
         "a//個/3/10/;b//個/2/5/;小計///0/0/;値引//式/1/-4/"},
        {"名 称\t数量\t単位\t単価（円）\t金額(税抜)\r\na\t5\t個\t2\t10\r\n", "a//個/5/2/"},
        {"a\tb\r\nc\td",                                  "a/b//0/0/;c/d//0/0/"},
        {"a\tb",                                          "a/b//0/0/"},
        {"a\t\r\nb\t\"c\r\nd\"",                          "a///0/0/;b/c d//0/0/"},
        {"a\t\r\n ",                                      "a///0/0/"},
    };
    // clang-format on
    const auto document = created(2);
    for (const auto &[text, lines] : cases)
        EXPECT_EQ(outline(PastedTable(text, document->estm(0), 1, [](const QString &, int) { return 1; }).lines()),
                  lines);
}

TEST(Records, BecomeLines)
{
    using enum ImportSettings::Target;
    using enum ImportSettings::Split;
    struct Case {
        ImportSettings settings;
        QString text;
        QString lines;
        Side side = Side::Estimate;
    };
    // clang-format off
    const Case cases[] = {
        {{.split = Commas, .headingLines = 1, .targets = {Name, Name, Quantity, Amount}},
         "見出し|a\tb,c ,,1000|dd,,5,\"10,000\"\ne",
         "a.b c///1/1000/;dd///5/2000/;e///0/0/"},
        {{.split = Widths, .targets = {Name, Unit, Price}, .widths = {2, 3, 5}, .decimals = 1, .replacements = {{"m2", "㎡"}}},
         "型枠 ｍ２12.35|\x1A",
         "型枠//㎡/0/12.4/"},
        {{.targets = {Name, Unit, Quantity, Price, CostPrice}, .copyQuantity = true, .copyPrice = true},
         "aa  本 2 30 20|bb 本 1 5",
         "///2/20/;///1/5/", Side::Cost},
        {{.split = Commas, .targets = {Group, Name, Price}, .replacements = {{"土工", "土工事"}}},
         "1,土工,|1-1,根切,5|2,建具,|12,埋戻,6|,諸経費,7|",
         "土工事//式/1/0/[根切///0/5/;埋戻///0/6/];建具//式/1/0/[];諸経費///0/7/"},
        {{.split = Commas, .targets = {Group, Name}},
         "A1,x|A2,y|A1,z|",
         "A1//式/1/0/[x///0/0/;z///0/0/];A2//式/1/0/[y///0/0/]"},
        {{.headingLines = 3, .targets = {Name}}, "見出し|", ""},
    };
    // clang-format on
    const auto goesOn = [](int, int) { return true; };
    for (const Case &each : cases)
        EXPECT_EQ(outline(*importedLines(bytesOf(each.text), each.settings, {}, {}, goesOn), each.side), each.lines);
}
