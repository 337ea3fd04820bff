#include "estimates.h"
#include "print_room.h"
#include "print_server.h"
#include "worlds.h"
#include "document/tax_texts.h"

#include "document/data/english.h"
#include "document/formats/built_in_formats.h"
#include "document/pricing/claim.h"
#include "document/pricing/tax.h"
#include "document/view/sheet_table.h"
#include "printing/estimate/cover_texts.h"
#include "printing/estimate/estimate_layout.h"
#include "printing/estimate/part_table_layout.h"
#include "shell/core/company.h"
#include "shell/text/text_conversion.h"

#include <QRegularExpression>
#include <set>

using namespace basEstimate;
using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;
using testing::Not;

namespace {

using Row = QList<Page::Text>;

struct Estimate : PrintRoom {
    clsEstimate document;
    PrintFormat form = builtInFormat(standardA4, DocumentKind::Estimate);
    PrintOptions options;
    QScopedValueRollback<Company> firm{company, {.CompanyData = {"見本建設", "東京都"}}};

    QString &face(Cover::Field field) { return document.cover.Face[field]; }
    std::optional<Printout> run() { return PrintOut({document}, form, options, {.name = "PDF"}); }
    QList<Page> pages() { return run().value().pages; }
    QStringList cover() { return textsOf(pages().first()); }

    // Of all pages, those that match.
    QStringList texts(const QString &pattern = {})
    {
        QStringList all;
        for (const Page &page : pages())
            all += textsOf(page).filter(QRegularExpression(pattern));
        return all;
    }
    QStringList sheetTitles() { return texts("^ [0-9A-Z.]+   L").replaceInStrings(QRegularExpression("^ |   .*"), ""); }

    // Below the breakdown's line a sheet of parts, and below those one of two lines. Only part 1 has the first.
    clsEstData &addParts(int line, int parts)
    {
        clsEstData &head = addSheet(document, document.estm(0), line, QString::number(line));
        head.hBui(PartMark::Head);
        document.keepHeader(head.id);
        EXPECT_EQ(document.rack.insert(head.id, 1, parts), LineRack::Done);
        for (int part = 1; part <= parts; ++part)
            head.Name(part, Side::Estimate, QString("棟%1").arg(part));
        clsEstData &sheet = document.estm(document.ItemPush(head.id, 1));
        fillLine(sheet, 1, "one", 3, 100);
        for (int part = 1; part <= parts; ++part) {
            sheet.Bpos(part);
            fillLine(sheet, 2, "all", part + 1, 100);
        }
        return sheet;
    }
};

void expectTidy(const Page &page)
{
    const QList<Page::Text> texts = page.texts();
    const QRectF printable(QPointF(), page.printable().size());
    std::vector<QRectF> boxes;
    for (const Page::Text &text : texts) {
        const QRectF box = text.box().adjusted(0.02, 0.02, -0.02, -0.02);
        EXPECT_TRUE(printable.contains(box)) << text.text.toStdString();
        for (size_t other = 0; other < boxes.size(); ++other)
            if (boxes[other].intersects(box))
                ADD_FAILURE() << text.text.toStdString() << " lies on " << texts[qsizetype(other)].text.toStdString();
        boxes.push_back(box);
    }
    for (const Page::Stroke &stroke : page.strokes())
        for (const QPointF &point : stroke.points)
            EXPECT_TRUE(printable.contains(point));
}

// The texts of a page between one level rule and the next, from the top down.
QList<Row> rowsOf(const Page &page)
{
    const QList<Page::Stroke> strokes = page.strokes();
    QMap<qsizetype, Row> rows;
    for (const Page::Text &text : page.texts())
        rows[std::ranges::count_if(strokes, [middle = text.box().center().y()](const Page::Stroke &stroke) {
            return stroke.points[0].y() == stroke.points[1].y() && stroke.points[0].y() < middle;
        })] += text;
    return rows.values();
}

// All lines that a run can print, in its order.
struct PrintedLines {
    clsEstimate &document;
    const PrintOptions &options;
    QStringList names = {}, withoutAmount = {};

    void read()
    {
        if (options.breakdown)
            addLines(document.estm(0), "");
        if (options.details)
            addSheetsBelow(document.estm(0), "");
    }
    void addLines(const clsEstData &sheet, const QString &path)
    {
        const auto isWorth = [&](int line, Side side) { return sheet.LTotal(line, side) != Money(); };
        for (int line = 1; line <= sheet.numEnd(); ++line) {
            names += path + QString::number(line);
            if (!sheet.holdsTextOnly(line, 0) &&
                !(options.costs != CostMode::CostOnly && isWorth(line, Side::Estimate)) &&
                !(options.showsCosts() && isWorth(line, Side::Cost)))
                withoutAmount += names.last();
            if (sheet.LPrint(line) == 1)
                addLines(document.estm(sheet.son(line)), names.last() + '-');
        }
    }
    void addSheetsBelow(const clsEstData &sheet, const QString &path)
    {
        for (int line = 1; line <= sheet.numEnd(); ++line) {
            if (sheet.son(line) < 0)
                continue;
            const QString own = path + QString::number(line) + '-';
            if (sheet.LPrint(line) == 0)
                addLines(document.estm(sheet.son(line)), own);
            addSheetsBelow(document.estm(sheet.son(line)), own);
        }
    }
};

// What somebody typed there, changed as the work says.
void changeFigures(clsEstimate &document, DataColumn::Kind kind, std::initializer_list<Side> sides,
                   const std::function<double(double)> &work, int sheet = 0)
{
    for (int line = 1; line <= document.estm(sheet).numEnd(); ++line) {
        clsEstData &its = document.estm(sheet);
        // What lies below a counted line makes the price of one.
        const bool isCounted = kind == DataColumn::Quantity && its.peace(line, Side::Estimate).money() != 1;
        if (its.son(line) >= 0 && !isCounted)
            changeFigures(document, kind, sides, work, its.son(line));
        else
            for (const Side side : sides)
                its.Data(line, {kind}, side, work(its.Data(line, {kind}, side).number()));
    }
}

// All sums that a paper may name beside those of its lines: what the lists say that it asks for, with and without its
// tax, and how the job stands. The sheets are always those of the whole job.
std::set<Money> sumsOf(clsEstimate &document, const PrintOptions &options, bool isCover)
{
    const Payments job = document.cover.payments();
    const BySide<Money> lines{document.Total(Side::Estimate), document.Total(Side::Cost)};
    Payments asked{.total = job.total};
    if (isCover && options.thisTime && job.isInParts())
        asked = {.total = job.total, .before = job.received(), .later = job.later};
    const Claim claim = Claim::of(company, DocumentKind::Bill, document.cover.Face, asked, lines);
    std::set<Money> sums{claim.amount, claim.net, claim.amount - claim.net, floor(lines.estimate)};
    if (job.isInParts())
        sums.insert({job.total, job.received(), job.open(), job.later});
    if (options.showsCosts())
        sums.insert({floor(lines.cost), floor(lines.estimate) - floor(lines.cost)});
    return sums;
}

// Reads the sheets as a customer with a calculator would.
struct Reader {
    double amountsEnd = 0; // millimetres
    std::set<Money> known = {};
    bool isForCustomer = true; // Else rows of costs and profits stand between those of the lines.
    QStringList names = {};
    Money sum = 0;
    int totals = 0;

