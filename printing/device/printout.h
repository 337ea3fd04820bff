// Everything that one run has laid out. Nothing has been shown or printed yet.
#pragma once

#include "shell/files/output_log.h"

#include "platform/print/printer.h"

struct Printout {
    Printer printer; // with paper, bin and copies; the preview measures with it too
    QString caption; // of the preview and of the job: "見積書"
    QList<Page> pages;
    OutputRecord logLine;                 // It is written when the printer has taken the job.
    std::optional<QString> document = {}; // its name; a list has none
    QString name = {};                    // of its file

    QString heading() const { return document ? caption + " 印刷 [" + *document + ']' : caption; }
    QString jobName() const // A PDF is called so too.
    {
        return !name.isEmpty() ? name : caption.isEmpty() ? logLine.title : caption;
    }
};
