#include "cell_keys.h"

#include "document/pricing/rates.h"
#include "document/view/rows.h"
#include "editor/rules/cell_entry.h"
#include "input/clsKeyin.h"
#include "platform/dialogs/dialogs.h"
#include "platform/forms/ime_result.h"
#include "shell/core/company.h"
#include "shell/core/typing.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"

CellKeys::CellKeys(EstimateWindow &owner, Notices &messages, Protection &guard, DetailPanels &details,
                   CellEditor &cellEditor, Editors &boxes)
    : window(owner), notices(messages), protection(guard), panels(details), cells(cellEditor), editors(boxes)
{
    window.txtDetail.on.keyDown = {this, &CellKeys::txtDetail_KeyDown};
    window.txtDetail.on.keyPress = {this, &CellKeys::txtDetail_KeyPress};
    window.txtDetail.on.keyUp = {this, &CellKeys::txtDetail_KeyUp};
    window.txtDetail.on.click = [this] { cells.click(); };
}

void CellKeys::txtDetail_KeyDown(Key &key)
{
    owesTilde = key.code == '0' && key.shift == Keys::Shift;
    if (!cells.isOpen() || (isOneOf(key.code, Keys::Back, Keys::Delete) && refusesChange("入力禁止"))) {
        key.code = Keys::None;
        return;
    }
    if (!isOneOf(key.code, Keys::ShiftKey, Keys::CtrlKey, Keys::AltKey)) {
        cells.reveal();
        const bool isUnitOpen = std::exchange(hasRefusedUnit, false);
        if (endsUnitName(key) || passesQuantityOfOne(key) || (isUnitOpen && key.code == Keys::Enter)) {
            key.code = Keys::None;
            return;
        }
    }
    if (!movesBeforeInputMethod(key)) {
        tellWayOut(key);
        keyin().Down(key);
        if (cells.isOpen() && key.code == Keys::F2)
            cells.goToEnd();
        if (!cells.isOpen() ||
            !isOneOf(key.code, Keys::Enter, Keys::Tab, Keys::Up, Keys::Down, Keys::PageUp, Keys::PageDown))
            return;
    }
    const Key pressed{std::exchange(key.code, Keys::None), key.shift};
    if (pressed.code == Keys::Enter)
        proposeUnit();
    if (hasWay(*cells.cell(), pressed))
        move(pressed);
}

void CellKeys::txtDetail_KeyPress(char16_t &character)
{
    owesTilde = false;
    const QString unrated = std::exchange(beforeRate, {});
    const bool edits = character >= Keys::Space || character == Keys::Back;
    if (character > Keys::Space && character != u'=' && cells.isInstead() && !cells.keptText().isEmpty()) {
        beep();
        character = 0;
        return;
    }
    character = cells.inFormula(character);
    if (edits)
        takeUnitBack();
    if (edits && cells.isOpen())
        notices.typedIn(cells.cell()->line);
    if (!cells.isOpen() || (edits && refusesChange(window.estTitle() + "入力")) || takesOperator(character)) {
        character = 0;
        return;
    }
    const QString before = cells.keptText();
    const bool isFirst = before.isEmpty() || (typing.InputFep && before == cells.cell()->text(panels.sheet()));
    char16_t made = 0;
    keyin().Press(character, &made);
    if (const QString remark = keyin().remark; !remark.isEmpty() && keyin().isFigureEnded()) {
        if (!unrated.isEmpty()) { // The sign belonged to a sum, not to the rate.
            cells.replaceText(unrated);
            keyin().endFigure();
        }
        notices.lastWord("入ったのは「" + cells.box().text() +
                         "」だけです。計算するときは「=」から打ってください（=3.6*2.7）");
    }
    else if (!remark.isEmpty()) {
        notices.lastWord(remark);
    }
    if (takesUnitLetter(made, isFirst ? Place::First : Place::Behind))
        character = 0;
}

// Many Japanese keyboards give no character for this key.
void CellKeys::txtDetail_KeyUp(const Key &key)
{
    if (key.code == '0' && std::exchange(owesTilde, false))
        type(u'~');
}

void CellKeys::type(char16_t character)
{
    txtDetail_KeyPress(character);
    if (character >= Keys::Space && cells.isWritable())
        cells.box().setSelText(QChar(character));
}

// Whatever else makes a cell read-only is left for the input method to tell.
bool CellKeys::refusesChange(const QString &caption)
{
    if (protection.Protect())
        return true;
    const Cell::Obstacle obstacle = cells.cell()->obstacle(panels.sheet());
    if (obstacle == Cell::Obstacle::SheetBelow)
        notices.refuse("下位項があるため入力できません", caption);
    return obstacle != Cell::Obstacle::None && obstacle != Cell::Obstacle::Other;
}

// Moving on

