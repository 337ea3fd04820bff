// Other people's tables: what each of them comes to here, and what the user is told of it.
#include "client_table.h"
#include "document/documents.h"
#include "editor/exchange/clipboard_lines.h"
#include "editor/exchange/pasted_table.h"
#include "editor/exchange/table_text.h"
#include "editor/exchange/table_words.h"
#include "shell/text/number_format.h"
#include "shell/text/text_conversion.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using enum Side;
using testing::HasSubstr;

namespace {

struct Tables : testing::Test, Documents {
    struct Arrived {
        Money total;
        QString lines;    // "name/specification/unit/quantity/price/note", and "=sum" behind a subtotal
        QString choice;   // of several columns
        QString question; // before anything comes in
        QString account;
    };

    enum Choice { First, Last };
    static PastedTable::Choose choosing(Choice choice, QString &asked)
    {
        return [&asked, choice](const QString &question, int choices) {
            asked += question;
            return choice == First ? 1 : choices;
        };
    }

    Arrived paste(const QString &table, Choice choice = Last) const
    {
        const auto document = created(2);
        clsEstData &sheet = document->estm(0);
        QString asked;
        const PastedTable pasted(table, sheet, 1, choosing(choice, asked));
        EXPECT_EQ(pasted.lines().put(*document, 0, 1), LineRack::Done);
        QStringList lines;
        for (int line = 1; line <= sheet.numEnd(); ++line) {
            const SideCells &it = sheet.line(line).side.estimate;
            lines += QStringList{it.name, it.form, it.unit, it.peace.text(), it.price.text(), it.note}.join(u'/');
            if (sheet.kind(line).showsSum())
                lines.last() += '=' + generalText(sheet.MidleAmount(line, Estimate));
        }
        EXPECT_EQ(document->Account(), Recalculation::Consistent);
        return {document->Total(Estimate), lines.join(u'|'), asked, pasted.question(sheet, 1),
                pasted.account(sheet, 1)};
    }

    static QString table(QString rows) { return rows.replace(u'|', "\r\n").replace(u'/', u'\t'); }
};

}

