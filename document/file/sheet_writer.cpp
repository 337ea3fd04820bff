#include "sheet_writer.h"

#include "sheet_text.h"
#include "document/data/clsEstimate.h"
#include "document/data/empty_sheets.h"

// Blocks in use

void SheetWriter::freeUnreached()
{
    QList<int> loaded, stored; // sheets in memory, and lines whose sheets are only in the file
    reach(0, loaded, stored);
    file.keepOnly(loaded + SheetText::sheets(file, stored));
}

bool SheetWriter::isWhole() const
{
    QList<int> loaded, stored;
    reach(0, loaded, stored);
    return SheetText::areWhole(file, stored);
}

void SheetWriter::reach(int id, QList<int> &loaded, QList<int> &stored) const
{
    const clsEstData &sheet = document.estm(id);
    loaded += sheet.hSec(sheet.mLebel());
    for (int line = 1; line <= sheet.lastWithSheet(); line++) {
        const int below = sheet.son(line);
        if (below > 0 && !document.estm(below).missing)
            reach(below, loaded, stored);
        else if (sheet.LSec(line) > 0)
            stored += sheet.LSec(line);
    }
}

// Sheets

bool SheetWriter::write(Sheets which)
{
    rewriting = which == Sheets::All;
    written.clear();
    emptied.clear();
    return put(0) >= 0;
}

int SheetWriter::put(int id)
{
    const clsEstData &sheet = document.estm(id);
    std::vector<Link> changed;
    bool saysOther = rewriting || sheet.dirty;
    for (int line = 1; line <= sheet.lastWithSheet(); line++) {
        const int below = sheet.son(line);
        if (below <= 0 || document.estm(below).missing)
            continue;
        const clsEstData &child = document.estm(below);
        Link link{line, child.attributes(), below};
        if (holdsNothing(child)) {
            link.told = {};
            emptied += link;
            if (const int first = child.hSec(child.mLebel()); first > 0 && !rewriting)
                file.FatKill(first);
        }
        else if (link.told.block = put(below); link.told.block < 0)
            return -1;
        const bool isOther = !link.told.saysSameAs(sheet.line(line).below);
        saysOther = saysOther || isOther;
        if (rewriting || isOther || link.told.block == 0) // An empty sheet must not pass for a filled line.
            changed.push_back(link);
    }
    int first = sheet.hSec(sheet.mLebel());
    if (!saysOther && (first > 0 || id == 0))
        return first;

    showProgress(sheet);
    clsEstData next = sheet;
    next.unCalc = true; // What is stored from here on changes no amounts.
    next.estEX(file.sizeClass());
    for (const Link &link : changed)
        if (link.told.block > 0)
            next.raw().tellBelow(link.line, link.told);
        else
            next.raw().forgetBelow(link.line);
    askToRemoveDamaged(next);
    for (int line = 2; line <= next.numEnd(); line++)
        if (const QString unit = next.fUnit(line, Side::Estimate);
            !unit.isEmpty() && unit == next.fUnit(line - 1, Side::Estimate))
            next.raw().setData(line, DataColumn::Unit, Side::Estimate, UnitWords().ditto);
    if (id != 0 && (rewriting || first <= 0))
        first = file.GetNewSec();
    if (first < 0 || !file.write(first, SheetText::write(next, SheetText::filledLines(next))))
        return -1;
    next.hSec(next.mLebel(), first);
    next.dirty = next.unCalc = false;
    written.push_back(std::move(next));
    return first;
}

void SheetWriter::showProgress(const clsEstData &sheet) const
{
    QString text = document.flags.FilingMsg;
    for (int level = 1; level <= sheet.mLebel(); level++)
        text += u'.' + QString::number(sheet.hNum(level));
    document.messages->progress(text);
}

void SheetWriter::take()
{
    QList<int> changed; // Units have become ditto marks, and lines have lost their empty sheets.
    for (clsEstData &sheet : written) {
        changed += sheet.id;
        document.estm(sheet.id) = std::move(sheet);
    }
    for (const Link &link : emptied) {
        clsEstData &empty = document.estm(link.below), &mother = document.estm(empty.Mother);
        mother.raw().son(link.line, link.below);
        if (isInUse(empty)) // Somebody may be about to type in it.
            empty.hSec(empty.mLebel(), 0);
        else
            document.unlink(link.below);
        mother.dirty = false;
    }
    for (const int sheet : changed)
        document.panels->sheetChanged(sheet);
}

bool SheetWriter::isDamaged(const clsEstData &sheet, int line) const
{
    const int block = sheet.LSec(line), below = sheet.son(line);
    if (block == 0)
        return false;
    if (below > 0 && !document.estm(below).missing)
        return false;
    for (int level = 1; level <= sheet.mLebel(); level++)
        if (sheet.hSec(level) == block)
            return true; // leads back to where it comes from
    return !file.isUsed(block) || block == file.entries() - 1;
}

void SheetWriter::askToRemoveDamaged(clsEstData &sheet) const
{
    for (int line = 1; line <= sheet.lastWithSheet(); line++) {
        const QString text = "データ異常につき下位項を削除します\r" + sheet.Name(line, Side::Estimate) + " ｢" +
                             sheet.Style(line, Side::Estimate) + "｣";
        if (isDamaged(sheet, line) && document.messages->confirmLoss(text, "データ破損"))
            sheet.raw().forgetBelow(line);
    }
}
