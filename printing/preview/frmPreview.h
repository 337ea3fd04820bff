// The preview turns finished pages. While a run is at work the same window is a strip that tells how far it is.
#pragma once

#include "shell/core/closing.h"
#include "shell/windows/help_topics.h"

#include "platform/controls/buttons.h"
#include "platform/controls/containers.h"
#include "platform/controls/label.h"
#include "platform/controls/ranges.h"
#include "platform/controls/timer.h"
#include "platform/forms/form.h"
#include "platform/print/page_view.h"

class frmPreview : public Form, public ClosingWindow, public ExplainedIn<WindowHelp::Printing> {
public:
    // They ask in other words, and a list stays open behind its last page.
    enum class Subject { Document, List };

    frmPreview();
    Closes closes() const override { return Closes::WithHelpers; }

    // Returns when the user has closed the window; true if he has come to the last page.
    bool turnPages(const QList<Page> &, Subject);

    void showStrip(Subject);
    // Tells how far the run is, lets the user press 中断, and then waits for his decision.
    bool goesOn(const QString &progress);
    void sayEnd(const QString &how);

    // clang-format off
    //                      in          name           left   top  width height  caption
    PictureBox pctMessage {this,       "pctMessage", {    0,    0, 9000,  435}, "", {.border = 0}};
    Label      lblMessage {pctMessage, "lblMessage", {  120,  120, 3900,  240}, "", {.font = {"ＭＳ Ｐゴシック", 10}}};
    Label      lblPage    {pctMessage, "lblPage",    { 4020,  120, 1200,  240}, "", {.align = Align::Right, .font = {"ＭＳ Ｐゴシック", 10}}};
    Button     cmdCont    {pctMessage, "cmdCont",    { 5280,   30, 1200,  375}, "連続(&C)", {.enabled = false}};
    Button     cmdPage    {pctMessage, "cmdPage",    { 6510,   30, 1200,  375}, "次頁", {.enabled = false, .isDefault = true}};
    Button     cmdEsc     {pctMessage, "cmdEsc",     { 7740,   30, 1200,  375}, "中断", {.isCancel = true}};
    PictureBox pctDesk    {this,       "pctDesk",    {    0,  435, 9000, 6000}, "", {.tabStop = false, .border = 0, .back = SystemColor::InactiveTitle}};
    PageView   pctView    {pctDesk,    "pctView",    {    0,    0, 8400, 5940}};
    VScrollBar vscPreview {this,       "vscPreview", { 8745,  435,  255, 5745}, "", {.visible = false}};
    HScrollBar hscPreview {this,       "hscPreview", {    0, 6180, 8745,  255}, "", {.visible = false}};
    Timer      timPage    {this,       "timPage",    400, false};
    Timer      timClose   {this,       "timClose",   0,   false};
    // clang-format on

private:
    enum class State { Running, Waiting, Interrupted, Finished };

    void onLoad() override;
    void onQueryUnload(bool &cancel, CloseBy) override;
    void Form_Resize();
    void cmdPage_Click();
    void cmdCont_Click();
    void cmdEsc_Click();
    void pctView_MouseUp(const Mouse &);
    void Form_Wheel(const Wheel &);
    void Form_KeyDown(Key &);

    bool doPreview() const { return !pages.isEmpty(); }
    bool onLastPage() const { return shownPage + 1 >= pages.size(); }
    void Message(const QString &text) { lblMessage.setCaption(QString(text).replace('&', "&&")); }
    void enter(State);
    void showPage(int index);
    void runOn();
    void wait();
    void finish(const QString &how, int seconds);
    void placeStrip();
    void PreSize();
    void scroll();
    void zoomAt(QPointF twips);

    QList<Page> pages;
    int shownPage = 0;
    Subject subject = Subject::Document;
    State state = State::Running;
    bool zoomed = false;
    bool wheelAcross = false;
};
