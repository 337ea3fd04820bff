// 移動: the commands that lead through the document as a keypad, and a box in which a position such as 2-3-1 is typed.
// Escape opens it, unless there is work for Escape to stop.
#pragma once

#include "descent.h"

#include "platform/controls/label.h"

class JumpPanel : private EstimateParts {
public:
    JumpPanel(const EstimateParts &, Editors &, FormerText &, Descent &);

    void MoveToDsp(std::optional<QPointF> centre = {}); // a point of the window; without one, its middle
    void openAt(const Control &control, const Mouse &mouse) { MoveToDsp(window.pointOf(control, mouse)); }
    void openOnRightButton(Control &);
    void hide();

    // A button's number is also its key.
    enum Go { Return, Face, Down, Number, Previous, Stay, Next, Items, Up, Print, Back, Last };

    // clang-format off
    TextBox         txtMoveTo  {window.mdiMove, "txtMoveTo",  {}, "", {.ime = Ime::Off, .font = {"System", 13.5}}};
    Label           Label1     {window.mdiMove, "Label1",     {}, "移動先の指定", {.visible = false}};
    Button          cmdMoveOk  {window.mdiMove, "cmdMoveOk",  {}, "Ok", {.visible = false}};
    Button          cmdMoveEsc {window.mdiMove, "cmdMoveEsc", {}, "ｷｬﾝｾﾙ", {.visible = false}};
    Array<Button3D> sscGoWhere {window.mdiMove, "sscGoWhere", {
        {Items,    {}, "7 内訳書", key("breakdown")},   {Up,   {}, "8 上位項", key("go-up")},   {Print,  {}, "9 印刷",   key("print")},
        {Previous, {}, "4 前項",   key("go-previous")}, {Stay, {}, "5 戻る",   key("edit")},    {Next,   {}, "6 次項",   key("go-next")},
        {Face,     {}, "1 表紙",   key("cover")},       {Down, {}, "2 下位項", key("go-down")}, {Number, {}, "3 指定",   key("find")},
        {Return,   {}, "0 復帰",   key("return")},      {Back, {}, ", 直前項", key("undo")},    {Last,   {}, ". 最終項", key("go-last")}}};
    // clang-format on

private:
    static Extra key(const char *icon) { return {.tabStop = false, .picture = QString(":/icons/%1.svg").arg(icon)}; }

    void form_KeyDown(Key &);
    void txtMoveTo_KeyDown(Key &);
    void txtMoveTo_KeyPress(char16_t &);
    void mdiMove_Deactivate();

    void layOut(std::optional<QPointF> centre);
    void offer();
    Go likeliest() const;
    void highlight(int button);
    void press(int button);
    void tellTyped();
    QString slip() const; // What may have been typed by mistake, if it still stands there.
    void typeAnew(const QList<Editors::Stroke> &);
    enum class View { Buttons, NumberEntry };
    void setView(View);
    void followView();
    void letGoOfBox();
    bool isEnteringNumber() const { return cmdMoveOk.visible(); }
    void cmdMoveOk_Click();
    void walk(const QList<int> &position);

    Editors &editors;
    FormerText &former;
    Descent &descent;
    int GoIndex = Stay;
    Key pressed{};
    std::optional<Editors::Stroke> digit; // It was typed behind a slip, and may begin the right figure.
};
