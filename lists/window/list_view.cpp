#include "list_view.h"

#include "shell/core/books.h"
#include "shell/core/folders.h"
#include "shell/core/look.h"
#include "shell/members/server_watch.h"
#include "shell/windows/control_routines.h"

#include "platform/forms/screen.h"

#include <cmath>
#include <QScopedValueRollback>

namespace {

constexpr Twips scrollWidth = 250;
constexpr Twips narrowest = 3500;
constexpr Twips dragDistance = 60; // A hand that shakes less than this has clicked.

std::optional<Color> lockColorOf(const PickEntry &entry, const Station &here)
{
    const bool isTaken = entry.lock != PickEntry::oldCopy && EntryRules::isLocked(entry, here);
    return isTaken ? std::optional(look.LockColor) : std::nullopt;
}

}

ListView::ListView(ListFrame &window, ListAccess &way, ListRows &shown, ListActivity &doing, ListColumns &widths)
    : frame(window), EB(window.EB), access(way), rows(shown), activity(doing), columns(widths)
{
    EB.on.keyDown = {this, &ListView::eb_KeyDown};
    EB.on.keyUp = [this](const Key &key) {
        if (!isOneOf(key.code, Keys::Left, Keys::Right)) // They show the columns beyond the edge.
            EB.setLeftCol(ListColumns::Name);
    };
    EB.on.keyPress = [this](char16_t &character) {
        const char16_t typed = std::exchange(character, 0);
        if (typed > u' ')
            Keyboard::again(); // It belongs to the word, in the window that it opens.
        if (typed >= u' ')
            onType();
    };
    EB.on.mouseDown = {this, &ListView::EB_MouseDown};
    EB.on.mouseMove = {this, &ListView::EB_MouseMove};
    EB.on.mouseUp = {this, &ListView::EB_MouseUp};
    EB.on.click = [this] {
        if (LeftDown)
            onClick();
    };
    EB.on.dblClick = [this] {
        selectMarkedRow();
        if (LeftDown)
            onChoose();
    };
    frame.pctClient.on.wheel = [this](const Wheel &wheel) { basQuillon::WheelScroll(frame.EBVscroll, wheel); };
    frame.EBVscroll.on.change = {this, &ListView::EBVscroll_Change};
    frame.EBVscroll.on.scroll = frame.EBVscroll.on.change;
}

void ListView::prepare()
{
    const QScopedValueRollback quiet(drawing, true);
    rows = {};
    EB.setRows(2);
    columns.prepare();
    EB.setFixedRows(1);
    EB.setFixedCols(1);
    EB.setScrollBars(Bars::None);
    frame.EBVscroll.setMin(1);
    frame.imgEstDrag.setPicture(frame.icon());
    isPrepared = true;
}

void ListView::Form_Resize()
{
    if (resizing || frame.windowState() == WindowState::Minimised)
        return;
    const QScopedValueRollback guard(resizing, true);
    frame.MainWindow::Form_Resize();
    if (!isPrepared || EB.cols() != ListColumns::count)
        return;
    const Grid::Frozen frozen(EB);
    fitToWindow();
    if (const int room = EB.rows() - 1; room != rows.cursor().rows()) {
        rows.setRows(room);
        if (rows.fileEnd() > 0)
            pickDisp();
    }
    draw();
}

void ListView::fitToWindow()
{
    EB.setRowHeightMin(std::round(EB.font().height() * 1.2));
    EB.setRowHeights(EB.rowHeightMin());
    const auto PickRowHeight = Twips(EB.rowHeight(0));
    if (frame.windowState() == WindowState::Normal) {
        frame.setWidth(std::max(frame.width(), narrowest));
        frame.setHeight(std::max(frame.height(), 2 * PickRowHeight + 1800));
        frame.MainWindow::Form_Resize();
        frame.setHeight(frame.height() - frame.pctClient.height() + Twips(rowsFitting(PickRowHeight)) * PickRowHeight);
        frame.MainWindow::Form_Resize();
    }
    EB.setRows(rowsFitting(PickRowHeight));
    EB.setRowHeights(PickRowHeight);
    EB.setHeight(Twips(EB.rows()) * PickRowHeight);
}

