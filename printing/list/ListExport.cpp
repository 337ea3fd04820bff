#include "ListExport.h"

#include "platform/values/foreign_text.h"
#include "shell/dialogs/status_box.h"

#include <QRegularExpression>

ListExport::ListExport(File opened, Separator between, const QString &header, const QStringList &titles)
    : RowSink("ファイル出力中"), file(std::move(opened)), FileOut(file.path()),
      separator(between), headerLines{QList<Value>{header}, QList<Value>(titles.begin(), titles.end())}
{}

QString ListExport::field(const Value &cell) const
{
    static const QRegularExpression separating("[\t\r\n]+");
    QString text = ForeignText::asCell(cell.text());
    if (separator == Separator::Tab)
        return text.replace(separating, " ");
    return cell.isText() || cell.isDate() ? '"' + text.replace('"', "\"\"") + '"' : text;
}

void ListExport::write(const QList<Value> &cells)
{
    QStringList fields;
    for (const Value &cell : cells)
        fields += field(cell);
    const QString line = fields.join(separator == Separator::Tab ? '\t' : ',');
    file.printLine(QString(line).replace(ForeignText::cubed, u'3')); // The code page has no ³ that others can read.
}

void ListExport::writeHeader()
{
    for (const QList<Value> &line : std::exchange(headerLines, {}))
        write(line);
}

// The error dialog is not asked, because its 無視 would leave a file that lacks rows.
Result ListExport::outcome(int error) const
{
    if (error == 0)
        return Result::Done;
    basQuillon::StatusBox("", Box::Close);
    msgBox(FileOut + "\r\n" + errorText(error), Msg::Critical, "ファイル出力");
    return Result::Failed;
}

Result ListExport::take(const ListPrinter::Row &row)
{
    return outcome(tried([&] {
        writeHeader();
        write(row.cells);
    }));
}

Result ListExport::finish()
{
    return outcome(tried([&] {
        writeHeader();
        file.close();
    }));
}