// Of several columns the last is chosen.
TEST_F(Tables, ComeToWhatTheySay)
{
    // clang-format off
    const struct { const char *rows; int total; const char *question; } cases[] = {
        {"名称/金額|防水/1,394,000|小計/1,394,000|値引/94,000|値引後金額/1,300,000|消費税/130,000|総合計/1,430,000|", 1300000, ""},
        {"///今回見積//前回見積/|名称/数量/単位/単価/金額/単価/金額|足場/320/㎡/1,100/352,000/980/313,600|外壁/280/㎡/2,300/644,000/2,150/602,000|", 915600, "金額の列が2つ"},
        {"部位/仕様/数量/単位/単価/金額|外壁南面/シリコン/86/㎡/2,300/197,800|計/////197,800|", 197800, ""},
        {"名称/金額|外構/300|　門/200|　塀/100|合計/300|", 300, ""},
        {"項目/金額|直接工事費/12,480,000|共通仮設費/748,800|純工事費/13,228,800|現場管理費/2,771,200|工事価格/16,000,000|消費税/1,600,000|", 16000000, ""},
        {"名称/数量/単位/単価/金額//名称/数量/単位/単価/金額|足場/320/㎡/1,100/352,000//外壁/2/式/10/20|", 352020, "合計はありません"},
        {"防水工事/////1,280,000|シーリング/////114,000|小計/////1,394,000|出精値引/////94,000|値引後金額/////1,300,000|消費税/////130,000|総合計/////1,430,000|", 1300000, "見出しがない"},
        {"名称/金額|a/1,533,400|計/1,533,400|税抜合計/1,500,000|消費税/150,000|合計/1,650,000|", 1533400, "表の「合計」は 1,650,000円"},
        {"名称/金額|a/1,394,000|小計/1,394,000|特別価格/1,300,000|", 1394000, "表の「特別価格」は 1,300,000円"},
        {"名称/数量/単位/単価/金額|a/2/式//1,394,000|小計////1,394,000|お値引き/1/式//94,000|", 1300000, "表の「小計」は 1,394,000円"},
        {"名称/数量/単位/単価/金額|a/2/個/500,000/1,000,000|///小計/1,000,000|///諸経費/80,000|///値引/-26,000|///合計/1,054,000|", 1054000, ""},
        {"名称/金額//名称/金額|屋根/1,000//キッチン/800|外壁/200//浴室/900|", 2900, "4行"},
        {"数量/単価|330㎡/1100|280㎡/2300|", 1007000, ""},
        {"/名称/数量/単位//単価/金額|①/足場/5/㎡//200/1,000|", 1000, ""},
        {"階/室名/名称/数量/単位/単価/金額|1F/玄関/床/2/㎡/500/1,000|||||||", 1000, ""},
        {"メーカー/型番/品名/数量/単価/金額|T社/4901/便器/2/500/1,000|||||||", 1000, ""},
        {"名称/数量/単位/新単価/旧単価|a/2/個/500/400|", 800, "単価の列が2つ"},
        {"項目/金額/小計|a/100/|b/200/300|c/50/50|合計/350/350|", 350, ""},
        {"キッチン/////1,000,000/|ユニットバス/////700,000/30%|洗面台/////150,000/|", 1850000, "合計はありません"},
        {"キッチン/////1,000,000/|/////700,000/30%|洗面台/////150,000/|/////150,000/0.0%|", 1150000, "合計はありません"},
        {"名称/規格/単位/数量/単価/金額|足場//㎡/120/1,850-/222,000-|運搬費//式/1//¥85,000-|養生//㎡/58/420/24,360|", 331360, "合計はありません"},
        {"仮設工事//式/1/300,000/300,000|設計/////500,000|時計/////1,000|", 801000, "合計はありません"},
        {"名称/金額|解体工事/400,000|外構工事/600,000|本体工事/1,000,000|", 2000000, "合計はありません"},
        {"内装工事/////1,000,000|諸経費/////100,000/10%|", 1100000, "合計はありません"},
        {"a//式/1/100/100|b//㎡/3/40/120|", 220, ""},
        {"a//式/1/100/100|b//式/1/40/40|", 140, ""},
        {"a//㎡/2/100/200|内 外壁//㎡/3/40/120|合計/////320|", 320, ""},
        {"あ/////100,000|い/////200,000|う/////300,000|", 600000, "合計はありません"},
        {"a//個/2/500/1,000|b//個/1/100/100|小計/////1,100|c//式//200/200|内装工事 計//式/1/200/200|合計/////1,300|", 1300, ""},
        {"a//個/2/500/1,000|消費税(10%)/////100|合計（税込）/////1,100|", 1000, ""},
        {"a//個/3/10/30|計/////40|", 30, "表の「計」は 40円"},
        {"諸経費//式/10%/1,000,000/100,000|諸経費//％/0.1/1,000,000/100,000|諸経費///10/1,000,000/100,000|", 300000, "合計はありません"},
        {"a//個/1.5/333/500|", 499, ""},
        {"プランA|a//個/2/500/1,000|プランB|b//個/1/700/700|", 1700, ""},
        {"a//個/2/500/1,000|合計/////1,000|内、労務費/////400|", 1000, ""},
        {"外構//式/1//別途|b//個/2/5/10|", 10, ""},
        {"撤去///3/見積による/500|", 500, ""},
        {"名称/単位/数量|便所/式/2|小屋/式/1|税込合計|", 0, ""},
        {"a//個///300|b///2//100|c//ヶ所/一式/50/50|", 450, "合計はありません"},
        {"御見積金額//¥1,100/（税込）//|合計金額//1,100/円//|名称/規格/数量/単位/単価/金額|a//1/一式/1,000/1,000|", 1000, "税込"},
        {"工種/種別/単位/数量/単価/金額|土工//式/1//600|/掘削/m3/2/200/400|/残土/m3/1/200/200|計/////600|舗装//式/1/300/300|/砕石/m3/3/100/300|直接工事費//式/1//900|共通仮設費//式/1//100|工事価格//式/1//1,000|", 1000, ""},
        {"名称/単位/数量/材料費//労務費//金額|///単価/金額/単価/金額/|砕石/m3/50/2,000/100,000/1,000/50,000/150,000|", 150000, ""},
        {"名称/金額|外構/300|　門/200|　塀/100|", 600, "合計はありません"},
        {"値引/////(5,000)|b//個/2//(300)|c//式/1/-/¥-|", -5000, ""},
        {"名称/仕様/数量/単位/単価/金額|階段//1/基/900/900|/内訳 鋼材////(300)|/　めっき////(600)|手摺//2/m/100/200|合計/////1,100|", 1100, ""},
        {"名称/単位/契約数量/実施数量/増減数量/契約単価/増減金額|壁/m/10/12/2/500/1,000|床/m/20/15/▲5/100/▲500|", 500, "合計はありません"},
        {"/御見積金額///900|/値引き///▲100|No./品名/数量/単価/金額|/足場/4/200/800|/養生/2/100/200|", 1000, "合計はありません"},
        {"a//m3/2/700,000/1,400,000|b//式/1//1,081,329|合計/////2,481,329|改め/////2,480,000|", 2481329, "表の「改め」は 2,480,000円"},
        {"a//m3/2/700,000/1,400,000|b//式/1//1,081,329|工事価格(千円未満切捨て)/////2,481,000|消費税/////248,100|合計/////2,729,100|", 2481329, "表の「合計」は 2,729,100円"},
        {"側溝工//式/1//1,481,329|安全費//式/1//200,000|合計/////1,681,329|明細1 側溝工|U字溝//m/2/500,000/1,000,000|蓋//枚/3/160,443/481,329|計/////1,481,329|", 1681329, "表の「計」は 1,481,329円"},
        {"土工|掘削//m3/2/100/200|残土//m3/3/100/300|土工計/////500|擁壁工|型枠//㎡/4/100/400|擁壁工計/////400|(合計)/////900|", 900, ""},
        {"a//個/2/50/100|頁計/////100|次頁へ繰越/////100|前頁より繰越/////100|b//個/3/29/87|頁計/////87|累計/////187|", 187, ""},
        {"前頁より繰越/////100|b//個/3/29/87|累計/////187|", 87, "表の「累計」は 187円"},
        {"型枠//枚/10/21,100/211,000|手間//人/4/25,000/100,000|計/////311,000|1枚当り/////31,100|", 311000, ""},
        {"掘削//m3/(120)/1,000/(120,000)|//m3/130/1,000/130,000|残土//m3/(140)/1,000/(140,000)|残土//m3/149.1/1,000/149,100|計/////(260,000)|/////279,100|", 279100, ""},
        {"掘削//m3/(3)/100/(300)|残土//m3/5/100/500|", 500, ""},
        {"掘削//m3/(3)/100/(300)|残土//m3/5/100/500|計/////200|", 500, "表の「計」は 200円"},
        {"a//個/3/10/30|合計/////40|", 30, "表の「合計」は 40円"},
        {"a//個/2/500/1,000|税込金額/////1,100|", 1000, "表の「税込金額」は 1,100円"},
        {"望遠鏡//台/1/50,000/50,000|水準計//台/1/50,000/50,000|", 100000, ""},
        {"A棟 合計/////300|B棟 合計/////500|総合計/////800|", 800, "見出しがない"},
        {"砕石//m2/250/45,000/112,500|", 112500, ""},
        {"名称/金額|外壁/600,000|軒天/400,000|（うち法定福利費）/(52,300)|", 1000000, "合計はありません"},
        {"名称/金額|材工共/1,000,000|内 材料費/(400,000)|うち労務費/600,000|参考　足場/120,000|B案/300,000|内装工事/50,000|内・外部足場/20,000|改修工事/30,000|", 1400000, "合計はありません"},
        {"外壁//式/1//600,000|軒天//式/1//400,000|小計/////1,000,000|諸経費10%（税抜）/////100,000|合計（税抜）/////1,100,000|消費税/////110,000|合計/////1,210,000|", 1100000, "見出しがない"},
        {"名称/数量/材料単価/材料金額/労務単価/労務金額/合計|壁/100/1,000/100,000/3,000/300,000/400,000|床/50/2,000/100,000/1,000/50,000/150,000|", 550000, "合計はありません"},
        {"名称/単位/数量//単価/金額|//変更前/変更後//|壁/㎡/10/12/500/6,000|床/㎡/20/20/100/2,000|", 8000, "合計はありません"},
        {"名称/単位/当初数量/変更数量/増減/単価|壁/㎡/10/12/2/500|", 6000, "数量の列が2つ"},
        {"名称/単位/数量///単価/金額|//母屋/離れ/計//|屋根/㎡/3/4/7/500/3,500|床/㎡/2//2/100/200|合計//////3,700|", 3700, ""},
        {"名称/数量/単位/A案//B案/|///単価/金額/単価/金額|外壁/3/㎡/10/30/20/60|軒天/2/㎡/10/20/20/40|計////50//100|差額//////50|", 100, "金額の列が2つ"},
        {"足場//式/1//500|【A案】|シリコン//㎡/2/100/200|A案 合計（共通+A）/////700|【B案】|フッ素//㎡/2/150/300|B案 合計（共通+B）/////800|", 1000, "表の「B案 合計（共通+B）」は 800円"},
        {"名称/1F/2F/計/単位/単価|壁/3/4/7/㎡/500|床/2/1/3/㎡/100|", 3800, ""},
        {"名称/数量/単位/単価（千円）/金額（千円）|外構/2/式/1.5/3|", 3000, "千円"},
        {"///（単位：千円）|名称/数量/単位/金額|外構/1/式/4,850|", 4850000, "千円"},
        {"仮設工事/1/式/120,000|塗装工事/1/式/180,000|合計///300,000|", 300000, "見出しがない"},
        {"仮設工事/120,000|塗装工事/180,000|", 300000, "合計はありません"},
        {"外壁塗装/300/㎡/2,000/600,000|軒天/80/㎡/5,000/400,000|", 1000000, "合計はありません"},
        {"外壁塗装/水性/300/㎡/600,000|軒天/〃/80/㎡/400,000|計////1,000,000|", 1000000, "見出しがない"},
        {"参考 足場/////70,000|外壁//㎡/10/100/1,000|", 1000, ""},
        {"合計/////430,000|撤去工事//式/1//80,000|造作//台/2/150,000/300,000|運搬費//式/1//50,000|", 430000, ""},
        {"屋根//㎡/10/100/1,000|合計/////1,000|【オプション】|雪止め//ｍ/7/100/700|雨樋//ｍ/4/100/400|オプション計/////1,100|", 2100, "表の「オプション計」は 1,100円"},
        {"防水//㎡/10/500/5,000|小　　計/////5,000|消　費　税/////500|合　　計/////5,500|", 5000, ""},
        {"外壁洗浄/180㎡/250/45,000|打替/12.6m/1,000/12,600|足場/一式//165,000|///222,600|", 222600, ""},
        {"工種/契約金額/前回まで/今回出来高/残金額|足場/1,200/600/360/240|塗装/3,400/0/1,020/2,380|合計/4,600/600/1,380/2,620|", 2620, "金額の列が3つ"},
        {"名称/数量/単位/単価/金額|解体/1/式/5,000/5,000|ブロック塀撤去/24/m/6,500/(156,000)|整地/10/㎡/900/9,000|合計////14,000|", 14000, ""},
        {"品名/品番/単価/数量/金額|洋風便器/CS230/53,900/6/323,400|手洗器/L-A35/13,475/4/53,900|///小計/377,300|///消費税(10%)/37,730|///総合計/415,030|", 377300, ""},
        {"名称/数量/単位/材料費//労務費//合計|///単価/金額/単価/金額/|ケーブル/860/ｍ/185/159,100/210/180,600/339,700|スイッチ/31/個/350/10,850/1,500/46,500/57,350|試験調整費/1/式///65,000/65,000/65,000|計////169,950//292,100/462,050|", 462050, ""},
        {"床材//㎡/9,800//42/411,600|接着剤//缶/5,400//6/32,400|運搬//回/15,000//2/30,000|", 474000, "合計はありません"},
        {"階/室名/面積(㎡)/床|1F/玄関ホール/12.42/磁器質タイル|/事務室/86.3/タイルカーペット|/会議室/32.15/〃|/湯沸室/5.8/長尺塩ビシート|/男子便所/9.6/〃|/女子便所/10.2/〃|2F/食堂/64.7/〃|", 218, "合計はありません"},
        {"工事名/金額/坪当り金額|足場/209,304/4,025|養生/9,170/176|", 218474, "合計はありません"},
        {"名称/数量/単位/金額/前年金額|足場/1/式/209,304/200,000|養生/1/式/9,170/9,000|", 209000, "金額の列が2つ"},
        {"工事名/見積額/構成比|足場/209,304/9.1%|養生/9,170/0.4%|", 218474, "合計はありません"},
        {"工事名/税抜/消費税/税込|足場/200,000/20,000/220,000|養生/9,000/900/9,900|", 209000, "合計はありません"},
        {"名称/数/@/摘要|足場/3/200/x|養生/4/100/y|", 1000, ""},
        {"名称/前回単価/数量/@|足場/210/3/200|養生/90/4/100|", 1000, "単価の列が2つ"},
        {"名称/金額/構成比|足場/209,304/9.1%|養生/9,170/0.4%|", 218474, "合計はありません"},
        {"工事名/見積金額/比率(%)|足場/209,304/9.1|養生/9,170/0.4|合計/218,474/100|", 218474, ""},
        {"工事名/金額/坪単価|足場/209,304/4,025|養生/9,170/176|", 218474, "合計はありません"},
        {"名称/数量/単位/金額/㎡単価|足場/1/式/209,304/1,224|養生/1/式/9,170/53|", 218474, "合計はありません"},
        {"A棟 一式/////500,000|計/////500,000|B棟 一式/////500,000|計/////500,000|合計/////1,000,000|", 1000000, "見出しがない"},
        {"名称/数量/単位/単価/金額|a/10/日/100/1,000|諸経費/1/式/10%/100|人工/2/人/3/60|合計////1,160|", 1160, ""},
        {"名称/金額|A棟 一式/500|小計/500|B棟 一式/500|小計/500|", 1000, "表の「小計」は 500円"},
        {"名称/金額|仮設/100|足場/200|計/300|運搬/300|", 600, "表の「計」は 300円"},
        {"名称/金額|土工/300|養生/300|計/300|擁壁工/900|型枠/500|手間/400|計/900|", 1200, "表の「計」は 900円"},
        {"外壁//////1,000|軒天//////400|合計//////1,400|", 1400, "見出しがない"},
        {"外壁/1,000/////|軒天/400/////|合計/1,400/////|", 1400, "見出しがない"},
        {"名称/金額|防水/300|防水計/300|土工/900|直接工事費計/1,200|仮設費/100|諸経費/200|", 1500, "表の「直接工事費計」は 1,200円"},
        {"名称/金額|契約金額/500|既請求額/300|", 800, "合計はありません"},
        {"名称/数量/単価|ビス/100/50|送料//3,000|合計//8,000|", 5000, "表の「合計」は 8,000円"},
        {"名称/数量/単価|ビス/100/50|合計//5,000|消費税//500|税込合計//5,500|", 5000, ""},
        {"名称/金額|塗装/1,100|合計/1,100|（うち消費税/100）|", 1100, "うち消費税"},
        {"名称/金額|塗装/1,100|合計/1,100|※消費税込みです。|", 1100, "税込"},
        {"御見積金額/1,100/（税込）||名称/金額|塗装/1,000|合計/1,000|", 1000, "税込"},
        {"品名/数量/単価/金額|塗料/2/500/1,000|茶/1/100/100|10%対象///1,000|消費税///100|8%対象（軽減税率）///100|消費税///8|合計///1,208|", 1100, ""},
        {"名称/金額（万円）|塗装/350|合計/350|", 350, "万円"},
        {"名称/数量/仕入単価/仕入金額/売単価/売価|便器/5/60/300/80/400|合計///300//400|", 400, "金額の列が2つ"},
        {"名称/数量/単位/原価/見積|解体/50/㎡/300/400|処分/10/m3/70/100|合計///370/500|", 500, ""},
        {"費目/金額|直接工事費/8,250|共通仮設費/660|純工事費/8,910|諸経費/2,590|工事価格/11,500|消費税相当額/1,150|請負工事費/12,650|", 11500, ""},
        {"内装工事///350,000///|電気工事///180,000///|", 530000, "1 数量 0\r2 金額 530,000"},
        {"内装工事////350,000//|電気工事////180,000//|合計////530,000//|", 530000, "見出しがない"},
        {"仮設工事//式/350,000///|電気工事//式/180,000///|", 530000, "2 金額 530,000"},
        {"掘削//㎡/350///|運搬//式/1///|", 0, ""},
        {"a//個/2/50/100/|小計/////100/|小計//////|3//個/4/50/200/|", 300, "表の「小計」は 100円"},
        {"名称/数量/金額/名称/数量/金額|足場/2/100/雨樋/3/100|合計//100/合計//100|", 200, "表の「合計」は 100円"},
    };
    // clang-format on
    for (const auto &[rows, total, question] : cases) {
        SCOPED_TRACE(rows);
        const Arrived arrived = paste(table(rows));
        EXPECT_EQ(arrived.total, total) << arrived.lines.toStdString();
        const QString asked = arrived.choice + arrived.question;
        if (*question)
            EXPECT_THAT(asked.toStdString(), HasSubstr(question));
        else
            EXPECT_EQ(asked, "");
    }
}

