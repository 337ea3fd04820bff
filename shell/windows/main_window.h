// The base of all main windows: tool bar, client area and status bar, and how they share the window.
//
//     class frmEstimatePick : public MainWindow {
//         Button btnNew    {toolBox, "btnNew",    {}, "新規", tool("new")};
//         Button btnReturn {toolBox, "btnReturn", {}, "復帰", tool("return")};     // always at the right end
//         MenuItem mnuView {this,    "mnuView",   "表示(&V)"};
//         BarMenu  bars    {mnuView};
//         HelpMenu help    {this};
//         Closes closes() const override { return Closes::WithLists; }
//     };
#pragma once

#include "status_bar.h"
#include "window_menus.h"

#include "shell/core/closing.h"

#include "platform/controls/buttons.h"

class MainWindow : public Form, public virtual ClosingWindow {
public:
    MainWindow(const char *typeName, const QString &caption, Twips innerWidth, Twips innerHeight);

    // clang-format off
    PictureBox toolBox   {this, "toolBox"};
    StatusBar  pctStatus {this};
    PictureBox pctClient {this, "pctClient"};               // what the bars leave free
    // clang-format on
    Label &lblStatus = pctStatus.lblStatus;
    QString &ConstMsg = pctStatus.ConstMsg;
    bool &KanaOn = pctStatus.KanaOn;

    void StatusDisp(const QString &hint) { basQuillon::StatusMessage(*this, hint); }
    virtual void ToolBarLayout(); // The menus say whether it is shown, and in which size.
    virtual void Form_Resize();

protected:
    void onLoad() override;
    Place freeArea() const; // This is what the bars leave.
    virtual void placeClient() { pctClient.place(freeArea()); }
    QStringList loadPlace(const QString &section);     // the bars with it; answers the window's own values
    void savePlace(const QStringList &ownValues = {}); // where loadPlace found it

    static Extra tool(const char *icon);

private:
    friend struct BarMenu;
    BarMenu *bars = nullptr;
    QString placeSection;
    bool resizing = false;
};
