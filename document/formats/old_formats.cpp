#include "old_formats.h"

#include "built_in_formats.h"

#include "shell/core/look.h"

#include <cmath>

namespace basEstimate {

static constexpr int styleValues = 21;
static constexpr int rowsBeforePayments = 24; // The last four items came later.

static int whole(double number)
{
    return int(std::nearbyint(number));
}

void applyStyleList(PrintFormat &format, const QList<double> &list)
{
    int place = 0;
    const auto take = [&]<class T>(T &field) {
        if (ensure(place < list.size(), Err::BadIndex, {}))
            field = T(list[place]);
        ++place;
    };
    int word = format.style();
    take(word);
    format.setStyle(quint16(word));
    take(format.TopMargin);
    take(format.LeftMargin);
    for (size_t page = 0; page < 2; ++page) {
        take(format.BodyOffset[page]);
        take(format.BodyTop[page]);
        take(format.BodyHeight[page]);
        take(format.BodyLines[page]);
    }
    for (size_t measure = 0; measure < 9; ++measure)
        take(format.Measures[measure]);
}

static void convertOldest(QList<double> &list)
{
    int word = whole(list[0]);
    const auto move = [&](int from, int to) {
        if (word & from)
            word = (word | to) & ~from;
    };
    move(4, 16 | 32 | 64);
    move(1, 4);
    move(8, 1);
    move(2, 8);
    list[0] = word;

    for (int place = 15; place >= 7; --place)
        list[place + 4] = list[place];
    list[10] = list[5];
    list[8] = list[4];
    list[7] = list[3];
    list[6] = list[2];
    list[1] = 0;
}

static std::array<CoverRow, coverRows> readRowsAndPrinter(FormatFields &in, PrintFormat &format)
{
    std::array<CoverRow, coverRows> rows{};
    for (size_t row = 0; row < rows.size(); ++row) {
        if (row == rowsBeforePayments && in.atEnd())
            return rows;
        in.read(rows[row][0], rows[row][1], rows[row][2]);
        if (row + 1 < rows.size())
            in.read(rows[row][3]);
    }
    // The printer's name shares the line of the last number, and may be empty.
    const QString rest = in.line().trimmed();
    rows.back()[3] = rest.section(u' ', 0, 0).toShort();
    format.Printer = rest.section(u' ', 1).trimmed();
    if (!in.atEnd())
        format.PrinterSetup = in.line();
    return rows;
}

void readPositional(FormatFields &in, PrintFormat &format, OldLayout layout, DocumentKind kind)
{
    QList<double> style = in.styleList(styleValues);
    if (layout == OldLayout::Oldest)
        convertOldest(style);
    const std::array<CoverRow, coverRows> rows = readRowsAndPrinter(in, format);

    QStringList names;
    SetFaceTitles(names, format.FaceTitles, kind);
    for (int row = 0; row < coverRows && !in.atEnd(); ++row)
        if (const QString name = in.oldText(); !name.isEmpty() || row >= coverRules)
            names[row] = name;

    for (int row = 0; row < coverRows; ++row) {
        setCoverRow(format, row, rows[size_t(row)]);
        nameCoverRow(format, row, names[row]);
    }
    for (FaceItem &item : format.FaceParts)
        item.label.Font.ratio = std::min(item.label.Font.ratio, 4.0);
    alignPayments(format);
    format.MainFont.name = look.EstFont.name;
    format.MainFont.size = look.EstFont.size;
    applyStyleList(format, style);
}

void readOldForm(FormatFields &in, PrintFormat &format, int records, int linesPerRecord)
{
    format.FaceRules.clear();
    format.FaceParts.clear();
    for (int row = 0; row < records; ++row) {
        CoverRow numbers{};
        in.read(numbers[0], numbers[1], numbers[2], numbers[3]);
        setCoverRow(format, row, numbers);
        if (row < coverRules) {
            in.skipFields(linesPerRecord - 3);
            continue;
        }
        FaceItem &item = format.FaceParts.last();
        item.label.Font.bold = item.value.Font.bold = false;
        if (linesPerRecord > 3)
            in.read(item.label.Font.size);
        if (linesPerRecord > 4)
            in.read(item.value.Font.size);
    }
    format.FaceParts.resize(std::max(records, 0) + 1);
    alignPayments(format);
}

}
