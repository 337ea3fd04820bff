#include "frmEstFormat.h"

#include "shell/core/company.h"
#include "shell/core/input_seam.h"
#include "shell/files/section_files.h"
#include "shell/text/number_format.h"
#include "shell/text/text_conversion.h"
#include "shell/windows/control_routines.h"

using namespace basQuillon;

static constexpr int columns = 8, decimalBoxes = 6, figures = 3;
static constexpr int longestUnit = 8; // bytes
static constexpr Color lockedBack = 0xC0C0C0, lockedText = 0x808080;

frmEstFormat::frmEstFormat() : Form("frmEstFormat", "書式設定", 7680, 5670, Border::Dialog)
{
    wireWidths();
    wireDecimals(txtFig);
    wireDecimals(txtFigOrg);
    wireUnit(txtSetUnit);
    wireUnit(txtSameUnit);
    inputMethod->serve(txtStdScale, {.mode = FieldMode::Number});
    chkColFix.on.click = &frmEstFormat::chkColFix_Click;
    lblColor.on.click = &frmEstFormat::chooseForeColor;
    cmdFore.on.click = &frmEstFormat::chooseForeColor;
    sspColor.on.click = &frmEstFormat::chooseBackColor;
    cmdBack.on.click = &frmEstFormat::chooseBackColor;
    cmdAllSet.on.click = &frmEstFormat::cmdAllSet_Click;
    cmdAllReset.on.click = &frmEstFormat::cmdAllReset_Click;
    cmdOk.on.click = &frmEstFormat::cmdOk_Click;
    cmdEsc.on.click = [this] { hide(); };
}

static int stepOf(const Key &key)
{
    return key.code == Keys::Down ? 1 : key.code == Keys::Up ? -1 : 0;
}

// Goes to the next box in that direction that can be typed in; false when there is none.
static bool moveOn(Array<TextBox> &boxes, int from, int step)
{
    for (int index = from + step; boxes.has(index); index += step) {
        if (boxes[index].enabled()) {
            boxes[index].setFocus();
            return true;
        }
    }
    return false;
}

void frmEstFormat::wireWidths()
{
    txtWidth.on.gotFocus = [this](int index) {
        inputMethod->GotFocus(txtWidth[index], {.mode = FieldMode::Number});
        txtWidth[index].selectAll();
    };
    txtWidth.on.lostFocus = [] { inputMethod->LostFocus(); };
    txtWidth.on.keyPress = [](char16_t &character) { inputMethod->Press(character); };
    txtWidth.on.keyDown = [this](int index, Key &key) {
        inputMethod->Down(key);
        const int step = stepOf(key);
        if (step == 0)
            return;
        key.code = Keys::None;
        if (!moveOn(txtWidth, index, step) && step > 0)
            moveOn(txtFig, -1, step);
    };
}

void frmEstFormat::wireDecimals(Array<TextBox> &boxes)
{
    boxes.on.gotFocus = [&boxes](int index) { boxes[index].selectAll(); };
    boxes.on.keyPress = [&boxes](int index, char16_t &character) {
        if (character >= u'0' && character <= u'4')
            boxes[index].setText(QChar(character));
        else if (character == u' ' || character == u'\b')
            boxes[index].setText({});
        boxes[index].selectAll();
        character = 0;
    };
    boxes.on.keyDown = [&boxes](int index, Key &key) {
        if (key.code == Keys::Delete)
            boxes[index].setText({});
        else if (const int step = stepOf(key))
            moveOn(boxes, index, step);
    };
}

void frmEstFormat::wireUnit(TextBox &box)
{
    inputMethod->serve(box, {});
    box.on.lostFocus = [this, &box] {
        inputMethod->LostFocus();
        if (visible() && activeControl() != &cmdEsc)
            unitFits(box);
    };
}

bool frmEstFormat::unitFits(TextBox &box)
{
    if (!box.enabled() || ByteLen(box.text()) <= longestUnit)
        return true;
    msgBox("文字数は半角で8文字以内にしてください", Msg::Critical, "書式");
    tabFormat.setPage(0);
    box.setFocus();
    return false;
}

bool frmEstFormat::ask(FormatSettings &settings)
{
    if (isLoaded() && visible())
        return false;
    const auto kept = shared_from_this();
    given = settings;
    Does = false;
    showModal();
    if (Does)
        settings = chosen();
    if (isLoaded())
        unload();
    return Does;
}

void frmEstFormat::onLoad()
{
    putLabelsBeforeBoxes();
    showSettings();
    enableCommon(!given.ColFix);
    if (given.ex == 0)
        limitToOldFile();
}