TEST_F(Tables, AreToldNoAmountThatTheyNeverHad)
{
    const Arrived arrived = paste(table("名称/数量/単位/単価/金額|a/1.5/個/333/|b/1/個/100/|"));
    EXPECT_EQ(arrived.question + arrived.account, "2行 599円が入りました");
    EXPECT_EQ(
        paste(table("名称/数量/単位/単価/金額|足場/43.7/㎡/3,850/168,000|養生/2/㎡/50/100|合計////168,100|")).account,
        "3行 168,100円が入りました（表の「合計」と同じ）　金額に合わせて変えた単価：足場 3,850");
}

TEST_F(Tables, PutEachColumnWhereItBelongs)
{
    // clang-format off
    const struct { const char *rows, *lines; } cases[] = {
        {"数量書///////||工種/種別/細別/規格/単位/数量/摘要|土工//////|/(1) 根切//深さ 2m/m3/12/注|//機械掘削//m3/8/|/小計|||",
         "土工///0/0/|(1) 根切/深さ 2m/m3/12/0/注|機械掘削//m3/8/0/|小計///0/0/=0"},
        {"No./名称・規格/W/H/数量/単位/図番/変更数量/備考|1/扉/900/2000/3/枚/A-1/4/x|Ⅱ 外構///////|", "扉/900 2000/枚/3/0/A-1 x|Ⅱ 外構///0/0/"},
        {"タイル//㎡/1.05/3200|モルタル//m3/0.02/15000|手間//人工/0.12/22000|", "タイル//㎡/1.05/3200/|モルタル//m3/0.02/15000/|手間//人工/0.12/22000/"},
        {"工種/種別/単位/数量|土工/根切/m3/2|", "土工/根切/m3/2/0/"},
        {"名称/数量//見積//備考|///単価/金額/|壁/3/㎡/10/30/x|", "壁//㎡/3/10/x"},
        {"柱/本/2|名称/単位/数量|梁/本/4|名称/単位/数量|床/㎡/5|", "柱//本/2/0/|梁//本/4/0/|床//㎡/5/0/"},
        {"土工|柱/本/2|計||名称/単位/数量|梁/本/4|", "土工///0/0/|柱//本/2/0/|計///0/0/=0|///0/0/|梁//本/4/0/"},
        {"a//㎡/1/5/|b//〃/2/5/|小計/////15|c//同上/3/5/|", "a//㎡/1/5/|b//㎡/2/5/|小計///0/0/=15|c//㎡/3/5/"},
        {"No./品名/数量/単位/単価|1/a/2/個/5|2////|3////|/////|/////|/b/1/個/5|/////|", "a//個/2/5/|///0/0/|///0/0/|///0/0/|///0/0/|b//個/1/5/"},
        {"名称/単位/数量|水準計/台/1|計/台/1|", "水準計//台/1/0/|計//台/1/0/"},
        {"'=a//個/1|", "=a//個/1/0/"},
        {"1/幹線/165/300/m/49,500|2/コンセント/1,480/38/個/56,240|", "幹線//m/300/165/|コンセント//個/38/1480/"},
        {"1/足場架払い/12/面/15,000/180,000|2/洗浄/240/㎡/200/48,000|", "足場架払い//面/12/15000/|洗浄//㎡/240/200/"},
        {"作業内容/人工/日当/小計|大工/12/25,000/300,000|左官/4/23,000/92,000|", "大工///12/25000/|左官///4/23000/"},
        {"掘削/W-1/m3/(120)/10/(1,200)|///130/10/1,300|", "掘削/W-1/m3/130/10/"},
        {"名称/金額|足場/100/税別|", "足場//式/1/100/税別"},
        {"No./名称/数量/単位/材料費//労務費//金額|////単価/金額/単価/金額/|1/砕石/50/m3/2,000/100,000/1,000/50,000/150,000|", "砕石//m3/50/3000/"},
        {"品番/長さ/数量/単位/単価/金額|4901/900/12/本/850/10,200|", "4901/900/本/12/850/"},
        {"商品/数量/単価/金額|台所/2/900/1,800|", "台所///2/900/"},
        {"名称/数量/単位|施工後||清掃/1/式|撤去後/1/式|", "施工後///0/0/|///0/0/|清掃//式/1/0/|撤去後//式/1/0/"},
        {"土工|掘削//m3/2|小計|運搬//式/1|工事価格|消費税|工事費|", "土工///0/0/|掘削//m3/2/0/|小計///0/0/=0|運搬//式/1/0/|工事価格///0/0/=0|消費税///0/0/|工事費///0/0/"},
        {"名称/数量/単位/単価/金額|内　部　足　場/320/㎡|小計/1/式|頁計|名称/数量/単位/単価/金額|内 足場/5/㎡|(うち労務費)/1/式",
         "内　部　足　場//㎡/320/0/|小計///0/0/=0|頁計///0/0/|内 足場//㎡/5/0/|(うち労務費)///0/0/"},
        {"/工事内容/数量/単位/単価/金額|1/塗装 白/2/㎡/50/100|2/床/3/㎡/10/30|", "塗装 白//㎡/2/50/|床//㎡/3/10/"},
        {"項/作業内容/数量/単位/単価/金額|7/塗装/2/㎡/50/100|9/床/3/㎡/10/30|", "塗装//㎡/2/50/|床//㎡/3/10/"},
        {"名称/等級/数量/単価/金額|床板/特一/12枚/4,200/50,400|幅木/一等/6本/1,300/7,800|塗装/白/1式/8,000/8,000|合計////66,200|",
         "床板/特一/枚/12/4200/|幅木/一等/本/6/1300/|塗装/白/式/1/8000/|合計///0/0/=66200"},
        {"名称/規格/設計//単価|//数量/単位/（円）|仮設工事|足場//2/㎡|", "仮設工事///0/0/|足場//㎡/2/0/"},
        {"名称/数量/単位/見積|///単価|足場/2/㎡/|", "足場//㎡/2/0/"},
        {"部位/数量/単位/単価|外壁///|足場/2/㎡/|", "外壁///0/0/|足場//㎡/2/0/"},
        {"大工/300,000/|左官/200,000/|諸経費/40,000/8%|合計/540,000/|", "大工//式/1/300000/|左官//式/1/200000/|諸経費//式/1/40000/8%|合計///0/0/=540000"},
    };
    // clang-format on
    for (const auto &[rows, lines] : cases)
        EXPECT_EQ(paste(table(rows), First).lines.toStdString(), lines) << rows;
    EXPECT_THAT(paste(table(cases[1].rows)).account.toStdString(), HasSubstr("数量"));
}

