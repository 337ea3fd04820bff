#include "printer.h"

#include "spooler.h"

QString Printer::pdfFile;

QStringList Printer::installed()
{
    QStringList names = Spooler::printers();
    names.removeAll(pdfName);
    return names << pdfName;
}

// Looking for printers in the network takes a moment, which one with a queue is spared.
std::optional<QString> Printer::find(const QString &name)
{
    if (name.isEmpty())
        return {};
    if (name.compare(pdfName, Qt::CaseInsensitive) == 0)
        return pdfName;
    if (const std::optional<QString> queue = Spooler::queueCalled(name))
        return queue;
    for (const QString &candidate : installed())
        if (candidate.compare(name, Qt::CaseInsensitive) == 0)
            return candidate;
    return {};
}

void Printer::makeDefault(const QString &name)
{
    Spooler::makeDefault(name);
}

QString Printer::deviceName() const
{
    return name.isEmpty() ? installed().first() : name;
}

std::optional<PrintObstacle> Printer::obstacle() const
{
    return isPdf() ? std::nullopt : Spooler::obstacle(deviceName());
}

bool Printer::hasColor() const
{
    return isPdf() || Spooler::hasColor(deviceName());
}

bool Printer::hasBothSides() const
{
    return !isPdf() && Spooler::hasBothSides(deviceName());
}

QList<PaperBin> Printer::bins() const
{
    const PaperBin asSet{"自動", PaperBin::automatic};
    return QList{asSet} + (isPdf() ? QList<PaperBin>() : Spooler::bins(deviceName()));
}

bool Printer::takes(QSizeF paperSize) const
{
    return !paperSize.isEmpty() && (isPdf() || Spooler::takes(deviceName(), paperSize));
}

std::optional<QSizeF> Printer::smallerPaper() const
{
    return isPdf() ? std::nullopt : Spooler::smallerPaper(deviceName(), paper);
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
    page.color = color.value_or(true);
    return page;
}
