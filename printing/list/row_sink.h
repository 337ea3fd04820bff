// What takes the rows of a list in place of paper, while the status box tells how far it is.
#pragma once

#include "shell/core/list_printer.h"
#include "shell/core/result.h"

class RowSink {
public:
    virtual ~RowSink();

    // A run that has failed or was cancelled is over: the sink is dropped, and leaves nothing behind.
    Result OneLine(const ListPrinter::Row &);
    Result fin();

protected:
    explicit RowSink(const QString &progressText) : activity(progressText) {}

    virtual Result take(const ListPrinter::Row &) = 0;
    virtual Result finish() = 0;

private:
    const QString activity;
    double nextLook = 0;
};
