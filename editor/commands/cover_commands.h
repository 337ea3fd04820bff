// The commands that show the cover or fill one of its fields: date of issue, tax, postal code and bank.
#pragma once

#include "editor/editing/command_runner.h"

class CoverCommands : private EstimateParts {
public:
    CoverCommands(const EstimateParts &, CoverPanel &, Editors &);

private:
    Command changeOf(int field, const char *name) const;

    void put(int field, const QString &text); // Ctrl+Z takes it back.

    void mnuFace_Click();
    void mnuDateNengo_Click();
    void setTax(CoverFields::Tax);
    void mnuZip_Click();
    void mnuBank_Click();

    CoverPanel &cover;
    Editors &editors;
};

// For other editions: a window that offers bank accounts for a field of the cover.
struct BankWindow {
    virtual ~BankWindow() = default;
    virtual void serve(const Ref<Form> &father, int findex) = 0;
};
