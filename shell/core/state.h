// What the whole program shares, one struct for each owner: a test starts anew with `folders = {}`.
#pragma once

#include "platform/graphics/color.h"
#include "platform/graphics/font.h"
#include "platform/values/money.h"
#include "platform/values/value.h"

#include <array>
#include <QDate>
#include <QList>
#include <QMap>
#include <QString>
#include <QStringList>

class Control;
class Form;

// A font as it is stored in settings and print formats.
struct FontSpec {
    QString name = "ＭＳ 明朝";
    double size = 11;
    bool italic = false, bold = false, underline = false;
    Color color = Black;
    int align = 0;
    double ratio = 1; // width

    operator Font() const
    {
        return {.name = name, .size = size, .bold = bold, .italic = italic, .underline = underline, .wide = ratio};
    }
    bool operator==(const FontSpec &) const = default;
};

struct Folders { // each path ends with "\"
    QString ProgFolder, ProgPath, BaseFileName = "Brisk.dt", HelpFile;
    QString DataPath, EstPath, BilPath, SitePath, CustomPath, ObjectPath;
    QString NetPath, PricePath, BackupFrom, BackupTo;
    std::array<QString, 2> DiskName; // written in the lists of estimates and bills
    QString TakeFolder;              // where the last file was asked for
    QString ExportFile;              // the last text file made of a document
    int DiskState = 0;               // 2 once a data folder is known
    bool DataReady = false;          // False: no registered member yet, document commands stay closed
    bool RemoteUse = false;
    bool BackupOn = false; // all data at the end, not only what has changed
};
extern Folders folders;

struct Books { // kinds of documents (見積, 請求) and books (別会社)
    struct Kind {
        QString label, letter, listName;
    };
    struct Book {
        QString label, letter, extension;
    };
    QList<Kind> KindTable{{"見 積", "i", "File"}, {"請 求", "b", "Bill"}};
    QList<Book> BookTable{{"通 常", "M", ".mit"}, {"", "N", "n.mit"}, {"", "O", "o.mit"}};
    int KindMax = 1, BookMax = 0, CurKind = 0, CurBook = 0;
    std::array<int, 2> DetailMax{1, 1}; // depth of detail sheets
};
extern Books books;

struct Company {
    QString CompanyName;
    QStringList CompanyData; // name and three address lines
    QString CompanyHome, MailAddress, MailPassword;
    QStringList UnitTable{"", "", ""}; // key characters; names by Tab; automatic conversion
    QList<Value> RateTable;            // rate in percent, rounding code
    int TaxRate = 50, TaxRound = 0;    // tenths of a percent; 0 down, 1 half up, 2 up
    int PayClose = 31, PayMonth = 1, PayDay = 31;
    QStringList DateForm{"//0", "//0", "0"};
    bool DosCompat = true;
    std::array<std::array<int, 24>, 2> DosCodeTable = userCodes(); // old user-defined codes and what they became

private:
    static constexpr std::array<std::array<int, 24>, 2> userCodes()
    {
        std::array<std::array<int, 24>, 2> table{};
        for (int i = 0; i < 24; ++i)
            table[0][i] = 0xEBA1 + i, table[1][i] = 0xF780 + i;
        return table;
    }
};
extern Company company;

struct Look {
    FontSpec ScreenFont, EstFont, PrintFont, InputFont{.name = "ＭＳ ゴシック", .size = 8};
    double ScreenScale = 1;
    Color FormBackColor = SystemColor::Face, SelColor = 0xFF0000, LockColor = 255;
    std::array<Color, 2> ForeColors{Black, 255}, BackColors{White, SystemColor::Face}; // estimate and cost lines
    int MenuStyle = 0, iSize = 2;                                                      // main menu: 0 bar, 1 round
    bool TopMost = false;
};
extern Look look;

struct FuncKey {
    int code, shift;
    QString label;
};
struct Typing {           // the program's own input method
    bool ComInput = true; // available at all
    bool InputFep = true, InputAuto = true, InputRoma = true, InputEisu = false, InsertMode = true, SpaceX = false;
    int ExwInp = 3; // shortest reading that converts by itself
    Color InputColor = 0x8800;
    Control *InputControl = nullptr;
    bool InputBusy = false, InputReset = false;
    std::array<FuncKey, 8> FuncKeys{{{117, 2, "^F6"},
                                     {117, 1, "+F6"},
                                     {117, 0, " F6"},
                                     {119, 0, " F8"},
                                     {120, 0, " F9"},
                                     {113, 0, " F2"},
                                     {114, 0, " F3"},
                                     {115, 0, " F4"}}};
};
extern Typing typing;

struct Services {
    QString PrinterName, PrintDefault = "=== BA1U", PdfPrinter, BrowserPath, FtpUser, FtpPassword;
    QString DataServer; // "http://host/", from "[DATASERVER]" in "Name.dt"
    int AutoSave = 10;  // minutes; 0 off
    int LogMode = 4;
    bool UseOutlook = false, DialUp = false, DebugFlag = false;
};
extern Services services;

enum LogBits { PrintLog = 1, MailLog = 2, ErrorLog = 4, MailErrorLog = 8 };

struct ChergeRec { // a member: 担当
    int Number = 0;
    QString Name, Code, Rank; // Code: the sign-in code as stored, scrambled; Rank "A" may do everything
    QString StampFile, MailAddress, MailPassword, DateFormat; // without a format the stamp has no date
    double DateX = 0, DateY = 0, DateWidth = 0;               // of the date, as parts of the stamp
    FontSpec StampFont;
    Color StampColor = 255;
    QString Retired; // since when; the record and its number stay
    bool operator==(const ChergeRec &) const = default;
};
struct Membership { // element 0 is the visitor
    QList<ChergeRec> ChergeTable{{.Name = "ビジター", .Rank = "H"}};
    int LastNum = 0;                                   // of the last run: what the sign-in proposes
    int ChergeMax = 0, ChergeIndex = 0, ChergeNum = 0; // ChergeMax: members in use
    QString ChergeRank;
    bool NetWork = false;              // several stations with members
    int IdleCount = 0, TimeOut = 0;    // minutes; 0: never
    QMap<QList<int>, int> PermitTable; // path of a feature: one bit for each rank, "A" the lowest
    QList<int> ProtectPath;            // of the field that has the focus
    bool Unreadable = false;           // their file is damaged, refused or away: nobody has any right
};
extern Membership members;
