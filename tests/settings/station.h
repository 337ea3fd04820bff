// A station with a data folder on C:, and its settings window.
#pragma once

#include "settings/frmUtility.h"

#include "shell/config/data_folder.h"
#include "shell/core/books.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/look.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"
#include "shell/core/typing.h"
#include "shell/members/member_register.h"
#include "shell/session/frmMenu.h"
#include "shell/session/frmOpen.h"

#include "platform/controls/timer.h"
#include "platform/files/file.h"

#include "elsewhere.h"
#include "home.h"
#include "office.h"
#include "print.h"

#include <gtest/gtest.h>
#include <QScopedValueRollback>

using namespace basQuillon;

// Types the code as soon as the sign-in asks for it.
struct Doorkeeper : Form {
    explicit Doorkeeper(QString &wanted) : Form("Doorkeeper", "", 100, 100), code(wanted)
    {
        tick.on.tick = [this] {
            frmOpen &opening = the<frmOpen>();
            if (!opening.isLoaded() || !opening.txtChergeCode.visible())
                return;
            if (opening.cmbChergeName.text().isEmpty())
                opening.cmbChergeName.setListIndex(0);
            opening.txtChergeCode.setText(code);
            opening.cmdOk.press();
        };
    }
    QString &code;
    Timer tick{this, "tick", 20};
};

struct StationTest : testing::Test {
    Home home;
    QStringList said;
    QMap<QString, int> answers; // where it is not yes or OK
    QString code = "1234";
    std::shared_ptr<Doorkeeper> keeper = std::make_shared<Doorkeeper>(code);
    QScopedValueRollback<decltype(msgBoxReply)> replies{
        msgBoxReply, [this](const QString &text, int style, const QString &) {
            said.append(text);
            const int buttons = style & 15;
            const bool asks = buttons == Msg::YesNo || buttons == Msg::YesNoCancel;
            return answers.value(text, asks ? Msg::yesPressed : Msg::okPressed);
        }};

    void SetUp() override
    {
        reset();
        company.DosCompat = false;
        folders.ProgFolder = "\\EST";
        folders.ProgPath = "C:\\EST\\";
        MakeProgramFolder();
        ASSERT_EQ(EstDataDir(folders.ProgPath), "");
        useDataFolder("C:\\EST\\DATA\\");
        keeper->load();
        the<frmUtility>().show();
    }
    void TearDown() override
    {
        basBrisk::ChergeEntry(basBrisk::Registration::SignOut);
        keeper->unload();
        the<frmUtility>().unload();
        the<frmUtility>().unload(); // hidden by the first
        the<frmMenu>().hide();
        reset();
    }
    static void reset() { folders = {}, members = {}, books = {}, company = {}, look = {}, typing = {}, services = {}; }
};
