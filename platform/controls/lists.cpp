#include "lists.h"

#include "line_list.h"
#include "platform/forms/view.h"
#include "platform/values/sjis.h"

#include <algorithm>
#include <QKeyEvent>

ItemList::ItemList(In in, const char *name, const Place &place, const Extra &e)
    : Control(in, name, place, {}, e.colored(SystemColor::Window)),
      items(this, {.sorted = e.sorted, .multiple = e.multiple})
{}

void ItemList::add(const QString &text, int at)
{
    auto &all = items->all;
    auto place = at >= 0 && at < count() ? all.begin() + at : all.end();
    if (items->sorted && at < 0) // The order is the code page's, which has common kanji by their reading.
        place =
            std::ranges::upper_bound(all, Sjis::encode(text), {}, [](const Entry &e) { return Sjis::encode(e.text); });
    items->newest = int(place - all.begin());
    items->index += items->index >= items->newest;
    all.insert(place, {text});
    changed();
}

void ItemList::addAll(const QStringList &texts)
{
    for (const QString &text : texts)
        add(text);
}

void ItemList::remove(int i)
{
    if (!has(i))
        return;
    items->all.erase(items->all.begin() + i);
    items->newest = -1;
    items->index = i == items->index ? -1 : items->index - (i < items->index);
    changed();
}

void ItemList::clear()
{
    items->all.clear();
    items->index = items->newest = -1;
    items->top = 0;
    changed();
}

void ItemList::setItem(int i, const QString &text)
{
    if (has(i))
        set(items->all[size_t(i)].text, text);
}

void ItemList::setData(int i, int number)
{
    if (has(i))
        items->all[size_t(i)].data = number;
}

void ItemList::setListIndex(int i)
{
    if (i != items->index && i < count()) {
        items->index = std::max(i, -1);
        chosen();
    }
}

void ItemList::chosen()
{
    changed();
    on.click.raise(*this);
}

int ItemList::startingWith(QChar letter) const
{
    for (int i = 1; i <= count(); ++i) {
        const int at = (listIndex() + i) % count();
        if (item(at).startsWith(letter, Qt::CaseInsensitive))
            return at;
    }
    return listIndex();
}

class ListBox::Lines final : public View {
public:
    explicit Lines(ListBox &b) : View(b, new LineList), box(b), list(static_cast<LineList &>(*widget))
    {
        list.look = [this] {
            return LineList::Look{box.font(), toQt(box.foreColor()), toQt(box.backColor()), box.hasFocus()};
        };
        list.line = [this](int i) {
            const bool current = i == box.listIndex();
            return LineList::Line{box.item(i), 0, LineList::Sign::None, box.selected(i), current};
        };
        list.scrolled = [this](int top) { box.setTopIndex(top); };
        list.touched = [this](int i, LineList::Touch touch) { press(i, touch == LineList::Touch::Drag); };
    }

    bool takesFocus() const override { return true; }
    void update() override { list.show(box.count(), box.items->top); }
    void click() override
    {
        if (hit)
            box.on.click.raise(box);
    }
    void key(QKeyEvent &event) override
    {
        if (list.fitting() == 1)
            return box.setTopIndex(list.key(event.key(), box.topIndex()));
        if (const int to = list.key(event.key(), box.listIndex()); to >= 0)
            box.setListIndex(to);
    }
    void type(char16_t c) override
    {
        if (c == ' ' && box.items->multiple)
            box.setSelected(box.listIndex(), !box.selected(box.listIndex()));
        else if (c > ' ')
            box.setListIndex(box.startingWith(c));
    }
    int revealing(int i) const { return list.revealing(i); }
    int limit() const { return list.limit(); }

private:
    void press(int i, bool dragged)
    {
        hit = i >= 0;
        if (!hit)
            return;
        if (box.items->multiple && !(dragged && i == box.listIndex()))
            box.items->all[size_t(i)].selected ^= true;
        box.items->index = i;
        box.items->top = list.revealing(i);
        update();
    }

    ListBox &box;
    LineList &list;
    bool hit = false;
};

ListBox::ListBox(In in, const char *name, const Place &place, const QString &, const Extra &e)
    : ItemList(in, name, place, e)
{}
std::unique_ptr<Control::View> ListBox::makeView()
{
    return std::make_unique<Lines>(*this);
}

bool ListBox::selected(int i) const
{
    return has(i) && (items->multiple ? items->all[size_t(i)].selected : i == listIndex());
}

void ListBox::setTopIndex(int i)
{
    set(items->top, std::clamp(i, 0, view() ? static_cast<Lines &>(*view()).limit() : std::max(count() - 1, 0)));
}

void ListBox::setSelected(int i, bool selected)
{
    if (!items->multiple)
        return selected ? setListIndex(i) : setListIndex(i == listIndex() ? -1 : listIndex());
    if (has(i) && set(items->all[size_t(i)].selected, selected))
        on.click.raise(*this);
}

void ListBox::chosen()
{
    if (view())
        items->top = static_cast<Lines &>(*view()).revealing(listIndex());
    ItemList::chosen();
}
