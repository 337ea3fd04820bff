// The topics of program/help/ to which F1 leads. A main window names its own in its HelpMenu, a dialog as a base:
//
//     class frmSearch : public Form, public ExplainedIn<WindowHelp::List> {
#pragma once

#include "platform/dialogs/dialogs.h"
#include "platform/forms/explained.h"

enum class WindowHelp {
    Contents = 0,
    Backup = 41150,
    FirstSteps = 41300,
    List = 41310,
    Transfer = 41318,
    Document = 41320,
    Format = 41324,
    PriceList = 41330,
    Printing = 41340,
    Members = 41350,
    Typing = 41370,
    Memo = 41380,
    Trouble = 41390,
};

template<WindowHelp topic> class ExplainedIn : public Explained {
public:
    void explain() const override { showHelp(int(topic)); }

protected:
    ~ExplainedIn() = default;
};
