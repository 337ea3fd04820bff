#include "frmPriceList.h"

void frmPriceList::follow(const Ref<Form> &father)
{
    if (session.unUse())
        return;
    session.follow(father);
}

bool frmPriceList::Form_Close()
{
    if (!session.unUse())
        desk.run("form_Close", [this] { session.Form_Close(); });
    if (session.unUse() && isLoaded())
        hide(); // Without the day lock, its rows must be out of reach.
    return session.unUse();
}

void frmPriceList::keepHere()
{
    if (!session.unUse())
        desk.run("form_Close", [this] { desk.book.keepHere(); });
}

void frmPriceList::DataPut()
{
    if (!session.unUse())
        desk.run("DataPut", [this] { desk.tellUsual(desk.book.DataPut()); });
}
