#include "format_writer.h"

#include <algorithm>

namespace {

QString padded(const QString &number)
{
    return (number.startsWith(u'-') ? "" : " ") + number + ' ';
}

// clang-format off
QString written(const QString &text) { return text; }
QString written(const char *text)    { return QString::fromUtf8(text); }
QString written(bool flag)           { return flag ? "True" : "False"; }
QString written(int number)          { return padded(QString::number(number)); }
QString written(Color colour)        { return written(qint32(colour)); }
QString written(Money money)         { return padded(generalText(money)); }
QString written(FontSpec::Underline underline) { return written(int(underline)); }
QString written(FontSpec::Alignment align)     { return written(int(align)); }
QString written(const Value &value)  { return value.isText() || value.isEmpty() ? value.text() : padded(value.text()); }
// clang-format on

QString written(double real)
{
    QString text = QString::number(real, 'G', 7);
    if (text.startsWith("0.") || text.startsWith("-0."))
        text.remove(text.indexOf(u'0'), 1);
    return padded(text);
}

int asNumber(bool flag)
{
    return flag ? -1 : 0;
}

class Writer {
public:
    explicit Writer(const PrintFormat &toWrite) : format(toWrite) {}

    QString text()
    {
        put('{' + format.Name + '}');
        standard();
        style();
        faceItems();
        put("[Printer]", format.Printer, format.PrinterSetup);
        faceTexts();
        stamps();
        images();
        put("[FontData]", "2", format.MainFont.name, format.MainFont.size, format.NumberFont.name,
            format.NumberFont.size);
        put("[FaceSep]", "1", '"' + format.FaceSep + '"');
        details();
        captions();
        put("[PrintEnable]", 1, format.PrintEnable);
        return lines;
    }

private:
    template<class... T> void put(const T &...values) { ((lines += written(values) + "\r\n"), ...); }

    void standard()
    {
        put("[Standerd]", 11, format.StandardMode, format.LineHeight, format.PageBreakPerItem,
            format.SpecificationBelowName);
        put(format.NoColour, format.HalvesRows, format.CondensesTexts, format.WholeNumbersPlain,
            format.SectionNumbersOff);
        put(format.Honorific, format.SkipZeroQuantity);
    }

    void style()
    {
        put("[Style]", 20, int(qint16(format.style())), format.TopMargin, format.LeftMargin);
        for (size_t page = 0; page < 2; ++page)
            put(format.BodyOffset[page], format.BodyTop[page], format.BodyHeight[page], format.BodyLines[page]);
        for (size_t measure = 0; measure < 10; ++measure)
            put(format.Measures[measure]);
    }

    void faceItems()
    {
        const QList<Value> titles = format.FaceTitles.mid(1);
        put("[FaceTitle]", written(int(titles.size())).leftJustified(14) + written(1));
        for (const Value &title : titles)
            put(title);

        put("[FaceLine]", written(int(format.FaceRules.size())) + written(10));
        for (const FaceRule &rule : format.FaceRules) {
            put(rule.Shown, rule.Left, rule.Top, rule.Width, rule.Height, rule.Kind);
            put(rule.Name, rule.Colour, rule.Fill, rule.Spare);
        }

        put("[Form]", written(int(format.FaceParts.size()) - 1) + written(30));
        for (const FaceItem &item : format.FaceParts.mid(1)) {
            for (const PrintPart &part : {item.label, item.value}) {
                put(part.Shown, part.X, part.Y, part.Width, part.Height, part.Font.ratio, part.Text);
                font(part.Font);
                put(part.Font.align, part.Spare);
            }
        }
    }

    void font(const FontSpec &spec)
    {
        put(spec.name, spec.size, spec.underline, asNumber(spec.bold), asNumber(spec.italic), spec.color);
    }

    void faceTexts()
    {
        if (format.FaceTexts.isEmpty())
            return;
        put("[FaceText]", (int(format.FaceTexts.size()) - 1) * 100 + 15);
        for (const PrintPart &part : format.FaceTexts) {
            const FontSpec &spec = part.Font;
            put(part.Shown, part.X, part.Y, part.Width, part.Height);
            put(spec.name, spec.size, asNumber(spec.bold), asNumber(spec.italic), spec.underline);
            put(QString(part.Text).replace("\r\n", "\\n"), spec.color, part.Spare, spec.align, spec.ratio);
        }
    }

    void stamps()
    {
        put("[StampData]", written(7) + ',' + written(format.StampTextCount()));
        put(format.StampsOff, format.StampX, format.StampY, format.StampBoxes, format.StampSize);
        put(format.StampFont.name, format.StampFont.size, format.StampTextCount());
        for (const QString &heading : format.StampTexts)
            put(heading);
    }

    void images()
    {
        QList<FaceImage> used = format.FaceImages;
        while (!used.isEmpty() && used.last().File.isEmpty())
            used.removeLast();
        if (used.isEmpty())
            return;
        put("[ImageData]", (int(used.size()) - 1) * 100 + 8);
        for (const FaceImage &image : used)
            put(image.Shown, image.File, image.Left, image.Top, image.Width, image.Height, image.Spare,
                image.RasterMode);
    }

    void details()
    {
        if (!std::ranges::all_of(format.DetailTitles, &QString::isEmpty)) {
            put("[DetailTitle]", 10);
            for (const QString &title : format.DetailTitles)
                put(title);
        }
        const FontSpec &spec = format.DetailTitleFont;
        put("[DetailTitleFont]", 6, spec.name, spec.size, spec.underline, asNumber(spec.bold), spec.color,
            asNumber(spec.italic));
        put("[DetailTotal]", 2, format.DetailTotalLabel1, format.DetailTotalLabel2);
        put("[DetailUnit]", 2, format.DetailUnits[0], format.DetailUnits[1]);
        put("[DetailColor]", 4, format.RuleColour, format.HeaderFill, format.RowFill[1], format.RowFill[0]);
        put("[DetailLineWidth]", 2, format.LineWidths[0], format.LineWidths[1]);
    }

    void captions()
    {
        put("[TitleCap]", 9, format.TitleCapText1, format.TitleCapText2, format.TitleCapPlace);
        font(format.TitleCapFont);
        caption("[NameCap]", format.NameCapText, format.NameCapPlace, format.NameCapFont);
        caption("[CustCap]", format.CustCapText, format.CustCapPlace, format.CustCapFont);
        caption("[PageCap]", format.PageCapText, format.PageCapPlace, format.PageCapFont);
        caption("[CorpCap]", format.CorpCapText, format.CorpCapPlace, format.CorpCapFont);
        caption("[ItemCap]", format.ItemCapText, format.ItemCapPlace, format.ItemCapFont);
    }

    void caption(const char *heading, const QString &words, int place, const FontSpec &spec)
    {
        put(heading, 8, words, place);
        font(spec);
    }

    const PrintFormat &format;
    QString lines;
};

}

QString basEstimate::formatText(const PrintFormat &format)
{
    return Writer(format).text();
}
