#include "transfer_file.h"

#include "document/data/attribute_text.h"
#include "document/data/formula.h"
#include "document/file/stored_estimate.h"
#include "document/pricing/tax.h"
#include "shell/core/company.h"
#include "shell/text/change_account.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"

#include <algorithm>
#include <QRegularExpression>

using basQuillon::toldAmount;
using BlockText::addLine;
using BlockText::printed;

namespace {

const QString usualHeader = "Quillon Estimate Data";
const QString oldHeader = "QUILLON ESTIMATE DATA";
const QString withChart = " with Process";
// Readers that do not know these words pass over them.
const QString english = " English", ofBill = " Bill", paidOfBill = " Paid=";
const QString fieldCount = "FACE=";
constexpr int printedWithCostOnly = 2;
constexpr int mostBytes = 256 << 20; // The largest document stays far below this.
constexpr int oldLevels = 2;
constexpr int mostOldItems = 50;
constexpr int mostOldDetails = 250;

template<class Visit> void forEachLine(LineBlock &block, const Visit &visit)
{
    for (LineBlock::Line &line : block.lines) {
        visit(line);
        if (line.below)
            forEachLine(*line.below, visit);
    }
}

template<class Visit> void forEachFigure(LineBlock &block, const Visit &visit)
{
    forEachLine(block, [&](LineBlock::Line &line) {
        for (const Side side : bothSides)
            for (int part = 0; part <= int(line.side[side].parts.size()); ++part)
                for (const auto kind : {DataColumn::Quantity, DataColumn::Price, DataColumn::Amount})
                    visit(line, DataColumn(kind, part), side);
    });
}

void dropCost(LineBlock::Line &line, bool keepsEnglish)
{
    line.side.cost = withoutFigures(line.side.cost, keepsEnglish);
    if (line.below && line.below->attributes.print == printedWithCostOnly)
        line.below.reset();
}

bool isFormula(DataColumn::Kind kind, const Value &cell)
{
    return kind == DataColumn::Note ? Formula::readsCosts(cell) : cell.text().startsWith(u'=');
}

bool mayTellCost(DataColumn::Kind kind, const Value &cell)
{
    return isFormula(kind, cell) && Formula::mayTellCost(cell);
}

// The reader expects a block for every attribute text, and for no line without one.
QString attributeText(const SheetAttributes &it, Side side, int sizeClass)
{
    const QString text = AttributeText::write(it, side, sizeClass);
    return text.isEmpty() && side == Side::Estimate ? "00" : text;
}

QString dateLine(QDate date, bool isOldForm)
{
    constexpr int closingNumber = 29;
    if (!date.isValid())
        return "NullNullNull" + printed(closingNumber);
    return printed(isOldForm ? date.year() % 100 : date.year()) + printed(date.month()) + printed(date.day()) +
           printed(closingNumber);
}

QDate dateIn(const QString &line)
{
    const QStringList numbers = line.split(u' ', Qt::SkipEmptyParts);
    const auto year = BlockText::count(numbers.value(0));
    if (!year)
        return {};
    const int century = *year < 50 ? 2000 : *year < 100 ? 1900 : 0;
    return QDate(century + *year, numbers.value(1).toInt(), numbers.value(2).toInt());
}

// It is left out where the amounts on the cover tell it.
QString payment(const Cover &cover)
{
    const Payments now = cover.payments();
    return now == Payments::in(cover.Face, {}) ? QString() : paidOfBill + generalText(now.paid);
}

void readPayment(const QString &header, Cover &cover)
{
    const auto shown = [&](int field) { return basQuillon::ToCurrency(cover.Face[field]); };
    if (const auto paid = toMoney(header.section(paidOfBill, 1)))
        cover.agree(Payments::of(shown(Cover::Total), shown(Cover::Received), shown(Cover::ThisTime),
                                 shown(Cover::Later), *paid));
}

static_assert(Cover::PersonInCharge == Cover::fields,
              "Other firms read all fields of the cover. What a further one says to them is for keepBack to decide.");

void DataFacePut(QByteArray &text, const TransferFile &file, const TransferOptions &options)
{
    const Cover &cover = file.cover;
    addLine(text, options.oldForm ? oldHeader
                                  : usualHeader + (options.withProcess ? withChart : QString()) +
                                        (file.breakdown.isEnglish ? english : QString()) +
                                        (options.isBill ? ofBill : QString()) + payment(cover));
    addLine(text, fieldCount + QString::number(cover.maxFaces()));
    addLine(text, printed(file.ex) + printed(file.breakdown.count()) + generalText(file.Total.estimate) +
                      (options.oldForm ? QString() : u',' + generalText(file.Total.cost)));
    addLine(text, dateLine(cover.issueDate, options.oldForm));
    const BySide<QString> header = file.hUnit.value_or(BySide<QString>());
    addLine(text, cover.entry.codes() + header.estimate + u' ' + header.cost);
    QStringList fields = cover.Face;
    fields[Cover::Tax] = basEstimate::taxWithRate(company, cover);
    for (const int field : Cover::amounts)
        if (const auto amount = toMoney(fields[field]); amount && *amount == floor(*amount))
            fields[field] = format(*amount, "#,##0");
    for (const QString &field : fields.sliced(1))
        addLine(text, field);
}

void addOldLayout(QByteArray &text, const LineBlock &breakdown)
{
    for (const LineBlock::Line &item : breakdown.lines) {
        addLine(text, item.side.estimate.name);
        addLine(text, generalText(item.side.cost.amount) + u',' + generalText(item.side.estimate.amount) + u',' +
                          printed(item.below ? item.below->count() : 0));
        if (!item.below)
            continue;
        for (const LineBlock::Line &line : item.below->lines) {
            const auto &[estimate, cost] = line.side;
            for (const QString &cell : {estimate.name, estimate.form, estimate.unit})
                addLine(text, cell);
            QString figures;
            for (const Value &figure : {estimate.peace, estimate.price, cost.peace})
                figures += generalText(basQuillon::ToCurrency(figure)) + u',';
            addLine(text, figures + printed(basQuillon::ToCurrency(cost.price)));
        }
    }
}

bool readOldDetails(TextLines &text, int count, LineBlock &details)
{
    while (details.count() < count && !text.failed()) {
        auto &[estimate, cost] = details.lines.emplace_back().side;
        for (QString *const cell : {&estimate.name, &estimate.form, &estimate.unit})
            *cell = text.next();
        const QStringList figures = text.next().split(u',');
        const bool mayLackCost = text.atEnd();
        if (figures.size() != 4 && !(mayLackCost && figures.size() > 1 && figures.size() < 4))
            return false;
        for (int index = 0; Value *const figure : {&estimate.peace, &estimate.price, &cost.peace, &cost.price})
            *figure = basQuillon::ToCurrency(figures.value(index++));
    }
    return !text.failed();
}

std::optional<LineBlock> readOldLayout(TextLines &text, int items)
{
    if (items > mostOldItems)
        return {};
    LineBlock breakdown;
    while (breakdown.count() < items) {
        LineBlock::Line &item = breakdown.lines.emplace_back();
        item.side.estimate.name = text.next();
        const QStringList figures = text.next().split(u',');
        const auto details = BlockText::count(figures.value(2));
        if (!details || *details > mostOldDetails)
            return {};
        item.side.cost.price = basQuillon::ToCurrency(figures[0]);
        item.side.estimate.price = basQuillon::ToCurrency(figures[1]);
        item.side.estimate.peace = item.side.cost.peace = 1;
        if (details == 0)
            continue;
        item.below = std::make_unique<LineBlock>();
        if (!readOldDetails(text, *details, *item.below))
            return {};
    }
    return breakdown;
}

QByteArray rest(File &file)
{
    const qint64 start = file.position();
    return step([&] { return file.get(start, int(std::clamp<qint64>(file.size() - start + 1, 0, mostBytes))); });
}

void readFormatLine(const QString &line, TransferFile &file)
{
    file.cover.entry = EntryFormat::of(line);
    const QString header = line.mid(8);
    if (const qsizetype blank = header.lastIndexOf(u' '); blank > 0) // The estimate side's text may hold one itself.
        file.hUnit = {header.left(blank), header.mid(blank + 1)};
}

void readFields(TextLines &text, int count, Cover &cover)
{
    for (int field = 1; field <= count && !text.failed(); ++field) {
        cover.extendTo(field);
        cover.Face[field] = text.next();
    }
    for (const int field : Cover::amounts)
        if (const auto amount = toMoney(cover.Face[field]))
            cover.Face[field] = generalText(*amount);
}

}

