#pragma once

#include "platform/controls.h"

namespace mdi {

class frmError : public Form {
public:
    frmError();
    void setError(const QString &);

    Answer ans = Answer::Leave;
    // clang-format off
    //                          in    name              left   top  width height  caption
    Image        imgIcon       {this, "imgIcon",       { 240,  390,  540,  540}, "", {.stretch = true, .picture = ":/icons/exclamation.svg"}};
    Array<Label> lblMessage    {this, "lblMessage",    {{0, {1020, 300, 4700, 250}, "予期せぬ状況が発生しました"},
                                                        {1, {1020, 640, 4700, 700}, "", {.wordWrap = true}}}};
    Button       cmdResumeNext {this, "cmdResumeNext", {2280, 1470, 1575,  360}, "継続"};
    Button       cmdExpand     {this, "cmdExpand",     {5250, 1470,  405,  360}, "6", {.font = {.name = "Webdings"}, .toolTip = "詳細"}};
    Label        lblErrorMsg   {this, "lblErrorMsg",   { 240, 2160, 5355,  675}, "", {.wordWrap = true, .font = {"System", 12, true}}};
    Label        lblErPoint    {this, "lblErPoint",    { 240, 2880, 5475,  375}};
    Button       cmdRetray     {this, "cmdRetray",     { 240, 3360, 2535,  375}, "再試行(&R)", {.toolTip = "原因がわかっていて再度同じ動作をさせるとき"}};
    Button       cmdFin        {this, "cmdFin",        {2940, 3360, 2715, 1215}, "Quillonの終了(&Q)", {.toolTip = "最後の手段としてクイロンを終了します"}};
    Button       cmdIgnore     {this, "cmdIgnore",     { 240, 3840, 2535,  315}, "無視して継続(&I)", {.toolTip = "とりあえずこのボタンを押してください"}};
    Button       cmdExit       {this, "cmdExit",       { 240, 4260, 2535,  315}, "作業の中止(&X)", {.toolTip = "無視して継続ができないとき"}};
    // clang-format on

protected:
    void onLoad() override;

private:
    void cmdExpand_Click();
    void lblErPoint_DblClick();
    int shown = 0; // since the library was loaded
};

}
