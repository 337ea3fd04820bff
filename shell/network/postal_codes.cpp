#include "postal_codes.h"

#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/core/pick_window.h"
#include "shell/text/text_conversion.h"
#include "shell/text/text_parts.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/forms/screen.h"

#include <algorithm>

namespace basQuillon {

namespace {

const QString title = "郵便番号";
constexpr int codeWidth = 8;
constexpr int oldCodeWidth = 6;
constexpr int oldCodeDigits = 5;

// The country has 125,000 codes: the file is decoded at once, and its records are only views of that text.
class Records {
public:
    explicit Records(const QString &file) : text(Sjis::decode(File::content(file))), rest(text) {}

    bool next()
    {
        while (!rest.isEmpty()) {
            QStringView line = takeUpTo(rest, u'\n');
            code = takeField(line);
            address = takeField(line);
            if (!code.isEmpty() && code.front().isDigit())
                return true;
        }
        return false;
    }

    QStringView code;
    QStringView address;

private:
    static QStringView takeUpTo(QStringView &from, QChar end)
    {
        const qsizetype place = from.indexOf(end);
        const QStringView taken = place < 0 ? from : from.first(place);
        from = from.mid(taken.size() + 1);
        return taken;
    }

    static QStringView takeField(QStringView &line)
    {
        line = line.trimmed();
        if (!line.startsWith(u'"'))
            return takeUpTo(line, u',').trimmed();
        line = line.sliced(1);
        const QStringView field = takeUpTo(line, u'"');
        takeUpTo(line, u',');
        return field;
    }

    const QString text;
    QStringView rest;
};

bool isDigit(QChar c)
{
    return c.isDigit();
}

// In half width, however they were written.
QString digitsOf(QStringView text)
{
    QString digits;
    for (const QChar c : text)
        if (c.isDigit())
            digits += QChar('0' + c.digitValue());
    return digits;
}

QString leadingDigits(QStringView text)
{
    return digitsOf(text.first(std::ranges::find_if_not(text, isDigit) - text.begin()));
}

bool isCode(const QString &find)
{
    return isNumeric(Z2A(find.left(2)));
}

QString hyphenated(QStringView code)
{
    return code.left(3).toString() + '-' + code.right(4).toString();
}

QString listLine(const QString &code, QStringView address)
{
    return code + "  " + address.toString();
}

// Where the first of the characters stands that place names are spelled with or without: 緑ヶ丘, 緑が丘, 緑丘.
qsizetype variantIn(QStringView address)
{
    for (const QChar variant : QStringView(u"ﾂツ,ヵがｹヶケﾉノの乃之"))
        if (const qsizetype place = address.indexOf(variant); place >= 0)
            return place;
    return -1;
}

// A typed address, taken apart for the comparison with the records.
class SoughtAddress {
public:
    explicit SoughtAddress(const QString &typed) : town(DelBlank(typed))
    {
        const qsizetype number = std::ranges::find_if(town, isDigit) - town.begin();
        house = leadingDigits(QStringView(town).sliced(number));
        town.truncate(number);
        variant = variantIn(town);
        if (variant >= 0)
            town.remove(variant, 1);
    }

    bool isEmpty() const { return town.isEmpty(); }

    enum class Fit { None, Partly, Wholly };

    Fit fit(QStringView record) const
    {
        QString respelled;
        const QStringView address = comparable(record, respelled);
        if (const Fit within = fitOf(address, town); within != Fit::None)
            return within;
        // A town of the same name in another prefecture must not end the search.
        return fitOf(town, SplitPref(address)) == Fit::None ? Fit::None : Fit::Partly;
    }

    // Whether the record names the house number, alone or in a range: "本町(4～6丁目)".
    bool holdsHouse(QStringView record) const
    {
        QString respelled;
        const QStringView address = comparable(record, respelled);
        const qsizetype start = address.indexOf(town);
        if (house.isEmpty() || start < 0)
            return false;
        const qsizetype dash = address.indexOf(u'～');
        if (dash < 0)
            return leadingDigits(address.sliced(start + town.size())) == house;
        const QString low = digitsOf(address.first(dash));
        const double number = house.toDouble();
        if (low.size() > 4)
            return number == 0;
        return low.toDouble() <= number && number <= leadingDigits(address.sliced(dash + 1)).toDouble();
    }

private:
    static Fit fitOf(QStringView whole, QStringView part)
    {
        const qsizetype place = part.isEmpty() ? -1 : whole.indexOf(part);
        if (place < 0)
            return Fit::None;
        return place + part.size() == whole.size() ? Fit::Wholly : Fit::Partly;
    }

    // The record without its own variant character, if it may be the same town. That text is kept in `respelled`.
    QStringView comparable(QStringView record, QString &respelled) const
    {
        if (variant < 0 || !record.contains(QStringView(town).first(variant)))
            return record;
        const qsizetype own = variantIn(record);
        if (own < 0)
            return record;
        respelled = record.toString().remove(own, 1);
        return respelled;
    }

