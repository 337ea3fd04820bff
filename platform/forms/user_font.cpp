#include "user_font.h"

#include "platform/graphics/painting.h"

#include <algorithm>
#include <QDialog>
#include <QScreen>

Font dialogFont()
{
    return userFont ? userFont() : Font{"ＭＳ Ｐゴシック", 10};
}

Font menuFont()
{
    constexpr double share = 0.8, usual = 9, highest = 13;
    return {"ＭＳ Ｐゴシック", std::clamp(share * dialogFont().size, usual, highest)};
}

void fitDialog(QDialog &dialog, QSize designed)
{
    dialog.setFont(toQt(dialogFont()));
    dialog.resize((designed * dialogFont().size / 10).boundedTo(dialog.screen()->availableSize() * 0.9));
}
