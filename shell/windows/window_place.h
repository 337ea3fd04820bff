// Windows come back where they were, with their tool bar, from a section of the member's settings.
#pragma once

#include <QStringList>

class Form;

namespace basQuillon {

QStringList FormLoad(Form &, const QString &section); // answers the window's own values
void FormSave(Form &, const QString &section, const QStringList &ownValues = {});

}