bool CellKeys::movesBeforeInputMethod(const Key &key) const
{
    if (isOneOf(key.code, Keys::Home, Keys::End))
        return key.shift & Keys::Ctrl && !typing.InputFep;
    if (isOneOf(key.code, Keys::Enter, Keys::Tab) && cells.holdsPrice()) // A figure has no reading to be ended.
        return true;
    const Cell &cell = *cells.cell();
    return isOneOf(key.code, Keys::Left, Keys::Right) && cell.kind == Cell::Unit &&
           cell.display == PartDisplay::Standard && (ColumnModes::unitsGoByLetter() || window.isOldStyle());
}

bool CellKeys::hasWay(const Cell &cell, const Key &key) const
{
    const int last = panels.sheet().numEnd();
    switch (key.code) {
    case Keys::Down: return cell.row < rowOf(last, Side::Cost);
    case Keys::Up:
    case Keys::Home: return cell.row > 1;
    case Keys::PageUp: return cell.line > 1;
    case Keys::End: return cell.line < last;
    default: return true;
    }
}

GridPlace CellKeys::placeAfter(const Cell &from, const Key &key)
{
    return hasWay(from, key) ? target(from, key) : GridPlace{from.row, from.col};
}

// The way is reckoned from what is stored: the text just typed may have made the line a lump sum.
void CellKeys::move(const Key &key)
{
    const Cell typed = *cells.cell();
    const bool isPrice = cells.holdsPrice();
    if (!editors.commit())
        return;
    const Cell from = isPrice ? Cell(panels.sheet(), panels.view(), typed.row, SheetTable::Price) : typed;
    if (key.shift & Keys::Shift && !isOneOf(key.code, Keys::Enter, Keys::Tab))
        return panels.select(from.line, from.line);
    const GridPlace to = target(from, key);
    panels.aim(to.row, to.col);
    editors.resume();
}

GridPlace CellKeys::target(const Cell &from, const Key &key)
{
    CursorMove cursor = cells.cursor();
    const GridPlace place{from.row, from.col};
    switch (key.code) {
    case Keys::Up: return cursor.byRows(place, -1);
    case Keys::Down: return cursor.byRows(place, 1);
    case Keys::PageUp: return cursor.byRows(place, -panels.rowsOfPage());
    case Keys::PageDown: return cursor.byRows(place, panels.rowsOfPage());
    case Keys::Home: return cursor.toRow(place, 1);
    case Keys::End: return cursor.toRow(place, rowOf(panels.sheet().numEnd(), from.side));
    default:
        const bool goesBack = key.code == Keys::Left || key.shift & Keys::Shift;
        return cursor.across(place, goesBack ? CursorMove::Back : CursorMove::Forward);
    }
}

// Units and figures

// Who writes "hon" for 本 goes on, and ends the word with Enter, though its first letters have done.
bool CellKeys::endsUnitName(const Key &key)
{
    const Cell &cell = *cells.cell();
    if (namedLine != cell.line || !cell.holdsFigure() || !cells.box().text().isEmpty()) {
        namedLine.reset();
        return false;
    }
    const bool isLetter = key.code >= 'A' && key.code <= 'Z' && !(key.shift & (Keys::Ctrl | Keys::Alt));
    if (isLetter && panels.sheet().isPercentage(cell.line, cell.side)) { // No name of it begins so: "hako" is a box.
        namedLine.reset();
        notices.refuse("単位は％になりました。ほかの単位は「表示」→「単位」で選べます", "単位");
        return true;
    }
    if (!isLetter)
        namedLine.reset();
    return isLetter || (key.code == Keys::Enter && !key.shift);
}

void CellKeys::proposeUnit()
{
    const Cell &cell = *cells.cell();
    if (cell.kind != Cell::Unit || !ColumnModes::unitsGoByLetter() || !cells.box().text().isEmpty())
        return;
    const clsEstData &sheet = panels.sheet();
    const bool hasNoneAbove = cell.side == Side::Estimate && sheet.Unit(cell.line - 1, Side::Estimate).isEmpty();
    cells.replaceText(hasNoneAbove ? window.cEst.flags.SetUnit : sheet.SetSameUnit(cell.line, cell.side));
    const QString lumpSum = window.cEst.flags.SetUnit;
    const bool isLumpSum = hasNoneAbove || (cell.side == Side::Estimate && sheet.isLumpSum(cell.line - 1, cell.side));
    if (isLumpSum) {
        cells.expectQuantity();
        tellHere("単位は「" + lumpSum + "」になりました。数量は 1 なので、次は金額です");
    }
}

// Who writes the quantity behind 式, as on paper, goes on with the amount. The second 1 is one yen.
bool CellKeys::passesQuantityOfOne(const Key &key)
{
    if (!isOneOf(key.code, Keys::Enter, Keys::Tab) || key.shift)
        return false;
    const Cell &cell = *cells.cell();
    const clsEstData &sheet = panels.sheet();
    const auto before = std::exchange(countedLine, std::nullopt);
    if (before == cell.line || !cell.holdsFigure() || cell.kind == Cell::Quantity || !cells.isWritable() ||
        !sheet.isLumpSum(cell.line, cell.side) || basQuillon::plainNumber(cells.box().text()) != "1" ||
        !cell.text(sheet).isEmpty())
        return false;
    countedLine = cell.line;
    cells.replaceText({});
    tellHere("「" + window.cEst.flags.SetUnit + "」の数量は 1 です。ここには金額を打ちます");
    return true;
}

