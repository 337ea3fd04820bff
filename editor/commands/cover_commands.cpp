#include "cover_commands.h"

#include "shell/core/build.h"
#include "shell/network/postal_codes.h"
#include "shell/text/text_conversion.h"

using CoverFields::Tax;

CoverCommands::CoverCommands(const EstimateParts &parts, CoverPanel &coverView, Editors &boxes)
    : EstimateParts(parts), cover(coverView), editors(boxes)
{
    EstimateMenus &menus = window.menus;
    menus.mnuFace.on.click = {this, &CoverCommands::mnuFace_Click};
    menus.mnuDateToday.on.click = [this] {
        runner.run(changeOf(Cover::IssueDate, "mnuDateToday_Click"),
                   [this] { put(Cover::IssueDate, now().date().toString("yyyy/MM/dd")); });
    };
    menus.mnuDateNengo.on.click = {this, &CoverCommands::mnuDateNengo_Click};
    menus.mnuTaxOut.on.click = [this] { setTax(Tax::Added); };
    menus.mnuTaxIn.on.click = [this] { setTax(Tax::Included); };
    menus.mnuTaxNo.on.click = [this] { setTax(Tax::Without); };
    menus.mnuTaxOff.on.click = [this] { setTax(Tax::None); };
    menus.mnuZip.on.click = {this, &CoverCommands::mnuZip_Click};
    menus.mnuBank.on.click = {this, &CoverCommands::mnuBank_Click};
}

Command CoverCommands::changeOf(int field, const char *name) const
{
    return {.name = name,
            .changes = protection.covers(field),
            .right = NeededRight{Right::EditCover(protection.EstTyp()), "表紙の記入"}};
}

void CoverCommands::mnuFace_Click()
{
    runner.run({.name = "mnuFace_Click", .changes = false, .right = std::nullopt}, [this] {
        MDIchild &frame = window.mdiFace;
        const QSizeF room = window.pctClient.innerSize();
        if (frame.left() < 0 || frame.top() < 0 || frame.left() >= room.width() || frame.top() >= room.height())
            frame.move(0, 0);
        panels.makeCurrent(coverPanel);
    });
}

void CoverCommands::put(int field, const QString &text)
{
    cover.Face(field, text);
    if (field == Cover::IssueDate)
        cover.datedAnew();
}

void CoverCommands::mnuDateNengo_Click()
{
    runner.run(changeOf(Cover::IssueDate, "mnuDateNengo_Click"), [this] {
        cEst.layout.mnuDateNengo = !cEst.layout.mnuDateNengo;
        cEst.flags.FaceDirty = true;
        cover.showFields();
    });
}

void CoverCommands::setTax(Tax tax)
{
    runner.run(changeOf(Cover::Tax, "mnuTax_Click"), [&] { put(Cover::Tax, CoverFields::taxText(tax)); });
}

void CoverCommands::mnuZip_Click()
{
    const Command command = changeOf(Cover::Site, "mnuZip_Click");
    if (cover.findex != Cover::Site || !runner.mayRun(command))
        return;
    notices.hint("郵便番号検索中");
    QString code = basQuillon::Z2A(cover.Face(Cover::Site));
    const QString address = isNumeric(code.left(3)) ? basQuillon::ZipSearch(code) : QString();
    notices.hint("");
    runner.run(command, [&] {
        if (!address.isEmpty())
            put(Cover::Site, address);
    });
}

void CoverCommands::mnuBank_Click()
{
    if (!runner.mayRun({.name = "mnuBank_Click",
                        .changes = false,
                        .right = NeededRight{Right::PickBank(protection.EstTyp()), "銀行"}}))
        return;
    const std::shared_ptr<Form> form = basBrisk::NewBankForm();
    if (auto *banks = as<BankWindow>(form.get())) {
        banks->serve(window.shared_from_this(), cover.findex);
        form->setIcon(window.icon());
        form->showModal();
        form->unload();
    }
    editors.resume();
}
