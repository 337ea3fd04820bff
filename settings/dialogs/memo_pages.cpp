#include "memo_pages.h"

#include <QHash>

namespace {

// These are millimetres.
constexpr double margin = 10;
constexpr double topMargin = 13;
constexpr double lineGap = 0.7;

class LineBreaker {
public:
    LineBreaker(const Font &used, double lineWidth) : font(used), room(lineWidth) {}

    // A character goes into the line as long as it begins before the margin.
    qsizetype fitting(QStringView line)
    {
        qsizetype count = 0;
        for (double used = 0; count < line.size() && (count == 0 || used <= room); ++count)
            used += advance(line[count]);
        return count;
    }

private:
    double advance(QChar c)
    {
        const auto known = advances.constFind(c);
        return known != advances.cend() ? *known : advances[c] = widthOf(c, font);
    }

    const Font font;
    const double room;
    QHash<QChar, double> advances;
};

}

bool layOutMemo(const QString &caption, const QString &text, const Page &blank,
                const std::function<bool(const Page &)> &take)
{
    const Font font{.name = "ＭＳ ゴシック", .size = 10};
    const QSizeF printable = blank.printable().size();
    LineBreaker breaker(font, printable.width() - 2 * margin);
    Page page = blank;
    page.text({margin, 0}, caption, font);

    double y = topMargin;
    for (QStringView line : QStringView(text).split(u"\r\n")) {
        do {
            if (y > printable.height() - margin) {
                if (!take(std::exchange(page, blank)))
                    return false;
                y = topMargin;
            }
            const qsizetype count = breaker.fitting(line);
            if (count > 0)
                page.text({margin, y}, line.first(count).toString().replace('\t', ' '), font);
            line = line.sliced(count);
            y += heightOf(font) + lineGap;
        } while (!line.isEmpty());
    }
    return page.isEmpty() || take(page);
}
