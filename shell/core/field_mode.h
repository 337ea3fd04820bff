// What a field takes, and which input method it starts with.
#pragma once

// A negative mode is its positive twin, but starts with the system's input method in place of the program's own.
enum class FieldMode {
    Alphanumeric = -2, // 英数字
    Ime = -1,          // IME
    None = 0,          // Nothing can be typed.
    Text = 1,          // 自動: readings are converted to kanji.
    Kana = 2,          // ﾛｰﾏ字数字: half-width kana and digits stay as they are typed.
    Number = 3,        // 数字
    Date = 4,          // 日付
    Choice = 5,        // The space bar goes through the field's choices.
    Time = 6,          // 時間
    Password = 7,      // Only the input box knows this one: it is Alphanumeric, shown as stars.
};

constexpr bool startsWithOwnMethod(FieldMode mode)
{
    return int(mode) >= 0;
}

constexpr FieldMode withOwnMethod(FieldMode mode)
{
    return startsWithOwnMethod(mode) ? mode : FieldMode(-int(mode));
}
