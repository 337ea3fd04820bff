#include "frmEstNew.h"

#include "shell/text/number_format.h"
#include "shell/text/text_conversion.h"
#include "shell/windows/screen_font.h"

std::optional<frmEstNew::Choice> frmEstNew::ask(const Form &list, const QString &KindTitle, int proposedNumber)
{
    const auto dialog = std::make_shared<frmEstNew>();
    dialog->setCaption(KindTitle + "作成");
    dialog->setIcon(list.icon());
    dialog->Label1.setCaption("作成する" + KindTitle + "は？");
    dialog->txtNumber.setText(QString::number(proposedNumber));
    dialog->showModal();
    return dialog->ans;
}

frmEstNew::frmEstNew() : Form("frmEstNew", "見積書の種類", 3480, 2520, Border::Dialog)
{
    txtNumber.selectAllOnFocus();
    cmdHierarchy.on.click = [this] { choose(lstEx.item(lstEx.topIndex()).toInt()); };
    cmdFormer.on.click = [this] { choose(0); };
    cmdEsc.on.click = [this] { unload(); };
    cmdEx.on.click = &frmEstNew::cmdEx_Click;
}

void frmEstNew::onLoad()
{
    basQuillon::ApplyUserFont(*this);
    lstEx.setHeight(Twips(1.5 * lstEx.font().height()));
    lstEx.addAll({"1", "2", "4", "8"});
    lstEx.setListIndex(1);
    lstEx.setTopIndex(1);
}

void frmEstNew::choose(int ex)
{
    ans = {ex, basQuillon::ToLong(basQuillon::Z2A(txtNumber.text()))};
    unload();
}

void frmEstNew::cmdEx_Click()
{
    const bool unfolds = !txtNumber.visible();
    const Control &last = unfolds ? static_cast<Control &>(txtNumber) : cmdEx;
    cmdEx.setCaption(unfolds ? "<<" : ">>");
    Label3.setVisible(unfolds);
    txtNumber.setVisible(unfolds);
    setInnerSize(last.left() + last.width() + cmdEsc.left(), Twips(innerSize().height()));
    if (unfolds)
        txtNumber.setFocus();
}
