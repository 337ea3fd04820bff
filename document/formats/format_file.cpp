#include "format_file.h"

#include "format_sections.h"
#include "format_writer.h"
#include "old_formats.h"

#include "platform/controls/lists.h"
#include "platform/dialogs/dialogs.h"
#include "platform/values/sjis.h"
#include "shell/config/base_settings.h"
#include "shell/core/books.h"
#include "shell/core/folders.h"
#include "shell/files/backup_journal.h"
#include "shell/files/error_log.h"
#include "shell/files/file_names.h"
#include "shell/network/file_transfer.h"

using namespace basQuillon;

namespace basEstimate {

namespace {

struct Selector {
    explicit Selector(const Value &given)
    {
        if (!given.isText())
            index = toInteger(given);
        else if (given.text() == "A4" || given.text() == "B5")
            index = given.text() == "A4" ? standardA4 : standardB5;
        else
            name = given.text();
    }
    bool means(int place, const QString &found) const { return name ? found == *name : place == index; }
    PrintFormat builtIn(DocumentKind kind) const
    {
        PrintFormat format = builtInFormat(index, kind);
        format.PaperSize = name.value_or(format.PaperSize); // Without a file a name can only mean a paper.
        return format;
    }

    int index = firstUserFormat;
    std::optional<QString> name;
};

class FormatReader {
public:
    FormatReader(const Selector &wanted, DocumentKind ofKind) : selector(wanted), kind(ofKind) {}

    void read(const QString &path);

    FoundFormat found; // After an error it holds what has been read so far.

private:
    void readNamed(FormatFields &);
    void readOld(FormatFields &, const QString &mark);
    void complete(int index);

