// An estimator at the desk with a new estimate, the cursor in the first cell of its breakdown.
#pragma once

#include "desk.h"

#include "document/view/rows.h"

inline void PrintTo(const GridPlace &place, std::ostream *out)
{
    *out << "row " << place.row << ", column " << place.col;
}

struct Typist : Desk {
    using enum SheetTable::Slot;

    Typist()
    {
        company.UnitTable = {"ｺｼﾊﾎ", "個\t式\t％\t本", "0"};
        create();
        window->menus.mnuItem.click();
    }

    // Keys are named as in the menus, with blanks between them. What stands in quotes is typed letter by letter.
    void keys(const QString &names) const
    {
        for (const QString &name : names.split(u' ', Qt::SkipEmptyParts))
            if (name.startsWith(u'\''))
                type(*window, name.sliced(1).chopped(1));
            else
                press(*window, qPrintable(name));
    }

    void goTo(int row, int col) const
    {
        ASSERT_TRUE(window->editors.commit());
        window->panels.aim(row, col);
        window->editors.resume();
    }

    GridPlace place() const
    {
        const Cell *cell = window->cells.cell();
        return cell ? GridPlace{cell->row, cell->col} : GridPlace{0, 0};
    }

    Grid &grid() const { return window->panels.grid(); }
    QString shown(int row, int col) const { return grid().text(row, col).trimmed(); }
    QString typed() const { return window->txtDetail[window->panels.current()].text(); }
    Money total() const { return document().Total(Side::Estimate); }

    // The middle of a cell of the current grid.
    Hand over(int row, int col, int button = MouseButton::Left, int shift = 0) const
    {
        Hand hand{grid().colWidth(col) / 2, grid().rowHeight(row) / 2, button, shift};
        for (int left = 0; left < col; ++left)
            hand.x += left == 0 || left >= grid().leftCol() ? grid().colWidth(left) : 0;
        for (int above = 0; above < row; ++above)
            hand.y += above == 0 || above >= grid().topRow() ? grid().rowHeight(above) : 0;
        return hand;
    }

    void beginOldStyle()
    {
        window->closeUnsaved();
        DocumentToOpen old = entry(2);
        old.Append = true;
        old.ex = 0;
        open(old).menus.mnuItem.click();
    }

    // The first line of the breakdown becomes the head of two parts; the current panel shows the sheet of the first.
    void makeParts()
    {
        ASSERT_TRUE(window->editors.commit());
        sheet().LBui(1, PartMark::Head);
        keys("Ctrl+D '1f' Down '2f' Up Ctrl+D");
        ASSERT_EQ(sheet().Bnum, 2);
    }
};
