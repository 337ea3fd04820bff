// For other editions, whose ledgers hold documents: covers of those that a list names by their numbers. The document's
// reader opens them, no window is needed.
#pragma once

#include "file_head.h"
#include "document/data/window.h"
#include "shell/core/document_kind.h"

#include <functional>
#include <vector>

class ListedCovers {
public:
    using FileNames = std::function<QString(int number)>; // The list answers the path, without its extension.
    ListedCovers(DocumentKind documentKind, FileNames list) : kind(documentKind), takeFileName(std::move(list)) {}

    Asked<Messages> messages;

    struct Row {
        int number;
        QString name, date, total;
    };
    std::vector<Row> estGet(const QString &list, bool quiet = false) const; // "x,12,15": 12 and 15; "12": 12
    std::optional<ListedCover> ListFaceRead(int number) const; // field 0 is the date of issue: "2024/05/01"
    void ListFaceWrite(int number, ListedCover) const;

private:
    const DocumentKind kind;
    const FileNames takeFileName;
};

namespace basEstimate {

void SetExportAttr(int attributes); // 1 makes the last exported file read-only; other values mean nothing here.

}
