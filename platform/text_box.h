#pragma once

#include "control.h"

// All text enters through key presses or selText, where rights, length and filters are tested: no copy, paste,
// undo, drop or context menu of its own. Lengths count UTF-16 units, a line end two.
class TextBox : public Control {
public:
    TextBox(In, const char *name, Place = {}, const QString &text = {}, const Extra & = {});
    ~TextBox() override;
    const char *typeName() const override { return "TextBox"; }

    QString text() const;
    void setText(const QString &);          // the caret goes to 0
    int selStart() const, selLength() const;
    void setSelStart(int), setSelLength(int);
    void select(int start, int length);
    QString selText() const;
    void setSelText(const QString &);       // the caret stays behind it

    int maxLength() const;                  // of typed text
    void setMaxLength(int);
    char16_t passwordChar() const;
    void setPasswordChar(char16_t);
    bool readOnly() const, multiLine() const;
    void setReadOnly(bool);
    Align align() const;
    void setAlign(Align);
    Ime imeMode() const;
    void setImeMode(Ime);

    bool takesEnter = false;                // before the default button: a reading is pending

protected:
    TextBox(Events &shared, In, const char *name, const Place &, const QString &text, const Extra &);
    template<class> friend class Array;
    std::unique_ptr<View> makeView() override;
    struct Text;
    std::unique_ptr<Text> content;
};
