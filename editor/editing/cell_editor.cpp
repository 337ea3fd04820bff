#include "cell_editor.h"

#include "typed_sum.h"

#include "document/data/formula.h"
#include "document/view/rows.h"
#include "editor/rules/cell_entry.h"
#include "editor/rules/figure_account.h"
#include "editor/rules/formula_doubts.h"
#include "input/clsKeyin.h"
#include "shell/core/company.h"
#include "shell/core/membership.h"
#include "shell/session/frmOpen.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"
#include "shell/text/text_conversion.h"
#include "shell/text/text_parts.h"

#include <QScopedValueRollback>

using namespace basQuillon;

static bool isAimed(const clsEstMdi &view)
{
    return view.nextRow > 0 && view.nextCol > 0;
}

// "3.6*2.7" and "5個" are none; 別途 is not meant to be one.
static bool isNoFigure(const QString &text)
{
    return !plainNumber(text) && !plainFormula(text).startsWith(u'=') && holdsDigit(text);
}

static FormerText::Kind kindOf(const Cell &cell)
{
    return cell.kind == Cell::Quantity || cell.kind == Cell::ProfitRate ? FormerText::Figure
           : cell.holdsFigure()                                         ? FormerText::Price
                                                                        : FormerText::Text;
}

CellEditor::CellEditor(EstimateWindow &owner, Notices &messages, Protection &guard, DetailPanels &details,
                       FormerText &formerText)
    : modes(owner), window(owner), cEst(owner.cEst), notices(messages), protection(guard), panels(details),
      former(formerText)
{
    window.txtDetail.on.gotFocus = {this, &CellEditor::txtDetail_GotFocus};
    window.txtDetail.on.lostFocus = {this, &CellEditor::txtDetail_LostFocus};
    window.txtDetail.on.change = {this, &CellEditor::txtDetail_Change};
}

// Opening

void CellEditor::resume()
{
    if (!panels.isOnSheet())
        return;
    const bool staysOpen = opened && opened->panel == panels.current() && !isAimed(panels.view());
    if (!staysOpen && !commit())
        return;
    TextBox &typed = window.txtDetail[panels.current()];
    typed.setVisible(true);
    tried([&] { typed.setFocus(); }); // A window that works unseen has no focus to give.
}

void CellEditor::txtDetail_GotFocus(int panel)
{
    if (isStoring)
        return;
    if (opened) { // Its member has signed in again, and goes on where he was.
        const int start = box().selStart(), length = box().selLength();
        attach();
        return box().select(start, length);
    }
    const auto hold = cEst.WaitForSaving();
    if (hold && panel == panels.current() && panels.isOnSheet() && !panels.hasSelection() && !window.mdiMove.visible())
        return open();
    leaveBox();
}

void CellEditor::open()
{
    panels.hideLostCosts();
    clsEstMdi &view = panels.view();
    Grid &grid = panels.grid();
    const bool wasAimed = isAimed(view);
    const GridPlace place = target();
    const Cell chosen(panels.sheet(), view, place.row, place.col);
    if (place.row >= grid.rows())
        panels.LineFormat(panels.current(), place.row);
    grid.select(place.row, place.col, place.row, place.col);
    view.DBrow = place.row;
    view.DBcol = place.col;
    view.Number = chosen.line;
    view.cost = chosen.side;

    const Cell::Obstacle obstacle = chosen.obstacle(panels.sheet());
    const bool mayType =
        !protection.isProtected() && !protection.lacks(chosen.right(panels.sheet(), protection.EstTyp()));
    opened = Opened{panels.current(), chosen, mayType && obstacle == Cell::Obstacle::None};
    if (chosen.kind == Cell::Unit || unitless != std::pair(sheet().id, chosen.line))
        unitless.reset();
    dress();
    attach();
    opened->stored = box().text();
    former.open(whereabouts(), kindOf(chosen), box().text());
    if (!wasAimed)
        left.comeTo(whereabouts(), box());
    opened->isWhole = box().selLength() == box().text().size();
    if (wasAimed)
        reveal();
    else
        followCell();

    const bool isSubtotalRate = chosen.kind == Cell::ProfitRate && obstacle == Cell::Obstacle::Subtotal;
    const QString hint = isSubtotalRate ? "小計行では粗利益率は変更できません" : modes.hint(chosen);
    const bool isBack = std::exchange(lastPlace, whereabouts()) == whereabouts(); // from a command, perhaps
    if (!opened->isWritable && !isBack)
        notices.endLastWord();
    notices.hint(opened->isWritable ? hint : hint + " >>入力できません<<");
}

