#include "file_head.h"

#include "block_file.h"
#include "records.h"
#include "sheet_text.h"
#include "document/data/clsEstimate.h"
#include "document/data/layout.h"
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

template<size_t n> QByteArray bytesOf(const char (&field)[n])
{
    return QByteArray(field, n);
}
QString decoded(const QByteArray &text)
{
    return basQuillon::nvCnv(text.split('\0').first());
}
template<size_t n> QString textOf(const char (&field)[n])
{
    return decoded(bytesOf(field));
}

template<size_t n> void put(char (&field)[n], const QByteArray &bytes, char fill = 0)
{
    std::copy_n(bytes.leftJustified(n, fill, true).constData(), n, field);
}

QDate dateOf(const quint8 (&bytes)[3])
{
    const QDate date(bytes[0] + 1900, bytes[1], bytes[2]);
    return date.year() < 1950 ? date.addYears(100) : date;
}

void put(quint8 (&bytes)[3], QDate date)
{
    bytes[0] = quint8(date.isValid() ? date.year() - 1900 : 0);
    bytes[1] = quint8(date.month());
    bytes[2] = quint8(date.day());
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

QStringList FileHead::coverFields(QByteArrayView file, int least)
{
    const QByteArrayView area = file.first(qMin<qsizetype>(file.size(), coverEnd));
    qsizetype at = qMin<qsizetype>(coverPosition - 1, area.size());
    QByteArray line;
    basQuillon::bLineInput(area, line, at);
    int count = int(qBound<double>(least, leadingNumber(decoded(line)), coverEnd));
    basQuillon::bLineInput(area, line, at);
    QStringList fields(Cover::fields + 1);
    for (int field = 1; field <= count; field++) {
        if (field == Cover::ObjectNumber && count == Cover::fields - 1)
            count++, field++;
        if (at >= area.size() && file.size() < coverEnd)
            return {}; // the file ends within the cover
        if (field > Cover::fields && !area.sliced(qMin(at, area.size())).contains('\r'))
            break; // The count promises more than there is.
        basQuillon::bLineInput(area, line, at);
        fields.resize(qMax<qsizetype>(fields.size(), field + 1));
        fields[field] = decoded(line);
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
    head.replace(coverPosition - 1, text.size(), text);
}

// Header

int FileHead::FaceGet(clsEstimate &document, const QByteArray &file)
{
    Layout &layout = document.layout;
    const auto header = recordIn<EstHeader>(file);
    Cover &cover = document.cover;
    cover.issueDate = dateOf(header.issueDate);
    cover.exf = {Sjis::decode(bytesOf(header.exf01[0])), Sjis::decode(bytesOf(header.exf01[1])),
                 Sjis::decode({header.exf23, 1}), Sjis::decode({header.exf23 + 1, 1})};
    if (cover.exf[0].trimmed().isEmpty())
        cover.exf = {company.DateForm.value(0), company.DateForm.value(1), "", "1"};
    layout.mnuDateNengo = !(header.plainDate & 1);

    const QStringList fields = coverFields(file, Cover::fields - 1);
    cover.extendTo(int(fields.size()) - 1);
    for (int field = 1; field <= cover.maxFaces(); field++)
        cover.Face[field] = basQuillon::withoutEnd(fields.value(field));
    return header.version < 5 ? header.version : 0;
}

static void putHeader(QByteArray &head, const ListedCover &cover)
{
    auto header = recordIn<EstHeader>(head);
    header.mark = 255;
    header.ex = quint8(cover.ex);
    header.lock = 0;
    put(header.issueDate, cover.issueDate);
    for (size_t i = 0; i < 2; i++) {
        put(header.total[i], basQuillon::MKDsub(cover.Total[bothSides[i]].number()));
        put(header.exf01[i], Sjis::encode(cover.exf[i]), ' ');
        header.exf23[i] = Sjis::encode(cover.exf[i + 2]).leftJustified(1, ' ')[0];
    }
    for (int i = 0; const int field : {Cover::SiteNumber, Cover::ObjectNumber, Cover::CustomerNumber})
        header.numbers[i++] = basQuillon::TextNum(cover.fields.value(field));
    header.version = quint16(4 * 4096 + App::major * 16 + App::minor);
    putRecord(head, header);
}

void FileHead::FacePut(const clsEstimate &document, QByteArray &head)
{
    const Layout &layout = document.layout;
    const Cover &cover = document.cover;
    putHeader(head, {.fields = cover.Face,
                     .issueDate = cover.issueDate,
                     .Total = {document.Total(Side::Estimate), document.Total(Side::Cost)},
                     .ex = document.ex,
                     .exf = cover.exf});
    auto header = recordIn<EstHeader>(head);
    const Rectangle &window = layout.window;
    for (int i = 0; const int twips : {window.left, window.top, window.width, window.height})
        header.place[i++] = twips;
    header.plainDate = !layout.mnuDateNengo;
    putRecord(head, header);
}

// Documents without a window

std::optional<ListedCover> FileHead::FaceRead(QString path)
{
    if (!path.contains(u'.'))
        path += ".mit";
    const QByteArray head = File::binary(path, File::Read).get(1, BlockFile::headSize);
    const auto header = recordIn<EstHeader>(head);
    if (header.mark != 255)
        return {};
    ListedCover cover{.fields = coverFields(head),
                      .issueDate = dateOf(header.issueDate),
                      .ex = header.ex,
                      .MidleEnd = header.MidleEnd};
    for (size_t i = 0; i < 2; i++) {
        cover.Total[bothSides[i]] = Money(basQuillon::CVDrec(bytesOf(header.total[i])));
        cover.exf[i] = Sjis::decode(bytesOf(header.exf01[i]));
        cover.exf[i + 2] = Sjis::decode({header.exf23 + i, 1});
    }
    cover.settings = head.mid(EstSettings::position - 1);
    return cover;
}

void FileHead::FaceWrite(const QString &path, const ListedCover &cover)
{
    QByteArray file = File::exists(path) ? File::content(path) : QByteArray();
    const bool isNew = file.size() <= qsizetype(sizeof(EstHeader));
    file = file.leftJustified(BlockFile::headSize, 0);
    putHeader(file, cover);
    auto header = recordIn<EstHeader>(file);
    header.MidleEnd = quint8(cover.MidleEnd);
    if (isNew) { // 10 % and 80 % of a screen
        for (int i = 0; const int twips : {1536, 1152, 12288, 9216})
            header.place[i++] = twips;
    }
    putRecord(file, header);
    putFields(file, cover.fields, firstWithoutRoom(cover.fields));
    if (cover.ex != 0 && !cover.settings.isEmpty())
        file.replace(EstSettings::position - 1, cover.settings.size(), cover.settings);
    File::replace(path, file);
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
    if (layout.WindowState == 0 && settings.place[2] > 1000 && settings.place[3] > 1000) {
        window.width = settings.place[2];
        window.height = settings.place[3];
    }
    layout.mnuTreeOn = settings.bits & 1;
    float &zoom = document.Ewn(0).mds;
    if (settings.zoom > 50 && settings.zoom < 200)
        zoom = settings.zoom / 100.0f;
    if (zoom <= 0 || zoom > 3)
        zoom = layout.madoScale;
    if (layout.amountPos == 0) {
        layout.amountLeft = settings.amountPlace[0] / 200.0;
        layout.amountTop = settings.amountPlace[1] / 200.0;
    }
    for (size_t i = 0; i < 4; i++) {
        const auto &standard = i % 2 ? look.BackColors : look.ForeColors;
        const bool isPlain = settings.colours[i] <= White;
        (i % 2 ? layout.ColBack : layout.ColFore)[bothSides[i / 2]] = isPlain ? settings.colours[i] : standard[i / 2];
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
    if (bytes[0] == 0 || bytes.contains('\t') || bytes.contains('\r'))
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
    if (full) {
        flags.SetUnit = "式";
        flags.SameUnit = "〃";
        takeUnit(flags.SetUnit, settings.SetUnit);
        takeUnit(flags.SameUnit, settings.SameUnit);
        flags.TopAbc = settings.TopAbc == 'A';
        flags.NumberSkip = settings.NumberSkip == 'N';
    }

    for (const Side side : bothSides) {
        const QString text = textOf(settings.hUnit[int(side)]).trimmed();
        const bool hasCode = text.isEmpty() || (text[0] >= u'/' && text[0] <= u'9');
        items.hUnit(0, side, full && !hasCode ? text : cover.decimals(side) + text.mid(3));
    }
    for (int column = 0; column <= 8; column++)
        items.colW(column, settings.colW[column]);
    for (int i = 0; i < 2; i++)
        items.colW(9 + i, settings.wideColW[i]);
    checkWidths(items);

    if (!full)
        layout.amountPos = settings.amountPos;
    else if (!isBlank(settings.place, 16))
        takePlaces(document, layout, settings);
    layout.mnuAmount = !(layout.amountPos & 8);
    layout.amountPos &= 7;
    if (!isBlank(settings.facePlace, 16))
        takeFacePlace(layout, settings.facePlace);
    document.Ewn(-1).mds = zoomIn(settings.zooms[0]);
    layout.madoScale = zoomIn(settings.zooms[1]);

    document.cover.permits.clear();
    for (int i = 0; settings.permitMark == 'P' && i <= settings.lastPermit && i < int(std::size(settings.permits)); i++)
        document.cover.permits += Permit{settings.permits[i].number, dateOf(settings.permits[i].date)};
}

void FileHead::FaceW(clsEstimate &document, QByteArray &head)
{
    const Layout &layout = document.layout;
    auto settings = recordIn<EstSettings>(head);
    const DocumentFlags &flags = document.flags;
    const clsEstData &items = document.estm(0);
    const clsEstMdi &panel = document.Ewn(0);
    const clsEstData &shown = panel.nephew > 0 ? document.estm(panel.nephew) : items;

    for (const Side side : bothSides)
        put(settings.hUnit[int(side)], Sjis::cut(items.hUnit(0, side), 16));
    for (int column = 0; column <= 8; column++)
        settings.colW[column] = quint8(items.colW(column));
    for (int i = 0; i < 2; i++)
        settings.wideColW[i] = quint16(shown.colW(9 + i) > 32767 ? 28672 : shown.colW(9 + i));
    put(settings.colMark, "SX");
    settings.ColFix = flags.ColFix;

    if (layout.WindowState == 0) {
        const Rectangle &window = layout.window;
        for (int i = 0; const int twips : {window.left, window.top, window.width, window.height})
            settings.place[i++] = place(twips);
    }
    settings.bits = quint8(layout.mnuTreeOn + 4 * layout.mnuStatus + 8 * layout.WindowState);
    settings.unused1 = 0;
    settings.zoom = quint16(std::lround(panel.mds * 100));
    settings.amountPos = quint8(layout.amountPos + (layout.mnuAmount ? 0 : 8));
    for (int i = 0; layout.amountPos == 0 && i < 2; i++) {
        const double part = std::round((i ? layout.amountTop : layout.amountLeft) * 200);
        settings.amountPlace[i] = quint8(part < 0 || part > 255 ? 0 : part);
    }
    settings.panels = quint8(document.MaxDetail + 1);
    for (size_t i = 0; i < 4; i++)
        settings.colours[i] = (i % 2 ? layout.ColBack : layout.ColFore)[bothSides[i / 2]];

    const Rectangle face = layout.faceIsNormal ? layout.mdiFace : Rectangle();
    for (int i = 0; const int twips : {face.left, face.top, face.width, face.height})
        settings.facePlace[i++] = place(twips);
    std::fill(std::begin(settings.unused2), std::end(settings.unused2), 0);
    put(settings.zooms[0], basQuillon::MKSsub(document.Ewn(-1).mds));
    put(settings.zooms[1], basQuillon::MKSsub(layout.madoScale));
    put(settings.SetUnit, Sjis::cut(flags.SetUnit, 8), ' ');
    put(settings.SameUnit, Sjis::cut(flags.SameUnit, 8), ' ');
    settings.TopAbc = flags.TopAbc ? 'A' : ' ';
    settings.mEnglish = flags.mEnglish ? 'E' : ' ';
    settings.NumberSkip = flags.NumberSkip ? 'N' : ' ';

    const auto &permits = document.cover.permits;
    const int count = int(qMin<qsizetype>(permits.size(), qsizetype(std::size(settings.permits))));
    if (count > 0) {
        settings.permitMark = 'P';
        settings.lastPermit = quint8(count - 1);
    }
    for (int i = 0; i < count; i++) {
        settings.permits[i].number = quint16(permits[i].number);
        put(settings.permits[i].date, permits[i].regdate);
    }
    putRecord(head, settings);
}
