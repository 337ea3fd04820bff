// 検索 finds one entry after the other; 一覧抽出 shows only those whose covers meet some criteria.
#pragma once

#include "list_commands.h"

#include "lists/dialogs/frmSearch.h"
#include "lists/runs/list_report.h"

class FindCommands : public ListCommands {
public:
    explicit FindCommands(const ListParts &);

    void DataSearch(ListSearch::Direction); // It repeats the last search.
    void forget();                          // The window closes.

private:
    void mnuSearch_Click();
    void mnuQueryList_Click();
    int positionOf(const QString &number, const ListImage &) const; // 0: it is not in the list that is shown.
    std::optional<Extract> extract(const ListImage &, const ListRequest &, std::optional<CoverScan> &);

    ListSearch search;
    bool isNewWord = false; // The user has just typed it.
    std::shared_ptr<frmSearch> dialog;
};
