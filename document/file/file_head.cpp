#include "file_head.h"

#include "approvals.h"
#include "block_file.h"
#include "old_sheets.h"
#include "records.h"
#include "sheet_text.h"
#include "document/data/clsEstimate.h"
#include "document/data/layout.h"
#include "document/pricing/tax.h"
#include "platform/forms/form.h"
#include "platform/forms/screen.h"
#include "platform/system/system.h"
#include "platform/values/sjis.h"
#include "shell/core/company.h"
#include "shell/core/look.h"
#include "shell/files/byte_lines.h"
#include "shell/text/old_data.h"
#include "shell/text/text_parts.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int coverPosition = 257, coverEnd = 2048;
constexpr int hiddenAtTopRight = 9;

template<size_t n> QString textOf(const char (&field)[n])
{
    return OldSheets::textOf(bytesOf(field));
}

bool isBlank(const void *record, size_t size)
{
    const auto *bytes = static_cast<const char *>(record);
    return std::all_of(bytes, bytes + size, [=](char c) { return c == bytes[0]; }) &&
           (bytes[0] == 0 || bytes[0] == ' ');
}

float zoomIn(const char (&bytes)[4])
{
    const float zoom = basQuillon::CVSsub(bytesOf(bytes));
    return zoom < 0.2f || zoom > 5 ? 1 : zoom;
}

qint16 place(int twips)
{
    return qint16(std::clamp(twips, -32767, 32767));
}

}

// Cover texts

constexpr int withoutObjectNumber = 27; // Covers had so many fields before the object's number came.

QStringList FileHead::coverFields(QByteArrayView file, int least)
{
    const QByteArrayView area = file.first(qMin<qsizetype>(file.size(), coverEnd));
    qsizetype at = qMin<qsizetype>(coverPosition - 1, area.size());
    QByteArray line;
    basQuillon::bLineInput(area, line, at);
    int count = int(qBound<double>(least, leadingNumber(OldSheets::textOf(line)), coverEnd));
    basQuillon::bLineInput(area, line, at);
    QStringList fields(Cover::fields + 1);
    for (int field = 1; field <= count; field++) {
        if (field == Cover::ObjectNumber && count == withoutObjectNumber)
            count++, field++;
        if (at >= area.size() && file.size() < coverEnd)
            return {}; // the file ends within the cover
        if (field > Cover::fields && !area.sliced(qMin(at, area.size())).contains('\r'))
            break; // The count promises more than there is.
        basQuillon::bLineInput(area, line, at);
        fields.resize(qMax<qsizetype>(fields.size(), field + 1));
        fields[field] = OldSheets::textOf(line);
    }
    return fields;
}

static QByteArray coverHead(const QStringList &fields)
{
    return QByteArray::number(fields.size() - 1) + "\r\r";
}

int FileHead::firstWithoutRoom(const QStringList &fields)
{
    qsizetype position = coverPosition + coverHead(fields).size();
    for (int field = 1; field < fields.size(); field++) {
        if (position + 2 * (fields[field].size() + 1) > coverEnd) {
            // the fields left out still need a line each
            while (field > 1 && position + fields.size() - field > coverEnd)
                position -= Sjis::length(fields[--field]) + 1;
            return field;
        }
        position += Sjis::length(fields[field]) + 1;
    }
    return 0;
}

void FileHead::putFields(QByteArray &head, const QStringList &fields, int firstLeftOut)
{
    QByteArray text = coverHead(fields);
    for (int field = 1; field < fields.size(); field++)
        text += (firstLeftOut && field >= firstLeftOut ? QByteArray() : SheetText::clean(fields[field])) + '\r';
    text.append(std::max<qsizetype>(coverEnd - coverPosition + 1 - text.size(), 0), 0); // over longer, older texts
    head.replace(coverPosition - 1, text.size(), text);
}