std::optional<TransferFile> TransferFile::take(clsEstimate &document)
{
    auto lines = LineBlock::take(document, 0, 1, clsEstData::lastLine);
    if (!lines)
        return {};
    lines->say(UnitWords()); // Whoever reads it knows no others.
    const clsEstData &sheet = document.estm(0);
    return TransferFile{.ex = document.ex,
                        .Total = {document.Total(Side::Estimate), document.Total(Side::Cost)},
                        .cover = document.cover,
                        .hUnit = BySide<QString>{sheet.hUnit(0, Side::Estimate), sheet.hUnit(0, Side::Cost)},
                        .breakdown = std::move(*lines)};
}

void TransferFile::keepBack(const TransferOptions &options)
{
    if (!options.cost) {
        Total.cost = Money();
        forEachLine(breakdown, [this](LineBlock::Line &line) { dropCost(line, breakdown.isEnglish); });
    }
    if (options.noPrices) {
        Total = {};
        forEachFigure(breakdown, [](LineBlock::Line &line, DataColumn column, Side side) {
            if (column.kind != DataColumn::Quantity)
                line.setCell(column, side, Money());
        });
    }
}

QByteArray TransferFile::text(const TransferOptions &options) const
{
    QByteArray bytes;
    DataFacePut(bytes, *this, options);
    if (ex == 0) {
        addOldLayout(bytes, breakdown);
        return bytes;
    }
    addLine(bytes, "EX2");
    BlockText::write(bytes, breakdown, options.oldForm ? BlockText::Cells::Lines : BlockText::Cells::Quoted,
                     [&](const LineBlock &below, Side side) { return attributeText(below.attributes, side, ex); });
    return bytes;
}

