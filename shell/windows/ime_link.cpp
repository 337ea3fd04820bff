#include "ime_link.h"

#include "shell/text/text_conversion.h"

#include "platform/controls/text_box.h"
#include "platform/forms/ime_result.h"
#include "platform/forms/waits.h"

#include <optional>

namespace basQuillon {

namespace {

ConvMode convMode = ConvMode::Narrow;

QString converted(const QString &text)
{
    constexpr bool alsoHiragana = true;
    const QString narrow = Z2A(text, alsoHiragana);
    if (convMode == ConvMode::Narrow)
        return narrow;
    return convMode == ConvMode::Wide ? A2Z(narrow) : A2Hira(narrow);
}

// Stands before the source's own handlers, and passes everything on to them.
class Link {
public:
    Link(TextBox &from, TextBox &to) : source(from), target(to)
    {
        keyPress = source.on.keyPress;
        keyUp = source.on.keyUp;
        source.on.keyPress = {this, &Link::pressed};
        source.on.keyUp = {this, &Link::released};
        imeListener = std::bind_front(&Link::composed, this);
    }
    ~Link()
    {
        source.on.keyPress = keyPress;
        source.on.keyUp = keyUp;
        imeListener = nullptr;
    }
    Q_DISABLE_COPY_MOVE(Link)

private:
    void composed(const Control &control, const ImeResult &result)
    {
        if (&control != &source)
            return;
        const QString narrow = Z2A(result.text);
        const QString reading = converted(ByteLen(narrow) == narrow.size() ? result.text : result.reading);
        target.setText(source.selStart() > 0 ? target.text() + reading : reading + target.text());
        composedKeys = result.text.size();
    }
    void pressed(char16_t &character)
    {
        if (composedKeys > 0)
            --composedKeys;
        else if (character >= u' ')
            target.setText(target.text() + QChar(character));
        keyPress.raise(source, character);
    }
    void released(Key &key)
    {
        composedKeys = 0;
        if ((key.code == Keys::Back || key.code == Keys::Delete) && source.text().isEmpty())
            target.setText("");
        keyUp.raise(source, key);
    }

    TextBox &source;
    TextBox &target;
    Event<char16_t &> keyPress{"KeyPress"};
    Event<Key &> keyUp{"KeyUp"};
    qsizetype composedKeys = 0; // So many of the coming key presses are a result whose reading is already there.
};

std::optional<Link> hooked;

}

void HookImeText(TextBox &source, TextBox &target)
{
    hooked.emplace(source, target);
}

void UnhookImeText()
{
    hooked.reset();
}

void PassImeText(TextBox &source, TextBox &target)
{
    HookImeText(source, target);
    doEvents();
    UnhookImeText();
    if (source.text().isEmpty())
        target.setText("");
}

void SetConvMode(ConvMode mode)
{
    convMode = mode;
}

ConvMode GetConvMode()
{
    return convMode;
}

}
