#include "errors.h"

#include <cstring>
#include <exception>
#include <QFileInfo>
#include <QScopedValueRollback>

namespace {

thread_local ErrorFrame *innermost = nullptr;
thread_local const char *leaving = nullptr; // the procedure that a Leave is on its way out of

// A switch without a default: the compiler refuses an error that has no text.
#pragma GCC diagnostic error "-Wswitch"
const char *textOf(Err::Number number)
{
    // clang-format off
    switch (number) {
    case Err::BadCall:              return "この操作は、いまは行えません。指定した値が正しくない可能性があります。";
    case Err::Overflow:             return "数値が大きすぎます。";
    case Err::NoMemory:             return "メモリが足りません。";
    case Err::BadIndex:             return "番号が範囲の外にあります。";
    case Err::DivisionByZero:       return "0 で割ることはできません。";
    case Err::WrongType:            return "値の種類が違います。";
    case Err::BadFile:              return "ファイル名または番号が正しくありません。";
    case Err::NoFile:               return "ファイルが見つかりません。";
    case Err::WrongFileMode:        return "このファイルでは、この操作は行えません。";
    case Err::AlreadyOpen:          return "ファイルはすでに開かれています。";
    case Err::NoData:               return "読み込むデータがありません。";
    case Err::DiskFault:            return "ディスクまたはファイルの読み書きに失敗しました。";
    case Err::FileExists:           return "同じ名前のファイルがすでにあります。";
    case Err::DiskFull:             return "ディスクの空き容量がありません。";
    case Err::PastEnd:              return "ファイルの終わりを越えて読もうとしました。";
    case Err::BadRecord:            return "レコード番号が正しくありません。";
    case Err::BadFileName:          return "ファイル名が正しくありません。";
    case Err::NoDrive:              return "ドライブまたは共有フォルダが使えません。";
    case Err::Locked:               return "ほかで使用中か、書き込みが禁止されています。";
    case Err::NotReady:             return "ディスクまたはサーバーの準備ができていません。";
    case Err::NoAccess:             return "ファイルまたはフォルダを使う権限がありません。";
    case Err::NoPath:               return "フォルダが見つかりません。";
    case Err::NoObject:             return "対象がまだ用意されていません。";
    case Err::BadPattern:           return "検索の文字の並びが正しくありません。";
    case Err::NoElement:            return "その番号の部品はありません。";
    case Err::AlreadyLoaded:        return "その部品はすでに読み込まれています。";
    case Err::CannotUnload:         return "画面に最初からある部品は取り除けません。";
    case Err::BadValue:             return "この項目には設定できない値です。";
    case Err::ModalOpen:            return "ほかの確認画面を閉じてから開いてください。";
    case Err::NoComponent:          return "部品を読み込めません。";
    case Err::NoMember:             return "この部品には、その項目または操作がありません。";
    case Err::BadPicture:           return "画像の形式が正しくありません。";
    case Err::PrinterFault:         return "プリンタでエラーが起きました。";
    case Err::BadAddress:           return "転送先のアドレスが正しくありません。";
    case Err::NoConnection:         return "転送先のサーバーに接続できません。";
    case Err::Cancelled:            return "転送が取り消されました。";
    case Err::Refused:              return "転送先のサーバーが要求を受け付けませんでした。";
    case Err::NoAnswer:             return "転送先のサーバーから応答がありません。";
    case Err::StillBusy:            return "前の転送がまだ終わっていません。";
    }
    // clang-format on
    return nullptr;
}

QString nameOf(const char *path)
{
    return QFileInfo(QString::fromUtf8(path)).fileName();
}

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
    const char *text = textOf(Err::Number(number));
    return text ? QString::fromUtf8(text) : QString("エラー %1 が起きました。").arg(number);
}

Where::Where(const std::source_location &place) : line(int(place.line())), file(nameOf(place.file_name()))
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

Answer ask(const Error &error, At at)
{
    ErrorFrame *const frame = innermost;
    if (!frame)
        throw error;

    const QScopedValueRollback whileAsked(innermost, frame->outer);
    Answer answer = frame->answer(error, at.line);
    if (answer == Answer::Report) {
        Where where = frame->where();
        if (at.line)
            std::tie(where.line, where.file) = std::pair(at.line, nameOf(at.file));
        answer = reportError ? reportError(error, where, where.line) : Answer::Leave;
    }

    if (answer == Answer::Throw)
        throw error;
    if (answer != Answer::Retry && answer != Answer::Next) {
        leaving = frame->function;
        throw Leave{answer};
    }
    return answer;
}