// The oldest covers have their fields at fixed places, and lack the object's number and the total.
static ListedCover oldCover(const QByteArray &file)
{
    struct Place {
        Cover::Field field;
        int position, width;
    };
    // clang-format off
    static constexpr Place places[] = {
        {Cover::Customer,             13,  94},
        {Cover::Telephone,           107,  24},
        {Cover::Name,                131,  94},
        {Cover::Contact,             225,  24},
        {Cover::Site,                257, 128},
        {Cover::ExcludedWork,        513, 128},
        {Cover::Bank,                641, 128},
        {Cover::Validity,            769, 128},
        {Cover::PaymentTerms,        897, 128},
        {Cover::Remarks,            1025, 120},
        {Cover::PlannedPeriod,      1145,  64},
        {Cover::CustomerDepartment, 1217,  40},
        {Cover::CustomerNumber,     1257,   8},
        {Cover::SiteNumber,         1265,   8},
    };
    // clang-format on
    constexpr int costPosition = 1209, furtherPosition = 1281, furtherWidth = 60, furtherPerSector = 4;

    const auto text = [&](int position, int width) {
        return basQuillon::withoutEnd(OldSheets::textOf(file.mid(position - 1, width)));
    };
    const auto total = [](const QByteArray &real) { return moneyOfReal(basQuillon::CVDrec(real)).value_or(Money()); };
    const auto header = recordIn<OldHeader>(file);
    ListedCover cover{.fields = QStringList(Cover::fields + 1),
                      .issueDate = dateOf(header.issueDate),
                      .rawSums = {total(bytesOf(header.total)), total(file.mid(costPosition - 1, 8))},
                      .ex = 0,
                      .MidleEnd = header.MidleEnd};
    for (const Place &at : places)
        cover.fields[at.field] = text(at.position, at.width);
    for (int i = 0; Cover::Received + i <= Cover::PersonInCharge; i++) {
        const int sector = furtherPosition + i / furtherPerSector * OldFile::sector;
        cover.fields[Cover::Received + i] = text(sector + i % furtherPerSector * furtherWidth, furtherWidth);
    }
    cover.fields[Cover::Total] =
        generalText(basEstimate::totalOf(company, cover.issueDate, cover.rawSums.estimate, cover.fields[Cover::Tax]));
    return cover;
}

Claim ListedCover::claim(DocumentKind kind) const
{
    return Claim::of(company, kind, fields, payments(), rawSums);
}

// Header

// A document of size class 0 has none: where they would stand are the bytes of its first header.
static EntryFormat entryFormat(const EstHeader &header)
{
    if (header.ex == 0)
        return {};
    return EntryFormat::of(Sjis::decode(bytesOf(header.entryFormat)));
}

static Money totalIn(const EstHeader &header, Side side)
{
    return moneyOfReal(basQuillon::CVDrec(bytesOf(header.total[int(side)]))).value_or(Money());
}

template<class R> static std::optional<R> markedIn(QByteArrayView file)
{
    const auto stored = recordIn<R>(file);
    const bool isGiven =
        recordIn<EstHeader>(file).mark == EstHeader::usualMark && bytesOf(stored.mark) == QByteArrayView(R::usualMark);
    return isGiven ? std::optional(stored) : std::nullopt;
}

template<class R> static void putMarked(QByteArray &file, R record)
{
    putBytes(record.mark, R::usualMark);
    putRecord(file, record);
}

static EstGivenOut givenOutIn(QByteArrayView file)
{
    return markedIn<EstGivenOut>(file).value_or(EstGivenOut());
}

static Payments storedPayments(QByteArrayView file)
{
    const auto stored = markedIn<EstPayments>(file);
    if (!stored)
        return {};
    Payments known =
        Payments::of(Money::ofRaw(stored->total), Money::ofRaw(stored->received), Money::ofRaw(stored->thisTime),
                     Money::ofRaw(stored->later), Money::ofRaw(stored->paid));
    if (const auto elsewhere = Money::ofRaw(givenOutIn(file).elsewhere); abs(elsewhere) <= abs(known.before))
        known.elsewhere = elsewhere; // Else an older program has changed the amounts since.
    return known;
}

// An older program leaves it when it changes the payments, and then these count.
static Payments storedAgreement(QByteArrayView file, const Payments &followed)
{
    const auto stored = markedIn<EstAgreed>(file);
    if (!stored)
        return followed;
    Payments agreed = followed;
    agreed.total = Money::ofRaw(stored->total);
    agreed.later = Money::ofRaw(stored->later);
    return agreed.withTotal(followed.total) == followed ? agreed : followed;
}

