// Opens a field of the cover for typing, stores what was typed, and leads on to the next field.
#pragma once

#include "former_text.h"

#include "editor/panels/cover_panel.h"
#include "editor/rules/cover_fields.h"
#include "editor/window/protection.h"

class CoverEditor {
public:
    CoverEditor(EstimateWindow &, Notices &, Protection &, DetailPanels &, CoverPanel &, FormerText &);

    void loadModes();
    void saveModes() const;
    void setMode(FieldMode); // of the open field, from now on

    bool isOpen() const { return cover.typedField.has_value(); }
    int field() const { return cover.findex; }
    bool isOnBank() const { return like(cover.lblFace[field()].caption(), u"振*込*先"); }
    bool isWritable() const { return isOpen() && writable; }

    [[nodiscard]] bool commit();
    void storeSoFar();
    void drop();
    void resume();
    bool openNow(); // before the focus is told

private:
    void txtFace_GotFocus(int field);
    void txtFace_LostFocus();
    void txtFace_Click(int field);
    void txtFace_KeyDown(Key &);
    void txtFace_KeyPress(char16_t &);
    void open(int field);
    void store();
    bool takesPayment() const { return !protection.covers(field()); }
    bool refusesKeys() { return !takesPayment() && protection.Protect(); }
    std::optional<Payments> meant(Money typed); // none: he has thought better of it
    bool isFurther(Money typed, bool isLikely);
    bool isSure(const Payments &now, const Payments &more);
    bool settlePayment();
    void close();
    void move(CoverFields::Step);
    LeftText::Place whereabouts() const { return {coverPanel, field(), 0, 0}; }
    FieldMode modeOf(int field) const;

    EstimateWindow &window;
    clsEstimate &cEst;
    Notices &notices;
    Protection &protection;
    DetailPanels &panels;
    CoverPanel &cover;
    FormerText &former;
    QList<int> fPos;  // the input modes as they are stored; 0 is the field's usual one
    Payments amounts; // as they were when the field was opened
    LeftText left{cEst.history};
    bool writable = false;
    bool isFresh = false; // Neither key nor click has come since the field was opened.
    bool isTyped = false; // even if it is what the field had held
};