    void read(const Row &row)
    {
        static const QRegularExpression name("^(\\.*)[LE]([0-9-]+)");
        Money amount;
        QRegularExpressionMatch line;
        bool isTotal = false;
        QStringList figures;
        for (const Page::Text &text : row) {
            figures += text.text;
            if (std::abs(text.box().right() - amountsEnd) < 1)
                amount = toMoney(text.text).value_or(0);
            if (text.text.contains(name))
                line = name.match(text.text);
            isTotal |= text.text.contains("   計");
        }
        if (isTotal) {
            EXPECT_EQ(std::exchange(sum, 0), amount);
            ++totals;
        }
        else if (!line.hasMatch() && isForCustomer) {
            readSums(figures);
        }
        if (!line.hasMatch() || names.endsWith(line.captured(2))) // That is the second row of a line.
            return;
        names += line.captured(2);
        if (line.captured(1).isEmpty())
            sum += amount;
    }
    void readSums(const QStringList &texts) const
    {
        static const QRegularExpression figure(R"(-?\d{1,3}(,\d{3})+)");
        for (const QString &text : texts)
            for (const QRegularExpressionMatch &each : figure.globalMatch(basQuillon::Z2A(text)))
                EXPECT_TRUE(known.contains(*toMoney(each.captured())))
                    << text.toStdString() << " is neither what cover and lists ask for nor its tax: see Claim.";
    }
};

}

// The compiler asks for each new option here. A range has a test of its own.
static PrintOptions optionsAtRandom(std::mt19937 &random)
{
    PrintOptions options;
    auto &[cover, breakdown, details, firstSheet, lastSheet, firstDetailPage, pagePerItem, rowPitch, rules,
           skipZeroQuantities, thisTime, userFormat, honorific, blank, costs, language] = options;
    for (bool *choice :
         {&cover, &breakdown, &details, &pagePerItem, &rules, &skipZeroQuantities, &thisTime, &userFormat})
        *choice = random() % 2 == 0;
    breakdown |= !cover && !details;
    firstDetailPage = 1 + int(random() % 9);
    rowPitch = 5 + int(random() % 4);
    honorific = std::array{"自動", "様", "なし"}[random() % 3];
    blank = BlankFigures(random() % 5);
    costs = CostMode(random() % 4);
    language = Language(random() % 3);
    return options;
}

