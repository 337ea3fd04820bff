// The document window without its parts: the document, what it was opened with, and the table of its controls.
// The document holds the truth; controls only show it, and nothing is read back from them.
#pragma once

#include "estimate_menus.h"

#include "controls/mdi/MDIchild.h"
#include "document/file/stored_estimate.h"
#include "document/peers/document_window.h"
#include "platform/controls/figures.h"
#include "platform/controls/label.h"
#include "platform/controls/outline.h"
#include "platform/controls/text_box.h"
#include "platform/controls/timer.h"
#include "platform/grid/grid.h"
#include "shell/windows/main_window.h"

constexpr int coverPanel = -1; // where the number of a detail panel is due
constexpr int usualStampSlots = 3;

class EstimateWindow : public MainWindow, public HasRelatives {
    static inline const Extra hidden{.visible = false};
    static inline const Extra flat{.tabStop = false, .border = 0};
    static inline const Extra cellBox{.visible = false, .border = 0};

public:
    EstimateWindow() : MainWindow("frmEstimate", "見積書", 15675, 10830) {}

    StoredEstimate cEst;
    DocumentToOpen source;
    bool SEE = false;      // opened from the list of references
    QString lockedBecause; // "佐藤が開いています", where the reason is known
    QString becauseLocked() const { return lockedBecause.isEmpty() ? QString() : '\r' + lockedBecause; }

    const QString &estTitle() const { return cEst.flags.estTitle; }
    DocumentKind wk() const { return source.id.wk; }
    bool isOldStyle() const { return cEst.ex == 0; }

    enum Tool { Face, Items, Object, Site, Customer, Tree, Cost, Prices, Process, Orders, Print, Total };

    // clang-format off
    EstimateMenus   menus      {*this};

    Array<Button>   btnEstm    {toolBox,     "btnEstm",     {{Face,     {}, "表紙",   tool("cover")},    {Items,   {}, "内訳書", tool("breakdown")},
                                                             {Object,   {}, "物件",   tool("object")},   {Site,    {}, "工事",   tool("site")},
                                                             {Customer, {}, "顧客",   tool("customer")}, {Tree,    {}, "ﾂﾘｰ",    tool("tree")},
                                                             {Cost,     {}, "原価",   tool("cost")},     {Prices,  {}, "単価",   tool("prices")},
                                                             {Process,  {}, "工程表", tool("schedule")}, {Orders,  {}, "発注書", tool("order")},
                                                             {Print,    {}, "印刷",   tool("print")},    {Total,   {}, "合計",   tool("total")}}};
    Button          btnReturn  {toolBox,     "btnReturn",   {}, "復帰", tool("return")};

    PictureBox      pctTree    {this,        "pctTree",     {0, 0, 2500, 6000}, "", {.visible = false, .border = 0}};
    Outline         EstTree    {pctTree,     "EstTree",     {0, 0, 2500, 6000}, "", {.tabStop = false}};
    Label           TreeGrip   {pctTree,     "TreeGrip",    {}, "", {.transparent = true, .pointer = Pointer::SizeWE}};
    PictureBox      TreeBorder {this,        "TreeBorder",  {2500, 0, 30, 6000}, "", {.visible = false, .border = 0, .pointer = Pointer::SizeWE, .back = 0xC0C0C0}};

    MDIchild        mdiFace    {pctClient,   "mdiFace",     {0, 0, 10000, 7500}, "表紙", hidden};
    Array<MDIchild> mdiDetail  {pctClient,   "mdiDetail",   {{0, {   0,    0, 10000, 5000}, "", hidden}, {1, { 410,  410, 10000, 5000}, "", hidden},
                                                             {2, { 820,  820, 10000, 5000}, "", hidden}, {3, {1230, 1230, 10000, 5000}, "", hidden}}};
    Array<Grid>     DB         {pctClient,   "DB",          {{0, {}, "", flat, mdiDetail[0]}, {1, {}, "", flat, mdiDetail[1]},
                                                             {2, {}, "", flat, mdiDetail[2]}, {3, {}, "", flat, mdiDetail[3]}}};
    Array<TextBox>  txtDetail  {pctClient,   "txtDetail",   {{0, {}, "", cellBox, DB[0]}, {1, {}, "", cellBox, DB[1]},
                                                             {2, {}, "", cellBox, DB[2]}, {3, {}, "", cellBox, DB[3]}}};

    MDIchild        mdiAmount  {this,        "mdiAmount",   {8700, 780, 3105, 1350}, "合計", {.visible = false, .tabStop = false}};
    Grid            amount     {mdiAmount,   "amount",      {90, 330, 2910, 900}, "", flat};
    Button          cmdRecalc  {amount,      "cmdRecalc",   {0, 0, 600, 200}, "検算", {.tabStop = false}};
    ::Line          linInter   {amount,      "linInter",    0, 0, 600, 0};

    MDIchild        mdiMove    {this,        "mdiMove",     {0, 0, 3200, 3600}, "移動", {.visible = false, .tabStop = false}};

    Timer           timFileSave{this,        "timFileSave", 1000, false};
    Timer           timDelay   {this,        "timDelay",    1000, false};
    // clang-format on

    MDIchild &frameOf(int panel) { return panel == coverPanel ? mdiFace : mdiDetail[panel]; }

    QPointF pointOf(const Control &control, const Mouse &mouse) const // in the window
    {
        QPointF point(mouse.x, mouse.y);
        for (const Control *inner = &control; inner != this; inner = inner->container())
            point += QPointF(inner->left(), inner->top());
        return point;
    }

    virtual void keepLayout() = 0; // before a save: the places of window and panels go into the document

    using MainWindow::freeArea;
    using MainWindow::loadPlace;
    using MainWindow::savePlace;
};
