// The windows around the price list.
#pragma once

#include "document/file/stored_estimate.h"
#include "document/peers/document_window.h"
#include "pricelist/commands/outside.h"

struct StandInEstimate : Form, DocumentWindow {
    StandInEstimate() : Form("frmEstimate", "見積書", 6000, 4000) {}

    StoredEstimate cEst;
    DocumentToOpen details;
    std::optional<SelectedLines> selected = SelectedLines();
    QList<QuoteLine> quoted;
    QString title;

    bool Form_Set(const DocumentToOpen &, Showing) override { return true; }
    const DocumentToOpen &opened() const override { return details; }
    bool unUse() const override { return false; }
    StoredEstimate &document() override { return cEst; }
    void closeUnsaved() override {}
    bool Protect() override { return cEst.flags.Locked; }
    QString Face(int field) const override { return field == Cover::PersonInCharge ? "山田" : ""; }
    void Face(int, const QString &) override {}
    std::optional<SelectedLines> selection() const override { return selected; }
    void PriceQuote(const QList<QuoteLine> &lines, const QString &MidleName) override
    {
        quoted += lines;
        title = MidleName;
    }
    void mnuPrint_Click() override {}
    bool DataPrint(File &, const TransferOptions &) override { return false; }
    bool DataInput(File &) override { return false; }
};

struct StandInDetails : Form, Prices::PriceDetailWindow {
    StandInDetails() : Form("frmSponser", "", 3000, 3000) {}

    Prices::RowDetails shown;

    void fill(const Prices::RowDetails &details) override { shown = details; }
    void offerRemoval(const QList<Prices::Supplier> &suppliers, const QString &) override { shown.USP = suppliers; }
    Prices::RowDetails content() const override { return shown; }
    void Form_Close() override {}
};

struct StandInCostData : Form, Prices::CostDataWindow {
    StandInCostData() : Form("frmCost", "", 3000, 3000) {}

    std::optional<Prices::CostData> data;
    std::optional<Prices::CostData> answer() const override { return data; }
};
