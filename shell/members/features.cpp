#include "features.h"

#include "rights.h"

namespace {

QList<Feature> ofList(Right::Kind kind)
{
    // clang-format off
    return {
        {"一覧の呼び出し",       Right::OpenList(kind)},
        {"新規作成",             Right::NewDocument(kind)},
        {"オープン",             Right::OpenDocument(kind)},
        {"複写・転写",           Right::CopyDocument(kind)},
        {"ロック・他のﾃﾞｨｽｸへの複写", Right::LockOrCopyToDisk(kind)},
        {"一覧印刷",             Right::PrintList(kind)},
        {"削除",                 Right::DeleteDocument(kind)},
        {"位置交換",             Right::ExchangePlaces(kind)},
        {"索引再編・復元",       Right::Reorganise(kind)},
        {"印刷書式の設定",       Right::SetPrintFormat(kind)},
        {"単位の登録",           Right::EditUnits(kind)},
        {"ﾃﾞｰﾀ転送",             Right::TransferData(kind)},
    };
    // clang-format on
}

QList<Feature> ofCover(Right::Kind kind)
{
    // clang-format off
    return {
        {"表紙の記入",           Right::EditCover(kind)},
        {"銀行",                 Right::PickBank(kind)},
        {"取り込み",             Right::Import(kind)},
        {"承認",                 Right::Approve(kind)},
    };
    // clang-format on
}

QList<Feature> ofHandingOver(Right::Kind kind)
{
    // clang-format off
    return {
        {"発注書",               Right::OrderSheet(kind)},
        {"工事台帳の新規作成",   Right::NewSiteFrom(kind)},
        {"工事台帳の呼び出し",   Right::OpenSiteFrom(kind)},
        {"顧客台帳の新規作成",   Right::NewCustomerFrom(kind)},
        {"顧客台帳の呼び出し",   Right::OpenCustomerFrom(kind)},
        {"物件台帳の新規作成",   Right::NewObjectFrom(kind)},
        {"物件台帳の呼び出し",   Right::OpenObjectFrom(kind)},
    };
    // clang-format on
}

QList<Feature> ofLines(Right::Kind kind)
{
    using Right::Column;
    using Right::Row;
    // clang-format off
    return {
        {"原価表示",             Right::ShowCosts(kind)},
        {"行の追加",             Right::AppendLine(kind)},
        {"行の複写・収納・削除", Right::CopyOrDeleteLines(kind)},
        {"行の挿入",             Right::InsertLines(kind)},
        {"名称",                 Right::EditCell(kind, Column::Name, Row::Estimate)},
        {"名称 (原価)",          Right::EditCell(kind, Column::Name, Row::Cost)},
        {"内容",                 Right::EditCell(kind, Column::Content, Row::Estimate)},
        {"内容 (原価)",          Right::EditCell(kind, Column::Content, Row::Cost)},
        {"単位",                 Right::EditCell(kind, Column::Unit, Row::Estimate)},
        {"単位 (原価)",          Right::EditCell(kind, Column::Unit, Row::Cost)},
        {"数量",                 Right::EditCell(kind, Column::Quantity, Row::Estimate)},
        {"数量 (原価)",          Right::EditCell(kind, Column::Quantity, Row::Cost)},
        {"単価",                 Right::EditCell(kind, Column::Price, Row::Estimate)},
        {"単価 (原価)",          Right::EditCell(kind, Column::Price, Row::Cost)},
        {"金額・備考",           Right::EditCell(kind, Column::Amount, Row::Estimate)},
        {"金額・備考 (原価)",    Right::EditCell(kind, Column::Amount, Row::Cost)},
        {"印刷",                 Right::Print(kind)},
        {"原価印刷",             Right::PrintCosts(kind)},
        {"原価対照印刷",         Right::PrintComparison(kind)},
        {"部位別印刷",           Right::PrintParts(kind)},
        {"部位別原価印刷",       Right::PrintPartCosts(kind)},
    };
    // clang-format on
}

// Estimates and bills have the same commands under paths of their own.
QList<Feature> ofDocuments(DocumentKind kind)
{
    return ofList(kind) + ofCover(kind) + ofHandingOver(kind) + ofLines(kind);
}

}

