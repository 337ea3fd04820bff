#include "document_copy.h"

#include "document/data/cover_field.h"
#include "document/file/block_file.h"
#include "document/file/cover_titles.h"
#include "document/file/document_file.h"
#include "document/file/held_file.h"
#include "document/file/records.h"
#include "document/pricing/tax.h"
#include "platform/values/sjis.h"
#include "shell/config/cover_contents.h"
#include "shell/core/company.h"
#include "shell/text/old_data.h"
#include "shell/text/text_conversion.h"

using namespace basQuillon;

namespace {

// A firm may have given this field to the number of the document that a copy was made of.
constexpr Cover::Field sourceField = Cover::PlannedPeriod;

QStringList titlesIn(const BookPlace &place)
{
    QStringList titles = basEstimate::GetEstFaceTitle(place.wk, place.BS);
    for (QString &title : titles)
        title = Z2A(title).remove(u' ');
    return titles;
}

QByteArray withLumpSum(const ListedCover &cover, const QString &name)
{
    const auto cells = [](const QString &title, Money amount) {
        return QStringList{title, "", "式", "1", generalText(amount), generalText(amount), "", ""};
    };
    QStringList line = cells(name, cover.rawSums[Side::Estimate]);
    if (cover.rawSums[Side::Cost])
        line += cells("", cover.rawSums[Side::Cost]);
    BlockFile blocks(cover.ex);
    blocks.head = FileHead::withCover({}, cover);
    blocks.write(0, Sjis::encode(line.join(u'\t')) + "\r\r");
    return blocks.bytes();
}

// One item, whose sheet of one line takes the first sector of the details.
QByteArray oldStyleWithLumpSum(const ListedCover &cover, const QString &name)
{
    constexpr int sector = 256;
    constexpr quint16 firstSector = 19;
    QByteArray file = FileHead::withCover({}, cover).leftJustified(firstSector * sector, 0);
    auto header = recordIn<EstHeader>(file);
    header.secEnd = firstSector + 1;
    putRecord(file, header);

    OldItemRecord item{.eon = 1, .first = firstSector};
    putBytes(item.name, "\xFE");
    putBytes(item.cost, MKDsub(cover.rawSums[Side::Cost].number()));
    putBytes(item.amount, MKDsub(cover.rawSums[Side::Estimate].number()));
    putRecordAt(file, EstSettings::position - 1, item);

    OldLineRecord line{};
    putBytes(line.texts, Sjis::encode(name) + "\xFF\xFE");
    putBytes(line.unit, Sjis::encode(u"式") + '\xFE');
    for (const Side side : bothSides) {
        putBytes(line.figures[int(side)].quantity, MKSsub(1));
        putBytes(line.figures[int(side)].price, MKSsub(float(cover.rawSums[side].number())));
    }
    putRecordAt(file, (firstSector - 1) * sector, line);
    return file;
}

}

