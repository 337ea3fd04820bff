#include "format_command.h"

#include "editor/rules/sheet_format.h"
#include "shell/core/build.h"

#include <algorithm>

FormatCommand::FormatCommand(const EstimateParts &parts, ViewCommands &viewCommands)
    : EstimateParts(parts), views(viewCommands)
{
    window.menus.mnuFormat.on.click = {this, &FormatCommand::mnuFormat_Click};
}

void FormatCommand::mnuFormat_Click()
{
    if (cEst.flags.Locked)
        return notices.tell("書込み禁止のため書式設定の変更はできません", "書式設定");
    FormatSettings before;
    FormatSettings settings;
    const auto ask = [&] {
        const auto form = basBrisk::NewFormatDialog();
        auto *const dialog = as<FormatDialog>(form.get());
        settings = before = current();
        return dialog && dialog->ask(settings);
    };
    const auto asksForMore = [&] { return ask() && settings != before; };
    // Decimals and unit words change amounts.
    const Right::Kind kind = window.SEE ? Right::Kind::reference() : Right::Kind(window.wk());
    const NeededRight right{Right::EditCell(kind, Right::Column::Price, Right::Row::Estimate), "書式設定"};
    runner.runAfter({.name = "mnuFormat_Click", .changes = true, .right = right}, asksForMore,
                    [&] { apply(before, settings); });
}

FormatSettings FormatCommand::current() const
{
    FormatSettings settings = SheetFormat::read(sheet());
    window.keepLayout();
    settings.wk = window.wk();
    settings.WindowState = cEst.layout.WindowState;
    settings.window = cEst.layout.window;
    settings.zoom = cEst.flags.ColFix ? cEst.layout.madoScale : panels.view().mds;
    if (cEst.flags.ColFix)
        std::copy_n(panels.DefColW.begin(), settings.widths.size(), settings.widths.begin());
    if (!panels.isOnSheet())
        settings.shown = FormatSettings::Shown::Cover;
    const Grid &grid = window.DB[panels.isOnSheet() ? panels.current() : 0];
    settings.mdiWidth = qRound(grid.width());
    settings.mdiHeight = qRound(grid.height());
    return settings;
}

// The sheet is that of all parts, although only one is shown.
bool FormatCommand::mayLeaveOut(const FormatSettings &before, const FormatSettings &settings) const
{
    constexpr auto unprinted = FormatSettings::Printing::CostsOnly;
    QString lost;
    if (before.interLock && !settings.interLock)
        lost += "小計連動を外すと、どの部位の数量を直しても、合計は変わらなくなります。\r";
    if (before.printing != unprinted && settings.printing == unprinted)
        lost += "印刷を「しない」にすると、どの部位の明細書も印刷しません。\r";
    return sheet().Bnum < 2 || lost.isEmpty() ||
           notices.confirmLoss("この明細書は、全部の部位に共通です。\r" + lost + "\r変更しますか", "書式設定");
}

void FormatCommand::apply(const FormatSettings &before, FormatSettings settings)
{
    if (!mayLeaveOut(before, settings)) {
        settings.interLock = before.interLock;
        settings.printing = before.printing;
    }
    SheetFormat::apply(sheet(), settings);
    if (settings.parts && !before.parts && panels.isOnSheet() && panels.line() < panels.sheet().numEnd())
        panels.dropUnnamedPart(panels.current()); // The blank line below the names is none.
    if (settings.ColFix)
        fixWidthsAndZoom(before, settings);
    else if (settings.zoom != before.zoom)
        views.DetailView(panels.current(), float(settings.zoom));
    for (int panel = 0; panel <= cEst.MaxDetail; ++panel)
        panels.DetailFormat(panel);
    panels.DetailAllDisp();
    if (panels.isOnSheet())
        panels.aimAtCursor();
}

// Under the common format every sheet and panel looks like the current one.
void FormatCommand::fixWidthsAndZoom(const FormatSettings &before, const FormatSettings &settings)
{
    float &madoScale = cEst.layout.madoScale;
    if (settings.zoom != before.zoom)
        madoScale = float(settings.zoom);
    else if (panels.isOnSheet())
        madoScale = panels.view().mds;
    if (madoScale <= 0)
        madoScale = 1;
    for (int panel = 0; panel <= cEst.MaxDetail; ++panel)
        cEst.Ewn(panel).mds = madoScale;
    std::ranges::copy(settings.widths, panels.DefColW.begin());
}
