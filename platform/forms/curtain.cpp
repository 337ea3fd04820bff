#include "curtain.h"

#include <QApplication>
#include <QScreen>
#include <QWidget>

Curtain::Curtain()
{
    for (QWidget *const window : QApplication::topLevelWidgets()) {
        if (!window->isVisible())
            continue;
        auto *const fold = new QWidget(window);
        fold->setAutoFillBackground(true);
        fold->resize(window->screen()->virtualSize()); // The window can still be made larger.
        fold->show();
        folds.emplace_back(fold);
    }
}

Curtain::~Curtain()
{
    for (const auto &fold : folds)
        delete fold;
}
