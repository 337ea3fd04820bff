#pragma once

#include "platform/forms/control.h"
#include "platform/values/edited_text.h"

// What a combo box and a list box have in common; index -1 is none.
class ItemList : public Control {
public:
    int count() const { return int(items->all.size()); }
    void add(const QString &text, int at = -1);
    void addAll(const QStringList &texts);
    void remove(int index); // what is selected stays so; the removed one leaves none selected
    virtual void clear();   // A combo box loses its text too.
    QString item(int i) const { return has(i) ? items->all[size_t(i)].text : QString(); }
    void setItem(int index, const QString &text);
    int data(int i) const { return has(i) ? items->all[size_t(i)].data : 0; }
    void setData(int index, int number);
    int newIndex() const { return items->newest; } // where the last add() put its text
    int listIndex() const { return items->index; }
    void setListIndex(int); // a change raises click

protected:
    ItemList(In, const char *name, const Place &, const Extra &);
    bool has(int index) const { return index >= 0 && index < count(); }
    int startingWith(QChar) const; // the next one after the index
    virtual void chosen();         // the index is new

    struct Entry {
        QString text;
        int data = 0;
        bool selected = false;
    };
    struct Items {
        std::vector<Entry> all;
        int index = -1, newest = -1, top = 0;
        bool sorted = false, multiple = false;
    };
    Kept<Items> items;
};

class ComboBox : public ItemList { // typed or assigned text raises change, and dropDown comes before the list
public:
    ComboBox(In, const char *name, const Place & = {}, const QString &text = {}, const Extra & = {});
    const char *typeName() const override { return "ComboBox"; }
    void clear() override;
    bool listOnly() const { return aspect->listOnly; }
    QString text() const { return listOnly() ? item(listIndex()) : edited->text; }
    void setText(const QString &); // list only: selects the entry that reads so
    int selStart() const { return edited->start(); }
    void select(int start, int length);
    void setSelText(const QString &);
    Ime imeMode() const { return aspect->ime; }
    void setImeMode(Ime mode) { aspect->ime = mode; }
    bool takesEnter = false;

protected:
    std::unique_ptr<View> makeView() override;
    void chosen() override;

private:
    class Field;
    struct Look {
        bool listOnly;
        Ime ime;
    };
    Kept<Look> aspect;
    Kept<EditedText> edited;
};

class ListBox : public ItemList { // It is as high as it is set. With room for one line only, that line is its value.
public:
    ListBox(In, const char *name, const Place & = {}, const QString &text = {}, const Extra & = {});
    const char *typeName() const override { return "ListBox"; }
    QString text() const { return item(listIndex()); }
    int topIndex() const { return items->top; }
    void setTopIndex(int); // clamped
    bool selected(int index) const;
    void setSelected(int index, bool);

private:
    class Lines;
    std::unique_ptr<View> makeView() override;
    void chosen() override;
};

class DriveList : public ComboBox { // a new drive raises change
public:
    DriveList(In, const char *name, const Place & = {}, const QString &text = {}, const Extra & = {});
    const char *typeName() const override { return "DriveListBox"; }
    QString drive() const { return text(); } // "d:" or "d: [name]"
    void setDrive(const QString &,
                  At = {}); // only the first letter counts; Err::NoDrive or Err::NotReady changes nothing

private:
    std::unique_ptr<View> makeView() override;
    void chosen() override;
    void fill();
};

class FolderList : public Control { // the folders down to the path, and those in it; a new path raises change
public:
    FolderList(In, const char *name, const Place & = {}, const QString &text = {}, const Extra & = {});
    const char *typeName() const override { return "DirListBox"; }
    QString path() const { return folders->path; } // It is spelled as on the disk.
    void setPath(const QString &, At = {});        // Err::NoDrive, Err::NotReady or Err::NoPath changes nothing

private:
    class Lines;
    struct Folders {
        QString path;
        QStringList chain, inside;
        int index = -1, top = 0;
    };
    std::unique_ptr<View> makeView() override;
    static Folders read(const QString &path);
    Kept<Folders> folders;
};
