#include "stamp_panel.h"

#include "settings/window/settings_frame.h"

#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/file_names.h"
#include "shell/members/member_file.h"
#include "shell/members/members.h"
#include "shell/network/file_transfer.h"

#include "platform/files/file.h"
#include "platform/print/page.h"
#include "platform/values/value.h"

#include <algorithm>

using namespace basQuillon;

namespace {

const QString title = "承認印";

ChergeRec &member()
{
    return members.ChergeTable[MemberIndex()];
}

void takeFont(Label &label, const FontSpec &spec, double size)
{
    Font font = label.font();
    if (!spec.name.isEmpty())
        font.name = spec.name;
    if (size > 0)
        font.size = size;
    font.bold = spec.bold;
    font.italic = spec.italic;
    label.setFont(font);
}

}

StampPanel::StampPanel(SettingsFrame &owner) : SubPanel(owner, "pnlPermission")
{
    wireDate();
    cmdPermissionFile.on.click = {this, &StampPanel::cmdPermissionFile_Click};
    cmdPermissionOk.on.click = {this, &StampPanel::cmdPermissionOk_Click};
    cmdPermissionEsc.on.click = [this] { close(); };
}

void StampPanel::wireDate()
{
    chkPermissionDate.on.click = {this, &StampPanel::showDate};
    chkPermissionDate.on.keyDown = {this, &StampPanel::chkPermissionDate_KeyDown};
    txtPermissionDateFormat.on.change = {this, &StampPanel::writeDate};
    cmdPermissionDateFont.on.click = {this, &StampPanel::cmdPermissionDateFont_Click};
    lblPermissionDate.on.mouseDown = [this](const Mouse &mouse) {
        grip = QPointF(mouse.x, mouse.y);
        lblPermissionDate.setBorder(1);
    };
    lblPermissionDate.on.mouseMove = [this](const Mouse &mouse) {
        if (grip)
            moveDate(mouse.x - grip->x(), mouse.y - grip->y());
    };
    lblPermissionDate.on.mouseUp = [this] {
        grip.reset();
        lblPermissionDate.setBorder(0);
    };
}

void StampPanel::open(Button &caller)
try {
    const OnError report{Answer::Report, {"frmUtility", "cmdPermission_Click"}};
    const ChergeRec stored = member();
    const bool hasStamp = !stored.StampFile.isEmpty();
    if (hasStamp && !Folder::exists(folders.NetPath)) {
        msgBox("データにアクセスできません", Msg::Critical, title);
        return;
    }
    openFrom(caller, title + " (" + stored.Name + ")", cmdPermissionOk, cmdPermissionEsc);
    cmdPermissionFile.setFocus();
    const bool found = hasStamp && File::exists(folders.NetPath + stored.StampFile);
    stampName = found ? stored.StampFile : QString();
    chosenFile = found ? folders.NetPath + stampName : QString();

    dateSize = stored.StampFont.size;
    txtPermissionDateFormat.setText(stored.DateFormat);
    drawDate();
    chkPermissionDate.setValue(hasStamp && !stored.DateFormat.isEmpty());
    showDate();
    imgPermission.setPicture({});
    if (found)
        imgPermission.setPicture(Picture::load(chosenFile));
}
catch (const Leave &) {
}

void StampPanel::showDate()
{
    const bool dated = chkPermissionDate.value();
    txtPermissionDateFormat.setEnabled(dated);
    cmdPermissionDateFont.setEnabled(dated);
    lblPermissionDate.setVisible(dated);
    lblDateHint.setVisible(dated);
    if (!dated)
        return;
    if (txtPermissionDateFormat.text().isEmpty())
        txtPermissionDateFormat.setText("yyyy/mm/dd");
    const ChergeRec &stored = member();
    const Place picture = imgPermission.place();
    const auto offset = [&](double fraction, Twips side) {
        return fraction < 0 || fraction * twipsPerMillimetre > picture.width ? 0 : Twips(fraction * side);
    };
    lblPermissionDate.move(picture.left + offset(stored.DateX, picture.width),
                           picture.top + offset(stored.DateY, picture.height));
    if (const double width = lblPermissionDate.font().width(lblPermissionDate.caption()); width > 0)
        dateSize = lblPermissionDate.font().size * stored.DateWidth * picture.width / width;
    drawDate();
    lblPermissionDate.toFront();
}

