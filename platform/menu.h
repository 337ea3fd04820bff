// Menu items are state that code reads and writes, also while the window is hidden or the menu closed.
#pragma once

#include "control.h"

struct MenuExtra {
    const char *shortcut = "";              // "Ctrl+S", "F5", "Shift+F2"
    bool checked = false, enabled = true, visible = true;
    int index = -1;
};

class MenuItem : public Control {
public:
    MenuItem(In form, const char *name, const QString &caption, const MenuExtra & = {});    // a form or another item; "-" is a line
    ~MenuItem() override;
    const char *typeName() const override { return "Menu"; }

    bool checked() const;
    void setChecked(bool);
    QString shortcut() const;
    void click();                           // runs the handler whatever the state

private:
    friend class Form;
    template<class> friend class Array;
    MenuItem(Events &shared, In, const char *name, const Place &, const QString &caption, const Extra &);
    struct Item;
    std::unique_ptr<Item> item;
};
