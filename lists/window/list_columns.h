// The columns of the list: what they show, and their widths, which follow the window's or are the user's own.
#pragma once

#include "list_frame.h"

struct PickEntry;

class ListColumns {
public:
    // The rows of the table that have rules of their own. Each station keeps its users' widths in the table's order, so
    // the numbers never change: a further column stands behind all others, and needs no name here without such a rule.
    enum Column { Number, Name, Amount, Customer };
    static const int count;
    static QStringList texts(const PickEntry &);

    explicit ListColumns(ListFrame &);

    void prepare();
    void fit(Twips width, int highestNumber);

    // These are stored with the window's place.
    QStringList settings() const;
    void takeSettings(const QStringList &);

private:
    using Widths = std::vector<double>;
    Widths automatic(Twips width, int highestNumber) const;
    Widths present() const;
    void apply(const Widths &);
    void widen(double sizeBefore);
    void mnuColFix_Click();

    ListFrame &frame;
    Widths ColWidths = Widths(size_t(count)); // The user's own are kept while the automatic ones hold.
};
