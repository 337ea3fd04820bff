#include "section_files.h"

#include "byte_lines.h"
#include "edited_text.h"
#include "reading_together.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/text/old_data.h"
#include "shell/text/text_conversion.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/termination.h"
#include "platform/forms/waits.h"
#include "platform/system/system.h"

#include <cmath>
#include <QHash>
#include <QSet>
#include <QThread>

namespace basQuillon {

namespace {

const QByteArray lineEnd = "\r\n", firstLine = "Quillon Data\r\n";

struct Cache {
    QString path;
    QByteArray bytes;
    QSet<int> repaired; // member files that were looked through in this run
} cache;

struct Together {
    int scopes = 0;
    QSet<QString> givenUp;
} together;

struct Reading {
    int scopes = 0;
    QHash<QString, QByteArray> files; // by path in lower case
} reading;

QByteArray contentOf(const QString &path, At at = {})
{
    return asWeWrite(File::content(path, at));
}

struct Line {
    QByteArrayView text, whole; // whole: with its line end
};

QList<Line> linesOf(QByteArrayView bytes)
{
    QList<Line> lines;
    for (qsizetype next = 0; next < bytes.size();) {
        const qsizetype start = next;
        QByteArrayView text;
        bLineInput(bytes, text, next);
        lines.append({text, bytes.sliced(start, next - start)});
    }
    return lines;
}

bool isComment(QByteArrayView line)
{
    return line.startsWith(';');
}

bool isHeading(QByteArrayView line)
{
    return line.startsWith('[') || line.startsWith("\x81\x6D"); // ［
}

struct Section {
    QString name;               // none: what stands before the first heading
    QByteArrayView whole, body; // whole: with its heading
};

QString headingName(QByteArrayView line)
{
    const QString name = nvCnv(line);
    return name.startsWith(u'［') ? '[' + name.mid(1, name.size() - 2) + ']' : name;
}

QList<Section> sectionsOf(QByteArrayView bytes)
{
    QList<Section> sections{{{}, bytes.first(0), bytes.first(0)}};
    for (const Line &line : linesOf(bytes)) {
        const char *const end = line.whole.end();
        if (isHeading(line.text)) {
            sections.append({headingName(line.text), line.whole, {end, end}});
        }
        else {
            sections.last().whole = {sections.last().whole.begin(), end};
            sections.last().body = {sections.last().body.begin(), end};
        }
    }
    return sections;
}

QByteArray stored(QString value)
{
    value.remove(u'\r').remove(u'\n');
    const bool mistakable = value.startsWith(u'[') || value.startsWith(u'［') || value.startsWith(u';');
    return (mistakable ? " " : "") + Sjis::encode(value) + lineEnd;
}

// The new values among the comments that stood between the old ones.
QByteArray body(QByteArrayView before, const QStringList &values)
{
    const QList<Line> old = linesOf(before);
    qsizetype lastValue = old.size() - 1, next = 0;
    while (lastValue >= 0 && (old[lastValue].text.isEmpty() || isComment(old[lastValue].text)))
        --lastValue;

    QByteArray text, tail;
    for (qsizetype i = 0; i < old.size(); ++i) {
        if (isComment(old[i].text))
            (i > lastValue ? tail : text) += old[i].text.toByteArray() + lineEnd;
        else if (next < values.size())
            text += stored(values[next++]);
    }
    while (next < values.size())
        text += stored(values[next++]);
    return text + tail;
}

QByteArray rewritten(const QByteArray &bytes, const QString &name, const QStringList &values)
{
    const QByteArray heading = values.isEmpty() ? QByteArray() : Sjis::encode(name) + lineEnd;
    QByteArray text;
    bool written = false;
    for (const Section &section : sectionsOf(bytes)) {
        if (section.name != name)
            text += section.whole;
        else if (!std::exchange(written, true))
            text += heading + body(section.body, values);
        else
            text += body(section.body, {});
    }
    if (written)
        return text + lineEnd;
    if (values.isEmpty())
        return bytes;
    return (text.endsWith(lineEnd) ? text.chopped(2) : text) + lineEnd + heading + body({}, values) + lineEnd;
}

// A line that begins a heading and does not end it. What follows up to the next whole heading goes with it.
bool isDamaged(QByteArrayView line)
{
    return line.startsWith('[') && !nvCnv(line).trimmed().endsWith(u']'); // "]" is the second half of some letters
}

// Which member's file it is; 0 for "Win.dt", -1 for any other.
int memberOf(const QString &path)
{
    const QString name = FilePart(path).toLower();
    return name.startsWith("win") && name.endsWith(".dt") ? int(leadingNumber(name.mid(3))) : -1;
}

void repair(const QString &path, QByteArray &bytes)
{
    const int member = memberOf(path);
    if (member < 0 || cache.repaired.contains(member))
        return;
    cache.repaired.insert(member);
    const QByteArray before = bytes;
    if (!AskRepair(bytes))
        return;
    tried([&] {
        File file = File::output(path);
        if (contentOf(path) != before)
            return; // another station wrote while the user read the question
        file.put(1, bytes);
        file.close();
    });
}

void waitForOther(const QString &path)
{
    const double end = monotonic() + 5;
    while (Folder::exists(FolderPart(path)) && !File::exists(path) && monotonic() < end) {
        breathe();
        QThread::msleep(20);
    }
}

// Papers need the company's name, account and tax also on a day without the server, and the member his own settings.
void takeAlong(const QString &path, const QByteArray &bytes)
{
    const QString ownCopy = folders.ProgPath + FilePart(path);
    if (folders.NetPath.isEmpty() || isSamePath(path, ownCopy) ||
        (!isSamePath(path, folders.NetPath + "Win.dt") && !isSamePath(path, MemberFileName())) ||
        (File::exists(ownCopy) && File::content(ownCopy) == bytes))
        return;
    File::replace(ownCopy, bytes);
    File::setPrivate(ownCopy);
}

void change(const QString &path, const QString &name, const SectionWork &work)
{
    reading.files.remove(path.toLower());
    File file = File::output(path);
    const bool exists = File::exists(path);
    QByteArray bytes = exists ? contentOf(path) : QByteArray();
    QStringList present;
    readValues(ParseSection(bytes, name), present);
    present = withoutEmptyEnd(present);
    QStringList values = present;
    work(values);
    values = withoutEmptyEnd(values);
    if (values == present)
        return;
    if (exists)
        bytes = rewritten(bytes, name, values);
    else
        bytes = firstLine + Sjis::encode(name) + lineEnd + body({}, values);
    file.put(1, bytes);
    file.close();

    takeAlong(path, bytes);
}

}

QString SectionName(const QString &name)
{
    const QString text = name.trimmed();
    if (text.startsWith(u'［') && text.endsWith(u'］'))
        return '[' + text.mid(1, text.size() - 2) + ']';
    return text.startsWith('[') || text.endsWith(']') ? text : '[' + text + ']';
}

QList<QByteArray> ParseSection(const QByteArray &bytes, const QString &name)
{
    QList<QByteArray> values;
    for (const Section &section : sectionsOf(bytes)) {
        if (section.name != name)
            continue;
        for (const Line &line : linesOf(section.body))
            if (!isComment(line.text))
                values.append(line.text.toByteArray());
        break;
    }
    return values;
}

void forgetSections()
{
    cache.path.clear();
    cache.bytes.clear();
}

QList<QByteArray> sectionLines(const QString &path, const QString &section, bool fromCache)
try {
    const OnError rule{
        [](int error) { return error == Err::BadFile || error == Err::Locked ? Answer::Leave : Answer::Report; },
        {"basQuillon", "Exload"}};
    if (path.isEmpty()) {
        forgetSections();
        return {};
    }
    if (!fromCache || cache.bytes.isEmpty() || cache.path.compare(path, Qt::CaseInsensitive) != 0) {
        QByteArray bytes = reading.files.value(path.toLower());
        if (bytes.isEmpty() && tried([&] { bytes = contentOf(path); })) {
            if (!File::exists(path))
                return {};
            bytes = contentOf(path); // This time the user is told.
        }
        tried([&] { takeAlong(path, bytes); });
        if (reading.scopes > 0)
            reading.files[path.toLower()] = bytes;
        cache.bytes = bytes;
        cache.path = path;
        repair(path, cache.bytes);
    }
    return ParseSection(cache.bytes, SectionName(section));
}
catch (const Leave &) {
    return {};
}

QList<QByteArray> sectionLines(File &file, const QString &section)
try {
    const OnError report{Answer::Report, {"basQuillon", "Exload"}};
    cache.bytes = asWeWrite(file.get(1, int(file.size())));
    return ParseSection(cache.bytes, SectionName(section));
}
catch (const Leave &) {
    return {};
}

void readValue(const QByteArray &line, QString &value)
{
    value = StripNul(nvCnv(line));
}

void readValue(const QByteArray &line, Value &value)
{
    value = StripNul(nvCnv(line));
}

void readValue(const QByteArray &line, double &value)
{
    value = leadingNumber(nvCnv(line));
}

void readValue(const QByteArray &line, int &value)
{
    value = int(std::clamp(std::nearbyint(leadingNumber(nvCnv(line))), -2147483648.0, 2147483647.0));
}

int InputMode(const QString &section, QList<int> &values)
{
    if (const int last = ExWork(section, values); last >= 1)
        return last;
    values.clear();
    return Exload(NameFileName(), section, values);
}

ReadingTogether::ReadingTogether()
{
    ++reading.scopes;
}

ReadingTogether::~ReadingTogether()
{
    if (--reading.scopes == 0)
        reading.files.clear();
}

SavingTogether::SavingTogether()
{
    ++together.scopes;
}

SavingTogether::~SavingTogether()
{
    if (--together.scopes == 0)
        together.givenUp.clear();
}

// Whoever closes his windows knows that the server is away, and would get a report for each of them.
static bool isOnAbsentServer(const QString &path, int error)
{
    return (error == Err::NoPath || error == Err::NotReady) && !folders.NetPath.isEmpty() &&
           path.startsWith(folders.NetPath, Qt::CaseInsensitive);
}

// A window's place is no reason to disturb anybody.
enum class Refusal { Quiet, Told };

static void write(const QString &path, const QString &section, const SectionWork &work, Refusal refusal)
try {
    int tries = 0;
    const bool wasGivenUp = together.givenUp.contains(path);
    const auto answer = [&](int error) {
        if (error == Err::Locked && ++tries < 50 && !LastMoments::areOver())
            return Answer::Retry; // another station is writing
        if (together.scopes > 0 && isOnAbsentServer(path, error))
            return Answer::Leave;
        const bool isRefused = error == Err::Locked || error == Err::NoAccess;
        if (wasGivenUp || error == Err::BadFile || (isRefused && refusal == Refusal::Quiet))
            return Answer::Leave;
        if (together.scopes > 0)
            together.givenUp.insert(path);
        return Answer::Report;
    };
    const OnError rule{answer, {"basQuillon", "exSave"}};
    const QString name = SectionName(section);
    if (!File::exists(path))
        waitForOther(path);
    if (Folder::list(folders.ProgPath + '*').isEmpty())
        return;
    step([&] {
        try {
            change(path, name, work);
            together.givenUp.remove(path);
        }
        catch (const Error &error) {
            throw Error(error.number, error.text + name);
        }
    });
}
catch (const Leave &) {
}

// Most of what is saved has not changed.
static bool changes(const SectionWork &work, const QString &path, const QString &section)
{
    QByteArray bytes;
    tried([&] { bytes = contentOf(path); });
    QStringList stored;
    readValues(ParseSection(bytes, SectionName(section)), stored);
    stored = withoutEmptyEnd(stored);
    QStringList wanted = stored;
    work(wanted);
    return withoutEmptyEnd(wanted) != stored;
}

void exSave(const QString &path, const QString &section, const QStringList &values)
{
    if (section.contains("単位") && !withoutEmptyEnd(values).isEmpty() && values.first().isEmpty())
        msgBox("単位 " + company.UnitTable.value(0) + '\r' + company.UnitTable.value(1));
    const SectionWork work = [&](QStringList &present) { present = values; };
    if (changes(work, path, section))
        write(path, section, work, Refusal::Quiet);
}

template<class Path>
static void saveEdited(const Path &path, const QString &section, const QStringList &seen, const QStringList &edited)
{
    Q_ASSERT_X(seen.isEmpty() || seen.size() == edited.size(), "exSaveEdited", "Rows that come and go need exChange.");
    const SectionWork work = [&](QStringList &present) {
        if (present.isEmpty()) // What was seen came from elsewhere.
            present = edited;
        present.resize(std::max(present.size(), edited.size()));
        for (qsizetype i = 0; i < edited.size(); ++i)
            if (edited[i] != seen.value(i))
                present[i] = edited[i];
    };
    if (changes(work, path, section))
        exChange(path, section, work);
}

void exSaveEdited(const QString &path, const QString &section, const QStringList &seen, const QStringList &edited)
{
    saveEdited(path, section, seen, edited);
}

void exSaveEdited(const OfficeFile &path, const QString &section, const QStringList &seen, const QStringList &edited)
{
    saveEdited(path, section, seen, edited);
}

static void writeChange(const QString &path, const QString &section, const SectionWork &work, Refusal refusal)
{
    if (changing)
        changing(path, section, work);
    write(path, section, work, refusal);
}

void exChange(const QString &path, const QString &section, const SectionWork &work)
{
    writeChange(path, section, work, Refusal::Quiet);
}

void exChange(const OfficeFile &path, const QString &section, const SectionWork &work)
{
    writeChange(path, section, work, Refusal::Told);
}

void WorkSave(const QString &section, const QStringList &values)
{
    exSave(MemberFileName(), section, values);
}

void beginSettings(const QString &path)
{
    if (File::exists(path))
        return;
    File::replace(path, firstLine);
    File::setPrivate(path); // It comes to hold the password of a mail account.
}

void ShapeUp(const QString &path)
{
    constexpr int grown = 15001;
    tried([&] {
        if (!File::exists(path) || File::size(path) < grown)
            return;
        File file = File::output(path);
        const QByteArray before = contentOf(path);
        QByteArray text, unpadded = before;
        while (unpadded.endsWith(' ') || unpadded.endsWith('\0'))
            unpadded.chop(1);
        QSet<QString> seen;
        for (const Section &section : sectionsOf(unpadded)) {
            if (seen.contains(section.name))
                continue;
            seen.insert(section.name);
            QByteArrayView whole = section.whole;
            while (!whole.isEmpty() && QByteArrayView("\r\n\0", 3).contains(whole.back()))
                whole.chop(1);
            if (!whole.isEmpty())
                text += whole.toByteArray() + lineEnd;
        }
        File::replace(TitlePart(path) + ".bak", before);
        file.put(1, text);
        file.close();
    });
}

bool AskRepair(QByteArray &bytes)
{
    QByteArray kept;
    bool dropping = false;
    for (const Line &line : linesOf(bytes)) {
        if (isDamaged(line.text)) {
            const QString text = nvCnv(line.text);
            beep();
            if (!askYesNo("データに異常があります。修復しますか？\r" + text, Msg::Exclamation + Msg::SecondDefault,
                          "Win(" + text + ")"))
                return false;
            dropping = true;
        }
        else if (isHeading(line.text)) {
            dropping = false;
        }
        if (!dropping)
            kept += line.whole;
    }
    if (kept.size() == bytes.size())
        return false;
    bytes = kept;
    return true;
}

QStringList withoutEmptyEnd(QStringList values)
{
    while (!values.isEmpty() && values.last().isEmpty())
        values.removeLast();
    return values;
}

QString SplitField(const QString &text, int &position, const QString &separator)
{
    if (position >= text.size())
        return {};
    const int start = position;
    bool quoted = false;
    qsizetype end = start;
    for (; end < text.size(); ++end) {
        if (text[end] == '"')
            quoted = !quoted;
        else if (!quoted && QStringView(text).sliced(end).startsWith(separator))
            break;
    }
    position = int(end + separator.size());
    if (separator == " ")
        while (position < text.size() && text[position] == ' ')
            ++position;

    const QString field = text.mid(start, end - start), trimmed = field.trimmed();
    return trimmed.size() > 1 && trimmed.startsWith('"') && trimmed.endsWith('"') ? trimmed.mid(1, trimmed.size() - 2)
                                                                                  : field;
}

int iniGet(const QString &path, const QString &heading, QStringList &values)
{
    QStringList lines;
    values.clear();
    if (Exload(path, heading, lines) < 0)
        return 0;
    for (int position = 0; position < lines[0].size();)
        values.append(SplitField(lines[0], position));
    return int(values.size());
}

void iniPut(const QString &path, const QString &heading, const QStringList &values)
try {
    const OnError report;
    const QByteArray value = Sjis::encode('"' + values.join("\",\"") + '"') + lineEnd;
    step([&] {
        File file = File::output(path);
        const QByteArray before = contentOf(path);
        const QByteArray wanted = Sjis::encode(heading);
        QByteArray text;
        bool written = false, skip = false;
        for (const Line &line : linesOf(before)) {
            if (!std::exchange(skip, false) || isHeading(line.text))
                text += line.whole;
            if (line.text == wanted) {
                text += value;
                written = skip = true;
            }
        }
        if (!written)
            text += (text.isEmpty() || text.endsWith('\n') ? "" : lineEnd) + wanted + lineEnd + value;
        file.put(1, text);
        file.close();
    });
}
catch (const Leave &) {
}

}
