#include "list_columns.h"

#include "platform/values/value.h"
#include "shell/core/font_spec.h"

#include <algorithm>
#include <cmath>
#include <numeric>

ListColumns::ListColumns(ListFrame &window) : frame(window)
{
    frame.mnuColFix.on.click = {this, &ListColumns::mnuColFix_Click};
}

void ListColumns::prepare()
{
    const QStringList titles{"番号", "名      称", "金  額", "顧  客  名", "日 付", "担当者"};
    Grid &grid = frame.EB;
    grid.setCols(Count);
    for (int column = 0; column < Count; ++column) {
        grid.setColAlign(column, column == Number || column == Amount || column == Date ? Align::Right : Align::Left);
        grid.cells(0, column).text(titles[column]).align(Align::Center);
    }
    ColWidths = {};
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
    for (int column = 0; column < Count && FirstWidth + column < values.size(); ++column)
        ColWidths[column] = std::clamp(leadingNumber(values[FirstWidth + column]), 0.0, 30000.0);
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

    Widths widths{};
    widths[Number] = std::max(needs("番号", 1.2), needs(QString::number(highestNumber) + ' ', 1.2));
    widths[Amount] = needs("1,123,456,789 ");
    for (int row = 1; row < frame.EB.rows(); ++row)
        widths[Amount] = std::max(widths[Amount], needs(frame.EB.text(row, Amount)));
    widths[Date] = needs("9999/99/99 ");
    widths[Person] = needs("何野何兵 ");

    const double shortestName = 6 * 1.2 * font.width("担");
    double rest = width - std::accumulate(widths.begin(), widths.end(), 0.0);
    if (rest / 2 >= shortestName) {
        widths[Customer] = std::floor(rest / 2 / pixel) * pixel;
        rest -= widths[Customer];
    }
    for (const Column spared : {Person, Amount, Date})
        if (rest < shortestName)
            rest += std::exchange(widths[spared], 0);
    widths[Name] = std::max(std::floor(rest / pixel) * pixel, 0.0);
    return widths;
}

ListColumns::Widths ListColumns::present() const
{
    Widths widths{};
    for (int column = 0; column < Count; ++column)
        widths[column] = frame.EB.colWidth(column);
    return widths;
}

void ListColumns::apply(const Widths &widths)
{
    for (int column = 0; column < Count; ++column)
        frame.EB.setColWidth(column, widths[column]);
}

void ListColumns::mnuColFix_Click()
{
    constexpr double grip = 100; // A column that was hidden can be pulled out by this much.
    const bool toAutomatic = !frame.mnuColFix.checked();
    frame.mnuColFix.setChecked(toAutomatic);
    if (toAutomatic || std::accumulate(ColWidths.begin(), ColWidths.begin() + Person, 0.0) == 0) {
        ColWidths = present();
    }
    else {
        std::ranges::replace(ColWidths, 0.0, grip);
        apply(ColWidths);
    }
    frame.Form_Resize();
}
