// Private to the platform: the program's help texts. A topic is one Markdown file named by its number; its first
// heading is its title. Topics link to each other by number: [一覧](41020).
#pragma once

#include <QList>
#include <QString>

struct HelpTopic {
    int number;
    QString title, text;
};
QList<HelpTopic> helpTopics(const QString &folder = ":/help"); // They are sorted by number.
QList<HelpTopic> topicsWith(const QString &words, const QList<HelpTopic> &);