TEST_F(Tables, GiveEachPartItsOwnFigures)
{
    // clang-format off
    const struct { const char *rows, *amounts, *remark; } cases[] = {
        {"名称/単位/単価/１０１号室/102 号室|足場/本/10/3/4|養生/本/20//5|", "30 40|0 100", ""},
        {"名称/単位/単価/102号室//101号室/|///数量/金額/数量/金額|足場/本/10/4/40/3/30|養生/本/20/5/100//|", "30 40|0 100", ""},
        {"名称/単位/101号室//102号室//合計/|//数量/金額/数量/金額/数量/金額|足場/本/3/30/4/40/7/70|養生/本///5/100/5/100|合計///30//140//170|", "30 40|0 100", ""},
        {"名称/単位/101号室 数量/101号室 金額/102号室 数量/102号室 金額/単価|足場/本/3/30/4/40/10|諸経費/％/5/2/5/2/|", "30 40|2 2", ""},
        {"名称/単位/単価/数量(101号室)/数量(102号室)|足場/本/10/3/4|", "30 40", ""},
        {"名称/単位/単価/101号室数量/102号室数量|足場/本/10/3/4|", "30 40", ""},
        {"名称/単位/単価/101号室数量|足場/本/10/3|", "30 0", ""},
        {"名称/単位/101号室///102号室//|//数量/単価/金額(円)/数量/単価/金額(円)|足場/本/3/10/30/4/10/40|", "30 40", ""},
        {"名称/単位/101号室//102号室/|//数量/金額/数量/金額|足場/本/3/30/4/80|", "47 62", "足場「80」"},
        {"名称/単位/単価/101号室//102号室/|///数量/金額/数量/金額|足場/本/333/1.5/499/1.5/499|", "499 499", ""},
        {"名称/単位/単価/1階/|///101号室/102号室|足場/本/10/3/4|", "30 40", ""},
        {"名称/単位/101号室/102号室/合計/単価/金額|足場/本/3/4/7/10/70|養生/本//5/5/20/100|合計//////170|", "30 40|0 100", ""},
        {"名称/単位/101号室/102号室/計/単価/金額|足場/本/3/4/7/10/70|仮設/式/1/1/2/50/100|清掃/式//1/1//80|運搬/式///1//60|", "30 40|50 50|0 80|0 0", "計算に入らない欄：運搬「60」"},
        {"名称/単位/101号室/102号室/単価/金額|足場/本/3/4/10/70|養生/本//5/20/100|", "30 40|0 100", ""},
        {"工事名/101号室/102号室/計|足場工事/30/40/70|養生工事//100/100|", "30 40|0 100", ""},
        {"名称/単位/101号室/102号室/11号室/計/単価/金額|足場/本/3/4/1/8/10/80|", "30 40", "列：11号室"},
        {"名称/規格/単位/単価/101/102|足場/x/本/10/3/4|", "0 0", "列：101、102"},
        {"名称/単位/単価/201号室数量/202号室数量/金額|足場/本/10/3/4/70|", "0 70", "列：201号室数量"},
        {"名称/単位/1F/2F/計/単価/金額|足場/本/3/4/7/10/70|", "0 70", "列：1F、2F"},
        {"工事名/1F/2F/計|足場/30/40/70|", "0 70", "列：1F、2F"},
        {"名称/単位/1F/2F/単価/金額|足場/本/3/4/10/70|養生/本//5/20/100|", "0 70|0 100", "列：1F、2F"},
        {"名称/単位/数量/単価/金額|足場/本/4/10/40|", "0 40", ""},
        {"名称/W/H/単位/数量/単価/金額|扉/900/2000/枚/4/10/40|", "0 40", ""},
        {"名称/単位/数量/変更数量/単価|足場/本/3/4/10|", "0 40", "数量の列が2つ"},
    };
    // clang-format on
    for (const auto &[rows, amounts, remark] : cases) {
        SCOPED_TRACE(rows);
        const auto document = created(2);
        RandomEdits::addParts(*document, 1, 2);
        clsEstData &head = document->estm(document->estm(0).son(1)), &sheet = document->estm(head.son(1));
        for (const int room : {1, 2})
            head.Name(room, Estimate, QString("10%1号室").arg(room));
        sheet.Bpos(2);
        QString asked;
        const PastedTable pasted(table(rows), sheet, 1, choosing(Last, asked));
        EXPECT_EQ(pasted.lines().put(*document, sheet.id, 1), LineRack::Done);
        QStringList arrived;
        for (int line = 1; line <= pasted.lines().count(); ++line)
            arrived += sheet.Data(line, {DataColumn::Amount, 1}, Estimate).text() + ' ' +
                       sheet.Data(line, {DataColumn::Amount, 2}, Estimate).text();
        EXPECT_EQ(arrived.join('|').toStdString(), amounts);
        EXPECT_EQ(sheet.Data(1, {DataColumn::Price, 2}, Estimate),
                  sheet.Data(1, {DataColumn::Price, sheet.Unit(1, Estimate) == "本" ? 1 : 2}, Estimate));
        EXPECT_THAT((asked + pasted.question(sheet, 1) + pasted.account(sheet, 1)).toStdString(), HasSubstr(remark));
    }
}

