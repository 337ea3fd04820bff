// The cover: lays its fields out and shows what the document holds.
#pragma once

#include "detail_panels.h"

#include "platform/controls/label.h"

class CoverPanel : public CoverView {
    EstimateWindow &window;

public:
    CoverPanel(EstimateWindow &, Notices &, DetailPanels &);

    static constexpr int numberField = 99;

    // clang-format off
    PictureBox     pctFaceBord  {window.mdiFace, "pctFaceBord",  {}, "", {.border = 0}};
    PictureBox     pctFace      {pctFaceBord,    "pctFace",      {}, "", {.border = 0}};
    Label          lblEstNumber {pctFace,        "lblEstNumber"};
    TextBox        txtEstNumber {pctFace,        "txtEstNumber", {}, "", {.enabled = false}};
    Array<Label>   lblFace      {pctFace,        "lblFace",      {{0}}};
    Array<TextBox> txtFace      {pctFace,        "txtFace",      {{0}}};
    // clang-format on

    int findex = Cover::Name;      // the field that has the focus, or had it last
    std::optional<int> typedField; // Its box is left alone, whatever changes in the document.

    void FaceSet();    // titles and contents of the fields, once the document's cover is read
    void FaceFormat(); // at the cover's zoom
    void showFields();
    void reveal(int field);

    QString Face(int field) const;
    void Face(int field, const QString &);

    // From the document
    void fieldChanged(int field) override;
    void dateArrived() override { showField(Cover::IssueDate); }
    void taxAdjust() override;
    void datedAnew(); // The tax follows the new date of issue.

private:
    void showField(int field);
    void showWhole();
    void fit();
    Twips leastWidth();        // of the sheet
    Twips layOut(Twips width); // answers the height that the fields take
    void scroll();

    clsEstimate &cEst;
    Notices &notices;
    DetailPanels &panels;
    bool faceBusy = false;
};
