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

    int count() const;
    QString item(int index) const;
    void setItem(int index, const QString &);
    void add(const QString &text, int at = -1);
    void remove(int index); // The items below it go too.
    void clear();
    int indent(int index) const;
    void setIndent(int index, int);
    bool expanded(int index) const;
    bool hasSubItems(int index) const;
    void setExpanded(int index, bool); // An item without sub-items stays closed.
    void setPictureType(int index, int);
    int listIndex() const; // -1 none; set from code it raises no click
    void setListIndex(int);
    int topIndex() const;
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
