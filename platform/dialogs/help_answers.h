// Private to the platform: finds what answers a question that somebody typed in his own words.
//
//     const HelpAnswers help(helpTopics(), "社員を登録する: 新しい人が入った、スタッフを増やす");
//     help.to("社員を増やしたい").answers; // the likeliest first
//
// From the known ways to ask it learns how far each sign, a letter or two that follow each other (行を, を消, 消す),
// speaks for each answer and against the others. Nothing else says what a question means: to mend an answer that is not
// found, or found for another, add to the wordings how people ask for it.
#pragma once

#include "help.h"

#include <QHash>
#include <valarray>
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
    struct Known {
        HelpAnswer answer;
        QStringList asked;
        QString letters; // of the answer
    };
    using EachAnswer = std::valarray<float>;
    struct Sign {
        float says = 0; // more, the fewer questions have it
        EachAnswer speaksFor;
    };
    using Said = std::vector<std::pair<int, float>>; // the signs of a question, and what share of it each says

    void read(const HelpTopic &, const QHash<QString, QStringList> &alsoAsked);
    void learn();
    Said saidBy(const QString &question) const;
    EachAnswer chances(const Said &) const; // 1 together

    QList<Known> known;
    QHash<QString, int> numbers; // of the signs
    std::vector<Sign> signs;
};

const HelpAnswers &shippedAnswers();
