#include "label.h"

#include "platform/forms/view.h"

namespace {

class LabelView final : public Control::View {
public:
    explicit LabelView(Label &l) : View(l), label(l) {}
    bool isGraphic() const override { return true; }

    void paint(QPainter &painter) override
    {
        const QRectF box = widget->rect();
        if (!label.transparent())
            painter.fillRect(box, toQt(label.backColor()));
        const bool bordered = label.border() > 0;
        if (bordered)
            drawFrame(painter, box, toQt(SystemColor::Shadow));
        const double edge = bordered ? 2 : 0;
        QRectF room = box.adjusted(edge, edge, -edge, -edge);
        const double line = label.font().height() / twipsPerPixel;
        if (bordered && room.height() > line && room.height() < 2 * line)
            room.setTop(room.center().y() - line / 2); // A cell for one line holds it in its middle.
        const bool breaks = (label.wordWrap() || !label.autoSize()) && room.height() >= 2 * emPixels(label.font());
        drawCaption(painter, room, breaks || label.autoSize() ? label.caption() : shortened(room.width()),
                    Align(int(label.align()) / 3 * 3), breaks ? Wrap::AtEdge : Wrap::Never);
    }

private:
    // Two jobs with long names may differ at the end alone, so it is the middle that has to go.
    QString shortened(double room) const
    {
        const QString text = Caption(label.caption()).text;
        if (textWidth(text, label.font()) <= room)
            return label.caption();
        const auto without = [&](qsizetype letters) {
            const qsizetype left = text.size() - letters;
            return text.left((left + 1) / 2) + u'…' + text.right(left / 2);
        };
        qsizetype letters = 2;
        while (letters < text.size() && textWidth(without(letters), label.font()) > room)
            ++letters;
        return without(letters).replace(u'&', "&&");
    }

    Label &label;
};

}

Label::Label(In in, const char *name, const Place &place, const QString &caption, const Extra &extra)
    : Control(in, name, place, caption, extra),
      aspect(this, {extra.align, extra.autoSize, extra.wordWrap, extra.transparent})
{
    fit();
}

std::unique_ptr<Control::View> Label::makeView()
{
    return std::make_unique<LabelView>(*this);
}

void Label::changed()
{
    fit();
    Control::changed();
}

void Label::fit()
{
    if (!aspect->autoSize)
        return;
    const Font f = font();
    const double edges = border() > 0 ? 60 : 0;
    const QStringList lines =
        brokenLines(Caption(caption()).text, f, aspect->wordWrap ? (width() - edges) / twipsPerPixel : 1e9);
    double widest = 0;
    for (const QString &line : lines)
        widest = std::max(widest, f.width(line));
    place({left(), top(), aspect->wordWrap ? width() : Twips(widest + edges),
           Twips(double(lines.size()) * f.height() + edges)});
}
