// The dispatch ids of the downloader's members and events, as its library and its face both know them.
#pragma once

#include <QtGlobal>

namespace DownFId {

constexpr quint32 ダウンロード開始 = 0x6003000E;
constexpr quint32 ダウンロードキャンセル = 0x6003000F;
constexpr quint32 Enabled = 0x6803000D;
constexpr quint32 アドレス = 0x6803000C;
constexpr quint32 EUCSJIS変換 = 0x6803000B;
constexpr quint32 テキスト取得 = 0x6803000A;
constexpr quint32 テキストデータ = 0x68030009;
constexpr quint32 接続状態 = 0x68030008;
constexpr quint32 BackColor = 0x68030007;
constexpr quint32 ヘッダー情報 = 0x68030006;
constexpr quint32 FillColor = 0x68030005;
constexpr quint32 Cls = 0x60030018;
constexpr quint32 保存ファイル名 = 0x68030004;
constexpr quint32 保存フォルダ名 = 0x68030003;
constexpr quint32 残り時間表示 = 0x68030002;
constexpr quint32 取得サイズ表示 = 0x68030001;
constexpr quint32 ファイルサイズ = 0x68030000;
constexpr quint32 Font = quint32(-512);

enum Event {
    エラーメッセージです = 1,
    ヘッダー情報を取得しました = 2,
    ダウンロード出来ました = 3,
    PropertyChanged = -1, // It is meant for the container, which then knows that it has something to save.
};

}
