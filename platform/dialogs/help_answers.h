// Private to the platform: finds what answers a question that somebody typed in his own words.
//
//     const HelpAnswers help(helpTopics(), "社員を登録する: 新しい人が入った、スタッフを増やす");
//     help.to("社員を増やしたい").answers; // the best first; none rather than one about something else
//
// People write the same wish in much the same letters, so what is typed is compared with the known ways to ask for each
// answer, two letters at a time: 行を, を消, 消す. The fewer answers a pair belongs to, the more it says.
#pragma once

#include "help.h"

#include <QHash>
#include <QSet>

// A line of a list that begins with its question in bold, "- **行を削除する**: …", or what stands below a heading.
struct HelpAnswer {
    int topic = 0;
    QString heading; // where it stands on the page; empty: at the top
    QString caption; // names it in a list
    QString text;    // as it stands on the page; none if it is a whole chapter
};

class HelpAnswers {
public:
    struct Found {
        QList<HelpAnswer> answers;
        bool isSure = false; // Otherwise the question may have meant something else.
    };

    // The second text has a line for each question, with other wordings of it.
    HelpAnswers(const QList<HelpTopic> &, const QString &wordings);

    Found to(const QString &question) const;
    // The one whose question quotes the message: "「…のため閉じることができません」と出る".
    const HelpAnswer *about(const QString &message) const;

private:
    using Pairs = QSet<QString>;
    struct Wording {
        QString text;
        Pairs pairs;
        double weight = 0;
    };
    struct Known {
        HelpAnswer answer;
        QList<Wording> wordings;
        QString letters;                    // of the answer
        QHash<QString, double> common = {}; // how many of the wordings have a pair, from 0 to 1
        double weight = 0;                  // of these
    };

    void read(const HelpTopic &);
    void weigh();
    double weightOf(const Pairs &) const;
    double likeness(const Known &, const Pairs &question) const;

    QHash<QString, QStringList> alsoAsked;
    QList<Known> known;
    QHash<QString, double> weights;
};

const HelpAnswers &shippedAnswers();
