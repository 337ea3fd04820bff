// The enumerations and the record that the panel library shares with the program.
#pragma once

#include <QtGlobal>

enum class mdBorder { なし, 固定, 可変 };

enum class tyBorderStyle { 実線, 鎖線, 点線, 一点鎖線, 二点鎖線, 透明 };
enum class tyBackStyle { 透明, 不透明 };
enum class tyFillStyle { 不透明, 透明 }; // the other way round than tyBackStyle
enum class tyPolygonStyle { 三角, 平行四辺形, 台形, 菱形 };
enum class tyTagPosition { 上, 下, 左, 右 };

struct SettingBackup {
    float Left = 0, Top = 0, Width = 0, Height = 0, ImageWidth = 0, ImageHeight = 0;
    bool Stretch = false;
    float BoxLeft = 0, BoxTop = 0, BoxWidth = 0, BoxHeight = 0;
    qint32 BoxColor = 0;
    qint16 BoxBorderWidth = 0, ArrowPosition = 0;
    qint32 ArrowColor = 0;
};
