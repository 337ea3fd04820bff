// Private to the platform: finds what answers a question that somebody typed in his own words.
//
//     const HelpAnswers help(helpTopics(), "社員を登録する\n    新しい人が入った、スタッフを増やす");
//     help.to("社員を増やしたい"); // the likeliest first
//
// Each sign of the question, a letter or two that follow each other (行を, を消, 消す), speaks for the answers that
// people ask for with it: the fewer answers have it, and the more of an answer's wordings, the louder. To mend an
// answer that is not found, or found for another, add to the wordings how people ask for it.
#pragma once

#include "help.h"

#include <QHash>
#include <vector>

// A line of a list that begins with its question in bold, "- **行を削除する**: …", or what stands below a heading.
struct HelpAnswer {
    int topic = 0;
    QString heading; // where it stands on the page; empty: at the top
    QString caption; // names it in a list
    QString text;    // as it stands on the page; none if it is a whole chapter
};

class HelpAnswers {
public:
    // The second text has each question in a line, and other wordings of it in the indented lines below.
    HelpAnswers(const QList<HelpTopic> &, const QString &wordings);

    QList<HelpAnswer> to(const QString &question) const;
    // The one whose question quotes the message: "「…のため閉じることができません」と出る".
    const HelpAnswer *about(const QString &message) const;

private:
    struct Known {
        HelpAnswer answer;
        QString text;         // as it is compared with what is typed, like the next ones
        QStringList asked;    // its wordings
        QStringList messages; // The wordings that quote one, as they are written.
    };
    struct Speaks {
        size_t answer;
        float loudness; // from 0 to 1
    };

    void read(const HelpTopic &, const QHash<QString, QStringList> &alsoAsked);
    void weigh();

    std::vector<Known> known;
    QHash<QString, std::vector<Speaks>> signs;
};

const HelpAnswers &shippedAnswers();
