#include "print_format.h"

using F = PrintFormat;

// From the lowest bit up. The two without a flag hold the paper.
// clang-format off
static constexpr std::array<bool F::*, 16> styleBits{
    &F::SpareStyle0,      &F::SpareStyle1,     &F::QuantityBeforeUnit, &F::RuleLines,
    &F::NarrowQuantities, &F::NarrowPrices,    &F::NarrowAmounts,      nullptr,
    nullptr,              &F::Portrait,        &F::DottedAfterName,    &F::ThisTime,
    &F::BreakdownOnCover, &F::MinusAsTriangle, &F::CoverUnnumbered,    &F::CompanyOnCover};
// clang-format on
static constexpr int paperShift = 7;
static const QStringList papers{"A4", "A3", "B5", "B4"};

quint16 PrintFormat::style() const
{
    int word = std::max(0, int(papers.indexOf(PaperSize))) << paperShift;
    for (size_t bit = 0; bit < styleBits.size(); ++bit)
        if (styleBits[bit] && this->*styleBits[bit])
            word |= 1 << bit;
    return quint16(word);
}

void PrintFormat::setStyle(quint16 word)
{
    PaperSize = papers[word >> paperShift & 3];
    for (size_t bit = 0; bit < styleBits.size(); ++bit)
        if (styleBits[bit])
            this->*styleBits[bit] = word >> bit & 1;
}
