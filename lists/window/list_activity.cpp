#include "list_activity.h"

#include "platform/forms/waits.h"
#include "platform/system/system.h"
#include "shell/dialogs/status_box.h"

#include <QScopedValueRollback>

ListActivity::ListActivity(ListFrame &window, const ListRows &shown) : frame(window), rows(shown) {}

void ListActivity::setMode(Mode mode, const QString &prompt)
{
    present = mode;
    modePrompt = prompt;
    frame.mnuSwap.setChecked(mode == Swapping);
    frame.mnuModal.setCaption(mode == Picking ? "合体(&E)" : "加筆修正(&E)");
    frame.btnModal.setTag(mode == Picking ? "合体" : "修正");
    frame.ToolBarLayout();
    MenuEnable();
}

void ListActivity::MenuEnable()
{
    const bool any = rows.fileEnd() > 0;
    const bool whole = !rows.QuerySW();
    const bool browsing = present == Browsing;
    const bool ownList = present != Picking;

    // clang-format off
    const std::pair<Control *, bool> states[] = {
        {&frame.mnuNew,       browsing},
        {&frame.mnuModal,     any && present != Swapping},
        {&frame.mnuPrint,     any && browsing},
        {&frame.mnuCopy,      any && browsing},
        {&frame.mnuLock,      any && browsing},
        {&frame.mnuDel,       any && browsing && whole},
        {&frame.mnuSwap,      ownList && whole && rows.fileEnd() > 1},
        {&frame.mnuSearch,    any},
        {&frame.mnuRepaire,   browsing && whole},
        {&frame.mnuSetting,   browsing},
        {&frame.mnuQueryDisp, rows.hasExtract()},
        {&frame.mnuQuery,     ownList},
        {&frame.mnuListPrint, ownList},
        {&frame.mnuUnit,      ownList},
        {&frame.mnuData,      ownList},
        {&frame.mnuDiskCopy,  ownList},
        {&frame.mnuDiskName,  ownList},
        {&frame.btnNew,       ownList},
        {&frame.btnModal,     any},
        {&frame.btnPrint,     ownList},
        {&frame.btnCopy,      ownList},
    };
    // clang-format on
    for (const auto &[control, enabled] : states)
        control->setEnabled(enabled);
    frame.mnuQueryDisp.setChecked(!whole);
    showStandingText();
}

void ListActivity::run(const std::function<void()> &command)
{
    if (busy)
        return;
    onNextEnter = nullptr;
    {
        const QScopedValueRollback running(busy, true);
        stopRequested = false;
        closeRequested = false;
        command();
    }
    if (closeRequested)
        frame.unload();
}

void ListActivity::offer(MenuItem &item, const std::optional<NeededRight> &right, const std::function<void()> &command)
{
    item.on.click = [this, right, command] {
        run([&] {
            if (!right || basQuillon::isGranted(*right))
                command();
        });
    };
}

void ListActivity::showStandingText()
{
    const QString standing = !runText.isEmpty()      ? runText
                             : !modePrompt.isEmpty() ? modePrompt
                             : rows.QuerySW()        ? QStringList{"抽出中", standingNote}.join(u' ').trimmed()
                                                     : standingNote;
    if (standing == frame.ConstMsg)
        return;
    const bool barChanges = standing.isEmpty() != frame.ConstMsg.isEmpty() && !frame.barMenu.mnuStatus.checked();
    frame.ConstMsg = standing;
    if (barChanges)
        frame.Form_Resize();
    frame.StatusDisp("");
}

ListActivity::Run::Run(ListActivity &owner, MenuItem *checked) : activity(owner), item(checked)
{
    activity.stopRequested = false;
    if (item)
        item->setChecked(true);
}

ListActivity::Run::~Run()
{
    if (hasBox)
        basQuillon::StatusBox("", Box::Close);
    if (item)
        item->setChecked(false);
    activity.frame.PickSlide.setVisible(false);
    tell("");
}

void ListActivity::Run::tell(const QString &text)
{
    activity.runText = text;
    activity.showStandingText();
}

void ListActivity::Run::showBar(int done, int all)
{
    constexpr Twips margin = 60;
    ProgressBar &bar = activity.frame.PickSlide;
    bar.setLeft(Twips(activity.frame.pctStatus.innerSize().width()) - bar.width() - margin);
    bar.setRange(0, std::max(all, 1));
    bar.setValue(std::clamp(done, 0, std::max(all, 1)));
    bar.setVisible(true);
    bar.toFront();
}

bool ListActivity::Run::showBox(const QString &text, const QString &title)
{
    const bool isNew = !std::exchange(hasBox, true);
    if (basQuillon::StatusBox(text, Box::Cancel, isNew ? title : QString()) == Msg::cancelPressed)
        activity.requestStop();
    return !activity.stopRequested;
}

ListProgress ListActivity::Run::progress(const ListProgress &show)
{
    constexpr double pause = 0.05;
    return [this, show, due = 0.0](int done, int all) mutable {
        if (monotonic() >= due) {
            if (!show(done, all))
                activity.requestStop();
            if (!hasBox)
                breatheStoppably();
            due = monotonic() + pause;
        }
        return !activity.stopRequested;
    };
}
