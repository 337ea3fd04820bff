#pragma once

#include "platform/controls/lists.h"

// The index of the first entry whose text passes the test, or -1.
template<class Test> int firstItem(const ItemList &list, Test passes)
{
    for (int i = 0; i < list.count(); ++i)
        if (passes(list.item(i)))
            return i;
    return -1;
}

inline int indexOf(const ItemList &list, const QString &text)
{
    return firstItem(list, [&](const QString &item) { return item.compare(text, Qt::CaseInsensitive) == 0; });
}
