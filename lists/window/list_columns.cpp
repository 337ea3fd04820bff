#include "list_columns.h"

#include "lists/book/entry_rules.h"
#include "platform/values/value.h"
#include "shell/core/font_spec.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

using Entry = const PickEntry &;

QString numberText(Entry it)
{
    return QString::number(it.number) + (it.site ? "･" : " ");
}

QString amountText(Entry it)
{
    return format(EntryRules::withTax(it), "#,##0") + (it.tax > 0 ? '*' : ' ');
}

struct Shown {
    const char *title;
    Align align;
    const char *widest; // The column has room for this. Those without it get their widths from what is there.
    int leaves; // A narrow window does without the columns 1, 2 and so on, until the names have room. 0: it stays.
    QString (*text)(Entry);
};

// The compiler refuses a row that leaves something open.
#pragma GCC diagnostic error "-Wmissing-field-initializers"

// A further one stands behind the others: see ListColumns::Column.
// clang-format off
constexpr Shown columns[] = {
    {"番号",       Align::Right, "",               0, numberText},
    {"名      称", Align::Left,  "",               0, [](Entry it) { return it.name; }},
    {"金  額",     Align::Right, "1,123,456,789 ", 2, amountText},
    {"顧  客  名", Align::Left,  "",               0, [](Entry it) { return it.customer; }},
    {"日 付",      Align::Right, "9999/99/99 ",    3, [](Entry it) { return EntryRules::dateText(it.date); }},
    {"担当者",     Align::Left,  "何野何兵 ",      1, [](Entry it) { return it.person; }},
};
// clang-format on

}

const int ListColumns::count = std::size(columns);

ListColumns::ListColumns(ListFrame &window) : frame(window)
{
    frame.mnuColFix.on.click = {this, &ListColumns::mnuColFix_Click};
}

void ListColumns::prepare()
{
    Grid &grid = frame.EB;
    grid.setCols(count);
    for (int column = 0; const Shown &it : columns) {
        grid.setColAlign(column, it.align);
        grid.cells(0, column++).text(it.title).align(Align::Center);
    }
    ColWidths.assign(size_t(count), 0);
}

QStringList ListColumns::texts(const PickEntry &entry)
{
    QStringList all;
    all.reserve(count);
    for (const Shown &it : columns)
        all.append(it.text(entry));
    return all;
}

void ListColumns::fit(Twips width, int highestNumber)
{
    frame.EB.setUserResizing(!frame.mnuColFix.checked());
    if (frame.mnuColFix.checked())
        apply(automatic(width, highestNumber));
}

QStringList ListColumns::settings() const
{
    QStringList values{generalText(frame.EB.font().size), frame.mnuColFix.checked() ? "-1" : "0"};
    for (const double width : present())
        values.append(QString::number(qRound(width)));
    return values;
}

void ListColumns::takeSettings(const QStringList &values)
{
    enum { FontSize, IsAutomatic, FirstWidth };
    if (values.size() <= FirstWidth)
        return;
    const QString mark = values[IsAutomatic].trimmed();
    frame.mnuColFix.setChecked(leadingNumber(mark) != 0 || mark.compare("True", Qt::CaseInsensitive) == 0);
    ColWidths = automatic(frame.EB.width(), 0); // They may be from before a column was added.
    for (int column = 0; column < count && FirstWidth + column < values.size(); ++column)
        ColWidths[size_t(column)] = std::clamp(leadingNumber(values[FirstWidth + column]), 0.0, 30000.0);
    if (!frame.mnuColFix.checked())
        apply(ColWidths);
    else
        widen(leadingNumber(values[FontSize]));
}

// What was wide enough for a smaller font would now hide the customers.
void ListColumns::widen(double sizeBefore)
{
    const double growth = frame.EB.font().size / (sizeBefore > 0 ? sizeBefore : FontSpec::standard().size);
    if (growth <= 1 || frame.windowState() != WindowState::Normal)
        return;
    frame.setWidth(Twips(frame.width() * growth));
    frame.bringOntoScreen();
}

// The grid draws whole pixels, and keeps a few of them free beside each text.
ListColumns::Widths ListColumns::automatic(Twips width, int highestNumber) const
{
    constexpr double pixel = 15;
    constexpr double margin = 4 * pixel;
    const Font font = frame.EB.font();
    const auto needs = [&](const QString &text, double share = 1) {
        return std::ceil((font.width(text) * share + margin) / pixel) * pixel;
    };

    Widths widths;
    for (const Shown &it : columns)
        widths.push_back(*it.widest ? needs(it.widest) : 0);
    widths[Number] = std::max(needs("番号", 1.2), needs(QString::number(highestNumber) + ' ', 1.2));
    for (int row = 1; row < frame.EB.rows(); ++row)
        widths[Amount] = std::max(widths[Amount], needs(frame.EB.text(row, Amount)));

    const double shortestName = 6 * 1.2 * font.width("担");
    double rest = width - std::accumulate(widths.begin(), widths.end(), 0.0);
    if (rest / 2 >= shortestName) {
        widths[Customer] = std::floor(rest / 2 / pixel) * pixel;
        rest -= widths[Customer];
    }
    for (int turn = 1; turn <= count && rest < shortestName; ++turn)
        for (int column = 0; column < count; ++column)
            if (columns[column].leaves == turn)
                rest += std::exchange(widths[size_t(column)], 0);
    widths[Name] = std::max(std::floor(rest / pixel) * pixel, 0.0);
    return widths;
}

ListColumns::Widths ListColumns::present() const
{
    Widths widths;
    for (int column = 0; column < count; ++column)
        widths.push_back(frame.EB.colWidth(column));
    return widths;
}

void ListColumns::apply(const Widths &widths)
{
    for (int column = 0; column < count; ++column)
        frame.EB.setColWidth(column, widths[size_t(column)]);
}

void ListColumns::mnuColFix_Click()
{
    constexpr double grip = 100; // A column that was hidden can be pulled out by this much.
    const bool toAutomatic = !frame.mnuColFix.checked();
    frame.mnuColFix.setChecked(toAutomatic);
    if (toAutomatic || std::ranges::all_of(ColWidths, [](double width) { return width == 0; })) {
        ColWidths = present();
    }
    else {
        std::ranges::replace(ColWidths, 0.0, grip);
        apply(ColWidths);
    }
    frame.Form_Resize();
}