TEST_F(Tables, CountInTheHigherSumsBelowThem)
{
    const auto document = created(2);
    clsEstData &sheet = document->estm(0);
    for (const char *rows : {"名称/金額|a/5|小計/5|b/6|小計/6|工事費計/11|", "名称/金額|c/7|小計/7|d/1|小計/1|合計/8|"})
        EXPECT_EQ(PastedTable(table(rows), sheet, 1, {}).lines().put(*document, 0, 1), LineRack::Done);
    EXPECT_EQ(sheet.Name(sheet.numEnd(), Estimate), "工事費計");
    EXPECT_EQ(sheet.MidleAmount(sheet.numEnd(), Estimate), 19);
}

TEST_F(Tables, KeepAFeeAShareOfTheLinesThatItIsAShareOf)
{
    // clang-format off
    const struct { const char *fee; int whenDearer; } cases[] = {
        {"諸経費/8%/式/1//792", 21600},       {"諸経費（8％）///1//792", 21600}, {"諸経費//%/8/9,900/792", 21600},
        {"諸経費//式/1//792/直工の8%", 21600}, {"諸経費/8%/式/1//800", 20800},    {"諸経費//式/1//792", 20792},
        {"諸経費/8%/式/1//793", 21600}, // rounded up
        {"b//個/1/100/100|小計/////100|諸経費/8%/式/1//800", 21708}, // of both sums
        {"b//個/1/100/100|中計/////10,000|c//個/1/100/100|小計/////100|諸経費/8%/式/1//800", 21808},
        {"b//個/1/100/100|小計/////100|c//個/1/50/50|小計/////50|諸経費/8%/式/1//12", 20162}, // of some of them
    };
    // clang-format on
    for (const auto &[fee, whenDearer] : cases) {
        SCOPED_TRACE(fee);
        const auto document = created(2);
        clsEstData &sheet = document->estm(0);
        const PastedTable pasted(table(QString("a//個/10/990/9,900|小計/////9,900|%1|").arg(fee)), sheet, 1, {});
        EXPECT_EQ(pasted.lines().put(*document, 0, 1), LineRack::Done);
        const QString account = pasted.account(sheet, 1);
        sheet.price(1, Estimate, 2000);
        document->Account();
        EXPECT_EQ(document->Total(Estimate), whenDearer);
        EXPECT_EQ(account.contains("小計に連動しない率：諸経費"), whenDearer < 21000 && QString(fee).contains(u'%'));
    }
}

