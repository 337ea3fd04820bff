// Undo and redo for the text boxes of one array: five steps, each a box and the text that it had.
#pragma once

#include "platform/controls/text_box.h"
#include "platform/forms/array.h"

class UndoOwner { // a form that wants to know which box a step concerned
public:
    int nextIndex = 0;
};

class clsUndo {
public:
    void init(Array<TextBox> &usrTextBox, Form *papa = nullptr); // papa: with the menu; else the form of the boxes
    void undoCls();
    void UndoPush(int index, const QString &text);
    void mnuUndo();
    void mnuRedo();

    Form *father = nullptr;

private:
    struct Step {
        int index;
        QString text;
    };
    void exchange(Step &);
    void showMenu();

    Array<TextBox> *boxes = nullptr;
    QList<Step> steps;
    int stepPos = 0; // steps that can be undone; those behind it can be redone
};
