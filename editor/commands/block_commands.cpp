#include "block_commands.h"

#include "document/peers/document_list.h"
#include "document/pricing/tax.h"
#include "editor/exchange/line_store.h"
#include "shell/core/build.h"

#include <QScopeGuard>

namespace {

// The lines that lead from the breakdown down to the sheet.
QStringList pathTo(const clsEstData &sheet)
{
    return sheet.Position().split(u',').sliced(1);
}

// The store cannot tell where its lines came from, but the program that has written it can.
struct {
    QByteArray text;
    LineBlock lines;
} stored;

}

BlockCommands::BlockCommands(const EstimateParts &parts, LineCommands &lineCommands)
    : EstimateParts(parts), lines(lineCommands)
{
    EstimateMenus &menus = window.menus;
    menus.mnuLineCopy.on.click = {this, &BlockCommands::mnuLineCopy_Click};
    menus.mnuStore.on.click = {this, &BlockCommands::mnuStore_Click};
    menus.mnuDump.on.click = {this, &BlockCommands::mnuDump_Click};
    menus.mnuMerge.on.click = {this, &BlockCommands::mnuMerge_Click};
}

bool BlockCommands::refusesPartHead(const QString &word)
{
    const bool isPartHead = panels.sheet().isPartHead();
    if (isPartHead)
        notices.refuse("部位別筆頭では" + word + "は できません", word);
    return isPartHead;
}

// After 収納 the store is the only copy, so a failure that the user has passed over still counts as one.
bool BlockCommands::store(const SelectedLines &selected, LineCommands::Way way)
{
    const auto take = [&] { return lines.take(cEst, selected.sheet, selected.first, selected.count(), way); };
    auto block = take(), kept = take(); // The store says one in its own words.
    if (!block || !kept)
        return lines.succeeded(LineRack::Unreadable);
    if (block->count() == 0)
        return false;
    stored = {LineStore::write(std::move(*block), cEst.ex), std::move(*kept)};
    return step([&] {
        File::replace(LineStore::path(), stored.text);
        return true;
    });
}

void BlockCommands::mnuLineCopy_Click()
{
    if (!panels.isOnSheet())
        return;
    const Command command{.name = "mnuLineCopy_Click",
                          .changes = panels.sheet().isPartHead(),
                          .right = NeededRight{Right::CopyOrDeleteLines(protection.EstTyp()), "行複写"}};
    runner.run(command, [this] {
        const SelectedLines selected = panels.selection();
        notices.hint("行の複写");
        if (refusesPartHead("複写") || !store(selected, LineCommands::Way::Copy))
            return notices.hint("");
        panels.select(selected.first, selected.last);
        notices.hint("行複写終了しました");
    });
}

void BlockCommands::mnuStore_Click()
{
    if (!panels.isOnSheet())
        return;
    const Command command{.name = "mnuStore_Click",
                          .changes = true,
                          .right = NeededRight{Right::CopyOrDeleteLines(protection.EstTyp()), "行収納"},
                          .whenBusy = {"保存ができないので収納ができません", "収納"}};
    runner.run(command, [this] {
        const SelectedLines selected = panels.selection();
        if (refusesPartHead("収納"))
            return;
        if (panels.sheet().Bnum > 0 &&
            !notices.confirm("部位別で行収納を行うと他の項目の同じ行も収納されます。\r実行しますか。", "収納"))
            return;
        const Notices::Passing storing(notices, "行の収納");
        if (store(selected, LineCommands::Way::Move) &&
            lines.succeeded(cEst.rack.discard(selected.sheet, selected.first, selected.count()), "収納"))
            lines.stayAfterRemoval(selected.first, LineCommands::Removal::Move);
    });
}

void BlockCommands::mnuDump_Click()
{
    if (!panels.isOnSheet())
        return;
    const Command command{.name = "mnuDump_Click",
                          .changes = true,
                          .right = protection.toInsertLines(),
                          .whenBusy = {"保存ができないので転記ができません", "転記"}};
    const auto tellPlace = [this](const clsEstData &sheet, int) {
        notices.status("転記中 " + (QStringList{""} + pathTo(sheet)).join(u'-'));
        return true;
    };
    runner.run(command, [&] {
        const Notices::Passing putting(notices, "転記中");
        QByteArray text;
        if (refusesPartHead("転記") || tried([&] { text = File::content(LineStore::path()); }) != 0)
            return;
        const bool isOurs = !text.isEmpty() && text == stored.text;
        LineBlock read;
        if (!isOurs && tried([&] { read = LineStore::read(File::input(LineStore::path())); }) != 0)
            return notices.refuse("データに異常があります。 読み取りを中止しました");
        const LineBlock &block = isOurs ? stored.lines : read;
        if (!lines.put(block, panels.line(), "転記", tellPlace))
            return;
        panels.aimAtCursor();
        if (block.parts > 1 && panels.sheet().Bnum > 1)
            notices.lastWord("見えていない部位にも、それぞれの数量が入りました");
    });
}