void ListView::fitWidths()
{
    const bool scrolls = rows.fileEnd() > rows.cursor().rows();
    const Twips width = std::max(frame.pctClient.width() - (scrolls ? scrollWidth : 0), 0.F);
    EB.setWidth(width);
    frame.EBVscroll.place({width, 0, scrollWidth, frame.pctClient.height()});
    frame.EBVscroll.setVisible(scrolls);
    columns.fit(width, rows.highestNumber());
}

bool ListView::pickDisp(const ListRows::Motion &motion)
{
    return redisplay([&](ListFile &list) { rows.read(list, motion); });
}

void ListView::selline(Pick pick, int rowsAbove)
{
    redisplay([&](ListFile &list) { rows.readAt(list, pick, rowsAbove); });
}

void ListView::showFullList()
{
    rows.QuerySW(false);
    pickDisp();
}

void ListView::toggleExtract()
{
    rows.QuerySW(!rows.QuerySW() && rows.hasExtract());
    pickDisp();
}

void ListView::endExtract()
{
    if (rows.hasExtract())
        Extract::discard(frame.wk);
    rows.setExtract({});
}

void ListView::showAsLocked()
{
    EB.cells(EB.row(), ListColumns::Number).fore(look.LockColor);
    EB.setSelectionColor(look.LockColor);
}

void ListView::showDataFolder()
{
    frame.setCaption(frame.CaptionBase() + " (" + folders.DataPath + ')');
}

void ListView::takeFocus()
{
    if (frame.isLoaded() && frame.visible())
        tried([this] { EB.setFocus(); });
}

bool ListView::redisplay(const std::function<void(ListFile &)> &read)
{
    if (!frame.isLoaded() || !isPrepared)
        return false;
    const auto isRead = access.read("pickDisp", [&] {
        ListFile list = access.book.read();
        read(list);
        return true;
    });
    if (isRead)
        folders.DiskName[size_t(frame.wk)] = rows.header().DiskName;
    else
        rows.forget();
    draw();
    const auto marked = rows.marked();
    activity.standingNote = marked && marked->lock == PickEntry::oldCopy ? access.book.holder(*marked)
                            : !isRead && basBrisk::isServerMissing()     ? basBrisk::serverIsAway
                                                                         : QString();
    activity.MenuEnable();
    return isRead.has_value();
}

void ListView::draw()
{
    const QScopedValueRollback guard(drawing, true);
    const Grid::Frozen frozen(EB);
    const ListCursor &cursor = rows.cursor();
    const Station here = Station::here();
    for (int row = 1; row < EB.rows(); ++row) {
        const bool hasEntry = row <= rows.onScreen().size();
        const PickEntry entry = rows.onScreen().value(row - 1);
        const QStringList texts = hasEntry ? ListColumns::texts(entry) : QStringList();
        for (int column = 0; column < ListColumns::count; ++column)
            EB.setText(row, column, texts.value(column));
        const Color usual = entry.lock == PickEntry::oldCopy ? SystemColor::GreyText : 0;
        EB.cells(row, 0, row, ListColumns::count - 1).fore(usual);
        EB.cells(row, ListColumns::Number).fore(lockColorOf(entry, here).value_or(usual));
    }
    selectMarkedRow();
    fitWidths();
    frame.EBVscroll.setMax(cursor.lastTop());
    frame.EBVscroll.setLargeChange(cursor.rows());
    frame.EBVscroll.setValue(cursor.pickTop());
    frame.fileNum = cursor.fileNum();
    frame.fileEnd = rows.fileEnd();
    drawCaption();
}

void ListView::selectMarkedRow()
{
    const auto entry = rows.marked();
    const int row = entry ? std::min(rows.cursor().fileNum() - rows.cursor().pickTop() + 1, EB.rows() - 1) : 1;
    EB.setSelectionColor(lockColorOf(entry.value_or(PickEntry()), Station::here()).value_or(look.SelColor));
    EB.select(row, ListColumns::Name, row, ListColumns::count - 1);
    EB.setHighlight(entry.has_value());
}

