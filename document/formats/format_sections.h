// Reads the sections of one format, in whatever order and age they come.
#pragma once

#include "format_fields.h"

class FormatSections {
public:
    FormatSections(FormatFields &, PrintFormat &, int index);

    std::optional<QString> readAll(); // Answers the name of the format that follows, if one does.

private:
    using Reader = void (FormatSections::*)();
    int count() { return in.next<int>(); }
    int countUnlessInHeading() { return countInHeading ? *countInHeading : count(); }
    void readTwo(auto &first, auto &second)
    {
        const int values = count();
        in.read(first, second);
        in.skipFields(values - 2);
    }

    void standard();
    void style();
    void faceTitles();
    void faceLines();
    void form();
    void formPart(PrintPart &, int linesPerItem);
    void printer();
    void faceTexts();
    void stamps();
    void images();
    void fonts();
    void separator();
    void detailTitles();
    void detailTitleFont();
    void totalLabels() { readTwo(format.DetailTotalLabel1, format.DetailTotalLabel2); }
    void units() { readTwo(format.DetailUnits[0], format.DetailUnits[1]); }
    void colours();
    void lineWidths() { readTwo(format.LineWidths[0], format.LineWidths[1]); }
    void titleCaption();
    void nameCaption();
    void customerCaption() { caption(count(), format.CustCapText, format.CustCapPlace, format.CustCapFont); }
    void pageCaption() { caption(count(), format.PageCapText, format.PageCapPlace, format.PageCapFont); }
    void companyCaption() { caption(count(), format.CorpCapText, format.CorpCapPlace, format.CorpCapFont); }
    void itemCaption() { count(), caption(8, format.ItemCapText, format.ItemCapPlace, format.ItemCapFont); }
    void caption(int values, QString &text, int &place, FontSpec &);
    void captionFont(FontSpec &);
    void approval() { count(), in.read(format.PrintEnable); }
    void faceNames();

    FormatFields &in;
    PrintFormat &format;
    const bool ownFonts; // The standard formats take theirs from the settings.
    std::optional<int> countInHeading;
};

// The name in a field "{name}" that begins a format.
std::optional<QString> formatName(const QString &field);