LeftText::Place CellEditor::whereabouts() const
{
    return {sheet().id, opened->cell.row, opened->cell.col, cEst.Ewn(opened->panel).Bpos};
}

// However far below the last line the aim was, one line is added.
GridPlace CellEditor::target()
{
    clsEstMdi &view = panels.view();
    const bool wasAimed = isAimed(view);
    GridPlace place{panels.grid().row(), panels.grid().col()};
    if (wasAimed)
        place = {std::exchange(view.nextRow, -1), std::exchange(view.nextCol, -1)};
    if (RowToLine(place.row) > panels.sheet().numEnd()) {
        const bool isRefused = wasAimed && !panels.appendLine(view.nephew);
        place.row = rowOf(std::max(panels.sheet().numEnd(), 1), isRefused ? Side::Cost : Side::Estimate);
    }
    return cursor().settled(place);
}

void CellEditor::dress()
{
    const Cell &shown = opened->cell;
    Grid &grid = window.DB[opened->panel];
    if (shown.kind == Cell::Specification) // A long name may have run on over it.
        grid.setMergeRow(shown.row, false);
    TextBox &typed = box();
    typed.setFont(grid.font());
    typed.setAlign(shown.holdsFigure() || shown.kind == Cell::Sum ? Align::Right : Align::Left);
    typed.setBackColor(cEst.layout.ColBack[shown.side]);
    typed.setForeColor(cEst.layout.ColFore[cEst.flags.mEnglish ? Side::Estimate : shown.side]);
    typed.setText(shown.text(sheet()));
}

void CellEditor::attach()
{
    const Cell &shown = opened->cell;
    members.ProtectPath = shown.right(sheet(), protection.EstTyp());
    keyin().GotFocus(box(), {.mode = mode(),
                             .readOnly = !opened->isWritable,
                             .max = shown.lengthLimit(sheet()),
                             .MinYomi = shown.kind == Cell::Unit ? ToInteger(company.UnitTable.value(2)) : 0});
}

FieldMode CellEditor::mode() const
{
    if (opened->cell.holdsFigure() && box().text().startsWith(u'='))
        return FieldMode::Alphanumeric;
    return opened->awaitsFormula ? FieldMode::Number : modes.of(opened->cell);
}

// The open cell

QString CellEditor::keptText() const
{
    return box().text().remove(box().selStart(), box().selLength());
}

// The first click takes a whole figure, whether it has opened the cell or not. The next one sets the caret.
void CellEditor::click()
{
    if (opened)
        opened->isInstead = false;
    if (opened && std::exchange(opened->isWhole, false) && opened->cell.holdsFigure())
        box().selectAll();
    keyin().MouseClick();
}

bool CellEditor::openNow()
{
    if (!opened)
        txtDetail_GotFocus(panels.current());
    return isOpen();
}

void CellEditor::goToEnd()
{
    if (!openNow())
        return;
    opened->isWhole = opened->isInstead = false;
    keyin().textPos(int(box().text().size()));
}

void CellEditor::openInstead(const QString &why)
{
    if (!openNow() || !opened->isWritable)
        return;
    notices.lastWord(why);
    notices.typedIn(opened->cell.line);
    if (!box().text().isEmpty())
        goToEnd();
    opened->isWhole = opened->isInstead = true; // A click on this one takes it.
}

void CellEditor::awaitFormula()
{
    opened->awaitsFormula = true;
    attach();
    box().selectAll();
}

bool CellEditor::beginsFormula(char16_t key)
{
    const QString typed = keptText();
    const bool isLetter = key < 0x80 && QChar(key).isLetter();
    const bool joins = QStringView(u"+-*/#^").contains(QChar(key)) && !typed.isEmpty() && typed.back().isDigit();
    if (!opened->awaitsFormula || typed.startsWith(u'=') || !(isLetter || key == u'(' || joins))
        return false;
    showFormula(u'=' + typed + QChar(key));
    return true;
}

