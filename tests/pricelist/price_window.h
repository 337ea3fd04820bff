// The price list window under the user's hands, beside an estimate.
#pragma once

#include "price_lists.h"
#include "stand_ins.h"

#include "input/clsKeyin.h"
#include "platform/dialogs/dialogs.h"
#include "platform/forms/waits.h"
#include "pricelist/frmPriceList.h"

#include "driver.h"
#include "print.h"

#include <gmock/gmock.h>

// Each cell of a row has a right of its own; the last one goes for the three price lines.
inline const std::pair<Right::Path, PriceRow::Column> cellRights[] = {
    {Right::EditPriceLines, PriceRow::Name}, {Right::EditPriceContents, PriceRow::Content},
    {Right::EditPriceUnits, PriceRow::Unit}, {Right::EditCostPrices, PriceRow::Cost},
    {Right::EditPriceNotes, PriceRow::Note}, {Right::EditPrices, PriceRow::FirstPrice},
};

struct PriceWindow : testing::Test, PriceLists {
    QStringList told;
    QList<int> replies; // then Yes or Ok
    QScopedValueRollback<decltype(msgBoxReply)> user{
        msgBoxReply, [this](const QString &text, int style, const QString &) {
            told += text;
            const int agreed = (style & 15) == Msg::OkCancel ? Msg::okPressed : Msg::yesPressed;
            return replies.isEmpty() ? agreed : replies.takeFirst();
        }};
    std::shared_ptr<StandInEstimate> estimate = std::make_shared<StandInEstimate>();
    std::shared_ptr<frmPriceList> held = std::make_shared<frmPriceList>();
    frmPriceList &window = *held;
    Grid &grid = window.spdPriceList;

    PriceWindow()
    {
        installInputMethod();
        writeUsual();
        estimate->show();
    }
    ~PriceWindow() override
    {
        for (const auto &form : Form::all())
            form->unload();
    }

    void open(const QString &section = {})
    {
        if (!section.isEmpty()) {
            estimate->cEst.estm(0).Name(1, Side::Estimate, section);
            estimate->cEst.ItemPush(0, 1);
            estimate->selected->sheet = estimate->cEst.estm(0).son(1);
        }
        window.open(std::shared_ptr<Form>(estimate));
        doEvents();
    }
    void keys(const QString &names)
    {
        for (const QString &name : names.split(' '))
            press(window, qPrintable(name));
    }
    Hand on(int row, int col) const
    {
        double x = grid.colWidth(col) / 2;
        for (int left = 0; left < col; ++left)
            x += grid.colWidth(left);
        return {x, (row + 0.5) * grid.rowHeight(0)};
    }
    QString shown(int row) const { return grid.cells(row, 0, row, grid.cols() - 1).clip().replace('\t', '|'); }
    QString status() const { return window.lblStatus.caption(); }
    QStringList prices(const QList<QuoteLine> &lines) const
    {
        QStringList texts;
        for (const QuoteLine &line : lines)
            texts += line.name + ':' + line.price;
        return texts;
    }
};
