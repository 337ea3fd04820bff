#include "font_box.h"

#include "platform/dialogs/dialogs.h"
#include "platform/graphics/font.h"

bool namesNoFont(ComboBox &box, const QString &present)
{
    const QString name = box.text();
    if (name.isEmpty() || name == present || Font::names().contains(name, Qt::CaseInsensitive))
        return false;
    msgBox("「" + name + "」というフォントはありません", Msg::Exclamation, "ﾌｫﾝﾄ");
    box.setFocus();
    return true;
}
