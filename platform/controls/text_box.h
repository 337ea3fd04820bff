#pragma once

#include "platform/forms/control.h"
#include "platform/values/edited_text.h"

// All text enters through key presses or selText, where rights, length and filters are tested: what is pasted
// counts as typed, and nothing can be dropped by itself. Lengths count UTF-16 units, a line end two.
class TextBox : public Control {
public:
    TextBox(In, const char *name, const Place & = {}, const QString &text = {}, const Extra & = {});
    const char *typeName() const override { return "TextBox"; }

    QString text() const { return edited->text; }
    void setText(const QString &); // The caret goes to the start.
    // Answers the text last set, whatever was typed or pasted since.
    QString assigned() const { return aspect->assigned; }
    int selStart() const { return edited->start(); }
    int selLength() const { return edited->length(); }
    void setSelStart(int start) { select(start, 0); }
    void select(int start, int length);
    void selectAll();        // If the focus has just come by a click, that leaves it so.
    void selectAllOnFocus(); // This is its gotFocus handler then.
    QString selText() const { return edited->selected(); }
    void setSelText(const QString &); // The caret stays behind it.

    int maxLength() const { return aspect->maxLength; } // It limits only what is typed, and 0 is no limit.
    char16_t passwordChar() const { return aspect->passwordChar; }
    void setPasswordChar(char16_t c) { set(aspect->passwordChar, c); }
    bool readOnly() const { return aspect->readOnly; }
    bool multiLine() const { return aspect->multiLine; }
    void setReadOnly(bool readOnly) { set(aspect->readOnly, readOnly); }
    Align align() const { return aspect->align; }
    void setAlign(Align align) { set(aspect->align, align); }
    Ime imeMode() const { return aspect->ime; }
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