static std::optional<Money> storedGivenOut(QByteArrayView file)
{
    const EstGivenOut stored = givenOutIn(file);
    return stored.isGivenOut ? std::optional(Money::ofRaw(stored.paid)) : std::nullopt;
}

static std::optional<QUuid> formerBillIn(QByteArrayView file)
{
    const auto stored = markedIn<EstFormerBill>(file);
    return stored && stored->bill > 0 && stored->bill == markedIn<EstDifference>(file).value_or(EstDifference()).bill
               ? std::optional(QUuid::fromRfc4122(bytesOf(stored->identity)))
               : std::nullopt;
}

static void putPayments(QByteArray &head, const ListedCover &cover)
{
    const Payments now = cover.payments();
    const auto &givenOut = cover.givenOut;
    putMarked(head, EstPayments{.total = now.total.raw(),
                                .received = now.received().raw(),
                                .thisTime = now.asked().raw(),
                                .later = now.later.raw(),
                                .paid = now.paid.raw()});
    putMarked(head, EstGivenOut{.elsewhere = now.elsewhere.raw(),
                                .isGivenOut = givenOut.has_value(),
                                .paid = givenOut.value_or(Money()).raw()});
    putMarked(head, EstAgreed{.total = cover.agreed.total.raw(), .later = cover.agreed.later.raw()});
}

int FileHead::FaceGet(clsEstimate &document, const QByteArray &file)
{
    const auto header = recordIn<EstHeader>(file);
    const ListedCover stored = coverIn(file, withoutObjectNumber).value_or(ListedCover());
    Cover &cover = document.cover;
    cover.extendTo(int(stored.fields.size()) - 1);
    for (int field = 1; field <= cover.maxFaces(); field++)
        cover.Face[field] = basQuillon::withoutEnd(stored.fields.value(field));
    cover.followed = stored.known;
    cover.agreed = stored.agreed;
    cover.givenOut = stored.givenOut;
    cover.issueDate = stored.issueDate;
    const Money sum = stored.rawSums.estimate;
    cover.stored = {basEstimate::wholeTotal(sum), cover.Face[Cover::Tax], cover.Face[Cover::Total]};
    const EstTypedTax typed = markedIn<EstTypedTax>(file).value_or(EstTypedTax());
    cover.typedTax = {Money::ofRaw(typed.tax), Money::ofRaw(typed.sum)};
    basEstimate::noteTypedTax(cover, sum);
    if (header.mark != EstHeader::usualMark)
        return 0;
    cover.entry = stored.entry;
    if (cover.entry.decimals.estimate.trimmed().isEmpty())
        cover.entry = {{company.DateForm.value(0), company.DateForm.value(1)}};
    document.layout.mnuDateNengo = !(header.plainDate & 1);
    return header.version < 5 ? header.version : 0;
}

static void putHeader(QByteArray &head, const ListedCover &cover)
{
    if (recordIn<EstHeader>(head).mark != EstHeader::usualMark) // Texts of the oldest cover lie there.
        head.replace(0, OldFile::sector, QByteArray(OldFile::sector, 0));
    auto header = recordIn<EstHeader>(head);
    header.mark = EstHeader::usualMark;
    header.ex = quint8(cover.ex);
    header.lock = 0;
    putDate(header.issueDate, cover.issueDate);
    for (size_t i = 0; i < 2; i++)
        putBytes(header.total[i], basQuillon::MKDsub(cover.rawSums[bothSides[i]].number()));
    if (cover.ex != 0)
        putBytes(header.entryFormat, Sjis::encode(cover.entry.codes()));
    for (int i = 0; const int field : {Cover::SiteNumber, Cover::ObjectNumber, Cover::CustomerNumber})
        header.numbers[i++] = basQuillon::TextNum(cover.fields.value(field));
    header.version = quint16(4 * 4096 + App::major * 16 + App::minor);
    putRecord(head, header);
    putPayments(head, cover);
}

