// The rows on the screen, the scroll bar beside them, and the keys and the mouse on both. The grid has only the rows
// that fit; each redisplay reads them anew.
#pragma once

#include "list_access.h"
#include "list_activity.h"
#include "list_columns.h"

class ListView {
public:
    ListView(ListFrame &, ListAccess &, ListRows &, ListActivity &, ListColumns &);

    // These are what Enter or a double click, a click, and a typed character ask for.
    std::function<void()> onChoose;
    std::function<void()> onClick;
    std::function<void()> onType;

    void prepare();
    void Form_Resize();

    bool pickDisp(const ListRows::Motion & = {}); // False: the list cannot be read.
    void selline(Pick, int rowsAbove = 2);
    void showNewest()
    {
        pickDisp([](ListCursor &cursor) { cursor.moveTo(cursor.count()); });
    }
    void showFullList();
    void toggleExtract();
    void endExtract();
    void takeFocus();

    // These last until the next redisplay.
    void showAsLocked();
    void showDataFolder(); // in the caption

private:
    bool redisplay(const std::function<void(ListFile &)> &);
    void draw();
    void drawCaption();
    void fitToWindow();
    void fitWidths();
    int rowsFitting(Twips rowHeight) const { return std::max(int(frame.pctClient.height() / rowHeight + 0.499), 2); }

    void eb_KeyDown(Key &);
    void EB_MouseDown(const Mouse &);
    void EB_MouseMove(const Mouse &);
    void EB_MouseUp();
    void EBVscroll_Change();
    void selectMarkedRow();

    ListFrame &frame;
    Grid &EB;
    ListAccess &access;
    ListRows &rows;
    ListActivity &activity;
    ListColumns &columns;

    bool isPrepared = false;
    bool resizing = false;
    bool drawing = false;
    std::optional<Mouse> pressed; // on an entry, and not yet dragged
    bool LeftDown = false;
};
