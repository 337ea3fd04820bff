// The window's tick of one second: it saves the document every few minutes, and keeps its lock over midnight.
#pragma once

#include "arrangement.h"
#include "list_entry.h"

class AutoSaver : private EstimateParts {
public:
    AutoSaver(const EstimateParts &, Arrangement &, ListEntry &);
    ~AutoSaver();

    static inline const QString failure = "自動保存できませんでした";

private:
    void timFileSave_Timer();
    bool mayCount() const;
    void save();

    Arrangement &arrangement;
    ListEntry &entry;
    int seconds;
};
