#include "drawing_check.h"

#include <QBuffer>
#include <QHash>
#include <QImageReader>
#include <QXmlStreamReader>

namespace {

constexpr double mostElements = 500'000;
constexpr int deepest = 200; // Each level is drawn within the one above it.

struct Group {
    double elements = 0;
    QStringList uses; // the names of other groups
};

// With all that it uses. One that uses itself has no end.
double elementsOf(const QString &name, QHash<QString, Group> &groups, int level = 0)
{
    const auto group = groups.find(name);
    if (group == groups.end())
        return 0;
    if (level > deepest)
        return mostElements + 1;
    double all = std::exchange(group->elements, mostElements + 1);
    for (const QString &used : std::exchange(group->uses, {}))
        all += elementsOf(used, groups, level + 1);
    return group->elements = all;
}

// Other files are not followed, nor a drawing within a drawing.
bool isPhoto(const QString &source)
{
    const QString coding = "base64,";
    const qsizetype data = source.startsWith("data:") ? source.indexOf(coding) : -1;
    QBuffer bytes;
    bytes.setData(QByteArray::fromBase64(source.mid(data + coding.size()).toLatin1()));
    bytes.open(QIODevice::ReadOnly);
    return data > 0 && !QImageReader::imageFormat(&bytes).startsWith("svg");
}

}

bool isDrawable(const QByteArray &svg)
{
    QHash<QString, Group> groups;
    QStringList open;
    QString whole;
    QXmlStreamReader xml(svg);
    while (!xml.atEnd()) {
        const auto token = xml.readNext();
        if (token == QXmlStreamReader::EndElement)
            open.removeLast();
        if (token != QXmlStreamReader::StartElement)
            continue;
        QString name, source;
        for (const QXmlStreamAttribute &each : xml.attributes())
            if (each.name() == u"id")
                name = each.value().toString();
            else if (each.name() == u"href")
                source = each.value().toString();
        if (groups.isEmpty())
            whole = name = name.isEmpty() ? "/" : name;
        open.append(name);
        if (open.size() > deepest || (xml.name() == u"image" && !isPhoto(source)))
            return false;
        for (const QString &each : std::as_const(open))
            if (!each.isEmpty()) {
                Group &group = groups[each];
                ++group.elements;
                if (xml.name() == u"use")
                    group.uses.append(source.mid(1));
            }
    }
    return elementsOf(whole, groups) <= mostElements;
}
