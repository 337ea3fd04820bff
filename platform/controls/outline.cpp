#include "outline.h"

#include "line_list.h"
#include "outline_filling.h"
#include "platform/forms/view.h"

#include <algorithm>
#include <climits>
#include <QKeyEvent>

class Outline::Tree final : public View {
public:
    explicit Tree(Outline &);

    bool takesFocus() const override { return true; }
    void update() override;
    void key(QKeyEvent &) override;
    void click() override
    {
        if (hit)
            outline.on.click.raise(outline);
    }
    int lineOf(int index) const { return int(std::ranges::lower_bound(lines, index) - lines.begin()); }
    void reveal(int index);
    int clamped(int top) const;

private:
    LineList::Line shownLine(int line) const;
    void press(int line, bool onSign);

    Outline &outline;
    LineList &list;
    std::vector<int> lines; // the items that show, all their parents being expanded
    bool hit = false;
};

Outline::Tree::Tree(Outline &o) : View(o, new LineList), outline(o), list(static_cast<LineList &>(*widget))
{
    list.look = [this] {
        return LineList::Look{outline.font(), toQt(outline.foreColor()), toQt(outline.backColor()), outline.hasFocus()};
    };
    list.line = [this](int line) { return shownLine(line); };
    list.touched = [this](int line, LineList::Touch touch) { press(line, touch == LineList::Touch::Sign); };
    list.scrolled = [this](int line) { outline.setTopIndex(lines.at(size_t(line))); };
}

void Outline::Tree::update()
{
    if (OutlineFilling::now())
        return;
    lines = outline.shown();
    list.show(int(lines.size()), lineOf(outline.items->top));
}

LineList::Line Outline::Tree::shownLine(int line) const
{
    using enum LineList::Sign;
    const int index = lines.at(size_t(line));
    const bool current = index == outline.listIndex();
    return {outline.item(index), outline.indent(index),
            outline.expanded(index)      ? Open
            : outline.hasSubItems(index) ? Closed
                                         : Leaf,
            current, current};
}

void Outline::Tree::press(int line, bool onSign)
{
    hit = line >= 0 && !onSign;
    if (hit)
        outline.setListIndex(lines.at(size_t(line)));
    if (!onSign)
        return;
    ownMouse = true;
    outline.on.pictureClick.raise(outline, lines.at(size_t(line)));
}

void Outline::Tree::key(QKeyEvent &event)
{
    const auto now = std::ranges::find(lines, outline.listIndex());
    const int from = now == lines.end() ? -1 : int(now - lines.begin()), to = list.key(event.key(), from);
    if (to == from || to < 0)
        return;
    outline.setListIndex(lines[size_t(to)]);
    outline.on.click.raise(outline);
}

void Outline::Tree::reveal(int index)
{
    if (std::ranges::binary_search(lines, index))
        outline.items->top = lines[size_t(list.revealing(lineOf(index)))];
}

// A hidden item at the top gives way to the next one that shows, in the direction of the move.
int Outline::Tree::clamped(int top) const
{
    if (lines.empty())
        return 0;
    int line = lineOf(top);
    if (top < outline.items->top && (line == int(lines.size()) || lines[size_t(line)] != top))
        --line;
    return lines[size_t(std::clamp(line, 0, list.limit()))];
}

Outline::Outline(In in, const char *name, const Place &place, const QString &caption, const Extra &extra)
    : Control(in, name, place, caption, extra.colored(SystemColor::Window).with<Events>()),
      on(static_cast<Events &>(Control::on)), items(this, {})
{}

std::unique_ptr<Control::View> Outline::makeView()
{
    return std::make_unique<Tree>(*this);
}

void Outline::setItem(int i, const QString &text)
{
    if (has(i))
        set(items->all[size_t(i)].text, text);
}

void Outline::setIndent(int i, int indent)
{
    if (has(i))
        set(items->all[size_t(i)].indent, indent);
}

void Outline::setPictureType(int i, int type)
{
    if (has(i))
        set(items->all[size_t(i)].picture, type);
}

void Outline::add(const QString &text, int at)
{
    auto &all = items->all;
    all.insert(has(at) ? all.begin() + at : all.end(), {text});
    changed();
}

void Outline::remove(int i)
{
    if (!has(i))
        return;
    auto &all = items->all;
    const auto first = all.begin() + i;
    all.erase(first, std::find_if(first + 1, all.end(),
                                  [depth = first->indent](const Item &item) { return item.indent <= depth; }));
    items->index = std::min(items->index, count() - 1);
    changed();
}

void Outline::clear()
{
    *items = {};
    changed();
}

std::vector<int> Outline::shown() const
{
    std::vector<int> lines;
    int closed = INT_MAX; // indent of the closed item above
    for (int i = 0; i < count(); ++i) {
        const Item &item = items->all[size_t(i)];
        if (item.indent > closed)
            continue;
        closed = item.expanded ? INT_MAX : item.indent;
        lines.push_back(i);
    }
    return lines;
}

void Outline::setExpanded(int i, bool open)
{
    if (!hasSubItems(i) || !set(items->all[size_t(i)].expanded, open))
        return;
    (open ? on.expand : on.collapse).raise(*this, i);
}

void Outline::setListIndex(int i)
{
    if (!set(items->index, has(i) ? i : -1) || !view())
        return;
    static_cast<Tree &>(*view()).reveal(i);
    changed();
}

void Outline::setTopIndex(int i)
{
    set(items->top, view() ? static_cast<Tree &>(*view()).clamped(i) : std::max(i, 0));
}
