// Where settings lie, and taking paths apart. Every folder in a setting ends with "\".
#pragma once

#include "shell/core/books.h"

namespace basQuillon {

// What all stations write. exSave does not take it, since it would lose what another station has changed.
struct OfficeFile : QString {
    explicit OfficeFile(const QString &path) : QString(path) {}
};

QString NameFileName(int book = 0);   // "Name.dt" of the program folder, of further books "NameN.dt"
OfficeFile WinFileName();             // "Win.dt", which all stations share, or their copy of it, or "Name.dt"
QString MemberFileName(int book = 0); // "Win12.dt" of the member, or this station's copy, or "Name.dt"
Books::Book newBook(int number, const QString &label = {}); // letters M, N, O …; documents ".mit", "n.mit", "o.mit" …
void GrowBookTable(int count);

QString AddSlash(const QString &path);
enum class Slash { Add, Remove }; // A root such as "C:\" always keeps its own.
QString TrimPathSlash(const QString &path, Slash = Slash::Add);
QString FolderPart(const QString &path);
QString FilePart(const QString &path);
QString TitlePart(const QString &path);
QString ExtPart(const QString &path);              // It begins with the name's first dot.
bool isSamePath(const QString &, const QString &); // by name, in any letter case; Folder::same knows other ways there

// What follows is for other editions.
QString TrimNull(const QString &);                              // what stands before the first NUL
QString FindFolder(const QString &file, const QString &folder); // the first one below that holds the file
QString FindOnDrive(const QString &file, const QString &start = {});

}
