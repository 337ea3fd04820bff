// "print.log" and "mail.log" on the data server say what has left the house.
#pragma once

#include <optional>
#include <QString>

enum class OutputKind { Print, Mail };

struct OutputRecord {
    QString title;
    std::optional<QString> number = {};
    std::optional<QString> addressee = {};
    std::optional<QString> name = {};
    std::optional<QString> total = {};
    std::optional<QString> attachments = {};
    std::optional<QString> state = {};
};

namespace basQuillon {

void RegistOut(OutputKind, const OutputRecord &);

// The firm has one print log and one mail log, which are switched on and off for all its members and stations.
void LogsLoad();                      // into services.LogMode
void LogsSave(int bits, int logMode); // Of these bits only those are written that differ from the mode that was shown.

}