// A label's letter leads to the control that follows it.
void frmEstFormat::putLabelsBeforeBoxes()
{
    const auto pair = [](Label &label, TextBox &box) {
        label.setTabIndex(box.tabIndex() - (label.tabIndex() < box.tabIndex() ? 1 : 0));
    };
    for (int column = 0; column < columns; ++column)
        pair(lblCap[column], txtWidth[column]);
    for (int figure = 0; figure < figures; ++figure)
        pair(lblOrgRow[figure], txtFigOrg[figure]);
}

static void showDecimals(Array<TextBox> &boxes, const BySide<QString> &codes)
{
    for (int index = 0; index < decimalBoxes; ++index) {
        const QString code = codes[bothSides[size_t(index / figures)]].mid(index % figures, 1);
        boxes[index].setText(code == "/" ? QString() : code.trimmed());
    }
}

static void takeDecimals(Array<TextBox> &boxes, BySide<QString> &codes)
{
    for (int index = 0; index < decimalBoxes; ++index) {
        QString &code = codes[bothSides[size_t(index / figures)]];
        code += QString("//0").mid(code.size());
        const QString typed = boxes[index].text().trimmed();
        if (typed.isEmpty())
            code[index % figures] = u'/';
        else if (const int places = ToInteger(typed); places >= 0 && places <= 4)
            code[index % figures] = QChar(u'0' + places);
    }
}

void frmEstFormat::showSettings()
{
    using enum SheetAttributes::Printing;
    for (int column = 0; column < columns; ++column)
        txtWidth[column].setText(QString::number(given.widths[size_t(column)]));
    showDecimals(txtFigOrg, given.documentDecimals);
    if (given.ex > 0)
        showDecimals(txtFig, given.sheetDecimals);
    for (const Side side : bothSides) {
        sspColor[int(side)].setBackColor(given.ColBack[side]);
        lblColor[int(side)].setForeColor(given.ColFore[side]);
    }
    optPriceLine[std::clamp(given.priceLine, 1, 3) - 1].setValue(true);
    chkAutoNumInp.setValue(given.autoCostQuantity);
    chkNumberSkip.setValue(given.NumberSkip);
    chkTopABC.setValue(given.TopAbc);
    chkEnglish.setValue(given.mEnglish);
    txtSetUnit.setText(given.SetUnit);
    txtSameUnit.setText(given.SameUnit);
    chkColFix[0].setValue(given.ColFix);
    chkParts.setValue(given.parts);
    chkParts.setEnabled(!given.partsSettled);
    chkInterLock.setValue(given.interLock);
    (given.printing == Inline ? optBeta : given.printing == CostsOnly ? optNoprint : optRepage).setValue(true);

    const bool onCover = given.shown == FormatSettings::Shown::Cover;
    txtStdScale.setText(QString::number(qRound(given.zoom * 100)));
    lblMds.setCaption(onCover ? "表紙の拡大率" : "明細書の拡大率");
    tabFormat.setPage(onCover ? 0 : 1);
}

static void enable(TextBox &box, bool enabled)
{
    box.setEnabled(enabled);
    box.setBackColor(enabled ? White : lockedBack);
}

// What a common format settles for all documents cannot be changed in one of them.
void frmEstFormat::enableCommon(bool enabled)
{
    for (TextBox &box : txtWidth.each())
        enable(box, enabled);
    for (TextBox &box : txtFigOrg.each())
        enable(box, enabled);
    for (TextBox &box : txtFig.each())
        enable(box, enabled && given.ex > 0);
    for (Control *heading : std::initializer_list<Control *>{&lblFig, &lblFigOrg, &lblWidth, &fraColor})
        heading->setForeColor(enabled ? SystemColor::Text : lockedText);
    enableUnitsAndNumbers(enabled);
    cmdAllSet.setEnabled(enabled);
    cmdAllReset.setEnabled(!enabled);
}

void frmEstFormat::enableUnitsAndNumbers(bool enabled)
{
    enable(txtSetUnit, enabled);
    enable(txtSameUnit, enabled);
    chkTopABC.setEnabled(enabled);
    chkNumberSkip.setEnabled(enabled);
}

void frmEstFormat::limitToOldFile()
{
    enable(txtSetUnit, false);
    enable(txtSameUnit, false);
    for (Control *control : std::initializer_list<Control *>{&chkColFix[1], &chkInterLock, &chkParts, &chkTopABC,
                                                             &chkEnglish, &optRepage, &optBeta, &optNoprint})
        control->setEnabled(false);
    chkColFix[0].setEnabled(given.ColFix);
    if (given.shown == FormatSettings::Shown::Detail)
        return;
    cmdAllSet.setEnabled(false);
    cmdAllReset.setEnabled(false);
    for (const int column : {2, 5, 7}) // Its breakdown has no specification, price or note.
        enable(txtWidth[column], false);
}

static std::optional<double> zoomOf(const QString &percent)
{
    const double number = ToNumber(percent);
    return number >= 20 && number <= 500 ? std::optional(number / 100) : std::nullopt;
}

