#pragma once

#include "control.h"
#include "surface.h"

class Frame : public Control {              // disabled, it disables its contents without touching their flags
public:
    Frame(In, const char *name, Place = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "Frame"; }

protected:
    std::unique_ptr<View> makeView() override;
};

class Panel3D : public Frame {
public:
    using Frame::Frame;
    const char *typeName() const override { return "SSPanel"; }
    int bevel() const;                      // 0 flat, 1 inset, 2 raised
    void setBevel(int);
};

class PictureBox : public Control, public Surface {     // can take the focus and keys
public:
    PictureBox(In, const char *name, Place = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "PictureBox"; }

    enum Dock { Free, Top, Bottom, Left, Right };
    Dock dock() const;
    void setDock(Dock);
    Picture picture() const;                // lies under the drawing
    void setPicture(const Picture &);
    bool autoSize() const;
    void setAutoSize(bool);
    void setShape(const QList<QList<QPointF>> &pixels);

protected:
    std::unique_ptr<View> makeView() override;
};

class TabControl : public Control {         // its gotFocus comes after the page has changed
public:
    TabControl(In, const char *name, Place = {}, const QStringList &pages = {}, const Extra & = {});
    const char *typeName() const override { return "SSTab"; }

    int page() const;
    void setPage(int);                      // a change raises click
    QString pageCaption(int page) const;
    void setPageCaption(int page, const QString &);
    bool pageEnabled(int page) const;
    void setPageEnabled(int page, bool);
    Twips tabHeight() const;
    void setTabHeight(Twips);

protected:
    std::unique_ptr<View> makeView() override;
};
