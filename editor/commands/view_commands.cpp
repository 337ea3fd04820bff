#include "view_commands.h"

#include "shell/dialogs/input_box.h"
#include "shell/text/number_format.h"

#include <algorithm>

namespace {

constexpr float zoomStep = 1.1F;

QString wholePercent(float factor)
{
    return QString::number(int(factor * 100)) + "%";
}

}

ViewCommands::ViewCommands(const EstimateParts &parts, CoverPanel &coverView) : EstimateParts(parts), cover(coverView)
{
    EstimateMenus &menus = window.menus;
    menus.mnuGenka.on.click = {this, &ViewCommands::mnuGenka_Click};
    menus.mnuEcal.on.click = {this, &ViewCommands::mnuEcal_Click};
    menus.mnuBuiNorm.on.click = [this] { MenuBui(PartDisplay::Standard); };
    menus.mnuBuiNum.on.click = [this] { MenuBui(PartDisplay::Quantities); };
    menus.mnuBuiTotal.on.click = [this] { MenuBui(PartDisplay::Amounts); };
    menus.mnuScaleWide.on.click = {this, &ViewCommands::mnuScaleWide_Click};
    menus.mnuScaleSmall.on.click = {this, &ViewCommands::mnuScaleSmall_Click};
    menus.mnuScaleModal.on.click = {this, &ViewCommands::mnuScaleModal_Click};
}

void ViewCommands::mnuGenka_Click()
{
    if (!panels.isOnSheet())
        return;
    const NeededRight right{.path = Right::ShowCosts(protection.EstTyp()),
                            .refusal = "使用者制限の為原価表示はできません"};
    runner.run({.name = "mnuGenka_Click", .changes = false, .right = right}, [this] {
        panels.showCosts(panels.current(), !panels.view().gk);
        panels.aimAtCursor(); // The rows above it have doubled.
    });
}

void ViewCommands::mnuEcal_Click()
{
    runner.run({.name = "mnuEcal_Click", .changes = false, .right = std::nullopt}, [this] {
        panels.mnuEcal = !panels.mnuEcal;
        panels.DetailAllDisp();
    });
}

void ViewCommands::MenuBui(PartDisplay display)
{
    if (!panels.isOnSheet() || panels.sheet().Bnum == 0 || panels.view().Bdsp == display)
        return;
    runner.run({.name = "MenuBui", .changes = false, .right = std::nullopt}, [&] {
        const int row = panels.grid().row();
        panels.showParts(panels.current(), display);
        panels.aim(row);
    });
}

void ViewCommands::DetailView(int panel, float factor)
{
    cEst.Ewn(panel).mds = factor;
    if (panel == coverPanel)
        return cover.FaceFormat();
    panels.DetailFormat(panel);
    panels.DetailDisp(panel);
}

void ViewCommands::mnuScaleWide_Click()
{
    if (zoom() < 4)
        setZoom("mnuScaleWide_Click", "拡大:", zoom() * zoomStep);
}

void ViewCommands::mnuScaleSmall_Click()
{
    if (zoom() >= 0.3F)
        setZoom("mnuScaleSmall_Click", "縮小:", zoom() / zoomStep);
}

void ViewCommands::mnuScaleModal_Click()
{
    if (!runner.mayRun({.name = "mnuScaleModal_Click", .changes = false, .right = std::nullopt}))
        return;
    QString proposal = QString::number(zoom() * 100);
    notices.hint("拡大指定:" + wholePercent(zoom()));
    const QString answer =
        basQuillon::AskInput("拡大率を入力してください", window.estTitle(), proposal, FieldMode::Number);
    setZoom("mnuScaleModal_Click", "拡大指定:", float(std::clamp(basQuillon::ToInteger(answer), 10, 400)) / 100);
}

void ViewCommands::setZoom(const char *command, const QString &label, float factor)
{
    runner.run({.name = command, .changes = false, .right = std::nullopt}, [&] {
        notices.hint(label + wholePercent(zoom()));
        DetailView(panels.current(), factor);
        if (panels.isOnSheet())
            panels.aimAtCursor(); // It may no longer be in sight.
    });
}