FormatSettings frmEstFormat::chosen()
{
    using enum SheetAttributes::Printing;
    FormatSettings settings = given;
    for (int column = 0; column < columns; ++column)
        settings.widths[size_t(column)] = std::max(0, ToInteger(txtWidth[column].text()));
    takeDecimals(txtFigOrg, settings.documentDecimals);
    if (given.ex > 0)
        takeDecimals(txtFig, settings.sheetDecimals);
    for (const Side side : bothSides) {
        settings.ColBack[side] = sspColor[int(side)].backColor();
        settings.ColFore[side] = lblColor[int(side)].foreColor();
    }
    settings.priceLine = OptionIndex(optPriceLine) + 1;
    settings.autoCostQuantity = chkAutoNumInp.value();
    settings.NumberSkip = chkNumberSkip.value();
    settings.TopAbc = chkTopABC.value();
    settings.mEnglish = chkEnglish.value();
    settings.SetUnit = txtSetUnit.text();
    settings.SameUnit = txtSameUnit.text();
    settings.ColFix = chkColFix[0].value();
    settings.parts = chkParts.value();
    settings.interLock = chkInterLock.value();
    settings.printing = optBeta.value() ? Inline : optNoprint.value() ? CostsOnly : OwnSheet;
    if (txtStdScale.text() != txtStdScale.assigned()) // Whole percents would round a zoom that nobody touched.
        settings.zoom = zoomOf(txtStdScale.text()).value_or(given.zoom);
    return settings;
}

void frmEstFormat::chkColFix_Click(int index)
{
    if (index != 0)
        return;
    const bool fixed = chkColFix[0].value();
    txtStdScale.setEnabled(fixed);
    chkColFix[1].setState(fixed ? CheckBox::State::Grey : CheckBox::State::On);
    chkColFix[1].setEnabled(!fixed);
}

void frmEstFormat::chooseForeColor(int index)
{
    Label &sample = lblColor[index];
    const Font plain = sample.font();
    Font bold = plain;
    bold.bold = true;
    sample.setBorder(1);
    sample.setFont(bold);
    sample.setForeColor(askColor(sample.foreColor()).value_or(sample.foreColor()));
    sample.setFont(plain);
    sample.setBorder(0);
}

void frmEstFormat::chooseBackColor(int index)
{
    Panel3D &sample = sspColor[index];
    sample.setBackColor(askColor(sample.backColor()).value_or(sample.backColor()));
}

QStringList frmEstFormat::commonFormat()
{
    const FormatSettings settings = chosen();
    QStringList before, values;
    ExWork(commonSection(), before);
    const auto add = [&](auto... numbers) { (values.append(QString::number(numbers)), ...); };

    for (const Side side : bothSides)
        add(qint32(settings.ColFore[side]), qint32(settings.ColBack[side]));
    add(zoomOf(txtStdScale.text()).value_or(1));
    values << before.value(5) << before.value(6);
    values << (settings.ColFix ? "1" : " ") << (settings.autoCostQuantity ? "1" : " ");
    for (TextBox &box : txtWidth.each())
        values << box.text();
    for (TextBox &box : txtFigOrg.each())
        values << box.text().trimmed();
    add(settings.priceLine - 1, int(given.WindowState));
    add(given.window.left, given.window.top, given.window.width, given.window.height, given.mdiWidth, given.mdiHeight);
    values << settings.SetUnit << settings.SameUnit;
    add(int(settings.NumberSkip), int(settings.TopAbc));
    return values + before.mid(values.size());
}

void frmEstFormat::cmdAllSet_Click()
{
    if (!unitsFit())
        return;
    const QString question = "すべての" + given.estTitle + "で現在の指定が共通設定されます。" +
                             (MemberFileName() != NameFileName() ? "\rほかの担当者には効きません。" : "");
    if (!askOkCancel(question, Msg::NoSign, "書式の標準設定"))
        return;
    chkColFix[0].setValue(true);
    exSave(MemberFileName(), commonSection(), commonFormat());
    enableCommon(false);
    fraColor.setEnabled(false);
    cmdOk.setFocus();
}

void frmEstFormat::cmdAllReset_Click()
{
    if (!askYesNo("共通設定を解除しますか", Msg::Question, "書式の標準設定"))
        return;
    chkColFix[0].setValue(false);
    exSave(MemberFileName(), commonSection(), {});
    if (MemberFileName() != NameFileName())
        exSave(NameFileName(), commonSection(), {});
    enableCommon(true);
    enableUnitsAndNumbers(!company.DosCompat);
    fraColor.setEnabled(true);
    cmdOk.setFocus();
}

void frmEstFormat::cmdOk_Click()
{
    if (!unitsFit())
        return;
    Does = true;
    hide();
}