void FileHead::FacePut(const clsEstimate &document, QByteArray &head)
{
    const Layout &layout = document.layout;
    const Cover &cover = document.cover;
    putHeader(head, {.fields = cover.Face,
                     .issueDate = cover.issueDate,
                     .rawSums = {document.Total(Side::Estimate), document.Total(Side::Cost)},
                     .ex = document.ex,
                     .entry = cover.entry,
                     .known = cover.payments(),
                     .agreed = cover.agreed,
                     .givenOut = cover.givenOut});
    auto header = recordIn<EstHeader>(head);
    const Rectangle &window = layout.window;
    for (int i = 0; const int twips : {window.left, window.top, window.width, window.height})
        header.place[i++] = twips;
    header.plainDate = !layout.mnuDateNengo;
    putRecord(head, header);
    putMarked(head, EstTypedTax{.tax = cover.typedTax.tax.raw(), .sum = cover.typedTax.sum.raw()});
}

std::optional<QUuid> FileHead::identity(QByteArrayView file)
{
    const auto stored = markedIn<EstIdentity>(file);
    return stored ? std::optional(QUuid::fromRfc4122(bytesOf(stored->identity))) : std::nullopt;
}

int FileHead::writer(QByteArrayView file)
{
    const auto stored = markedIn<EstIdentity>(file);
    return stored ? stored->writer : 0;
}

std::optional<QUuid> FileHead::readIdentity(const QString &coverFile)
{
    return identity(File::binary(coverFile, File::Read).get(1, OldFile::sector));
}

void FileHead::renewIdentity(const QString &coverFile)
{
    File file = File::binary(coverFile, File::Change);
    QByteArray head = file.get(1, OldFile::sector);
    putIdentity(head, QUuid::createUuid());
    file.put(1, head);
}

void FileHead::putIdentity(QByteArray &file, const QUuid &identity, int writer)
{
    if (recordIn<EstHeader>(file).mark != EstHeader::usualMark) // the oldest covers have texts at that place
        return;
    EstIdentity stored{.writer = quint16(writer)};
    putBytes(stored.identity, identity.toRfc4122());
    putMarked(file, stored);
}

void FileHead::putUnasked(QByteArray &file, bool isUnasked)
{
    if (recordIn<EstHeader>(file).mark == EstHeader::usualMark)
        putMarked(file, EstUnasked{.isUnasked = isUnasked});
}

bool FileHead::isUnasked(const QByteArray &file)
{
    return markedIn<EstUnasked>(file).value_or(EstUnasked()).isUnasked;
}

bool FileHead::takeUnasked(const QString &coverFile)
{
    const bool isTaken = isUnasked(File::binary(coverFile, File::Read).get(1, OldFile::sector));
    if (isTaken)
        File::binary(coverFile, File::Change).put(EstUnasked::position, EstUnasked());
    return isTaken;
}

// Documents without a window

std::optional<ListedCover> FileHead::FaceRead(QString path)
{
    if (!path.contains(u'.'))
        path += ".mit";
    File file = File::binary(path, File::Read);
    return coverIn(file.get(1, BlockFile::headSize).left(file.size()));
}

bool FileHead::isWhole(const QByteArray &file)
{
    const auto cover = coverIn(file);
    if (!cover || !BlockFile::valid(cover->ex))
        return cover.has_value();
    const BlockFile blocks(cover->ex, file);
    if (blocks.bytes().size() > file.size()) // Even the table of chains is cut.
        return false;
    const auto isThere = [&](int block) { return (qsizetype(block) + 1) * blocks.blockSize() <= blocks.size(); };
    return std::ranges::all_of(SheetText::sheets(blocks) + QList{0}, [&](int first) {
        const QList<int> chain = blocks.chain(first);
        return chain == QList{0} || std::ranges::all_of(chain, isThere);
    });
}

std::optional<ListedCover> FileHead::coverIn(const QByteArray &file, int leastFields)
{
    const QByteArray head = file.left(BlockFile::headSize);
    const QByteArray noSettings(sizeof(EstSettings), 0);
    const auto header = recordIn<EstHeader>(head);
    if (header.mark != EstHeader::usualMark) {
        if (head.size() < OldFile::sector || !recordIn<OldHeader>(head).isOfClass0())
            return {};
        ListedCover cover = oldCover(head);
        cover.settings = noSettings;
        return cover;
    }
    ListedCover cover{.fields = coverFields(head, leastFields),
                      .issueDate = dateOf(header.issueDate),
                      .ex = header.ex,
                      .entry = entryFormat(header),
                      .MidleEnd = header.MidleEnd,
                      .known = storedPayments(head),
                      .givenOut = storedGivenOut(head),
                      .differenceOf = markedIn<EstDifference>(head).value_or(EstDifference()).bill,
                      .formerBill = formerBillIn(head),
                      .identity = identity(head)};
    if (cover.fields.isEmpty() || head.size() < coverPosition)
        return {};
    cover.agreed = storedAgreement(head, cover.known);
    for (const Side side : bothSides)
        cover.rawSums[side] = totalIn(header, side);
    cover.settings =
        header.ex == 0 ? noSettings : head.mid(EstSettings::position - 1).leftJustified(noSettings.size(), 0);
    return cover;
}

