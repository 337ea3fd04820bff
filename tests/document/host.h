// A small window around a document: four detail panels, the totals, and what the user's window does to keep them in
// step.
#pragma once

#include "document/file/stored_estimate.h"
#include "document/view/outline_view.h"
#include "document/view/sheet_view.h"
#include "document/view/totals_panel.h"
#include "platform/controls/buttons.h"

class frmHost : public Form {
    static inline const Extra hidden{.visible = false}, flat{.border = 0};

public:
    frmHost() : Form("frmHost", "見積書", 19200, 12000)
    {
        cEst.MaxDetail = 3;
        cEst.panels = &sheets;
        cEst.rows = &items;
        mdiDetail.on.resize = [this](int panel) {
            if (!sheets.mdiDetailOff)
                sheets.ScrollBarsView(panel);
        };
        mdiDetail.on.vScrollChange = {&sheets, &SheetView::scrollGrid};
        mdiDetail.on.hScrollChange = {&sheets, &SheetView::scrollGrid};
        DB.on.scroll = {&sheets, &SheetView::scrollBars};
        mdiAmount.on.resize = [this] {
            cmdRecalc.place({0, 0, Twips(amount.colWidth(0)), Twips(amount.rowHeight(0))});
        };
        mdiAmount.setBorderStyle(mdBorder::固定);
    }

    void open(int panel, int sheet, const Place &place)
    {
        cEst.Ewn(panel).nephew = sheet;
        cEst.Ewn(panel).Bpos = cEst.estm(sheet).Bpos();
        mdiDetail[panel].place(place);
        mdiDetail[panel].setVisible(true);
        sheets.DetailFormat(panel);
        sheets.DetailDisp(panel);
        mdiDetail[panel].toFront();
        totals.AmountFormat(panel);
    }

    StoredEstimate cEst;

    // clang-format off
    PictureBox      pctClient {this,      "pctClient", {0, 0, 19200, 12000}, "", {.border = 0, .back = SystemColor::Shadow}};
    Array<MDIchild> mdiDetail {pctClient, "mdiDetail", {{0, {}, "", hidden}, {1, {}, "", hidden}, {2, {}, "", hidden}, {3, {}, "", hidden}}};
    Array<Grid>     DB        {pctClient, "DB",        {{0, {}, "", flat, mdiDetail[0]}, {1, {}, "", flat, mdiDetail[1]},
                                                        {2, {}, "", flat, mdiDetail[2]}, {3, {}, "", flat, mdiDetail[3]}}};
    Array<TextBox>  txtDetail {pctClient, "txtDetail", {{0, {}, "", hidden, DB[0]}, {1, {}, "", hidden, DB[1]},
                                                        {2, {}, "", hidden, DB[2]}, {3, {}, "", hidden, DB[3]}}};
    MDIchild        mdiAmount {this,      "mdiAmount", {8700, 780, 3105, 1350}, "合計"};
    Grid            amount    {mdiAmount, "amount",    {90, 330, 2910, 900}, "", {.border = 0}};
    Button          cmdRecalc {amount,    "cmdRecalc", {0, 0, 600, 200}, "検算"};
    Line            linInter  {amount,    "linInter",  0, 0, 600, 0};

    Outline         EstTree   {this,      "EstTree",   {0, 0, 2500, 12000}, "", {.visible = false}};

    OutlineView items  {cEst, EstTree};
    SheetView   sheets {cEst, {pctClient, mdiDetail, DB, txtDetail}};
    TotalsPanel totals {cEst, {mdiAmount, amount, linInter}};
    // clang-format on
};

// A breakdown of three lines: an ordinary sheet of `lines` lines with subtotals and one more level below its first
// line, a head of three parts with a sheet below it, and a line without items.
struct Sample {
    Sample(StoredEstimate &document, int lines)
    {
        clsEstData &top = document.estm(0);
        for (int column = 0; const int width : {4, 16, 14, 3, 8, 10, 12, 8})
            top.colW(column++, width);
        const QStringList works{"仮設工事", "内装仕上工事", "諸経費"};
        for (int line = 1; line <= 3; ++line) {
            top.Name(line, Side::Estimate, works[line - 1]);
            top.Unit(line, Side::Estimate, "式");
        }
        top.price(3, Side::Estimate, 350'000);
        top.price(3, Side::Cost, 280'000);
        fill(document, detail = document.ItemPush(0, 1), lines);
        document.estm(detail).Unit(1, Side::Estimate, "式");
        fill(document, deeper = document.ItemPush(detail, 1), 12);

        head = document.ItemPush(0, 2);
        clsEstData &parts = document.estm(head);
        parts.hBui(PartMark::Head);
        document.keepHeader(head);
        for (int line = 1; line <= 3; ++line) {
            parts.Name(line, Side::Estimate, QStringList{"１階", "２階", "３階"}[line - 1]);
            parts.Unit(line, Side::Estimate, "式");
        }
        byPart = document.ItemPush(head, 1);
        clsEstData &sheet = document.estm(byPart);
        for (int line = 1; line <= 8; ++line) {
            sheet.Name(line, Side::Estimate, names[line]);
            sheet.Unit(line, Side::Estimate, "㎡");
            for (int part = 1; part <= 3; ++part) {
                sheet.Bpos(part);
                sheet.peace(line, Side::Estimate, 10 * line + part);
                sheet.price(line, Side::Estimate, 1'200 * line);
                sheet.price(line, Side::Cost, 900 * line);
            }
        }
        sheet.Bpos(1);
        document.Account();
    }

    static void fill(StoredEstimate &document, int id, int lines)
    {
        clsEstData &sheet = document.estm(id);
        sheet.raw().numEnd(lines);
        for (int line = 1; line <= lines; ++line) {
            if (line % 25 == 0) {
                sheet.MidleTotal(line, line % 100 == 0 ? 2 : 1);
                continue;
            }
            sheet.Name(line, Side::Estimate, names[line % names.size()]);
            sheet.Form(line, Side::Estimate, line % 7 == 3 ? "" : QString("W=%1 H=1,700").arg(300 + line % 9 * 300));
            sheet.Unit(line, Side::Estimate, units[line % units.size()]);
            for (const Side side : bothSides) {
                sheet.peace(line, side, Money(line * 37 % 480) + Money::ofRaw(line % 4 * 2500));
                sheet.price(line, side, Money((line * 131 % 900 + 20) * (side == Side::Cost ? 38 : 50)));
            }
            if (line % 11 == 0)
                sheet.Note(line, Side::Estimate, "別途見積");
        }
    }

    int detail, deeper, head, byPart;
    static inline const QStringList names{"外部足場",
                                          "枠組足場 組立・解体 手摺先行工法 ネット養生共 三か月",
                                          "単管ブラケット足場",
                                          "朝顔養生",
                                          "安全手摺",
                                          "軽量鉄骨下地",
                                          "せっこうボード張り",
                                          "ビニルクロス張り",
                                          "床 長尺塩ビシート",
                                          "岩綿吸音板",
                                          "巾木"},
        units{"㎡", "ｍ", "〃", "箇所", "〃"};
};
