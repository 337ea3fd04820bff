#include "cover_page.h"

#include "captions.h"
#include "table_columns.h"

#include "document/formats/built_in_formats.h"
#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "printing/device/drawing_routines.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/files/file_names.h"
#include "shell/members/members.h"

#include <cmath>

using namespace basQuillon;

CoverPage::CoverPage(const PrintRun &shared)
    : run(shared), format(run.format), device(run.device), texts(run.source, format, run.options),
      origin(std::round(run.PageLeft()), std::round(run.PageTop())), tableEnd(PaperColumns(run).right())
{}

void CoverPage::FacePrint()
{
    device.ForeColor = Black;
    if (run.options.userFormat) {
        pictures = images();
        for (const Image &image : pictures)
            besides += image.box;
        besides += stampFrame();
    }
    drawTexts();
    for (const FaceRule &shape : format.FaceRules)
        if (shape.Shown)
            drawShape(shape);
    drawCaptions();
    if (!run.options.userFormat)
        return;
    drawStamps();
    for (const auto &[picture, box, blend] : pictures)
        device.PrintPicture(picture, box.topLeft(), box.size(), blend);
}

static double widthOf(const QString &text, const FontSpec &font)
{
    return Lettering(font, {}).width(text);
}

// In the built-in covers; a font that is much higher would print their lines into each other.
double CoverPage::closestLines() const
{
    double closest = 10;
    for (const FaceItem &upper : format.FaceParts)
        for (const FaceItem &lower : format.FaceParts)
            if (const double between = lower.label.Y - upper.label.Y;
                upper.label.Shown && lower.label.Shown && upper.label.X == lower.label.X && between > 1)
                closest = std::min(closest, between);
    return closest;
}

CoverPage::Piece CoverPage::piece(const PrintPart &part, const QString &text) const
{
    FontSpec font = device.resolved(run.DialogFont(), format.MainFont, part.Font);
    if (part.Font.size > 0) // The size chosen for the lines would shrink the title and the total to theirs.
        font.size = part.Font.size;
    else if (!run.options.userFormat)
        font.size *= std::min(1.0, 1.1 * closestLines() / heightOf(FontSpec{font.name, font.size}));
    return {text, {run.PageLeft() + part.X, run.PageTop() + part.Y}, font, {part.Width, part.Height}, part.Width <= 0};
}

void CoverPage::FaceFont(int item)
{
    const FaceItem &parts = format.FaceParts[item];
    Piece label = piece(parts.label, parts.label.Shown ? texts.label(item) : QString());
    QPointF behindLabel = label.at;
    if (!label.text.isEmpty()) {
        addLabel(item, label);
        behindLabel =
            label.at + QPointF(label.box.width != 0 ? std::abs(label.box.width) : widthOf(label.text, label.font), 0);
    }

    Piece value = piece(parts.value, texts.value(item));
    const bool isForHandwriting =
        value.box.width != 0 && value.font.underline != FontSpec::Underline::None && !texts.isLeftOut(item);
    if (!parts.value.Shown || (value.text.isEmpty() && !isForHandwriting))
        return;
    if (parts.value.X == 0 && parts.value.Y == 0) {
        value.at = behindLabel;
        if (!label.text.isEmpty()) {
            pieces += {format.FaceSep, behindLabel, label.font, {}, true};
            value.at.rx() += widthOf(format.FaceSep, label.font);
        }
    }
    alignPayment(item, value);
    value.isFigure = CoverTexts::isFigure(item);
    value.oneLine |= value.isFigure;
    value.isTyped = item >= FaceItem::Name && (item < FaceItem::Company || item > FaceItem::PersonInCharge);
    pieces += value;
}

void CoverPage::addLabel(int item, Piece &label)
{
    if (item == FaceItem::Title) {
        label.oneLine = true;
        // The longer title keeps about the middle of the usual one. A box sees to that itself.
        if (label.text.startsWith("■■■") && label.box.width == 0)
            label.at.rx() =
                std::max(0.0, label.at.x() - 2 * widthOf("■■■", FontSpec{label.font.name, label.font.size}));
    }
    pieces += label;
}

