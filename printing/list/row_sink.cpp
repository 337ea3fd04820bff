#include "row_sink.h"

#include "shell/dialogs/status_box.h"

#include "platform/system/system.h"

using basQuillon::StatusBox;

RowSink::~RowSink()
{
    StatusBox("", Box::Close);
}

Result RowSink::OneLine(const ListPrinter::Row &row)
{
    constexpr double betweenLooks = 0.05; // Painting the box takes far longer than writing a row.
    if (take(row) == Result::Failed)
        return Result::Failed;
    if (monotonic() < nextLook)
        return Result::Done;
    const int answer = StatusBox(activity + " " + row.progress, Box::Cancel);
    nextLook = monotonic() + betweenLooks;
    return answer == Msg::cancelPressed ? Result::Failed : Result::Done;
}

Result RowSink::fin()
{
    StatusBox("", Box::Close);
    return finish();
}
