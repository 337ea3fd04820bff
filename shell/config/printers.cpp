#include "printers.h"

#include "shell/core/build.h"
#include "shell/core/services.h"
#include "shell/files/section_files.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/screen.h"
#include "platform/print/print_job.h"

namespace basQuillon {

namespace {

// "1,0,copier": in colour, on one side. Nothing stands for what the printer itself is set to.
const QString setupSection = "[PRINTER]";

std::optional<bool> choiceIn(const QString &word)
{
    return word.isEmpty() ? std::nullopt : std::optional(word == "1");
}

QString wordFor(std::optional<bool> choice)
{
    return choice ? QString::number(*choice) : QString();
}

PrintCheck refuse(const QString &why)
{
    Screen::setPointer(Pointer::Default);
    msgBox(why, Msg::Critical, "エラー");
    return PrintCheck::Refused;
}

}

Printer printerCalled(const QString &name)
{
    const QString wanted = name == configuredPrinter ? services.PrinterName : name;
    Printer found{.name = Printer::find(wanted).value_or(wanted)};
    QStringList setups;
    Exload(NameFileName(), setupSection, setups);
    for (const QString &setup : setups)
        if (setup.section(',', 2) == found.name) {
            found.color = choiceIn(setup.section(',', 0, 0));
            found.bothSides = choiceIn(setup.section(',', 1, 1));
        }
    return found;
}

void PrinterSelect(const QString &name)
{
    const QString wanted = name == configuredPrinter ? services.PrinterName : name;
    if (!wanted.isEmpty() && wanted != printer.name)
        printer = printerCalled(wanted);
}

void keepSetup(const Printer &changed)
{
    exChange(NameFileName(), setupSection, [&](QStringList &setups) {
        setups.removeIf([&](const QString &setup) { return setup.section(',', 2) == changed.name; });
        if (changed.color || changed.bothSides)
            setups += wordFor(changed.color) + ',' + wordFor(changed.bothSides) + ',' + changed.name;
    });
}

std::optional<int> PrinterBin(const QString &name)
{
    const auto found = name.isEmpty() || name == printer.name ? std::nullopt : WinDLLDC::OpenPrinterByName(name);
    if (!found)
        return {};
    printer = *found;
    return printer.bin;
}

QString GetDefaultPrinter()
{
    return Printer().deviceName();
}

void SetDefaultPrinter(const QString &name)
{
    Printer::makeDefault(name);
}

int BinNumber(int bin)
{
    return bin ? bin : PaperBin::automatic;
}

int PaperCode(const QString &word)
{
    if (word == "葉書")
        return Paper::Postcard;
    if (word == "A2")
        return Paper::A2;
    const qsizetype place = word.isEmpty() ? -1 : QString("A3A4  A5B4B5").indexOf(word);
    return place < 0 ? Paper::Custom : Paper::A3 + int(place + 1) / 2;
}

QSizeF paperSize(const QString &word)
{
    switch (word == "A6" ? Paper::Postcard : PaperCode(word)) {
    case Paper::A2: return {420, 594};
    case Paper::A3: return {297, 420};
    case Paper::A5: return {148, 210};
    case Paper::B4: return {257, 364};
    case Paper::B5: return {182, 257};
    case Paper::Postcard: return {100, 148};
    default: return {210, 297};
    }
}

PrintCheck closePreview()
{
    const std::shared_ptr<Form> preview = basBrisk::Preview;
    if (!preview || !preview->isLoaded() || !preview->visible())
        return PrintCheck::Ready;
    preview->showAlone();
    Screen::setPointer(Pointer::Default);
    if (!askYesNo("プレビューを終了してください\r終了して続けますか", Msg::Exclamation, "プレビュー警告"))
        return PrintCheck::Refused;
    preview->hide();
    return PrintCheck::Ready;
}

PrintCheck checkPrinter()
{
    if (services.PrinterName.isEmpty())
        return refuse("クイロンでプリンタの設定がされていません\r[各種構成]-[ﾌﾟﾘﾝﾀ]でﾌﾟﾘﾝﾀの機種設定をしてください");
    // "PDF" is always there, but is no printer for someone who has chosen paper.
    const bool wantsPaper = services.PrinterName.compare(Printer::pdfName, Qt::CaseInsensitive) != 0;
    if (wantsPaper && !Printer::find(services.PrinterName) && Printer::installed() == QStringList{Printer::pdfName})
        return refuse("プリンタ「" + services.PrinterName +
                      "」につながりません。プリンタとネットワークを確かめてください\r"
                      "急ぐときは[各種構成]-[ﾌﾟﾘﾝﾀ]で「PDF」を選ぶと、ﾌﾟﾚﾋﾞｭｰとPDFの保存ができます");
    return PrintCheck::Ready;
}

PrintCheck fpreviewCheck()
{
    return checkPrinter() == PrintCheck::Ready ? closePreview() : PrintCheck::Refused;
}

void SetPdfFileName(const QString &path)
{
    Printer::pdfFile = path;
}

void ResetPdfFileName()
{
    Printer::pdfFile.clear();
}

void PdfFolderLoad()
{
    const QString section = "[PDF]";
    QStringList stored;
    Exload(MemberFileName(), section, stored);
    PrintJob::pdfFolder = stored.value(0);
    PrintJob::pdfFolderChanged = [section] {
        const OnError skip{Answer::Next};
        exSave(MemberFileName(), section, {PrintJob::pdfFolder});
    };
}

}

std::optional<Printer> WinDLLDC::OpenPrinterByName(const QString &name)
{
    const QString wanted = name.isEmpty() ? DeviceName(basQuillon::GetDefaultPrinter()) : name;
    if (!Printer::installed().contains(wanted))
        return {};
    return Printer{.name = wanted};
}

std::unique_ptr<PrintJob> WinDLLDC::PrinterDC(const QString &title)
{
    return std::make_unique<PrintJob>(printer, title);
}

QString WinDLLDC::DeviceName(const QString &entry)
{
    return entry.section(',', 0, 0);
}

QString WinDLLDC::DevicePort(const QString &entry)
{
    return entry.section(',', 2);
}

QString WinDLLDC::GetPrinterCaset(const Printer &asked)
{
    QStringList items;
    for (const PaperBin &bin : asked.bins())
        items += bin.name + ";" + QString::number(bin.code);
    return items.join(',');
}
