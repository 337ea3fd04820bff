#pragma once

#include "control.h"

// What a combo box and a list box have in common; index -1 is none.
class ItemList : public Control {
public:
    ~ItemList() override;
    int count() const;
    void add(const QString &text, int at = -1);
    void remove(int index);
    void clear();
    QString item(int index) const;
    void setItem(int index, const QString &text);
    int data(int index) const;
    void setData(int index, int number);
    int newIndex() const;                   // where the last add() put its text
    int listIndex() const;
    void setListIndex(int);                 // a change raises click

protected:
    ItemList(In, const char *name, const Place &, const QString &text, const Extra &);
    struct Items;
    std::unique_ptr<Items> items;
};

class ComboBox : public ItemList {          // typed or assigned text raises change
public:
    ComboBox(In, const char *name, Place = {}, const QString &text = {}, const Extra & = {});
    const char *typeName() const override { return "ComboBox"; }
    QString text() const;
    void setText(const QString &);
    int selStart() const, selLength() const;
    void select(int start, int length);
    QString selText() const;
    void setSelText(const QString &);
    Ime imeMode() const;
    void setImeMode(Ime);
    bool takesEnter = false;

protected:
    std::unique_ptr<View> makeView() override;
};

class ListBox : public ItemList {
public:
    ListBox(In, const char *name, Place = {}, const QString &text = {}, const Extra & = {});
    const char *typeName() const override { return "ListBox"; }
    QString text() const;
    int topIndex() const;
    void setTopIndex(int);
    bool selected(int index) const;
    void setSelected(int index, bool);

protected:
    std::unique_ptr<View> makeView() override;
};

class DriveList : public Control {
public:
    DriveList(In, const char *name, Place = {}, const QString &text = {}, const Extra & = {});
    const char *typeName() const override { return "DriveListBox"; }
    QString drive() const;                  // "d:" or "d: [name]"
    void setDrive(const QString &, At = {});// only the first letter counts

protected:
    std::unique_ptr<View> makeView() override;
};

class FolderList : public Control {
public:
    FolderList(In, const char *name, Place = {}, const QString &text = {}, const Extra & = {});
    const char *typeName() const override { return "DirListBox"; }
    QString path() const;
    void setPath(const QString &, At = {});

protected:
    std::unique_ptr<View> makeView() override;
};
