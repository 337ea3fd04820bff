// 検索: it stays open from one hit to the next, and keeps its word from one use to the next.
#pragma once

#include "lists/runs/list_search.h"
#include "platform/controls/buttons.h"
#include "platform/controls/text_box.h"
#include "platform/forms/array.h"
#include "shell/core/closing.h"
#include "shell/windows/help_topics.h"
#include "shell/windows/status_bar.h"

class frmSearch : public Form, public ClosingWindow, public ExplainedIn<WindowHelp::List> {
public:
    using Searcher = std::function<void(ListSearch::Direction, const ListSearch &)>;
    void ask(const Form &list, const QString &KindTitle, const Searcher &DataSearch);

    frmSearch();
    Closes closes() const override { return Closes::WithHelpers; }

    bool Cancel = false; // The search that is under way shall stop.

    // clang-format off
    //                          in    name          left   top  width height  caption
    Label           SchMsg     {this, "SchMsg",     { 240,  180, 3000,  255}, "見積書の検索"};
    TextBox         txtWord    {this, "txtWord",    { 240,  495, 3000,  345}};
    Array<CheckBox> chkSch     {this, "chkSch", {{0, { 240,  990, 3000,  270}, "名称検索"},
                                                 {1, { 240, 1290, 3000,  270}, "顧客名検索"},
                                                 {2, { 240, 1590, 3000,  270}, "担当者検索"}}};
    CheckBox        chkPatern  {this, "chkPatern",  { 240, 1980, 3000,  270}, "ﾊﾟﾀｰﾝﾏｯﾁﾝｸﾞを使用"};
    Button          cmdUpper   {this, "cmdUpper",   {3480,  465, 1560,  405}, "上方検索(&U)", {.isDefault = true}};
    Button          cmdDownner {this, "cmdDownner", {3480,  990, 1560,  405}, "下方検索(&D)"};
    Button          Esc        {this, "Esc",        {3480, 1845, 1560,  405}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    // clang-format on
    StatusBar pctStatus{this};

private:
    void onLoad() override;
    void standBeside(const Form &list);
    void onShow() override;
    void txtWord_KeyDown(Key &);
    void txtWord_KeyUp(Key &);
    void Esc_Click();
    void search(ListSearch::Direction);
    void setButtonsEnabled(bool);
    bool isSearching() const { return !cmdUpper.enabled(); }

    Searcher searcher;
    int arrowDown = Keys::None; // It went down in the box, and the input method had no use for it.
};
