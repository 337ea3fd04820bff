// Pages on their way to a printer. Nothing leaves before finish(): a job that is dropped prints nothing.
#pragma once

#include "printer.h"

#include <functional>
#include <memory>
#include <QCryptographicHash>

class PrintJob {
public:
    PrintJob(const Printer &, const QString &title);
    ~PrintJob();

    void add(const Page &); // It is made smaller if the printer's paper has no room for it.
    // True when the printer has taken the job or the file is written; false also when no file was chosen.
    // A printer that fails is error 482, and a second call tries again.
    bool finish(At = {});

    static QString pdfFolder; // The user is offered the one used last, or else that of their documents.
    static std::function<void()> pdfFolderChanged;

private:
    class Pdf;
    bool save(At);

    Printer printer;
    const QString title;
    std::unique_ptr<Pdf> pdf;
    QCryptographicHash pages{QCryptographicHash::Sha1};
    std::optional<Page> smallerSheet;
};
