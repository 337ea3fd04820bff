// What the widgets of text boxes and editable combo boxes have in common: they show an EditedText, move the caret
// for keys and mouse, and change nothing by themselves.
#pragma once

#include "editing_view.h"
#include "text_box.h"

#include <QLineEdit>

inline constexpr char draggedOut[] =
    "draggedOut"; // A box of several lines with this property lets its text be dragged.

class LineEdit final : public QLineEdit {
public:
    explicit LineEdit(QWidget *parent = nullptr);
    void show(const EditedText &); // text and selection
    void take(EditedText &) const; // the selection that the user made
    void colour(const QPalette &); // the selection shows only where the keys go
    static bool isCaretKey(const QKeyEvent &, bool lines);

    // A text that is selected as a whole because a click gives the focus stays so: what is typed next replaces it, as
    // it would had the focus come by a key. The next click sets the caret.
    void aim() { isAimed = true, staysWhole = false; } // The click is about to come.
    void selectedWhole() { staysWhole = isAimed; }

private:
    bool event(QEvent *) override;
    void focusInEvent(QFocusEvent *) override;
    void focusOutEvent(QFocusEvent *) override;
    void mousePressEvent(QMouseEvent *) override;
    void mouseReleaseEvent(QMouseEvent *) override;
    QPalette colors;
    bool isAimed = false, staysWhole = false;
};

class TextView : public EditingView {
public:
    TextView(TextBox &, QWidget *);
    bool takesFocus() const override { return true; }
    bool takesEnter() const override { return box.takesEnter || (box.multiLine() && !box.readOnly()); }
    Ime imeMode() const override { return box.readOnly() ? Ime::Off : box.imeMode(); }
    void key(QKeyEvent &) override;
    virtual void replaced(int start, int length, const QString &) = 0; // the text has changed there
    virtual void selectedWhole() {}

protected:
    QPalette colors() const;
    Rules rules() const override;
    EditedText &edited() final { return box.edited.untouched(); }
    void enter(char16_t c) override { box.type(c); }
    void replaceSelection(const QString &text) override { box.setSelText(text); }

    TextBox &box;
};
