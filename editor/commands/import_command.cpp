#include "import_command.h"

#include "editor/exchange/record_import.h"
#include "platform/values/foreign_text.h"
#include "shell/core/build.h"
#include "shell/dialogs/status_box.h"

#include <QScopeGuard>

using basQuillon::StatusBox;

namespace {

// A sheet's own sum may be cut off from the line above it, but those of the new groups have to count.
SheetAttributes groupAttributes(const clsEstData &sheet)
{
    const int level = sheet.mLebel();
    return {.decimals = {sheet.hPriod(level, Side::Estimate), sheet.hPriod(level, Side::Cost)},
            .print = sheet.hPrint(level),
            .upperUnit = sheet.hUpperUnit(level)};
}

}

ImportCommand::ImportCommand(const EstimateParts &parts, LineCommands &lineCommands)
    : EstimateParts(parts), lines(lineCommands)
{
    window.menus.mnuDataRead.on.click = {this, &ImportCommand::mnuDataRead_Click};
}

void ImportCommand::mnuDataRead_Click()
{
    if (cEst.ex == 0 || !panels.isOnSheet())
        return;
    const Command command{.name = "mnuDataRead_Click",
                          .changes = true,
                          .right = NeededRight{Right::Import(protection.EstTyp()), "取り込み"},
                          .whenBusy = {"保存ができないので読込みできません", "データ読込み"}};
    std::optional<ImportSettings> settings;
    const auto ask = [&] {
        if (panels.sheet().isPartHead() || panels.sheet().isBelowPartHead()) {
            notices.refuse("部位別ではﾃﾞｰﾀ読込みはできません", "ﾃﾞｰﾀ読込み");
            return false;
        }
        notices.hint("ﾃﾞｰﾀ読込み");
        settings = basBrisk::ReadOtherData();
        notices.hint("");
        return settings.has_value();
    };
    runner.runAfter(command, ask, [&] { import(*settings); });
}

std::optional<QByteArray> ImportCommand::contentOf(const QString &path)
{
    QByteArray content;
    const int error = tried([&] { content = ForeignText::taken(File::content(path)); });
    if (error == 0)
        return content;
    if (error == Err::NoFile || error == Err::NoPath)
        notices.refuse("ﾌｧｲﾙがありません", "ﾃﾞｰﾀ読込み");
    else if (error == Err::BadFile || error == Err::BadFileName)
        notices.refuse("ファイル名を間違えています", "データ読み込み");
    else
        notices.refuse(errorText(error) + " 読込みできません", "ﾃﾞｰﾀ読込み");
    return {};
}

void ImportCommand::import(const ImportSettings &settings)
{
    const auto content = contentOf(settings.path);
    if (!content)
        return;
    const auto progress = [this](int line, int record) {
        const QString counts = QString("%1 %2").arg(line).arg(record);
        notices.status("読込み中  " + counts);
        return StatusBox("データ読み込み中 " + counts, Box::Cancel) != Msg::cancelPressed;
    };
    std::optional<LineBlock> block;
    {
        const auto closing = qScopeGuard([this] {
            StatusBox("", Box::Close);
            notices.hint("");
        });
        StatusBox("データ読み込み", Box::Cancel, "データ読み込み");
        block = importedLines(*content, settings, cEst.flags, groupAttributes(panels.sheet()), progress);
    }
    if (!block)
        return;
    if (lines.put(*block, panels.line(), "ﾃﾞｰﾀ読込み"))
        panels.aimAtCursor();
    if (!block->hasSheets()) // Otherwise this has just been done.
        cEst.Account();
}