const QList<FeatureGroup> &featureGroups()
{
    // clang-format off
    static const QList<FeatureGroup> groups{
        {"見積書", ofDocuments(DocumentKind::Estimate)},
        {"請求書", ofDocuments(DocumentKind::Bill)},
        {"単価表", {
            {"単価リスト",         Right::OpenPriceList},
            {"ロック・単価優先行の名前", Right::EditPriceItems},
            {"行の挿入・削除・階層の変更", Right::ArrangePrices},
            {"単価詳細",           Right::OpenPriceDetail},
            {"項目名・名称の記入", Right::EditPriceLines},
            {"内容の記入",         Right::EditPriceContents},
            {"単位の記入",         Right::EditPriceUnits},
            {"原価の記入",         Right::EditCostPrices},
            {"注釈の記入",         Right::EditPriceNotes},
            {"単価の記入",         Right::EditPrices},
            {"単価引用",           Right::QuotePrices},
            {"単価登録",           Right::RegisterPrices},
            {"単価複写",           Right::CopyPrices},
            {"単価パス",           Right::MovePrices},
        }},
        {"台帳", {
            {"工事台帳の新規作成", Right::NewSite},
            {"工事台帳の呼び出し", Right::OpenSite},
            {"工事一覧の呼び出し", Right::OpenSiteList},
            {"工事の取り込み",     Right::ImportSite},
            {"工事工程表新規",     Right::NewProcessChart},
            {"工事工程表",         Right::OpenProcessChart},
            {"顧客台帳の新規作成", Right::NewCustomer},
            {"顧客台帳の呼び出し", Right::OpenCustomer},
            {"顧客検索の呼び出し", Right::OpenCustomerList},
            {"顧客の取り込み",     Right::ImportCustomer},
            {"物件一覧の呼び出し", Right::OpenObjectList},
            {"物件台帳の新規作成", Right::NewObject},
            {"物件台帳の呼び出し", Right::OpenObject},
            {"物件の取り込み",     Right::ImportObject},
            {"催促一覧の呼び出し", Right::OpenUrgeList},
        }},
        {"各種構成", {
            {"基本設定",           Right::BaseSettings},
            {"会社名",             Right::CompanySettings},
            {"会社名の記入",       Right::ChangeCompany},
            {"会社のメール",       Right::CompanyMail},
            {"プリンタ",           Right::PrinterSettings},
            {"プリンタの変更",     Right::ChangePrinter},
            {"入力",               Right::InputSettings},
            {"入力の変更",         Right::ChangeInput},
            {"ドライブ変更",       Right::ChangeDrive},
            {"データサーバの切り替え", Right::ChangeDataServer},
            {"電話接続",           Right::DialUp},
            {"外字",               Right::CharacterSettings},
            {"外字の変更",         Right::ChangeCharacters},
            {"バックアップ",       Right::BackupSettings},
            {"バックアップの変更", Right::ChangeBackup},
            {"初期化",             Right::InitialiseSettings},
            {"消費税",             Right::TaxSettings},
            {"消費税の変更・ディスク初期化", Right::ChangeTaxOrInitialise},
            {"画面",               Right::ScreenSettings},
            {"画面の変更",         Right::ChangeScreen},
            {"印刷記録の設定",     Right::SetPrintLog},
            {"印刷記録の削除",     Right::DeletePrintLog},
            {"メール送信記録の設定", Right::SetMailLog},
            {"メール送信記録の削除", Right::DeleteMailLog},
            {"ｴﾗｰ記録の設定",      Right::SetErrorLog},
            {"ｴﾗｰ記録の削除",      Right::DeleteErrorLog},
            {"FTP",                Right::FtpSettings},
            {"FTPの変更",          Right::ChangeFtp},
        }},
        {"メンバー", {
            {"ネットワーク",       Right::NetworkSettings},
            {"メンバーの変更・削除", Right::ChangeMembers},
            {"使用者制限",         Right::ChangeRights},
            {"承認印",             Right::StampSettings},
            {"メール",             Right::MemberMail},
            {"メンバー登録",       Right::RegisterMember},
            {"ランク",             Right::ChangeRank},
        }},
        {"参照", ofCover(Right::Kind::reference()) + ofLines(Right::Kind::reference())},
    };
    // clang-format on
    return groups;
}
