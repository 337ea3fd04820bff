// What is printed, and what the user has chosen for it.
#pragma once

#include "document/data/clsEstimate.h"
#include "shell/core/document_kind.h"
#include "shell/text/company_names.h"

#include <functional>

struct PrintedDocument {
    clsEstimate &document;
    DocumentKind wk = DocumentKind::Estimate;
    int book = 0;
    int EstNum = 0;
    bool SEE = false; // It is open for reference only.
    QStringList DetailTitle = {};

    const QString &Face(int field) const { return document.cover.Face[size_t(field)]; }
    const QString &estTitle() const { return document.flags.estTitle; }
    QString kindWord() const { return wk == DocumentKind::Estimate ? "見積" : "請求"; }
    QString numbered(const QString &title) const
    {
        return title + ' ' + QString::number(EstNum) + '[' + Face(Cover::Name) + ']';
    }
    // "請求書 12[受水槽清掃]桜台建設": a job may have several bills, and several customers the same job.
    QString named(const QString &title) const
    {
        return numbered(title) + basQuillon::withoutHonorific(Face(Cover::Customer));
    }
};

enum class CostMode { None, SideBySide, CostOnly, TwoRows };
enum class Language { Japanese, English, Both };
enum class BlankFigures { None, Quantities, Prices, Amounts, All }; // Every choice blanks the amounts too.

struct PrintOptions {
    bool cover = true;
    bool breakdown = true;
    bool details = true;
    QString firstSheet = {}, lastSheet = {}; // "3-2"; an empty one sets no limit.
    int firstDetailPage = 1;
    bool pagePerItem = false;
    int rowPitch = 7; // millimetres
    bool rules = true;
    bool skipZeroQuantities = false;
    bool thisTime = false;
    bool userFormat = false;
    QString honorific = "自動";
    BlankFigures blank = BlankFigures::None;
    CostMode costs = CostMode::None;
    Language language = Language::Japanese;

    bool showsCosts() const { return costs != CostMode::None; }
    bool comparesCosts() const { return costs == CostMode::SideBySide || costs == CostMode::TwoRows; }
    bool showsAmounts() const { return blank == BlankFigures::None; }
    bool showsTotal() const { return showsAmounts() && costs != CostMode::CostOnly; } // what the customer pays
    bool isForCustomer() const { return showsTotal() && !showsCosts() && (cover || breakdown); }

    // What the paper calls itself. Files and mails with costs must not look like those for the customer.
    QString titleOf(const PrintedDocument &source) const
    {
        return comparesCosts() ? source.kindWord() + "原価対照書" : showsCosts() ? "原価計算書" : source.estTitle();
    }
    // What its file is called. Whoever is asked for his prices need not know the customer.
    QString fileTitle(const PrintedDocument &source) const
    {
        const QString title = titleOf(source);
        if (showsAmounts())
            return source.named(cover ? title : title + "（明細）");
        const bool lacksPrices = blank == BlankFigures::Prices || blank == BlankFigures::All;
        return source.numbered(title + (lacksPrices ? "（単価なし）" : "（金額なし）"));
    }
};

// Is told how far a run has come, and answers false when the user has stopped it.
using Progress = std::function<bool(const QString &)>;
