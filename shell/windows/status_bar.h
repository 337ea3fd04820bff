// The bar along a window's bottom edge: a short message, and the cells that show and switch the input method.
#pragma once

#include "platform/controls/containers.h"
#include "platform/controls/label.h"

class Form;

class StatusBar : public PictureBox {
public:
    explicit StatusBar(In form);

    Label lblStatus;              // what is read there; its mouse events are the bar's own
    QString message;              // is read for the moment; only ConstMsg comes before it
    QString lasting;              // is read whenever there is no message
    QString ConstMsg;             // stands there whatever else is to be shown
    bool isShownForAlert = false; // The menu has hidden it.
    bool KanaOn = false;          // the cells are shown: from the first text entry on

    enum Cell { Buttons, KeyMode = 3, Automatic = 4 }; // These are their places; the kana buttons take three.
    void fit(bool withCells);
    void paintCell(Cell);
    void showText();

private:
    void KanaIndicatorClick(const Mouse &);
    void paintButtons(int pressed);
    void paint(const char *picture, int cell, int count);
    PictureBox pctKana;
};

namespace basQuillon {

void StatusMessage(Form &, const QString &text);
void StatusAlert(const QString &text); // In all windows it outranks their own texts, until an empty one takes it back.
void StatusResize(StatusBar &, bool withCells = true); // cells only while the program's own input method is on
void KanaIndicator(StatusBar::Cell);                   // Shows its new state in all windows.
void nextKeyMode();                                    // romaji, kana keys, alphanumeric

}
