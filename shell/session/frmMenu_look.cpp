// How the main menu lies on the screen, in both looks, and how it is moved.
#include "frmMenu.h"

#include "platform/forms/screen.h"
#include "platform/values/value.h"
#include "shell/core/folders.h"
#include "shell/core/look.h"
#include "shell/core/membership.h"
#include "shell/core/typing.h"
#include "shell/members/members.h"
#include "shell/members/moved_server.h"
#include "shell/windows/window_place.h"

using namespace basQuillon;

void frmMenu::loadPlace()
{
    const QStringList own = FormLoad(*this, "[メニュー]");
    if (!own.isEmpty())
        vertical = leadingNumber(own[0]) == 1;
}

void frmMenu::savePlace()
{
    FormSave(*this, "[メニュー]", {vertical ? "1" : "0"});
}

void frmMenu::View()
{
    const bool bar = look.MenuStyle != RoundMenuStyle;
    const bool ready = folders.DataReady;
    const auto usable = [&](basBrisk::List list) { return ready && basBrisk::offered[list]; };
    const bool needsMember = !ready && basBrisk::whyNobodyCanSignIn().isEmpty();
    for (const auto &[command, list] : listButtons()) {
        command->setEnabled(usable(list));
        command->setToolTip(needsMember && basBrisk::offered[list]
                                ? "先に各種構成のネットワークでメンバー登録をしてください"
                                : command->caption());
    }
    btnComInp.setCaption(typing.ComInput ? "自動変換" : "IME変換");
    mnuCherge.setVisible(membersSignIn() || !members.ChergeMax);
    mnuUrge.setVisible(basBrisk::offered[basBrisk::Urges]);
    restoreIfMinimised();
    timChergeTimeOut.setRunning(membersSignIn() || !bar);

    pctClient.setVisible(!bar);
    for (Control *part : std::initializer_list<Control *>{&Quillon, &btnEstimate, &btnBill, &btnSite, &btnCustom,
                                                          &btnUtility, &btnQuit, &btnComInp})
        part->setVisible(bar);
    btnObject.setVisible(bar && basBrisk::offered[basBrisk::Objects]);
    btnUrge.setVisible(bar && basBrisk::offered[basBrisk::Urges]);
    btnCherge.setVisible(bar && (members.Unreadable || (membersSignIn() && members.ChergeMax > 0)));
    if (bar) {
        setShape({});
        return menuLayout();
    }

    if (look.iSize < 1)
        look.iSize = 3;
    look.iSize = std::min(look.iSize, 8);
    setInnerSize(Twips(500 * look.iSize + 1200), Twips(510 * look.iSize + 1200));
    pctClient.place({0, 0, width(), height()});
    pctClient.setScale(Scale::Pixels);
    round = RoundLook(pctClient.innerWidth(), pctClient.innerHeight());
    setShape(round.MakeRegion());
    drawnHour = now().time().hour();
    round.DrawClient(pctClient, drawnHour,
                     {usable(basBrisk::Objects), usable(basBrisk::Estimates), usable(basBrisk::Sites),
                      usable(basBrisk::Customers), usable(basBrisk::Bills)});

    const QRectF &plate = round.place(RoundLook::Plate);
    Font font{.name = "Times New Roman", .size = 10, .bold = true};
    font.size = std::floor(10 * 0.9 * plate.width() * 15 / font.width(lblTitle.caption()));
    lblTitle.setFont(font);
    lblTitle.move(Twips(plate.center().x() * 15) - lblTitle.width() / 2,
                  Twips(plate.center().y() * 15) - lblTitle.height() / 2);
    bringOntoScreen();
}

void frmMenu::menuLayout()
{
    if (windowState() == WindowState::Minimised)
        return;
    const std::initializer_list<Button *> large{&btnEstimate, &btnBill,    &btnObject, &btnSite,
                                                &btnCustom,   &btnUtility, &btnQuit};
    Quillon.setCaption(vertical ? "brisk" : "Quillon brisk");
    if (vertical) {
        Twips top = Quillon.height();
        Quillon.place({0, 0, column, Quillon.height()});
        const auto stack = [&](std::initializer_list<Button *> buttons, Twips height) {
            for (Button *button : buttons)
                if (button->visible()) {
                    button->place({0, top, column, height});
                    top += height;
                }
        };
        stack(large, btnEstimate.height());
        stack({&btnCherge, &btnUrge, &btnComInp}, smallHeight);
        setInnerSize(column, top);
    }
    else {
        Twips left = 0;
        for (Button *button : large)
            if (button->visible()) {
                button->place({left, Quillon.height(), column, button->height()});
                left += column;
            }
        setInnerSize(left, Quillon.height() + btnEstimate.height());
        for (Button *button : {&btnComInp, &btnCherge, &btnUrge})
            if (button->visible()) {
                left -= small;
                button->place({left, 0, small, Quillon.height()});
            }
        Quillon.place({0, 0, left, Quillon.height()});
    }
    bringOntoScreen();
}

void frmMenu::take()
{
    grip = Screen::pointerPlace() - QPointF(left(), top());
    dragging = true;
}

void frmMenu::drag(const Mouse &mouse)
{
    if (!dragging || !mouse.button)
        return;
    const QPointF corner = Screen::pointerPlace() - grip;
    if (corner == QPointF(left(), top()))
        return;
    move(Twips(corner.x()), Twips(corner.y()));
    dragged = true;
    if (look.MenuStyle != RoundMenuStyle)
        turn();
}

void frmMenu::letGo()
{
    if (std::exchange(dragging, false))
        bringOntoScreen();
}

// At the left and right edge of the screen the bar stands, at the upper and lower one it lies.
void frmMenu::turn()
{
    const Place screen = Screen::around(*this);
    const Twips screenBottom = screen.top + screen.height;
    const bool above = top() <= screen.top;
    const bool beside = left() <= screen.left || left() + width() >= screen.left + screen.width;
    const Twips standing = Quillon.height() + 7 * btnEstimate.height() + 4 * smallHeight;
    if (!vertical && beside && !above && top() + standing <= screenBottom)
        vertical = true;
    else if (vertical && (above || top() + height() > screenBottom))
        vertical = false;
    else
        return;
    const Twips x = left(), y = top();
    menuLayout();
    if (vertical)
        grip.setX(width() / 2);
    move(vertical ? Twips(Screen::pointerPlace().x() - grip.x()) : x, y);
}

void frmMenu::pctClient_MouseDown(const Mouse &mouse)
{
    dragging = dragged = false;
    hit = round.hit(mouse.x, mouse.y);
    if (hit == RoundLook::Square && mouse.button == MouseButton::Left)
        take();
}

void frmMenu::pctClient_Click()
{
    if (!std::exchange(dragged, false) && hit >= 0)
        HitButton(hit);
}

void frmMenu::HitButton(int part)
{
    switch (part) {
    case RoundLook::Objects: return run(btnObject);
    case RoundLook::Estimates: return run(btnEstimate);
    case RoundLook::Sites: return run(btnSite);
    case RoundLook::Customers: return run(btnCustom);
    case RoundLook::Bills: return run(btnBill);
    case RoundLook::Plate: return btnUtility_Click();
    case RoundLook::Square: return timSquare.setRunning(true);
    }
}

void frmMenu::timSquare_Timer()
{
    timSquare.setRunning(false);
    const QRectF &square = round.place(RoundLook::Square);
    popUp(mnuView, square.left() * 15, square.bottom() * 15);
}
