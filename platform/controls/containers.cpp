#include "containers.h"

#include "platform/forms/view.h"

namespace {

class FrameView final : public Control::View {
public:
    using View::View;

    void paint(QPainter &painter) override
    {
        const QRectF box = widget->rect();
        const double em = emPixels(control->font());
        painter.fillRect(box, toQt(control->backColor()));
        const double textWidth = ::textWidth(Caption(control->caption()).text, control->font());
        if (control->border() != 0) {
            const QRectF text(8, 0, textWidth + 8, em);
            painter.save();
            if (textWidth > 0)
                painter.setClipRegion(QRegion(widget->rect()) - text.toRect());
            painter.setRenderHint(QPainter::Antialiasing);
            painter.setPen(toQt(SystemColor::Shadow));
            painter.drawRoundedRect(box.adjusted(0.5, std::floor(em / 2) + 0.5, -0.5, -0.5), 3, 3);
            painter.restore();
        }
        drawCaption(painter, {12, 0, box.width() - 16, em}, control->caption(), Align::Default);
    }
};

class PanelView final : public Control::View {
public:
    explicit PanelView(Panel3D &p) : View(p), panel(p) {}

    void paint(QPainter &painter) override
    {
        const QRectF box = widget->rect();
        painter.fillRect(box, toQt(panel.backColor()));
        const QColor light = toQt(SystemColor::ButtonHighlight), dark = toQt(SystemColor::Shadow);
        if (panel.bevel() == Panel3D::Bevel::Inset)
            drawEdges(painter, box, dark, light);
        else if (panel.bevel() == Panel3D::Bevel::Raised)
            drawEdges(painter, box, light, dark);
        if (panel.border() > 0)
            drawFrame(painter, box, toQt(SystemColor::Shadow));
        drawCaption(painter, box.adjusted(2, 2, -2, -2), panel.caption(), Align::Center, Wrap::AtEdge);
    }

private:
    Panel3D &panel;
};

}

std::unique_ptr<Control::View> Frame::makeView()
{
    return std::make_unique<FrameView>(*this);
}

std::unique_ptr<Control::View> Panel3D::makeView()
{
    return std::make_unique<PanelView>(*this);
}