void CoverPage::alignPayment(int item, Piece &value)
{
    if (item == FaceItem::WholeAmount)
        paymentWidth = 1.2 * widthOf(value.text, value.font);
    if (item < FaceItem::WholeAmount || item > FaceItem::Later || value.box.width != 0)
        return;
    value.box.width = paymentWidth;
    if (value.font.align == FontSpec::Alignment::Left)
        value.font.align = FontSpec::Alignment::Right;
}

// A text ends with the sheets' tables, with the frame in which it begins, or before the next upright rule.
double CoverPage::frameEnd(QPointF at) const
{
    constexpr double clearance = 1.5;
    double end = at.x() < tableEnd ? std::min(tableEnd, device.ScaleWidth()) : device.ScaleWidth();
    for (qsizetype i = 0; i < format.FaceRules.size(); ++i) {
        const FaceRule &shape = format.FaceRules[i];
        const QRectF box = placed(shape.Left, shape.Top, shape.Width, shape.Height);
        const bool isBeside = at.y() >= box.top() && at.y() < box.bottom();
        const bool isAround = (i < basEstimate::coverRules || isBeside) && at.x() >= box.left();
        if (!shape.Shown)
            continue;
        if (isAround && at.x() < box.right())
            end = std::min(end, box.right() - clearance);
        else if (isBeside && at.x() < box.left())
            end = std::min(end, box.left() - clearance);
    }
    return end;
}

static constexpr double besideClearance = 1.5;

// A picture that leaves a text less than half of the width that it needs is its ground, as a pale logo is. Stamps are
// no ground for anything.
bool CoverPage::isBeside(const QRectF &other, const Piece &own) const
{
    const double most = own.box.width != 0 ? std::abs(own.box.width) : frameEnd(own.at) - own.at.x();
    const double left = other.left() - besideClearance - own.at.x();
    return own.isTyped && left > 0 &&
           (other == stampFrame() || left >= std::min(most, widthOf(own.text, own.font)) / 2);
}

double CoverPage::roomOf(const Piece &own) const
{
    if (own.box.width != 0)
        return std::abs(own.box.width);
    // Lines that stand closer than their font is high may touch each other, and yet are two.
    const auto sharesLine = [&](const Piece &other) {
        constexpr double touching = 0.4;
        const double height = heightOf(own.font), otherHeight = heightOf(other.font);
        const double shared =
            std::min(own.at.y() + height, other.at.y() + otherHeight) - std::max(own.at.y(), other.at.y());
        return shared > touching * std::min(height, otherHeight);
    };
    double right = frameEnd(own.at);
    for (const Piece &other : pieces)
        if (!own.isFree && other.at.x() > own.at.x() && sharesLine(other))
            right = std::min(right, other.at.x());
    for (const QRectF &beside : besides)
        if (isBeside(beside, own) && beside.top() < own.at.y() + heightOf(own.font) && beside.bottom() > own.at.y())
            right = std::min(right, beside.left() - besideClearance);
    return right - own.at.x();
}

