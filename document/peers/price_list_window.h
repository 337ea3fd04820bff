// What a document window asks of the price list beside it: as<PriceListWindow>(basBrisk::PriceForm.get()).
// The list keeps no sheet: it asks its father, a DocumentWindow, at the moment of use.
#pragma once

#include "quote_line.h"

#include "platform/forms/form.h"

struct PriceListWindow {
    virtual ~PriceListWindow() = default;

    virtual void open(const Ref<Form> &father) = 0; // sets the window up or changes its list, and shows it
    virtual void follow(const Ref<Form> &father) = 0;
    virtual bool serves(const Form &father) const = 0;

    virtual QList<QuoteLine> DragBuffer() const = 0; // what is being dragged out of it
    virtual QString DragItem() const = 0;            // the item that this comes from
    virtual bool Form_Close() = 0;                   // false: it could not be saved, and stays open
};
