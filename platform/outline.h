#pragma once

#include "control.h"

// A flat list in which order and indent alone make the tree; hidden items count.
class Outline : public Control {
public:
    struct Events : Control::Events {
        Event<int> pictureClick{"PictureClick"}, expand{"Expand"}, collapse{"Collapse"};
    } &on;
    Outline(In, const char *name, Place = {}, const QString &caption = {}, const Extra & = {});
    ~Outline() override;
    const char *typeName() const override { return "Outline"; }

    int count() const;
    QString item(int index) const;
    void setItem(int index, const QString &);
    void add(const QString &text, int at = -1);
    void remove(int index);                 // its deeper followers go too
    void clear();
    int indent(int index) const;
    void setIndent(int index, int);
    bool expanded(int index) const, hasSubItems(int index) const, isVisible(int index) const;
    void setExpanded(int index, bool);
    int pictureType(int index) const;       // 0 closed, 1 open
    void setPictureType(int index, int);
    int listIndex() const;                  // -1 none; set from code it raises no click
    void setListIndex(int);
    int topIndex() const;
    void setTopIndex(int);

protected:
    std::unique_ptr<View> makeView() override;
    struct Items;
    std::unique_ptr<Items> items;
};
