#include "text_drag.h"

#include "text_view.h"

void allowDraggingOut(TextBox &box)
{
    if (!box.view())
        return;
    if (auto *line = qobject_cast<QLineEdit *>(box.view()->widget))
        line->setDragEnabled(true);
    else
        box.view()->widget->setProperty(draggedOut, true);
}
