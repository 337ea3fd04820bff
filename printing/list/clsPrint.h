// One run of a list: it chooses paper and printer, hands the rows to whoever lays them out or stores them, and
// delivers the pages at the end.
#pragma once

#include "AddressLayout.h"
#include "list_table.h"
#include "ListChart.h"
#include "printing/preview/Delivery.h"

#include <variant>

class clsPrint final : public ListPrinter {
public:
    bool IDout = false; // True drops all rows.

    void Arrange(const Setup &) override;
    int Arrange(const QString &file, const QStringList &titles, Separator) override;
    void dicArrange(const QList<Column> &, Output Prev, int bin = 0) override;
    void HeadData(const QList<Column> &);

    void OneLine(const Row &) override;
    void Counter(const QString &progress) override;
    double LineDraw(std::optional<int> lines = {}) override { return table() ? rows->LineDraw(lines) : 0; }
    void DirectPrint(const QString &, Across, Down, const std::optional<Font> & = {}) override;
    void HeadNew(std::optional<double> y = {}) override;
    // For all else that can be drawn. It is null when there is nothing to draw on, or the run is stopped.
    ListTable *table() { return isRunning() && rows && !IDout ? &*rows : nullptr; }

    void Cancel();
    void fin() override;

    bool doPreview() const { return output == Output::Preview; }
    const Printout &printout() const { return recorded; }

    // What follows is for other editions: the addresses of their customers, and windows that draw a chart.
    void labelArrange(const LabelLayout &, Output Prev, int bin = 0);
    void postArrange(const PostcardLayout &, Output Prev, int bin = 0);
    void MailArrange(const EnvelopeLayout &, Output Prev, int bin = 0);
    void LabelPrint(const AddressRecord &);
    void postPrint(const AddressRecord &);
    void MailPrint(const AddressRecord &);
    void Arrange(const ListChart::Setup &);
    void init(Output Prev); // an upright A4 sheet without columns, for free texts
    void PitchAdjust(double ratio);

private:
    void choosePaper(const QString &usualSize, const QString &usualOrient, int bin);
    void begin(Output, const QString &reportMode);
    void beginTable(Output, const QString &reportMode, int bin);
    bool isRunning();
    void Message(const QString &);
    QPointF margins() const { return QPoint(leftSide, upSide); }

    Printout recorded;
    Output output = Output::Paper;
    std::optional<clsFont> cfont;
    std::optional<ListTable> rows;
    std::optional<Delivery> delivery;
    std::unique_ptr<RowSink> sink;
    std::variant<std::monostate, LabelLayout, PostcardLayout, EnvelopeLayout> addresses;
    int labelCount = 0;
    bool hasTotals = false;
    bool dropped = false; // Callers clear Break after the setup, which must not revive a failed one.
};