char16_t CellEditor::inFormula(char16_t key) const
{
    const bool isOpen = opened && opened->cell.holdsFigure() &&
                        (key == u'＝' || opened->awaitsFormula || box().text().startsWith(u'='));
    return isOpen ? plainInFormula(key) : key;
}

void CellEditor::replaceText(const QString &text)
{
    if (!isWritable())
        return;
    opened->awaitsFormula = false;
    if (opened->cell.holdsFigure() && text.startsWith(u'='))
        return showFormula(text);
    box().selectAll();
    keyin().SelText(text);
    if (box().text() != text) // It is right although only digits are typed there.
        box().setText(text);
}

void CellEditor::showFormula(const QString &text)
{
    box().setText(text);
    attach();
    box().setSelStart(int(text.size()));
}

// The input method knows what the cell takes, but for a formula, which stands wherever a figure can.
void CellEditor::paste(const QString &text)
{
    const QString formula = plainFormula(text);
    if (opened->cell.holdsFigure() && formula.startsWith(u'='))
        replaceText(formula);
    else
        keyin().SelText(text);
}

void CellEditor::reveal()
{
    if (!opened)
        return;
    Grid &grid = window.DB[opened->panel];
    grid.reveal(opened->cell.row, opened->cell.col);
    if (sideOf(grid.topRow()) == Side::Cost && grid.topRow() < opened->cell.row)
        grid.setTopRow(grid.topRow() + 1);
    followCell();
}

void CellEditor::followCell()
{
    if (!opened)
        return;
    constexpr Twips margin = 20;
    const Grid &grid = window.DB[opened->panel];
    if (!grid.isVisible(opened->cell.row, opened->cell.col))
        return box().place({});
    const Twips width = opened->cell.kind == Cell::Name ? nameWidth() : Twips(grid.cellWidth());
    const double height = box().font().height();
    box().place({grid.cellLeft() + margin, grid.cellTop() + (grid.cellHeight() - height) / 2,
                 std::max(width - 2 * margin, Twips(0)), height});
}

// A long name takes the room of the 内容 column, and on a line without figures theirs as well.
Twips CellEditor::nameWidth() const
{
    const Cell &shown = opened->cell;
    const Grid &grid = window.DB[opened->panel];
    const Font font = box().font(); // What stood there may have run on, and is covered while another name is typed.
    const double needed = std::max(font.width(box().text() + u' '), font.width(opened->stored + u' '));
    double width = grid.colWidth(SheetTable::Name);
    if (needed < width || sheet().isOldBreakdown())
        return Twips(width);
    width += grid.colWidth(SheetTable::Specification);
    if (needed < width || !sheet().Unit(shown.line, shown.side).isEmpty() ||
        sheet().Data(shown.line, {DataColumn::Amount, cEst.Ewn(opened->panel).Bpos}, shown.side).money())
        return Twips(width);
    for (int col = SheetTable::Unit; col <= std::min<int>(SheetTable::Amount, grid.cols() - 1); ++col)
        width += grid.colWidth(col);
    return Twips(width);
}

void CellEditor::txtDetail_Change()
{
    if (!isWritable())
        return;
    opened->isWhole = opened->isInstead = false;
    if (opened->cell.kind == Cell::Name)
        followCell();
    else if (opened->cell.holdsFigure())
        showProfitRate();
}

// As it will be when the figure that is being typed is stored.
void CellEditor::showProfitRate()
{
    const Cell &typed = opened->cell;
    const clsEstMdi &view = cEst.Ewn(opened->panel);
    if (!view.gk || typed.display != PartDisplay::Standard || window.isOldStyle() || box().text().startsWith(u'='))
        return;
    const OnError skip{Answer::Next};
    const int part = typed.column.part;
    const auto factor = typed.kind == Cell::Quantity ? DataColumn::Price : DataColumn::Quantity;
    BySide<Money> amounts;
    amounts[other(typed.side)] = sheet().Data(typed.line, {DataColumn::Amount, part}, other(typed.side)).money();
    amounts[typed.side] = ToCurrency(box().text()) * ToCurrency(sheet().eData(typed.line, {factor, part}, typed.side)) /
                          (sheet().isPercentage(typed.line, typed.side) ? 100 : 1);
    window.DB[opened->panel].setText(rowOf(typed.line, Side::Cost), SheetTable::Note,
                                     profitRate(amounts.estimate, amounts.cost, " **.*%"));
}

