#include "clsUndo.h"

#include "shell/windows/window_menus.h"

void clsUndo::init(Array<TextBox> &usrTextBox, Form *papa)
{
    boxes = &usrTextBox;
    father = papa ? papa : &usrTextBox[usrTextBox.lowest()].form();
    undoCls();
}

void clsUndo::undoCls()
{
    steps.clear();
    stepPos = 0;
    showMenu();
}

void clsUndo::UndoPush(int index, const QString &text)
{
    constexpr int most = 5;
    steps.resize(stepPos);
    steps.append({index, text});
    if (steps.size() > most)
        steps.removeFirst();
    stepPos = int(steps.size());
    showMenu();
}

void clsUndo::mnuUndo()
{
    if (stepPos > 0)
        exchange(steps[--stepPos]);
    showMenu();
}

void clsUndo::mnuRedo()
{
    if (stepPos < steps.size())
        exchange(steps[stepPos++]);
    showMenu();
}

void clsUndo::exchange(Step &step)
{
    if (auto *owner = as<UndoOwner>(father))
        owner->nextIndex = step.index;
    TextBox &box = (*boxes)[step.index];
    const QString before = box.text();
    box.setText(step.text);
    step.text = before;
    box.setFocus();
}

void clsUndo::showMenu()
{
    basQuillon::enableMenu(father, "mnuUndo", stepPos > 0);
    basQuillon::enableMenu(father, "mnuRedo", stepPos < steps.size());
}
