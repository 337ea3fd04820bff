// The texts that a field has had since it got the focus.
#pragma once

#include <QStringList>

enum class History { Undo, Redo }; // Every history can be retraced in these two directions.

class TextHistory {
public:
    void save(const QString &text)
    {
        if (texts.size() == most)
            texts.removeFirst();
        texts.append(text);
        position = texts.size();
    }
    bool canUndo() const { return position > 0; }
    bool canRedo() const { return position < texts.size(); }

    // Exchange the text for an earlier or a later one. False: there is none that differs.
    bool undo(QString &text)
    {
        while (canUndo())
            if (swapIfOther(text, texts[--position]))
                return true;
        return false;
    }
    bool redo(QString &text)
    {
        while (canRedo())
            if (swapIfOther(text, texts[position++]))
                return true;
        return false;
    }

private:
    static bool swapIfOther(QString &text, QString &kept)
    {
        if (text == kept)
            return false;
        text.swap(kept);
        return true;
    }

    static constexpr int most = 11;
    QStringList texts;
    qsizetype position = 0;
};
