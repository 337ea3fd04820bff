#pragma once

#include "platform/forms/control.h"

// A flat list in which order and indent alone make the tree; hidden items count.
class Outline : public Control {
public:
    struct Events : Control::Events {
        Event<int> pictureClick{"PictureClick"}, expand{"Expand"}, collapse{"Collapse"};
    } & on;
    Outline(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "Outline"; }

    int count() const { return int(items->all.size()); }
    QString item(int i) const { return has(i) ? items->all[size_t(i)].text : QString(); }
    void setItem(int index, const QString &);
    void add(const QString &text, int at = -1);
    void remove(int index); // The items below it go too.
    void clear();
    int indent(int i) const { return has(i) ? items->all[size_t(i)].indent : 0; }
    void setIndent(int index, int);
    bool expanded(int i) const { return hasSubItems(i) && items->all[size_t(i)].expanded; }
    bool hasSubItems(int i) const { return has(i + 1) && has(i) && indent(i + 1) > indent(i); }
    void setExpanded(int index, bool); // An item without sub-items stays closed.
    void setPictureType(int index, int);
    int listIndex() const { return items->index; } // -1 none; set from code it raises no click
    void setListIndex(int);
    int topIndex() const { return items->top; }
    void setTopIndex(int);          // clamped
    std::vector<int> shown() const; // the items whose parents are all expanded, in view or scrolled out of it

private:
    class Tree;
    struct Item {
        QString text;
        int indent = 0, picture = 0;
        bool expanded = false;
    };
    struct Items {
        std::vector<Item> all;
        int index = -1, top = 0;
    };
    std::unique_ptr<View> makeView() override;
    bool has(int index) const { return index >= 0 && index < count(); }

    Kept<Items> items;
};
