#include "printer.h"

#include "spooler.h"

QString Printer::pdfFile;

QStringList Printer::installed()
{
    QStringList names = Spooler::printers();
    names.removeAll(pdfName);
    return names << pdfName;
}

void Printer::makeDefault(const QString &name)
{
    Spooler::makeDefault(name);
}

QString Printer::deviceName() const
{
    return name.isEmpty() ? installed().first() : name;
}

bool Printer::isPdf() const
{
    return deviceName() == pdfName;
}

QList<PaperBin> Printer::bins() const
{
    if (isPdf())
        return {{"自動", PaperBin::automatic}};
    return Spooler::bins(deviceName());
}

bool Printer::takes(QSizeF paperSize) const
{
    return !paperSize.isEmpty() && (isPdf() || Spooler::takes(deviceName(), paperSize));
}

QSizeF Printer::sheet() const
{
    return landscape ? paper.transposed() : paper;
}

QMarginsF Printer::border() const
{
    constexpr QMarginsF usual(5, 5, 5, 5);
    const QMarginsF upright = isPdf() ? usual : Spooler::border(deviceName(), paper).value_or(usual);
    if (!landscape)
        return upright;
    return {upright.bottom(), upright.left(), upright.top(), upright.right()}; // The sheet's top lies on the left.
}

Page Printer::blankPage() const
{
    Page page(sheet(), border());
    page.color = color;
    return page;
}
