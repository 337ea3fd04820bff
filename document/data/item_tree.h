// The document's sheets as an outline: item 0 is the breakdown, below it the lines that have sub-items, opened as far
// as the user went. An outline control shows the same items at the same places.
#pragma once

#include <QString>
#include <vector>

class clsEstData;
class clsEstimate;

struct clsTree {
    int num = 0;         // line of the sheet above
    int indent = 0;      // level of the sheet that the item opens
    bool opened = false; // comes open again when the item above is expanded
    bool expanded = false;
};

class ItemTree {
public:
    explicit ItemTree(clsEstimate &owner) : document(owner) {}

    int count() const { return int(items.size()); }
    const clsTree &operator[](int item) const { return items[size_t(item)]; }
    int parent(int item) const;
    int sheet(int item) const;       // Answers the sheet that the item opens, or -1 if it is not in memory.
    QString caption(int item) const; // "3.基礎工事"
    bool hasItems(int item) const { return end(item) > item + 1; }

    int ListIndex = 0; // the selected item; -1: none
    void select(int item);
    int TreeLookup(int sheet); // Answers the item of the sheet and its current part or -1, and opens those above it.
    int TreeLookup(int sheet, int part);
    bool TreeAppend(int item); // Makes the items below, and answers whether there are any.
    void expand(int item);
    void collapse(int item);

    void reset();                                  // the breakdown alone
    void TreeIns(int sheet, int first, int count); // lines came; those that have sub-items get an item
    void addItem(int sheet, int line);             // Call when the line has got sub-items.
    void TreeDel(int sheet, int first, int last, bool renumber = true);
    void TreeNumbering();              // the numbers look different
    void TreeCap(int sheet, int line); // the line's name changed

private:
    int end(int item) const;                           // Answers the first item behind all that lie below this one.
    std::vector<int> itemsOf(int sheet) const;         // sheets below parts have one for each part
    int child(int item, const clsEstData &, int line); // made if need be; -1: the line has no sub-items

    clsEstimate &document;
    std::vector<clsTree> items;
};