// A list that is out of reach must not pass for an empty one.
void ListView::drawCaption()
{
    if (access.PickBlocked || !rows.isReadable())
        return frame.setCaption(frame.KindTitle() + "は開きません");
    const QString name = rows.header().DiskName;
    const QString disk = name.isEmpty() ? " (" + folders.DataPath.left(2).toUpper() + ')' : " [" + name + ']';
    const QString book = frame.BS > 0 ? books.BookTable.value(frame.BS).label : QString();
    frame.setCaption((access.book.isHeld() ? "L " : "") + frame.CaptionBase() + disk + book +
                     (rows.QuerySW() ? "<抽出>" : ""));
}

// The grid never moves its own cursor: it knows only the rows on the screen.
void ListView::eb_KeyDown(Key &key)
{
    const auto moveBy = [this](int step) { pickDisp([step](ListCursor &at) { at.moveTo(at.fileNum() + step); }); };
    if (const auto offered = std::exchange(activity.onNextEnter, nullptr); offered && key.code == Keys::Enter) {
        key.code = Keys::None;
        return activity.run(offered);
    }
    switch (key.code) {
    case Keys::Up: moveBy(-1); break;
    case Keys::Down: moveBy(1); break;
    case Keys::PageUp: pickDisp([](ListCursor &at) { at.turnPages(-1); }); break;
    case Keys::PageDown: pickDisp([](ListCursor &at) { at.turnPages(1); }); break;
    case Keys::Home: pickDisp([](ListCursor &at) { at.moveTo(1); }); break;
    case Keys::End: showNewest(); break;
    case Keys::Left: EB.setLeftCol(EB.leftCol() - 1); break;
    case Keys::Right: EB.setLeftCol(EB.leftCol() + 1); break;
    case Keys::Enter:
        if (rows.isReadable()) {
            key.code = Keys::None;
            return onChoose();
        }
        pickDisp();
        break;
    default: return;
    }
    key.code = Keys::None;
    frame.StatusDisp("");
}

// The entry that was clicked is meant, wherever another station may have moved it by now.
void ListView::EB_MouseDown(const Mouse &mouse)
{
    activity.onNextEnter = nullptr;
    const int row = std::min(EB.mouseRow(), int(rows.onScreen().size()));
    LeftDown = mouse.button == MouseButton::Left && row >= 1;
    pressed = LeftDown && row == EB.mouseRow() ? std::optional(mouse) : std::nullopt;
    if (!LeftDown && rows.isReadable())
        return selectMarkedRow();
    if (LeftDown)
        rows.markRow(row);
    pickDisp();
}

void ListView::EB_MouseMove(const Mouse &mouse)
{
    frame.StatusDisp("");
    if (!(mouse.button & MouseButton::Left) || frame.imgEstDrag.visible())
        return;
    selectMarkedRow();
    if (!pressed || EB.mouseCol() < ListColumns::Name ||
        std::hypot(mouse.x - pressed->x, mouse.y - pressed->y) < dragDistance)
        return;
    pressed.reset();
    Image &image = frame.imgEstDrag;
    image.place({mouse.x - image.width() / 2, EB.top() + EB.cellTop(), image.width(), EB.rowHeight(1)});
    image.setTag((frame.wk == DocumentKind::Estimate ? 'E' : 'B') + EB.text(EB.row(), ListColumns::Number));
    image.setVisible(true);
    image.toFront();
    EB.setHighlight(false);
    image.beginDrag();
}

void ListView::EB_MouseUp()
{
    pressed.reset();
    frame.imgEstDrag.setVisible(false);
    selectMarkedRow();
}

void ListView::EBVscroll_Change()
{
    if (!drawing)
        pickDisp([top = frame.EBVscroll.value()](ListCursor &at) { at.scrollTo(top); });
}