TEST_F(Estimate, RandomDocumentsArePrintedWholeAndTidy)
{
    std::mt19937 random(16);
    for (int round = 0; round < 60; ++round) {
        SCOPED_TRACE(round);
        document.InitAll();
        writeAsOfficesDo(document.cover.Face, round);
        face(Cover::Name) = QString(1 + round % 24 * 3, u'名');
        face(Cover::Customer) = QString(round % 24 * 2, u'客');
        face(Cover::Tax) = std::array{"外税 税率10%", "内税 税率8%", "税抜", ""}[random() % 4];
        fillAtRandom(document, document.estm(0), random);
        const Money total = coverTotal(company, document.cover, document.Total(Side::Estimate)).total;
        const auto part = [&] { return trunc(total * int(random() % 4) / 10); };
        document.cover.agree({.total = total, .before = part(), .later = part(), .paid = part()});
        options = optionsAtRandom(random);
        options.blank = BlankFigures(round % 5);
        options.costs = CostMode(round % 4);
        const bool onA4 = options.userFormat || round % 2 == 0;
        form = builtInFormat(onA4 ? standardA4 : standardB5, DocumentKind::Estimate);
        const double units = options.costs == CostMode::SideBySide ? (onA4 ? 82 : 72) : (onA4 ? 109 : 99);
        Reader reader{(onA4 ? 9 : 11) + units * 2.116, sumsOf(document, options, false), !options.showsCosts()};
        if (options.cover)
            Reader{.known = sumsOf(document, options, true)}.readSums(cover());

        for (const Page &page : pages())
            expectTidy(page);
        const QString printed = texts().join(u'\n');
        EXPECT_FALSE(printed.contains(u'#'));
        {
            const SixWeeksLater later;
            EXPECT_EQ(difference(texts().join(u'\n'), printed), "") << "It reads otherwise when it is printed again.";
        }
        const bool hasRules = std::exchange(options.rules, true); // They tell the reader where a row ends.
        for (const Page &page : pages().mid(options.cover))
            for (const Row &row : rowsOf(page))
                reader.read(row);
        PrintedLines lines{document, options};
        lines.read();
        lines.names.removeIf(
            [&](const QString &line) { return lines.withoutAmount.contains(line) && !reader.names.contains(line); });
        EXPECT_EQ(reader.names, lines.names) << "A line with an amount, or a heading, is left out.";
        EXPECT_EQ(reader.totals > 0, options.breakdown || options.details);

        options.rules = hasRules;
        if (!options.showsCosts()) {
            changeFigures(document, DataColumn::Price, {Side::Cost}, [](double cost) { return 3000 - cost; });
            EXPECT_EQ(difference(texts().join(u'\n'), printed), "") << "It tells the customer something about costs.";
        }
        if (options.costs == CostMode::CostOnly) {
            for (const DataColumn::Kind kind : {DataColumn::Quantity, DataColumn::Price})
                changeFigures(document, kind, {Side::Estimate}, [](double sold) { return sold * 3; });
            EXPECT_EQ(difference(texts().join(u'\n'), printed), "") << "It mixes what is sold into what is bought.";
        }
        using enum BlankFigures;
        if (options.blank == None || options.comparesCosts()) // The rates there depend on all figures.
            continue;
        if (options.blank == Quantities || options.blank == All) // The price of a single piece is never printed.
            changeFigures(document, DataColumn::Quantity, {Side::Estimate, Side::Cost},
                          [](double quantity) { return quantity == 1 ? quantity : quantity * 10; });
        if (options.blank == Prices || options.blank == All)
            changeFigures(document, DataColumn::Price, {Side::Estimate, Side::Cost},
                          [](double price) { return price * 10; });
        company.TaxRate = 130 - company.TaxRate;
        EXPECT_EQ(difference(texts().join(u'\n'), printed), "") << "It shows a figure that is to be left blank.";
    }
}

TEST_F(Estimate, ARangePrintsExactlyItsSheetsAndNoBlankPage)
{
    fillEvenly(document, document.estm(0), {5, 2, 2});
    options = {.cover = false, .breakdown = false, .firstSheet = "3-2", .lastSheet = "4", .pagePerItem = true};
    EXPECT_THAT(sheetTitles(), ElementsAre("3.2", "4", "4.1", "4.2"));
    EXPECT_EQ(pages().size(), 4);

    document.flags.TopAbc = true;
    options.firstSheet = "";
    options.lastSheet = "b-1";
    EXPECT_THAT(sheetTitles(), ElementsAre("A", "A.1", "A.2", "B", "B.1"));

    document.estm(0).LPrint(1, 2);
    EXPECT_THAT(sheetTitles(), ElementsAre("B", "B.1"));
    options.costs = CostMode::CostOnly;
    EXPECT_THAT(sheetTitles(), ElementsAre("A", "A.1", "A.2", "B", "B.1"));
}

TEST_F(Estimate, ASheetBearsTheNumberThatItsLineHas)
{
    fillEvenly(document, document.estm(0), {5, 2, 1});
    options = {.cover = false, .skipZeroQuantities = true};
    document.flags.TopAbc = true;
    document.estm(0).LNumbering(1, false);
    for (const Side side : bothSides)
        document.estm(0).peace(3, side, 0);
    EXPECT_THAT(texts("^[A-E]$"), ElementsAre("A", "B", "C"));
    EXPECT_THAT(texts("^ .*L[1-5]$"), ElementsAre(" L1", " A   L2", " B   L4", " C   L5"));
    EXPECT_THAT(texts("^ .*L2-."), ElementsAre(" A.1   L2-1", " A.2   L2-2"));
    for (const auto &[first, last, sheets] : {std::tuple("B", "B", " B   L4"),
                                              {"C", "C", " C   L5"},
                                              {"A", "A", " L1| A   L2"},
                                              {"1", "5", " L1| A   L2| B   L4| C   L5"}}) {
        options.firstSheet = first;
        options.lastSheet = last;
        EXPECT_EQ(texts("^ .*L[1-5]$").join(u'|'), sheets);
    }
}

TEST_F(Estimate, TheFirstDetailPageBearsTheNumberThatWasTyped)
{
    fillEvenly(document, document.estm(0), {1, 1});
    options.firstDetailPage = 5;
    EXPECT_THAT(texts("^No\\."), ElementsAre("No. 1", "No. 2", "No. 5"));
    form.CoverUnnumbered = true;
    EXPECT_THAT(texts("^No\\."), ElementsAre("No. 1", "No. 5"));
}

