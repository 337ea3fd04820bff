// The detail panels of a document's window: which sheet each shows is said by the document's Ewn(panel). A line takes
// two rows of the grid, the estimate's and the cost's; row 0 holds the headings, column 0 the numbers.
//
// The window's own class for its panels derives from this one and adds what concerns the window.
#pragma once

#include "controls/mdi/MDIchild.h"
#include "document/data/line.h"
#include "document/data/window.h"
#include "platform/controls/containers.h"
#include "platform/controls/text_box.h"
#include "platform/forms/array.h"
#include "platform/grid/grid.h"

class clsEstData;
class clsEstimate;
class SheetTable;
struct clsEstMdi;

constexpr Bars barsFor(bool across, bool down)
{
    if (across && down)
        return Bars::Both;
    return across ? Bars::Horizontal : down ? Bars::Vertical : Bars::None;
}

class SheetView : public Panels {
public:
    struct Controls {
        PictureBox &pctClient; // the panels lie in it
        Array<MDIchild> &mdiDetail;
        Array<Grid> &DB;
        Array<TextBox> &txtDetail;
    };
    SheetView(clsEstimate &, const Controls &);

    QStringList DetailTitle{"番号", "名称", "内容", "単位", "数量", "単価", "金額", "備考"};
    float esz = 1;             // Fonts and rows are zoomed by it.
    bool mnuEcal = false;      // formulas as they were typed
    bool mdiDetailOff = false; // panels are being fitted: their events mean nothing

    // Panels. Each is left as it is when it shows no sheet.
    void DetailFormat(int panel); // columns, headings, rows and the panel's own size
    void DetailDisp(int panel);   // every line
    void DetailAllDisp();
    void DetailCaption(int panel);
    void ScrollBarsView(int panel);
    void scrollGrid(int panel); // The grid follows the panel's bars.
    void scrollBars(int panel); // The bars follow the grid.
    void GenkaShow(int panel);  // cost rows, as the panel's gk says
    void EwnFlip(int panel);    // what the others show of a change made in this one

    // Lines
    void DetailDump(int panel, int line, bool adjust = false); // adjust: subtotals below it too
    void LineFormat(int panel, int row);   // Formats all rows from this one on, and adds it if it is missing.
    void MidleAdjust(int panel, int line); // Call it when the line's amount has changed.

    // From the document
    void lineChanged(int sheet, int line) override;
    void sheetChanged(int sheet) override { showElsewhere(sheet, -1); }
    void appended(int sheet) override;
    void closed(int panel) override;

    // What follows is for other editions.
    void Numbering(int panel);
    void MidleTotalDisp(int panel, int line);
    void NameFlow(int panel, int line, Side); // a long name runs on over an empty specification
    void EstmListShow() {}                    // There is no list to be kept up with the panels.

private:
    struct Shown;
    bool shows(int panel) const;
    int rowsOfBar(int panel) const;
    Font fontOf(const clsEstMdi &) const;
    void layOut(Shown &);
    void formatRows(Shown &, int from);
    void fitWidth(Shown &);
    void fitBars(int panel);
    void write(Shown &, int line);
    void writeNumbers(Shown &, int from = 1);
    void flow(Shown &, int line, Side);
    void color(Shown &, int line);
    void showBelow(int panel, int sheet);
    void showElsewhere(int sheet, int source); // in all panels but the one where it was changed

    clsEstimate &document;
    const Controls controls;
    bool formatting = false;
};
