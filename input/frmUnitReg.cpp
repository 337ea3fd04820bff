#include "frmUnitReg.h"

#include "clsKeyin.h"

#include "shell/config/loaded_tables.h"
#include "shell/config/printers.h"
#include "shell/config/ready_printer.h"
#include "shell/core/company.h"
#include "shell/core/look.h"
#include "shell/core/membership.h"
#include "shell/core/typing.h"
#include "shell/files/section_files.h"
#include "shell/members/members.h"
#include "shell/text/text_conversion.h"
#include "shell/windows/screen_font.h"
#include "shell/windows/window_place.h"

#include "platform/dialogs/dialogs.h"
#include "platform/print/print_job.h"
#include "platform/system/system.h"

#include <cmath>

using namespace basQuillon;

namespace {

const QString placeSection = "[単位表]";
constexpr Color grey = 0xC0C0C0;
constexpr int columns = UnitMatrix::columns;
constexpr int rows = UnitMatrix::rows;

bool storesStrings()
{
    return leadingNumber(company.UnitTable.value(2)) > 0;
}

}

frmUnitReg::frmUnitReg() : Form("frmUnitReg", "単位設定", 9180, 5400, Border::Dialog)
{
    wireMatrix();
    wireEditor();
    optOneLetter.on.click = &frmUnitReg::optOneLetter_Click;
    optOneLetter.on.gotFocus = [this] {
        if (optOneLetter.value())
            pctUnitMx.setFocus();
    };
    optString.on.click = &frmUnitReg::optString_Click;
    txtUnitAuto.selectAllOnFocus();
    txtUnitAuto.on.change = [this] {
        if (!txtUnitAuto.text().isEmpty())
            cmdOk.setEnabled(true);
    };
    cmdOk.on.click = &frmUnitReg::cmdOk_Click;
    cmdEsc.on.click = [this] { unload(); };
    cmdReset.on.click = &frmUnitReg::cmdReset_Click;
    cmdPrint.on.click = &frmUnitReg::cmdPrint_Click;
}

void frmUnitReg::edit(Form &father, DocumentKind kind)
{
    wk = kind;
    setIcon(father.icon());
    showModal();
    unload();
}

void frmUnitReg::onLoad()
{
    Font drawn = pctUnitMx.font();
    const double designed = font().size;
    ApplyUserFont(*this);
    drawn.size *= font().size / designed; // The units fill their cells as before.
    pctUnitMx.setFont(drawn);
    FormLoad(*this, placeSection);
    setInnerSize(Twips(innerSize().width()), pctUnitMx.top() + pctUnitMx.height() + 1.5f * pctStatus.height());
    centre();
    StatusMessage(*this, "");

    units = UnitMatrix(company.UnitTable);
    shpCsr.setDrawMode(DrawMode::NotXor);
    DrawUnitMatrix();
    moveCursor(0);
    (storesStrings() ? optString : optOneLetter).setValue(true);
}

void frmUnitReg::onUnload(bool &)
{
    if (txtUnit.visible())
        keyin().LostFocus();
    FormSave(*this, placeSection);
}

// ------------------------------------------------------------------------------------------------ the matrix

void frmUnitReg::wireMatrix()
{
    pctUnitMx.on.mouseDown = &frmUnitReg::pctUnitMx_MouseDown;
    pctUnitMx.on.keyDown = &frmUnitReg::pctUnitMx_KeyDown;
    pctUnitMx.on.dblClick = &frmUnitReg::openEditor;
    pctUnitMx.on.gotFocus = [this] {
        pctStatus.fit(false);
        StatusMessage(*this, "単位の選択");
    };
}

// The grey bands at the top and at the left are half a cell wide.
QPointF frmUnitReg::pointAt(double column, double row) const
{
    const QSizeF inner = pctUnitMx.innerSize();
    return {column * inner.width() / (columns + 0.5), row * inner.height() / (rows + 0.5)};
}

Place frmUnitReg::placeInCell(double left, double top, double width, double height) const
{
    const QPointF corner = pointAt(unitCursor / rows + left, unitCursor % rows + top);
    const QPointF size = pointAt(width, height);
    return {corner.x(), corner.y(), size.x(), size.y()};
}

void frmUnitReg::DrawUnitMatrix()
{
    const auto line = [this](QPointF from, QPointF to, Color color) {
        pctUnitMx.line(from.x(), from.y(), to.x(), to.y(), color);
    };
    const auto write = [this](QPointF at, const QString &text) {
        pctUnitMx.currentX = at.x();
        pctUnitMx.currentY = at.y();
        pctUnitMx.print(text);
    };
    const QPointF band = pointAt(0.5, 0.5);
    const QPointF end = pointAt(columns + 0.5, rows + 0.5);
    pctUnitMx.clear();
    pctUnitMx.box(0, 0, end.x(), band.y(), grey, Surface::Paint::Filled);
    pctUnitMx.box(0, 0, band.x(), end.y(), grey, Surface::Paint::Filled);
    line({0, 0}, {end.x(), 0}, Black);
    line({0, 0}, {0, end.y()}, Black);
    for (int row = 0; row < rows; ++row) {
        line(pointAt(0, row + 0.5), pointAt(columns + 0.5, row + 0.5), Black);
        line(pointAt(0.5, row + 0.9), pointAt(columns + 0.5, row + 0.9), grey);
    }
    for (int column = 0; column < columns; ++column) {
        line(pointAt(column + 0.5, 0), pointAt(column + 0.5, rows + 0.5), Black);
        for (int row = 0; row < rows; ++row) {
            write(pointAt(column + 0.6, row + 0.55), UnitMatrix::label(column * rows + row));
            write(pointAt(column + 0.6, row + 1), units.unitCells[column * rows + row]);
        }
    }
}

