#include "paper_sources.h"

#include "item_search.h"
#include "shell/config/printers.h"
#include "shell/core/services.h"

namespace {

Printer printerCalled(const QString &name)
{
    const QString wanted = name == configuredPrinter ? services.PrinterName : name;
    for (const QString &candidate : Printer::installed())
        if (candidate.compare(wanted, Qt::CaseInsensitive) == 0)
            return {.name = candidate};
    return printer;
}

bool feedsItself(const QString &source)
{
    return (source.contains("自動") || source.contains("ホッパ")) && !source.contains("手差");
}

}

void listPaperSources(ItemList &list, const QString &printerName, int bin)
{
    list.clear();
    int wanted = -1;
    for (const PaperBin &source : printerCalled(printerName).bins()) {
        list.add(source.name);
        list.setData(list.newIndex(), source.code);
        if (source.code == bin)
            wanted = list.newIndex();
    }
    if (list.count() > 0)
        list.setListIndex(wanted >= 0 ? wanted : std::max(0, firstItem(list, feedsItself)));
}