// Before an open line nothing may stand either: it would seem to be the text's label.
bool CoverPage::isFreeBelow(const Piece &own, double room, int line) const
{
    constexpr double clearance = 0.25;
    const double height = (1 + clearance) * heightOf(own.font);
    const double left = own.box.height > 0 ? own.at.x() : 0;
    const QRectF wanted(left, own.at.y() + line * Lettering(own.font, {}).pitch(), own.at.x() + room - left, height);
    const auto isOnIt = [&](const Piece &other) {
        const Lettering lettering(other.font, {});
        const double width = other.box.width != 0 ? std::abs(other.box.width) : lettering.width(other.text);
        const double lines = double(lettering.lines(other.text).size());
        const QSizeF size(width, (lines - 1) * lettering.pitch() + heightOf(other.font));
        return &other != &own && QRectF(other.at, size).intersects(wanted);
    };
    const auto crossesIt = [&](const FaceRule &shape) {
        const QRectF box = placed(shape.Left, shape.Top, shape.Width, shape.Height);
        const auto isWithin = [&](double y) { return y > wanted.top() && y < wanted.bottom(); };
        return shape.Shown && box.left() < wanted.right() && box.right() > wanted.left() &&
               (isWithin(box.top()) || isWithin(box.bottom()));
    };
    const double end = run.tableSharesCover() ? run.PageTop() + PrintRun::millimetres(format.BodyTop[0]) - 2 * height
                                              : device.ScaleHeight();
    const auto isInTheWay = [&](const QRectF &beside) { return isBeside(beside, own) && beside.intersects(wanted); };
    return wanted.bottom() <= end && std::ranges::none_of(pieces, isOnIt) &&
           std::ranges::none_of(besides, isInTheWay) && std::ranges::none_of(format.FaceRules, crossesIt);
}

// A box reaches down to the next thing on the page, whatever height its format gives it.
double CoverPage::heightFor(const Piece &piece) const
{
    constexpr int mostLines = 20;
    const double pitch = Lettering(piece.font, {}).pitch();
    int lines = int(piece.text.trimmed().count("\r\n")) + 1; // These are the format's own.
    while (lines < mostLines && (piece.box.height <= 0 || lines * pitch < piece.box.height) &&
           isFreeBelow(piece, piece.box.width, lines))
        ++lines;
    return (lines - 0.5) * pitch;
}

// A box leaves out the lines for which it has no height, and with them perhaps a condition.
void CoverPage::drawBlock(const Piece &piece)
{
    const TextBlock box{piece.box.width, heightFor(piece)};
    FontSpec font = piece.font;
    const auto isCut = [&] {
        const Lettering lettering(font, box);
        return double(lettering.lines(piece.text.trimmed()).size() - 1) * lettering.pitch() >= box.height;
    };
    for (double share = 0.95; isCut() && share > 0.05; share -= 0.05)
        font = condensed(piece.font, share);
    device.ShowFont(piece.text, piece.at.x(), piece.at.y(), font, box);
}

// What would be condensed too far goes on in a second line, or stands in two small ones where there is none.
void CoverPage::draw(const Piece &piece)
{
    if (!piece.oneLine)
        return drawBlock(piece);
    const double room = roomOf(piece);
    FontSpec font = piece.font;
    QString text = piece.text;
    if (!piece.isFigure && !text.contains("\r\n") && !isReadableWithin(room, text, font)) {
        if (!isFreeBelow(piece, room, 1))
            font.size /= 2;
        text = halvesOf(text, font).join("\r\n");
    }
    const double baseline = baselineOf(font);
    if (const double needed = widthOf(text, font); needed > room + 0.01)
        font = condensed(font, 0.98 * room / needed);
    device.ShowFont(text, piece.at.x(), piece.at.y() + baseline - baselineOf(font), font, piece.box);
}

void CoverPage::drawTexts()
{
    for (int item = 1; item < format.FaceParts.size(); ++item)
        FaceFont(item);
    for (const PrintPart &part : format.FaceTexts) {
        if (!part.Shown)
            continue;
        Piece text = piece(part, texts.freeText(part.Text));
        text.at = origin + QPointF(part.X, part.Y);
        text.isFree = true;
        pieces += text;
    }
    for (const Piece &drawn : pieces)
        draw(drawn);
}

QRectF CoverPage::placed(Money left, Money top, Money width, Money height) const
{
    const auto mm = PrintRun::millimetres;
    return {origin.x() + mm(left), origin.y() + mm(top), mm(width), mm(height)};
}

