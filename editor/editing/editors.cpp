#include "editors.h"

#include "input/clsKeyin.h"
#include "platform/forms/screen.h"

Editors::Editors(EstimateWindow &owner, DetailPanels &details, CellEditor &cellEditor, CoverEditor &coverEditor)
    : window(owner), panels(details), cells(cellEditor), fields(coverEditor)
{
    // A panel that is taken by its border or a caption button raises nothing itself, but the one left behind does.
    window.mdiFace.on.gotFocus = window.mdiFace.on.deactivate = {this, &Editors::followFocus};
    window.mdiDetail.on.gotFocus = window.mdiDetail.on.deactivate = {this, &Editors::followFocus};
    window.mdiAmount.on.gotFocus = window.mdiAmount.on.click = {this, &Editors::resume};
}

void Editors::storeSoFar()
{
    cells.storeSoFar();
    fields.storeSoFar();
}

void Editors::drop()
{
    cells.drop();
    fields.drop();
}

void Editors::resume()
{
    if (pauses > 0 || !window.isLoaded() || window.mdiMove.visible())
        return;
    if (panels.current() == coverPanel)
        fields.resume();
    else if (panels.hasSelection())
        panels.restFocus();
    else
        cells.resume();
}

void Editors::paste(const QString &text)
{
    if (cells.isOpen())
        cells.paste(text);
    else if (fields.isOpen())
        keyin().SelText(text);
}

void Editors::type(const Stroke &stroke)
{
    auto *const box = dynamic_cast<TextBox *>(window.activeControl());
    if (!box || (box->imeMode() != Ime::Off && Keyboard::again())) // The system's input method sees real keys only.
        return;
    auto [key, character] = stroke;
    box->on.keyDown.raise(*box, key);
    if (key.code != Keys::None)
        box->on.keyPress.raise(*box, character);
    if (key.code != Keys::None && character >= Keys::Space)
        box->setSelText(QChar(character));
}

void Editors::typeAnew(const QList<Stroke> &strokes)
{
    if (!(panels.current() == coverPanel ? fields.openNow() : cells.openNow()))
        return;
    auto *const box = dynamic_cast<TextBox *>(window.activeControl());
    if (box && keyin().Flag != FieldMode::Date) // There the caret stands where one begins.
        box->selectAll();
    for (const Stroke &stroke : strokes)
        type(stroke);
}

void Editors::loadModes()
{
    cells.modes.load();
    fields.loadModes();
}

void Editors::saveModes() const
{
    cells.modes.save();
    fields.saveModes();
}

void Editors::followFocus()
{
    const Control *focused = window.activeControl();
    if (pauses > 0 || window.cEst.lock.isHeld())
        return;
    for (int panel = coverPanel; panel <= window.cEst.MaxDetail; ++panel) {
        const MDIchild &frame = window.frameOf(panel);
        if (!frame.visible() || !frame.contains(focused))
            continue;
        if (panel != panels.current())
            panels.makeCurrent(panel);
        if (focused == &frame || focused->isPart()) // Its grid and its boxes answer for themselves.
            resume();
        return;
    }
    if (window.mdiAmount.contains(focused))
        resume();
}
