#include "environment.h"

#include "base_settings.h"
#include "shell/core/books.h"
#include "shell/core/company.h"
#include "shell/core/look.h"
#include "shell/core/services.h"
#include "shell/core/typing.h"
#include "shell/files/file_names.h"
#include "shell/files/section_files.h"
#include "shell/members/members.h"

namespace basQuillon {

namespace {

// Each member's settings are stored in this order, also by earlier versions: a further one goes to the end.
enum Element {
    SpaceConverts,
    ShortestReading,
    EstimateDepth,
    ScreenFontName,
    EstFontName = 5,
    PrintFontName = 7,
    OwnInput = 9,
    SaveInterval,
    Scale,
    Book,
    BillDepth,
    FirstFuncKey,
    Eisu = 38,
    Roma,
    AlwaysSeven,
    MenuLook,
    OnTop,
    MenuSize,
    NotWritten,
    Outlook,
    Pdf,
    Logs,
    User,
    Password,
    CarriedText,
    Count
};

// What cannot be read as the kind of value that stands there leaves it as it was.
class Elements {
public:
    explicit Elements(const QStringList &read) : values(read) {}

    bool has(int element) const { return element < values.size(); }
    QString text(int element) const { return values.value(element); }
    double number(int element, double otherwise) const
    {
        const QString stored = text(element);
        return stored.isEmpty() || !isNumeric(stored) ? otherwise : leadingNumber(stored);
    }
    void take(int element, int &value) const
    {
        tried([&] { value = toInteger(text(element)); });
    }
    void take(int element, bool &value) const
    {
        if (const QString stored = text(element).toUpper(); stored == "TRUE" || stored == "FALSE")
            value = stored == "TRUE";
        else
            value = number(element, value) != 0;
    }
    void take(int element, QString &value) const
    {
        if (has(element))
            value = text(element);
    }
    void takeAbove(int element, int least, int &value) const
    {
        int read = value;
        take(element, read);
        if (read >= least)
            value = read;
    }
    void take(int element, FontSpec &font) const
    {
        const QString name = text(element);
        if (!name.isEmpty() && !(element == PrintFontName && name == "MS Serif"))
            font.name = name;
        if (const double size = number(element + 1, 0); size > 0)
            font.size = size;
        if (font.size == 0)
            font.size = 10;
    }

private:
    const QStringList &values;
};

QString word(bool flag)
{
    return flag ? "True" : "False";
}

QStringList environment()
{
    QStringList values(Count);
    values[SpaceConverts] = QString::number(typing.SpaceX);
    values[ShortestReading] = QString::number(typing.ExwInp);
    values[EstimateDepth] = QString::number(books.DetailMax[0]);
    for (const auto &[element, font] : {std::pair{ScreenFontName, &look.ScreenFont},
                                        {EstFontName, &look.EstFont},
                                        {PrintFontName, &look.PrintFont}}) {
        values[element] = font->name;
        values[element + 1] = generalText(font->size);
    }
    values[OwnInput] = word(typing.ComInput);
    values[SaveInterval] = QString::number(services.AutoSave);
    values[Scale] = generalText(look.ScreenScale);
    values[Book] = QString::number(books.CurBook);
    values[BillDepth] = QString::number(books.DetailMax[1]);
    for (int i = 0; i < int(typing.FuncKeys.size()); ++i) {
        const FuncKey &key = typing.FuncKeys[i];
        const int first = FirstFuncKey + 3 * i;
        values[first] = QString::number(key.code);
        values[first + 1] = QString::number(key.shift);
        values[first + 2] = key.label;
    }
    values[Eisu] = word(typing.InputEisu);
    values[Roma] = word(typing.InputRoma);
    values[AlwaysSeven] = "7";
    values[MenuLook] = QString::number(look.MenuStyle);
    values[OnTop] = word(look.TopMost);
    values[MenuSize] = QString::number(look.iSize);
    values[Outlook] = word(services.UseOutlook);
    values[Pdf] = services.PdfPrinter;
    values[Logs] = QString::number(services.LogMode);
    values[User] = services.FtpUser;
    values[Password] = services.FtpPassword;
    values[CarriedText] = carried.text79;
    return values;
}

struct {
    QString file;
    QStringList values;
} seen; // in the member's file, when it was last read or written

}

void EnvironLoad()
{
    QStringList stored;
    if (ExWork("[ENVIRON]", stored) < 0)
        return;
    const Elements values(stored);
    values.take(SpaceConverts, typing.SpaceX);
    values.takeAbove(ShortestReading, 1, typing.ExwInp);
    values.take(EstimateDepth, books.DetailMax[0]);
    values.take(ScreenFontName, look.ScreenFont);
    values.take(EstFontName, look.EstFont);
    values.take(PrintFontName, look.PrintFont);
    values.take(OwnInput, typing.ComInput);
    values.takeAbove(SaveInterval, 0, services.AutoSave);
    values.take(Book, books.CurBook);
    values.takeAbove(BillDepth, 1, books.DetailMax[1]);
    for (int &depth : books.DetailMax)
        depth = std::min(depth, 3);
    for (int i = 0; i < int(typing.FuncKeys.size()); ++i) {
        FuncKey &key = typing.FuncKeys[i];
        const int first = FirstFuncKey + 3 * i;
        values.take(first, key.code);
        values.take(first + 1, key.shift);
        values.take(first + 2, key.label);
        if (key.label.startsWith('F'))
            key.label.prepend(' '); // the sign for "without Shift or Ctrl" is lost in the file
    }
    values.take(Eisu, typing.InputEisu);
    values.take(Roma, typing.InputRoma);
    look.MenuStyle = int(values.number(MenuLook, RoundMenuStyle));
    look.iSize = int(values.number(MenuSize, 2));
    values.take(Outlook, services.UseOutlook);
    values.take(Pdf, services.PdfPrinter);
    values.take(Logs, services.LogMode);
    services.LogMode |= ErrorLog;
    if (values.has(Logs)) {               // Behind it only empty lines can be missing, which are not stored.
        if (services.FtpUser.isEmpty()) { // The account belongs to the station's backup. Older versions kept it here.
            services.FtpUser = values.text(User);
            services.FtpPassword = ScrambleText(values.text(Password), Scramble::Read);
        }
        carried.text79 = values.text(CarriedText);
    }

    if (books.CurBook > books.BookMax || books.CurBook < 0)
        books.CurBook = 0;
    if (books.CurKind > books.KindMax)
        books.CurKind = 0;
    look.ScreenScale = 1;
    seen = {MemberFileName(), environment()};
}

// The member may be signed in at another station too. What was set there stays.
void EnvironSave()
{
    const QString file = MemberFileName();
    const QStringList values = environment();
    QStringList edited = values, before = seen.file == file ? seen.values : QStringList();
    edited[Password] = ScrambleText(values[Password], Scramble::Store); // differently each time
    if (before.value(Password) == values[Password] && !before.isEmpty())
        before[Password] = edited[Password];
    exSaveEdited(file, "[ENVIRON]", before, edited);
    seen = {file, values};
}

void RatesSave()
{
    QStringList rates;
    for (const Value &rate : company.RateTable)
        rates.append(rate.text());
    exSave(MemberFileName(), "[掛け率]", rates);
}

}
