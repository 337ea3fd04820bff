// Menu items are state that code reads and writes, also while the window is hidden or the menu closed.
#pragma once

#include "array.h"

struct MenuExtra {
    const char *shortcut = ""; // "Ctrl+S", "F5", "Shift+F2"
    bool checked = false, enabled = true, visible = true;
    int index = -1;
    std::shared_ptr<ControlEvents> events = {};
};

//     MenuItem mnuMove {this,    "mnuMove", "ﾌｧｲﾙ(&F)"};
//     MenuItem mnuSave {mnuMove, "mnuSave", "保存(&W)", {"Ctrl+S"}};
class MenuItem : public Control {
public:
    MenuItem(In form, const char *name, const QString &caption,
             const MenuExtra & = {}); // a form or another item; "-" is a line
    const char *typeName() const override { return "Menu"; }

    bool checked() const { return item->checked; }
    void setChecked(bool checked) { item->checked = checked; }
    void setUserText(const QString &); // a caption whose "&" is no access key
    QString shortcut() const { return keys; }
    void click() { on.click.raise(*this); } // runs the handler whatever the state

private:
    friend class MenuBar;
    void changed() override;

    struct Item {
        bool checked, plain = false;
    };
    const QString keys;
    Kept<Item> item;
};

struct MenuElement { // Array<MenuItem> mnuXferSW{mnuXfer, "mnuXferSW", {{0, "自動(&A)"}, {1, "IME(&I)"}}};
    int index;
    QString caption = {};
    MenuExtra extra = {};
    std::optional<In> in = {};

    template<class T> std::unique_ptr<T> make(In array, const char *name, std::shared_ptr<ControlEvents> events) const
    {
        MenuExtra e = extra;
        e.index = index;
        e.events = std::move(events);
        return std::make_unique<T>(in.value_or(array), name, caption, e);
    }
};
template<> struct ElementOf<MenuItem> {
    using Type = MenuElement;
};
