#include "jump_panel.h"

#include "document/data/section_numbers.h"
#include "document/view/rows.h"
#include "input/clsKeyin.h"
#include "shell/core/typing.h"

#include <algorithm>

namespace {

constexpr Twips buttonWidth = 1050;
constexpr Twips buttonHeight = 795;
constexpr int keypad[4][3] = {{7, 8, 9}, {4, 5, 6}, {1, 2, 3}, {0, 10, 11}};
const QString keysOfButtons = "0123456789,.";

struct Neighbours {
    int left, right, up, down;
};
// clang-format off
constexpr Neighbours neighbours[] = {{ 9, 10,  1, 9}, {11, 2, 4,  0}, {1, 3, 5, 10}, {2,  4, 6, 11},
                                     { 3,  5,  7, 1}, { 4, 6, 8,  2}, {5, 7, 9,  3}, {6,  8, 10, 4},
                                     { 7,  9, 11, 5}, { 8, 0, 0,  6}, {0, 11, 2, 7}, {10, 1, 3,  8}};
// clang-format on

// The line that a number of a position names; with NumberSkip only lines with sub-items are counted.
struct Named {
    int line;
    bool exactly;
};
Named lineNamed(const clsEstData &sheet, int number)
{
    if (!sheet.father->flags.NumberSkip)
        return {std::min(number, sheet.numEnd()), number <= sheet.numEnd()};
    for (int line = 1; line <= sheet.numEnd(); ++line)
        if (sheet.sNum(line) >= number)
            return {line, sheet.sNum(line) == number};
    return {sheet.numEnd(), false};
}

}

JumpPanel::JumpPanel(const EstimateParts &parts, Editors &boxes, FormerText &formerText, Descent &down)
    : EstimateParts(parts), editors(boxes), former(formerText), descent(down)
{
    window.keyPreview = true;
    window.on.keyDown = {this, &JumpPanel::form_KeyDown};
    window.menus.mnuMoveTo.on.click = [this] { MoveToDsp(); };
    openOnRightButton(window.pctClient);
    openOnRightButton(window.pctStatus);

    for (Button3D &button : sscGoWhere.each())
        button.takesNoFocus = true;
    sscGoWhere.on.mouseDown = [this](int button) { highlight(button); };
    sscGoWhere.on.click = {this, &JumpPanel::press};
    txtMoveTo.on.gotFocus = txtMoveTo.on.lostFocus = {this, &JumpPanel::followView};
    txtMoveTo.on.click = [] { keyin().MouseClick(); };
    txtMoveTo.on.keyDown = {this, &JumpPanel::txtMoveTo_KeyDown};
    txtMoveTo.on.keyPress = {this, &JumpPanel::txtMoveTo_KeyPress};
    cmdMoveOk.on.click = {this, &JumpPanel::cmdMoveOk_Click};
    cmdMoveEsc.on.click = [this] { setView(View::Buttons); };
    window.mdiMove.on.click = window.mdiMove.on.gotFocus = [this] { txtMoveTo.setFocus(); };
    window.mdiMove.on.mdiClose = [this] { press(Stay); };
    window.mdiMove.on.deactivate = {this, &JumpPanel::mdiMove_Deactivate};
}

void JumpPanel::openOnRightButton(Control &control)
{
    control.on.mouseDown = [this, &control](const Mouse &mouse) {
        if (mouse.button == MouseButton::Right)
            openAt(control, mouse);
    };
}

void JumpPanel::MoveToDsp(std::optional<QPointF> centre)
{
    if (!runner.mayRun({.name = "MoveToDsp", .changes = false, .right = std::nullopt}))
        return;
    former.escape();
    tellTyped();
    if (panels.isOnSheet()) {
        const int line = std::min(panels.line(), panels.sheet().numEnd());
        panels.aim(line == panels.line() ? panels.grid().row() : rowOf(line), std::max(panels.grid().col(), 1));
        panels.select(line, line);
    }
    layOut(centre);
    offer();
    highlight(likeliest());
    window.mdiMove.setVisible(true);
    window.mdiMove.toFront();
    setView(View::Buttons);
    notices.hint("移動先を選んでください");
}

void JumpPanel::tellTyped()
{
    const FormerText::Entry *const typed = former.escapedHere();
    if (!typed)
        return;
    const auto yen = [](const FormerText::Totals &totals) { return format(totals.cover, "#,##0") + "円"; };
    const bool isTax = typed->place.sheet == coverPanel && typed->totals != typed->totalsBefore;
    notices.lastWord(
        (typed->now.isEmpty() ? "欄は空になりました。" : "欄は「" + typed->now + "」になりました。") +
        (isTax ? "合計は " + yen(typed->totalsBefore) + "から " + yen(typed->totals) + "になりました。" : QString()) +
        "元に戻すには Ctrl+Z を押します");
}

