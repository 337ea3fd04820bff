#include "base_settings.h"

#include "environment.h"
#include "shell/core/books.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/look.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"
#include "shell/core/typing.h"
#include "shell/files/file_names.h"
#include "shell/members/members.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/system/system.h"

#include <cmath>
#include <QRandomGenerator>
#include <QScopeGuard>
#include <tuple>

namespace basQuillon {

namespace {

// The two directions of one list of items.
class Reader {
public:
    static constexpr bool reading = true;
    explicit Reader(File source) : file(std::move(source)) {}

    void line(QString &text) { text = file.line(); } // Its blanks are kept.
    void text(QString &text) { text = file.line().trimmed(); }
    void secret(QString &text) { text = ScrambleText(file.line().trimmed(), Scramble::Read); }
    void skip(const QString & = {}) { file.line(); }
    void flag(bool &flag) { flag = file.line().trimmed().compare("TRUE", Qt::CaseInsensitive) == 0; }
    void unlessFalse(bool &flag) { flag = file.line().trimmed().compare("FALSE", Qt::CaseInsensitive) != 0; }
    void number(int &number)
    {
        double read = 0;
        file.read(read);
        if (std::abs(read) < 2147483647)
            number = int(std::nearbyint(read));
    }
    void rounding(Rounding &way)
    {
        int stored = -1;
        number(stored);
        const RoundingRule *const rule = RoundingRule::stored(stored);
        way = rule ? rule->way : Rounding::Down;
    }
    void size(double &size)
    {
        int whole = 0;
        number(whole);
        size = whole;
    }
    template<class... T> void zoned(T &...numbers) { (number(numbers), ...); }
    template<size_t N> void numbers(std::array<int, N> &all)
    {
        for (int &each : all)
            number(each);
    }
    template<class... T> void fields(T &...texts) { file.read(texts...); }
    void eras(Carried &c)
    {
        number(c.eraNumber);
        c.eras.resize(std::clamp(c.eraNumber / 256, 0, 127) + 3);
        for (Carried::Era &era : c.eras) {
            file.read(era.name);
            number(era.year);
        }
        c.eraText = file.line();
    }

private:
    File file;
};

class Writer {
public:
    static constexpr bool reading = false;
    explicit Writer(File &target) : file(target) {}

