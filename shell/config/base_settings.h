// "Brisk.dt" in the program folder: what one station keeps for all its members, each value in its own place.
#pragma once

#include <array>
#include <QList>
#include <QString>

namespace basQuillon {

// The checks put defaults in place of values that cannot be used.
enum class BaseChecks { Skip, Apply };
void SetBase(BaseChecks);
void BaseSave();

// Values without a use here; they go back as they came.
struct Carried {
    std::array<int, 4> numbers5{};
    int number10 = 0, number20 = 0, number81 = 3, station = 0; // station: drawn once, from 1 to 100000
    QString text14, text15;
    int eraNumber = 1;
    struct Era {
        QString name;
        int year;
    };
    QList<Era> eras{{"昭和", 1925}, {"平成", 1983}, {"", 0}};
    QString eraText;
    QString mapProgram = "Map.Application", text39;
    int dial65 = 0, dial69 = 0;
    bool dial68 = false;
    QString dial66, dial67, dial70, dial71;
    QString text73, text78, text79;
};
inline Carried carried;

}
