// The program's own input method. It only translates: between the control that has the focus and the classes that
// know how a text is typed (Composition, Romaji, Dictionary, the field rules).
#pragma once

#include "composition.h"
#include "text_history.h"
#include "typed_date.h"

#include "platform/controls/lists.h"
#include "platform/controls/text_box.h"
#include "shell/core/input_seam.h"

#include <memory>

class frmDicto;

class clsKeyin final : public InputMethod {
public:
    bool dirty = false;               // The text was changed. Windows set it for changes of their own.
    FieldMode Flag = FieldMode::None; // This is the field's mode.
    QString remark;                   // What the user was told about the last key or text.

    void GotFocus(Control &, const Field &) override;
    bool LostFocus(int *ret = nullptr) override;
    void Down(Key &) override;
    void Press(char16_t &ky, char16_t *ret = nullptr) override;
    void MouseClick() override;
    // In a date field it answers the calendar's date.
    QString MouseDblClick() { return box() && !field.readOnly && Flag == FieldMode::Date ? MonthDisp() : QString(); }
    void setKana(Kana) override;

    void Half() { commit(nullptr); } // the reading as it is, and in full width
    void Katakana();
    void Hiragana();
    void FepSwitch();
    void autoX();
    void RomaKanaSwap();
    void DicRegX();
    void DicDelX();

    QString SelText() const;                    // for other editions
    void SelText(const QString &);              // All that is pasted, cut or dropped passes here.
    QString PreData() const { return PreText; } // The control held this when it got the focus.
    bool undo(History);                         // False: there was nothing to do.
    bool takeBack();                            // The text that the control had comes back. False: it is there.
    bool CheckUndoEnabled(History way) const { return history.canRetrace(way); }
    bool isSuspended() const { return Suspended; } // The dictionary's window has the focus, and will give it back.
    void textPos(int place)
    {
        edit([&] { typed.text.select(place, 0); });
    }
    void endFigure() { typed.isEnded = true; } // No digit joins the number that stands there.
    bool isFigureEnded() const { return typed.isEnded; }
    void nfl(FieldMode mode); // Gives the attached field another mode.

private:
    enum EditKind { Other, Choice, Typing, Deleting };
    enum class Conversion { Automatic, Asked }; // Only one that was asked for takes a short reading.

    Control *attached() const; // It is null when the control is gone or its window is not loaded.
    TextBox *box() const { return dynamic_cast<TextBox *>(attached()); }
    ComboBox *dropDownList() const;
    FieldMode mode() const { return withOwnMethod(Flag); }
    bool isTemplate() const { return mode() == FieldMode::Date || mode() == FieldMode::Time; }
    bool isOwn() const;    // This input method handles the field's keys.
    bool isLocked() const; // If the field is only to be read, the user is told.
    bool accepts(const QString &text) const;
    void tell(const QString &);
    bool fits(const Composition &, bool tell = true) const;

    void edit(const std::function<void()> &change); // The change works on the control's text as it is now.
    void take();
    void show();
    void mark(EditKind); // Call it before a change: it keeps the text for undo.
    void menuDisp() const;
    void chooseMethod(FieldMode mode);
    void fitStatusBar() const;
    void setIme(TextBox &) const;
    void startTyping(TextBox &);

    void stepList(ComboBox &, Key &) const;
    bool editKey();
    void foreignKey();
    void ownKey();
    void functionKey();
    enum Direction { Backward = -1, Forward = 1 };
    void remove(Direction);
    void moveCaret(Direction);
    void goTo(int place);
    void finishReading();
    void convert();

    bool joinsEndedFigure(char16_t);
    char16_t typeKey(char16_t);
    char16_t typeReading(QChar);
    char16_t typeKana(QChar);
    char16_t typeNumber(QChar);
    char16_t typeDate(QChar);
    void typeBlank();
    void nextChoice();
    bool typeLetter(QChar);
    Composition::To target() const; // Only a field for whole words has a reading.
    void flushRoma() { typed.flush(target()); }

    bool DicStr(Conversion);
    void leaveUnknown();
    bool ApplyWord(const QString &word, int found);
    int DicRight(QString &word);
    void commit(QString (*form)(const QString &));
    QString MonthDisp();
    void runEditor(frmDicto &);

    // Who has only looked at another window goes on typing where he was.
    struct HalfTyped {
        const Control *field = nullptr;
        EditedText text;
    };

    Control *control = nullptr;
    std::weak_ptr<Form> host;
    HalfTyped halfTyped;
    Field field;
    // The text as it got the focus, before it became a template, and as the program last set it.
    QString PreText, original, assigned;
    Composition typed;
    TypedDate typedDate;
    TextHistory history;
    EditKind LastEditKind = Other;
    Color textColor = notSet;          // The field's colour waits here while a reading is shown in its own.
    int KeyCode = Keys::None, sft = 0; // These are the last key and its shift bits.
    bool NumPad = false, Suspended = false, fepBefore = false, editing = false, coloured = false;
};

clsKeyin &keyin(); // All windows share this one.
void installInputMethod();
