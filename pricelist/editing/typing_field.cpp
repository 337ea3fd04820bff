#include "typing_field.h"

#include "input/clsKeyin.h"
#include "shell/core/typing.h"
#include "shell/members/members.h"
#include "shell/text/plain_number.h"
#include "shell/windows/window_menus.h"

namespace Prices {

bool mayType(const PriceBook &book, Right::Path right)
{
    return !book.isReadOnly() && basQuillon::ChergeProtect(right) == Access::Allowed;
}

void attachInput(TextBox &box, const PriceBook &book, Right::Path right, FieldMode mode)
{
    members.ProtectPath = right;
    const bool readOnly = !mayType(book, right);
    keyin().GotFocus(box, {.mode = mode, .readOnly = readOnly, .until = now().date()}); // No price is of tomorrow.

    // Three histories share the two menus, and each switches them off when it has nothing left itself.
    for (const char *item : {"mnuUndo", "mnuRedo"})
        basQuillon::enableMenu(&box.form(), item, !readOnly);
}

bool detachInput(TextBox &box)
{
    return typing.InputControl == &box && keyin().LostFocus();
}

void typeFigure(TextBox &box, char16_t &character, const PriceBook &book, Right::Path right)
{
    const char16_t sign = basQuillon::plainInFormula(character);
    const QString before = box.text().left(box.selStart());
    const bool calculates =
        QStringView(u"+-*/#^").contains(QChar(sign)) && !before.isEmpty() && before.back().isDigit();
    if (keyin().Flag != FieldMode::Number || !mayType(book, right) || (sign != u'=' && !calculates))
        return keyin().Press(character);
    character = 0;
    keyin().nfl(FieldMode::Alphanumeric);
    box.selectAll();
    keyin().SelText(sign == u'=' ? "=" : '=' + before + QChar(sign));
}

void passTyping(ControlEvents &on)
{
    on.keyPress = [](char16_t &character) { keyin().Press(character); };
    on.click = [] { keyin().MouseClick(); };
}

}