std::optional<TransferFile> TransferFile::read(TextLines &text, int coverFields)
{
    static const QRegularExpression sizeLine(R"(^ *(-?\d{1,5})[ ,]+(\d{1,5})(?:[ ,]+([^,]*),?(.*))?$)");
    const QByteArrayView whole = text.rest();
    const QString header = text.next();
    TransferFile file{.isOldForm = !header.startsWith(usualHeader)};
    const QString counted = text.next();
    const auto fields = counted.contains(fieldCount) ? BlockText::count(counted.mid(fieldCount.size())) : coverFields;
    const auto sizes = sizeLine.match(text.next());
    file.ex = std::max(sizes.captured(1).toInt(), 0);
    if (!fields || !sizes.hasMatch() || (file.ex > 0 && !BlockFile::valid(file.ex)))
        return {};
    file.Total = {basQuillon::ToCurrency(sizes.captured(3)), basQuillon::ToCurrency(sizes.captured(4))};
    file.cover.issueDate = dateIn(text.next());
    readFormatLine(text.next(), file);
    readFields(text, *fields, file.cover);
    readPayment(header, file.cover);

    if (file.ex > 0)
        text.nextBytes();
    const auto form = file.isOldForm ? BlockText::Cells::EscapedLines : BlockText::Cells::Quoted;
    auto lines = file.ex > 0 ? BlockText::read(text, form) : readOldLayout(text, sizes.captured(2).toInt());
    // Lines that are left over mean that a count was too small. Only a part with a heading of its own may follow.
    const bool hasLeftovers = text.hasMore() && !text.rest().trimmed().startsWith('[');
    // A last line without its end may have lost the last digits of a price.
    if (!lines || text.failed() || hasLeftovers || !text.isAtLineStart())
        return {};
    file.breakdown = std::move(*lines);
    file.breakdown.isEnglish = header.contains(english);
    file.hasZeros = whole.chopped(text.rest().size()).contains('\0');
    return file;
}

void TransferFile::dropTextsInFigures()
{
    forEachFigure(breakdown, [](LineBlock::Line &line, DataColumn column, Side side) {
        if (const Value figure = line.side[side].cell(column); figure.isText() && !figure.text().startsWith(u'='))
            line.setCell(column, side, Money());
    });
}

