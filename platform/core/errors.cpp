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
    {Err::BadCall,              "この操作は、いまは行えません。指定した値が正しくない可能性があります。"},
    {Err::Overflow,             "数値が大きすぎます。"},
    {Err::NoMemory,             "メモリが足りません。"},
    {Err::BadIndex,             "番号が範囲の外にあります。"},
    {Err::DivisionByZero,       "0 で割ることはできません。"},
    {Err::WrongType,            "値の種類が違います。"},
    {Err::BadFile,              "ファイル名または番号が正しくありません。"},
    {Err::NoFile,               "ファイルが見つかりません。"},
    {Err::WrongFileMode,        "このファイルでは、この操作は行えません。"},
    {Err::AlreadyOpen,          "ファイルはすでに開かれています。"},
    {Err::DiskFault,            "ディスクまたはファイルの読み書きに失敗しました。"},
    {Err::FileExists,           "同じ名前のファイルがすでにあります。"},
    {Err::DiskFull,             "ディスクの空き容量がありません。"},
    {Err::PastEnd,              "ファイルの終わりを越えて読もうとしました。"},
    {Err::BadRecord,            "レコード番号が正しくありません。"},
    {Err::BadFileName,          "ファイル名が正しくありません。"},
    {Err::NoDrive,              "ドライブまたは共有フォルダが使えません。"},
    {Err::Locked,               "ほかで使用中か、書き込みが禁止されています。"},
    {Err::NotReady,             "ディスクまたはサーバーの準備ができていません。"},
    {Err::NoAccess,             "ファイルまたはフォルダを使う権限がありません。"},
    {Err::NoPath,               "フォルダが見つかりません。"},
    {Err::NoObject,             "対象がまだ用意されていません。"},
    {Err::BadPattern,           "検索の文字の並びが正しくありません。"},
    {Err::BadComponent,         "部品が正しく組み込まれていません。"},
    {Err::NoElement,            "その番号の部品はありません。"},
    {Err::AlreadyLoaded,        "その部品はすでに読み込まれています。"},
    {Err::CannotUnload,         "画面に最初からある部品は取り除けません。"},
    {Err::BadValue,             "この項目には設定できない値です。"},
    {Err::BadItemIndex,         "項目の番号が正しくありません。"},
    {Err::ReadOnly,             "この項目は変更できません。"},
    {Err::ModalOpen,            "ほかの確認画面を閉じてから開いてください。"},
    {Err::NoComponent,          "部品を読み込めません。"},
    {Err::NoMember,             "この部品には、その項目または操作がありません。"},
    {Err::CannotMakePicture,    "画像を作成できません。"},
    {Err::BadPicture,           "画像の形式が正しくありません。"},
    {Err::PrinterFault,         "プリンタでエラーが起きました。"},
    {Err::PrinterLacksSetting,  "このプリンタでは設定できない項目です。"},
    {Err::NoPrinterInfo,        "プリンタの情報を読み取れません。プリンタの設定を確かめてください。"},
    {Err::NoClipboard,          "クリップボードを開けません。"},
    {Err::CannotOpenConnection, "転送の接続を開けません。"},
    {Err::BadAddress,           "転送先のアドレスが正しくありません。"},
    {Err::NoConnection,         "転送先のサーバーに接続できません。"},
    {Err::Cancelled,            "転送が取り消されました。"},
    {Err::Refused,              "転送先のサーバーが要求を受け付けませんでした。"},
    {Err::NoAnswer,             "転送先のサーバーから応答がありません。"},
    {Err::StillBusy,            "前の転送がまだ終わっていません。"},
};
// clang-format on
static_assert(std::ranges::is_sorted(texts, {}, &Text::number));

// "int frmPick::open(int) const" gives "frmPick" and "open"; what lies in no class goes by its file.
std::pair<QString, QString> split(const std::source_location &place)
{
    QString name = QString::fromUtf8(place.function_name());
    name.remove("{anonymous}::").remove("(anonymous namespace)::");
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
