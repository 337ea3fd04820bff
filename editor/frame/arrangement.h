// How tree and panels share the window: the splitter, tiling and cascading.
#pragma once

#include "editor/editing/command_runner.h"

class Arrangement : private EstimateParts {
public:
    Arrangement(const EstimateParts &, Totals &);

    void Form_Resize(); // after the bars have taken their room

    // Between the window and the record of it that the document's file keeps.
    void keepLayout();
    void applyLayout();

private:
    void share(Twips splitterWidth);
    Place freeArea() const;
    void mnuTreeOn_Click();
    void TreeBorder_MouseDown(const Control &handle, const Mouse &);
    void TreeBorder_MouseMove(const Control &handle, const Mouse &);
    void TreeBorder_MouseUp();
    void pctClient_Resize();
    void fitAnew(int panel); // to its columns and the room
    void tile();
    void cascade();
    std::vector<int> restoredPanels(); // Those that are shown and not minimised; none stays maximised.

    Layout &layout;
    Totals &totals;
    Twips treeWidth;
    std::optional<double> treeGrabX; // while the splitter is dragged
    double roomBefore = 0;           // for the panels, in width
};
