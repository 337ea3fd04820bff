// The texts that a field has had since it got the focus.
#pragma once

#include <QStringList>

enum class History { Undo, Redo }; // Every history can be retraced in these two directions.

class TextHistory {
public:
    void save(const QString &text)
    {
        constexpr qsizetype most = 11;
        if (texts.size() == most)
            texts.removeFirst();
        texts.append(text);
        position = texts.size();
    }
    bool canRetrace(History way) const { return way == History::Undo ? position > 0 : position < texts.size(); }

    // Exchanges the text for the next one that differs. False: there is none.
    bool retrace(History way, QString &text)
    {
        while (canRetrace(way)) {
            QString &kept = texts[way == History::Undo ? --position : position++];
            if (kept == text)
                continue;
            text.swap(kept);
            return true;
        }
        return false;
    }

private:
    QStringList texts;
    qsizetype position = 0;
};
