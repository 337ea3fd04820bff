#include "cover_panel.h"

#include "document/file/cover_titles.h"
#include "document/pricing/tax.h"
#include "editor/rules/cover_fields.h"
#include "shell/core/company.h"
#include "shell/core/look.h"

#include <algorithm>
#include <QScopedValueRollback>

namespace {

constexpr double margin = 25;
constexpr double numberLeft = 20;
const QString longestNumber = "000000000", longestDate = "平成55年12月31日  ", longestAmount = "999,999,999,999";
constexpr double pixel = 15; // Rounding must not cut the frame off a box at the right edge.

double screenSize()
{
    return look.ScreenFont.size > 0 ? look.ScreenFont.size : FontSpec::standard().size;
}

// Puts one field after the other into rows.
class Rows {
public:
    Rows(const Font &of, double width) : font(of), right(width - pixel) {}

    const Font font;
    const double right;
    const double lineHeight = 1.2 * font.height();
    const double boxHeight = 1.2 * lineHeight;
    const double titleWidth = 8.5 * font.width("A");
    double top = margin;

    double widthOf(const QString &text) const { return font.width(text) + 4 * margin; } // with the box's frame
    double captionWidth(const Label &title) const { return font.width(title.caption()) + margin; } // or it may wrap
    void next() { top += 1.21 * lineHeight; }

    void put(Label &title, TextBox &box, double left, double forTitle, double end) const
    {
        title.place({left, top + (boxHeight - font.height()) / 2, forTitle, lineHeight});
        box.place({left + forTitle + margin, top, std::max(end - left - forTitle - margin, 0.0), boxHeight});
    }

    // At the row's end, as wide as the sample. Answers where the field before it must end.
    double putLast(Label &title, TextBox &box, const QString &sample) const
    {
        const double forTitle = captionWidth(title);
        const double left = right - widthOf(sample) - margin - forTitle;
        put(title, box, left, forTitle, right);
        return left - 2 * margin; // The caption keeps clear of that field's frame.
    }
};

}

CoverPanel::CoverPanel(EstimateWindow &owner, Notices &said, DetailPanels &details)
    : window(owner), cEst(owner.cEst), notices(said), panels(details)
{
    cEst.coverView = this;
    MDIchild &frame = window.mdiFace;
    frame.on.resize = [this] {
        panels.frameResized(coverPanel);
        fit();
    };
    frame.on.hScrollChange = frame.on.vScrollChange = {this, &CoverPanel::scroll};
    pctFace.on.click = lblFace.on.click = [&frame] { frame.setFocus(); };
    lblFace.on.mouseMove = txtFace.on.mouseMove = [this](int field) {
        if (field != typedField)
            notices.hint("");
    };
    pctFace.on.wheel = [this](const Wheel &wheel) {
        if (panels.current() == coverPanel)
            window.mdiFace.setVScrollValue(
                std::clamp(window.mdiFace.vScrollValue() - qRound(txtFace[0].height()) * wheel.delta / 120, 0,
                           window.mdiFace.vScrollMax()));
    };
}

void CoverPanel::FaceSet()
{
    const QStringList titles = basEstimate::GetEstFaceTitle(window.wk(), window.source.id.BS);
    cEst.cover.extendTo(int(titles.size()));
    lblEstNumber.setCaption(window.estTitle() + "番号");
    for (int field = 0; field <= cEst.cover.maxFaces(); ++field) {
        if (!txtFace.has(field)) {
            lblFace.load(field).setVisible(true);
            txtFace.load(field).setVisible(true);
        }
        lblFace[field].setCaption(field == Cover::IssueDate ? "発行日" : titles.value(field - 1).replace(u'&', "&&"));
        txtFace[field].setAlign(CoverFields::isAmount(field) ? Align::Right : Align::Left);
    }
    txtFace[Cover::Total].setBackColor(SystemColor::Face);
    CoverFields::taxAdjust(cEst);
    showFields();
}

void CoverPanel::FaceFormat()
{
    if (cEst.flags.noMsg)
        return;
    const double size = screenSize() * double(cEst.Ewn(coverPanel).mds);
    const Font font{.name = look.ScreenFont.name, .size = std::min(size, 200.0)};
    pctFace.setFont(font);
    for (Control *field : pctFace.contained())
        field->setFont(font);

    if (!window.mdiFace.visible())
        showWhole();
    fit();
}

