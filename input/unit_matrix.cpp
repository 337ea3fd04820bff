#include "unit_matrix.h"

#include "platform/print/page.h"

#include <algorithm>

namespace {

const QString labels =
    "あいうえおかきくけこさしすせそたちつてとなにぬねのはひふへほまみむめもや　ゆ　よらりるれろわん　゛゜";
const QString keyLetters = "ｱｲｳｴｵｶｷｸｹｺｻｼｽｾｿﾀﾁﾂﾃﾄﾅﾆﾇﾈﾉﾊﾋﾌﾍﾎﾏﾐﾑﾒﾓﾔ ﾕ ﾖﾗﾘﾙﾚﾛﾜﾝ ﾞﾟ";

}

UnitMatrix::UnitMatrix(const QStringList &stored)
{
    const QStringList units = stored.value(1).split('\t');
    for (int cell = 0; cell < cells; ++cell)
        if (!isBlank(cell))
            unitCells[cell] = units.value(stored.value(0).indexOf(keyLetters[cell]));
}

QStringList UnitMatrix::table(const QString &style) const
{
    QString keys;
    QStringList units;
    for (int cell = 0; cell < cells; ++cell) {
        if (isBlank(cell) || unitCells[cell].isEmpty())
            continue;
        keys += keyLetters[cell];
        units += unitCells[cell];
    }
    return {keys, units.join('\t'), style};
}

int UnitMatrix::firstUnit() const
{
    for (int cell = 0; cell < cells; ++cell)
        if (!unitCells[cell].isEmpty())
            return cell;
    return -1;
}

bool UnitMatrix::canBeStored() const
{
    return firstUnit() < 0 || !QStringView(u"[［;").contains(unitCells[firstUnit()].front());
}

QString UnitMatrix::label(int cell)
{
    return labels[cell];
}

bool UnitMatrix::isBlank(int cell)
{
    return keyLetters[cell] == ' ';
}

// The frame is forty characters wide. Places are counted in its columns and rows, of which the headings take 0.4.
void UnitMatrix::print(Page &page, Font font) const
{
    constexpr double charactersAcross = 40;
    constexpr QPointF corner = QPointF(300, 400) / twipsPerMillimetre;
    const double room = page.printable().width() - corner.x();
    font.size *= std::min(1.0, room / (charactersAcross * widthOf("あ", font)));
    const double width = charactersAcross * widthOf("あ", font);
    const double height = 0.6 * width - 2 * corner.y();
    constexpr double right = columns + 0.4;
    constexpr double bottom = rows + 0.4;
    const auto at = [&](double column, double row) {
        return corner + QPointF(column * width / right, row * height / bottom);
    };

    page.text({0, 0}, "単位印刷", font);
    page.outline(QRectF(at(0, 0), at(right, bottom)), {.width = 0.3});
    for (int row = 0; row < rows; ++row) {
        page.line(at(0, row + 0.4), at(right, row + 0.4));
        page.line(at(0.4, row + 0.8), at(right, row + 0.8), {.dash = Dash::Dot});
        page.text(at(0.1, row + 0.7), label(row), font);
    }
    for (int column = 0; column < columns; ++column) {
        page.line(at(column + 0.4, 0), at(column + 0.4, bottom));
        page.text(at(column + 0.7, 0.05), label(column * rows), font);
        for (int row = 0; row < rows; ++row) {
            page.text(at(column + 0.5, row + 0.45), label(column * rows + row), font);
            page.text(at(column + 0.5, row + 0.9), unitCells[column * rows + row], font);
        }
    }
}
