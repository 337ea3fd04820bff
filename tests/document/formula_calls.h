// Formulas that call each function with each kind of argument.
#pragma once

#include "document/data/formula.h"

#include <QStringList>

inline QStringList formulaCalls(const QStringList &arguments)
{
    QStringList given{""}, formulas;
    for (const QString &first : arguments)
        for (const QString &second : arguments)
            for (const QString &third : arguments)
                given += {first, first + ',' + second, first + ',' + second + ',' + third};
    given.removeDuplicates();
    for (const Formula::Function &function : Formula::functions())
        for (const QString &each : given)
            formulas += '=' + QString(function.name) + each + ')';
    return formulas;
}
