// What the commands of the price list window work with, and the one way in which they all run.
#pragma once

#include "detail_exchange.h"

#include "pricelist/editing/editors.h"
#include "shell/members/needed_right.h"

namespace Prices {

class Desk : public PriceQuestions {
public:
    explicit Desk(PriceFrame &window) : frame(window) {}

    PriceFrame &frame;
    Father father;
    PriceBook book{*this};
    PriceView view{frame, book, father};
    Editors editors{frame, book, view};
    DetailExchange details{book, view};

    // Stores whatever is being typed, does the work and shows the result. Files may be waited for with events going
    // on, so a command that comes meanwhile is dropped.
    void run(const char *procedure, const std::function<void()> &work);
    bool isRunning() const { return running; }

    // Marked rows wait until they are quoted, and there the user is told. True: he is to see first what has changed.
    bool learnNews() { return book.marks().isEmpty() && isRenewed(); }
    bool isRenewed();

    // What an item of the menus does. None: no right is needed, or the work asks for those of its steps.
    template<class Part>
    Event<>::Handler command(const char *procedure, const std::optional<NeededRight> &right, Part *part,
                             void (Part::*work)())
    {
        return [this, procedure, right, part, work] {
            run(procedure, [&] {
                if (!right || basQuillon::isGranted(*right))
                    (part->*work)();
            });
        };
    }

    bool hasDeclined = false; // The user would not write over what another station has changed.
    void sayAfterwards(const QString &status) { closingWord = status; }
    void tellUsual(Outcome); // those that mean the same for every command
    void tell(const ChangeAccount &, const QString &done, const QString &title);

private:
    bool mayOverwrite(const QString &path) override;
    bool maySaveFew(int items) override;
    void tellDamage(const QString &path) override;

    bool running = false;
    QString closingWord;
};

bool hasRight(const QString &feature, Right::Path); // A refusal is told.
void refuse(const QString &reason, const QString &title = "単価");

}
