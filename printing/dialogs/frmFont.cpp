#include "frmFont.h"

#include "item_search.h"
#include "printing/device/drawing_routines.h"

#include "platform/values/value.h"

#include <algorithm>
#include <cmath>

namespace {

struct NamedColor {
    QString name;
    Color color;
};
const NamedColor colors[] = {{"黒", Black},      {"赤", 0x0000FF},   {"青", 0xFF0000}, {"緑", 0x008000},
                             {"黄色", 0x00FFFF}, {"水色", 0xFFFF00}, {"紫", 0xFF00FF}};
const QStringList ratioNames{"標準", "横倍", "縦倍", "４倍"}; // A font's record counts them from 1, in this order.
constexpr double mostPercent = 500;
constexpr double largestSize = 999;

void choose(ComboBox &box, const QString &text)
{
    if (const int index = indexOf(box, text); index >= 0)
        box.setListIndex(index);
    else
        box.setText(text);
}

// From 8 to 64 points, five steps to each doubling.
QStringList sizes()
{
    QStringList all;
    for (int fifths = 15; fifths <= 30; ++fifths)
        all += QString::number(int(std::exp2(fifths / 5.0)));
    return all;
}

}

frmFont::frmFont() : Form("frmFont", "フォント", 6420, 4560, Border::Dialog)
{
    for (Control *control : std::initializer_list<Control *>{&cmbFontName, &cmbFontSize, &cmbAlignment, &cmbUnderline,
                                                             &cmbColor, &chkBold, &chkItalic}) {
        control->on.click = &frmFont::drawSample;
        control->on.change = &frmFont::drawSample;
    }
    txtFontWidth.takesEnter = true;
    txtFontWidth.selectAllOnFocus();
    txtFontWidth.on.keyPress = &frmFont::txtFontWidth_KeyPress;
    txtFontWidth.on.lostFocus = &frmFont::txtFontWidth_LostFocus;
    cmdOk.on.click = &frmFont::cmdOk_Click;
    cmdCancel.on.click = [this] { hide(); };
}

bool frmFont::FontDialog(FontSpec &spec, const QString &caption)
{
    const auto window = std::make_shared<frmFont>();
    window->present(spec);
    if (!caption.isEmpty())
        window->setCaption(caption);
    window->showModal();
    window->unload();
    if (window->toDo)
        spec = window->record;
    return window->toDo;
}

void frmFont::onLoad()
{
    cmbFontName.addAll(Font::names());
    cmbFontSize.addAll(sizes());
    cmbAlignment.addAll({"左寄", "中央寄", "右寄", "両端揃"});
    cmbUnderline.addAll({"なし", "実線", "二重線", "点線"});
    for (const NamedColor &each : colors)
        cmbColor.add(each.name);
}

void frmFont::present(const FontSpec &spec)
{
    record = spec;
    choose(cmbFontName, spec.name);
    choose(cmbFontSize, generalText(spec.size));
    cmbAlignment.setListIndex(int(spec.align));
    cmbUnderline.setListIndex(int(spec.underline));
    const auto known = std::ranges::find(colors, spec.color, &NamedColor::color);
    choose(cmbColor, known == std::end(colors) ? hexText(spec.color) : known->name);
    chkBold.setValue(spec.bold);
    chkItalic.setValue(spec.italic);
    const bool isPercent = spec.ratio >= FontSpec::LeastPercent;
    txtFontWidth.setText(isPercent ? generalText(spec.ratio) : ratioNames.value(int(spec.ratio) - 1, "100"));
    drawSample();
}

FontSpec frmFont::chosen() const
{
    FontSpec spec = record;
    spec.name = cmbFontName.text();
    spec.size = std::clamp(leadingNumber(cmbFontSize.text()), 0.0, largestSize);
    spec.align = FontSpec::Alignment(std::max(0, cmbAlignment.listIndex()));
    spec.underline = FontSpec::Underline(std::max(0, cmbUnderline.listIndex()));
    if (const auto named = std::ranges::find(colors, cmbColor.text(), &NamedColor::name); named != std::end(colors))
        spec.color = named->color;
    spec.bold = chkBold.value();
    spec.italic = chkItalic.value();
    if (const double percent = leadingNumber(txtFontWidth.text()); percent >= FontSpec::LeastPercent)
        spec.ratio = std::min(percent, mostPercent);
    else if (const qsizetype named = ratioNames.indexOf(txtFontWidth.text()); named >= 0)
        spec.ratio = double(named + 1);
    return spec;
}

void frmFont::drawSample()
{
    Page sample(QSizeF(pctSample.width(), pctSample.height()) / twipsPerMillimetre, {2, 2, 2, 2});
    const QRectF room = sample.printable();
    if (!cmbFontName.text().isEmpty())
        basQuillon::ShowFont(sample, "\\123ABCｱｲｳあいう", {}, chosen(), {}, {room.width(), room.height()});
    pctSample.setPage(sample);
}

void frmFont::txtFontWidth_KeyPress(char16_t &character)
{
    if (character != '\r')
        return;
    character = 0;
    drawSample();
}

void frmFont::txtFontWidth_LostFocus()
{
    const double percent = leadingNumber(txtFontWidth.text());
    const bool allowed = percent >= FontSpec::LeastPercent && percent <= mostPercent;
    txtFontWidth.setText(allowed ? QString::number(int(percent)) : "100");
    drawSample();
}

void frmFont::cmdOk_Click()
{
    record = chosen();
    toDo = true;
    hide();
}