TEST_F(Estimate, TheCoverShowsItsAmountsAsTheTaxTextSays)
{
    struct Case {
        QString tax;
        PrintOptions options;
        QStringList shown, missing;
    };
    // clang-format off
    const Case cases[] = {
        {"外税 税率８％",   {},                             {"￥１１，８８０※", "\\11,000.", "\\880.", "税込11,880"}, {}},
        {"内税 税率１０％", {},                             {"￥１１，０００※", "\\10,000.", "\\1,000."}, {}},
        {"税抜",            {},                             {"但し消費税等は含まれておりません"}, {"消費税等"}},
        {"",                {},                             {"￥１１，０００※", "山田様", "見本建設"}, {"工事費", "既入金額"}},
        {"外税",            {.blank = BlankFigures::Prices}, {"\\          ※"}, {"\\11,000."}},
        {"外税",            {.costs = CostMode::CostOnly},  {"原 価 計 算 書", "原価金額", "￥５，５０７※"}, {"合計金額", "工事費"}},
        {"",                {.costs = CostMode::TwoRows},   {"11,000", "5,507", "5,493", "49.9%"}, {}},
    };
    // clang-format on
    fillLine(document.estm(0), 1, "1", 1, 1100);
    face(Cover::Customer) = "山田";
    form.FaceTexts = {{.Shown = 1, .Text = "税込<ESTTAX>"}};
    for (const Case &c : cases) {
        face(Cover::Tax) = c.tax;
        options = c.options;
        EXPECT_THAT(cover(), IsSupersetOf(c.shown));
        for (const QString &text : c.missing)
            EXPECT_THAT(cover(), Not(Contains(text)));
    }

    document.cover.stored = {11000, "外税", "11880"}; // when the company's rate was another
    face(Cover::Tax) = "外税";
    face(Cover::ThisTime) = "10800";
    face(Cover::Later) = "1080";
    options = {.thisTime = true};
    EXPECT_THAT(cover(), IsSupersetOf<QString>({"今回見積金額", "合計金額", "今回見積", "\\10,000.", "\\800."}));
    face(Cover::Received) = "10800";
    face(Cover::Total) = "11880";
    EXPECT_THAT(cover(), Contains("￥０※")) << "nothing is open";
    document.cover.permits = {{.number = 1}};
    document.cover.givenOut = 800;
    form.FaceTexts = {{.Shown = 1, .Text = "<FACE(17)>/<FACE(19)>"}};
    EXPECT_THAT(cover(), IsSupersetOf<QString>({"￥１０，０００※", "800", "800/10000"})) << "as it was approved";
    document.cover.permits = {};
}

TEST_F(Estimate, ACoverAsksForTheWholeAndForAHalfWithItsShareOfTheTax)
{
    fillLine(document.estm(0), 1, "1", 1, 0);
    for (const TaxExample &each : taxExamples) {
        company.TaxRate = 50;
        company.TaxRound = each.round;
        document.estm(0).price(1, Side::Estimate, each.amount);
        face(Cover::Tax) = each.text;
        for (const int parts : {1, 2}) {
            SCOPED_TRACE(QString("%1, 1 of %2").arg(each.text).arg(parts).toStdString());
            const int claimed = each.total / parts;
            document.cover.agree(Payments{.total = each.total}.withOpen(claimed));
            options.thisTime = parts > 1;
            EXPECT_THAT(cover(), Contains(basQuillon::A2Z(format(claimed, R"(\\###,###,##0※)"))));
            const QRegularExpression figure(R"(^\\[\d,]+\.$)");
            const QStringList figures = cover().filter(figure);
            const QString net = figures.value(0).remove(QRegularExpression("\\D"));
            EXPECT_TRUE(each.total == each.net || std::abs(net.toInt() - each.net / parts) <= 1) << net.toStdString();
            document.cover.agree(document.cover.payments().withReceived(-440));
            EXPECT_EQ(cover().filter(figure).value(1), figures.value(1)) << "What another bill lacked was taxed there.";
        }
    }
}

TEST_F(Estimate, FreeTextsKeepTheCostFromTheCustomer)
{
    fillLine(document.estm(0), 1, "1", 1, 1100);
    face(Cover::Name) = "<改修>";
    document.cover.issueDate = QDate(2024, 4, 30);
    form.FaceTexts = {
        {.Shown = 1, .Text = "<X> a<b <ESTTOTAL>/<ESTCOST>/<face(1)>/<ISSUEDATE(m月)>/<FORMAT(TODAY,yyyy)><FACE(99)>"}};
    EXPECT_THAT(cover(), Contains("<X> a<b 11,000//<改修>/4月/2024<FACE(99)>"));
    options.costs = CostMode::CostOnly;
    EXPECT_THAT(cover(), Contains("<X> a<b /5,507/<改修>/4月/2024<FACE(99)>"));
}

TEST_F(Estimate, AFormOfItsOwnTellsTheTotalOnlyToTheCustomer)
{
    fillLine(document.estm(0), 1, "1", 3, 1100);
    face(Cover::Total) = "33000";
    form.FaceTexts = {{.Shown = 1, .Text = "総額<FORMAT(face(15),#,##0)>円 <FACE(15)> <FACE(17)> <ESTTAX>"}};
    form.CorpCapText = "*<FACE(15)>";
    form.FaceTitles.resize(FaceItem::standardCount + 2);
    form.FaceTitles.last() = Cover::Total - 1;
    form.FaceParts.resize(FaceItem::standardCount + 2);
    form.FaceParts.last().value = {.Shown = 1, .X = 20, .Y = 150, .Text = "合計*"};
    const auto tellsTotal = [&](const PrintOptions &chosen) {
        options = chosen;
        options.userFormat = true;
        options.cover = true;
        return texts().join(u' ').remove(u',').contains("33000");
    };
    EXPECT_TRUE(tellsTotal({}));
    EXPECT_TRUE(tellsTotal({.costs = CostMode::SideBySide}));
    for (const auto blank : {BlankFigures::Quantities, BlankFigures::Prices, BlankFigures::Amounts, BlankFigures::All})
        EXPECT_FALSE(tellsTotal({.blank = blank})) << int(blank);
    EXPECT_FALSE(tellsTotal({.costs = CostMode::CostOnly}));
}