void StampPanel::drawDate()
{
    lblPermissionDate.setForeColor(member().StampColor);
    takeFont(lblPermissionDate, member().StampFont, dateSize);
    writeDate();
}

void StampPanel::writeDate()
{
    const QString pattern = txtPermissionDateFormat.text();
    tried([&] { lblPermissionDate.setCaption(pattern.isEmpty() ? QString() : format(now().date(), pattern)); });
}

// The date may stand beside or below the seal, but always where it can be taken hold of again.
void StampPanel::moveDate(double right, double down)
{
    const Place picture = imgPermission.place();
    const double left =
        std::clamp<double>(lblPermissionDate.left() + right, picture.left, picture.left + picture.width);
    const double top = std::clamp<double>(lblPermissionDate.top() + down, picture.top, cmdPermissionOk.top());
    lblPermissionDate.move(Twips(left), Twips(top));
}

void StampPanel::chkPermissionDate_KeyDown(const Key &key)
{
    constexpr int stride = 45;
    if (lblPermissionDate.visible() && isOneOf(key.code, Keys::Left, Keys::Right, Keys::Up, Keys::Down))
        moveDate(stride * ((key.code == Keys::Right) - (key.code == Keys::Left)),
                 stride * ((key.code == Keys::Down) - (key.code == Keys::Up)));
}

void StampPanel::cmdPermissionDateFont_Click()
{
    const Font font = lblPermissionDate.font();
    FontSpec spec{.name = font.name,
                  .size = font.size,
                  .italic = font.italic,
                  .bold = font.bold,
                  .color = lblPermissionDate.foreColor()};
    if (!basBrisk::FontDialog(spec, title) || !isOpen())
        return;
    member().StampFont = spec;
    takeFont(lblPermissionDate, spec, spec.size);
    lblPermissionDate.setForeColor(spec.color);
}

void StampPanel::cmdPermissionFile_Click()
try {
    const OnError rule{[](int error) {
        if (error != Err::BadPicture)
            return Answer::Report;
        msgBox("この画像は読めません。JPEG か PNG で、もっと小さく保存し直してください", Msg::Exclamation, title);
        return Answer::Leave;
    }};
    const QString file = TakeFile("承認印のｲﾒｰｼﾞ読み込み", "ｲﾒｰｼﾞ(bmp,jpg,gif,png)|*.bmp;*.jpg;*.gif;*.png|全て|*.*",
                                  pictureFolder.isEmpty() ? folders.ProgPath : pictureFolder);
    if (file.isEmpty() || !File::exists(file))
        return;
    pictureFolder = FolderPart(file);
    const Picture picture = Picture::load(file);
    if (picture.isEmpty())
        return;
    imgPermission.setPicture(picture);
    const QString name = FilePart(file);
    chosenFile = file;
    stampName = "CST" + QString::number(members.ChergeNum) + (name.contains('.') ? '.' + name.section('.', -1) : "");
}
catch (const Leave &) {
}

void StampPanel::cmdPermissionOk_Click()
{
    const QString target = folders.NetPath + stampName;
    if (!chosenFile.isEmpty() && chosenFile.compare(target, Qt::CaseInsensitive) != 0 &&
        FileTrans(chosenFile, target) == Result::Failed) {
        msgBox("承認印のｲﾒｰｼﾞを複写できませんでした\r" + target, Msg::Critical, title);
        return;
    }
    ChergeRec &stored = member();
    stored.StampFile = stampName;
    stored.DateFormat.clear();
    if (chkPermissionDate.value()) {
        const Place picture = imgPermission.place();
        stored.DateFormat = txtPermissionDateFormat.text();
        stored.DateX = (lblPermissionDate.left() - picture.left) / picture.width;
        stored.DateY = (lblPermissionDate.top() - picture.top) / picture.height;
        // The label itself is a little wider than its text, and the date would grow with every Ok.
        stored.DateWidth = lblPermissionDate.font().width(lblPermissionDate.caption()) / picture.width;
        stored.StampColor = lblPermissionDate.foreColor();
    }
    if (basBrisk::ChergeSave())
        close();
    else
        basBrisk::ChergeReload();
}
