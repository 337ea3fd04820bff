#include "home.h"
#include "print.h"

#include "platform/controls/timer.h"
#include "platform/files/file.h"
#include "platform/values/sjis.h"
#include "shell/core/folders.h"
#include "shell/core/services.h"
#include "shell/dialogs/frmError.h"
#include "shell/session/error_report.h"

#include <gmock/gmock.h>

namespace {

using namespace testing;

// Presses one button after the other, each on the next error dialog that comes up.
class Impatient : public Form {
public:
    explicit Impatient(QStringList buttons) : Form("Impatient", "", 1000, 1000), left(std::move(buttons))
    {
        timer.on.tick = [this] {
            for (const auto &form : Form::all())
                if (auto *dialog = dynamic_cast<frmError *>(form.get());
                    dialog && dialog->visible() && !left.isEmpty()) {
                    seen << dialog->lblErrorMsg.caption();
                    dialog->find<Button>(left.takeFirst())->press();
                    return;
                }
        };
        load();
    }
    QStringList left, seen;

private:
    Timer timer{this, "timer", 5};
};

class ErrorReport : public Test {
protected:
    ErrorReport()
    {
        folders.ProgPath = "C:\\EST\\";
        services.LogMode = ErrorLog;
        now = [] { return QDateTime({2026, 3, 4}, {5, 6, 7}); };
        basQuillon::installErrorReporter();
    }
    Home home;
};

int sizeOf(const QString &path)
try {
    const OnError report{Answer::Report, {"frmTest", "sizeOf"}};
    return int(File::size(path, At{12})) + 1;
}
catch (const Leave &) {
    return -1;
}

TEST_F(ErrorReport, AnswersDecideHowTheProcedureGoesOn)
{
    const auto user = std::make_shared<Impatient>(QStringList{"cmdRetray", "cmdIgnore", "cmdExit"});
    EXPECT_EQ(sizeOf("C:\\EST\\gone"), 1);
    EXPECT_EQ(user->left, QStringList{"cmdExit"});
    EXPECT_EQ(sizeOf("C:\\EST\\gone"), -1);
    EXPECT_THAT(user->seen,
                ElementsAre("53.ファイルがありません", "53.ファイルがありません", "53.ファイルがありません"));
    user->unload();

    const QByteArray log = File::content("C:\\EST\\error.dt");
    EXPECT_EQ(log.count("\r\n"), 3);
    EXPECT_THAT(
        Sjis::decode(log).toStdString(),
        MatchesRegex(
            "(brk[0-9.]+ frmTest sizeOf 53-12 ファイルがありません error_report_test.cpp 03-04-2026 05:06:07\r\n)+"));
}

TEST_F(ErrorReport, AnUnwritableLogHidesNothing)
{
    Folder::makeAll("C:\\EST\\error.dt");
    const auto user = std::make_shared<Impatient>(QStringList{"cmdExit"});
    EXPECT_EQ(sizeOf("C:\\gone"), -1);
    EXPECT_EQ(user->seen.size(), 1);
    user->unload();
}

}