QByteArray FileHead::withCover(QByteArray file, const ListedCover &cover)
{
    const bool isNew = file.size() <= qsizetype(sizeof(EstHeader));
    const bool hasPlace = !isNew && recordIn<EstHeader>(file).mark == EstHeader::usualMark;
    // Lines that are stored stay as they are, and so do their counts.
    const OldCounts counts = isNew ? OldCounts{cover.MidleEnd, 0} : oldCountsIn(file);
    file = file.leftJustified(BlockFile::headSize, 0);
    putHeader(file, cover);
    auto header = recordIn<EstHeader>(file);
    header.MidleEnd = quint8(counts.MidleEnd);
    header.secEnd = quint16(counts.secEnd);
    if (!hasPlace) {
        const bool hasScreen = !Form::all().empty(); // Work without any window is not to open the display.
        const double width = hasScreen ? double(Screen::width()) : 1024 * 15;
        const double height = hasScreen ? double(Screen::height()) : 768 * 15;
        for (int i = 0; const double twips : {0.1 * width, 0.1 * height, 0.8 * width, 0.8 * height})
            header.place[i++] = qRound(twips);
    }
    putRecord(file, header);
    putMarked(file, EstDifference{.bill = cover.differenceOf});
    EstFormerBill former{.bill = cover.formerBill ? cover.differenceOf : 0};
    putBytes(former.identity, cover.formerBill.value_or(QUuid()).toRfc4122());
    putMarked(file, former);
    if (!identity(file))
        putIdentity(file, QUuid::createUuid());
    putFields(file, cover.fields, firstWithoutRoom(cover.fields));
    if (cover.ex != 0 && !cover.settings.isEmpty())
        file.replace(EstSettings::position - 1, cover.settings.size(), cover.settings);
    return file;
}

void FileHead::FaceWrite(const QString &path, const ListedCover &cover)
{
    File next = File::output(path); // It holds the old file, so no save gets in between.
    next.put(1, withCover(File::exists(path) ? File::content(path) : QByteArray(), cover));
    next.close();
}

void FileHead::FileLock(const QString &path, int value)
{
    File file = File::binary(path, File::Change);
    if (file.get(1, 1) != "\xFF") // the older pair has a text at that place
        return;
    file.put(offsetof(EstHeader, lock) + 1, QByteArray(1, char(value)));
}

// Settings

static void takePlaces(clsEstimate &document, Layout &layout, const EstSettings &settings)
{
    const Rectangle &screen = layout.screen;
    Rectangle &window = layout.window;
    if (settings.place[0] > 0 && settings.place[0] < screen.width - 500)
        window.left = settings.place[0];
    if (settings.place[1] > 0 && settings.place[1] < screen.height - 500)
        window.top = settings.place[1];
    if (layout.WindowState == WindowState::Normal && settings.place[2] > 1000 && settings.place[3] > 1000) {
        window.width = settings.place[2];
        window.height = settings.place[3];
    }
    float &zoom = document.Ewn(0).mds;
    if (settings.zoom > 50 && settings.zoom < 200)
        zoom = settings.zoom / 100.0f;
    if (zoom <= 0 || zoom > 3)
        zoom = layout.madoScale;
    for (size_t i = 0; i < 4; i++) {
        const auto &standard = i % 2 ? look.BackColors : look.ForeColors;
        const bool isPlain = settings.colours[i] <= White;
        (i % 2 ? layout.ColBack : layout.ColFore)[bothSides[i / 2]] = isPlain ? settings.colours[i] : standard[i / 2];
    }
}

