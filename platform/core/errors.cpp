#include "errors.h"

#include <algorithm>
#include <cstring>
#include <exception>
#include <QFileInfo>
#include <QScopedValueRollback>

std::function<Answer(const Error &, const Where &, int)> reportError;

namespace {

thread_local ErrorFrame *innermost = nullptr;
thread_local const char *leaving = nullptr; // the procedure that a Leave is on its way out of

struct Text {
    int number;
    const char *text;
};

// clang-format off
constexpr Text texts[] = {
    {5, "この操作は、いまは行えません。指定した値が正しくない可能性があります。"},
    {6, "数値が大きすぎます。"},
    {7, "メモリが足りません。"},
    {9, "番号が範囲の外にあります。"},
    {11, "0 で割ることはできません。"},
    {13, "値の種類が違います。"},
    {52, "ファイル名または番号が正しくありません。"},
    {53, "ファイルが見つかりません。"},
    {54, "このファイルでは、この操作は行えません。"},
    {55, "ファイルはすでに開かれています。"},
    {57, "ディスクまたはファイルの読み書きに失敗しました。"},
    {58, "同じ名前のファイルがすでにあります。"},
    {61, "ディスクの空き容量がありません。"},
    {62, "ファイルの終わりを越えて読もうとしました。"},
    {63, "レコード番号が正しくありません。"},
    {64, "ファイル名が正しくありません。"},
    {68, "ドライブまたは共有フォルダが使えません。"},
    {70, "ほかで使用中か、書き込みが禁止されています。"},
    {71, "ディスクまたはサーバーの準備ができていません。"},
    {75, "ファイルまたはフォルダを使う権限がありません。"},
    {76, "フォルダが見つかりません。"},
    {91, "対象がまだ用意されていません。"},
    {93, "検索の文字の並びが正しくありません。"},
    {339, "部品が正しく組み込まれていません。"},
    {340, "その番号の部品はありません。"},
    {360, "その部品はすでに読み込まれています。"},
    {362, "画面に最初からある部品は取り除けません。"},
    {380, "この項目には設定できない値です。"},
    {381, "項目の番号が正しくありません。"},
    {383, "この項目は変更できません。"},
    {401, "ほかの確認画面を閉じてから開いてください。"},
    {429, "部品を読み込めません。"},
    {438, "この部品には、その項目または操作がありません。"},
    {480, "画像を作成できません。"},
    {481, "画像の形式が正しくありません。"},
    {482, "プリンタでエラーが起きました。"},
    {483, "このプリンタでは設定できない項目です。"},
    {484, "プリンタの情報を読み取れません。プリンタの設定を確かめてください。"},
    {521, "クリップボードを開けません。"},
    {35750, "転送の接続を開けません。"},
    {35752, "転送先のアドレスが正しくありません。"},
    {35754, "転送先のサーバーに接続できません。"},
    {35756, "転送が取り消されました。"},
    {35759, "転送先のサーバーが要求を受け付けませんでした。"},
    {35761, "転送先のサーバーから応答がありません。"},
    {35764, "前の転送がまだ終わっていません。"},
};
// clang-format on
static_assert(std::ranges::is_sorted(texts, {}, &Text::number));

// "int frmPick::open(int) const" gives "frmPick" and "open"; what lies in no class goes by its file.
std::pair<QString, QString> split(const std::source_location &place)
{
    QString name = QString::fromUtf8(place.function_name());
    name.remove("{anonymous}::");
    name.truncate(name.indexOf(" [with ") < 0 ? name.size() : name.indexOf(" [with "));
    const qsizetype lambda = name.indexOf("::<lambda");
    if (lambda >= 0)
        name.truncate(lambda);
    name.truncate(name.indexOf('(') < 0 ? name.size() : name.indexOf('('));
    name = name.mid(name.lastIndexOf(' ') + 1);
    while (name.startsWith('*') || name.startsWith('&'))
        name.remove(0, 1);

    const QStringList parts = name.split("::");
    if (parts.size() > 1)
        return {parts[parts.size() - 2], parts.last()};
    return {QFileInfo(QString::fromUtf8(place.file_name())).completeBaseName(), name};
}

}

Error::Error(int errorNumber) : Error(errorNumber, errorText(errorNumber)) {}

void fail(int number)
{
    throw Error(number);
}

bool ensure(bool holds, int error, At at)
{
    return holds || resumable(at, [&]() -> bool { fail(error); });
}

QString errorText(int number)
{
    const Text *found = std::ranges::lower_bound(texts, number, {}, &Text::number);
    if (found != std::end(texts) && found->number == number)
        return QString::fromUtf8(found->text);
    return QString("エラー %1 が起きました。").arg(number);
}

Where::Where(const std::source_location &place) : line(int(place.line()))
{
    std::tie(object, procedure) = split(place);
}

Leave::~Leave()
{
    leaving = nullptr;
}

ErrorFrame::ErrorFrame(const char *function) : outer(innermost), function(function), duringLeave(leaving)
{
    innermost = this;
}

ErrorFrame::~ErrorFrame()
{
    innermost = outer;
#ifndef NDEBUG
    if (leaving && !duringLeave && function && std::strcmp(leaving, function) != 0)
        qFatal("%s has an OnError, but no catch (const Leave &)", leaving);
#endif
}

Answer ask(const Error &error, int line)
{
    ErrorFrame *const frame = innermost;
    if (!frame)
        throw error;

    const QScopedValueRollback whileAsked(innermost, frame->outer);
    Answer answer = frame->answer(error, line);
    if (answer == Answer::Report) {
        const Where where = frame->where();
        answer = reportError ? reportError(error, where, line ? line : where.line) : Answer::Leave;
    }

    if (answer == Answer::Throw)
        throw error;
    if (answer != Answer::Retry && answer != Answer::Next) {
        leaving = frame->function;
        throw Leave{answer};
    }
    return answer;
}
