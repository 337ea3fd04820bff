// 掛率設定: the rate with its rounding, and what is to be done with it now.
#pragma once

#include "document/pricing/rates.h"
#include "shell/windows/help_topics.h"

#include "platform/controls/buttons.h"
#include "platform/controls/containers.h"
#include "platform/controls/label.h"
#include "platform/controls/text_box.h"
#include "platform/forms/array.h"
#include "platform/forms/form.h"

class frmRate : public Form, public ExplainedIn<WindowHelp::Document> {
    static inline const Extra chosen{.value = 1};

public:
    static inline const QString noRounding = "   ";

    frmRate();

    Form *father = nullptr;
    bool Does = false;         // The rate and its rounding are to be kept.
    basEstimate::RateUse Play; // what is to be done with them now

    void showRate(Money percent, const QString &roundingCode);
    Money rate() const;
    QString roundingCode(QString before) const; // What the user has left open stays as it was.

    using enum basEstimate::RateUse::Operation;

    // clang-format off
    //                           in         name               left   top  width height  caption
    Label        lblCherge      {this,      "lblCherge",      { 240,  300, 1020,  240}, "掛け率(&R)"};
    TextBox      txtCherge      {this,      "txtCherge",      {1320,  240, 1080,  345}, "", {.align = Align::Right}};
    Label        lblPercent     {this,      "lblPercent",     {2490,  300,  300,  240}, "％"};

    CheckBox     chkRound       {this,      "chkRound",       { 240,  780, 2160,  300}, "端数を丸める(&H)"};
    Label        lblDegit       {this,      "lblDegit",       {3240,  810,  900,  240}, "桁数(&K)"};
    TextBox      txtDegit       {this,      "txtDegit",       {4200,  750,  540,  345}, "", {.maxLength = 1, .align = Align::Center, .ime = Ime::Off}};
    Frame        fraPlace       {this,      "fraPlace",       { 240, 1200, 2880, 1470}, "桁の数え方"};
    OptionButton optDecimalUp   {fraPlace,  "optDecimalUp",   { 150,  390, 2580,  300}, "整数の下の桁を丸める(&I)"};
    OptionButton optUpperFig    {fraPlace,  "optUpperFig",    { 150,  720, 2580,  300}, "上の桁だけ残す(&Y)"};
    OptionButton optDecimalDown {fraPlace,  "optDecimalDown", { 150, 1050, 2580,  300}, "小数の桁を残す(&S)"};
    Frame        fraWay         {this,      "fraWay",         {3240, 1200, 2880, 1470}, "丸め方"};
    OptionButton optRoundOff    {fraWay,    "optRoundOff",    { 150,  390, 2580,  300}, "四捨五入(&O)"};
    OptionButton optRoundUp     {fraWay,    "optRoundUp",     { 150,  720, 2580,  300}, "切り上げ(&U)"};
    OptionButton optRoundDown   {fraWay,    "optRoundDown",   { 150, 1050, 2580,  300}, "切り捨て(&D)"};

    Frame        fraPlay        {this,      "fraPlay",        { 240, 2790, 2880, 1800}, "カーソルのある欄に"};
    Array<OptionButton> optPlay {fraPlay,   "optPlay", {
        {None,     {150,  390, 2580, 300}, "何もしない(&N)", chosen},
        {Multiply, {150,  720, 2580, 300}, "掛け算(&M)"},
        {Divide,   {150, 1050, 2580, 300}, "割り算(&E)"},
        {Clear,    {150, 1380, 2580, 300}, "数字削除(&L)"}}};
    Frame        fraScope       {this,      "fraScope",       {3240, 2790, 2880, 1800}, "範囲", {.enabled = false}};
    OptionButton optSheet       {fraScope,  "optSheet",       { 150,  390, 2580,  300}, "この明細書(&T)", chosen};
    OptionButton optAll         {fraScope,  "optAll",         { 150,  720, 2580,  300}, "全体(&A)"};
    CheckBox     chkCopy        {fraScope,  "chkCopy",        { 150, 1380, 2640,  300}, "先に原価側へコピー(&C)"};

    Button       cmdOk          {this,      "cmdOk",          {3480, 4770, 1260,  390}, "Ok", {.isDefault = true}};
    Button       cmdEsc         {this,      "cmdEsc",         {4860, 4770, 1260,  390}, "ｷｬﾝｾﾙ", {.isCancel = true}};
    // clang-format on

private:
    void chkRound_Click();
    void optPlay_Click() { fraScope.setEnabled(operation() != None); }
    void cmdOk_Click();
    basEstimate::RateUse::Operation operation();
};
