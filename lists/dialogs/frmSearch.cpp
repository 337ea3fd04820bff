#include "frmSearch.h"

#include "platform/forms/screen.h"
#include "shell/core/input_seam.h"

#include <QScopedValueRollback>
#include <QScopeGuard>

static const InputMethod::Field wordField{.mode = FieldMode::Ime};

void frmSearch::ask(const Form &list, const QString &KindTitle, const Searcher &DataSearch)
{
    const QScopedValueRollback whileShown(searcher, DataSearch);
    if (!isLoaded()) {
        load();
        standBeside(list);
    }
    SchMsg.setCaption(KindTitle + "の検索");
    setIcon(list.icon());
    showModal();
}

frmSearch::frmSearch() : Form("frmSearch", "検索", 5280, 2790, Border::Dialog)
{
    cmdUpper.on.click = [this] { search(ListSearch::Up); };
    cmdDownner.on.click = [this] { search(ListSearch::Down); };
    Esc.on.click = &frmSearch::Esc_Click;
}

void frmSearch::onLoad()
{
    inputMethod->serve(txtWord, wordField);
    txtWord.on.keyDown = &frmSearch::txtWord_KeyDown;
    txtWord.on.keyUp = &frmSearch::txtWord_KeyUp;
}

// The row that it finds must be seen.
void frmSearch::standBeside(const Form &list)
{
    const Place screen = Screen::around(list);
    const Twips right = list.left() + list.width();
    const bool fitsRight = right + width() <= screen.left + screen.width;
    const bool fitsLeft = list.left() - width() >= screen.left;
    move(fitsRight || !fitsLeft ? right : list.left() - width(), list.top());
    bringOntoScreen();
}

void frmSearch::onShow()
{
    chkSch[0].setValue(true);
    txtWord.selectAll();
    tried([this] { txtWord.setFocus(); });
}

void frmSearch::txtWord_KeyDown(Key &key)
{
    inputMethod->Down(key);
    arrowDown = isOneOf(key.code, Keys::Up, Keys::Down) ? key.code : int(Keys::None);
    basQuillon::StatusMessage(*this, "");
}

void frmSearch::txtWord_KeyUp(Key &key)
{
    if (key.code != Keys::None && key.code == std::exchange(arrowDown, Keys::None))
        search(key.code == Keys::Up ? ListSearch::Up : ListSearch::Down);
}

void frmSearch::Esc_Click()
{
    Cancel = isSearching();
    if (Cancel)
        return;
    basQuillon::StatusMessage(*this, "");
    hide();
}

void frmSearch::search(ListSearch::Direction direction)
{
    if (isSearching() || txtWord.text().isEmpty())
        return;
    if (txtWord.hasFocus()) {
        // A reading that is not converted yet becomes part of the word, and typing can go on afterwards.
        inputMethod->LostFocus();
        inputMethod->GotFocus(txtWord, wordField);
    }
    ListSearch wanted{.word = {txtWord.text(), chkPatern.value() ? SoughtWord::Pattern : SoughtWord::Contained}};
    for (const CheckBox &field : chkSch.each())
        if (field.value())
            wanted.fields.append(ListImage::Text(field.index()));

    // A button that turns grey hands the focus on, and the next Enter would cancel.
    const auto restore = qScopeGuard([this, focused = activeControl()] {
        setButtonsEnabled(true);
        Cancel = false;
        if (focused)
            tried([focused] { focused->setFocus(); });
    });
    setButtonsEnabled(false);
    searcher(direction, wanted);
}

void frmSearch::setButtonsEnabled(bool enabled)
{
    cmdUpper.setEnabled(enabled);
    cmdDownner.setEnabled(enabled);
}
