#include "prices.h"

#include "platform/files/file.h"
#include "pricelist/files/price_index.h"
#include "pricelist/files/price_list.h"
#include "shell/core/company.h"

#include <QJsonArray>
#include <QScopedValueRollback>

using namespace Prices;

namespace {

QJsonObject withDamage(QJsonObject shown, bool damaged)
{
    if (damaged)
        shown["damage"] = QJsonArray{"the file does not hold what its second line announces"};
    return shown;
}

QJsonObject shownIndex(const QByteArray &file)
{
    const PriceIndex index = PriceIndex::ofBytes(file);
    QJsonArray items, lines, suppliers;
    for (const PriceItem &item : index.items.all())
        items += QJsonObject{{"name", item.name.text()}, {"list", item.list}, {"level", item.level}};
    for (const StoredText &name : index.lineNames)
        lines += name.text();
    for (const Supplier &supplier : index.suppliers())
        suppliers += QJsonArray{supplier.name, supplier.key, supplier.text};
    const QJsonObject shown{
        {"header", QString::fromLatin1(PriceHeader(file).bytes())},
        {"counter", index.counter},
        {"items", items},
        {"lines", lines},
        {"suppliers", suppliers},
    };
    return withDamage(shown, index.damaged);
}

QJsonObject shownNames(const QByteArray &file)
{
    const QScopedValueRollback asStored(company.DosCompat, true); // Otherwise it would be widened.
    const PriceList list = PriceList::ofBytes(0, file);
    QJsonArray rows;
    for (const PriceRow &row : list.rows.all()) {
        QJsonArray values;
        for (int column = 1; column <= std::max(list.columns, PriceRow::usualColumns); ++column)
            values += row[PriceRow::Column(column)];
        rows += values;
    }
    return withDamage({{"columns", list.columns}, {"rows", rows}}, list.damaged);
}

}

std::optional<QJsonObject> shownPrices(const QString &path)
{
    const QString name = path.section('\\', -1).toLower();
    if (like(name, u"price.dt") || like(name, u"price.b??"))
        return shownIndex(File::content(path));
    if (like(name, u"pr#*.dt") || like(name, u"pr#*.del"))
        return shownNames(File::content(path));
    return {};
}