QString JumpPanel::slip() const
{
    const FormerText::Entry *const typed = former.escaped();
    if (!typed)
        return {};
    const auto &[before, now] = std::tie(typed->before, typed->now);
    if (typed->kind == FormerText::Price && before.isEmpty() && now.size() == 1) // Nothing costs so little.
        return (typed->place.sheet == coverPanel ? "金額は「" : "単価は「") + now + "」だけです。";
    const bool isShort = !now.isEmpty() && now.size() <= 3 && before.size() > now.size();
    const bool mayBe =
        typed->kind == FormerText::Text ? isShort || typed->totals != typed->totalsBefore : !before.isEmpty();
    return !mayBe             ? QString()
           : before.isEmpty() ? "欄は「" + now + "」になったままです。"
                              : "「" + before + "」は「" + now + "」に変わったままです。";
}

void JumpPanel::hide()
{
    if (!window.mdiMove.visible())
        return;
    window.defaultButton = nullptr;
    letGoOfBox();
    if (window.mdiMove.contains(window.activeControl()))
        panels.restFocus();
    window.mdiMove.setVisible(false);
    panels.unselect();
    notices.hint("");
}

// A click into another panel ends the choice: keys would otherwise reach neither the buttons nor a cell.
void JumpPanel::mdiMove_Deactivate()
{
    if (!window.mdiMove.visible() || window.mdiMove.contains(window.activeControl()))
        return;
    hide();
    editors.followFocus();
}

void JumpPanel::layOut(std::optional<QPointF> centre)
{
    MDIchild &frame = window.mdiMove;
    frame.setBorderStyle(mdBorder::固定);
    frame.setIcon(window.icon());
    const Twips width = frame.width() - frame.scaleWidth() + 3 * buttonWidth;
    const Twips height = frame.height() - frame.scaleHeight() + 4 * buttonHeight;
    const QPointF middle = centre.value_or(QPointF(window.innerWidth(), window.innerHeight()) / 2);
    const double left = std::min(middle.x() - width / 2, window.innerWidth() - width);
    const double top =
        std::min(std::max(middle.y() - height / 2, double(window.pctClient.top())), window.innerHeight() - height);
    frame.place({std::max(left, 0.0), std::max(top, 0.0), width, height});
    const Twips inset = frame.scaleLeft() + 150;
    const Twips across = 3 * buttonWidth - 300;
    Label1.place({inset, frame.scaleTop() + 300, across, 360});
    txtMoveTo.place({inset, frame.scaleTop() + 900, across, 480});
    cmdMoveOk.place({inset, frame.scaleTop() + 1800, across / 2 - 60, 420});
    cmdMoveEsc.place({inset + across / 2 + 60, frame.scaleTop() + 1800, across / 2 - 60, 420});
    for (int row = 0; row < 4; ++row)
        for (int col = 0; col < 3; ++col)
            sscGoWhere[keypad[row][col]].place({frame.scaleLeft() + Twips(col) * buttonWidth,
                                                frame.scaleTop() + Twips(row) * buttonHeight, buttonWidth,
                                                buttonHeight});
}

void JumpPanel::offer()
{
    const int level = panels.isOnSheet() ? panels.sheet().mLebel() : 0;
    sscGoWhere[Next].setEnabled(level > 0);
    sscGoWhere[Up].setEnabled(level > 0);
    sscGoWhere[Previous].setEnabled(level > 0 && panels.ownLine() > 1);
    sscGoWhere[Down].setEnabled(panels.isOnSheet() && level + 1 < cEst.flags.EstDepth);
    sscGoWhere[Back].setEnabled(!panels.PrePosList.isEmpty());
}

JumpPanel::Go JumpPanel::likeliest() const
{
    if (!panels.isOnSheet())
        return Items;
    const clsEstData &sheet = panels.sheet();
    const int line = panels.line();
    if (sheet.hasSheetBelow(line))
        return Down;
    if (sheet.mLebel() > 0)
        return Next;
    return sheet.LTotal(line, Side::Estimate) == 0 && sheet.LTotal(line, Side::Cost) == 0 ? Down : Face;
}

void JumpPanel::highlight(int chosen)
{
    GoIndex = chosen;
    digit.reset();
    for (Button3D &button : sscGoWhere.each()) {
        const bool isChosen = button.index() == chosen;
        button.setFont({.name = "ＭＳ Ｐゴシック", .size = 9, .bold = isChosen});
        button.setBevel(isChosen ? 3 : 1);
        button.setBackColor(isChosen ? rgb(214, 228, 245) : SystemColor::Face);
    }
}

void JumpPanel::press(int button)
{
    if (!window.mdiMove.visible() || !sscGoWhere[button].enabled())
        return;
    if (button == Number)
        return setView(View::NumberEntry);
    // In other programs Escape takes back what was typed, and who presses it twice wants to be sure of that.
    const QString mistaken = button == Return ? slip() : QString();
    if (!mistaken.isEmpty() && !notices.confirmLoss(mistaken + "\rこのまま閉じますか"))
        return press(Stay);
    hide();
    editors.resume();
    EstimateMenus &menus = window.menus;
    switch (button) {
    case Return: return menus.mnuReturn.click();
    case Face: return menus.mnuFace.click();
    case Down: return menus.mnuDown.click();
    case Previous: return menus.mnuBefore.click();
    case Next: return menus.mnuNext.click();
    case Items: return menus.mnuItem.click();
    case Up: return menus.mnuUP.click();
    case Print: return menus.mnuPrint.click();
    case Back: return menus.mnuPrePos.click();
    case Last: return menus.mnuEnd.click();
    }
}

