// What the shell asks of the editor for memos and mails: as<MemoWindow>(form).
#pragma once

#include <optional>
#include <QString>

class Form;
class TextBox;

enum class Saving { Allowed, Denied };

struct MailText {
    QString address;
    QString title;
    QString body;
};

namespace basBrisk {

// Both show the window modally, and unload it.
struct MemoWindow {
    virtual ~MemoWindow() = default;

    // Answers the text when it was changed and is to be saved.
    virtual std::optional<QString> editMemo(const QString &text, const QString &caption, Form *caller, Saving) = 0;
    // Answers nothing when the user gives the mail up.
    virtual std::optional<MailText> editMail(const MailText &, Form &caller) = 0;
};

// For other editions: a calling window that has this side is offered the edited text.
struct MemoOwner {
    virtual ~MemoOwner() = default;
    virtual void SetMemo(TextBox &, int index) = 0;
};

}
