// Reads the sections of one format, in whatever order and age they come.
#pragma once

#include "format_fields.h"

class FormatSections {
public:
    FormatSections(FormatFields &, PrintFormat &, int index);

    std::optional<QString> readAll(); // Answers the name of the format that follows, if one does.

private:
    using Reader = void (FormatSections::*)();
    int count();
    int countUnlessInHeading();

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
    void totalLabels();
    void units();
    void colours();
    void lineWidths();
    void titleCaption();
    void nameCaption();
    void customerCaption();
    void pageCaption();
    void companyCaption();
    void itemCaption();
    void caption(int values, QString &text, int &place, FontSpec &);
    void captionFont(FontSpec &);
    void captionColour(FontSpec &);
    void approval();
    void faceNames();

    FormatFields &in;
    PrintFormat &format;
    const bool ownFonts; // The standard formats take theirs from the settings.
    std::optional<int> countInHeading;
};

// The name in a field "{name}" that begins a format.
std::optional<QString> formatName(const QString &field);
