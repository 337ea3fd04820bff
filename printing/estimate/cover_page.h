// Draws the cover as its format lays it out.
#pragma once

#include "cover_texts.h"
#include "print_run.h"

struct ChergeRec;

class CoverPage {
public:
    explicit CoverPage(const PrintRun &);
    void FacePrint();

private:
    struct Piece {
        QString text;
        QPointF at;
        FontSpec font;
        TextBlock box;
        bool oneLine; // It is condensed where it would wrap or run into something else.
        bool isFigure = false;
        bool isFree = false;  // Its blanks may lie under other texts.
        bool isTyped = false; // for this document: it ends before what is stamped or pasted beside it
    };
    struct Image {
        Picture picture;
        QRectF box;
        Page::Blend blend;
    };
    QList<Image> images() const;
    QRectF stampFrame() const; // with its headings
    Font stampFont() const { return laidOver(laidOver(run.bodyFont(), format.StampFont), run.DialogFont()); }
    double closestLines() const;
    Piece piece(const PrintPart &, const QString &text) const;
    void FaceFont(int item);
    void addLabel(int item, Piece &label);
    void alignPayment(int item, Piece &value);
    double frameEnd(QPointF) const;
    bool isBeside(const QRectF &, const Piece &) const;
    double roomOf(const Piece &) const;
    bool isFreeBelow(const Piece &, double room, int line) const;
    double heightFor(const Piece &) const;
    void draw(const Piece &);
    void drawBlock(const Piece &);
    void drawTexts();
    void drawShape(const FaceRule &);
    void drawBox(const QRectF &, const FaceRule &, int penWidth);
    void drawCaptions();
    void drawStamps();
    void drawStamp(const ChergeRec &, QDate, const QRectF &slot);
    void writeStamp(const ChergeRec &, QDate, const QRectF &slot);
    QRectF placed(Money left, Money top, Money width, Money height) const;

    const PrintRun &run;
    const PrintFormat &format;
    clsFont &device;
    const CoverTexts texts;
    const QPointF origin;
    const double tableEnd;
    QList<Piece> pieces;
    QList<Image> pictures;
    QList<QRectF> besides; // the stamps' frame and the pictures
    double paymentWidth = 0;
};