// No fixed format says whether the tree is shown, or where the totals were put.
static void takeTreeAndTotals(Layout &layout, const EstSettings &settings)
{
    layout.mnuTreeOn = settings.bits & 1;
    if ((layout.amountPos & 7) == 0) {
        layout.amountLeft = settings.amountPlace[0] / 200.0;
        layout.amountTop = settings.amountPlace[1] / 200.0;
    }
}

static void putTreeAndTotals(const Layout &layout, EstSettings &settings)
{
    settings.bits = quint8((settings.bits & ~1) | int(layout.mnuTreeOn));
    for (int i = 0; layout.amountPos == 0 && i < 2; i++) {
        const double part = std::round((i ? layout.amountTop : layout.amountLeft) * 200);
        settings.amountPlace[i] = quint8(part < 0 || part > 255 ? 0 : part);
    }
}

static void takeFacePlace(Layout &layout, const qint16 (&place)[4])
{
    const Rectangle &client = layout.client;
    Rectangle &face = layout.mdiFace;
    face.left = place[0] < 0 || place[0] > client.width - 2000 ? 0 : place[0];
    face.top = place[1] < 0 || place[1] > client.height - 2000 ? 0 : place[1];
    face.width = std::min<int>(place[2], client.width - face.left);
    face.height = std::min<int>(place[3], client.height - face.top);
    if (face.width < 1)
        face.width = 3000;
    if (face.height < 1)
        face.height = 4500;
}

static void takeUnit(QString &unit, const char (&stored)[8])
{
    const QByteArray bytes = bytesOf(stored);
    if (bytes[0] == 0 || std::ranges::any_of(bytes, [](char byte) { return byte > 0 && byte < ' '; }))
        return;
    const QString text = textOf(stored).trimmed();
    if (text.size() <= 5 && Sjis::length(text) <= qsizetype(sizeof stored)) // damaged bytes take more room again
        unit = text;
}

static void checkWidths(clsEstData &sheet)
{
    int sum = 0, widest = 0;
    for (int column = 0; column <= 8; column++) {
        sum += sheet.colW(column);
        widest = std::max(widest, sheet.colW(column));
    }
    if (widest >= 26 || sum <= 7) {
        for (int column = 0; const int width : {4, 11, 12, 3, 10, 12, 12, 6})
            sheet.colW(column++, width);
        sheet.colW(9, 10000);
        sheet.colW(10, 5000);
    }
    if (sheet.colW(9) < 2000)
        sheet.colW(9, 10000);
    if (sheet.colW(10) < 1000)
        sheet.colW(10, 5000);
}

void FileHead::FaceR(clsEstimate &document, const QByteArray &file)
{
    Layout &layout = document.layout;
    const auto settings = recordIn<EstSettings>(file);
    DocumentFlags &flags = document.flags;
    const Cover &cover = document.cover;
    clsEstData &items = document.estm(0);
    const bool full = !flags.ColFix;

    flags.mEnglish = settings.mEnglish == 'E';
    flags.SetUnit = UnitWords().lumpSum;
    flags.SameUnit = UnitWords().ditto;
    if (document.ex > 0) { // Old files know no others. They say how the lines count, also where the format is fixed.
        takeUnit(flags.SetUnit, settings.SetUnit);
        takeUnit(flags.SameUnit, settings.SameUnit);
    }
    if (full) {
        flags.TopAbc = settings.TopAbc == 'A';
        flags.NumberSkip = settings.NumberSkip == 'N';
    }

    for (const Side side : bothSides) {
        const QString text = textOf(settings.hUnit[int(side)]).trimmed();
        const bool hasCode = text.isEmpty() || (text[0] >= u'/' && text[0] <= u'9');
        items.hUnit(0, side, !hasCode ? text : cover.entry.decimals[side] + text.mid(3));
    }
    for (int column = 0; column <= 8; column++)
        items.colW(column, settings.colW[column]);
    for (int i = 0; i < 2; i++)
        items.colW(9 + i, settings.wideColW[i]);
    checkWidths(items);

    if (document.ex == 0) {
        layout.amountPos = hiddenAtTopRight;
        layout.ColFore = Layout().ColFore;
        layout.ColBack = Layout().ColBack;
    }
    else {
        if (!full)
            layout.amountPos = settings.amountPos;
        const bool isStored = !isBlank(settings.place, 16);
        if (isStored && full)
            takePlaces(document, layout, settings);
        if (isStored)
            takeTreeAndTotals(layout, settings);
    }
    layout.mnuAmount = !(layout.amountPos & 8);
    layout.amountPos &= 7;
    if (!isBlank(settings.facePlace, 16))
        takeFacePlace(layout, settings.facePlace);
    document.Ewn(-1).mds = zoomIn(settings.zooms[0]);
    layout.madoScale = zoomIn(settings.zooms[1]);

    document.cover.permits = Approvals::in(file).permits;
    if (isApproved(document.cover.permits) && !document.cover.givenOut)
        document.cover.givenOut = Money(); // Older versions leave all payments off the paper.
}

