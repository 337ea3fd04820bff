#pragma once

#include "platform/forms/control.h"
#include "platform/forms/surface.h"

class Frame : public Control { // A disabled frame disables its contents without touching their flags.
public:
    using Control::Control;
    const char *typeName() const override { return "Frame"; }

protected:
    std::unique_ptr<View> makeView() override;
};

class Panel3D : public Frame {
public:
    using Frame::Frame;
    const char *typeName() const override { return "SSPanel"; }

    enum class Bevel { Flat, Inset, Raised };
    Bevel bevel() const { return *edge; }
    void setBevel(Bevel bevel) { set(*edge, bevel); }

private:
    std::unique_ptr<View> makeView() override;
    Kept<Bevel> edge{this, Bevel::Raised};
};

class PictureBox : public Control, public Surface { // It takes the focus if it has handlers for keys or focus.
public:
    PictureBox(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "PictureBox"; }
    QSizeF innerSize() const override;
    using Control::place;
    void place(const Place &, At = {}) override;

    enum Dock { Free, Top, Bottom, Left, Right };
    Dock dock() const { return aspect->dock; } // it follows the size of its container
    void setDock(Dock dock) { set(aspect->dock, dock); }
    Picture picture() const { return aspect->picture; } // lies under the drawing
    void setPicture(const Picture &);
    void setAutoSize(bool fits) { set(aspect->autoSize, fits); }

private:
    std::unique_ptr<View> makeView() override;
    void changed() override;
    void containerResized() override;
    Picture ground() const override { return picture(); }

    struct Look {
        Dock dock = Free;
        Picture picture;
        bool autoSize = false;
    };
    Kept<Look> aspect;
    friend class PictureBoxView;
};

class TabControl : public Control { // Its gotFocus comes after the page has changed.
public:
    TabControl(In, const char *name, const Place & = {}, const QStringList &pages = {}, const Extra & = {});
    const char *typeName() const override { return "SSTab"; }

    int page() const { return aspect->page; }
    void setPage(int); // a change raises click
    int pageCount() const { return int(aspect->pages.size()); }
    QString pageCaption(int page) const { return aspect->pages.value(page).caption; }
    bool pageEnabled(int page) const { return aspect->pages.value(page).enabled; }
    void setPageEnabled(int page, bool);
    Twips tabHeight() const { return aspect->tabHeight; }
    void setTabHeight(Twips height) { set(aspect->tabHeight, height); }

private:
    std::unique_ptr<View> makeView() override;
    struct Page {
        QString caption;
        bool enabled = true;
        bool operator==(const Page &) const = default;
    };
    struct Look {
        QList<Page> pages;
        int page;
        Twips tabHeight;
    };
    Kept<Look> aspect;
};
