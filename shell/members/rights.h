// Every right that a member's rank may have or lack, for ChergeProtect and ProtectPath. The numbers are stored in
// the members' file and never change. A new right is also entered in features.cpp, or nobody could grant it.
#pragma once

#include "shell/core/document_kind.h"

#include <array>
#include <QList>

namespace Right {

// The place of a right in the table of rights: one to four numbers, none of them 0.
class Path {
public:
    constexpr explicit Path(int first, int second = 0, int third = 0, int fourth = 0)
        : numbers{first, second, third, fourth}
    {}
    operator QList<int>() const
    {
        QList<int> path(numbers.begin(), numbers.end());
        path.removeAll(0);
        return path;
    }
    bool operator==(const Path &) const = default;

private:
    std::array<int, 4> numbers;
};

// Estimates, bills and documents that are opened only for reference each have rights of their own.
class Kind {
public:
    constexpr Kind(DocumentKind kind) : number(kind == DocumentKind::Estimate ? 3 : 4) {}
    static constexpr Kind reference() { return Kind(5); }
    constexpr int code() const { return number; }
    bool operator==(const Kind &) const = default;

private:
    constexpr explicit Kind(int stored) : number(stored) {}

    int number;
};

// The right to a line's amount is also the right to its remark.
enum class Column { Name = 2, Content, Unit, Quantity, Price, Amount };
enum class Row { Estimate = 1, Cost };

// clang-format off
// The list of estimates or bills.
constexpr Path OpenList(Kind kind)           { return Path(kind.code(), 1, 17);    } // 一覧の呼び出し
constexpr Path NewDocument(Kind kind)        { return Path(kind.code(), 1, 1);     } // 新規作成
constexpr Path OpenDocument(Kind kind)       { return Path(kind.code(), 1, 2);     } // オープン
constexpr Path CopyDocument(Kind kind)       { return Path(kind.code(), 1, 3);     } // 複写・転写
constexpr Path LockOrCopyToDisk(Kind kind)   { return Path(kind.code(), 1, 4);     } // ロック・他のﾃﾞｨｽｸへの複写
constexpr Path PrintList(Kind kind)          { return Path(kind.code(), 1, 5);     } // 一覧印刷
constexpr Path DeleteDocument(Kind kind)     { return Path(kind.code(), 1, 6);     } // 削除
constexpr Path ExchangePlaces(Kind kind)     { return Path(kind.code(), 1, 7);     } // 位置交換
constexpr Path Reorganise(Kind kind)         { return Path(kind.code(), 1, 8);     } // 索引再編・復元
constexpr Path SetPrintFormat(Kind kind)     { return Path(kind.code(), 1, 9);     } // 印刷書式の設定
constexpr Path EditUnits(Kind kind)          { return Path(kind.code(), 1, 11);    } // 単位の登録
constexpr Path TransferData(Kind kind)       { return Path(kind.code(), 1, 19);    } // ﾃﾞｰﾀ転送

// The cover, and the ledgers as they are reached from it.
constexpr Path EditCover(Kind kind)          { return Path(kind.code(), 2, 1, 1);  } // 表紙の記入
constexpr Path PickBank(Kind kind)           { return Path(kind.code(), 2, 1, 2);  } // 銀行
constexpr Path Import(Kind kind)             { return Path(kind.code(), 2, 1, 3);  } // 取り込み
constexpr Path Approve(Kind kind)            { return Path(kind.code(), 2, 1, 4);  } // 承認
constexpr Path OrderSheet(Kind kind)         { return Path(kind.code(), 2, 1, 5);  } // 発注書
constexpr Path NewSiteFrom(Kind kind)        { return Path(kind.code(), 2, 2, 1);  } // 工事台帳の新規作成
constexpr Path OpenSiteFrom(Kind kind)       { return Path(kind.code(), 2, 2, 2);  } // 工事台帳の呼び出し
constexpr Path NewCustomerFrom(Kind kind)    { return Path(kind.code(), 2, 3, 1);  } // 顧客台帳の新規作成
constexpr Path OpenCustomerFrom(Kind kind)   { return Path(kind.code(), 2, 3, 2);  } // 顧客台帳の呼び出し
constexpr Path NewObjectFrom(Kind kind)      { return Path(kind.code(), 2, 4, 1);  } // 物件台帳の新規作成
constexpr Path OpenObjectFrom(Kind kind)     { return Path(kind.code(), 2, 4, 2);  } // 物件台帳の呼び出し

// The lines.
constexpr Path ShowCosts(Kind kind)          { return Path(kind.code(), 3, 1, 1);  } // 原価表示
constexpr Path AppendLine(Kind kind)         { return Path(kind.code(), 3, 1, 2);  } // 行の追加
constexpr Path CopyOrDeleteLines(Kind kind)  { return Path(kind.code(), 3, 1, 3);  } // 行の複写・収納・削除
constexpr Path InsertLines(Kind kind)        { return Path(kind.code(), 3, 1, 4);  } // 行の挿入
constexpr Path EditCell(Kind kind, Column column, Row row) { return Path(kind.code(), 3, int(column), int(row)); }

// Printing.
constexpr Path Print(Kind kind)              { return Path(kind.code(), 4, 1);     } // 印刷
constexpr Path PrintCosts(Kind kind)         { return Path(kind.code(), 4, 2);     } // 原価印刷
constexpr Path PrintComparison(Kind kind)    { return Path(kind.code(), 4, 3);     } // 原価対照印刷
constexpr Path PrintParts(Kind kind)         { return Path(kind.code(), 4, 4);     } // 部位別印刷
constexpr Path PrintPartCosts(Kind kind)     { return Path(kind.code(), 4, 5);     } // 部位別原価印刷

// The price list.
inline constexpr Path OpenPriceList{6, 1};              // 単価リスト
inline constexpr Path EditPriceItems{6, 2};             // ロック・単価優先行の名前
inline constexpr Path ArrangePrices{6, 3};              // 行の挿入・削除・階層の変更
inline constexpr Path OpenPriceDetail{6, 4};            // 単価詳細
inline constexpr Path EditPriceLines{6, 5};             // 項目名・名称の記入
inline constexpr Path EditPriceContents{6, 6};          // 内容の記入
inline constexpr Path EditPriceUnits{6, 7};             // 単位の記入
inline constexpr Path EditCostPrices{6, 8};             // 原価の記入
inline constexpr Path EditPriceNotes{6, 9};             // 注釈の記入
inline constexpr Path EditPrices{6, 10};                // 単価の記入
inline constexpr Path QuotePrices{6, 11};               // 単価引用
inline constexpr Path RegisterPrices{6, 12};            // 単価登録
inline constexpr Path CopyPrices{6, 14};                // 単価複写
inline constexpr Path MovePrices{6, 15};                // 単価パス
inline constexpr Path ShowPriceCosts = ShowCosts(DocumentKind::Estimate); // They are what estimates cost.

// The ledgers.
inline constexpr Path NewSite{7, 1, 1};                 // 工事台帳の新規作成
inline constexpr Path OpenSite{7, 1, 2};                // 工事台帳の呼び出し
inline constexpr Path OpenSiteList{7, 1, 9};            // 工事一覧の呼び出し
inline constexpr Path ImportSite{7, 4, 1, 1};           // 工事の取り込み
inline constexpr Path NewProcessChart{7, 5, 1};         // 工事工程表新規
inline constexpr Path OpenProcessChart{7, 5, 2};        // 工事工程表
inline constexpr Path NewCustomer{8, 1, 1};             // 顧客台帳の新規作成
inline constexpr Path OpenCustomer{8, 1, 2};            // 顧客台帳の呼び出し
inline constexpr Path OpenCustomerList{8, 1, 6};        // 顧客検索の呼び出し
inline constexpr Path ImportCustomer{8, 4, 1, 1};       // 顧客の取り込み
inline constexpr Path OpenObjectList{9, 1, 1};          // 物件一覧の呼び出し
inline constexpr Path NewObject{9, 1, 2};               // 物件台帳の新規作成
inline constexpr Path OpenObject{9, 1, 3};              // 物件台帳の呼び出し
inline constexpr Path ImportObject{9, 3, 1, 1};         // 物件の取り込み
inline constexpr Path OpenUrgeList{10, 1, 1};           // 催促一覧の呼び出し

// The settings. A name that ends in "Settings" opens a panel; changing something there is a right of its own.
inline constexpr Path BaseSettings{2, 1, 1};            // 基本設定
inline constexpr Path CompanySettings{2, 2, 1};         // 会社名
inline constexpr Path ChangeCompany{2, 2, 2};           // 会社名の記入
inline constexpr Path CompanyMail{2, 2, 3};             // 会社のメール
inline constexpr Path PrinterSettings{2, 3, 1};         // プリンタ
inline constexpr Path ChangePrinter{2, 3, 2};           // プリンタの変更
inline constexpr Path InputSettings{2, 4, 1};           // 入力
inline constexpr Path ChangeInput{2, 4, 2};             // 入力の変更
inline constexpr Path ChangeDrive{2, 5, 2};             // ドライブ変更
inline constexpr Path ChangeDataServer{2, 5, 3};        // データサーバの切り替え
inline constexpr Path DialUp{2, 5, 4};                  // 電話接続
inline constexpr Path CharacterSettings{2, 6, 1};       // 外字
inline constexpr Path ChangeCharacters{2, 6, 2};        // 外字の変更
inline constexpr Path BackupSettings{2, 7, 1};          // バックアップ
inline constexpr Path ChangeBackup{2, 7, 2};            // バックアップの変更
inline constexpr Path InitialiseSettings{2, 9, 1};      // 初期化
inline constexpr Path TaxSettings{2, 10, 1};            // 消費税
inline constexpr Path ChangeTaxOrInitialise{2, 10, 2};  // 消費税の変更・ディスク初期化
inline constexpr Path ScreenSettings{2, 11, 1};         // 画面
inline constexpr Path ChangeScreen{2, 11, 2};           // 画面の変更
inline constexpr Path SetPrintLog{2, 12, 1};            // 印刷記録の設定
inline constexpr Path DeletePrintLog{2, 12, 2};         // 印刷記録の削除
inline constexpr Path SetMailLog{2, 12, 3};             // メール送信記録の設定
inline constexpr Path DeleteMailLog{2, 12, 4};          // メール送信記録の削除
inline constexpr Path SetErrorLog{2, 12, 5};            // ｴﾗｰ記録の設定
inline constexpr Path DeleteErrorLog{2, 12, 6};         // ｴﾗｰ記録の削除
inline constexpr Path FtpSettings{2, 13, 1};            // FTP
inline constexpr Path ChangeFtp{2, 13, 2};              // FTPの変更

// The members.
inline constexpr Path NetworkSettings{2, 8, 1};         // ネットワーク
inline constexpr Path ChangeMembers{2, 8, 2};           // メンバーの変更・削除
inline constexpr Path ChangeRights{2, 8, 3};            // 使用者制限
inline constexpr Path StampSettings{2, 8, 4};           // 承認印
inline constexpr Path MemberMail{2, 8, 5};              // メール
inline constexpr Path RegisterMember{1, 1};             // メンバー登録
inline constexpr Path ChangeRank{1, 4};                 // ランク
// clang-format on

}