namespace {

// A table as some firm writes it, and what it comes to.
class WrittenTable {
public:
    explicit WrittenTable(unsigned seed) : random(seed)
    {
        layout = layouts[size_t(below(int(layouts.size())))];
        const int most = below(4) == 0 ? 600 : 60;
        if (!layout.headings.isEmpty())
            writeTitle();
        for (int count = 10 + below(most - 9); count > 0;) {
            Money section;
            const int lines = std::min(1 + below(12), count);
            write({.name = QString("%1 仮設工事").arg(count)});
            for (int line = 0; line < lines; ++line)
                section += writeItem();
            if (below(3) > 0)
                write({.name = oneOf({"小計", "小　計", "仮設工事 計", "計"}), .amount = section});
            worth += section;
            count -= lines;
            if (count > 0 && below(8) == 0) // the next page
                text += layout.headings;
        }
        if (below(2) == 0)
            write({.name = "合計", .amount = worth});
        if (below(3) == 0) {
            write({.name = "消費税", .amount = trunc(worth / 10)});
            write({.name = "合計（税込）", .amount = worth + trunc(worth / 10)});
        }
    }

    QString text;
    Money worth;

private:
    struct Row {
        QString name, specification, unit, quantity;
        std::optional<Money> price, amount;
    };
    struct Layout {
        QString headings;
        const char
            *cells; // n name, s specification, u unit, q quantity, p price, a amount, x another number, - nothing
    };

    int below(int count) { return std::uniform_int_distribution(0, count - 1)(random); }
    QString oneOf(const QStringList &texts) { return texts[below(int(texts.size()))]; }
    bool has(char cell) const { return QByteArrayView(layout.cells).contains(cell); }

    void writeTitle()
    {
        for (const char *row : {"工事数量内訳書\t\t\r\n", "工事名称\t第一小学校\t\t\t見積金額\t\r\n", "\t\t\t\t\t\r\n"})
            if (below(2) == 0)
                text += row;
        text += layout.headings;
    }

    QString written(Money amount)
    {
        const Money size = abs(amount);
        const QString digits = below(3) ? format(size, "#,##0") : generalText(size);
        if (amount < 0)
            return oneOf({"-%1", "▲%1", "△ %1", "(%1)", "−%1", "▲¥%1-"}).arg(digits);
        const QString plain =
            oneOf({"%1", "%1", "%1", "¥%1", "%1-", "¥%1-", "%1円", "%1.-", "%1円也", "%1※", "%1(税別)", " %1 "})
                .arg(digits);
        return below(8) ? plain : basQuillon::A2Z(plain);
    }

    Money writeItem()
    {
        const Money price = 10 * (1 + below(5000));
        switch (below(has('q') ? 10 : 2)) {
        case 0: return writeSum({.name = "値引"}, -price);
        case 1: return writeSum({.name = oneOf({"設計", "時計", "運搬費"})}, price * 10);
        case 2: return writeSum({.name = "運搬費", .unit = "式", .quantity = oneOf({"", "1", "一式", "1式"})}, price);
        case 3: return writeSum({.name = "足場", .quantity = oneOf({"一式", "1式", "１式", "1 式"})}, price);
        case 4: {
            const int rate = 1 + below(20);
            const Row way = oneOf({"a", "b", "c"}) == "a" ? Row{.unit = "％", .quantity = QString::number(rate)}
                            : below(2)                    ? Row{.unit = "式", .quantity = QString("%1%").arg(rate)}
                                                          : Row{.quantity = QString("%1%").arg(rate)};
            return writeProduct({.name = "諸経費", .unit = way.unit, .quantity = way.quantity}, price * 100,
                                price * rate);
        }
        default: {
            const Money quantity = Money(1 + below(400)) / 2;
            const QString digits = generalText(quantity), unit = oneOf({"㎡", "ｍ", "本", "箇所", "m3"});
            Row row{.name = "土工", .specification = oneOf({"", "W-1200"}), .unit = unit, .quantity = digits};
            if (below(6) == 0)
                row = {.name = "土工", .quantity = digits + unit};
            return writeProduct(row, price, quantity * price);
        }
        }
    }

