// Downloads one file into a folder, and shows in a bar how far it is.
#pragma once

#include "types.h"
#include "platform/components/component.h"

class DownF : public ComponentControl {
public:
    // Each download ends with the first or the last of these.
    struct Events : ControlEvents {
        Event<QString &> エラーメッセージです{"エラーメッセージです"};
        Event<> ヘッダー情報を取得しました{"ヘッダー情報を取得しました"};
        Event<> ダウンロード出来ました{"ダウンロード出来ました"};
    };
    Events &on = static_cast<Events &>(Control::on);

    DownF(In in, const char *name, const Place &place = {}, const QString &caption = {}, const Extra &extra = {})
        : ComponentControl("Gantry.DownF", in, name, place, caption, extra.with<Events>())
    {}
    const char *typeName() const override { return "DownF"; }

    void ダウンロード開始() { call(DownFId::ダウンロード開始); }
    void ダウンロードキャンセル() { call(DownFId::ダウンロードキャンセル); }
    void Cls() { call(DownFId::Cls); }

    QString アドレス() const { return get<QString>(DownFId::アドレス); }
    void アドレス(const QString &v) { put(DownFId::アドレス, v); }
    QString 保存フォルダ名() const { return get<QString>(DownFId::保存フォルダ名); }
    void 保存フォルダ名(const QString &v) { put(DownFId::保存フォルダ名, v); }
    // Left empty, the name comes from the address. A name that is taken gets a number.
    QString 保存ファイル名() const { return get<QString>(DownFId::保存ファイル名); }
    void 保存ファイル名(const QString &v) { put(DownFId::保存ファイル名, v); }
    // With it the body is also put into テキストデータ.
    bool テキスト取得() const { return get<bool>(DownFId::テキスト取得); }
    void テキスト取得(bool v) { put(DownFId::テキスト取得, v); }
    QString テキストデータ() const { return get<QString>(DownFId::テキストデータ); }
    void テキストデータ(const QString &v) { put(DownFId::テキストデータ, v); }
    // A page that declares EUC-JP switches this on, and nothing switches it off.
    bool EUCSJIS変換() const { return get<bool>(DownFId::EUCSJIS変換); }
    void EUCSJIS変換(bool v) { put(DownFId::EUCSJIS変換, v); }
    QString 接続状態() const { return get<QString>(DownFId::接続状態); }
    void 接続状態(const QString &v) { put(DownFId::接続状態, v); }
    QString ヘッダー情報() const { return get<QString>(DownFId::ヘッダー情報); }
    void ヘッダー情報(const QString &v) { put(DownFId::ヘッダー情報, v); }
    int ファイルサイズ() const { return get<int>(DownFId::ファイルサイズ); }
    void ファイルサイズ(int v) { put(DownFId::ファイルサイズ, v); }
    bool 残り時間表示() const { return get<bool>(DownFId::残り時間表示); }
    void 残り時間表示(bool v) { put(DownFId::残り時間表示, v); }
    bool 取得サイズ表示() const { return get<bool>(DownFId::取得サイズ表示); }
    void 取得サイズ表示(bool v) { put(DownFId::取得サイズ表示, v); }
    // ﾕｰｻﾞｰの操作で発生したｲﾍﾞﾝﾄを、ｵﾌﾞｼﾞｪｸﾄに認識させるかどうかを設定します。値の取得も可能です。
    bool Enabled() const { return get<bool>(DownFId::Enabled); }
    void Enabled(bool v) { put(DownFId::Enabled, v); }
    Color BackColor() const { return get<Color>(DownFId::BackColor); }
    void BackColor(Color v) { put(DownFId::BackColor, v); }
    Color FillColor() const { return get<Color>(DownFId::FillColor); }
    void FillColor(Color v) { put(DownFId::FillColor, v); }
    // Font ｵﾌﾞｼﾞｪｸﾄを返します。
    ::Font Font() const { return get<::Font>(DownFId::Font); }
    void Font(const ::Font &v) { put(DownFId::Font, v); }

    QStringList changedProperties; // These were set from outside, and want to be saved.

protected:
    void raised(int event, const Variants &arguments) override
    {
        QString text = arguments.empty() ? QString() : arguments[0].as<QString>();
        switch (event) {
        case DownFId::エラーメッセージです: return on.エラーメッセージです.raise(*this, text);
        case DownFId::ヘッダー情報を取得しました: return on.ヘッダー情報を取得しました.raise(*this);
        case DownFId::ダウンロード出来ました: return on.ダウンロード出来ました.raise(*this);
        case DownFId::PropertyChanged:
            if (!changedProperties.contains(text))
                changedProperties.append(text);
        }
    }
};
