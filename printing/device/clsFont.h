// The drawing device of every printout: a position, a font and a pen over the pages of a Printout.
// It measures in millimetres from the printable corner. A page begins with what is first drawn on it, so that no
// sheet comes out blank.
#pragma once

#include "lettering.h"
#include "printout.h"

#include <optional>

enum class Scale;

class clsFont {
public:
    enum class Mix { Darken, Cover, Blacken }; // The last draws lines and fills in black, whatever their colour.
    enum class Shape { Line, Box, FilledBox };
    enum class Inside { Empty, Filled };
    enum class TooWide { Cut, Condense };

    // The printout's printer must have its paper and orientation by now.
    explicit clsFont(Printout &);
    // Goes on with a new page, after the printer has changed.
    void init();

    double CurrentX = 0;
    double CurrentY = 0;
    Font Font_;               // Its wide, tall and angle stretch and turn the text.
    double FontPich = 0;      // further space between characters
    bool FontSideways = true; // False stacks the characters downwards.
    bool FontTransparent = true;
    Color ForeColor = Black;
    Color BackColor = White;
    Dash DrawStyle = Dash::Solid;
    int DrawWidth = 1; // tenths of a millimetre, at least one
    Mix DrawMode = Mix::Darken;
    Color FillColor = Black;
    std::optional<Hatch> FillStyle; // of polygons; without one they have the background colour

    QString FontName() const { return Font_.name; }
    void FontName(const QString &); // An empty one is ignored.
    double FontSize() const { return Font_.size; }
    void FontSize(double points); // 0 or less is ignored.

    double ScaleWidth() const { return blank.printable().width(); } // of the printable area
    double ScaleHeight() const { return blank.printable().height(); }
    double TextWidth(const QString &text) const { return widthOf(text, Font_); }
    double TextHeight() const { return heightOf(Font_); }

    void PrintText(const QString &); // CurrentX moves behind it.
    // Answers what it has printed. A text that was cut ends in "…". One that no longer could be read when it is
    // condensed becomes smaller, too.
    QString PrintAdjustText(const QString &, double width, TooWide, FontSpec::Alignment = FontSpec::Alignment::Left);
    // Names stand whole in the cells of a table. What would be condensed too far for the line at CurrentY is divided
    // into two small ones, which share the cell's height.
    void PrintInCell(const QString &, const QRectF &cell, FontSpec::Alignment = FontSpec::Alignment::Left);

    // Lays three stored fonts over each other. What none of them names is the estimate font's.
    FontSpec resolved(const FontSpec &given, const FontSpec &base = {}, const FontSpec &override = {}) const;
    // Answers the block's width if it has one, else the text's.
    double ShowFont(const QString &, double x, double y, const FontSpec &, const TextBlock & = {});

    void PrintLine(QPointF from, QPointF to, Shape = Shape::Line, std::optional<Color> = {});
    void PrintPolygon(const QList<QPointF> &, int penWidth, Color lineColor, Color fillColor);
    // A width or a height of 0 follows from the other. Without either the picture has its own size, or the sheet's if
    // it is larger.
    void PrintPicture(const Picture &, QPointF topLeft, QSizeF = {0, 0}, Page::Blend = Page::Blend::Covers);
    QSizeF printedSize(const Picture &, QSizeF given) const;

    void StrDoc(); // Only a device whose document has ended needs it.
    void NewPage() { begun = false; }
    void KillDoc(); // Drops all pages.
    void EndDoc();  // What is drawn afterwards leaves no mark.
    void AbtDoc();  // Drops all pages and ends the document.
    bool pageBegun() const { return begun; }

    // What follows is for other editions.
    double ScaleLeft() const { return -blank.border.left(); } // The sheet's corner lies at or before 0.
    double ScaleTop() const { return -blank.border.top(); }
    // They turn a width and a height from one unit into another. A pixel is the step of the pen's width.
    static double ScaleX(double width, Scale from, Scale to);
    static double ScaleY(double height, Scale from, Scale to);
    double ShowFont(const QString &, double x, double y); // in the device's own font
    // Like PrintLine, by width and height; a box in dashes or dots is not filled.
    void LineDot(double x, double y, double width, double height, Shape = Shape::Line);
    void PrintCircle(QPointF centre, double radius, Inside = Inside::Empty, std::optional<Color> = {});
    void Cls(); // Drops what is on the present page.
    // They fill with blanks to a width in bytes; a text that is longer is error 5.
    static QString FormatLeft(const QString &, int bytes, At = {});
    static QString FormatRight(const QString &, int bytes, At = {});
    static QString FormatCenter(const QString &, int bytes, At = {});

private:
    template<class Drawing> void draw(Drawing);
    Color mixed(Color color) const { return DrawMode == Mix::Blacken ? Black : color; }
    Pen pen(std::optional<Color>) const;
    Fill fill(Color color, Hatch hatch = Hatch::Plain) const { return {mixed(color), hatch, DrawMode == Mix::Cover}; }
    void printPiece(const QString &);
    void printCondensed(const QString &, double share);
    void printStacked(const QString &);

    Printout &printout;
    Page blank;
    bool begun = false;
    bool ended = false;
};