void TransferFile::replace(StoredEstimate &document) const
{
    clsEstData &sheet = document.estm(0);
    const auto header = hUnit.value_or(BySide<QString>{sheet.hUnit(0, Side::Estimate), sheet.hUnit(0, Side::Cost)});
    const int shownFields = document.cover.maxFaces();
    document.flags.GFLAG = FileState::Sound;
    document.flags.FaceDirty = true;
    document.cover.Face = cover.Face;
    document.cover.extendTo(shownFields);
    document.cover.issueDate = cover.issueDate;
    document.cover.entry.decimals = cover.entry.decimals;
    document.cover.stored = {basEstimate::wholeTotal(Total.estimate), cover.Face.value(Cover::Tax),
                             cover.Face.value(Cover::Total)};
    document.cover.agreed = document.cover.followed = cover.followed;
    document.flags.mEnglish = breakdown.isEnglish;

    document.flags.EstDepth = ex == 0 ? oldLevels : DocumentFlags().EstDepth;
    document.clearSheets(ex);
    document.file.FatClear();
    for (const Side side : bothSides)
        sheet.hUnit(0, side, header[side]);
    breakdown.fill(document, 0);
    document.Account();
}

QString TransferFile::objection(clsEstimate &received) const
{
    const Money total = received.Total(Side::Estimate);
    if (total == Total.estimate && !hasZeros)
        return {};
    const clsEstData &sheet = received.estm(0);
    ToldRows differing;
    for (int line = 1; const LineBlock::Line &sent : breakdown.lines) {
        const Money there = sent.side.estimate.amount, here = sheet.LTotal(line, Side::Estimate);
        if (ex > 0 && sheet.kind(line).takesFigures() && there != here)
            differing.add(sheet.Name(line, Side::Estimate), toldAmount(there) + " → " + toldAmount(here));
        ++line;
    }
    QStringList text{"「" + cover.Face.value(Cover::Name) + "」は、送られたときの内容と違います。" +
                     "\rファイルが壊れているか、書き換えられています。"};
    if (total != Total.estimate)
        text +=
            QString("送られたときの合計　%1\r届いた行の合計　%2").arg(toldAmount(Total.estimate), toldAmount(total));
    if (!differing.isEmpty())
        text += differing.below("%1行の金額が、元の金額と違います。");
    return text.join(u'\r');
}

bool DocumentTransfer::DataPrint(File &file, const TransferOptions &options)
try {
    const OnError report{Answer::Report, Where("frmEstimate", "DataPrint")};
    const auto hold = cEst.WaitForSaving();
    auto transfer = hold ? TransferFile::take(cEst) : std::nullopt;
    if (!transfer || std::exchange(cEst.flags.Esc, false))
        return false;
    const bool mayHoldFormulas = !options.oldForm && cEst.ex > 0;
    if (!options.cost)
        transfer->breakdown.calculate(cEst.estm(0), 1, mayHoldFormulas ? mayTellCost : isFormula);
    transfer->keepBack(options);
    const QByteArray text = transfer->text(options);
    const qint64 start = file.position();
    return step([&] {
        file.put(start, text);
        return true;
    });
}
catch (const Leave &) {
    return false;
}

bool DocumentTransfer::DataInput(File &file)
try {
    const OnError report{Answer::Report, Where("frmEstimate", "DataInput")};
    const auto hold = cEst.WaitForSaving();
    if (!hold)
        return false;
    const qint64 start = file.position();
    const QByteArray bytes = rest(file);
    TextLines text(bytes);
    text.terminator = ReadTerminator;
    auto transfer = TransferFile::read(text, cEst.cover.maxFaces());
    if (!transfer) {
        if (!text.isTerminated())
            cEst.messages->tell("データ読み込み中にエラーが発生しました 中断します。", "ﾃﾞｰﾀ転送");
        return false;
    }
    file.seek(start + text.position());
    if (!SEE)
        transfer->dropTextsInFigures();
    transfer->replace(cEst);
    if (const QString objection = transfer->objection(cEst); !objection.isEmpty())
        cEst.messages->tell(objection, "ﾃﾞｰﾀ転送");
    return true;
}
catch (const Leave &) {
    return false;
}
