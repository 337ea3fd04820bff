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
constexpr int oldLevels = 2;
constexpr int mostOldItems = 50;
constexpr int mostOldDetails = 250;

// What the receiver is not to see leaves the lines.
void keepBack(LineBlock &block, const TransferOptions &options)
{
    for (LineBlock::Line &line : block.lines) {
        auto &[estimate, cost] = line.side;
        if (!options.cost) {
            cost = withoutFigures(cost, block.isEnglish);
            if (line.below && line.below->attributes.print == SheetAttributes::CostsOnly)
                line.below.reset();
        }
        if (options.noPrices)
            for (int part = 0; part <= block.parts; ++part)
                for (const Side side : bothSides) {
                    line.setCell({DataColumn::Price, part}, side, Money());
                    line.setCell({DataColumn::Amount, part}, side, Money());
                }
        if (line.below)
            keepBack(*line.below, options);
    }
}

// The reader expects a block for every attribute text, and for no line without one.
QString attributeText(const LineBlock &below, Side side, int sizeClass)
{
    const QString text = AttributeText::write(below.attributes, side, sizeClass);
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
    return Value(line.split(u' ', Qt::SkipEmptyParts).mid(0, 3).join(u'/')).date().date();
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
              "Other firms read all fields of the cover. What a further one says to them has to be decided here.");

void DataFacePut(QByteArray &text, const clsEstimate &document, const TransferOptions &options)
{
    const Cover &cover = document.cover;
    const clsEstData &breakdown = document.estm(0);
    const Money total = options.noPrices ? Money() : document.Total(Side::Estimate);
    const Money cost = options.noPrices || !options.cost ? Money() : document.Total(Side::Cost);
    addLine(text, options.oldForm ? oldHeader
                                  : usualHeader + (options.withProcess ? withChart : QString()) +
                                        (document.flags.mEnglish ? english : QString()) +
                                        (options.isBill ? ofBill : QString()) + payment(cover));
    addLine(text, fieldCount + QString::number(cover.maxFaces()));
    addLine(text, printed(document.ex) + printed(breakdown.numEnd()) + generalText(total) +
                      (options.oldForm ? QString() : u',' + generalText(cost)));
    addLine(text, dateLine(cover.issueDate, options.oldForm));
    addLine(text, cover.entry.codes() + breakdown.hUnit(0, Side::Estimate) + u' ' + breakdown.hUnit(0, Side::Cost));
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

LineBlock readOldLayout(TextItems &text, int items)
{
    if (items > mostOldItems)
        fail(Err::BadRecord);
    LineBlock breakdown;
    while (breakdown.count() < items) {
        LineBlock::Line &item = breakdown.lines.emplace_back();
        auto &[estimate, cost] = item.side;
        estimate.name = text.line();
        cost.price = basQuillon::ToCurrency(text.item());
        estimate.price = basQuillon::ToCurrency(text.item());
        estimate.peace = cost.peace = 1;
        if (const int details = TextItems::countIn(text.item(), mostOldDetails))
            item.below = std::make_unique<LineBlock>(BlockText::readOldLines(text, details));
    }
    return breakdown;
}

void readCover(TextItems &text, int fields, Cover &cover)
{
    for (int field = 1; field <= fields; ++field) {
        cover.extendTo(field);
        cover.Face[field] = text.line();
    }
    for (const int field : Cover::amounts)
        if (const auto amount = toMoney(cover.Face[field]))
            cover.Face[field] = generalText(*amount);
}

}

TransferFile TransferFile::read(TextItems &text, int coverFields)
{
    static const QRegularExpression between("[ ,]+");
    const QString header = text.line(), counted = text.line();
    const int fields = counted.contains(fieldCount) ? TextItems::countIn(counted.mid(fieldCount.size())) : coverFields;
    const QStringList sizes = text.line().split(between, Qt::SkipEmptyParts);
    TransferFile file{.ex = std::max(sizes.value(0).toInt(), 0),
                      .Total = {basQuillon::ToCurrency(sizes.value(2)), basQuillon::ToCurrency(sizes.value(3))}};
    if (file.ex > 0 && !BlockFile::valid(file.ex))
        fail(Err::BadRecord);
    file.cover.issueDate = dateIn(text.line());
    const QString codes = text.line(), attributes = codes.mid(8);
    file.cover.entry = EntryFormat::of(codes);
    // The estimate side's text may hold a blank itself.
    if (const qsizetype blank = attributes.lastIndexOf(u' '); blank > 0)
        file.hUnit = {attributes.left(blank), attributes.mid(blank + 1)};
    readCover(text, fields, file.cover);
    readPayment(header, file.cover);

    if (file.ex == 0) {
        file.breakdown = readOldLayout(text, sizes.value(1).toInt());
    }
    else {
        text.line();
        const bool isOldForm = !header.startsWith(usualHeader);
        BlockText::read(text, isOldForm ? BlockText::Cells::EscapedLines : BlockText::Cells::Quoted, file.breakdown);
    }
    text.expectEnd();
    file.hasZeros = text.hasZeros;
    file.breakdown.isEnglish = header.contains(english);
    return file;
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
    auto lines = hold ? LineBlock::take(cEst, 0, 1, clsEstData::lastLine) : std::nullopt;
    if (!lines || std::exchange(cEst.flags.Esc, false))
        return false;
    lines->say(UnitWords()); // Whoever reads it knows no others.
    const bool mayHoldFormulas = !options.oldForm && cEst.ex > 0;
    const auto tellsCosts = [&](DataColumn::Kind kind, const Value &cell) {
        if (kind == DataColumn::Note)
            return Formula::readsCosts(cell);
        return mayHoldFormulas ? Formula::mayTellCost(cell) : cell.text().startsWith(u'=');
    };
    if (!options.cost)
        lines->calculate(cEst.estm(0), 1, tellsCosts);
    keepBack(*lines, options);
    QByteArray text;
    DataFacePut(text, cEst, options);
    if (cEst.ex == 0) {
        addOldLayout(text, *lines);
    }
    else {
        addLine(text, "EX2");
        BlockText::write(text, *lines, options.oldForm ? BlockText::Cells::Lines : BlockText::Cells::Quoted,
                         attributeText, cEst.ex);
    }
    const qint64 start = file.position();
    return step([&] {
        file.put(start, text);
        return true;
    });
}
catch (const Leave &) {
    return false;
}

bool DocumentTransfer::DataInput(File &file, Texts texts)
try {
    const OnError report{Answer::Report, Where("frmEstimate", "DataInput")};
    const auto hold = cEst.WaitForSaving();
    if (!hold)
        return false;
    TextItems text{
        .file = File::input(file.path()), .terminator = ReadTerminator, .dropsTexts = texts == Texts::Drop && !SEE};
    text.file.seek(file.position());
    TransferFile received;
    const int error = tried([&] { received = TransferFile::read(text, cEst.cover.maxFaces()); });
    if (error != 0) {
        if (error != Err::Cancelled)
            cEst.messages->tell("データ読み込み中にエラーが発生しました 中断します。", "ﾃﾞｰﾀ転送");
        return false;
    }
    file.seek(text.file.position());
    received.replace(cEst);
    if (const QString objection = received.objection(cEst); !objection.isEmpty())
        cEst.messages->tell(objection, "ﾃﾞｰﾀ転送");
    return true;
}
catch (const Leave &) {
    return false;
}
