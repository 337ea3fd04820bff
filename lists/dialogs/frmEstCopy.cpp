#include "frmEstCopy.h"

#include "lists/runs/document_copy.h"
#include "platform/dialogs/dialogs.h"
#include "shell/config/data_folder.h"
#include "shell/core/books.h"

using namespace basQuillon;

static void setPlain(Label &label, QString text)
{
    label.setToolTip(text);
    label.setCaption(text.replace(u'&', "&&"));
}

std::optional<frmEstCopy::Choice> frmEstCopy::askCopy(const Form &list, const QString &KindTitle,
                                                      const BookPlace &place, const Source &source)
{
    isTransfer = false;
    offersChart = source.hasChart;
    setCaption(KindTitle + "複写");
    setPlain(lblSdrive, "パ ス: " + place.dataFolder.toUpper());
    setPlain(lblSstyle, "形 式: " + books.BookTable.value(place.BS).label);
    setPlain(lblNumber, "番 号: " + QString::number(source.entry.number));
    setPlain(lblName, "名 称: " + source.entry.name);
    lblToDisk.setCaption("パ ス(&D)");
    chkNumber.setCaption(KindTitle + "番号(&N)");
    chkProcess.setValue(source.hasChart);
    return ask(list, place);
}

std::optional<frmEstCopy::Choice> frmEstCopy::askTransfer(const Form &list, const BookPlace &place)
{
    isTransfer = true;
    offersChart = true;
    setCaption("ﾃﾞｨｽｸ転写");
    Frame3D1.setCaption("転写先");
    Frame3D2.setCaption("転写元");
    Ok.setCaption("転写実行");
    setPlain(lblSdrive, "ﾄﾞﾗｲﾌﾞ: " + place.kindFolder.left(2));
    setPlain(lblSstyle, "形  式: " + books.BookTable.value(place.BS).label);
    setPlain(lblNumber, "書  式: " + books.KindTable.value(int(place.wk)).label);
    setPlain(lblName, "");
    chkFaceOnly.setVisible(false);
    chkNumber.setVisible(false);
    chkProcess.setValue(transfersCharts);
    const auto choice = ask(list, place);
    if (choice)
        transfersCharts = choice->withChart;
    return choice;
}

frmEstCopy::frmEstCopy() : Form("frmEstCopy", "複写", 4350, 5610, Border::Dialog)
{
    setInTaskbar(false);
    Ok.on.click = [this] {
        confirmed = true;
        hide();
    };
    Esc.on.click = [this] { hide(); };
    cmbStyle.on.click = cmbForm.on.click = &frmEstCopy::destinationChosen;
    chkFaceOnly.on.click = &frmEstCopy::chkFaceOnly_Click;
    lblToDisk.on.dblClick = &frmEstCopy::lblToDisk_DblClick;
}

std::optional<frmEstCopy::Choice> frmEstCopy::ask(const Form &list, const BookPlace &place)
{
    own = place;
    confirmed = false;
    CopyTo.clear();
    setIcon(list.icon());
    if (place.dataFolder.mid(1, 1) == ":")
        tried([&] { cmbDrive.setDrive(place.dataFolder); });
    const QString presetDrive = cmbDrive.drive();
    for (int book = 0; book <= std::max(books.BookMax, place.BS); ++book)
        cmbStyle.add(books.BookTable.value(book).label);
    for (int kind = 0; kind <= books.KindMax; ++kind)
        cmbForm.add(books.KindTable.value(kind).label);
    cmbForm.setListIndex(int(place.wk));
    cmbStyle.setListIndex(place.BS);
    showModal();

    std::optional<Choice> choice;
    if (confirmed)
        choice = {.drive = cmbDrive.drive(),
                  .isDriveChanged = cmbDrive.drive() != presetDrive,
                  .CopyTo = CopyTo,
                  .wk = DocumentKind(cmbForm.listIndex()),
                  .BS = cmbStyle.listIndex(),
                  .coverOnly = chkFaceOnly.value(),
                  .withNumber = chkNumber.value(),
                  .withChart = chkProcess.value() && chkProcess.enabled()};
    unload();
    return choice;
}

void frmEstCopy::destinationChosen()
{
    const int book = std::max(cmbStyle.listIndex(), 0);
    chkProcess.setEnabled(offersChart && own.BS == 0 && book == 0);
    chkNumber.setEnabled(DocumentCopy::keepsNumber(BookPlace::own(DocumentKind(cmbForm.listIndex()), book)));
    chkNumber.setValue(chkNumber.value() && chkNumber.enabled());
}

void frmEstCopy::chkFaceOnly_Click()
{
    if (own.wk == DocumentKind::Estimate && DocumentKind(cmbForm.listIndex()) == DocumentKind::Bill &&
        chkFaceOnly.value() && chkNumber.enabled())
        chkNumber.setValue(true);
}

void frmEstCopy::lblToDisk_DblClick()
{
    if (isTransfer)
        return;
    lastFolder = AskPath(*this, lastFolder.isEmpty() ? own.dataFolder : lastFolder, "複写先のﾊﾟｽ名を指定してください");
    if (lastFolder.isEmpty()) {
        CopyTo.clear();
        return lblToDisk.setCaption("パ ス(&D)");
    }
    lastFolder = TrimPathSlash(lastFolder, Slash::Remove);
    if (!File::exists(AddSlash(lastFolder) + "est\\file.mit")) {
        msgBox("指定パス(" + lastFolder + ")には見積書はありません", Msg::Critical, "見積書の複写");
        return;
    }
    CopyTo = lastFolder = AddSlash(lastFolder);
    lblToDisk.setCaption("パ ス(&D):" + QString(CopyTo).replace(u'&', "&&"));
}
