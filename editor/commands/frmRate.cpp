#include "frmRate.h"

#include "shell/core/input_seam.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"
#include "shell/windows/control_routines.h"

namespace {

// The places of a rounding code.
enum Position { Digits, Counting, Way };

struct Choice {
    OptionButton frmRate::*button;
    Position position;
    char16_t letter;
};

// clang-format off
constexpr Choice choices[] = {
    {&frmRate::optDecimalUp,   Counting, u'.'},
    {&frmRate::optUpperFig,    Counting, u'>'},
    {&frmRate::optDecimalDown, Counting, u' '},
    {&frmRate::optRoundOff,    Way,      u'X'},
    {&frmRate::optRoundUp,     Way,      u'U'},
    {&frmRate::optRoundDown,   Way,      u'D'},
};
// clang-format on

}

frmRate::frmRate() : Form("frmRate", "掛率設定", 6360, 5400, Border::Dialog)
{
    const InputMethod::Field number{.mode = FieldMode::Number};
    inputMethod->serve(txtCherge, number);
    txtCherge.on.gotFocus = [this, number] {
        inputMethod->GotFocus(txtCherge, number);
        txtCherge.selectAll();
    };
    txtDegit.selectAllOnFocus();
    txtDegit.on.keyPress = [this](char16_t &character) {
        if (character >= u'0' && character <= u'9')
            txtDegit.setText(QChar(character));
        txtDegit.selectAll();
        character = 0;
    };
    chkRound.on.click = &frmRate::chkRound_Click;
    optPlay.on.click = &frmRate::optPlay_Click;
    cmdOk.on.click = &frmRate::cmdOk_Click;
    cmdEsc.on.click = [this] { hide(); };
}

void frmRate::showRate(Money percent, const QString &code)
{
    const bool rounds = !code.trimmed().isEmpty();
    const QString shown = rounds ? code : "0 X"; // to whole yen
    txtCherge.setText(generalText(percent));
    txtDegit.setText(shown.left(1).trimmed());
    for (const auto &[button, position, letter] : choices)
        (this->*button).setValue(shown.mid(position, 1) == QChar(letter));
    chkRound.setValue(rounds);
    chkRound_Click();
}

Money frmRate::rate() const
{
    return basQuillon::ToCurrency(basQuillon::plainNumber(txtCherge.text()).value_or(QString()));
}

QString frmRate::roundingCode(QString code) const
{
    if (!chkRound.value())
        return noRounding;
    if (code.size() < noRounding.size())
        code = noRounding;
    code[Digits] = QString::number(basQuillon::ToInteger(txtDegit.text())).front();
    for (const auto &[button, position, letter] : choices)
        if ((this->*button).value())
            code[position] = letter;
    return code;
}

void frmRate::chkRound_Click()
{
    for (Control *control : std::initializer_list<Control *>{&lblDegit, &txtDegit, &fraPlace, &fraWay})
        control->setEnabled(chkRound.value());
}

basEstimate::RateUse::Operation frmRate::operation()
{
    return basEstimate::RateUse::Operation(basQuillon::OptionIndex(optPlay));
}

void frmRate::cmdOk_Click()
{
    Does = true;
    Play = {.operation = operation(), .wholeDocument = optAll.value(), .copiesFirst = chkCopy.value()};
    hide();
}
