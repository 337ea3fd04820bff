#include "status_comment.h"

#include "frmMenu.h"
#include "shell/windows/status_bar.h"

void basQuillon::StatusComment(CommentTime time, Form *window, const QString &text)
{
    static std::weak_ptr<Form> keptWindow;
    static QString keptText;
    if (window) {
        keptWindow = window->weak_from_this();
        keptText = text;
    }
    Timer &timer = the<frmMenu>().timComment;
    timer.setRunning(false);
    if (time == CommentTime::Soon)
        timer.setRunning(true);
    else if (const auto form = keptWindow.lock())
        StatusMessage(*form, keptText);
}