std::optional<DocumentCopy> DocumentCopy::of(const Shelf &shelf, int number, const BookPlace &destination,
                                             Options options)
{
    const auto files = shelf.find(number);
    if (!files)
        return {};
    DocumentCopy copy;
    const FileImage image = DocumentPaths{files->coverFile(), files->detailFile()}.read();
    copy.coverFile = DocumentFile::withoutRemains(image.cover);
    const auto cover = FileHead::coverIn(copy.coverFile);
    if (!cover || (!options.coverOnly && !DocumentFile::isWhole(image)))
        return {};
    copy.listed = *cover;
    QStringList &fields = copy.listed.fields;
    fields[Cover::Tax] = basEstimate::taxWithRate(company, fields[Cover::Tax], cover->rawSums.estimate,
                                                  fields[Cover::Total], cover->issueDate);
    copy.jobTax = fields[Cover::Tax];
    copy.totalBefore =
        basEstimate::coverTotal(company, cover->rawSums.estimate, copy.jobTax, fields[Cover::Total]).total;

    const DocumentKind kind = shelf.place().wk;
    const bool staysHere = Folder::same(shelf.place().dataFolder, destination.dataFolder);
    if (staysHere && kind == DocumentKind::Estimate && kind == destination.wk)
        fields[Cover::SiteNumber].clear(); // Whoever sums up the orders of a month would count it as another one.
    if (kind != destination.wk)
        copy.becomeOtherKind(shelf.place(), destination);
    copy.startPayments(kind, destination.wk);
    if (shelf.place().BS != destination.BS)
        copy.leaveCompany(shelf.place());
    const QString origin = (options.coverOnly ? " " : "") + QString::number(number);
    if (options.coverOnly)
        copy.takeCoverOnly((kind == DocumentKind::Estimate ? "見積番号" : "請求番号") + origin);
    else if (files->isPair())
        copy.detailFile = image.data;
    if (options.withNumber && keepsNumber(destination))
        copy.listed.fields[sourceField] = origin;
    copy.fillBlanks(destination);
    if (kind != destination.wk || (staysHere && cover->issueDate.isValid()))
        copy.beginToday();
    copy.dropStamps();
    if (options.withChart)
        copy.chart = shelf.chart(number);
    return copy;
}

std::optional<DocumentCopy> DocumentCopy::ofFile(const QString &path)
{
    const FileImage image{File::content(path), {}};
    const auto cover = DocumentFile::isWhole(image) ? FileHead::coverIn(image.cover) : std::nullopt;
    if (!cover)
        return {};
    DocumentCopy copy;
    copy.coverFile = DocumentFile::withoutRemains(image.cover);
    copy.listed = *cover;
    return copy;
}

void DocumentCopy::beginToday()
{
    listed.issueDate = now().date();
    setTax(basEstimate::atPresentRate(company, listed.fields[Cover::Tax]));
}

void DocumentCopy::dropStamps()
{
    if (constexpr qsizetype mark = offsetof(EstSettings, permitMark); listed.settings.mid(mark, 1) == "P")
        listed.settings[mark] = 0;
}

bool DocumentCopy::keepsNumber(const BookPlace &destination)
{
    return titlesIn(destination).value(sourceField - 1).contains("番号");
}

ListOutcome DocumentCopy::addTo(Book &book, int number, const QList<Book::Account> &others) const
{
    const auto arrival = [&](int next, const Shelf &shelf, FileMoves &moves) -> std::optional<PickEntry> {
        return number < next ? std::nullopt : std::optional(putInto(shelf, number, moves));
    };
    return book.add(arrival, others);
}

ListOutcome DocumentCopy::fill(Book &book, int number) const
{
    return book.fill(
        number, [&](int free, const Shelf &shelf, FileMoves &moves) { return putInto(shelf, free, moves); },
        Station::here());
}

PickEntry DocumentCopy::putInto(const Shelf &shelf, int number, FileMoves &moves) const
{
    const QString base = shelf.takeFileName(number);
    shelf.makeRoom(number, moves);
    if (detailFile && !detailFile->isEmpty())
        moves.write(base + ".dt", *detailFile);
    QByteArray file = FileHead::withCover(coverFile, listed);
    FileHead::putIdentity(file, QUuid::createUuid());
    FileHead::putUnasked(file, false);
    moves.write(base + (detailFile ? ".fc" : ".mit"), file);
    if (!chart.isEmpty())
        shelf.takeChart(chart, number, moves);
    return EntryRules::entryOf(shelf.place().wk, number, listed);
}

void DocumentCopy::takeCoverOnly(const QString &lineName)
{
    if (listed.ex == 0) {
        listed.MidleEnd = 1;
        coverFile = oldStyleWithLumpSum(listed, lineName);
        return;
    }
    // The tens stand for a larger table of blocks, which one line does not need.
    listed.ex = std::max(listed.ex % 10, 1);
    listed.MidleEnd = 0;
    // The marks of a breakdown by parts stand here.
    listed.settings.replace(5, 10, QByteArray(10, ' '));
    coverFile = withLumpSum(listed, lineName);
}

