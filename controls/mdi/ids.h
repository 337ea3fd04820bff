// The dispatch ids of the members and events of both components, as their library and their faces both know them.
#pragma once

#include <QtGlobal>

namespace MDIchildId {

constexpr quint32 onFocus = 0x60030070;
constexpr quint32 Active = 0x68030046;
constexpr quint32 BorderStyle = 0x68030045;
constexpr quint32 Caption = 0x68030044;
constexpr quint32 HScrollMin = 0x68030043;
constexpr quint32 HScrollMax = 0x68030042;
constexpr quint32 VScrollMin = 0x68030041;
constexpr quint32 VScrollMax = 0x68030040;
constexpr quint32 HScrollValue = 0x6803003F;
constexpr quint32 HScrollLargeChange = 0x6803003E;
constexpr quint32 HScrollSmallChange = 0x6803003D;
constexpr quint32 VScrollValue = 0x6803003C;
constexpr quint32 VScrollLargeChange = 0x6803003B;
constexpr quint32 VScrollSmallChange = 0x6803003A;
constexpr quint32 ScrollBars = 0x68030039;
constexpr quint32 Visible = 0x68030038;
constexpr quint32 WindowState = 0x68030037;
constexpr quint32 Show = 0x6003007B;
constexpr quint32 Finish = 0x6003007C;
constexpr quint32 SetFocus = 0x6003007D;
constexpr quint32 Icon = 0x68030036;
constexpr quint32 ArrowVisible = 0x68030035;
constexpr quint32 ArrowChar = 0x68030034;
constexpr quint32 ArrowColor = 0x68030033;
constexpr quint32 ArrowFontName = 0x68030032;
constexpr quint32 ArrowFontSize = 0x68030031;
constexpr quint32 ArrowLeft = 0x68030030;
constexpr quint32 ArrowPosition = 0x6803002F;
constexpr quint32 ArrowTop = 0x6803002E;
constexpr quint32 ArrowWidth = 0x6803002D;
constexpr quint32 ArrowHeight = 0x6803002C;
constexpr quint32 BackColor = 0x6803002B;
constexpr quint32 ForeColor = 0x6803002A;
constexpr quint32 Appearance = 0x68030029;
constexpr quint32 AutoRedraw = 0x68030028;
constexpr quint32 ScaleLeft = 0x68030027;
constexpr quint32 ScaleTop = 0x68030026;
constexpr quint32 Top = 0x68030025;
constexpr quint32 Left = 0x68030024;
constexpr quint32 ScaleWidth = 0x68030023;
constexpr quint32 ScaleMode = 0x68030022;
constexpr quint32 ScaleHeight = 0x68030021;
constexpr quint32 MaxButton = 0x68030020;
constexpr quint32 MinButton = 0x6803001F;
constexpr quint32 ControlBox = 0x6803001E;
constexpr quint32 ClientView = 0x6803001D;
constexpr quint32 CLS = 0x60030081;
constexpr quint32 Prints = 0x60030082;
constexpr quint32 CurrentX = 0x6803001C;
constexpr quint32 CurrentY = 0x6803001B;
constexpr quint32 TextWidth = 0x60030083;
constexpr quint32 TextHeight = 0x60030084;
constexpr quint32 FontName = 0x6803001A;
constexpr quint32 FontSize = 0x68030019;
constexpr quint32 Picture = 0x68030018;
constexpr quint32 ResizeOnPlay = 0x68030017;
constexpr quint32 ImageLeft = 0x68030016;
constexpr quint32 ImageTop = 0x68030015;
constexpr quint32 ImageWidth = 0x68030014;
constexpr quint32 ImageHeight = 0x68030013;
constexpr quint32 ImageMove = 0x60030085;
constexpr quint32 ImageVisible = 0x68030012;
constexpr quint32 Stretch = 0x68030011;
constexpr quint32 LabelLeft = 0x68030010;
constexpr quint32 LabelTop = 0x6803000F;
constexpr quint32 LabelWidth = 0x6803000E;
constexpr quint32 LabelHeight = 0x6803000D;
constexpr quint32 LabelMove = 0x60030086;
constexpr quint32 LabelVisible = 0x6803000C;
constexpr quint32 LabelCaption = 0x6803000B;
constexpr quint32 LabelFont = 0x6803000A;
constexpr quint32 BoxBorderWidth = 0x68030009;
constexpr quint32 BoxBorderColor = 0x68030008;
constexpr quint32 BoxLeft = 0x68030007;
constexpr quint32 BoxTop = 0x68030006;
constexpr quint32 BoxWidth = 0x68030005;
constexpr quint32 BoxHeight = 0x68030004;
constexpr quint32 BoxMove = 0x60030087;
constexpr quint32 BoxVisible = 0x68030003;
constexpr quint32 BoxShape = 0x68030002;
constexpr quint32 ErrorFileName = 0x68030001;
constexpr quint32 ImageTone = 0x60030088;
constexpr quint32 ImageResize = 0x60030089;
constexpr quint32 Rotate = 0x6003008A;
constexpr quint32 hDC = 0x68030000;
constexpr quint32 ImagePush = 0x6003008B;
constexpr quint32 ImagePop = 0x6003008C;

enum Event {
    ClickEvent = 1,
    ResizeEvent = 3,
    ActivateEvent = 4,
    DeactivateEvent = 5,
    mdiCloseEvent = 6,
    HScrollEvent = 7,
    VScrollEvent = 8,
    ImageResizeEvent = 9,
    ImageChangeEvent = 10,
    MouseDownEvent = 12,
    MouseMoveEvent = 13,
    MouseUpEvent = 14,
};

}

namespace PolygonId {

constexpr quint32 Visible = 0x6803000C;
constexpr quint32 BorderColor = 0x6803000B;
constexpr quint32 BackStyle = 0x6803000A;
constexpr quint32 BackColor = 0x68030009;
constexpr quint32 BorderStyle = 0x68030008;
constexpr quint32 BorderWidth = 0x68030007;
constexpr quint32 Height = 0x68030006;
constexpr quint32 PolygonStyle = 0x68030005;
constexpr quint32 FillStyle = 0x68030004;
constexpr quint32 FillColor = 0x68030003;
constexpr quint32 TagPosition = 0x68030002;
constexpr quint32 TagPoint = 0x68030001;
constexpr quint32 Width = 0x68030000;

enum Event { ClickEvent = 1, MouseDownEvent = 3, MouseMoveEvent = 4, MouseUpEvent = 5 };

}
