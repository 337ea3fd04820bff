// Turns the keys and the mouse in the grid into commands.
#pragma once

#include "folder_commands.h"
#include "quote_commands.h"
#include "row_commands.h"

#include <QPointF>

namespace Prices {

class GridInput {
public:
    GridInput(Desk &, LevelCommands &, RowCommands &, QuoteCommands &, FolderCommands &, Session &);

private:
    struct Press {
        int button = 0;
        int row = 0;
        int col = 0;
        QPointF place;
        Level level = Level::Items;
        bool mayDrag = false;
        bool isDrag = false;
    };

    void escapeDown(Key &);
    void escapeUp(Key &);
    void keyDown(Key &);
    void keyUp();
    void mouseDown(const Mouse &);
    void mouseMove(const Mouse &);
    void mouseUp(const Mouse &);
    void beginDrag();
    void click();
    void doubleClick();
    bool isSelected(int row) const;

    Desk &desk;
    Grid &grid;
    PriceBook &book;
    LevelCommands &levels;
    RowCommands &rows;
    QuoteCommands &quotes;
    FolderCommands &folder;
    Session &session;
    Press press;
    bool escapeSpent = false; // It has closed an editor, and is still held.
    bool escapeWaits = false; // It was pressed in this window, and acts when it is let go.
};

}
