#include "frmEstimate.h"

#include "document/peers/price_list_window.h"
#include "editor/rules/formula_doubts.h"
#include "shell/core/build.h"

bool frmEstimate::Form_Set(const DocumentToOpen &wanted, Showing view)
{
    load();
    inUse = true;
    if (opening.Form_Set(wanted, view))
        return true;
    closeUnsaved();
    return false;
}

void frmEstimate::closeUnsaved()
{
    if (std::exchange(inUse, false))
        closing.abandon();
    unload();
}

std::optional<SelectedLines> frmEstimate::selection() const
{
    return panels.isOnSheet() ? std::optional(panels.selection()) : std::nullopt;
}

void frmEstimate::PriceQuote(const QList<QuoteLine> &entries, const QString &MidleName)
{
    quoting.PriceQuoteData(entries, MidleName);
}

QString frmEstimate::formulaDoubts()
{
    const auto sheets = cEst.allSheets();
    return sheets ? FormulaDoubts::in(*sheets) : QString(); // What cannot be read is not sent either.
}

bool frmEstimate::DataInput(File &file)
{
    if (!transfer.DataInput(file))
        return false;
    protection.takeStampsOff();
    cover.FaceSet();
    cover.FaceFormat();
    return true;
}

bool frmEstimate::rebuild(File &file)
{
    const Cover before = cEst.cover;
    if (!transfer.DataInput(file, DocumentTransfer::Texts::Keep))
        return false;
    cEst.cover = before;
    cEst.coverView->taxAdjust();
    return true;
}

Value frmEstimate::EstmData(int sheet, int line, DataColumn column, Side side)
{
    Value found;
    if (sheet >= 0 && sheet <= cEst.UboundEstm())
        tried([&] { found = cEst.estm(sheet).Data(line, column, side); });
    return found;
}

void frmEstimate::onActivate()
{
    if (auto *prices = as<PriceListWindow>(basBrisk::PriceForm.get()); prices && basBrisk::PriceForm->isLoaded())
        prices->follow(shared_from_this());
}

bool frmEstimate::hasUnsavedWork() const
{
    const bool isReadOnly = cEst.flags.Locked && !entry.isOvertaken();
    return inUse && !source.noMsg && !isReadOnly && cEst.file.isChanged();
}

void frmEstimate::saveNow()
{
    if (!inUse || source.noMsg || cEst.lock.isHeld()) // A long run saves what it has opened itself.
        return;
    if (cEst.file.isWithinReach()) {
        (void)cEst.file.autoSave();
        editors.storeSoFar(); // It comes second, since the open cell may be refused.
        (void)cEst.file.autoSave();
    }
    if (hasUnsavedWork())
        notices.lastWord(AutoSaver::failure);
}

void frmEstimate::keepHere()
{
    const auto hold = cEst.WaitForSaving();
    if (!inUse || source.noMsg || !hold)
        return;
    editors.storeSoFar();
    if (hasUnsavedWork())
        (void)cEst.file.putAside();
}

void frmEstimate::onUnload(bool &cancel)
{
    cancel = inUse && !closing.close();
    inUse = cancel;
    if (!cancel)
        return;
    if (!visible() && !cEst.flags.noMsg)
        tried([this] { show(); });
    editors.resume();
}