// The validity of an estimate would else be printed where a bill names the bank account.
void DocumentCopy::becomeOtherKind(const BookPlace &source, const BookPlace &destination)
{
    const QStringList before = titlesIn(source), after = titlesIn(destination);
    for (int field = Cover::Name; field < listed.fields.size(); ++field)
        if (CoverField::of(field).meaning == CoverField::AsTitled && before.value(field - 1) != after.value(field - 1))
            listed.fields[field].clear();
}

// What the company writes into all its covers is the other one's affair, above all the account: that may go on in the
// fields below it, which have no titles then.
void DocumentCopy::leaveCompany(const BookPlace &source)
{
    QStringList contents;
    tried([&] { basEstimate::GetFaceContent(source.wk, source.BS, contents); });
    const QStringList titles = titlesIn(source);
    bool isOfAccount = false;
    for (int field = 1; field <= Cover::fields; ++field) {
        const QString title = titles.value(field - 1);
        isOfAccount = like(title, u"振*込*先") || (isOfAccount && title.isEmpty());
        if (QString &text = listed.fields[field];
            field != Cover::Tax && (isOfAccount || text == contents.value(field - 1)))
            text.clear();
    }
}

// It is a new paper, and asks for its whole total. A deposit stands on the estimate until there is a bill.
void DocumentCopy::startPayments(DocumentKind from, DocumentKind to)
{
    const Payments source = listed.payments();
    const bool isOfBill = from == DocumentKind::Bill, becomesBill = to == DocumentKind::Bill;
    isFurther = !isOfBill && becomesBill;
    Payments start{.total = source.total, .later = isOfBill || source.before ? Money() : source.later};
    if (isOfBill && becomesBill)
        bill = source;
    for (const CoverField &it : CoverField::all)
        if (QString &text = listed.fields[it.field];
            it.meaning == CoverField::WhatCame && !isFurther && !text.isEmpty())
            text = it.mode == FieldMode::Number ? "0" : "";
    if (isFurther)
        start.paid = source.received();
    if (start != listed.payments())
        listed.agree(start);
    listed.givenOut.reset();
    listed.differenceOf = 0;
    listed.formerBill.reset();
}

void DocumentCopy::claimNext()
{
    listed.fields[Cover::Tax] = jobTax;
    listed.agree(bill->next());
    isFurther = true;
}

// It asks for what is missing there, and takes off what came too much, but no more than it asks for.
void DocumentCopy::takeAlong(Book::Account &unsettled)
{
    Payments now = listed.payments();
    const Money moved = std::max(unsettled.seen.open(), std::min(-now.open(), Money()));
    unsettled.now.paid += moved;
    now.paid -= moved;
    now.elsewhere = 0;
    listed.agree(now);
    listed.givenOut = now.paid;
    listed.formerBill = listed.differenceOf ? std::nullopt : unsettled.identity;
    listed.differenceOf = listed.differenceOf ? -1 : unsettled.bill.number;
}

void DocumentCopy::setTax(const QString &text)
{
    listed.fields[Cover::Tax] = basEstimate::taxWithRate(company, text);
    const Money total = basEstimate::coverTotal(company, listed.rawSums.estimate, text, listed.fields[Cover::Total],
                                                basEstimate::Reading::AsToday)
                            .total;
    listed.agree(listed.payments().withTotal(total));
}

bool DocumentCopy::lacksTax() const
{
    const QString &tax = listed.fields[Cover::Tax];
    return isFurther && !bill && (basEstimate::lacksTax(tax) || basEstimate::taxKind(tax) == "税抜");
}

// The sums of a copy are those of its original, so that its tax is not the usual one.
void DocumentCopy::fillBlanks(const BookPlace &destination)
{
    QStringList contents;
    tried([&] { basEstimate::GetFaceContent(destination.wk, destination.BS, contents); });
    for (int field = 1; field <= Cover::fields; ++field)
        if (listed.fields[field].isEmpty() && field != Cover::Tax)
            listed.fields[field] = contents.value(field - 1);
}
