// The units by the kana key that calls them: ten columns from あ to わ, of five cells each.
#pragma once

#include <array>
#include <QStringList>

class Page;
struct Font;

class UnitMatrix {
public:
    static constexpr int columns = 10;
    static constexpr int rows = 5;
    static constexpr int cells = columns * rows; // They are counted down each column in turn.

    // A table is stored as its key letters, its units joined by tabs, and the style of input.
    explicit UnitMatrix(const QStringList &table = {});
    QStringList table(const QString &style) const;
    // The first unit begins a line of the settings file, where it must not look like a heading or a comment.
    bool canBeStored() const;
    int firstUnit() const; // -1 when there is none

    static QString label(int cell);
    static bool isBlank(int cell); // The syllabary has gaps, which take no unit.

    void print(Page &, Font) const;

    std::array<QString, cells> unitCells;
};
