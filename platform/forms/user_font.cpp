#include "user_font.h"

#include "platform/graphics/painting.h"

#include <QDialog>
#include <QScreen>

std::function<Font()> userFont;
std::function<void(Form &)> fitToUserFont;

Font dialogFont()
{
    return userFont ? userFont() : Font{"ＭＳ Ｐゴシック", 10};
}

void fitDialog(QDialog &dialog, QSize designed)
{
    dialog.setFont(toQt(dialogFont()));
    dialog.resize((designed * dialogFont().size / 10).boundedTo(dialog.screen()->availableSize() * 0.9));
}