// A new cover shows all its fields. So does one that would in the usual font, since its user has chosen a larger one
// after that.
void CoverPanel::showWhole()
{
    MDIchild &frame = window.mdiFace;
    Font usual = pctFace.font();
    usual.size *= FontSpec::standard().size / screenSize();
    const double growth = pctFace.font().height() / usual.height();
    const bool isNew = window.source.Append;
    if (!isNew && growth <= 1)
        return;
    const PictureBox &client = window.pctClient;
    const Twips borders = frame.width() - frame.scaleWidth();
    const Twips width = std::min(std::max(frame.width(), leastWidth() + borders), client.width());
    const Twips whole = frame.height() - frame.scaleHeight() + layOut(width - borders) + Twips(margin);
    if (!isNew && frame.height() < whole / growth)
        return;
    const Twips height = std::min(isNew ? whole : std::max(whole, frame.height()), client.height());
    frame.place({std::min(frame.left(), client.width() - width), std::min(frame.top(), client.height() - height), width,
                 height});
}

Twips CoverPanel::leastWidth()
{
    const Rows first(pctFace.font(), 0);
    const double firstRow = numberLeft + first.captionWidth(lblEstNumber) + first.widthOf(longestNumber) + 4 * margin +
                            first.captionWidth(lblFace[Cover::IssueDate]) + first.widthOf(longestDate);
    return Twips(std::max(40 * pctFace.font().width("A"), firstRow));
}

// The sheet is as wide as its panel but never narrower than 40 letters or its first row; what does not fit is reached
// by scroll bars.
void CoverPanel::fit()
{
    MDIchild &frame = window.mdiFace;
    if (faceBusy || !txtFace.has(Cover::fields) || frame.windowState() == WindowState::Minimised)
        return;
    const QScopedValueRollback busy(faceBusy, true);
    const Twips least = leastWidth();
    for (int attempt = 0; attempt < 3; ++attempt) { // Each bar takes room that may make the other one needed.
        const Twips width = std::max(frame.scaleWidth(), least);
        pctFace.place({0, 0, width, layOut(width)});
        const Bars bars = barsFor(width > frame.scaleWidth(), pctFace.height() > frame.scaleHeight());
        if (bars == frame.scrollBars())
            break;
        frame.setScrollBars(bars);
    }
    pctFaceBord.place({frame.scaleLeft(), frame.scaleTop(), std::max(frame.scaleWidth(), Twips(0)),
                       std::max(frame.scaleHeight(), Twips(0))});

    const int across = std::max(qRound(pctFace.width() - pctFaceBord.width()), 0);
    const int down = std::max(qRound(pctFace.height() - pctFaceBord.height()), 0);
    frame.setHScrollMin(0);
    frame.setHScrollMax(across);
    frame.setHScrollSmallChange(std::max(across / 10, 1));
    frame.setHScrollLargeChange(std::max(across, 1));
    frame.setVScrollMin(0);
    frame.setVScrollMax(down);
    frame.setVScrollSmallChange(std::max(down / 10, 1));
    frame.setVScrollLargeChange(std::max(down, 1));
    scroll();
}

Twips CoverPanel::layOut(Twips width)
{
    Rows rows(pctFace.font(), width);
    const auto put = [&](int field, double left, double end) {
        rows.put(lblFace[field], txtFace[field], left, rows.titleWidth, end);
    };
    const auto putLast = [&](int field, const QString &sample) {
        return rows.putLast(lblFace[field], txtFace[field], sample);
    };
    const auto putWide = [&](int first, int last) {
        for (int field = first; field <= last; ++field, rows.next())
            put(field, margin, rows.right);
    };

    const double forNumber = rows.captionWidth(lblEstNumber);
    lblEstNumber.place({numberLeft, 20, forNumber, rows.lineHeight});
    txtEstNumber.place({numberLeft + forNumber + 10, 10, rows.widthOf(longestNumber), rows.lineHeight});
    putLast(Cover::IssueDate, longestDate);
    rows.next();
    for (int field = Cover::Name; field <= Cover::Customer; field += 2, rows.next())
        put(field, margin, putLast(field + 1, "S00000000"));

    const double end = putLast(Cover::Telephone, "00-0000-00000");
    const double forContact = rows.captionWidth(lblFace[Cover::Contact]);
    const double middle = (rows.titleWidth + end - forContact) / 2;
    put(Cover::CustomerDepartment, margin, middle);
    rows.put(lblFace[Cover::Contact], txtFace[Cover::Contact], middle + margin, forContact, end);
    rows.next();

    putWide(Cover::ExcludedWork, Cover::Remarks);
    const double third = (rows.right - 4 * margin - 2 * rows.titleWidth) / 3;
    const double amountsEnd = 2 * margin + rows.titleWidth + std::max(third, rows.widthOf(longestAmount));
    for (int field = Cover::Total; field < Cover::PersonInCharge; field += 2, rows.next()) {
        put(field, margin, amountsEnd);
        put(field + 1, amountsEnd + margin, rows.right);
    }
    putWide(Cover::PersonInCharge + 1, txtFace.highest());
    return Twips(rows.top + margin);
}