TEST_F(Estimate, AFileIsCalledByWhatIsOnItsPapers)
{
    face(Cover::Name) = "改修";
    face(Cover::Customer) = "山田様";
    using enum BlankFigures;
    const struct {
        PrintOptions options;
        QString name;
        bool isForCustomer;
    } papers[] = {
        {{}, "見積書 3[改修]山田", true},
        {{.breakdown = false, .details = false}, "見積書 3[改修]山田", true},
        {{.cover = false}, "見積書（明細） 3[改修]山田", true},
        {{.cover = false, .breakdown = false}, "見積書（明細） 3[改修]山田", false},
        {{.blank = Prices}, "見積書（単価なし） 3[改修]", false},
        {{.cover = false, .blank = All}, "見積書（単価なし） 3[改修]", false},
        {{.blank = Quantities}, "見積書（金額なし） 3[改修]", false},
        {{.blank = Amounts}, "見積書（金額なし） 3[改修]", false},
        {{.costs = CostMode::CostOnly}, "原価計算書 3[改修]山田", false},
        {{.costs = CostMode::TwoRows}, "見積原価対照書 3[改修]山田", false},
    };
    for (const auto &[chosen, name, isForCustomer] : papers) {
        EXPECT_EQ(chosen.fileTitle({.document = document, .EstNum = 3}), name);
        EXPECT_EQ(chosen.isForCustomer(), isForCustomer) << name.toStdString();
    }
}

// Names, quantities, prices and amounts, line by line.
TEST_F(Estimate, ThePaperSaysWhatTheScreenSays)
{
    std::mt19937 random(9105);
    for (int round = 0; round < 10; ++round) {
        SCOPED_TRACE(round);
        document.InitAll();
        fillAtRandom(document, document.estm(0), random);
        QStringList shown, printed;
        for (int id = 0; id <= document.UboundEstm(); ++id) {
            clsEstData &sheet = document.estm(id);
            for (int line = 1; line <= sheet.numEnd(); ++line)
                if (sheet.holdsTextOnly(line, 0)) {
                    sheet.MidleTotal(line, int(random() % 3)); // A heading becomes a subtotal.
                }
                else if (!sheet.hasSheetBelow(line) && random() % 8 == 0) {
                    sheet.Unit(line, Side::Estimate, "％");
                    sheet.peace(line, Side::Estimate, 1 + int(random() % 2));
                }
        }
        document.Account();
        for (int id = 0; id <= document.UboundEstm(); ++id) {
            const clsEstData &sheet = document.estm(id);
            SheetTable table(document, sheet, clsEstMdi());
            for (int line = 1; line <= sheet.numEnd(); ++line) {
                QStringList figures;
                for (const auto slot : {SheetTable::Quantity, SheetTable::Price, SheetTable::Amount})
                    figures += table.text(line, slot, Side::Estimate).trimmed();
                figures.removeAll(QString());
                shown += QString(sheet.Name(line, Side::Estimate) + ' ' + figures.join(u' ')).simplified();
            }
        }
        options = {.cover = false, .pagePerItem = round % 2 == 0};
        static const QRegularExpression name("^\\.*(L.*)"), figure("^[0-9,.]+$");
        for (const Page &page : pages())
            for (Row row : rowsOf(page)) {
                std::ranges::stable_sort(row, {}, [](const Page::Text &text) { return text.at.x(); });
                QString line;
                QStringList figures;
                for (const Page::Text &text : row)
                    if (const auto match = name.match(text.text); match.hasMatch())
                        line = match.captured(1);
                    else if (text.text.startsWith(u'壁')) // A long name stands in two lines.
                        line += text.text;
                    else if (!line.isEmpty() && text.text.contains(figure))
                        figures += text.text;
                if (!line.isEmpty())
                    printed += QString(line + ' ' + figures.join(u' ')).simplified();
            }
        shown.sort();
        printed.sort();
        EXPECT_EQ(difference(printed.join(u'\n'), shown.join(u'\n')), "");
    }
}

TEST(CoverWords, Patterns)
{
    EXPECT_EQ(FormatWith(12, "第*号"), "第12号");
    EXPECT_EQ(FormatWith("", "第*号"), "");
    EXPECT_EQ(FormatWith(1234, "#,##0円"), "1,234円");
}

TEST_F(Estimate, FiguresGiveWayAsTheOptionsSay)
{
    clsEstData &sheet = document.estm(0);
    fillLine(sheet, 1, "1", 1, 50);
    fillLine(sheet, 2, "2", 7, 60);
    fillLine(sheet, 3, "3", 0, 80);
    sheet.Note(1, Side::Estimate, "=123");
    options.cover = false;
    const auto figures = [&] { return texts("^(7|[0-9,]{3,})$").join(' '); };
    EXPECT_EQ(figures(), "500 7 600 4,200 800 4,700");
    options.skipZeroQuantities = true;
    EXPECT_EQ(figures(), "500 7 600 4,200 4,700");
    options.blank = BlankFigures::Quantities;
    EXPECT_EQ(figures(), "600");
    options.blank = BlankFigures::Amounts;
    EXPECT_EQ(figures(), "500 7 600");
    options.blank = BlankFigures::All;
    EXPECT_EQ(figures(), "");
}

TEST_F(Estimate, NoFigureLosesADigitWhateverFontAndFormatItMeets)
{
    clsEstData &sheet = document.estm(0);
    fillLine(sheet, 1, "1", 1, 1);
    for (const Side side : bothSides) {
        sheet.peace(1, side, "12345.6789");
        sheet.price(1, side, "98765432.1");
    }
    const QStringList figures{"12,345.6789", "98,765,432.1", "1,219,326,311,126"};
    const QStringList fonts{"ＭＳ 明朝", "ＭＳ Ｐゴシック", "HG明朝E", "メイリオ", "Arial", "Century"};
    form.PaperSize = "A4";
    for (const std::array<double, 3> widths : {std::array{7., 9., 11.}, {12., 12., 14.}, {3., 3., 3.}})
        for (const double size : {9, 11, 18})
            for (const QString &font : fonts)
                for (const CostMode costs : {CostMode::None, CostMode::SideBySide, CostMode::TwoRows}) {
                    SCOPED_TRACE(qPrintable(QString("%1 %2 %3 %4").arg(font).arg(size).arg(widths[0]).arg(int(costs))));
                    std::ranges::copy(widths, form.Measures.begin() + 4);
                    document.SetTmpfont(font, size);
                    options = {.cover = false, .userFormat = costs != CostMode::SideBySide, .costs = costs};
                    const QList<Page> all = pages();
                    EXPECT_THAT(textsOf(all[0]), IsSupersetOf(figures));
                    expectTidy(all[0]);
                }
}

