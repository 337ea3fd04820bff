// 単価リスト: the firm's prices, in a window beside the estimate.
#pragma once

#include "pricelist/commands/grid_input.h"
#include "pricelist/commands/outside_commands.h"
#include "shell/core/unsaved_work.h"

class frmPriceList final : public Prices::PriceFrame, public PriceListWindow, public HoldsWork {
public:
    void open(const Ref<Form> &father) override { session.open(father); }
    void follow(const Ref<Form> &father) override;
    bool serves(const Form &father) const override { return desk.father.form.lock().get() == &father; }
    QList<QuoteLine> DragBuffer() const override { return quotes.DragBuffer(); }
    QString DragItem() const override { return quotes.itemName(book().currentItem()); }
    bool Form_Close() override;
    void DataPut();
    void saveNow() override
    {
        if (!Prices::PriceFolder::isSilent())
            DataPut();
    }
    void keepHere() override;
    bool hasUnsavedWork() const override { return !session.unUse() && desk.book.isChanged(); }

    const Prices::PriceBook &book() const { return desk.book; }

private:
    void onActivate() override { session.comeBack(); }
    void onQueryUnload(bool &cancel, CloseBy by) override { cancel = !Form_Close() || by == CloseBy::ControlMenu; }
    void onUnload(bool &) override { desk.details.unload(); }

    Prices::Desk desk{*this};
    Prices::LevelCommands levels{desk};
    Prices::Session session{desk, levels};
    Prices::RowCommands rows{desk};
    Prices::QuoteCommands quotes{desk, levels, session};
    Prices::FolderCommands folder{desk};
    Prices::OutsideCommands outside{desk};
    Prices::GridInput input{desk, levels, rows, quotes, folder, session};
};
