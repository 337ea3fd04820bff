#include "dialog_text.h"

QString dialogText(const Error &error)
{
    if (error.text != errorText(error.number))
        return error.text; // the caller knows better
    switch (error.number) {
    case Err::NoDrive: return "デバイスが準備されていません";
    case Err::Locked: return "書き込みできません";
    case Err::NotReady: return "ディスクをドライブに挿入してください";
    case Err::DiskFault: return "内部ディスクエラーが発生しました";
    case Err::DiskFull: return "ディスクが一杯です　処理を続けますか";
    case Err::BadFileName:
    case Err::BadFile: return "ファイル名が間違えています";
    case Err::NoFile: return "ファイルがありません";
    case Err::NoAccess: return "パス名が不正です\rﾃﾞｨｽｸが書込み禁止の可能性があります";
    case Err::NoPath: return "指定したパスがありません";
    case Err::WrongFileMode: return "このモードではファイルが開けません";
    case Err::AlreadyOpen: return "すでにファイルが開かれています";
    case Err::NoData:
    case Err::PastEnd: return "読込むデータがありません";
    case Err::FileExists: return "すでに同名のファイルがあります";
    case Err::PrinterFault: return "プリンタの設定が不良です";
    case Err::NoObject: return "メモリーの状態が悪くて続けられません。\rクイロンを終了し再起動してください";
    default: return error.text;
    }
}