    const Selector selector;
    const DocumentKind kind;
};

void FormatReader::read(const QString &path)
{
    FormatFields in(path);
    const QString mark = in.line().section(u':', 0, 0); // The file's own path follows, and may hold anything.
    if (!mark.startsWith("PRINT FORM"))
        fail(Err::BadFile);
    if (mark.contains("Ex3") && !mark.contains("NEW"))
        readNamed(in);
    else
        readOld(in, mark);
}

void FormatReader::readNamed(FormatFields &in)
{
    for (int index = 0; !in.atEnd();) {
        const std::optional<QString> name = formatName(in.next<QString>());
        if (!name)
            continue;
        if (!selector.means(index, *name)) {
            ++index;
            continue;
        }
        found.format = defaultFormat(index, kind);
        found.format.Name = *name;
        found.sequel = FormatSections(in, found.format, index).readAll() ? FoundFormat::More : FoundFormat::Last;
        return complete(index);
    }
}

void FormatReader::complete(int index)
{
    PrintFormat &format = found.format;
    if (format.FaceParts.size() <= FaceItem::standardCount) {
        found.sequel = FoundFormat::Damaged;
        if (format.isEmpty())
            format = {};
        else
            setBuiltIn(format, index, kind);
        return;
    }
    if (format.Name.isEmpty())
        format.Name = index >= firstUserFormat ? QString("指定用紙 %1").arg(index - 1) : "標準";
    if (index < firstUserFormat) {
        format.CoverUnnumbered = format.CompanyOnCover = false;
        format.FaceParts[FaceItem::Title].label.Font.ratio = 4;
    }
}

void FormatReader::readOld(FormatFields &in, const QString &mark)
{
    if (selector.index < firstUserFormat ||
        QString("A4B5").contains(selector.name.value_or(QString::number(selector.index)))) {
        found.format = selector.builtIn(kind);
        return;
    }
    found.format = defaultFormat(selector.index, kind);
    if (mark.contains("NEW") || !mark.contains("Ex"))
        readPositional(in, found.format, mark.contains("NEW") ? OldLayout::New : OldLayout::Oldest, kind);
    FormatSections(in, found.format, selector.index).readAll();
    found.format.Name = "指定用紙";
    complete(selector.index);
}

}

QString formatFilePath(DocumentKind kind)
{
    const QString &folder = folders.RemoteUse ? folders.ProgPath : folders.DataPath;
    return folder + 'f' + books.KindTable[int(kind)].letter + "Orgn.mit";
}

static QString backupPath(const QString &path, const char *extension)
{
    return path.left(path.lastIndexOf(u'.') + 1) + extension;
}

static bool meansDamage(int error)
{
    using namespace Err;
    return QList<int>{BadFile, WrongFileMode, AlreadyOpen, NoData, DiskFault, PastEnd, BadFileName, NoAccess}.contains(
        error);
}

static bool hasBackup(const QString &path)
{
    bool differs = false;
    tried([&] { differs = File::content(backupPath(path, "bak")) != File::content(path); });
    return differs;
}

static int askAboutDamage(const QString &path)
{
    if (!hasBackup(path)) {
        msgBox("印刷書式データが不良です。以前のデータもないため、読めない書式は選べません", Msg::Exclamation,
               "印刷書式");
        return Msg::noPressed;
    }
    return msgBox("印刷書式データが不良です\r"
                  "　以前のデータに戻しますか? ｢はい｣\r"
                  "　読込みを中止しますか？　　｢いいえ｣\r"
                  "　このまま続ける　　　　　　｢ｷｬﾝｾﾙ｣",
                  Msg::YesNoCancel + Msg::Question, "印刷書式");
}

// The damaged file is given up only when its copy is safe.
static void takeBackup(const QString &path)
{
    tried([&] {
        File::copy(path, FolderPart(path) + "fpOld.bak");
        File::copy(backupPath(path, "bak"), path);
    });
}

FoundFormat pfGet(const QString &path, const Value &selector, DocumentKind kind)
try {
    const Where here{"basEstimate", "pfGet"};
    const OnError report{Answer::Report, here};
    const Selector wanted(selector);
    for (;;) {
        FormatReader reader(wanted, kind);
        try {
            // A short list of measures can be passed over; every other failure ends the reading.
            const OnError rule{[](int error) { return error == Err::BadIndex ? Answer::Report : Answer::Throw; }, here};
            reader.read(path);
            return reader.found;
        }
        catch (const Error &error) {
            if (error.number == Err::NoFile || error.number == Err::NoPath)
                return {wanted.builtIn(kind)};
            const int answer = meansDamage(error.number) ? askAboutDamage(path) : Msg::cancelPressed;
            if (answer == Msg::noPressed)
                return {{}, FoundFormat::Damaged};
            if (answer == Msg::yesPressed)
                takeBackup(path);
            else if (ask(error, __LINE__) == Answer::Next)
                return {reader.found.format.FaceParts.size() > FaceItem::standardCount ? reader.found.format
                                                                                       : PrintFormat(),
                        FoundFormat::Damaged};
        }
    }
}
catch (const Leave &) {
    return {{}, FoundFormat::Damaged};
}

FormatSet pfLoad(const QString &path, DocumentKind kind)
{
    FormatSet set;
    if (path.isEmpty())
        return set;
    for (int index = 0; index < mostFormats; ++index) {
        const FoundFormat found = pfGet(path, index, kind);
        set.formats += found.format;
        if (found.sequel == FoundFormat::Damaged) {
            set.whole = false;
            if (found.format.isEmpty()) { // Reading on would only ask the same question again.
                set.formats.resize(std::max(index, firstUserFormat) + 1);
                return set;
            }
        }
        if (index >= firstUserFormat && found.sequel != FoundFormat::More)
            return set;
    }
    set.whole = false; // The file holds more than there is room for.
    return set;
}

FormatSet pfLoad(const QString &path, ComboBox &names, DocumentKind kind)
{
    const FormatSet set = pfLoad(path, kind);
    if (path.isEmpty())
        return set;
    names.clear();
    names.add("標準");
    for (const PrintFormat &format : set.formats.mid(firstUserFormat))
        if (!format.Name.isEmpty())
            names.add(format.Name);
    return set;
}

static void rotateBackups(const QString &path)
{
    if (!path.contains(u'.') || !File::exists(path))
        return;
    const QStringList ages{path, backupPath(path, "bak"), backupPath(path, "bk2"), backupPath(path, "bk3")};
    for (qsizetype age = ages.size() - 1; age > 0; --age)
        if (File::exists(ages[age - 1]))
            std::ignore = FileTrans(ages[age - 1], ages[age]);
}

void pfPut(const QString &path, const QList<PrintFormat> &formats)
try {
    const OnError rule{[&](const Error &error, int) {
                           if (error.number != Err::NoAccess)
                               return Answer::Report;
                           ErrorSave("basEstimate", "pfPut(" + path + ')', error.number, 20, error.text);
                           return Answer::Leave;
                       },
                       Where("basEstimate", "pfPut")};
    QString text = "PRINT FORM Ex3:" + path + "\r\n";
    for (const PrintFormat &format : formats) {
        if (format.isEmpty())
            break;
        text += formatText(format);
    }
    rotateBackups(path);
    File::replace(path, Sjis::encode(text));

    const OnError skip{Answer::Next};
    BaseSave();
    Done(path);
}
catch (const Leave &) {
}

}