TEST_F(Estimate, NoPageBeginsWithADittoMark)
{
    fillEvenly(document, document.estm(0), {30});
    options.cover = false;
    for (const Page &page : pages())
        EXPECT_THAT(textsOf(page).filter(QRegularExpression("^[本〃]$")).mid(0, 2), ElementsAre("本", "〃"));
    const QStringList saved = texts();
    for (int line = 2; line <= 30; ++line)
        document.estm(0).Unit(line, Side::Estimate, "本"); // The first save will make it the same.
    EXPECT_EQ(texts(), saved);
}

TEST_F(Estimate, ASubtotalWithoutANameIsCalledByItsLevel)
{
    fillLine(document.estm(0), 1, "1", 3, 100);
    document.estm(0).raw().numEnd(2);
    document.estm(0).MidleTotal(2, 1);
    options.cover = false;
    EXPECT_THAT(texts("小計"), ElementsAre("小計"));
}

TEST_F(Estimate, ASheetThatCannotBeReadEndsTheRun)
{
    fillEvenly(document, document.estm(0), {2, 2});
    document.estm(document.estm(0).son(2)).missing = true;
    EXPECT_FALSE(run());
    EXPECT_EQ(messages.size(), 1);
}

TEST_F(Estimate, OddFormatsStillGiveTidyPages)
{
    std::mt19937 random(3);
    fillAtRandom(document, document.estm(0), random);
    options = {.rowPitch = 0, .userFormat = true};
    const QList<std::function<void()>> changes{
        [&] {
            form.BodyLines = {0, 0};
        },
        [&] {
            form.BodyLines = {16, 16}, form.SpecificationBelowName = true;
        },
        [&] { form.HalvesRows = form.QuantityBeforeUnit = true; },
        [&] { form.CondensesTexts = false; },
        [&] { options.cover = false, document.SetTmpfont("ＭＳ ゴシック", 16); },
    };
    for (const auto &change : changes) {
        change();
        for (const Page &page : pages())
            expectTidy(page);
    }
}

TEST_F(Estimate, EachPartPrintsItsOwnLines)
{
    addParts(1, 3);
    EXPECT_THAT(texts("^L(one|all)|棟2$"), ElementsAre("棟2", "Lone", "Lall", " 1.2   棟2", "Lall", "Lall"));
}

// Below a line that is counted all parts share one sheet.
TEST_F(Estimate, ABuildUpIsPrintedForThePartsThatNeedIt)
{
    clsEstData &sheet = addParts(1, 3);
    sheet.Bpos(2);
    fillLine(sheet, 3, "shelf", 2, 0);
    clsEstData &shelf = document.estm(document.ItemPush(sheet.id, 3));
    fillLine(shelf, 1, "board", 4, 10);
    fillLine(document.estm(document.ItemPush(shelf.id, 1)), 1, "wood", 1, 10);
    const auto lines = [&] { return texts("^[.]*L(shelf|board|wood)$"); };
    EXPECT_THAT(lines(), ElementsAre("Lshelf", "Lboard", "Lwood"));
    sheet.LPrint(3, 1);
    EXPECT_THAT(lines(), ElementsAre("Lshelf", ".Lboard", "Lwood"));
}

TEST_F(Estimate, ThePartTableIsSlicedOrShrunkAndLosesNothing)
{
    clsEstData &sheet = addParts(1, 10);
    fillLine(document.estm(0), 2, "2", 1, 1);
    addSheet(document, document.estm(0), 3, "3");
    const auto print = [&](const PartOptions &chosen) {
        return BuiPrint({document}, form, chosen, {.name = "PDF", .landscape = true});
    };
    EXPECT_FALSE(print({.head = "2"}));
    EXPECT_FALSE(print({.head = "3"}));
    EXPECT_THAT(
        messages,
        ElementsAre(
            "明細項目がありません",
            "該当明細書は部位別筆頭ではありません\r「筆頭番号」に、部位別の明細書を開く行の番号を入れてください"));

    const QList<Page> slices = print({.head = "1"})->pages;
    ASSERT_EQ(slices.size(), 2);
    EXPECT_THAT(textsOf(slices[0]) + textsOf(slices[1]),
                IsSupersetOf({"棟1", "棟8", "棟10", "9,000", "65,000", "68,000", "見本建設"}));

    const QList<Page> shrunk =
        print({.head = "1", .figures = PartFigures::Quantities, .side = Side::Cost, .fitsPaper = true})->pages;
    ASSERT_EQ(shrunk.size(), 1);
    EXPECT_THAT(textsOf(shrunk[0]), IsSupersetOf({"部位別数量表 []-原価", "507", "65"}));
    expectTidy(shrunk[0]);

    for (int line = 3; line <= 60; ++line)
        fillLine(sheet, line, QString::number(line), line, 1);
    for (const auto figures : {PartFigures::Amounts, PartFigures::Quantities}) {
        const auto textsWhen = [&](bool fitsPaper) {
            QStringList all;
            const auto table = print({.head = "1", .figures = figures, .fitsPaper = fitsPaper});
            for (const Page &page : table->pages) {
                expectTidy(page);
                all += textsOf(page);
            }
            all.sort();
            return all;
        };
        EXPECT_EQ(textsWhen(false), textsWhen(true)); // Who adds up the slices counts each figure once.
    }
}