void CellKeys::tellHere(const QString &text)
{
    notices.lastWord(text);
    notices.typedIn(cells.cell()->line);
}

// In a spreadsheet the arrows would leave the cell.
void CellKeys::tellWayOut(const Key &key)
{
    const TextBox &box = cells.box();
    const auto length = box.text().size();
    const bool isAtEdge =
        box.selLength() == length || (!box.selLength() && box.selStart() == (key.code == Keys::Left ? 0 : length));
    if (isOneOf(key.code, Keys::Left, Keys::Right) && !key.shift && isAtEdge)
        tellHere("← と → は欄の中を動きます。次の欄へは Enter、前の欄へは Shift+Enter を押します");
}

bool CellKeys::takesUnitLetter(char16_t letter, Place place)
{
    if (letter < Keys::Space || !cells.isWritable() || cells.cell()->kind != Cell::Unit ||
        !ColumnModes::unitsGoByLetter())
        return false;
    const Cell &cell = *cells.cell();
    const clsEstData &sheet = panels.sheet();
    if (sheet.isBelowPartHead() && sheet.hasSheetBelow(cell.line)) {
        cells.replaceText(cell.text(sheet));
        notices.refuse("下位項を持つ行では単位の変更はできません");
        return true;
    }
    const qsizetype position = company.UnitTable.value(0).indexOf(QChar(letter));
    if (place == Place::Behind || composedToCome > 0)
        return false; // A unit may also be written as it is, such as m2.
    if (position < 0) {
        const bool mayBegin = !typing.InputFep || !(QChar(letter).isDigit() || isKana(letter));
        if (mayBegin)
            return false;
        cells.replaceText(cell.text(sheet));
        notices.lastWord("「" + QString(QChar(letter)) + "」の単位はありません");
        beep();
        hasRefusedUnit = true;
        return true;
    }
    cells.replaceText(company.UnitTable.value(1).split(u'\t').value(position));
    if (cells.box().hasFocus()) { // A click elsewhere ends what is being composed, and has its own aim.
        namedLine = cell.line;
        move({Keys::Tab, 0});
    }
    return true;
}

// "=" begins a new figure, "*" applies the rate and "/" takes it off. In a formula they are themselves.
bool CellKeys::takesOperator(char16_t character)
{
    const Cell &cell = *cells.cell();
    if (!cell.holdsFigure() || !cells.isWritable() || window.SEE)
        return false;
    const bool isInFormula = cells.keptText().startsWith(u'=');
    if (character == u'=' && !isInFormula) {
        repeatFigure();
        return true;
    }
    if (cells.beginsFormula(character))
        return true;
    if (isInFormula || !isOneOf(character, u'*', u'/') || !basEstimate::hasRate(company))
        return false;
    beforeRate = cells.box().text();
    const Money figure = basQuillon::ToCurrency(beforeRate);
    const auto operation = character == u'*' ? basEstimate::RateUse::Multiply : basEstimate::RateUse::Divide;
    notices.endLastWord(); // It may be about the rate before.
    cells.replaceText(generalText(basEstimate::Chex(company, figure, operation, cell.column.kind)));
    keyin().endFigure();
    return true;
}

// An empty cell takes the figure above; one that is there already stays. Either is selected, so that what is typed next
// replaces it.
void CellKeys::repeatFigure()
{
    const Cell &cell = *cells.cell();
    const QString text = cells.box().text();
    const auto hold = window.cEst.lock.take(EditingLock::Typing);
    if (hold && (text.isEmpty() || text == "0")) {
        const bool lacksUnit = panels.sheet().Unit(cell.line, Side::Estimate).isEmpty();
        const Value repeated = equal(panels.sheet(), panels.view(), cell.line, cell.column, cell.side);
        panels.lineChanged(panels.sheet().id, cell.line);
        hasMadeLumpSum = lacksUnit && panels.sheet().isLumpSum(cell.line, Side::Estimate);
        cells.replaceText(repeated == Value(Money()) ? QString() : repeated.text());
    }
    cells.awaitFormula();
}

// A line whose quantity is typed behind "=" is no lump sum, although "=" alone would have made it one.
void CellKeys::takeUnitBack()
{
    if (!std::exchange(hasMadeLumpSum, false) || !cells.awaitsFormula())
        return;
    const Cell &cell = *cells.cell();
    panels.sheet().Unit(cell.line, Side::Estimate, QString());
    panels.lineChanged(panels.sheet().id, cell.line);
}
