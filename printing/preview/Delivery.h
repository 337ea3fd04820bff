// Takes a finished printout to the preview or to its printer, and then logs it. One object serves one run:
//
//     Delivery(Output::Preview).deliver(printout);
//
// A run that takes long to lay out makes it earlier, and calls progress() as it goes.
#pragma once

#include "frmPreview.h"
#include "printing/device/printout.h"
#include "shell/core/output.h"

class Delivery {
public:
    using Subject = frmPreview::Subject;
    enum class Outcome {
        Printed, // The printer has taken the job, or the PDF is written whole.
        Shown,   // The preview has come to the last page.
        Stopped, // by the user; also when there is no page at all
        Failed   // The user has been told.
    };

    explicit Delivery(Output, Subject = Subject::Document);
    ~Delivery();
    Delivery(const Delivery &) = delete;

    // Shows the text in the strip. False means that the user has stopped the run, now or earlier.
    [[nodiscard]] bool progress(const QString &caption, const QString &text);
    Outcome deliver(const Printout &);

private:
    bool goesOn(const QString &caption, const QString &text);
    Outcome preview(const Printout &);
    Outcome print(const Printout &);
    Outcome send(const Printout &, const Printer &);
    void closeWindow();

    frmPreview &Preview = the<frmPreview>();
    const Output output;
    const Subject subject;
    double nextLook;
    bool stripShown = false;
    bool stopped = false;
};
