#include "input_box.h"

#include "frmInput.h"
#include "shell/core/input_seam.h"
#include "shell/core/typing.h"
#include "shell/text/number_format.h"
#include "shell/windows/screen_font.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/explained.h"
#include "platform/forms/menu.h"
#include "platform/forms/screen.h"
#include "platform/system/system.h"

frmInput::frmInput() : Form("frmInput", "", 5160, 1600, Border::Dialog)
{
    setControlBox(false);
    keyPreview = true;
    cmdOk.on.click = [this] { close(true); };
    cmdEsc.on.click = [this] { close(false); };
    on.keyDown = [this](Key &key) {
        if (key.code == Keys::F1)
            explain();
    };
}

// A dialog knows its topic itself, a main window in its help menu.
void frmInput::explain() const
{
    const auto *dialog = as<Explained>(asker);
    auto *menu = asker ? asker->find<MenuItem>("mnuHelpTopic") : nullptr;
    if (!helpTopic && dialog)
        dialog->explain();
    else if (!helpTopic && menu)
        menu->click();
    else
        showHelp(helpTopic);
}

void frmInput::onLoad()
{
    basQuillon::ApplyUserFont(*this);
    InputFep = typing.InputFep;
    pctStatus.setVisible(Flag == FieldMode::Text);
    if (Flag == FieldMode::Password) {
        txtInput.setPasswordChar('*');
        Flag = FieldMode::Alphanumeric;
    }
    inputMethod->serve(txtInput, {.mode = Flag});
}

void frmInput::arrange()
{
    constexpr Twips gap = 120;
    lblInput.setLeft(gap);
    const Twips high = std::max(txtInput.height(), Twips(1.6 * txtInput.font().height()));
    const Twips top = lblInput.top() + lblInput.height() + 100, button = std::max(cmdOk.height(), high);
    const Twips width = std::max(lblInput.width(), txtInput.width() + gap + cmdOk.width());
    txtInput.place({gap, top, width - cmdOk.width() - gap, high});
    cmdOk.place({gap + width - cmdOk.width(), top, cmdOk.width(), button});
    cmdEsc.place({cmdOk.left(), top + button + 20, cmdOk.width(), button});
    const Twips bar = pctStatus.visible() ? pctStatus.height() : 0;
    setInnerSize(width + 2 * gap, cmdEsc.top() + cmdEsc.height() + 150 + bar);
    centre();
}

void frmInput::close(bool carryOut)
{
    CarryOut = carryOut;
    typing.InputFep = InputFep;
    hide();
}

QString basQuillon::AskInput(const QString &prompt, const QString &title, QString &value, FieldMode flag, int helpTopic)
{
    const auto box = std::make_shared<frmInput>();
    box->Flag = flag;
    box->helpTopic = helpTopic;
    box->asker = Form::active();
    box->setCaption(title);
    box->lblInput.setCaption(QString(prompt).replace('&', "&&"));
    box->txtInput.setText(flag == FieldMode::Number && isNumeric(value) ? generalText(Value(value).number()) : value);
    box->arrange();
    Screen::setPointer(Pointer::Default);
    box->showModal();
    const QString answer = box->CarryOut ? box->txtInput.text() : value;
    if (!box->CarryOut)
        value = "Cancel";
    box->unload();
    return answer;
}
