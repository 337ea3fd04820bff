// Documents for the tests of the file: made at random, and listed cell by cell to be compared.
#pragma once

#include "home.h"
#include "print.h"
#include "document/file/stored_estimate.h"
#include "platform/files/file.h"
#include "shell/core/folders.h"

#include <random>

struct Answers : Messages {
    bool yes = true;
    QStringList told, asked;
    void tell(const QString &text, const QString &, Icon) override { told += text; }
    bool confirm(const QString &text, const QString &, Icon) override
    {
        asked += text;
        return yes;
    }
};

class Documents {
public:
    Documents()
    {
        folders = {};
        folders.ProgPath = "C:\\EST\\";
        Folder::makeAll("C:\\EST\\DATA\\est");
    }

    const QString path = "C:\\EST\\DATA\\est\\MI1";

    std::unique_ptr<StoredEstimate> opened(Messages *messages = nullptr) const { return opened(messages, path); }
    std::unique_ptr<StoredEstimate> opened(Messages *messages, const QString &file) const
    {
        auto document = std::make_unique<StoredEstimate>();
        document->messages = messages;
        document->file.locate(file);
        document->file.FaceGet();
        document->file.FaceR();
        document->file.ItemGet();
        return document;
    }

    std::unique_ptr<StoredEstimate> created(int sizeClass) const
    {
        auto document = std::make_unique<StoredEstimate>();
        document->ex = sizeClass;
        document->estm(0).estEX(sizeClass);
        document->file.EstFile = path;
        document->file.FatClear();
        return document;
    }

private:
    Home home;
};

inline QString oneLine(QString text) // as the file holds it
{
    for (const QChar control : {u'\t', u'\r', u'\n'})
        text.replace(control, u' ');
    while (text.endsWith(u' '))
        text.chop(1);
    return text + '\n';
}

inline QString listedLine(const clsEstData &sheet, int line, const QString &here)
{
    QString units, others;
    for (const Side side : bothSides) {
        const QString place = here + '/' + QString::number(int(side)) + '/', unit = sheet.fUnit(line, side);
        units += oneLine(place + "2 " + unit);
        for (int number = 0; number < DataColumn::count(sheet.Bnum); ++number) {
            const DataColumn column = DataColumn::ofNumber(number);
            const bool isGiven = column == DataColumn::Quantity && unit == "式";
            const QString cell = isGiven ? QString() : sheet.Data(line, column, side).text();
            if (column != DataColumn::Unit && column != DataColumn::Attributes && !cell.isEmpty() && cell != "0")
                others += oneLine(place + QString::number(number) + ' ' + cell);
        }
    }
    return others.isEmpty() ? QString() : units + others; // a unit alone does not keep a line
}

inline void list(StoredEstimate &document, int id, const QString &place, QString &cells)
{
    for (int line = 1; line <= document.estm(id).numEnd(); ++line) {
        const QString here = place + '.' + QString::number(line);
        cells += listedLine(document.estm(id), line, here);
        const bool isShared = line > 1 && document.estm(id).isPartHead();
        if (const int below = isShared ? -1 : document.LinePush(id, line); below > 0)
            list(document, below, here, cells);
    }
}

// Every cell that says something, a line each, with the path of its own line before it.
inline QString listed(StoredEstimate &document)
{
    QString cells;
    for (const QString &field : document.cover.Face)
        cells += oneLine("cover " + field);
    list(document, 0, "", cells);
    return cells;
}

class RandomEdits {
public:
    explicit RandomEdits(unsigned seed, UnitWords ofDocument = {}) : random(seed), words(std::move(ofDocument)) {}

    int number(int least, int most) { return std::uniform_int_distribution(least, std::max(least, most))(random); }

    QString text(int longest)
    {
        static const QString characters = "外部足場 組立解体ｶﾞﾗｽABCxyz 0123①㈱髙～\uE000\uE757";
        QString text;
        for (int left = number(0, longest); left > 0; --left)
            text += characters[number(0, int(characters.size()) - 1)];
        return text.trimmed();
    }

    void edit(StoredEstimate &document, int edits)
    {
        for (; edits > 0; --edits) {
            const int id = number(0, document.UboundEstm());
            clsEstData &sheet = document.estm(id);
            if (sheet.NonUse() || sheet.missing)
                continue;
            const int line = number(1, sheet.numEnd() + (!sheet.isPartHead()));
            const Side side = Side(number(0, 1));
            if (sheet.isBelowPartHead())
                sheet.Bpos(number(1, sheet.Bnum));
            switch (number(0, 9)) {
            case 0: sheet.Form(line, side, text(number(0, 20) ? 20 : 700)); break;
            case 1:
                sheet.Unit(line, side, QStringList{"㎡", "本", words.lumpSum, "％", "", words.ditto}[number(0, 5)]);
                break;
            case 2:
            case 3: sheet.peace(line, side, Money::ofRaw(number(-99, 9999) * 100)); break;
            case 4:
            case 5: sheet.price(line, side, Money::ofRaw(number(0, 99999) * 1000)); break;
            case 6: sheet.Note(line, side, text(9)); break;
            case 7: document.ItemPush(id, qMin(line, sheet.numEnd())); break;
            default: sheet.Name(line, side, text(15));
            }
        }
    }

    // Below the line a sheet whose lines are parts, and below these one that has columns for each.
    static void addParts(StoredEstimate &document, int line, int parts = 3)
    {
        document.estm(0).raw().numEnd(line);
        document.estm(0).Unit(line, Side::Estimate, "式");
        const int head = document.ItemPush(0, line);
        document.estm(head).hBui(PartMark::Head);
        document.keepHeader(head);
        document.rack.insert(head, 1, parts);
        document.estm(document.ItemPush(head, 1)).raw().numEnd(4);
    }

private:
    std::mt19937 random;
    const UnitWords words;
};
