// One line of a price file. It keeps its bytes until the text is changed, because some characters have several codes.
#pragma once

#include <QByteArray>
#include <QList>
#include <QString>

namespace Prices {

class StoredText {
public:
    StoredText() = default;
    explicit StoredText(QByteArrayView line) : stored(line.toByteArray()) {}

    QString text() const;
    void setText(const QString &); // A line break becomes a blank: it would shift all later values of the file.
    bool isEmpty() const { return stored.isEmpty(); }
    const QByteArray &bytes() const { return stored; }
    bool operator==(const StoredText &) const = default;

private:
    QByteArray stored;
};

inline constexpr char lineEnd[] = "\r\n";

QList<QByteArrayView> linesOf(QByteArrayView file);

}
