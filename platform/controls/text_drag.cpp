#include "text_drag.h"

#include "text_view.h"

void allowDraggingOut(TextBox &box)
{
    if (auto *line = box.view() ? qobject_cast<QLineEdit *>(box.view()->widget) : nullptr)
        line->setDragEnabled(true);
}
