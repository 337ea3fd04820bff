// Private to the platform: finds what answers a question that somebody typed in his own words.
//
//     const HelpAnswers help(helpTopics(), "担当者 社員");
//     help.to("社員を増やしたい"); // the best answer first; none rather than one about something else
#pragma once

#include "help.h"

#include <QHash>
#include <QSet>

// What stands below a heading, or a line of a list that begins with its question in bold: "- **行を消す**: …". The
// question may have several wordings, with 、 between them.
struct HelpAnswer {
    int topic = 0;
    QString heading;                    // where it stands on the page; empty: at the top
    QString caption;                    // names it in a list
    bool isQuestion = false;            // a line that answers one, not a chapter
    QList<QSet<QString>> wordings = {}; // of the heading
    QSet<QString> words = {};           // also those of the text, and of the titles above
};

struct TextPlace {
    qsizetype start, length;
};

class HelpAnswers {
public:
    // The second text has a line for each group of words that mean the same. Words behind "-" say nothing about the
    // matter.
    HelpAnswers(const QList<HelpTopic> &, const QString &sameWords);

    QList<HelpAnswer> to(const QString &question) const;
    // The one whose title quotes the message: "「…のため閉じることができません」と出る".
    const HelpAnswer *about(const QString &message) const;
    QList<TextPlace> placesOf(const QString &question, const QString &text) const;

private:
    struct Word;
    struct Asked {
        QString text;
        QSet<QString> meant; // what the pages call it
        double weight = 0;   // The rarer a word is in them, the more it says.
    };

    void read(const HelpTopic &);
    QList<Word> wordsIn(const QString &text) const;
    QSet<QString> namesIn(const QString &text) const;
    QStringList partsOf(const QString &word) const;
    QSet<QString> meantBy(const QString &word) const;
    bool isKnown(const QString &word) const;
    double weightOf(const QSet<QString> &meant) const;
    QList<Asked> asked(const QString &question) const;
    double likeness(const HelpAnswer &, const QList<Asked> &) const;

    QList<HelpAnswer> answers;
    QHash<QString, double> weights; // of the words in headings
    QHash<QString, QSet<QString>> same;
    QSet<QString> empty;   // words that say nothing
    QStringList kanaWords; // Between particles and endings only these are known.
    QSet<QString> vocabulary;
};

const HelpAnswers &shippedAnswers();
