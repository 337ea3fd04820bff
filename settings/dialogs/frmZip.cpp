#include "frmZip.h"

#include "shell/windows/screen_font.h"

#include <algorithm>

frmZip::frmZip() : Form("frmZip", "郵便検索", 7200, 3840)
{
    setControlBox(false);
    setInTaskbar(false);
    on.resize = &frmZip::Form_Resize;
    lstZip.on.dblClick = &frmZip::cmdOk_Click;
    cmdOk.on.click = &frmZip::cmdOk_Click;
    cmdEsc.on.click = &frmZip::cmdEsc_Click;
}

std::optional<int> frmZip::pick(const QStringList &lines)
{
    lstZip.clear();
    lstZip.addAll(lines);
    if (!lines.isEmpty())
        lstZip.setListIndex(0);
    showModal();
    const int chosen = ZipIndex;
    unload();
    return chosen >= 0 && chosen < lines.size() ? std::optional(chosen) : std::nullopt;
}

void frmZip::onLoad()
{
    basQuillon::ApplyUserFont(*this);
    Form_Resize();
    centre();
}

void frmZip::Form_Resize()
{
    if (windowState() == WindowState::Minimised)
        return;
    const Twips side = lstZip.left();
    const Twips gap = lstZip.top();
    if (width() < 3 * side)
        setWidth(3 * side);
    if (height() < 5 * gap)
        setHeight(5 * gap);

    const QSizeF inner = innerSize();
    lstZip.place(
        {side, gap, std::max(inner.width() - 2 * side, 0.0), std::max(inner.height() - 3 * gap - cmdOk.height(), 0.0)});
    cmdOk.move(Twips(inner.width()) - cmdOk.width() - cmdEsc.width() - side, 2 * gap + lstZip.height());
    cmdEsc.move(cmdOk.left() + cmdOk.width() + 20, cmdOk.top());
}

void frmZip::cmdOk_Click()
{
    if (lstZip.count() > 0)
        ZipIndex = lstZip.listIndex();
    hide();
}

void frmZip::cmdEsc_Click()
{
    ZipIndex = -1;
    hide();
}
