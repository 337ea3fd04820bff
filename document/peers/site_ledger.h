// For other editions: what the lists ask of the windows of a site ledger (工事台帳). Its records come from
// basBrisk::SiteRead.
#pragma once

#include "shell/core/document_kind.h"

#include <QString>

// The list of sites: as<SiteList>(PickForms[Sites]).
struct SiteList {
    virtual ~SiteList() = default;
    virtual int LockOn(int site) = 0; // the member who has the record open; 0: nobody
};

// The window of one site. While it is open, its record is changed through it.
struct OpenSite {
    struct Row {
        int number;
        QString name;
        QString date;
        QString total;
    };

    virtual ~OpenSite() = default;
    virtual int siteNumber() const = 0; // 0 while the window is not in use
    virtual void SetEstData(DocumentKind, const Row &) = 0;
};
