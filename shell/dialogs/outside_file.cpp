#include "outside_file.h"

#include "platform/dialogs/dialogs.h"

#include <QRegularExpression>

namespace basQuillon {

bool isOutsideFile(const QString &path, const QString &caption)
{
    // Dots, blanks and slashes at the end of a name are passed over, and ".." hides what stands before it.
    static const QRegularExpression own(R"((\.(bak|bat|del|dt|exe|fc|ini|log|mdb|mit|ocx)|[\\/]\.\.)[ .\\/]*$)",
                                        QRegularExpression::CaseInsensitiveOption);
    if (!path.contains(own))
        return true;
    msgBox("クイロンが使うファイルは指定できません。\r別の名前のファイルを指定してください。", Msg::Exclamation,
           caption);
    return false;
}

}
