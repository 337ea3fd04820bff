#include "menu.h"

#include "focus.h"
#include "form.h"
#include "form_view.h"
#include "keys.h"
#include "menu_bar.h"
#include "router.h"
#include "user_font.h"
#include "platform/graphics/painting.h"

#include <algorithm>
#include <QApplication>
#include <QKeyEvent>
#include <QMenu>
#include <QMenuBar>

MenuItem::MenuItem(In in, const char *name, const QString &caption, const MenuExtra &e)
    : Control(in, name, {}, caption,
              {.index = e.index, .visible = e.visible, .enabled = e.enabled, .events = e.events}),
      keys(QString::fromLatin1(e.shortcut)), item(this, {e.checked})
{
    if (container() == &form())
        form().menuChanged();
}

void MenuItem::setUserText(const QString &text)
{
    item->plain = true;
    setCaption(text);
}

void MenuItem::changed()
{
    if (container() == &form())
        form().menuChanged();
}

std::vector<MenuItem *> MenuBar::heads(const Control &of, Which which)
{
    std::vector<MenuItem *> items;
    for (Control *c : of.contained()) {
        auto *item = dynamic_cast<MenuItem *>(c);
        if (!item)
            continue;
        // An element that was loaded later stands with its array, not at the end of the menu.
        const auto sibling = std::ranges::find(items.rbegin(), items.rend(), item->name(), &MenuItem::name);
        items.insert(item->index() >= 0 && sibling != items.rend() ? sibling.base() : items.end(), item);
    }
    std::erase_if(items, [=](const MenuItem *item) { return which == Which::Visible && !item->visible(); });
    return items;
}

namespace {

bool isKey(const QString &shortcut, const Key &key)
{
    if (shortcut.isEmpty())
        return false;
    const QStringList parts = shortcut.split('+');
    const int shift = (parts.contains("Shift") ? Keys::Shift : 0) | (parts.contains("Ctrl") ? Keys::Ctrl : 0) |
                      (parts.contains("Alt") ? Keys::Alt : 0);
    const QString &last = parts.last();
    const int code = last == "Del"      ? Keys::Delete
                     : last == "Ins"    ? Keys::Insert
                     : last.size() == 1 ? last[0].unicode()
                                        : Keys::F1 + last.mid(1).toInt() - 1;
    return key.code == code && key.shift == shift;
}

QString textOf(const MenuItem &item, bool plain)
{
    QString text = withYen(item.caption());
    text.replace('\t', ' ');
    return plain ? text.replace("&", "&&") : text;
}

}

void MenuBar::fill(QMenu &menu, MenuItem &head, const MenuItem *bold)
{
    head.click();
    menu.clear();
    menu.setFont(toQt(menuFont()));
    qDeleteAll(menu.findChildren<QMenu *>(Qt::FindDirectChildrenOnly));
    for (MenuItem *item : heads(head)) {
        if (item->caption() == "-") {
            menu.addSeparator();
            continue;
        }
        QString text = textOf(*item, item->item->plain);
        if (!item->enabled()) // Its access key would shut out a later item that has the same one.
            text = Caption(text).text.replace("&", "&&");
        if (!heads(*item, Which::All).empty()) {
            QMenu *sub = menu.addMenu(text);
            sub->setEnabled(item->enabled());
            sub->addAction(QString()); // an empty one would not open
            QObject::connect(sub, &QMenu::aboutToShow, [sub, item] { fill(*sub, *item); });
            continue;
        }
        QAction *action = menu.addAction(item->shortcut().isEmpty() ? text : text + '\t' + item->shortcut());
        action->setEnabled(item->enabled());
        action->setCheckable(item->checked());
        action->setChecked(item->checked());
        QObject::connect(action, &QAction::triggered, [item] { item->click(); });
        if (item == bold)
            menu.setDefaultAction(action);
    }
}

// In place: a menu may be open, its own click may be what changes the others.
void MenuBar::update(QMenuBar &bar, const Form &form)
{
    const std::vector<MenuItem *> all = heads(form, Which::All);
    bar.setFont(toQt(menuFont()));
    if (bar.actions().size() > qsizetype(all.size()))
        bar.clear();
    for (size_t i = 0; i < all.size(); ++i) {
        MenuItem *const head = all[i];
        if (i == size_t(bar.actions().size())) {
            if (heads(*head, Which::All).empty()) {
                QObject::connect(bar.addAction(QString()), &QAction::triggered, [head] { head->click(); });
            }
            else {
                QMenu *menu = bar.addMenu(QString());
                QObject::connect(menu, &QMenu::aboutToShow, [menu, head] { fill(*menu, *head); });
            }
        }
        QAction *const action = bar.actions().at(qsizetype(i));
        action->setText(textOf(*head, head->item->plain));
        action->setEnabled(head->enabled());
        action->setVisible(head->visible());
    }
}

