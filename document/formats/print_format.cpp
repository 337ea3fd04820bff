#include "print_format.h"

using F = PrintFormat;

// From the lowest bit up. The two without a flag hold the paper.
static constexpr std::array<bool F::*, 16> styleBits{
    &F::StyleFlag0,  &F::StyleFlag1,  &F::StyleFlag2,  &F::RuleLines,  &F::StyleFlag4,  &F::StyleFlag5,
    &F::StyleFlag6,  nullptr,         nullptr,         &F::Landscape,  &F::StyleFlag10, &F::ThisTime,
    &F::StyleFlag12, &F::StyleFlag13, &F::StyleFlag14, &F::StyleFlag15};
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