// Closing

bool CellEditor::commit()
{
    if (!opened) {
        leaveBox();
        return true;
    }
    const auto hold = cEst.lock.take(EditingLock::Typing);
    if (!hold || isStoring)
        return false;
    const QScopedValueRollback storing(isStoring, true);
    if (window.activeControl() == &box())
        panels.restFocus(); // With that the system's input method hands over what it was still composing.
    const bool isFigure = opened->cell.holdsFigure();
    const bool isStored = store();
    if (isStored && isFigure) // The next one replaces it, as in any cell that is entered.
        left.reset();
    return isStored;
}

void CellEditor::storeSoFar()
try {
    const auto hold = cEst.lock.take(EditingLock::Typing);
    if (!hold || isStoring || !isWritable() || protection.isProtected())
        return;
    const OnError report{Answer::Report, Where("frmEstimate", "txtDetail_LostFocus")};
    const QScopedValueRollback storing(isStoring, true);
    (void)enter(CtrlEscape(box().text()));
}
catch (const Leave &) {
}

void CellEditor::txtDetail_LostFocus(int panel)
{
    if (isStoring || window.txtDetail[panel].hasFocus() || keyin().isSuspended() || isSigningIn())
        return; // The cell waits for its member.
    if (!opened || opened->panel != panel)
        return putAway(panel);
    const auto hold = cEst.lock.take(EditingLock::Typing);
    if (!hold)
        return box().setFocus();
    const QScopedValueRollback storing(isStoring, true);
    store();
}

void CellEditor::expectQuantity()
{
    unitless = {sheet().id, opened->cell.line};
}

// Who leaves the units for later types the quantity where a lump sum has its amount, and the price into the note.
bool CellEditor::holdsPrice() const
{
    return isWritable() && unitless && opened->cell.kind == Cell::Note && opened->cell.side == Side::Estimate &&
           CellEntry(cEst, opened->panel, opened->cell).mayBePrice(box().text());
}

void CellEditor::splitLumpSum()
{
    const QString price = box().text();
    const int line = opened->cell.line;
    CellEntry(cEst, opened->panel, opened->cell).splitLumpSum(price);
    unitless.reset();
    opened->stored = price;
    box().setText({});
    notices.lastWord("単位がないので、" + sheet().ePEACE(line, Side::Estimate).text() + " を数量、" + price +
                     " を単価にしました。Ctrl+Z で元に戻ります");
}

bool CellEditor::store()
{
    keyin().LostFocus();
    if (holdsPrice())
        splitLumpSum();
    const QString text = box().text();
    QString remark = doubtAbout(text);
    bool isAccepted = true;
    try {
        const OnError report{Answer::Report, Where("frmEstimate", "txtDetail_LostFocus")};
        isAccepted = !opened->isWritable || protection.isProtected() || enter(CtrlEscape(text));
    }
    catch (const Leave &) {
    }
    if (isAccepted) {
        left.leave(whereabouts(), box());
        const bool isStep = left.endStep(); // even if a save has stored all of it already
        former.close(box().text(), isStep);
        if (opened->cell.kind == Cell::Unit && ColumnModes::unitsGoByLetter()) // One letter leads on, also a wrong one.
            former.escape();
        if (isStep && opened->cell.holdsFigure() && opened->cell.side == Side::Estimate && remark.isEmpty())
            remark = takeSum();
        if (!remark.isEmpty()) {
            notices.lastWord(remark);
            notices.typedIn(opened->cell.line);
        }
        close();
        return true;
    }
    tried([this] { box().setFocus(); });
    if (box().hasFocus())
        attach();
    return false;
}

// It is a step of its own: who takes it back still has the line that he typed.
QString CellEditor::takeSum()
{
    const QString told = takeTypedSum(cEst, sheet().id, opened->cell.line);
    if (sheet().kind(opened->cell.line).showsSum()) {
        cEst.history.endStep();
        panels.sheetChanged(sheet().id);
        cEst.coverView->taxAdjust();
    }
    return told;
}

