// Brings the sheets of a document of size class 0 into memory and back. Their sectors change with every save, so in
// memory a line links its sheet by a number that stays. A sheet that nobody changed keeps its bytes.
#pragma once

#include "old_file.h"

#include <QMap>

class clsEstData;
class clsEstimate;

// The oldest texts are pairs of JIS codes. Nothing in the file says so: the user finds out by trying.
enum class Conversion { Off, On };

class OldSheets {
public:
    explicit OldSheets(clsEstimate &owner) : document(owner) {}

    void hold(std::vector<OldFile::Item>);
    const std::vector<OldFile::Item> &stored() const { return items; }
    void read(clsEstData &, Conversion = Conversion::Off) const;
    void reload(int sheet, Conversion); // What is stored takes the place of the sheet's lines.

    std::vector<OldFile::Item> written() const;
    void take(std::vector<OldFile::Item>); // Call when what was written stands in the file.

    static QString textOf(QByteArrayView field, Conversion = Conversion::Off);

private:
    void readBreakdown(clsEstData &, Conversion) const;
    QByteArray linesBelow(int line) const;

    clsEstimate &document;
    std::vector<OldFile::Item> items;
    std::vector<int> links;       // Each item has its own.
    QMap<int, QByteArray> sheets; // Those of lines in the rack stay, so that they can come back.
};
