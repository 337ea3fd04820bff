// The commands of a window as its menus have them, so that a test which walks them tries the next one, too.
#pragma once

#include "driver.h"

#include "platform/controls/timer.h"
#include "platform/forms/menu.h"

#include <gmock/gmock.h>
#include <QSet>

inline std::vector<MenuItem *> commandsOf(const Form &window)
{
    std::vector<MenuItem *> found;
    for (Control *control : window.controls())
        if (auto *item = dynamic_cast<MenuItem *>(control);
            item && item->contained().empty() && item->caption() != "-" && item->name() != "mnuReturn")
            found.push_back(item);
    return found;
}

inline std::vector<MenuItem *> wayTo(MenuItem &item) // from the bar
{
    std::vector<MenuItem *> way{&item};
    while (way.front()->container() != &item.form())
        way.insert(way.begin(), static_cast<MenuItem *>(way.front()->container()));
    return way;
}

// A menu that no bar shows comes up at the pointer.
inline bool isShown(MenuItem &item)
{
    return std::ranges::all_of(wayTo(item) | std::views::drop(1), &MenuItem::visible);
}

// As when the menus above it are opened, which brings its state up to date.
inline bool isOffered(MenuItem &item)
{
    const std::vector<MenuItem *> way = wayTo(item);
    for (MenuItem *head : way | std::views::take(way.size() - 1))
        head->click();
    return isShown(item) && std::ranges::all_of(way, &MenuItem::enabled);
}

inline bool choose(MenuItem &item)
{
    const bool can = isOffered(item);
    if (can)
        item.click();
    return can;
}

// Each item does something, and each key belongs to one.
inline void expectSoundMenus(const Form &window)
{
    QSet<QString> keys;
    for (MenuItem *item : commandsOf(window)) {
        SCOPED_TRACE(qPrintable(item->name() + ' ' + item->caption()));
        EXPECT_TRUE(item->on.click || !isShown(*item)) << "Nothing happens when it is chosen.";
        EXPECT_FALSE(keys.contains(item->shortcut())) << "Another item has the same key.";
        if (!item->shortcut().isEmpty())
            keys.insert(item->shortcut());
    }
}

inline const char *const tickMistake = "A timer that ticks while the command asks something changes what it does.";

// Says yes in whatever window a command opens, perhaps after he has typed something, and closes it.
struct YesMan : Form {
    explicit YesMan(const std::function<bool(Form &)> &stays, const QString &typed = {}) : Form("YesMan", "", 1, 1)
    {
        tick.on.tick = [stays, typed] {
            for (const auto &form : Form::all())
                if (form->visible() && !stays(*form)) {
                    if (hesitates)
                        passAMinute(*form);
                    ::type(*form, typed);
                    press(*form, "Return");
                    if (form->visible()) // Otherwise who has opened it is still to read its text.
                        form->unload();
                }
        };
        load();
    }
    ~YesMan() override { unload(); }

    static inline bool hesitates = false; // The timers of the windows below go on meanwhile.

private:
    static void passAMinute(const Form &answered)
    {
        for (const auto &form : Form::all())
            for (Control *control : form->controls())
                if (auto *timer = dynamic_cast<Timer *>(control); timer && form->visible() && form.get() != &answered)
                    for (int left = 60'000; left > 0 && timer->running() && timer->interval() > 0;
                         left -= timer->interval())
                        timer->on.tick.raise(*timer);
    }

    Timer tick{this, "tick", 5};
};