    QString town;
    QString house;
    qsizetype variant = -1;
};

QStringList linesOfCode(const QString &digits, const QString &file)
{
    const BusyPointer busy;
    QStringList lines;
    for (Records record(file); record.next() && record.code.left(digits.size()) <= digits;)
        if (record.code.startsWith(digits))
            lines.append(listLine(hyphenated(record.code), record.address));
    return lines;
}

QStringList linesOfAddress(const QString &address, const QString &file)
{
    const BusyPointer busy;
    QStringList lines;
    QString code;
    const AddressMatch match = Convert(lines, address, code, file);
    if (match == AddressMatch::One || match == AddressMatch::ByHouseNumber)
        return {listLine(code, address)};
    return lines;
}

// The line that the user chooses, or "".
QString chooseAmong(const QStringList &lines, const QString &find)
{
    if (lines.isEmpty()) {
        msgBox((isCode(find) ? "住所" : title) + "は見つかりません", Msg::Exclamation, title);
        return {};
    }
    const auto window = basBrisk::NewZipForm();
    auto *picker = as<basBrisk::PickWindow>(window.get());
    return picker ? lines.value(picker->pick(lines).value_or(-1)) : QString();
}

QStringList oldLines(const QString &sought, const QString &file)
{
    const BusyPointer busy;
    const bool byCode = !sought.isEmpty() && sought.front().isDigit();
    QStringList lines;
    for (Records record(file); !sought.isEmpty() && record.next() && !(byCode && record.code > sought);)
        if (byCode ? record.code == sought : record.address.contains(sought))
            lines.append(record.code.toString().leftJustified(oldCodeWidth) + record.address.toString());
    return lines;
}

QString oldCodesFile()
{
    return folders.ProgPath + "Ziptel.txt";
}

// The codes of three and five digits that were in use until 1998.
QString searchOldCodes(QString &find)
{
    const QString file = oldCodesFile();
    if (!File::exists(file) || (isCode(find) && digitsOf(find).size() > oldCodeDigits)) {
        msgBox("新郵便番号ﾌｧｲﾙが無いか又は番号が不正です。");
        return {};
    }
    if (isCode(find))
        return chooseAmong(oldLines(digitsOf(find), file), find).mid(oldCodeWidth);

    QString town = Z2A(find).trimmed();
    town.truncate(std::ranges::find_if(town, [](QChar c) { return c == ' ' || c.isDigit(); }) - town.begin());
    const QString line = chooseAmong(oldLines(town, file), find);
    if (line.isEmpty())
        return {};
    find = withoutEnd(line.left(oldCodeWidth));
    return town;
}

QString currentCodesFile()
{
    for (const char *name : {"ZIPCEL.TXT", "ZIPALL.TXT"})
        if (File::exists(folders.ProgPath + name))
            return folders.ProgPath + name;
    return {};
}

}

QString ZipSearch(QString &find)
try {
    const OnError report{Answer::Report, {"basQuillon", "Zip"}};
    if (find.isEmpty())
        return {};
    const QString file = currentCodesFile();
    if (file.isEmpty())
        return searchOldCodes(find);

    const QString sought = isCode(find) ? digitsOf(find) : find;
    if (isCode(find) && (sought.size() < 3 || sought.size() > 7)) {
        msgBox("郵便番号が不正です。");
        return {};
    }
    if (isCode(find) && sought.size() <= oldCodeDigits && File::exists(oldCodesFile())) {
        const int answer = msgBox("旧郵便番号ﾌｧｲﾙで検索します。いいえを選択すると新郵便番号ﾌｧｲﾙで検索します。",
                                  Msg::YesNoCancel + Msg::Question, title);
        if (answer != Msg::noPressed)
            return answer == Msg::yesPressed ? searchOldCodes(find) : QString();
    }
    const QString line = ZipList(sought, file);
    if (!line.isEmpty())
        find = line.left(codeWidth);
    return line.mid(codeWidth + 2);
}
catch (const Leave &) {
    return {};
}

QString ZipList(const QString &find, const QString &file)
try {
    const OnError report{Answer::Report, {"basQuillon", "Zip"}};
    return chooseAmong(isCode(find) ? linesOfCode(find, file) : linesOfAddress(find, file), find);
}
catch (const Leave &) {
    return {};
}

AddressMatch Convert(QStringList &pickList, const QString &address, QString &code, const QString &file)
try {
    const OnError report;
    constexpr int mostCandidates = 100;
    const SoughtAddress sought(address);
    if (sought.isEmpty())
        return address.isEmpty() ? AddressMatch::NoAddress : AddressMatch::None;

    int candidates = 0;
    QString codeOfHouse;
    for (Records record(file); candidates < mostCandidates && record.next();) {
        const SoughtAddress::Fit fit = sought.fit(record.address);
        if (fit == SoughtAddress::Fit::None)
            continue;
        code = hyphenated(record.code);
        if (fit == SoughtAddress::Fit::Wholly)
            return AddressMatch::One;
        ++candidates;
        pickList.append(listLine(code, record.address));
        if (codeOfHouse.isEmpty() && sought.holdsHouse(record.address))
            codeOfHouse = code;
    }
    if (candidates < 2)
        return candidates == 1 ? AddressMatch::One : AddressMatch::None;
    if (codeOfHouse.isEmpty())
        return AddressMatch::Several;
    code = codeOfHouse;
    return AddressMatch::ByHouseNumber;
}
catch (const Leave &) {
    return AddressMatch::None;
}

QStringView SplitPref(QStringView address)
{
    if (address.size() > 2 && address[2] == u'県')
        return address.sliced(3);
    static constexpr QStringView others[] = {u"東京都",   u"北海道",   u"大阪府",  u"京都府",
                                             u"神奈川県", u"鹿児島県", u"和歌山県"};
    for (const QStringView prefecture : others)
        if (address.startsWith(prefecture))
            return address.sliced(prefecture.size());
    return {};
}

}
