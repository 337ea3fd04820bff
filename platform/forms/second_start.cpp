#include "second_start.h"

#include "form.h"
#include "platform/system/second_copy.h"

#include <QApplication>
#include <QWidget>

static void comeForward(Form &mainWindow)
{
    if (QWidget *const question = QApplication::activeModalWidget()) {
        question->setWindowState(question->windowState() & ~Qt::WindowMinimized);
        question->raise();
        return question->activateWindow();
    }
    Form *const usedLast = Form::active();
    for (Form *const form : {&mainWindow, usedLast})
        if (form && form->isLoaded() && form->visible())
            form->show();
}

void answerSecondStart(Form &mainWindow)
{
    onSecondCopy([&mainWindow] { comeForward(mainWindow); });
}
