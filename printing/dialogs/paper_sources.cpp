#include "paper_sources.h"

#include "item_search.h"
#include "shell/config/printers.h"

void listPaperSources(ItemList &list, const QString &printer, int bin)
{
    list.clear();
    int wanted = 0;
    for (const PaperBin &source : basQuillon::printerCalled(printer).bins()) {
        list.add(source.name);
        list.setData(list.newIndex(), source.code);
        if (source.code == bin)
            wanted = list.newIndex();
    }
    list.setListIndex(wanted);
}
