#include "list_search.h"

#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"

#include <algorithm>

bool ListSearch::matches(const ListImage &list, int index) const
{
    const auto holds = [&](ListImage::Text field) {
        const QString text = list.text(index, field);
        return field == ListImage::Text::Customer ? word.isInCustomer(text) : word.isIn(text);
    };
    if (std::ranges::any_of(fields, holds))
        return true;
    const QString number = basQuillon::plainNumber(word.text()).value_or(QString());
    return !number.isEmpty() && basQuillon::ToCurrency(number) == list.number(index);
}

int ListSearch::next(const Round &round)
{
    if (round.count < 1)
        return 0;
    const auto isOutside = [&](int position) { return position < 1 || position > round.count; };
    const int current = std::clamp(round.current, 1, round.count);
    const int otherEnd = round.direction == Down ? 1 : round.count;
    int position = isOutside(current + round.direction) ? otherEnd : current + round.direction;
    while (!round.isHit(position)) {
        position += round.direction;
        if (isOutside(position)) {
            if (!round.mayGoRound())
                return stopped;
            position = otherEnd;
        }
        if (position == current)
            return 0;
        if (!round.goOn(position, round.count))
            return stopped;
    }
    return position;
}
