// What the document window tells its user: message boxes and the status line. While it works unseen for another
// window it says nothing, and every question is answered with no.
#pragma once

#include "estimate_window.h"

#include "shell/text/change_account.h"

#include <optional>

class Notices : public Messages {
public:
    explicit Notices(EstimateWindow &);

    void tell(const QString &text, const QString &caption, Icon icon = Exclamation) override
    {
        box(text, icon, caption);
    }
    bool confirm(const QString &text, const QString &caption, Icon = Question) override;
    bool confirmLoss(const QString &text,
                     const QString &caption = {}) override;          // without a caption: the document's kind
    bool warn(const QString &text, const QString &caption) override; // No letter answers it.
    void status(const QString &text) override;                       // during long work
    void progress(const QString &text) override;
    void askToWait(const QString &text) override;

    enum Preset { Yes, No, Cancel };
    std::optional<bool> choose(const QString &text, const QString &caption, Preset = Yes); // none: do nothing
    // The user says so of what came. It may be a credit, and then he is asked when he closes.
    bool isAskedElsewhere(const Payments &bill);
    int pick(const QString &question, int choices, const QString &caption); // by its number; 0: none
    void refuse(const QString &text, const QString &caption = {});          // without a caption: the document's kind
    void hint(const QString &text);                                         // what may be typed or done here

    // What the user did not see happen: in lines that he is not in, or to what he typed. It stays readable while he
    // works on the line that he turns to next. A command that changes the document ends it.
    void lastWord(const QString &text);
    void endLastWord();
    void tell(const ChangeAccount &, const QString &deed, const QString &caption);
    void typedIn(int line); // of the current sheet; on the cover, the field

    // Shows a hint for as long as it lives, and then the former one again.
    class Passing {
    public:
        Passing(Notices &, const QString &text);
        Passing(const Passing &) = delete;
        ~Passing() { notices.hint(before); }

    private:
        Notices &notices;
        const QString before;
    };

private:
    int box(const QString &text, int style, const QString &caption);

    EstimateWindow &window;
    QString hinted;                              // the last hint, seen or not
    std::optional<std::pair<int, int>> nextLine; // Since the last word the user has typed there: sheet and line.
    std::optional<QString> displaced;            // The status line said this before the progress.
};
