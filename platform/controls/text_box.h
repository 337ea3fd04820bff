#pragma once

#include "platform/forms/control.h"
#include "platform/values/edited_text.h"

// All text enters through key presses or selText, where rights, length and filters are tested: what is pasted
// counts as typed, and nothing can be dropped by itself. Lengths count UTF-16 units, a line end two.
class TextBox : public Control {
public:
    TextBox(In, const char *name, const Place & = {}, const QString &text = {}, const Extra & = {});
    const char *typeName() const override { return "TextBox"; }

    QString text() const;
    void setText(const QString &); // The caret goes to the start.
    QString assigned() const;      // Answers the text last set, whatever was typed or pasted since.
    int selStart() const;
    int selLength() const;
    void setSelStart(int);
    void select(int start, int length);
    void selectAll();        // If the focus has just come by a click, that leaves it so.
    void selectAllOnFocus(); // This is its gotFocus handler then.
    QString selText() const;
    void setSelText(const QString &); // The caret stays behind it.

    int maxLength() const; // It limits only what is typed, and 0 is no limit.
    char16_t passwordChar() const;
    void setPasswordChar(char16_t);
    bool readOnly() const;
    bool multiLine() const;
    void setReadOnly(bool);
    Align align() const;
    void setAlign(Align);
    Ime imeMode() const;
    void setImeMode(Ime);

    bool takesEnter = false; // It gets Enter before the default button while a reading is pending.

private:
    friend class TextView;
    std::unique_ptr<View> makeView() override;
    void replace(int start, int length, const QString &);
    void type(char16_t);

    struct Look {
        bool multiLine, readOnly;
        int maxLength;
        char16_t passwordChar;
        Align align;
        Ime ime;
        QString assigned;
    };
    Kept<Look> aspect;
    Kept<EditedText> edited;
};