    Money writeSum(Row row, Money amount)
    {
        row.amount = amount;
        if (!has('a') || below(2))
            row.price = amount;
        if (!has('a') && row.unit.isEmpty() && row.quantity.isEmpty())
            row.quantity = "1";
        write(row);
        return amount;
    }

    Money writeProduct(Row row, Money price, Money amount)
    {
        row.price = price;
        row.amount = amount;
        write(row);
        return amount;
    }

    void write(const Row &row)
    {
        QStringList cells;
        for (const char cell : QByteArrayView(layout.cells))
            switch (cell) {
            case 'n': cells += row.name; break;
            case 's': cells += row.specification; break;
            case 'u': cells += row.unit; break;
            case 'q': cells += row.quantity; break;
            case 'p': cells += row.price ? written(*row.price) : ""; break;
            case 'a': cells += row.amount ? written(*row.amount) : ""; break;
            case 'x': cells += row.quantity.isEmpty() ? "" : "12"; break;
            default: cells += "";
            }
        text += cells.join(u'\t') + "\r\n";
    }

    static inline const std::vector<Layout> layouts{
        {"", "nsuqpa-"},
        {"", "nsqupa-"},
        {"名称\t規格\t単位\t数量\t単価\t金額\t備考\r\n", "nsuqpa-"},
        {"名　称\t摘　要\t数　量\t単 位\t単価（円）\t金額（円）\t備　考\r\n", "nsqupa-"},
        {"No.\t品名・規格\t数量\t単位\t単価\t金額\r\n", "xnqupa"},
        {"工種\t種別\t細別\t規格\t単位\t数量\t単価\t金額\t摘要\r\n", "--nsuqpa-"},
        {"名称・規格\t単位\t図番\t数量\t変更数量\t単価\t金額\r\n", "nuxqxpa"},
        {"名称\t規格\t単位\t数量\t金額\r\n", "nsuqa"},
        {"名称\t規格\t単位\t数量\t単価\r\n", "nsuqp"},
        {"項目\t金額\r\n", "na"},
        {"名称\t規格\t単位\t数量\t見積\t\t備考\r\n\t\t\t\t単価\t金額\t\r\n", "nsuqpa-"},
        {"費目・工種・施工名称など\t\t数量\t\t単価\t金額\r\n", "n-qupa"},
    };

    std::mt19937 random;
    Layout layout;
};

}

TEST_F(Tables, ArriveWithTheirSumHoweverTheyAreWritten)
{
    for (unsigned seed = 1; seed <= 60 && !HasFailure(); ++seed) {
        const WrittenTable table(seed);
        const Arrived arrived = paste(table.text);
        EXPECT_EQ(arrived.total, table.worth)
            << "seed " << seed << "\n"
            << table.text.toStdString() << (arrived.question + arrived.account).toStdString();
    }
}

namespace {

// A tender with all the sums that somebody may write into it: below sections and pages, in a summary above or below,
// rounded, less a discount, and with the tax. Other prices may stand beside its own.
class Tender {
public:
    explicit Tender(unsigned seed)
        : random(seed), hasRoundFigures(below(3) == 0), rowsOfPage(below(3) ? 0 : 3 + below(6))
    {
        const QString summary = oneOf({"", "", "above", "below", "heads"});
        const QString sum = oneOf({"小計", "計", "%1計", "(小計)", "[計]", "%1 計", "材料計", "%1合わせて", ""});
        std::vector<Section> sections(size_t(1 + below(7)));
        for (size_t at = 0; at < sections.size(); ++at) {
            sections[at] = writtenSection(
                QStringList{"土工", "擁壁工", "側溝工", "舗装工", "安全費", "仮設", "植栽"}[qsizetype(at)]);
            worth += sections[at].sum;
        }
        const auto summarize = [&] {
            for (const Section &section : sections)
                write(section.name, section.sum);
            write(oneOf({"合計", "計", "総計"}), worth);
        };
        if (summary == "above")
            summarize();
        for (const Section &section : sections) {
            if (summary == "heads")
                write(section.name, section.sum);
            else if (!summary.isEmpty() || below(4))
                text += section.name + "\t\r\n";
            for (const Line &line : section.lines)
                writeLine(line);
            if (!sum.isEmpty())
                write(sum.contains("%1") ? sum.arg(section.name) : sum, section.sum);
        }
        if (summary == "below")
            summarize();
        else if (below(3))
            writeEnd();
        if (below(3) == 0)
            addOtherPrices();
    }

    QString text;
    Money worth;
    Money asked; // 0: what it is worth

private:
    struct Line {
        QString cells;
        Money worth;
    };
    struct Section {
        QString name;
        std::vector<Line> lines;
        Money sum;
    };

    int below(int count) { return std::uniform_int_distribution(0, count - 1)(random); }
    QString oneOf(const QStringList &texts) { return texts[below(int(texts.size()))]; }
    void write(const QString &name, Money amount) { text += name + "\t\t\t\t\t" + format(amount, "#,##0") + "\r\n"; }

    Section writtenSection(const QString &name)
    {
        Section section{name, {}, {}};
        for (int count = 1 + below(7); count > 0; --count) {
            const int quantity = 2 + below(400), price = hasRoundFigures ? 100000 * (1 + below(9)) : 101 + below(2000);
            const bool isMeasured = below(3) > 0;
            const Money amount = price * (isMeasured ? quantity : hasRoundFigures ? 1 : 100);
            const QString cells = isMeasured ? QString("掘削\t\tm3\t%1\t%2\t").arg(quantity).arg(price)
                                             : oneOf({"運搬費", "養生"}) + "\t\t式\t1\t\t";
            section.lines.push_back({cells, amount});
            section.sum += amount;
        }
        return section;
    }

    void writeLine(const Line &line)
    {
        text += line.cells + generalText(line.worth) + "\r\n";
        page += line.worth;
        carried += line.worth;
        if (rowsOfPage == 0 || ++rows % rowsOfPage > 0)
            return;
        write("頁計", std::exchange(page, Money()));
        if (below(2))
            return write("累計", carried);
        write("次頁へ繰越", carried);
        write("前頁より繰越", carried);
    }

