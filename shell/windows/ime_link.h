// For other editions, whose ledgers hold readings (ふりがな): while a name is written into one box with the system's
// input method, its reading appears in another.
#pragma once

class TextBox;

namespace basQuillon {

enum class ConvMode { Wide = 4, Narrow = 8, Hiragana = 32 }; // The first two give katakana.

// There is one link at a time. It must be unhooked before either box is destroyed.
void HookImeText(TextBox &source, TextBox &target);
void UnhookImeText();
// Links the two boxes only for the input that is waiting now.
void PassImeText(TextBox &source, TextBox &target);

void SetConvMode(ConvMode);
ConvMode GetConvMode();

}
