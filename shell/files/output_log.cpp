#include "output_log.h"

#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"
#include "shell/files/file_names.h"
#include "shell/files/section_files.h"

#include "platform/files/file.h"

#include <QRegularExpression>

namespace basQuillon {

static const QString switches = "[記録]";
static constexpr LogBits firmsLogs[] = {PrintLog, MailLog};

void LogsLoad()
{
    QStringList stored;
    Exload(WinFileName(), switches, stored);
    for (int line = 0; const LogBits log : firmsLogs)
        if (const QString on = stored.value(line++); !on.isEmpty()) // else nobody has decided for the firm yet
            services.LogMode = on == "1" ? services.LogMode | log : services.LogMode & ~log;
}

void LogsSave(int bits, int shown)
{
    exChange(WinFileName(), switches, [&](QStringList &stored) {
        stored.resize(std::size(firmsLogs));
        for (int line = 0; const LogBits log : firmsLogs) {
            QString &on = stored[line++];
            if (log & bits && (on.isEmpty() || log & (services.LogMode ^ shown)))
                on = services.LogMode & log ? "1" : "0";
        }
    });
}

void RegistOut(OutputKind kind, const OutputRecord &record)
try {
    const OnError report;
    const bool isPrint = kind == OutputKind::Print;
    LogsLoad();
    if (!(services.LogMode & (isPrint ? PrintLog : MailLog)))
        return;

    QString line = record.title + ",日時=" + now().toString("yyyy/MM/dd HH:mm:ss");
    const auto add = [&](const QString &label, const std::optional<QString> &value) {
        if (value)
            line += "," + label + "=" + *value;
    };
    if (members.NetWork)
        add("担当", members.ChergeTable.value(members.ChergeIndex).Name);
    add("番号", record.number);
    add("宛先", record.addressee);
    add("名称", record.name);
    add("合計", record.total);
    add("添付", record.attachments);
    add("状態", record.state);
    // An addressee of two lines would pass for two entries.
    line.replace(QRegularExpression("[\r\n]+"), " ");
    File::appendLine(folders.NetPath + (isPrint ? "print.log" : "mail.log"), line);
}
catch (const Leave &) {
}

}