    // those of last year, or what the firm pays itself
    void addOtherPrices()
    {
        QStringList rows = text.split("\r\n");
        for (QString &row : rows) {
            const QStringList cells = row.split(u'\t');
            for (const int figure : {4, 5})
                if (const QString cell = cells.value(figure); !cells.value(5).isEmpty())
                    row +=
                        '\t' + (cell.isEmpty() ? cell : generalText(trunc(figureIn(cell).value_or(Money()) * 4 / 5)));
        }
        text = "\t\t\t\t" + oneOf({"見積", "今回見積", "変更後"}) + "\t\t" + oneOf({"原価", "前回見積", "変更前"}) +
               "\t\r\n名称\t規格\t単位\t数量\t単価\t金額\t単価\t金額\r\n" + rows.join("\r\n");
    }

    void writeEnd()
    {
        write(oneOf({"合計", "合　計", "総計", "直接工事費", "計", "御見積金額"}), worth);
        if (below(3) == 0) {
            const Money costs = 1000 * (1 + below(500));
            write("諸経費", costs);
            worth += costs;
            write(oneOf({"工事価格", "合計"}), worth);
        }
        if (below(4) == 0) { // It is less also without a minus.
            const Money less = 1000 * (1 + below(50));
            write(oneOf({"出精値引", "お値引き", "減額"}), oneOf({"-", "+"}) == "-" ? -less : less);
            worth -= less;
            write(oneOf({"値引後金額", "差引金額", "再計", "税抜合計"}), worth);
        }
        Money due = worth;
        if (below(3) == 0) {
            due = trunc(worth / 1000) * 1000;
            asked = due;
            write(oneOf({"改め", "工事価格(千円未満切捨て)", "工事価格", "出精価格"}), due);
        }
        if (below(2)) {
            write(oneOf({"消費税", "消費税(10%)", "税 10%"}), trunc(due / 10));
            write(oneOf({"合計（税込）", "税込金額", "総額"}), due + trunc(due / 10));
        }
    }

    std::mt19937 random;
    bool hasRoundFigures;
    int rowsOfPage;
    int rows = 0;
    Money page, carried;
};

}

TEST_F(Tables, CountNoSumInSilence)
{
    int right = 0;
    constexpr int tenders = 1300;
    for (unsigned seed = 1; seed <= tenders && !HasFailure(); ++seed) {
        const Tender tender(seed);
        const Arrived arrived = paste(tender.text, First);
        const bool isTold = !arrived.question.isEmpty() || arrived.account.contains("」は ");
        const bool isRight = arrived.total == tender.worth && (!tender.asked || tender.asked == tender.worth);
        EXPECT_TRUE(isRight || isTold) << "seed " << seed << ": " << arrived.total.number() << " for "
                                       << tender.worth.number() << "\n"
                                       << tender.text.toStdString()
                                       << (arrived.question + arrived.account).toStdString();
        right += arrived.total == tender.worth;
    }
    EXPECT_GT(right, tenders * 7 / 10);
}

TEST_F(Tables, GoOnSummingUpTheSameLinesWhenPricesCome)
{
    for (unsigned seed = 1; seed <= 400 && !HasFailure(); ++seed) {
        const ClientTable table(seed);
        const auto document = created(2);
        clsEstData &sheet = document->estm(0);
        QString asked;
        const PastedTable pasted(table.text, sheet, 1, choosing(Last, asked));
        EXPECT_EQ(pasted.lines().put(*document, 0, 1), LineRack::Done);
        const QString remarks = pasted.account(sheet, 1);
        if (!asked.isEmpty()) // Nobody knows whether it has prices or amounts.
            continue;
        auto item = table.items.begin();
        auto sum = table.sums.begin();
        for (int line = 1; line <= sheet.numEnd(); ++line) {
            if (basQuillon::IsBlankZero(sheet.peace(line, Estimate)) || item == table.items.end())
                continue;
            if (basQuillon::IsBlankZero(sheet.price(line, Estimate)))
                sheet.price(line, Estimate, item->price);
            ++item;
        }
        EXPECT_EQ(document->Account(), Recalculation::Consistent);
        const std::string shown = "seed " + std::to_string(seed) + "\n" + (table.text + remarks).toStdString();
        EXPECT_EQ(document->Total(Estimate), table.worth(0, table.items.size())) << shown;
        for (int line = 1; line <= sheet.numEnd(); ++line) {
            if (!sheet.kind(line).showsSum())
                continue;
            while (sum != table.sums.end() && sum->name != sheet.Name(line, Estimate))
                EXPECT_THAT(remarks.toStdString(), HasSubstr((sum++)->name.toStdString())) << shown;
            ASSERT_NE(sum, table.sums.end()) << shown;
            EXPECT_EQ(sheet.MidleAmount(line, Estimate), table.worth(sum->first, sum->end))
                << sum->name.toStdString() << shown;
            ++sum;
        }
        for (; sum != table.sums.end(); ++sum)
            EXPECT_THAT(remarks.toStdString(), HasSubstr(sum->name.toStdString())) << shown;
    }
}

// As after a way through a spreadsheet or a second program, which know nothing but the text.
TEST_F(Tables, BringLinesBackThatWereCopiedHere)
{
    for (unsigned seed = 1; seed <= 60 && !HasFailure(); ++seed) {
        const auto document = created(2);
        clsEstData &sheet = document->estm(0);
        RandomEdits edits(seed);
        edits.edit(*document, 60);
        for (int line = 4; line <= sheet.numEnd(); line += 5) {
            document->rack.insert(0, line, 1);
            sheet.MidleTotal(line, 1);
            sheet.Name(line, Estimate, "小計");
        }
        clsEstMdi view{.nephew = 0, .gk = seed % 2 == 0};
        const QString text =
            ClipboardLines::write(*document, view, 1, sheet.numEnd(), ClipboardLines::Formulas::Calculated);
        // A client's sheet multiplies quantities by prices.
        Money products, amounts;
        for (const QStringList &row : view.gk ? QList<QStringList>() : TableText::rows(text))
            if (const auto quantity = figureIn(row[3]); quantity && row[2] != "％") {
                products += floor(*quantity * figureIn(row[4]).value_or(Money()));
                amounts += figureIn(row[5]).value_or(Money());
            }
        EXPECT_EQ(products, amounts) << text.toStdString();
        const Arrived arrived = paste(text, First);
        EXPECT_EQ(arrived.total, document->Total(Estimate))
            << "seed " << seed << "\n"
            << text.toStdString() << arrived.lines.toStdString() << (arrived.question + arrived.account).toStdString();
    }
}
