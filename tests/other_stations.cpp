// Whatever a test changes in a settings file that stations share must leave there what another station has changed
// since: each change is tried on such a file first.
#include "shell/files/section_files.h"

#include <gtest/gtest.h>
#include <QRegularExpression>
#include <ranges>

using namespace basQuillon;

namespace {

struct Field {
    qsizetype line, at;
    QString text;
};

// A line holds one value, or several between tabs, commas or semicolons, of which each may have its name before "=".
QList<Field> fieldsOf(const QStringList &lines)
{
    static const QRegularExpression field("[^\t,;=]+(?=[\t,;]|$)");
    QList<Field> fields;
    for (qsizetype line = 0; line < lines.size(); ++line)
        for (const QRegularExpressionMatch &found : field.globalMatch(lines[line]))
            fields.append({line, found.capturedStart(), found.captured()});
    return fields;
}

// Those before and behind what the work has changed.
QList<Field> untouched(const QList<Field> &before, const QList<Field> &after)
{
    const auto isSame = [](const Field &a, const Field &b) { return a.text == b.text; };
    const auto changed = std::ranges::mismatch(before, after, isSame).in1;
    const auto rest =
        std::mismatch(before.rbegin(), std::make_reverse_iterator(changed), after.rbegin(), after.rend(), isSame)
            .first.base();
    return QList<Field>(before.begin(), changed) + QList<Field>(rest, before.end());
}

void tryAfterAnother(const QString &path, const QString &section, const SectionWork &work)
{
    const bool isMembersOwn = section == "[ENVIRON]"; // It moves to the station's file while the server is away.
    QStringList before;
    if (isMembersOwn || path != WinFileName() || !File::exists(path) ||
        tried([&] { readValues(ParseSection(File::content(path), SectionName(section)), before); }))
        return;
    QStringList after = before = withoutEmptyEnd(before);
    work(after);
    if (after == before)
        return;
    QStringList meanwhile = before, theirs;
    QList<Field> fields = untouched(fieldsOf(before), fieldsOf(after));
    for (int number = 1; const Field &field : fields | std::views::reverse) {
        bool isNumber;
        field.text.toDouble(&isNumber);
        while (before.join(u'\n').contains(QString::number(number)))
            ++number;
        theirs += isNumber ? QString::number(number++) : field.text + 'x';
        meanwhile[field.line].replace(field.at, field.text.size(), theirs.last());
    }
    work(meanwhile);
    const QList<Field> left = fieldsOf(meanwhile);
    theirs.removeIf([&](const QString &value) { return std::ranges::count(left, value, &Field::text) > 0; });
    EXPECT_TRUE(theirs.isEmpty()) << "What another station has changed in " << qPrintable(section)
                                  << " meanwhile is lost: " << qPrintable(theirs.join(u' '));
}

class OtherStations : public testing::Environment {
    void SetUp() override { changing = tryAfterAnother; }
    void TearDown() override { changing = nullptr; }
};

auto *const otherStations = testing::AddGlobalTestEnvironment(new OtherStations);

}