void BlockCommands::mnuMerge_Click()
{
    if (!panels.isOnSheet())
        return;
    const Command command{.name = "mnuMerge_Click",
                          .changes = true,
                          .right = NeededRight{.path = Right::InsertLines(protection.EstTyp()),
                                               .refusal = "使用者制限で行の挿入はできません",
                                               .caption = window.estTitle() + "合体"},
                          .whenBusy = {"保存ができないので合体ができません", "合体"}};
    QString path;
    const auto pick = [&] {
        if (!mayMerge())
            return false;
        notices.hint(window.estTitle() + "の合体:");
        path = pickDocument();
        return true;
    };
    runner.runAfter(command, pick, [&] {
        notices.hint("");
        if (!path.isEmpty())
            merge(path);
    });
}

bool BlockCommands::mayMerge()
{
    const QString why = window.isOldStyle()                ? "は従来型です。"
                        : panels.sheet().isPartHead()      ? "は部位別筆頭になっています。\r"
                        : panels.sheet().isBelowPartHead() ? "は部位別の下位項です\r"
                                                           : "";
    if (!why.isEmpty())
        notices.refuse("この" + window.estTitle() + why + "合体はできません", window.estTitle() + "合体");
    return why.isEmpty();
}

QString BlockCommands::pickDocument()
{
    const auto form = basBrisk::NewPickForm(window.wk() == DocumentKind::Bill ? basBrisk::Bills : basBrisk::Estimates);
    auto *const list = as<DocumentList>(form.get());
    if (!list)
        return {};
    const auto unloading = qScopeGuard([&] {
        if (form->isLoaded())
            form->unload();
    });
    const auto chosen = list->pickForMerge();
    return chosen ? list->takeFileName(*chosen) : QString();
}

void BlockCommands::merge(const QString &path)
{
    const QString &title = window.estTitle();
    StoredEstimate other;
    other.messages = &notices;
    other.flags.estTitle = title;
    other.flags.EstDepth = LineBlock::mostLevels;
    other.file.locate(path);
    other.file.FaceGet();
    if (other.flags.Locked) // It cannot be read, as the user has been told.
        return;
    other.file.FaceR();
    other.file.ItemGet();
    if (other.estm(0).isPartHead())
        return notices.refuse("合体する" + title + "は内訳書が部位別筆頭になっています\rこの合体はできません",
                              title + "合体");
    other.estm(0).dropBlank(0);
    const auto block = lines.take(other, 0, 1, clsEstData::lastLine, LineCommands::Way::Copy);
    if (block && block->count() == 0)
        return notices.refuse("合体する" + title + "には行がありません", title + "合体");
    const auto goOn = [this](const clsEstData &sheet, int line) {
        notices.status("合体中 " + (pathTo(sheet) << QString::number(line)).join(u'-'));
        return !cEst.flags.Esc;
    };
    const QString caption = title + "合体";
    if (!(block ? lines.put(*block, panels.line(), caption, goOn) : lines.succeeded(LineRack::Unreadable, caption)))
        return;
    panels.aimAtCursor();
    tellOtherTax(other.cover, caption);
}

// The amounts come in as they are, and here they may mean something else.
void BlockCommands::tellOtherTax(const Cover &from, const QString &caption)
{
    const QString there = basEstimate::taxKind(from.Face[Cover::Tax]);
    const QString here = basEstimate::taxKind(cEst.cover.Face[Cover::Tax]);
    if ((there == "内税") == (here == "内税"))
        return;
    const auto inWords = [](const QString &kind) { return kind.isEmpty() ? "消費税の指定なし" : kind; };
    const QString &title = window.estTitle();
    notices.tell("元の" + title + "は" + inWords(there) + "、この" + title + "は" + inWords(here) +
                     "です。\r金額は元のまま入っています。単価を確かめてください。",
                 caption);
}