TEST_F(Estimate, ThePartTableShowsTheQuantitiesThatItSums)
{
    clsEstData &sheet = addParts(1, 3);
    sheet.Name(3, Side::Estimate, "");
    for (int part = 1; part <= 3; ++part) {
        sheet.Bpos(part);
        sheet.peace(2, Side::Estimate, std::array{"12.5", "0.4", "3.3"}[size_t(part - 1)]);
        sheet.price(2, Side::Estimate, "220.75");
    }
    const QList<Page> table =
        BuiPrint({document}, form, {.head = "1", .figures = PartFigures::Quantities, .fitsPaper = true},
                 {.name = "PDF", .landscape = true})
            ->pages;
    const QStringList all = textsOf(table.value(0));
    EXPECT_THAT(all.sliced(all.indexOf("Lall")),
                ElementsAre("Lall", "220.75", "本", "12.5", "0.4", "3.3", "16.2", "見本建設"));
}

TEST_F(Estimate, ARangeWithoutASheetIsRefused)
{
    fillEvenly(document, document.estm(0), {3, 1});
    for (const auto &[first, last] : {std::pair{"3", "2"}, {"4", "7"}}) {
        options.firstSheet = first;
        options.lastSheet = last;
        EXPECT_FALSE(run());
    }
    EXPECT_EQ(messages.size(), 2);
    document.InitAll();
    fillEvenly(document, document.estm(0), {3});
    EXPECT_TRUE(run());
}

// 3 mm on three sides and 12.7 mm below are what many inkjet printers leave.
TEST_F(Estimate, NothingIsCutWhereTheEdgesOfAPrinterDiffer)
{
    const PrintServer server;
    fillEvenly(document, document.estm(0), {30, 2});
    face(Cover::Remarks) = QString(90, u'備');
    for (const auto standard : {standardA4, standardB5}) {
        form = builtInFormat(standard, DocumentKind::Estimate);
        const std::optional<Printout> printout = PrintOut({document}, form, options, {.name = PrintServer::uneven});
        ASSERT_TRUE(printout);
        for (const Page &page : printout->pages)
            expectTidy(page);
    }
}

TEST_F(Estimate, AnEnglishCustomerReadsNothingThatTheFirmNotesForItself)
{
    struct Case {
        QString name, specification, printed;
    };
    const QList<Case> cases{{"", "[MK]<MK::MK-615>", "L1 9 mm"},
                            {"[1300yen]", "", "L2 9 mm"},
                            {"Board [1300yen]", "9.5 mm", "Board 9.5 mm"},
                            {"old remark", "", "L4 9 mm"}};
    clsEstData &sheet = document.estm(0);
    fillEvenly(document, sheet, {int(cases.size())});
    for (int line = 1; const Case &it : cases) {
        sheet.Form(line, Side::Estimate, "9 mm");
        sheet.Name(line, Side::Cost, it.name);
        sheet.Form(line, Side::Cost, it.specification);
        sheet.Unit(line++, Side::Cost, "");
    }
    beginEnglish(document); // Nobody says that the remark is English.
    sheet.Name(3, Side::Cost, "Board [1300yen]");
    options = {.cover = false, .language = Language::English};
    QStringList expected;
    for (const Case &it : cases)
        expected += it.printed.split(' ', Qt::KeepEmptyParts).first();
    EXPECT_EQ(texts("^(L[0-9]|Board|old|.*yen.*|.*MK.*)$"), expected);
    EXPECT_EQ(texts("^本$").size(), cases.size());
}

TEST_F(Estimate, OnlyAUsersFormMayCutATextShort)
{
    const QString note = "別途見積といたします";
    fillEvenly(document, document.estm(0), {1});
    document.estm(0).Note(1, Side::Estimate, note);
    form = builtInFormat(standardB5, DocumentKind::Estimate);
    form.CondensesTexts = false;
    EXPECT_EQ(texts("別途見|いたし").join(""), note);
    options.userFormat = true;
    EXPECT_THAT(texts("別途見|…"), ElementsAre("別途…"));
}

TEST_F(Estimate, TheChosenFontLeavesACoverItemItsOwnSize)
{
    form.FaceParts[FaceItem::Title].label.Font = {.size = 26};
    document.SetTmpfont("ＭＳ ゴシック", 9);
    const QList<Page::Text> drawn = pages().first().texts();
    EXPECT_EQ(drawn[0].font, (Font{"ＭＳ ゴシック", 26}));
    EXPECT_EQ(drawn[1].font.size, 9);
}

TEST_F(Estimate, ABoxOnTheCoverCondensesWhatItWouldCut)
{
    form.FaceParts[FaceItem::Remarks].value = {.Shown = 1, .X = 20, .Y = 100, .Width = 60, .Height = 8};
    face(Cover::Remarks) = "仮設電気と水道は支給とし、夜間工事の割増は別途とします。地中障害物は含みません。";
    EXPECT_THAT(cover().join(QString()).toStdString(), testing::HasSubstr(face(Cover::Remarks).toStdString()));
}

TEST_F(Estimate, TextsOfTheCoverStayInTheirFrameAndClearOfEachOther)
{
    face(Cover::Customer) = "見本不動産ホールディングス株式会社関東支社施設管理部第一営繕課";
    face(Cover::Name) = "仮称）南青山三丁目計画 新築工事に伴う既存建物解体及び地中障害物撤去工事";
    for (const auto standard : {standardA4, standardB5}) {
        form = builtInFormat(standard, DocumentKind::Estimate);
        const Page page = pages().first();
        double end = 0;
        for (const Page::Stroke &rule : page.strokes())
            end = std::max(end, rule.points.last().x());
        for (const Page::Text &text : page.texts())
            EXPECT_LE(text.box().right(), end + 0.01) << text.text.toStdString();
    }

    options.userFormat = true;
    form.FaceParts[FaceItem::Name].value = {.Shown = 1, .X = 40, .Y = 80, .Width = 80, .Height = 5};
    form.FaceParts[FaceItem::Site].label = {.Shown = 1, .X = 40, .Y = 85, .Text = "場所"};
    EXPECT_THAT(cover(), Contains(face(Cover::Name)));
}

