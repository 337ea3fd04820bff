// What the downloader publishes, and what is saved of it.
#include "downloader.h"

#include "controls/gantry/types.h"

namespace gantry {

template<auto get, auto set, quint32 id> Member DownF::marked(const char *name)
{
    using T = std::remove_cvref_t<std::invoke_result_t<decltype(get), const DownF &>>;
    return property<get, [](DownF &control, const T &value) {
        std::invoke(set, control, value);
        control.markChanged(id);
    }>(name, id);
}

template<auto field, quint32 id> Member DownF::stored(const char *name)
{
    using T = std::remove_cvref_t<std::invoke_result_t<decltype(field), const DownF &>>;
    return marked<[](const DownF &control) { return control.*field; },
                  [](DownF &control, const T &value) { control.*field = value; }, id>(name);
}

const Members &DownF::members() const
{
    constexpr auto enabled = [](const DownF &control) { return control.surface.enabled(); };
    constexpr auto setEnabled = [](DownF &control, bool value) { control.surface.setEnabled(value); };
    constexpr auto backColor = [](const DownF &control) { return control.surface.backColor(); };
    constexpr auto fillColor = [](const DownF &control) { return control.surface.fillColor; };
    constexpr auto setFillColor = [](DownF &control, Color color) { control.surface.fillColor = color; };
    constexpr auto font = [](const DownF &control) { return control.surface.font(); };
    constexpr auto setFont = [](DownF &control, const Font &value) { control.surface.setFont(value); };
    static const Members table{
        method<&DownF::start>("ダウンロード開始", DownFId::ダウンロード開始),
        method<&DownF::cancel>("ダウンロードキャンセル", DownFId::ダウンロードキャンセル),
        marked<enabled, setEnabled, DownFId::Enabled>("Enabled"),
        stored<&DownF::address, DownFId::アドレス>("アドレス"),
        stored<&DownF::convertsEuc, DownFId::EUCSJIS変換>("EUCSJIS変換"),
        stored<&DownF::wantsText, DownFId::テキスト取得>("テキスト取得"),
        stored<&DownF::text, DownFId::テキストデータ>("テキストデータ"),
        stored<&DownF::stateText, DownFId::接続状態>("接続状態"),
        marked<backColor, &DownF::setBackColor, DownFId::BackColor>("BackColor"),
        stored<&DownF::header, DownFId::ヘッダー情報>("ヘッダー情報"),
        marked<fillColor, setFillColor, DownFId::FillColor>("FillColor"),
        method<&DownF::Cls>("Cls", DownFId::Cls),
        stored<&DownF::fileName, DownFId::保存ファイル名>("保存ファイル名"),
        stored<&DownF::folder, DownFId::保存フォルダ名>("保存フォルダ名"),
        stored<&DownF::showsTime, DownFId::残り時間表示>("残り時間表示"),
        stored<&DownF::showsSize, DownFId::取得サイズ表示>("取得サイズ表示"),
        stored<&DownF::fileSize, DownFId::ファイルサイズ>("ファイルサイズ"),
        marked<font, setFont, DownFId::Font>("Font"),
    };
    return table;
}

void DownF::markChanged(quint32 id) const
{
    raise(DownFId::PropertyChanged, {members()[id].name});
}

void DownF::readProperties(const PropertyBag &bag)
{
    surface.setEnabled(bag.read("Enabled", true));
    address = bag.read("アドレス", QString());
    convertsEuc = bag.read("EUCSJIS変換", false);
    wantsText = bag.read("テキスト取得", false);
    text = bag.read("テキストデータ", QString());
    stateText = bag.read("接続状態", QString());
    surface.setBackColor(bag.read("BackColor", SystemColor::ButtonHighlight));
    header = bag.read("ヘッダー情報", QString());
    surface.fillColor = bag.read("FillColor", Black);
    fileName = bag.read("保存ファイル名", QString());
    folder = bag.read("保存フォルダ名", QString());
    showsTime = bag.read("残り時間表示", true);
    showsSize = bag.read("取得サイズ表示", true);
    fileSize = bag.read("ファイルサイズ", 0);
    surface.setFont(bag.read("Font", ambientFont()));
    resize();
}

void DownF::writeProperties(PropertyBag &bag) const
{
    bag.write("Enabled", surface.enabled(), true);
    bag.write("アドレス", address, {});
    bag.write("EUCSJIS変換", convertsEuc, false);
    bag.write("テキスト取得", wantsText, false);
    bag.write("テキストデータ", text, {});
    bag.write("接続状態", stateText, {});
    bag.write("BackColor", surface.backColor(), SystemColor::ButtonHighlight);
    bag.write("ヘッダー情報", header, {});
    bag.write("FillColor", surface.fillColor, Black);
    bag.write("保存ファイル名", fileName, {});
    bag.write("保存フォルダ名", folder, {});
    bag.write("残り時間表示", showsTime, true);
    bag.write("取得サイズ表示", showsSize, true);
    bag.write("ファイルサイズ", fileSize, 0);
    bag.write("Font", surface.font(), ambientFont());
}

}
