#include "detail_exchange.h"

#include "desk.h"

#include "shell/core/build.h"

namespace Prices {

namespace {

bool isExchanged(PriceRow::Column column)
{
    return column != PriceRow::Rate && column != PriceRow::Carried;
}

// A box that holds no date leaves the stored one alone.
DetailTexts withoutBadDates(DetailTexts texts)
{
    for (int line = 0; line < priceLines; ++line)
        if (!isDate(texts.value(PriceRow::date(line))))
            texts.remove(PriceRow::date(line));
    return texts;
}

}

PriceDetailWindow *DetailExchange::window()
{
    if (!form)
        form = basBrisk::NewSponserForm();
    PriceDetailWindow *details = as<PriceDetailWindow>(form.get());
    if (details)
        details->father = this;
    return details;
}

RowDetails DetailExchange::udPush(int number) const
{
    const PriceRow row = book.list().rowOrBlank(number);
    RowDetails details{
        .USP = book.index().suppliers(),
        .nameEnabled = book.level() == Level::Names,
        .contentEnabled = !book.linkAt(number),
    };
    for (int i = PriceRow::Name; i <= std::min(row.columns(), PriceRow::usualColumns); ++i)
        if (const auto column = PriceRow::Column(i); isExchanged(column))
            details.texts[column] = column == PriceRow::Note ? shownNumber(row[column]) : shownText(row, column);

    // The products of a supplier are his, and have his colour.
    if (book.level() == Level::SubList && book.linkRow().link()->kind == Link::Products) {
        const PriceRow &link = book.linkRow();
        details.texts[PriceRow::Supplier] = link[link.isSupplierRow() ? PriceRow::Supplier : PriceRow::Name];
        details.texts[PriceRow::Colours] = link[PriceRow::Colours];
        details.supplierEnabled = false;
    }
    const QString key = details.texts.value(PriceRow::Supplier);
    if (const auto found = std::ranges::find(details.USP, key, &Supplier::key);
        found != details.USP.end() && !key.isEmpty())
        details.supplier = int(found - details.USP.begin());
    return details;
}

bool DetailExchange::DetailView()
{
    PriceDetailWindow *details = window();
    if (!details)
        return false;
    if (!hasRight("単価詳細", Right::OpenPriceDetail))
        return true;
    const RowDetails shown = udPush(book.CurRow());
    details->SpRm = false;
    details->udNumber = book.CurRow();
    details->fill(shown);
    details->dirty = false;
    form->setCaption("単価詳細 " + (shown.supplier < 0 ? QString() : '(' + shown.USP[shown.supplier].name + ')'));
    form->show();
    return true;
}

void DetailExchange::udPop()
{
    PriceDetailWindow *details = as<PriceDetailWindow>(form.get());
    if (!details || !std::exchange(details->dirty, false))
        return;
    const RowDetails content = details->content();
    book.setSuppliers(content.USP);
    if (!details->SpRm && book.level() != Level::Items) {
        DetailTexts texts = withoutBadDates(content.texts);
        texts.removeIf([](const DetailTexts::iterator &text) { return !isExchanged(text.key()); });
        if (texts.value(PriceRow::Note) == shownNumber(book.list().rowOrBlank(details->udNumber)[PriceRow::Note]))
            texts.remove(PriceRow::Note); // It was only shown as a number.
        book.storeEntered(details->udNumber, withChanges(book.list().rowOrBlank(details->udNumber), texts));
    }
    book.keep();
    view.refresh();
}

void DetailExchange::removeSuppliers()
{
    PriceDetailWindow *details = window();
    if (!details)
        return;
    details->SpRm = true;
    details->offerRemoval(book.index().suppliers(), "削除するｽﾎﾟﾝｻｰを選んで削除ボタンを押してください。");
    form->showModal();
    udPop();
}

void DetailExchange::close()
{
    PriceDetailWindow *details = as<PriceDetailWindow>(form.get());
    if (!details || !form->isLoaded())
        return;
    if (form->visible()) {
        details->Form_Close();
        form->hide();
    }
    udPop();
}

void DetailExchange::unload()
{
    if (const std::shared_ptr<Form> held = std::exchange(form, nullptr))
        held->unload();
}

}
