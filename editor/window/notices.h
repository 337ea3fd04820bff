// What the document window tells its user: message boxes and the status line. While it works unseen for another
// window it says nothing, and every question is answered with no.
#pragma once

#include "estimate_window.h"

#include <optional>

class Notices : public Messages {
public:
    explicit Notices(EstimateWindow &);

    void tell(const QString &text, const QString &caption, Icon = Exclamation) override;
    bool confirm(const QString &text, const QString &caption, Icon = Question) override;
    bool confirmLoss(const QString &text,
                     const QString &caption = {}) override; // without a caption: the document's kind
    bool warn(const QString &text, const QString &caption) override;
    void status(const QString &text) override; // during long work
    void progress(const QString &text) override;
    void askToWait(const QString &text) override;

    void refuse(const QString &text, const QString &caption = {}); // without a caption: the document's kind
    void hint(const QString &text);
    void lastWord(const QString &text); // Call after a command. The hint of the cell that opens next gives way to it.

    // Shows a hint for as long as it lives, and then the former one again.
    class Passing {
    public:
        Passing(Notices &, const QString &text);
        Passing(const Passing &) = delete;
        ~Passing();

    private:
        Notices &notices;
        const QString before;
    };

private:
    int box(const QString &text, int style, const QString &caption);

    EstimateWindow &window;
    QString lingering;
    std::optional<QString> displaced; // The status line said this before the progress.
};
