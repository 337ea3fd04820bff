// The columns of the list: their titles, and their widths, which follow the window's or are the user's own.
#pragma once

#include "list_frame.h"

#include <array>

class ListColumns {
public:
    enum Column { Number, Name, Amount, Customer, Date, Person, Count };

    explicit ListColumns(ListFrame &);

    void prepare();
    void fit(Twips width, int highestNumber);

    // These are stored with the window's place.
    QStringList settings() const;
    void takeSettings(const QStringList &);

private:
    using Widths = std::array<double, Count>;
    Widths automatic(Twips width, int highestNumber) const;
    Widths present() const;
    void apply(const Widths &);
    void widen(double sizeBefore);
    void mnuColFix_Click();

    ListFrame &frame;
    Widths ColWidths{}; // The user's own are kept while the automatic ones hold.
};
