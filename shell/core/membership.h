// The people who work with the program, and who of them is signed in. "Cherge" in a name means a member (担当).
#pragma once

#include "font_spec.h"
#include "member_rank.h"

#include <QList>
#include <QMap>
#include <QString>

struct ChergeRec {
    int Number = 0;
    QString Name;
    QString Code;    // The code for signing in is kept as it is stored, scrambled.
    MemberRank Rank; // Rank "A" may do everything.
    QString StampFile, MailAddress, MailPassword;
    QString DateFormat;                         // Without a format the member's stamp shows no date.
    double DateX = 0, DateY = 0, DateWidth = 0; // The date's place is given in fractions of the stamp.
    FontSpec StampFont = FontSpec::standard();
    Color StampColor = 255;
    QString Retired;     // This says since when. A retired member keeps the record and its number.
    QString FormerRanks; // "A2026/12/27 B2027/04/01 " says until when the member had each of them.
    bool operator==(const ChergeRec &) const = default;
};

// What the members' file of a data server holds. The path of a feature leads to one bit for each rank that may use it;
// rank "A" has the lowest bit.
struct MemberRecords {
    QList<ChergeRec> table = QList<ChergeRec>(1); // The visitor's name is not in it.
    QMap<QList<int>, int> permits;
    int timeOut = 0;
    QString server;
};

struct Membership {
    QList<ChergeRec> ChergeTable{{.Name = "ビジター", .Rank = "H"}}; // Element 0 is always the visitor.
    int LastNum = 0;                    // The sign-in proposes this member, who used the program last.
    int ChergeMax = 0;                  // This many members are in use.
    int ChergeIndex = 0, ChergeNum = 0; // The member who is signed in has this place in the table and this number.
    MemberRank ChergeRank;
    bool NetWork = false;           // Several stations share the data, and members sign in.
    int IdleCount = 0, TimeOut = 0; // Both count minutes without input; a TimeOut of 0 means never.
    QMap<QList<int>, int> PermitTable;
    QList<int> ProtectPath;  // This is the path of the feature whose field has the focus.
    bool Unreadable = false; // While their file is damaged, refused or lost, only who is known has rights.
    MemberRecords known;     // This station last read or wrote the file so.
    int timesKnown = 0;
};
inline Membership members;
