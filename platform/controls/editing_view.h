// Cut, copy, paste, undo and "select all" of a field, by their keys and by the right button's menu. The window comes
// first: its menu or a key handler may take the key, and its keyPress handlers may refuse the text.
#pragma once

#include "platform/forms/view.h"
#include "platform/values/edited_text.h"

#include <functional>
#include <optional>

class EditingView : public Control::View {
public:
    using View::View;

    bool takesText() const override { return true; }
    bool holdsText() override { return !edited().text.isEmpty(); }
    void type(char16_t) final;
    void focusGot() override;
    void offerMenu(QPoint globalPlace) override;

protected:
    struct Rules {
        bool readOnly = false;
        bool secret = false;
        bool multiLine = false;
        int maxLength = 0;
    };
    virtual Rules rules() const { return {}; }
    virtual EditedText &edited() = 0;
    virtual void enter(char16_t) = 0;
    virtual void replaceSelection(const QString &) = 0;

    bool editKey(const QKeyEvent &); // True means that it was one of these commands.
    void selectAll();

private:
    void copy();
    void cut();
    void paste();
    void undo();
    bool isAllowed(QString &text);
    void change(const std::function<void()> &);
    void press(QKeyCombination);

    // An undo goes back behind all that the user has done, as long as nobody else has changed the text since.
    QString earlier;
    std::optional<QString> made;
};