void JumpPanel::typeAnew(const QList<Editors::Stroke> &strokes)
{
    notices.endLastWord();
    press(Stay);
    editors.typeAnew(strokes);
}

// Behind the buttons the box keeps the focus, and takes their keys.
void JumpPanel::setView(View view)
{
    const bool entry = view == View::NumberEntry;
    for (Button3D &button : sscGoWhere.each())
        button.setVisible(!entry);
    for (Control *control : std::initializer_list<Control *>{&Label1, &cmdMoveOk, &cmdMoveEsc})
        control->setVisible(entry);
    window.defaultButton = entry ? &cmdMoveOk : nullptr;
    if (entry)
        txtMoveTo.toFront();
    else
        txtMoveTo.toBack();
    txtMoveTo.setFocus();
    txtMoveTo.selectAll();
    followView();
}

// The input method serves the box only while a position is typed into it.
void JumpPanel::followView()
{
    if (keyin().isSuspended() && !txtMoveTo.hasFocus())
        return;
    if (isEnteringNumber() && txtMoveTo.hasFocus())
        keyin().GotFocus(txtMoveTo, {.mode = FieldMode::Alphanumeric});
    else
        letGoOfBox();
}

void JumpPanel::letGoOfBox()
{
    if (typing.InputControl == &txtMoveTo)
        keyin().LostFocus();
}

void JumpPanel::form_KeyDown(Key &key)
{
    if (key.code != Keys::Escape)
        return;
    key.code = Keys::None;
    if (cEst.lock.isHeld())
        cEst.flags.Esc = true;
    else if (!window.mdiMove.visible())
        MoveToDsp();
    else if (isEnteringNumber())
        setView(View::Buttons);
    else
        press(Return);
}

void JumpPanel::txtMoveTo_KeyDown(Key &key)
{
    pressed = key;
    if (isEnteringNumber())
        return keyin().Down(key);
    switch (const Neighbours &next = neighbours[GoIndex]; key.code) {
    case Keys::Left: highlight(next.left); break;
    case Keys::Right: highlight(next.right); break;
    case Keys::Up: highlight(next.up); break;
    case Keys::Down: highlight(next.down); break;
    case Keys::Enter: press(GoIndex); break;
    default: return;
    }
    key.code = Keys::None;
}

// No button has a letter, so it can only begin the right text. A digit may begin the right figure.
void JumpPanel::txtMoveTo_KeyPress(char16_t &typed)
{
    const Editors::Stroke stroke{pressed, typed};
    typed = digitOfKana(typed).unicode();
    if (isEnteringNumber())
        return keyin().Press(typed);
    const FormerText::Entry *const here = former.escapedHere();
    const bool isText = here && here->kind == FormerText::Text;
    const int button = int(keysOfButtons.indexOf(QChar(typed)));
    if (button < 0 && !(isText && typed > Keys::Space))
        return;
    typed = 0;
    if (button < 0)
        return typeAnew({stroke});
    if (digit)
        return typeAnew({*digit, stroke});
    highlight(button);
    if (!here || isText || slip().isEmpty())
        return press(button);
    digit = stroke;
    notices.lastWord(slip() + "数字を続けて打つと、そこを打ち直します。Enter で「" + sscGoWhere[button].caption() +
                     "」に進みます");
}

void JumpPanel::cmdMoveOk_Click()
{
    const QString text = txtMoveTo.text().trimmed().toUpper();
    if (text.isEmpty())
        return setView(View::Buttons);
    const QList<int> position = basEstimate::Str2Arr(basEstimate::SecNumConv(text, basEstimate::Numbering::Digits));
    if (position.isEmpty())
        return cmdMoveOk.setFocus();
    runner.run({.name = "cmdMoveOk_Click",
                .changes = false,
                .right = std::nullopt,
                .whenBusy = {"保存ができないので移動できません", "移動"}},
               [&] {
                   hide();
                   walk(position.mid(1));
               });
}

// Opens only sheets that exist, and ends with the cursor on the line from which there is no way on. A number beyond
// the last line leads to that line, and the next number counts in the same sheet.
void JumpPanel::walk(const QList<int> &position)
{
    Descent::Below reached{0, 0};
    int cursor = 0;
    for (const int number : position) {
        const clsEstData &sheet = cEst.estm(reached.sheet);
        const Named named = lineNamed(sheet, number);
        const auto next = named.exactly && sheet.hasSheetBelow(named.line)
                              ? descent.below(reached.sheet, reached.part, named.line)
                              : std::nullopt;
        cursor = next ? 0 : std::max(named.line, 1);
        if (next)
            reached = *next;
        else if (named.exactly || cEst.flags.NumberSkip)
            break;
    }
    descent.present(reached, reached.sheet == 0 ? 0 : panels.DetailOpen());
    if (cursor > 0)
        panels.aim(rowOf(cursor));
}