void CoverPanel::scroll()
{
    const MDIchild &frame = window.mdiFace;
    pctFace.move(Twips(-frame.hScrollValue()), Twips(-frame.vScrollValue()));
}

void CoverPanel::reveal(int field)
{
    MDIchild &frame = window.mdiFace;
    const TextBox &box = txtFace[field];
    const int lowest = qRound(box.top() + box.height() + Twips(margin) - pctFaceBord.height());
    const int highest = qRound(box.top() - Twips(margin));
    frame.setVScrollValue(std::clamp(std::min(std::max(frame.vScrollValue(), lowest), highest), 0, frame.vScrollMax()));
    const int rightmost = qRound(box.left() + box.width() + Twips(margin) - pctFaceBord.width());
    const int leftmost = qRound(lblFace[field].left() - Twips(margin));
    frame.setHScrollValue(
        std::clamp(std::min(std::max(frame.hScrollValue(), rightmost), leftmost), 0, frame.hScrollMax()));
}

void CoverPanel::showFields()
{
    for (int field = 0; field <= txtFace.highest(); ++field)
        showField(field);
    txtEstNumber.setText(Face(numberField));
    const QString name = cEst.cover.Face[Cover::Name];
    window.setCaption(window.estTitle() + u' ' + Face(numberField) + (name.isEmpty() ? name : u'[' + name + u']') +
                      (window.source.isOldCopy ? u' ' + window.source.holder : QString()));
}

void CoverPanel::showField(int field)
{
    if (field != typedField && txtFace.has(field))
        txtFace[field].setText(CoverFields::shown(cEst, field));
}

QString CoverPanel::Face(int field) const
{
    return field == numberField ? QString::number(window.source.id.EstNum) : CoverFields::stored(cEst.cover, field);
}

void CoverPanel::Face(int field, const QString &text)
{
    CoverFields::store(cEst, field, text);
    cEst.flags.FaceDirty = true;
    showFields();
}

void CoverPanel::fieldChanged(int field)
{
    taxAdjust();
    showFields();
    findex = field;
}

void CoverPanel::datedAnew()
{
    constexpr int monthsOfPresent = 3; // An older date puts an old document right.
    const QDate date = cEst.cover.issueDate;
    if (!date.isValid() || date.addMonths(monthsOfPresent) < now().date())
        return;
    cEst.cover.stored = {};
    taxAdjust();
    const QString tax = Face(Cover::Tax), present = basEstimate::atPresentRate(company, tax);
    if (present == tax || !cEst.messages->confirm(basEstimate::rateQuestion(company, tax), window.estTitle()))
        return;
    Face(Cover::Tax, present);
}

void CoverPanel::taxAdjust()
{
    const QString before = Face(Cover::Total);
    CoverFields::taxAdjust(cEst);
    for (const int field : {Cover::Total, Cover::Received, Cover::ThisTime, Cover::Later})
        showField(field);
    if (const QString total = Face(Cover::Total);
        total != before && before == cEst.cover.stored.total && basEstimate::isOfFormerReading(company, cEst.cover))
        notices.lastWord("「" + Face(Cover::Tax) + "」の計算のしかたが変わり、合計金額は " + format(before, "#,##0") +
                         "円から " + format(total, "#,##0") + "円になりました");
}
