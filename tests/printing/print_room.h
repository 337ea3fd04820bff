// A station whose printer is "PDF", with the print log on and its messages written down.
#pragma once

#include "home.h"
#include "print.h"

#include "shell/config/printers.h"
#include "shell/core/folders.h"
#include "shell/core/look.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"

#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "platform/files/paths.h"
#include "platform/values/sjis.h"

#include <gmock/gmock.h>
#include <QScopedValueRollback>

struct PrintRoom : testing::Test {
    PrintRoom()
    {
        folders = {.ProgPath = "C:\\EST\\", .NetPath = "C:\\EST\\"};
        Folder::makeAll(folders.ProgPath);
        File::replace(folders.ProgPath + "Name.dt", "");
        members = {};
        look = {};
        services = {.PrinterName = "PDF", .LogMode = PrintLog};
        printer = {};
        basQuillon::SetPdfFileName(pdf);
        msgBoxReply = [this](const QString &text, int, const QString &) {
            messages += text;
            return reply();
        };
    }
    ~PrintRoom() override
    {
        basQuillon::ResetPdfFileName();
        msgBoxReply = nullptr;
    }

    static QStringList linesOf(const QString &path)
    {
        return File::exists(path) ? Sjis::decode(File::content(path)).split("\r\n", Qt::SkipEmptyParts) : QStringList();
    }
    static QStringList printLog() { return linesOf("C:\\EST\\print.log"); }
    QString realPdf() const { return QString::fromUtf8(Paths::real(pdf)); }

    Home home;
    const QString pdf = "C:\\EST\\out.pdf";
    QStringList messages;
    std::function<int()> reply = [] { return Msg::okPressed; };
    QScopedValueRollback<decltype(now)> clock{now, [] { return QDateTime({2024, 5, 1}, {9, 5, 7}); }};
};

inline QStringList textsOf(const Page &page)
{
    QStringList all;
    for (const Page::Text &text : page.texts())
        all += text.text;
    return all;
}

inline QRectF boxOf(const Page &page, const QString &wanted)
{
    for (const Page::Text &text : page.texts())
        if (text.text == wanted)
            return text.box();
    ADD_FAILURE() << wanted.toStdString() << " is not on the page";
    return {};
}