TEST_F(Estimate, WhatIsTypedForADocumentEndsBeforeStampsAndSealButTheCompanyStandsUnderIts)
{
    folders.DataPath = "C:\\EST\\";
    File::replace("C:\\EST\\seal.png", Picture::empty({40, 40}, Black).bmp());
    options.userFormat = true;
    form.StampX = 190;
    form.StampY = 98;
    form.StampSize = 18;
    form.StampBoxes = 3;
    form.FaceImages = {{.Shown = 1, .Left = 225, .Top = 126, .Width = 22, .File = "ORG:seal.png"}};
    company.CompanyData = {"見本建設株式会社", "長野県松本市見本町一丁目二番三号見本第二ビルディング四階"};
    const auto put = [&](int item, int top, int left) {
        form.FaceParts[item].label = {.Shown = 1, .X = double(left), .Y = double(top), .Text = "何"};
        form.FaceParts[item].value = {.Shown = 1};
    };
    put(FaceItem::ExcludedWork, 105, 30);
    put(FaceItem::Remarks, 122, 30); // Its second line would come beside the seal.
    put(FaceItem::Address1, 136, 175);
    face(Cover::ExcludedWork) = QString("外構工事、家具工事、空調設備工事、電話・ＬＡＮ配線工事、").repeated(3);
    face(Cover::Remarks) = QString("夜間工事の割増は別途とします。").repeated(8);
    for (const int stampsLeft : {190, 100}) {
        form.StampX = stampsLeft;
        const Page page = pages().first();
        QRectF seal;
        for (const Page::Layer &layer : page.layers())
            for (const Page::Placed &placed : layer.pictures)
                seal = placed.box;
        const QRectF stamps(seal.topLeft() - QPointF(225 - stampsLeft, 28), QSizeF(54, 18));
        int texts = 0;
        for (const Page::Text &text : page.texts()) {
            if (!text.text.contains("工事"))
                continue;
            ++texts;
            EXPECT_FALSE(text.box().intersects(stamps) || text.box().intersects(seal)) << text.text.toStdString();
        }
        EXPECT_GE(texts, 2);
    }
    EXPECT_THAT(cover(), Contains(company.CompanyData[1]));

    form.FaceImages[0].Left = 40; // Now it is the ground of the texts.
    form.FaceImages[0].Top = 90;
    form.FaceImages[0].Width = 100;
    form.StampsOff = true;
    face(Cover::Remarks) = "夜間工事の割増は別途とします。";
    EXPECT_THAT(cover(), Contains(face(Cover::Remarks)));
    for (const Page::Text &text : pages().first().texts())
        EXPECT_GT(text.font.wide, 0.3) << text.text.toStdString();
}

TEST_F(Estimate, AnEnglishFormatHasItsWordsOnTheSheets)
{
    fillEvenly(document, document.estm(0), {1, 2});
    document.estm(document.estm(0).son(1)).Name(2, Side::Cost, "");
    form.TitleCapText1 = "Breakdown";
    form.DetailTotalLabel1 = "Subtotal *";
    options = {.cover = false, .userFormat = true, .language = Language::English};
    EXPECT_THAT(texts(), IsSupersetOf<QString>({" Breakdown", " 1   E1", "Subtotal E1"}));
    options.language = Language::Both;
    EXPECT_THAT(texts("^[LE]1-"), ElementsAre("L1-1", "E1-1", "L1-2"));
}

TEST_F(Estimate, ALogoIsPrintedInTheSizeOfItsPlaceOrItsUserIsToldWhatHelps)
{
    folders.DataPath = "C:\\EST\\";
    options.userFormat = true;
    form.FaceImages = {{.Shown = 1, .Width = 20, .File = "ORG:logo.wmf"}};
    const auto drawn = [&] {
        const Page page = pages().first();
        for (const Page::Layer &layer : page.layers())
            for (const Page::Placed &placed : layer.pictures)
                return placed.box.size().toSize();
        return QSize();
    };
    File::replace("C:\\EST\\logo.wmf", "a metafile");
    EXPECT_EQ(drawn(), QSize());
    EXPECT_EQ(drawn(), QSize());
    EXPECT_EQ(messages.size(), 1);
    File::replace("C:\\EST\\logo.png", Picture::empty({40, 20}, Black).bmp());
    EXPECT_EQ(drawn(), QSize(20, 10));

    // in hundredths of a millimetre, as drawing programs write it
    File::replace("C:\\EST\\logo.wmf", "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"0 0 21000 29700\">"
                                       "<rect width=\"21000\" height=\"29700\"/></svg>");
    EXPECT_LE(Picture::load("C:\\EST\\logo.wmf").pixels().height(), 2048);
    EXPECT_EQ(drawn(), QSize(20, 28));
    form.FaceImages[0].Width = 0;
    EXPECT_EQ(drawn().height(), 210);
}

TEST_F(Estimate, WhoeverHasNoSealApprovesWithNameAndDate)
{
    members.ChergeTable.append({.Number = 7, .Name = "部長", .Rank = "B"});
    document.cover.permits = {{}, {7, {2026, 5, 11}}};
    options.userFormat = true;
    form.StampX = 20;
    form.StampY = 150;
    form.StampSize = 15;
    form.StampBoxes = 3;
    EXPECT_THAT(cover(), testing::IsSupersetOf({"部長", "2026/05/11"}));
}

TEST_F(Estimate, ADamagedWidthMakesNoColumnWiderThanThePage)
{
    form.Measures[1] = 1e6;
    EXPECT_LT(texts("^名 +称$").value(0).size(), 100);
}
