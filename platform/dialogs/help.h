// Private to the platform: the program's help texts. A topic is one Markdown file named by its number; its first
// heading is its title. Topics link to each other by number, and to a heading by its text:
// [一覧](41020), [キー](41020#キー).
#pragma once

#include <QList>
#include <QString>

struct HelpTopic {
    int number;
    QString title, text;
};
// The lowest number is the contents. The topics that it links to follow in its order, then the others by number.
QList<HelpTopic> helpTopics(const QString &folder = ":/help");
