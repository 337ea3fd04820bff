// What another program reads from a PDF. Paths are the machine's own, measures millimetres from the sheet's corner.
#pragma once

#include <QProcess>
#include <QRectF>
#include <QXmlStreamReader>

struct PdfPage {
    struct Word {
        QString text;
        QRectF box;
    };
    QSizeF sheet;
    QList<Word> words;
};

inline QByteArray outputOf(const QString &program, const QStringList &arguments)
{
    QProcess process;
    process.start(program, arguments);
    process.waitForFinished(-1);
    return process.readAllStandardOutput();
}

inline QList<PdfPage> readPdf(const QString &path)
{
    QList<PdfPage> pages;
    QXmlStreamReader reader(outputOf("pdftotext", {"-bbox", path, "-"}));
    const auto measure = [&](const char *name) { return reader.attributes().value(name).toDouble() * 25.4 / 72; };
    while (!reader.atEnd()) {
        if (reader.readNext() != QXmlStreamReader::StartElement)
            continue;
        if (reader.name() == u"page")
            pages.append({{measure("width"), measure("height")}, {}});
        if (reader.name() == u"word") {
            const QRectF box(QPointF(measure("xMin"), measure("yMin")), QPointF(measure("xMax"), measure("yMax")));
            pages.last().words.append({reader.readElementText(), box});
        }
    }
    return pages;
}
