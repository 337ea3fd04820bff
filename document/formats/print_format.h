// A print format (印刷書式): paper, fonts, the cover's items and the look of the sheets. Measures are millimetres.
#pragma once

#include "platform/values/value.h"
#include "shell/core/font_spec.h"

#include <array>
#include <QList>
#include <QStringList>

struct FaceRule {                                    // a line or box of the cover
    enum Kinds { None, Thin, Thick, Double, Solid }; // Any other kind is dotted.

    int Shown = 0;
    int Spare = 0;
    Money Left, Top, Width, Height;
    int Kind = None;
    QString Name;
    Color Colour = Black;
    int Fill = 0; // 0 is none and 1 is plain; the others are hatches.

    bool operator==(const FaceRule &) const = default;
};

struct PrintPart { // a text of the cover
    int Shown = 0;
    int Spare = 0;
    double X = 0, Y = 0, Width = 0, Height = 0;
    QString Text;
    FontSpec Font;

    bool operator==(const PrintPart &) const = default;
};

struct FaceItem {
    // Every format has these; further items show the cover field that FaceTitles names.
    enum Standard {
        Title = 1,
        Number,
        IssueDate,
        Total,
        Amount,
        Tax,
        Name,
        Site,
        Customer,
        CustomerDepartment,
        ExcludedWork,
        Bank,
        Validity,
        PaymentTerms,
        Remarks,
        PlannedPeriod,
        Company,
        Address1,
        Address2,
        Address3,
        Department,
        PersonInCharge,
        WholeAmount,
        Received,
        ThisTime,
        Later
    };
    static constexpr int standardCount = Later;

    PrintPart label;
    PrintPart value; // Its text is a pattern; without a place of its own it follows the label.

    bool operator==(const FaceItem &) const = default;
};

struct FaceImage {
    int Shown = 0;
    int Spare = 0;
    Money Left, Top, Width, Height;
    QString File;
    int RasterMode = 0; // Files number the ways of Page::Blend in their order.

    bool operator==(const FaceImage &) const = default;
};

struct PrintFormat {
    QString Name;
    QString Printer; // Empty means the program's.
    QString PrinterSetup;
    bool NoColour = false;
    FontSpec MainFont;
    FontSpec NumberFont;

    QList<Value> FaceTitles;   // From 1, for each item: the cover field that it shows, counted from 0, or a word.
    QList<FaceRule> FaceRules; // The first two are the upper and the lower rule.
    QList<FaceItem> FaceParts; // They count from 1.
    QString Honorific;

    QString PaperSize;
    bool Portrait = false;
    bool RuleLines = false;
    bool ThisTime = false;
    bool BreakdownOnCover = false, CoverUnnumbered = false, CompanyOnCover = false;
    bool QuantityBeforeUnit = false, DottedAfterName = false, MinusAsTriangle = false;
    bool NarrowQuantities = false, NarrowPrices = false, NarrowAmounts = false;
    bool SpecificationBelowName = false, HalvesRows = false, CondensesTexts = false, WholeNumbersPlain = false;
    bool SectionNumbersOff = false;
    bool SpareStyle0 = false, SpareStyle1 = false; // Files hold them, and nothing reads them.

    Money TopMargin, LeftMargin;
    // Of each pair the first is for a table on the cover's page, the second for a page of its own.
    std::array<Money, 2> BodyOffset{}; // Without this room no caption stands above the table.
    std::array<Money, 2> BodyTop{};
    std::array<Money, 2> BodyHeight{};
    std::array<int, 2> BodyLines{};
    std::array<double, 11> Measures{}; // The first eight are the columns' widths in characters.

    std::array<QString, 11> DetailTitles;
    FontSpec DetailTitleFont;
    Color RuleColour = Black;
    std::array<int, 2> LineWidths{}; // inner rules, frame
    bool SkipZeroQuantity = false;
    QString DetailTotalLabel1, DetailTotalLabel2; // The first is for detail sheets, the second for the breakdown.
    std::array<QString, 2> DetailUnits;           // English for lump sum and ditto
    Color HeaderFill = Black;
    std::array<Color, 2> RowFill{}; // even rows, odd rows
    int StandardMode = 0;
    int LineHeight = 0; // 0 is 5 mm, 3 is 8 mm.
    bool PageBreakPerItem = false;

    QList<PrintPart> FaceTexts;
    bool StampsOff = false;
    Money StampX, StampY;
    int StampBoxes = 0;
    Money StampSize;
    FontSpec StampFont;
    QStringList StampTexts;
    QList<FaceImage> FaceImages;
    QString FaceSep;

    // Places 1 to 3 are left, centre and right above the table, 4 to 6 below it; 0 is nowhere.
    QString TitleCapText1, TitleCapText2; // The first is for the breakdown, the second for detail sheets.
    QString NameCapText, CustCapText, PageCapText, CorpCapText, ItemCapText;
    int TitleCapPlace = 0, NameCapPlace = 0, CustCapPlace = 0, PageCapPlace = 0, CorpCapPlace = 0, ItemCapPlace = 0;
    FontSpec TitleCapFont, NameCapFont, CustCapFont;
    FontSpec PageCapFont, CorpCapFont, ItemCapFont;

    QString PrintEnable; // The rank that must have approved the document; empty if none must.

    bool isEmpty() const { return FaceParts.isEmpty(); }
    int StampTextCount() const { return int(StampTexts.size()); }
    quint16 style() const; // paper and part of the switches, as the file packs them
    void setStyle(quint16);

    bool halfRows() const { return SpecificationBelowName && HalvesRows; }

    bool operator==(const PrintFormat &) const = default;
};