    void line(QString text) { file.printLine(text.remove(u'\r').remove(u'\n')); }
    void text(const QString &text) { line(text); }
    void secret(const QString &text) { line(ScrambleText(text, Scramble::Store)); }
    void skip(const QString &text = {}) { line(text); }
    void flag(bool flag) { file.print(flag); }
    void unlessFalse(bool flag) { line(flag ? "TRUE" : "FALSE"); }
    void number(int number) { file.print(number); }
    void rounding(Rounding way) { number(int(way) - 1); }
    void size(double size) { file.print(size); }
    template<class... T> void zoned(int first, T... numbers)
    {
        std::apply([&](auto... items) { file.print(items...); },
                   std::tuple_cat(std::tuple(first), std::tuple(File::zone, numbers)...));
    }
    template<size_t N> void numbers(const std::array<int, N> &all)
    {
        std::apply([&](auto... items) { file.print(items...); }, all);
    }
    template<class... T> void fields(const QString &first, const T &...texts) { line((first + ... + (',' + texts))); }
    void eras(const Carried &c)
    {
        QString eras = QString(" %1 ,").arg(c.eraNumber);
        for (const Carried::Era &era : c.eras)
            eras += era.name + QString(", %1 ,").arg(era.year);
        line(eras + c.eraText);
    }

private:
    File &file;
};

void companyLine(Reader &file)
{
    QString line;
    file.text(line);
    if (line.contains(':'))
        company.CompanyName = line.section(':', 1).trimmed();
}

void companyLine(Writer &file)
{
    file.text("Quillon:" + company.CompanyName);
}

template<class Direction, class List>
void triples(Direction &file, List &table, int last, auto first, auto second, auto third)
{
    for (int i = 0; i <= last; ++i) {
        if (Direction::reading && i >= table.size())
            table.emplaceBack();
        file.text(table[i].*first);
        file.text(table[i].*second);
        file.text(table[i].*third);
    }
}

template<class Direction> void font(Direction &file, FontSpec &font)
{
    QString name = font.name;
    file.text(name);
    file.size(font.size);
    if (name != "MS Serif" || &font != &look.PrintFont)
        font.name = name;
}

template<class Direction> void codesAndAutoSave(Direction &file)
{
    std::array<int, 25> numbers; // the codes as 16 bits with a sign
    std::ranges::transform(company.DosCodeTable[1], numbers.begin(), [](int code) { return qint16(code); });
    numbers[24] = services.AutoSave;
    const auto take = qScopeGuard([&] { // This also happens for an older file, which ends behind the codes.
        std::transform(numbers.begin(), numbers.end() - 1, company.DosCodeTable[1].begin(),
                       [](int code) { return quint16(code); });
        services.AutoSave = numbers[24];
    });
    file.numbers(numbers);
}

template<class Direction> void items(Direction file)
{
    Carried &c = carried;
    companyLine(file);
    file.zoned(books.KindMax, books.BookMax, books.CurKind, books.CurBook);
    triples(file, books.KindTable, books.KindMax, &Books::Kind::label, &Books::Kind::letter, &Books::Kind::listName);
    triples(file, books.BookTable, books.BookMax, &Books::Book::label, &Books::Book::letter, &Books::Book::extension);
    file.numbers(c.numbers5);
    file.text(services.PrinterName);
    file.line(services.PrintDefault);
    file.skip(folders.ProgPath);
    file.text(folders.DataPath);
    file.zoned(folders.DiskState, c.number10);
    file.text(folders.BackupFrom);
    file.text(folders.BackupTo);
    file.number(typing.ExwInp);
    file.line(c.text14);
    file.line(c.text15);
    file.fields(company.DateForm[0], company.DateForm[1], company.DateForm[2]);
    file.skip();
    int space = typing.SpaceX;
    file.number(space);
    typing.SpaceX = space;
    file.number(company.TaxRate);
    file.number(c.number20);
    file.skip();
    file.eras(c);
    font(file, look.ScreenFont);
    font(file, look.EstFont);
    font(file, look.PrintFont);
    file.number(books.DetailMax[0]);
    if (Direction::reading)
        books.DetailMax.fill(std::min(books.DetailMax[0], 3));
    file.number(members.LastNum);
    file.text(folders.NetPath);
    file.unlessFalse(typing.ComInput);
    file.unlessFalse(company.DosCompat);
    codesAndAutoSave(file);
    int scale = 1;
    file.number(scale);
    file.rounding(company.TaxRound);
    file.number(books.DetailMax[1]);
    file.text(c.mapProgram);
    file.line(c.text39);
    for (FuncKey &key : typing.FuncKeys) {
        file.number(key.code);
        file.number(key.shift);
        file.line(key.label);
    }
    file.flag(services.DialUp);
    file.number(c.dial65);
    file.line(c.dial66);
    file.line(c.dial67);
    file.flag(c.dial68);
    file.number(c.dial69);
    file.line(c.dial70);
    file.line(c.dial71);
    file.text(folders.PricePath);
    file.line(c.text73);
    file.flag(folders.RemoteUse);
    file.text(services.BrowserPath);
    file.text(services.FtpUser);
    file.secret(services.FtpPassword);
    file.line(c.text78);
    file.line(c.text79);
    file.number(c.station);
    file.number(c.number81);
    if (Direction::reading || services.isPdfSettled) {
        file.text(services.PdfPrinter);
        services.isPdfSettled = true;
    }
}

void setDefaults()
{
    books = {};
    services.PrinterName.clear();
    services.PrintDefault = Services().PrintDefault;
    folders.DiskState = Folders::ByKind;
    typing.ExwInp = Typing().ExwInp;
    typing.ComInput = true;
    company.DateForm = Company().DateForm;
    company.TaxRate = Company().TaxRate;
    carried.eras = Carried().eras;
}

// What no file may bring in, whatever it holds.
void straighten()
{
    constexpr int bookLimit = 7;
    books.BookTable.resize(std::clamp<qsizetype>(books.BookTable.size(), 3, bookLimit));
    books.BookMax = std::clamp(books.BookMax, 0, int(books.BookTable.size()) - 1);
    books.KindMax = std::clamp(books.KindMax, 0, int(books.KindTable.size()) - 1);
    for (Books::Book &book : books.BookTable)
        if (book.label.size() > 2 && book.label[1] == u'・')
            book.label[1] = ' ';
    for (int i = 0; i < 3; ++i)
        books.BookTable[i] = newBook(i, books.BookTable[i].label);
    if (books.CurBook < 0 || books.CurBook > books.BookMax)
        books.CurBook = 0;
    if (books.CurKind < 0 || books.CurKind > books.KindMax)
        books.CurKind = 0;
    for (int &depth : books.DetailMax)
        depth = std::min(depth, 3);
    if (services.PrintDefault.size() < 4)
        services.PrintDefault = services.PrintDefault.leftJustified(8);
    if (!isDate(carried.text15))
        carried.text15.clear();
    if (company.DosCodeTable[1][0] == 0)
        company.DosCodeTable = Company().DosCodeTable;
    if (carried.station == 0)
        carried.station = QRandomGenerator::global()->bounded(1, 100001);
    if (carried.number81 == 0)
        carried.number81 = 3;
}

void check()
{
    if (company.TaxRate == 0)
        company.TaxRate = 50;
    if (typing.ExwInp == 0)
        typing.ExwInp = 3;
    for (FontSpec *font : {&look.ScreenFont, &look.EstFont, &look.PrintFont})
        if (font->name.isEmpty() || font->name == "System" || font->size <= 0) {
            font->name = FontSpec::standard().name;
            font->size = FontSpec::standard().size;
            font->italic = false;
        }
    for (int &depth : books.DetailMax)
        if (depth < 0)
            depth = 1;
    for (QString *path : {&folders.NetPath, &folders.DataPath, &folders.BackupFrom, &folders.ProgPath})
        *path = path->toUpper();
    if (folders.BackupTo.mid(1, 1) == ":" && folders.BackupTo.endsWith('/'))
        folders.BackupTo.replace(folders.BackupTo.size() - 1, 1, '@');
    if (folders.PricePath.isEmpty())
        folders.PricePath = folders.ProgPath;
}

bool unreadable = false; // the file is there but was refused: it is not written over

// False: there was nothing to read. A file that ends early leaves the rest as it was.
bool readBase(const QString &path)
{
    unreadable = File::exists(path);
    const File file = unreadable ? File::input(path) : File();
    unreadable = unreadable && !file;
    if (!file || file.size() == 0)
        return false;
    tried([&] { items(Reader(file)); });
    return true;
}

}

void SetBase(BaseChecks checks)
try {
    const OnError report;
    const QString path = folders.ProgPath + folders.BaseFileName;
    if (!File::exists(path) && !Folder::exists(folders.ProgPath)) {
        msgBox("クイロンのプログラムフォルダがありません", Msg::Critical, "クイロン");
        App::end();
    }
    const bool read = readBase(path);
    settingsOf = members.LastNum; // They were stored when he left.
    if (read)
        straighten();
    else
        setDefaults();
    if (checks == BaseChecks::Apply)
        check();
    if (read)
        BaseSave();
}
catch (const Leave &) {
}

void BaseSave()
try {
    const OnError report;
    if (unreadable)
        return;
    if (books.BookTable[0].label.isEmpty())
        books.BookTable[0].label = "通 常";
    while (books.BookMax > 0 && books.BookTable[books.BookMax].label.isEmpty())
        --books.BookMax;
    if (members.ChergeNum > 0)
        members.LastNum = members.ChergeNum;
    File file = File::output(folders.ProgPath + folders.BaseFileName);
    items(Writer(file));
    file.close();
}
catch (const Leave &) {
}

}