void CoverPage::drawBox(const QRectF &box, const FaceRule &shape, int penWidth)
{
    device.DrawWidth = penWidth;
    if (box.isEmpty())
        return device.PrintLine(box.topLeft(), box.bottomRight(), clsFont::Shape::Line, shape.Colour);
    if (shape.Fill == 0)
        return device.PrintLine(box.topLeft(), box.bottomRight(), clsFont::Shape::Box, shape.Colour);
    device.FillStyle = Hatch(std::clamp(shape.Fill - 1, 0, int(Hatch::DiagonalCross)));
    device.PrintPolygon(Figure(box).corners, penWidth, shape.Colour, shape.Colour);
    device.FillStyle.reset();
}

void CoverPage::drawShape(const FaceRule &shape)
{
    constexpr int thick = 6;
    const int thin = format.LineWidths[0];
    const QRectF box = placed(shape.Left, shape.Top, shape.Width, shape.Height);
    const FaceRule unfilled{.Colour = shape.Colour};
    switch (shape.Kind) {
    case FaceRule::Thin:
    case FaceRule::Solid: return drawBox(box, shape, thin);
    case FaceRule::Thick: return drawBox(box, shape, thick);
    case FaceRule::Double:
        drawBox(box, unfilled, thin);
        if (box.isEmpty())
            drawBox(box.height() == 0 ? box.translated(0, 1) : box.translated(1, 0), shape, thin);
        else if (box.width() > 2 && box.height() > 2)
            drawBox(box.adjusted(1, 1, -1, -1), shape, thin);
        return;
    default:
        device.DrawStyle = Dash::Dot;
        drawBox(box, unfilled, thin);
        device.DrawStyle = Dash::Solid;
    }
}

// They stand between the two rules: below the upper one, or above the lower one.
void CoverPage::drawCaptions()
{
    if (run.tableSharesCover() && !format.CoverUnnumbered) // The table brings its own.
        return;
    QList<PrintedCaption> captions;
    if (!format.CoverUnnumbered)
        captions += pageCaption(run, 1);
    if (format.CompanyOnCover)
        captions += companyCaption(run);
    for (const bool lower : {false, true}) {
        const FaceRule rule = format.FaceRules.value(lower);
        QList<PrintedCaption> beside = captions;
        beside.removeIf([&](const PrintedCaption &caption) { return caption.isAbove() != lower; });
        if (rule.Shown)
            DrawCaptions(run, beside, placed(rule.Left, rule.Top, rule.Width, rule.Height));
    }
}

QRectF CoverPage::stampFrame() const
{
    if (format.StampsOff || format.StampX <= 0 || format.StampY <= 0 || format.StampBoxes <= 0 || format.StampSize <= 0)
        return {};
    const QRectF stamps = placed(format.StampX, format.StampY, format.StampSize * format.StampBoxes, format.StampSize);
    return stamps.adjusted(0, 0, 0, std::round(heightOf(stampFont()) * 1.4));
}

void CoverPage::drawStamps()
{
    const QRectF frame = stampFrame();
    if (frame.isEmpty())
        return;
    const int boxes = format.StampBoxes;
    const Font font = stampFont();
    const double size = frame.width() / boxes, headHeight = frame.height() - size;
    const QRectF first(frame.left(), frame.top() + headHeight, size, size);
    const QStringList &headings = format.StampTexts;
    const auto sharesHeading = [&](int box) {
        return box > 0 && box < std::min<qsizetype>(boxes, headings.size()) && headings[box].isEmpty() &&
               !headings[box - 1].isEmpty();
    };

    drawBox(frame, {}, format.LineWidths[1]);
    if (!headings.isEmpty())
        drawBox({frame.left(), first.top(), frame.width(), 0}, {}, format.LineWidths[0]);
    for (int box = 0; box < boxes; ++box) {
        const QRectF slot = first.translated(box * first.width(), 0);
        const double top = sharesHeading(box) ? slot.top() : frame.top();
        if (box > 0)
            drawBox({slot.left(), top, 0, frame.bottom() - top}, {}, format.LineWidths[0]);
        device.Font_ = font;
        device.ForeColor = Black;
        run.write(headings.value(box), {slot.left(), frame.top() + (headHeight - heightOf(font)) / 2},
                  slot.width() * (sharesHeading(box + 1) ? 2 : 1), FontSpec::Alignment::Centre);

        const Permit permit = run.source.document.cover.permits.value(box);
        if (const int member = permit.number >= 1 ? MemberIndex(permit.number) : 0; member > 0)
            tried([&] { drawStamp(members.ChergeTable[member], permit.regdate, slot); });
    }
}

