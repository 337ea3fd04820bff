// The document's sheets as an outline: item 0 is the breakdown, below it the lines that have sub-items, opened as far
// as the user went. An outline control shows the same items at the same places.
#pragma once

#include <QString>
#include <vector>

class clsEstimate;

struct clsTree {
    int num = 0;                            // line of the sheet above
    int indent = 0;                         // level of the sheet that the item opens
    QString caption;
    bool opened = false;                    // comes open again when the item above is expanded
    bool expanded = false;
};

class ItemTree {
public:
    explicit ItemTree(clsEstimate &owner) : document(owner), items(1) {}

    int count() const { return int(items.size()); }
    const clsTree &operator[](int item) const { return items[size_t(item)]; }
    int ListIndex = 0;                      // the selected item; -1: none
    void select(int item);

    void reset();                           // the breakdown alone
    int sheet(int item) const;              // that the item opens; -1: not in memory
    int parent(int item) const;
    bool hasItems(int item) const { return item + 1 < count() && items[size_t(item) + 1].indent > items[size_t(item)].indent; }
    int TreeLookup(int sheet);              // its item, opening those above it; -1: none
    bool TreeAppend(int item, bool expand = false);             // makes the items below; false: there are none
    int TreeView(int item);                 // reads and expands; the sheet, or -1
    void collapse(int item);
    void TreeIns(int sheet, int first, int count), TreeDel(int sheet, int first, int last);
    void TreeNumbering();
    void TreeCap(int item);

private:
    clsEstimate &document;
    std::vector<clsTree> items;
};
