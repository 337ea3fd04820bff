// The drawing surface of a panel with its overlays, and the operations on the picture that one of them shows.
#pragma once

#include "controls/mdi/ids.h"
#include "controls/mdi/types.h"
#include "platform/components/component.h"
#include "platform/controls.h"

namespace mdi {

class ClientArea : public Component {
public:
    explicit ClientArea(ComponentControl &);

    // clang-format off
    //                    in         name           left  top   width height
    PictureBox pctClient {part(),    "pctClient",  {120,  480,  5550, 3075}, "", {.visible = false, .border = 0, .back = SystemColor::Window, .fore = White}};
    PictureBox pctBuffer {part(),    "pctBuffer",  {  0,    0,   750,  750}, "", {.visible = false, .autoSize = true, .border = 0, .back = SystemColor::Window}};
    Image      imgClient {pctClient, "imgClient",  {  0,    0,  2895, 2160}, "", {.visible = false}};
    Label      lblClient {pctClient, "lblClient",  {  0,    0,  2715, 1875}, "", {.visible = false, .transparent = true}};
    Shape      shpBox    {pctClient, "shpBox",     {180,  120,   615,  255}, Shape::Rectangle, {.visible = false, .border = 1}};
    Label      lblArrow  {pctClient, "lblArrow",   {120,  480,    60,  180}, "", {.visible = false, .autoSize = true, .transparent = true, .back = SystemColor::Window}};
    // clang-format on
    qint16 Appearance = 0;
    qint16 ArrowPosition = 0;
    bool AutoRedraw = true; // the surface keeps its drawing either way

    void setClientView(bool);
    void setScaleMode(qint16);
    void setFontName(const QString &);
    void setFontSize(float);
    void setAppearance(qint16);
    void CLS();
    qint32 hDC();

    void setArrowPosition(qint16);
    void setArrowTop(float);
    void setArrowVisible(bool shown) { lblArrow.setVisible(shown); }
    void setArrowFontName(const QString &);
    void setArrowFontSize(float);
    void setScaleWidth(float);
    void setScaleHeight(float);
    void setImageVisible(bool);
    void setStretch(float value) { imgClient.setStretch(value != 0); }
    void setBoxVisible(bool);
    void setBoxShape(qint16);
    void setBoxBorderWidth(qint16);
    void setBoxTop(float);
    void setBoxWidth(float);
    void setBoxHeight(float);
    void ImageMove(const Variant &left, const Variant &top, const Variant &width, const Variant &height);
    void LabelMove(const Variant &left, const Variant &top, const Variant &width, const Variant &height);
    void BoxMove(float left, float top, float width, float height);

    void ImageTone(qint16 value);
    void ImageResize(qint32 x, qint32 y);
    void Rotate(qint16 angle);
    void ImagePush();
    void ImagePop();

protected:
    using enum MDIchildId::Event;
    virtual void fit(float innerWidth, float innerHeight) = 0; // sizes the panel for a client area of this size
    virtual void layoutAnew() = 0;

private:
    void showResult(const Picture &);

    bool rotating = false;
    Picture savedPicture;
    SettingBackup saved;
};

}
