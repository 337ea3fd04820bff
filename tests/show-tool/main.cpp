// Prints a document or a list file as JSON, read by the program's own readers: the way to look at a file when
// something is wrong with it. Nothing is written.
#include "exchange.h"
#include "formats.h"
#include "prices.h"

#include "document/file/stored_estimate.h"
#include "lists/book/list_file.h"
#include "shell/core/company.h"

#include <cstdio>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

struct Damage : Messages {
    QJsonArray found;
    void tell(const QString &text, const QString &, Icon) override { found += QString(text).replace('\r', '\n'); }
};

QString dateText(QDate date)
{
    return date.isValid() ? date.toString("yyyy/MM/dd") : QString();
}

QString withoutZero(const QString &text)
{
    return text == "0" ? QString() : text;
}

QJsonArray cells(const clsEstData &sheet, int line, Side side)
{
    QJsonArray cells;
    for (const auto kind : {DataColumn::Name, DataColumn::Specification, DataColumn::Unit})
        cells += sheet.Data(line, kind, side).text();
    for (const auto kind : {DataColumn::Quantity, DataColumn::Price, DataColumn::Amount})
        cells += withoutZero(sheet.Data(line, kind, side).text());
    cells += sheet.Data(line, DataColumn::Note, side).text();
    return cells;
}

QJsonArray sheet(StoredEstimate &document, int id)
{
    QJsonArray lines;
    for (int line = 1; line <= document.estm(id).numEnd(); ++line) {
        QJsonObject entry{{"est", cells(document.estm(id), line, Side::Estimate)},
                          {"cost", cells(document.estm(id), line, Side::Cost)}};
        const bool isShared = line > 1 && document.estm(id).isPartHead();
        if (const int below = isShared ? -1 : document.LinePush(id, line); below > 0)
            entry["sub"] = sheet(document, below);
        lines += entry;
    }
    return lines;
}

QJsonObject shownDocument(const QString &path, bool recalculated)
{
    Damage damage;
    StoredEstimate document;
    document.messages = &damage;
    const bool isPair = path.endsWith(".fc", Qt::CaseInsensitive);
    document.file.EstFile = path.left(path.lastIndexOf(u'.'));
    document.file.xf = path.mid(document.file.EstFile.size());
    document.file.xd = isPair ? ".dt" : document.file.xf;
    document.file.FaceGet();
    document.file.FaceR();
    document.file.ItemGet();
    if (recalculated)
        document.Account();

    QJsonArray face, permits;
    for (int field = 1; field <= document.cover.maxFaces(); ++field)
        face += withoutZero(document.cover.Face[field]);
    for (const Permit &permit : document.cover.permits)
        permits += QJsonArray{permit.number, dateText(permit.regdate)};
    // clang-format off
    QJsonObject shown{
        {"ex", document.ex},
        {"sheet", sheet(document, 0)},
        {"total", QJsonArray{generalText(document.Total(Side::Estimate)), generalText(document.Total(Side::Cost))}},
        {"date", dateText(document.cover.issueDate)},
        {"face", face},
        {"permits", permits},
    };
    // clang-format on
    shown["damage"] = damage.found;
    return shown;
}

QJsonObject shownList(const QString &path)
{
    ListFile list = ListFile::open(path);
    const int count = list.header().count;
    const qint64 stored = qMax<qint64>(0, File::size(path) / 128 - 2);
    QJsonArray entries, damage;
    if (count > stored)
        damage += QString("%1 entries are missing at the end").arg(count - stored);
    for (int index = 1; index <= qMin<qint64>(count, stored); ++index) {
        const PickEntry entry = list.entry(index);
        // clang-format off
        entries += QJsonObject{
            {"number", entry.number},     {"name", entry.name},           {"amount", generalText(entry.amount)},
            {"customer", entry.customer}, {"date", dateText(entry.date)}, {"person", entry.person},
            {"tax", entry.tax},           {"rounding", int(entry.rounding)}, {"site", entry.site},
            {"member", entry.member},     {"lock", entry.lock},
        };
        // clang-format on
    }
    return {{"entries", entries}, {"damage", damage}};
}

}

int main(int argc, char **argv)
{
    company.DosCompat = false; // as after the program's start
    const QString path = QString::fromLocal8Bit(argv[argc - 1]);
    if (const std::optional<QJsonObject> prices = shownPrices(path))
        return std::fputs(QJsonDocument(*prices).toJson().constData(), stdout) < 0;
    const QString name = path.section('\\', -1);
    const QByteArray start = File::binary(path, File::Read).get(1, 2);
    const bool isDocument = name.endsWith(".fc", Qt::CaseInsensitive) || like(name.toLower(), u"[a-z][ib]#*") ||
                            (quint8(start[0]) == 255 && start[1] != 0);
    const bool isFormats = File::binary(path, File::Read).get(1, 10) == "PRINT FORM";
    const auto exchanged = shownExchange(path);
    const QJsonObject shown = exchanged    ? *exchanged
                              : isFormats  ? shownFormats(path)
                              : isDocument ? shownDocument(path, argc > 2)
                                           : shownList(path);
    std::fputs(QJsonDocument(shown).toJson().constData(), stdout);
}