void CoverPage::drawStamp(const ChergeRec &member, QDate date, const QRectF &slot)
{
    const Picture seal = member.StampFile.isEmpty() ? Picture() : pictureOrEmpty(folders.NetPath + member.StampFile);
    if (seal.isEmpty())
        return writeStamp(member, date, slot);
    device.PrintPicture(seal, slot.topLeft(), slot.size(), Page::Blend::Darkens);
    if (member.DateFormat.isEmpty() || !date.isValid())
        return;
    const QString text = ::format(date, member.DateFormat);
    device.Font_ = laidOver(device.Font_, member.StampFont);
    device.Font_.bold = member.StampFont.bold;
    device.Font_.italic = member.StampFont.italic;
    if (const double natural = device.TextWidth(text); member.DateWidth > 0 && natural > 0)
        device.Font_.size *= member.DateWidth * slot.width() / natural;
    device.ForeColor = member.StampColor;
    device.CurrentX = slot.left() + member.DateX * slot.width();
    device.CurrentY = slot.top() + member.DateY * slot.height();
    device.PrintText(text);
}

// Whoever has no seal yet has approved all the same.
void CoverPage::writeStamp(const ChergeRec &member, QDate date, const QRectF &slot)
{
    const double height = heightOf(device.Font_), margin = 0.05 * slot.width();
    const QPointF first(slot.left() + margin, slot.center().y() - height);
    device.ForeColor = member.StampColor;
    run.write(member.Name, first, slot.width() - 2 * margin, FontSpec::Alignment::Centre);
    run.write(::format(date, "yyyy/mm/dd"), first + QPointF(0, height), slot.width() - 2 * margin,
              FontSpec::Alignment::Centre);
}

static QString picturePath(const QString &name)
{
    if (name.startsWith("ORG:"))
        return folders.DataPath + name.mid(4);
    return FolderPart(name).isEmpty() ? folders.DataPath + name : name;
}

// No window can change the name in a format, so a picture of a kind that cannot be read gives way to one beside it.
static Picture logo(const QString &path)
{
    Picture picture;
    const auto reads = [&](const QString &file) {
        return File::exists(file) && tried([&] { picture = Picture::load(file); }) == 0;
    };
    const QString beside = path.left(path.lastIndexOf(u'.') + 1) + "png";
    static QStringList told;
    if (!File::exists(path) || reads(path) || reads(beside) || told.contains(path))
        return picture;
    told += path;
    msgBox(path + " は読めない種類の画像です。\r同じ画像を PNG にして " + FilePart(beside) +
               " の名前で並べて置くと、表紙に印刷します",
           Msg::Exclamation, "印刷");
    return {};
}

static Page::Blend blendOf(const FaceImage &image)
{
    const bool isKnown = image.RasterMode >= 0 && image.RasterMode <= int(Page::Blend::Lightens);
    return isKnown ? Page::Blend(image.RasterMode) : Page::Blend::Covers;
}

QList<CoverPage::Image> CoverPage::images() const
{
    QList<Image> all;
    for (const FaceImage &image : format.FaceImages) {
        if (!image.Shown || image.File.isEmpty())
            continue;
        const Picture picture = logo(picturePath(image.File));
        const QRectF place = placed(image.Left, image.Top, image.Width, image.Height);
        if (const QSizeF size = device.printedSize(picture, place.size()); !size.isEmpty())
            all += {picture, {place.topLeft(), size}, blendOf(image)};
    }
    return all;
}
