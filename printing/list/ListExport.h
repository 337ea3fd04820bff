// Writes a list as a text file for spreadsheets. An older file of that name stays until the new one is whole.
#pragma once

#include "row_sink.h"

#include "platform/files/file.h"

class ListExport final : public RowSink {
public:
    using Separator = ListPrinter::Separator;

    ListExport(File opened, Separator, const QString &header, const QStringList &titles);

private:
    Result take(const ListPrinter::Row &) override;
    Result finish() override;
    QString field(const Value &) const;
    void write(const QList<Value> &);
    void writeHeader();
    Result outcome(int error) const;

    File file;
    const QString FileOut;
    const Separator separator;
    QList<QList<Value>> headerLines; // until they are written
};
