#include "main_window.h"

#include "screen_font.h"
#include "window_place.h"

#include <QScopedValueRollback>

namespace {

struct ToolSize {
    Twips width, height;
    double font; // 0: no texts
};
constexpr ToolSize large{800, 700, 11}, small{570, 645, 7}, withoutText{470, 470, 0};

}

MainWindow::MainWindow(const char *type, const QString &caption, Twips innerWidth, Twips innerHeight)
    : Form(type, caption, innerWidth, innerHeight)
{
    toolBox.setDock(PictureBox::Top);
    for (PictureBox *ground : {&toolBox, &pctClient})
        ground->on.mouseMove = [this] { StatusDisp(""); };
    on.resize = [this] { Form_Resize(); };
}

Extra MainWindow::tool(const char *icon)
{
    return {.tabStop = false, .picture = QString(":/icons/%1.svg").arg(icon)};
}

void MainWindow::onLoad()
{
    basQuillon::ApplyUserFont(*this);
    for (Control *c : contained())
        if (auto *head = dynamic_cast<MenuItem *>(c); head && !head->on.click)
            head->on.click = [this] { StatusDisp(""); };
    ToolBarLayout();
    Form_Resize();
}

void MainWindow::ToolBarLayout()
{
    const bool shown = !toolBox.contained().empty() && (!bars || bars->mnuToolBox.checked());
    if (bars)
        bars->mnuToolBoxText.setEnabled(shown);
    toolBox.setVisible(shown);
    if (!shown)
        return;
    const ToolSize size = !bars || bars->mnuToolBoxSmall.checked() ? small
                          : bars->mnuToolBoxLarge.checked()        ? large
                                                                   : withoutText;
    toolBox.setHeight(size.height + 25);
    Twips left = 0;
    for (Control *c : toolBox.contained()) {
        auto *button = dynamic_cast<Button *>(c);
        if (!button || !button->visible())
            continue;
        if (button->tag().isEmpty())
            button->setTag(button->caption());
        button->setCaption(size.font ? button->tag() : QString());
        button->setToolTip(button->tag());
        if (size.font)
            button->setFont({.name = "ＭＳ Ｐゴシック", .size = size.font});
        const bool atEnd = button->name() == "btnReturn";
        button->place({atEnd ? std::max(left, Twips(innerWidth()) - size.width) : left, 0, size.width, size.height});
        left += size.width;
    }
}

void MainWindow::Form_Resize()
{
    if (resizing || windowState() == WindowState::Minimised)
        return;
    const QScopedValueRollback guard(resizing, true);
    pctStatus.setVisible(!bars || bars->mnuStatus.checked() || !ConstMsg.isEmpty() || pctStatus.isShownForAlert);
    if (Button *back = find<Button>("btnReturn"))
        back->setLeft(std::max(0.F, Twips(innerWidth()) - back->width()));
    placeClient();
}

Place MainWindow::freeArea() const
{
    const Twips top = toolBox.visible() ? toolBox.height() : 0, bottom = pctStatus.visible() ? pctStatus.height() : 0;
    return {0, top, innerWidth(), std::max(0.0, innerHeight() - top - bottom)};
}

QStringList MainWindow::loadPlace(const QString &section)
{
    placeSection = section;
    const QStringList own = basQuillon::FormLoad(*this, section);
    ToolBarLayout();
    Form_Resize();
    return own;
}

void MainWindow::savePlace(const QStringList &ownValues)
{
    basQuillon::FormSave(*this, placeSection, ownValues);
}
