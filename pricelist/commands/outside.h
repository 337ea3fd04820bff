// For other editions: two windows that they make through NewSponserForm and NewCostForm. Each is a form with one of
// these.
#pragma once

#include "platform/forms/form.h"
#include "pricelist/prices/cost_data.h"
#include "pricelist/prices/detail_texts.h"

namespace Prices {

// What the detail window shows of a row, and gives back.
struct RowDetails {
    DetailTexts texts; // of every column that the list has, but for the rate and the one behind it
    QList<Supplier> USP;
    int supplier = -1; // the row's, in that table

    bool nameEnabled = true;
    bool contentEnabled = true;
    bool supplierEnabled = true;
};

struct DetailOwner {
    virtual ~DetailOwner() = default;
    virtual void udPop() = 0; // takes the window's content, if it is dirty
};

// 単価詳細: all columns of one row. It also removes suppliers.
struct PriceDetailWindow {
    virtual ~PriceDetailWindow() = default;

    DetailOwner *father = nullptr;
    int udNumber = 0;  // the row that it shows
    bool SpRm = false; // It shows no row, but the suppliers, to remove some.
    bool dirty = false;

    virtual void fill(const RowDetails &) = 0;
    virtual void offerRemoval(const QList<Supplier> &, const QString &prompt) = 0;
    virtual RowDetails content() const = 0;
    virtual void Form_Close() = 0; // before it is hidden
};

// 積算資料: shown modally, and asked afterwards.
struct CostDataWindow {
    virtual ~CostDataWindow() = default;

    Ref<Form> father;
    virtual std::optional<CostData> answer() const = 0;
};

}