void frmUnitReg::moveCursor(int cell)
{
    unitCursor = (cell + UnitMatrix::cells) % UnitMatrix::cells;
    shpCsr.place(placeInCell(0.5, 0.9, 1, 0.6));
}

void frmUnitReg::pctUnitMx_MouseDown(const Mouse &mouse)
{
    const QPointF cell = pointAt(1, 1);
    const int column = int(std::floor(mouse.x / cell.x() - 0.5));
    const int row = int(std::floor(mouse.y / cell.y() - 0.5));
    if (mouse.button == MouseButton::Left && column >= 0 && column < columns && row >= 0 && row < rows)
        moveCursor(column * rows + row);
}

void frmUnitReg::pctUnitMx_KeyDown(Key &key)
{
    switch (key.code) {
    case Keys::Left: moveCursor(unitCursor - rows); break;
    case Keys::Right: moveCursor(unitCursor + rows); break;
    case Keys::Up: moveCursor(unitCursor - 1); break;
    case Keys::Down: moveCursor(unitCursor + 1); break;
    case Keys::Enter: openEditor(); break;
    default: return;
    }
    key.code = Keys::None;
}

// ------------------------------------------------------------------------------------------------ editing a cell

void frmUnitReg::wireEditor()
{
    txtUnit.on.gotFocus = &frmUnitReg::txtUnit_GotFocus;
    txtUnit.on.keyDown = &frmUnitReg::txtUnit_KeyDown;
    txtUnit.on.keyPress = [](char16_t &character) { keyin().Press(character); };
    txtUnit.on.click = [] { keyin().MouseClick(); };
    txtUnit.on.lostFocus = &frmUnitReg::txtUnit_LostFocus;
}

void frmUnitReg::openEditor()
{
    if (UnitMatrix::isBlank(unitCursor))
        return;
    editedCell = unitCursor;
    txtUnit.place(placeInCell(0.55, 0.95, 0.9, 0.5));
    txtUnit.setText(units.unitCells[editedCell]);
    txtUnit.setVisible(true);
    txtUnit.setFocus();
}

void frmUnitReg::txtUnit_GotFocus()
{
    shpCsr.setVisible(false);
    cancelButton = nullptr;
    members.ProtectPath = Right::EditUnits(wk);
    keyin().GotFocus(txtUnit, {.mode = FieldMode::Ime, .readOnly = ChergeProtect() == Access::Refused});
    StatusMessage(*this, "単位の入力");
}

void frmUnitReg::txtUnit_KeyDown(Key &key)
{
    keyin().Down(key);
    const bool readingEnded = txtUnit.imeMode() == Ime::Off || txtUnit.text().size() == keyin().Leng;
    if (key.code == Keys::Escape)
        txtUnit.setText(units.unitCells[editedCell]);
    else if (key.code != Keys::Enter || !readingEnded)
        return;
    pctUnitMx.setFocus();
    key.code = Keys::None;
}

void frmUnitReg::txtUnit_LostFocus()
{
    keyin().LostFocus();
    takeUnit();
    txtUnit.setVisible(false);
    shpCsr.setVisible(true);
    cancelButton = &cmdEsc;
}

void frmUnitReg::takeUnit()
{
    const QString unit = txtUnit.text().trimmed();
    if (!txtUnit.visible() || unit == units.unitCells[editedCell])
        return;
    units.unitCells[editedCell] = unit;
    cmdOk.setEnabled(true);
    DrawUnitMatrix();
}

// ------------------------------------------------------------------------------------------------ the commands

void frmUnitReg::optOneLetter_Click()
{
    pctUnitMx.setEnabled(true);
    pctUnitMx.setFocus();
    txtUnitAuto.setEnabled(false);
    shpCsr.setFillColor(Black);
}

void frmUnitReg::optString_Click()
{
    if (txtUnitAuto.text().isEmpty())
        txtUnitAuto.setText(storesStrings() ? company.UnitTable[2] : QString::number(typing.ExwInp));
    txtUnitAuto.setEnabled(true);
    txtUnitAuto.setFocus();
    pctUnitMx.setEnabled(false);
    shpCsr.setFillColor(grey);
}

void frmUnitReg::cmdOk_Click()
{
    takeUnit();
    if (!units.canBeStored()) {
        moveCursor(units.firstUnit());
        msgBox("最初の単位は [ ［ ; で始めることができません", Msg::Exclamation, "単位表");
        return;
    }
    const QString letters = QString::number(std::max(0, int(leadingNumber(Z2A(txtUnitAuto.text())))));
    company.UnitTable = units.table(optString.value() ? letters : "0");
    exSave(MemberFileName(), "単位", company.UnitTable);
    forgetSections();
    unload();
}

void frmUnitReg::cmdReset_Click()
{
    if (ChergeProtect("単位の登録", Right::EditUnits(wk)) == Access::Refused)
        return;
    if (!askOkCancel("単位表の設定を最初の状態の戻しますか", Msg::Question, "単位表の初期化"))
        return;
    units = UnitMatrix(builtInUnits());
    txtUnit.setText(units.unitCells[editedCell]);
    DrawUnitMatrix();
    cmdOk.setEnabled(true);
}

void frmUnitReg::cmdPrint_Click()
{
    takeUnit();
    PrinterSelect();
    if (!askOkCancel("単位表を印刷します\r\n" + printer.deviceName(), Msg::Question, "単位表"))
        return;
    const auto ready = readyPrinter(printer);
    if (!ready)
        return;
    Page page = printer.blankPage();
    units.print(page, {.name = look.PrintFont.name, .size = look.PrintFont.size});
    PrintJob job(ready->printer, "単位表");
    job.add(page);
    job.finish();
}
