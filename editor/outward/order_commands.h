// The windows that stay open beside a document and go with it: order sheet, process chart and formula reference.
#pragma once

#include "outside.h"

#include "editor/editing/command_runner.h"
#include "editor/rules/orders.h"

#include <QHash>

class OrderCommands : private EstimateParts {
public:
    explicit OrderCommands(const EstimateParts &);

    void OrderReset();
    void PayTrase(PaymentSheet &);
    void closeWindows();

    std::optional<bool> isChartShown() const; // none before a chart has been opened
    QString processFile() const;

private:
    void mnuOrderList_Click();
    void mnuProcess_Click();
    void toggleChart();
    void mnuSeeCalc_Click();
    std::vector<Orders::Order> gather();
    void OrderList(OrderSheet &, const std::vector<Orders::Order> &);

    std::shared_ptr<Form> fOrder;
    QHash<QString, QString> listedTags; // by position, as the order sheet has got them
    std::shared_ptr<Form> fProc;
    std::shared_ptr<Form> fCalc;
};
