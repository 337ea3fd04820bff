#include "menu_downloader.h"

#include "shell/core/look.h"
#include "shell/network/file_transfer.h"

#include "platform/forms/form.h"
#include "platform/forms/waits.h"

#include <QScopedValueRollback>

MenuDownloader::MenuDownloader(In in, const char *name, const Place &place)
    : DownF(in, name, place, {}, {.visible = false})
{
    FillColor(rgb(0, 0, 255));
    Font({.name = "ＭＳ ゴシック", .size = 7.5, .bold = true});
    on.ダウンロード出来ました = [this] { stage = Stage::Saved; };
    on.エラーメッセージです = [this] { stage = Stage::Failed; };
}

void MenuDownloader::offer()
{
    if (tried([this] { アドレス(); }) == 0)
        basQuillon::downloader = std::bind_front(&MenuDownloader::download, this);
}

void MenuDownloader::withdraw()
{
    basQuillon::downloader = nullptr;
}

bool MenuDownloader::download(const QString &address, const QString &folder, const QString &name)
{
    if (stage != Stage::Idle)
        return false;
    const QScopedValueRollback working(stage, Stage::Working);
    アドレス(address);
    保存フォルダ名(folder);
    保存ファイル名(name);
    if (tried([this] { ダウンロード開始(); }) != 0)
        return false;

    // Its figures need the menu's whole width: it lies over the bar's title, or across the middle of the round look.
    const bool isRound = look.MenuStyle == RoundMenuStyle;
    const QSizeF menu = form().innerSize();
    place({0, isRound ? (menu.height() - height()) / 2 : 0, menu.width(), height()});
    Cls();
    toFront();
    setVisible(true);
    waitUntil([this] { return stage != Stage::Working; }, 0, &form());
    if (form().isLoaded())
        setVisible(false);
    return stage == Stage::Saved;
}
