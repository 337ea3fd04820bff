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
    void Arrange(const ListChart::Setup &);
    void dicArrange(const QList<Column> &, Output Prev, int bin = 0) override;
    void init(Output Prev); // an upright A4 sheet without columns, for free texts
    void HeadData(const QList<Column> &);

    void OneLine(const Row &) override;
    void Counter(const QString &progress) override;
    double LineDraw(std::optional<int> lines = {}) override;
    void DirectPrint(const QString &, Across, Down, const std::optional<Font> & = {}) override;
    void HeadNew(std::optional<double> y = {}) override;
    void PitchAdjust(double ratio);
    // For all else that can be drawn. It is null when there is nothing to draw on, or the run is stopped.
    ListTable *table();

    void labelArrange(const LabelLayout &, Output Prev, int bin = 0);
    void postArrange(const PostcardLayout &, Output Prev, int bin = 0);
    void MailArrange(const EnvelopeLayout &, Output Prev, int bin = 0);
    void LabelPrint(const AddressRecord &);
    void postPrint(const AddressRecord &);
    void MailPrint(const AddressRecord &);

    void Cancel();
    void fin() override;

    bool doPreview() const { return output == Output::Preview; }
    const Printout &printout() const { return recorded; }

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
