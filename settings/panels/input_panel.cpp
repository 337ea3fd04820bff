#include "input_panel.h"

#include "settings/window/settings_frame.h"

#include "shell/core/input_seam.h"
#include "shell/core/typing.h"
#include "shell/members/members.h"
#include "shell/session/frmMenu.h"
#include "shell/windows/control_routines.h"

#include <algorithm>
#include <QScopedValueRollback>

using namespace basQuillon;

namespace {

struct ShiftOption {
    int state;
    char sign;
};
constexpr ShiftOption shiftOptions[] = {{0, ' '}, {Keys::Shift, '+'}, {Keys::Ctrl, '^'}, {Keys::Alt, '~'}};
constexpr int functionKeys = 12;

bool mayChange()
{
    return ChergeProtect(Right::ChangeInput) == Access::Allowed;
}

}

InputPanel::InputPanel(SettingsFrame &owner)
    : SettingsPanel(owner, owner.btnInputChg, "pnlInputFrm", {" [入力設定]", 41030, "入力", Right::InputSettings})
{
    chkInputFep.on.click = {this, &InputPanel::chkInputFep_Click};
    inputMethod->serve(txtExwInp, {.mode = FieldMode::Number}); // Without the right it is disabled.
    cmbKeyFunction.on.click = {this, &InputPanel::cmbKeyFunction_Click};
    lstKeyList.on.click = optShiftKey.on.click = {this, &InputPanel::takeKey};
    cmdInputOk.on.click = {this, &InputPanel::cmdInputOk_Click};
    cmdInputEsc.on.click = [this] { cancel(); };
}

void InputPanel::onLoad()
{
    for (const char *function :
         {"クイロン自動変換", "自動", "ローマ字", "辞書登録", "辞書削除", "カタカナ", "ひらがな", "半角"})
        cmbKeyFunction.add(function);
    for (int key = 1; key <= functionKeys; ++key)
        lstKeyList.add("F" + QString::number(key));
}

void InputPanel::onOpen()
{
    window.defaultButton = &cmdInputOk;
    window.cancelButton = &cmdInputEsc;
    chkInputFep.setValue(typing.ComInput);
    chkInputFep_Click();
    chkInputAuto.setValue(typing.InputAuto);
    txtExwInp.setText(QString::number(typing.ExwInp));
    chkInputRoma.setValue(typing.InputRoma);
    chkSpaceX.setValue(typing.SpaceX);
    showKey();
    chkInputFep.setFocus();
}

void InputPanel::chkInputFep_Click()
{
    const bool on = chkInputFep.value();
    const bool changeable = on && mayChange();
    typing.InputControl = nullptr;
    chkInputAuto.setEnabled(on);
    for (Control *field : std::initializer_list<Control *>{&txtExwInp, &chkInputRoma, &chkSpaceX, &cmbKeyFunction,
                                                           &lblShortCut, &lstKeyList, &Frame3D1})
        field->setEnabled(changeable);
    the<frmMenu>().btnComInp.setCaption(on ? "自動変換" : "IME変換");
}

void InputPanel::cmbKeyFunction_Click()
{
    if (showing || ChergeProtect("入力", Right::ChangeInput) == Access::Refused)
        return;
    edited = cmbKeyFunction.listIndex();
    showKey();
}

void InputPanel::showKey()
{
    const QScopedValueRollback filling(showing, true);
    const FuncKey &key = typing.FuncKeys[edited];
    cmbKeyFunction.setListIndex(edited);
    lblShortCut.setCaption(key.label);
    const auto *option = std::ranges::find(shiftOptions, key.shift, &ShiftOption::state);
    optShiftKey[option == std::end(shiftOptions) ? 0 : int(option - shiftOptions)].setValue(true);
    const int position = key.code - Keys::F1;
    lstKeyList.setListIndex(position >= 0 && position < functionKeys ? position : -1);
}

void InputPanel::takeKey()
{
    if (showing)
        return;
    FuncKey &key = typing.FuncKeys[edited];
    const ShiftOption &option = shiftOptions[OptionIndex(optShiftKey)];
    key.shift = option.state;
    if (lstKeyList.listIndex() < 0)
        return;
    key.code = Keys::F1 + lstKeyList.listIndex();
    key.label = option.sign + lstKeyList.text();
    lblShortCut.setCaption(key.label);
}

void InputPanel::cmdInputOk_Click()
{
    if (ChergeProtect("入力", Right::ChangeInput) == Access::Refused)
        return close();
    typing.ComInput = typing.InputFep = chkInputFep.value();
    typing.InputAuto = chkInputAuto.value();
    if (const int letters = txtExwInp.text().right(1).toInt(); letters > 0)
        typing.ExwInp = letters;
    typing.InputRoma = chkInputRoma.value();
    typing.SpaceX = chkSpaceX.value();
    close();
}
