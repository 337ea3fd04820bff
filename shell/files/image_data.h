// For other editions: the text file that says where texts stand on an image.
#pragma once

#include <array>
#include <optional>
#include <QList>
#include <QString>

namespace basQuillon {

struct ImageData {
    struct Record {
        std::array<QString, 2> values;
        QString text;
        QList<double> numbers;
    };
    std::array<double, 5> header{};
    QString title;
    QList<Record> records;
};

// Answers nothing for a file that is missing, cut short or of another kind.
std::optional<ImageData> getImageData(const QString &path);

}
