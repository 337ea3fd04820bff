#include "output_log.h"

#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/core/services.h"

#include "platform/files/file.h"

#include <QRegularExpression>

namespace basQuillon {

void RegistOut(OutputKind kind, const OutputRecord &record)
try {
    const OnError report;
    const bool isPrint = kind == OutputKind::Print;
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
    // An addressee of two lines would pass for two entries.
    line.replace(QRegularExpression("[\r\n]+"), " ");
    File::appendLine(folders.NetPath + (isPrint ? "print.log" : "mail.log"), line);
}
catch (const Leave &) {
}

}