QString CellEditor::readFormula(const QString &written) const
{
    const Cell &typed = opened->cell;
    return typed.holdsFigure() || (typed.kind == Cell::Note && written.startsWith(u'=')) ? plainFormula(written)
                                                                                         : written;
}

// A spreadsheet's Enter goes down, and so the next price comes into the text that stands here.
QString CellEditor::doubtAbout(const QString &typed) const
{
    const bool isFigure = opened->cell.holdsFigure();
    const QString &stored = opened->stored;
    if (typed == stored)
        return {};
    const bool isText = !isFigure && opened->cell.kind != Cell::ProfitRate;
    if (isText && isWritable() && !stored.isEmpty() && plainNumber(typed) && !plainNumber(stored))
        return "「" + stored + "」は「" + typed + "」に替わりました。下の行へは ↓";
    if (opened->cell.kind == Cell::Name && plainNumber(typed))
        return "名称が「" + typed + "」になりました。元に戻すには Ctrl+Z を押します";
    if (!isFigure && opened->cell.kind != Cell::Note)
        return {};
    return isFigure && isNoFigure(typed) ? "「" + typed + "」は数字として読めません"
                                         : FormulaDoubts::at(readFormula(typed));
}

bool CellEditor::enter(const QString &written)
{
    const Cell typed = opened->cell;
    const QString text = readFormula(written);
    CellEntry::Outcome outcome = CellEntry::Stored;
    const bool seesOnePart = typed.display == PartDisplay::Standard;
    const int part = seesOnePart ? cEst.Ewn(opened->panel).Bpos : typed.column.part;
    FigureAccount account;
    bool isTold = sheet().Bnum > 0; // Otherwise he sees what has changed.
    if (text != opened->stored && Formula::readsCosts(text) && protection.refuses(protection.toReadCosts()))
        return true;
    if (text != opened->stored) {
        CellEntry entry(cEst, opened->panel, typed);
        outcome = entry.store(text);
        if (entry.leavesCostQuantity() && protection.mayShowCosts()) {
            account.remark("原価の数量は、前のままです。");
            isTold = true;
        }
    }
    else if (typed.holdsFigure() && text.startsWith(u'='))
        CellEntry(cEst, opened->panel, typed).calculateAgain();
    else
        return true;
    if (outcome == CellEntry::TooLong || outcome == CellEntry::Dropped)
        return outcome == CellEntry::Dropped;

    opened->stored = text;
    protection.takeStampsOff();
    cEst.followReferences();
    if (isTold) {
        ChangeAccount done =
            account.told(cEst, cEst.history.changes(), {.part = part, .costs = protection.mayShowCosts()});
        done.lines = done.lines > 1 ? done.lines : 0; // He sees the one where he is.
        if (done.lines > 0 || done.hasRemark())
            notices.tell(done, account.deed, {});
    }
    if (sheet().Bnum > 0 && Formula::countsAllParts(text))
        notices.tell("この式は、全部の部位を合わせた数字で計算します。\r"
                     "この部位の金額だけを使うには、単価の欄に =RL(-1,+1) のように入れます。",
                     "計算式", Notices::Information);
    if (outcome == CellEntry::StoredBelow)
        panels.DetailAllDisp();
    panels.lineChanged(sheet().id, typed.line);
    cEst.coverView->taxAdjust();
    cEst.delayed.DelayOn(opened->panel);
    return outcome != CellEntry::StoredTooLong;
}

void CellEditor::drop()
{
    if (opened) {
        keyin().LostFocus();
        close();
    }
    leaveBox();
}

void CellEditor::close()
{
    const Opened closed = *std::exchange(opened, std::nullopt);
    const clsEstData &left = cEst.estm(cEst.Ewn(closed.panel).nephew);
    if (left.dirty && closed.cell.line == left.numEnd()) // Looking at a stored one drops nothing.
        panels.dropUnnamedPart(closed.panel);
    panels.DetailDump(closed.panel, closed.cell.line);
    putAway(closed.panel);
}

void CellEditor::leaveBox()
{
    for (TextBox &typed : window.txtDetail.each())
        if (window.activeControl() == &typed) {
            panels.restFocus();
            putAway(typed.index());
        }
}

void CellEditor::putAway(int panel)
{
    TextBox &typed = window.txtDetail[panel];
    typed.place({});
    if (window.activeControl() != &typed)
        typed.setVisible(false);
}
