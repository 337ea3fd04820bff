#include "frmListSetting.h"

#include "platform/dialogs/dialogs.h"
#include "shell/core/books.h"
#include "shell/text/number_format.h"
#include "shell/text/text_conversion.h"

std::optional<frmListSetting::Settings> frmListSetting::ask(const Form &list, const QString &KindTitle,
                                                            const Settings &present)
{
    const auto dialog = std::make_shared<frmListSetting>();
    dialog->setCaption(KindTitle + "各種設定");
    dialog->setIcon(list.icon());
    for (int book = 0; book <= std::max(books.BookMax, present.Bisy); ++book)
        dialog->cmbBisy.add(books.BookTable.value(book).label);
    dialog->cmbBisy.setListIndex(present.Bisy);
    dialog->txtBetu.setText(QString::number(present.lastData));
    dialog->showModal();
    return dialog->chosen;
}

frmListSetting::frmListSetting() : Form("frmListSetting", "各種設定", 4800, 2670, Border::Dialog)
{
    setInTaskbar(false);
    txtBetu.selectAllOnFocus();
    cmdOk.on.click = &frmListSetting::cmdOk_Click;
    cmdEsc.on.click = [this] { unload(); };
}

// A slip of the finger must not read as 0, which would move every document back.
void frmListSetting::cmdOk_Click()
{
    const QString last = basQuillon::Z2A(txtBetu.text());
    if (!isNumeric(last)) {
        msgBox("番号を数字で入力してください", Msg::Exclamation, caption());
        txtBetu.selectAll();
        return txtBetu.setFocus();
    }
    chosen = {.Bisy = cmbBisy.listIndex(), .lastData = basQuillon::ToLong(last), .doDisk = chkDisk.value()};
    unload();
}
