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

#include <limits>

namespace basQuillon {

namespace {

const QString section = "[ENVIRON]";

// The two directions of one list of settings. What cannot be read as the kind of value that stands there leaves it as
// it was.
class Reader {
public:
    explicit Reader(const QStringList &stored) : values(stored) {}

    void unread(const QString &) { ++place; }
    void flag(bool &value)
    {
        const QString stored = next().toUpper();
        if (stored == "TRUE" || stored == "FALSE")
            value = stored == "TRUE";
        else if (isNumeric(stored))
            value = leadingNumber(stored) != 0;
    }
    void digit(bool &value) { flag(value); }
    void number(int &value, int least = std::numeric_limits<int>::min())
    {
        tried([&] {
            if (const int stored = toInteger(next()); stored >= least)
                value = stored;
        });
    }
    void numberOr(int otherwise, int &value)
    {
        value = otherwise;
        number(value);
    }
    void text(QString &value)
    {
        const bool isStored = place < values.size() || hasEnd();
        if (const QString stored = next(); isStored)
            value = stored;
    }
    void font(FontSpec &font)
    {
        if (const QString name = next(); !name.isEmpty() && !(&font == &look.PrintFont && name == "MS Serif"))
            font.name = name;
        if (const QString size = next(); isNumeric(size) && leadingNumber(size) > 0)
            font.size = leadingNumber(size);
        if (font.size == 0)
            font.size = 10;
    }
    // It belongs to the station, like the printer's name. Older versions kept it here alone.
    void mailsPdf(Services &station)
    {
        if (const QString stored = next(); !stored.isEmpty() && !std::exchange(station.isPdfSettled, true))
            station.PdfPrinter = stored;
    }
    // It belongs to the station's backup. Older versions kept it here.
    void account(QString &user, QString &password)
    {
        const QString storedUser = next(), storedPassword = next();
        if (!hasEnd() || !user.isEmpty())
            return;
        user = storedUser;
        password = ScrambleText(storedPassword, Scramble::Read);
    }

private:
    QString next() { return values.value(place++); }
    bool hasEnd() const // Behind the bits of the logs only empty texts can be missing, which are not stored.
    {
        constexpr int logs = 47;
        return values.size() > logs;
    }

    const QStringList &values;
    qsizetype place = 0;
};

class Writer {
public:
    QStringList values;
    QList<qsizetype> secrets; // These are scrambled when they are stored, differently each time.

    void unread(const QString &value) { values.append(value); }
    void flag(bool value) { values.append(value ? "True" : "False"); }
    void digit(bool value) { number(value); }
    void number(int value, int = 0) { values.append(QString::number(value)); }
    void numberOr(int, int value) { number(value); }
    void text(const QString &value) { values.append(value); }
    void mailsPdf(const Services &) { unread(""); }
    void font(const FontSpec &font) { values += {font.name, generalText(font.size)}; }
    void account(const QString &user, const QString &password)
    {
        secrets.append(values.size() + 1);
        values += {user, password};
    }
};

// Each member's file has them in this order, also from earlier versions: a further one goes to the end.
template<class Direction> void settings(Direction &file, Books &books, Look &look, Services &services, Typing &typing)
{
    file.digit(typing.SpaceX);
    file.number(typing.ExwInp, 1);
    file.number(books.DetailMax[0]);
    file.font(look.ScreenFont);
    file.font(look.EstFont);
    file.font(look.PrintFont);
    file.flag(typing.ComInput);
    file.number(services.AutoSave, 0);
    file.unread(generalText(look.ScreenScale));
    file.number(books.CurBook);
    file.number(books.DetailMax[1], 1);
    for (FuncKey &key : typing.FuncKeys) {
        file.number(key.code);
        file.number(key.shift);
        file.text(key.label);
    }
    file.flag(typing.InputEisu);
    file.flag(typing.InputRoma);
    file.unread("7");
    file.numberOr(RoundMenuStyle, look.MenuStyle);
    file.unread(look.TopMost ? "True" : "False");
    file.numberOr(2, look.iSize);
    file.unread("");
    file.flag(services.UseOutlook);
    file.mailsPdf(services);
    file.number(services.LogMode);
    file.account(services.FtpUser, services.FtpPassword);
    file.text(carried.text79);
}

Writer inUse()
{
    Writer file;
    settings(file, books, look, services, typing);
    return file;
}

Writer ofNewStation()
{
    Books books;
    Look look;
    Services services;
    Typing typing;
    Writer file;
    settings(file, books, look, services, typing);
    return file;
}

// What no file may bring in, whatever it holds.
void straighten()
{
    for (int &depth : books.DetailMax)
        depth = std::min(depth, 3);
    for (FuncKey &key : typing.FuncKeys)
        if (key.label.startsWith('F'))
            key.label.prepend(' '); // the sign for "without Shift or Ctrl" is lost in the file
    services.LogMode |= ErrorLog;
    if (books.CurBook > books.BookMax || books.CurBook < 0)
        books.CurBook = 0;
    if (books.CurKind > books.KindMax)
        books.CurKind = 0;
    look.ScreenScale = 1;
}

void use(const QStringList &stored)
{
    Reader file(stored);
    settings(file, books, look, services, typing);
    straighten();
}

void useThoseOfStation()
{
    use(ofNewStation().values);
    if (QStringList stored; Exload(NameFileName(), section, stored) >= 0)
        use(stored);
}

struct {
    QString file;
    QStringList values;
} seen; // in the member's file, when it was last read or written

}

void EnvironLoad()
{
    // What a member has not chosen is the station's. It must not be what the one before him has chosen.
    if (const int before = std::exchange(settingsOf, members.ChergeNum); before && before != settingsOf)
        useThoseOfStation();
    QStringList stored;
    if (ExWork(section, stored) < 0)
        return;
    use(stored);
    seen = {MemberFileName(), inUse().values};
}

bool isEnvironNew()
{
    QStringList stored;
    return Exload(MemberFileName(), section, stored) < 0;
}

// The member may be signed in at another station too. What was set there stays.
void EnvironSave()
{
    const QString file = MemberFileName();
    const auto [values, secrets] = inUse();
    QStringList edited = values, before = seen.file == file ? seen.values : QStringList();
    for (const qsizetype secret : secrets) {
        edited[secret] = ScrambleText(values[secret], Scramble::Store);
        if (before.value(secret) == values[secret] && !before.isEmpty())
            before[secret] = edited[secret];
    }
    exSaveEdited(file, section, before, edited);
    seen = {file, values};
    settingsOf = members.ChergeNum;
}

void RatesSave()
{
    QStringList rates;
    for (const Value &rate : company.RateTable)
        rates.append(rate.text());
    exSave(MemberFileName(), "[掛け率]", rates);
}

}