void MenuBar::popUp(MenuItem &head, QPoint place, MenuItem *bold)
{
    QMenu menu;
    fill(menu, head, bold);
    if (!menu.isEmpty())
        menu.exec(place);
}

// As when the menus above it are opened, their click comes first and brings the item's state up to date.
bool MenuBar::shortcut(Form &form, const QKeyEvent &event)
{
    const Key key{Keys::code(event), Keys::shift(event.modifiers())};
    if (!(key.shift & (Keys::Ctrl | Keys::Alt)) && key.code < Keys::F1 && key.code != Keys::Insert &&
        key.code != Keys::Delete)
        return false;
    const Control *const focused = form.activeControl();
    if (isKey("Ctrl+A", key) && focused && focused->view()->holdsText())
        return false; // Where a text is typed, that selects it, whatever item has the key.
    for (Control *c : form.controls()) {
        auto *item = dynamic_cast<MenuItem *>(c);
        if (!item || !isKey(item->shortcut(), key))
            continue;
        std::vector<MenuItem *> above;
        for (Control *h = item->container(); h != &form; h = h->container())
            above.push_back(static_cast<MenuItem *>(h));
        if (!above.empty() && !above.back()->visible())
            continue;
        for (auto h = above.rbegin(); h != above.rend() && form.isLoaded(); ++h)
            (*h)->click();
        if (form.isLoaded() && item->enabled() && std::ranges::all_of(above, &MenuItem::enabled))
            item->click();
        else
            QApplication::beep(); // Whoever doesn't open the menu can't see that it is grey.
        return true;
    }
    return false;
}

// Setting the item outright would also open its own menu, if it has one.
static void openAtFirstItem(QMenuBar &bar, QAction &head)
{
    bar.setActiveAction(&head);
    QKeyEvent down(QEvent::KeyPress, Qt::Key_Down, Qt::NoModifier);
    if (QMenu *const menu = head.menu(); menu->isVisible() && !menu->activeAction())
        QCoreApplication::sendEvent(menu, &down);
}

static QMenuBar *barOf(const Form &form)
{
    return form.view() ? static_cast<FormView &>(*form.view()).menuBar : nullptr;
}

bool MenuBar::open(Form &form, QChar letter)
{
    QMenuBar *const bar = barOf(form);
    if (!bar)
        return false;
    for (QAction *action : bar->actions()) {
        const Caption caption(action->text());
        if (caption.letter < 0 || caption.text[caption.letter].toUpper() != letter.toUpper() || !action->isEnabled())
            continue;
        if (action->menu())
            openAtFirstItem(*bar, *action);
        else
            action->trigger();
        return true;
    }
    return false;
}

// Qt's menu bar counts the tap itself, but takes every release of Alt for one when it is not shown the other keys.
void MenuBar::tapped(const Form &form)
{
    QMenuBar *const bar = barOf(form);
    if (!bar || !bar->isVisible())
        return;
    if (bar->hasFocus())
        return leave(form);
    for (const QEvent::Type half : {QEvent::ShortcutOverride, QEvent::KeyRelease}) {
        QKeyEvent alt(half, Qt::Key_Alt, Qt::NoModifier);
        Router::leaveToWidget(*bar->window(), alt);
    }
}

void MenuBar::leave(const Form &form)
{
    const QMenuBar *const bar = barOf(form);
    if (!bar || bar->window()->focusWidget() != bar)
        return;
    const Control *const control = form.activeControl() ? form.activeControl() : &form;
    control->view()->widget->setFocus();
}

// Alt leaves all menus at once, since the letter behind it is for the bar. Escape leaves the one that it closes, and
// with the outermost one the bar, too.
bool MenuBar::leave(QWidget &receiver, const QKeyEvent &event)
{
    auto *menu = qobject_cast<QMenu *>(&receiver);
    if (!menu || !isOneOf(event.key(), Qt::Key_Alt, Qt::Key_Escape))
        return false;
    auto *outer = qobject_cast<QMenu *>(menu->parentWidget());
    if (outer && event.key() == Qt::Key_Escape)
        return false;
    for (; outer; outer = qobject_cast<QMenu *>(menu->parentWidget()))
        menu = outer;
    QWidget *const bar = menu->parentWidget();
    menu->hide();
    if (const Control::View *view = bar ? Control::View::of(bar->window()) : nullptr; view && view->control)
        leave(view->control->form());
    return true;
}

void Form::popUp(MenuItem &head, double x, double y, MenuItem *bold)
{
    touch();
    const QPointF twips(toTwipsX(x - innerLeft()), toTwipsY(y - innerTop()));
    MenuBar::popUp(head, shown->client(-1)->mapToGlobal((twips / twipsPerPixel).toPoint()), bold);
}
