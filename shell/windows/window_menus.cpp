#include "window_menus.h"

#include "main_window.h"
#include "shell/core/input_seam.h"
#include "shell/core/typing.h"
#include "shell/text/date_text.h"

#include "platform/controls/lists.h"
#include "platform/controls/text_box.h"
#include "platform/dialogs/dialogs.h"
#include "platform/system/system.h"
#include "platform/values/value.h"

EditMenu::EditMenu(MenuItem &head)
    : mnuUndo(head, "mnuUndo", "ｱﾝﾄﾞｩ(&U)", {"Ctrl+Z"}), mnuRedo(head, "mnuRedo", "ﾘﾄﾞｩ(&R)", {"Ctrl+Q"}),
      line(head, "", "-"), mnuCut(head, "mnuCut", "切取り(&T)", {.shortcut = "Ctrl+X", .enabled = false}),
      mnuCopy(head, "mnuCopy", "ｺﾋﾟｰ(&C)", {.shortcut = "Ctrl+C", .enabled = false}),
      mnuPaste(head, "mnuPaste", "貼り付け(&P)", {.shortcut = "Ctrl+V", .enabled = false})
{}

// clang-format off
ConversionMenu::ConversionMenu(MenuItem &head, const QString &thirdMode, bool withDates)
    : mnuXfer(head, "mnuXfer", "変換(&X)"),
      mnuXferSW(mnuXfer, "mnuXferSW", {
          {0, "自動(&A)"},
          {1, "IME(&I)"},
          {2, thirdMode},
          {3, "英数字(&E)"},
          {4, "数字(&N)"},
          {5, "日付(&D)", {.visible = withDates}},
          {6, "時間(&T)", {.visible = withDates}}})
{}
// clang-format on

HelpMenu::HelpMenu(In form, WindowHelp topic)
    : mnuHelp(form, "mnuHelp", "ﾍﾙﾌﾟ(&H)"), mnuHelpIndex(mnuHelp, "mnuHelpIndex", "目次(&C)"),
      mnuHelpSearch(mnuHelp, "mnuHelpSearch", "ｷｰﾜｰﾄﾞで検索(&S)..."),
      mnuHelpTopic(mnuHelp, "mnuHelpTopic", "", {.shortcut = "F1", .visible = false})
{
    // A member who has given F1 to the input method keeps it for that while he types.
    mnuHelpTopic.on.click = [topic] {
        const auto isF1 = [](const FuncKey &given) { return given.code == Keys::F1 && given.shift == 0; };
        Key key{Keys::F1, 0};
        if (typing.InputControl && std::ranges::any_of(typing.FuncKeys, isF1))
            inputMethod->Down(key);
        else
            showHelp(int(topic));
    };
    mnuHelpIndex.on.click = mnuHelpSearch.on.click = [] { showHelp(); };
}

BarMenu::BarMenu(MenuItem &head, bool withStatusBar)
    : mnuToolBox(head, "mnuToolBox", "ﾂｰﾙﾊﾞｰ(&B)", {.checked = true}),
      mnuToolBoxText(head, "mnuToolBoxText", "ﾂｰﾙﾊﾞｰﾃｷｽﾄ(&Z)"),
      mnuToolBoxNotext(mnuToolBoxText, "mnuToolBoxNotext", "なし(&N)"),
      mnuToolBoxSmall(mnuToolBoxText, "mnuToolBoxSmall", "小(&S)", {.checked = true}),
      mnuToolBoxLarge(mnuToolBoxText, "mnuToolBoxLarge", "大(&L)"),
      mnuStatus(head, "mnuStatus", "ｽﾃｰﾀｽﾊﾞｰ(&S)", {.checked = withStatusBar})
{
    auto &window = static_cast<MainWindow &>(head.form());
    window.bars = this;
    for (MenuItem *size : {&mnuToolBoxNotext, &mnuToolBoxSmall, &mnuToolBoxLarge})
        size->on.click = [this, size] { choose(*size); };
    for (MenuItem *bar : {&mnuToolBox, &mnuStatus})
        bar->on.click = [bar, &window] {
            bar->setChecked(!bar->checked());
            window.ToolBarLayout();
            window.Form_Resize();
        };
}

void BarMenu::choose(const MenuItem &size)
{
    for (MenuItem *item : {&mnuToolBoxNotext, &mnuToolBoxSmall, &mnuToolBoxLarge})
        item->setChecked(item == &size);
    auto &window = static_cast<MainWindow &>(mnuToolBox.form());
    window.ToolBarLayout();
    window.Form_Resize();
}

namespace basQuillon {

namespace {

struct Mode {
    FieldMode code;
    bool ownMethod, hasCells;
    Ime ime = Ime::Off;
};
// clang-format off
constexpr Mode modes[] = {
    {FieldMode::Text,         true,  true},
    {FieldMode::Ime,          false, false, Ime::Hiragana},
    {FieldMode::Kana,         true,  true},
    {FieldMode::Alphanumeric, false, false},
    {FieldMode::Number,       true,  false},
    {FieldMode::Date,         true,  false},
    {FieldMode::Time,         true,  false},
};
// clang-format on

QString asDate(const QString &text)
{
    if (text.isEmpty())
        return basQuillon::dateTemplate();
    const bool isDate = (text.size() == 10 && text[4] == '/') || (text.size() == 8 && text[2] == '/');
    return isDate ? text : "    /  /  ";
}

QString asTime(const QString &text)
{
    return text.size() == 5 && text[2] == ':' ? text : "  :  ";
}

}

bool MenuXferG(Form &form, int index, FieldMode &mode)
{
    constexpr int dates = 5, times = 6;
    for (int i = 0; i < int(std::size(modes)); ++i)
        if (auto *item = form.find<MenuItem>("mnuXferSW", i))
            item->setChecked(i == index);
    const Mode &chosen = modes[index];
    mode = chosen.code;
    typing.InputFep = chosen.ownMethod;
    typing.InputReset = true; // the field's next focus keeps the choice
    if (auto *bar = form.find<StatusBar>("pctStatus"))
        StatusResize(*bar, chosen.hasCells);
    const auto prepare = [&](auto *box) {
        if (!box)
            return;
        box->setImeMode(chosen.ime);
        if (index == dates || index == times)
            box->setText(index == dates ? asDate(box->text()) : asTime(box->text()));
    };
    prepare(dynamic_cast<TextBox *>(form.activeControl()));
    prepare(dynamic_cast<ComboBox *>(form.activeControl()));
    return chosen.hasCells;
}

bool ModeMatches(int menuIndex, FieldMode inputMode)
{
    return menuIndex >= 0 && menuIndex < int(std::size(modes)) && modes[menuIndex].code == inputMode;
}

void enableMenu(Form *form, const char *item, bool enabled)
{
    if (auto *found = form && form->isLoaded() ? form->find<MenuItem>(item) : nullptr)
        found->setEnabled(enabled);
}

void EditMenuEnable(Form &form, bool enabled)
{
    for (const char *item : {"mnuCopy", "mnuCut", "mnuDic", "mnuXfer"})
        enableMenu(&form, item, enabled);
    enableMenu(&form, "mnuPaste", Clipboard::hasText());
}

}