void FileHead::putSheetSettings(const clsEstimate &document, QByteArray &head)
{
    auto settings = recordIn<EstSettings>(head);
    for (const Side side : bothSides)
        putBytes(settings.hUnit[int(side)], Sjis::cut(document.estm(0).hUnit(0, side), 16));
    putBytes(settings.SetUnit, Sjis::cut(document.flags.SetUnit, 8), ' ');
    putBytes(settings.SameUnit, Sjis::cut(document.flags.SameUnit, 8), ' ');
    putRecord(head, settings);
}

QByteArray FileHead::sheetSettings(QByteArrayView file)
{
    const auto settings = recordIn<EstSettings>(file);
    return bytesOf(settings.hUnit[0]) + bytesOf(settings.hUnit[1]) + bytesOf(settings.SetUnit) +
           bytesOf(settings.SameUnit);
}

static void putOwnFormat(const clsEstimate &document, EstSettings &settings)
{
    const Layout &layout = document.layout;
    const clsEstData &items = document.estm(0);
    const clsEstMdi &panel = document.Ewn(0);
    const clsEstData &shown = panel.nephew > 0 ? document.estm(panel.nephew) : items;

    for (int column = 0; column <= 8; column++)
        settings.colW[column] = quint8(items.colW(column));
    for (int i = 0; i < 2; i++)
        settings.wideColW[i] = quint16(shown.colW(9 + i) > 32767 ? 28672 : shown.colW(9 + i));
    putBytes(settings.colMark, "SX");
    settings.ColFix = document.flags.ColFix;

    if (layout.WindowState == WindowState::Normal) {
        const Rectangle &window = layout.window;
        for (int i = 0; const int twips : {window.left, window.top, window.width, window.height})
            settings.place[i++] = place(twips);
    }
    settings.bits = quint8(4 * layout.mnuStatus + 8 * int(layout.WindowState));
    settings.zoom = quint16(std::lround(panel.mds * 100));
    for (size_t i = 0; i < 4; i++)
        settings.colours[i] = (i % 2 ? layout.ColBack : layout.ColFore)[bothSides[i / 2]];
    settings.TopAbc = document.flags.TopAbc ? 'A' : ' ';
    settings.NumberSkip = document.flags.NumberSkip ? 'N' : ' ';
}

void FileHead::FaceW(clsEstimate &document, QByteArray &head)
{
    putSheetSettings(document, head);
    const Layout &layout = document.layout;
    auto settings = recordIn<EstSettings>(head);
    // Under a fixed format the document is shown as the member likes it, and keeps the format that it has.
    if (const bool isNew = settings.TopAbc == 0; isNew || !document.flags.ColFix)
        putOwnFormat(document, settings);
    putTreeAndTotals(layout, settings);

    settings.unused1 = 0;
    settings.amountPos = quint8(layout.amountPos + (layout.mnuAmount ? 0 : 8));
    settings.panels = quint8(document.MaxDetail + 1);

    const Rectangle face = layout.faceIsNormal ? layout.mdiFace : Rectangle();
    for (int i = 0; const int twips : {face.left, face.top, face.width, face.height})
        settings.facePlace[i++] = place(twips);
    std::fill(std::begin(settings.unused2), std::end(settings.unused2), 0);
    putBytes(settings.zooms[0], basQuillon::MKSsub(document.Ewn(-1).mds));
    putBytes(settings.zooms[1], basQuillon::MKSsub(layout.madoScale));
    settings.mEnglish = document.flags.mEnglish ? 'E' : ' ';
    putRecord(head, settings);
}
