// A table as clients and subcontractors write it, with or without headings and prices, and what each of its sums takes
// in.
#pragma once

#include "editor/exchange/table_words.h"
#include "platform/values/value.h"

#include <map>
#include <QStringList>
#include <random>

class ClientTable {
public:
    struct Item {
        QString name;
        Money quantity, price;
        Money worth() const { return quantity * price; }
    };
    struct Sum {
        QString name;
        size_t first, end; // of the items
    };

    explicit ClientTable(unsigned seed) : random(seed), hasPrices(below(3) > 0), hasRoundPrices(below(4) == 0)
    {
        chooseColumns();
        writeSections(1 + below(5));
        for (int fees = below(3); fees > 0; --fees)
            writeItem(fees == 1 ? "諸経費" : "共通仮設費", IsLumpSum);
        mayLeaveRow();
        if (below(4))
            writeSum(oneOf({"合計", "合　計", "総合計", "工事価格", "総　計"}), 0);
        if (hasPrices && below(3) == 0) {
            const Money tax = trunc(worth(0, items.size()) / 10);
            write({{'n', oneOf({"消費税", "消費税（10%）", "消費税等"})}, {'a', written(tax)}});
            write({{'n', oneOf({"税込合計", "合計（税込）"})}, {'a', written(worth(0, items.size()) + tax)}});
        }
    }

    Money worth(size_t first, size_t end) const
    {
        Money sum;
        for (size_t at = first; at < end; ++at)
            sum += items[at].worth();
        return sum;
    }

    std::vector<Item> items;
    std::vector<Sum> sums;
    QString text;

private:
    using Cells = std::map<char, QString>; // n name, s specification, u unit, q quantity, p price, a amount, o number
    enum Way { IsMeasured, IsLumpSum };

    int below(int count) { return std::uniform_int_distribution(0, count - 1)(random); }
    QString oneOf(const QStringList &texts) { return texts[below(int(texts.size()))]; }
    QString written(Money amount) { return below(3) ? format(amount, "#,##0") : generalText(amount); }

    void chooseColumns()
    {
        static const std::map<char, QStringList> headings{{'n', {"名称", "名　称", "品名", "工種", "項目"}},
                                                          {'s', {"規格", "仕様", "内容", "形状寸法"}},
                                                          {'u', {"単位", "単 位"}},
                                                          {'q', {"数量", "数　量"}},
                                                          {'p', {"単価", "単価（円）", "単　価"}},
                                                          {'a', {"金額", "金　額", "金額（円）"}},
                                                          {'r', {"備考", "摘要"}},
                                                          {'o', {"No.", "番号"}}};
        if (below(3) == 0) { // without headings
            columns = hasPrices
                          ? oneOf({"nsuqpar", "nsqupar", "nqupa", "nuqpa", "nsqupa", "nquap", "nqua", "nqup", "na"})
                          : oneOf({"nsuq", "nsqu", "nqu", "nuq", "nsuqpar"});
            return;
        }
        columns = "suqpar";
        std::shuffle(columns.begin(), columns.end(), random);
        columns.insert(below(2) ? 0 : below(7), 'n');
        if (below(4) == 0)
            columns.prepend('o');
        Cells row;
        for (const auto &[column, texts] : headings)
            row[column] = oneOf(texts);
        write(row);
    }

    void writeSections(int count)
    {
        static const QStringList names{"防水工事", "塗装工事", "土工", "内装工事", "外構工事"};
        const bool hasTitles = below(4) > 0, hasSums = below(4) > 0;
        const QString sum = oneOf({"小計", "小　計", "計", "【小計】", "%1計", "%1　計"});
        for (const QString &name : names.first(count)) {
            const size_t first = items.size();
            if (hasTitles)
                write({{'n', oneOf({"%1", "【%1】"}).arg(name)}});
            for (int lines = 1 + below(6); lines > 0; --lines)
                writeItem(oneOf({"掘削", "残土処分", "足場", "養生", "塗膜防水", "金物"}),
                          below(4) ? IsMeasured : IsLumpSum);
            mayLeaveRow();
            if (hasSums)
                writeSum(sum.contains("%1") ? sum.arg(name) : sum, first);
        }
        if (count > 1 && below(2))
            writeSum(oneOf({"直接工事費計", "直接工事費　計", "直接工事費合計"}), 0);
    }

    void writeItem(const QString &name, Way way)
    {
        const bool isLumpSum = way == IsLumpSum;
        const Money quantity = isLumpSum ? Money(1) : Money(2 + below(800)) / (1 + below(2));
        const Money price = (hasRoundPrices ? 1000 * (1 + below(90)) : 10 * (11 + below(4000))) * (isLumpSum ? 20 : 1);
        items.push_back({name, quantity, price});
        write({{'n', name},
               {'s', oneOf({"", "", "W-1200", "t=50"})},
               {'u', isLumpSum ? "式" : oneOf({"㎡", "ｍ", "本", "箇所", "m3", "台"})},
               {'q', generalText(quantity)},
               {'p', written(price)},
               {'a', written(quantity * price)},
               {'o', QString::number(items.size())}});
    }

    void writeSum(const QString &name, size_t first)
    {
        sums.push_back({name, first, items.size()});
        write({{'n', name}, {'a', written(worth(first, items.size()))}});
        mayLeaveRow();
    }

    void mayLeaveRow()
    {
        if (below(3) == 0)
            write({});
    }

    void write(const Cells &row)
    {
        QStringList cells;
        for (const QChar column : columns) {
            const bool isMoney = column == u'p' || column == u'a';
            const auto cell = row.find(column.toLatin1());
            cells += cell == row.end() || (isMoney && !hasPrices && !items.empty()) ? QString() : cell->second;
        }
        text += cells.join(u'\t') + "\r\n";
    }

    std::mt19937 random;
    bool hasPrices, hasRoundPrices;
    QString columns;
};

// A client's list without prices, on pages with sums of their own, and the column of prices that a subcontractor has
// filled in there.
class UnpricedList {
public:
    enum Headings { InOneRow, MergedOverTwo, InSecondRow }; // 単価, on each page

    explicit UnpricedList(unsigned seed, Headings kind = InOneRow) : random(seed), headings(kind)
    {
        hasSums = below(3) > 0;
        hasUnits = below(4) > 0;
        pricedOfTen = oneOf({"10", "9", "7", "3"}).toInt();
        const int rowsOfPage = below(4) ? 4 + below(25) : 1000, sections = 1 + below(6);
        const bool repeatsTitle = below(3) == 0;
        title = {oneOf({"", "", "仮設工事 内訳書"}), oneOf({"", "㈱三宅建設", "2026年5月1日", "御見積金額"})};
        for (int rows = below(3); rows > 0; --rows)
            write(oneOf({"", "工事名 本町ビル"}), "", "", oneOf({"", "令和8年5月1日", "㈱三宅建設"}));
        write(title.first(), "", "", title.last());
        writeHeadings();
        for (int section = 1; section <= sections; ++section) {
            if (below(4))
                write(QString("%1 塗装工事").arg(section));
            for (int items = 1 + below(12); items > 0; --items) {
                writeItem();
                if (++rowsHere < rowsOfPage)
                    continue;
                rowsHere = 0;
                writeSum(oneOf({"頁計", "次頁へ繰越", "小計", "頁計"}));
                if (repeatsTitle)
                    write(title.first(), "", "", title.last());
                writeHeadings();
            }
            if (below(4) == 0)
                write("");
            if (hasSums)
                writeSum(oneOf({"小計", "計", "小　計", "塗装工事計"}));
            if (below(4) == 0)
                write("");
        }
        if (below(4))
            writeSum(oneOf({"合計", "工事価格", "総合計"}));
        if (below(3) == 0) {
            write("消費税");
            write("税込合計");
        }
    }

    QString text, prices;
    Money worth;
    int itemsBefore = 0; // the first price
    qsizetype firstPrice = 0;

private:
    int below(int count) { return std::uniform_int_distribution(0, count - 1)(random); }
    QString oneOf(const QStringList &texts) { return texts[below(int(texts.size()))]; }

    void write(const QString &name, const QString &quantity = {}, const QString &unit = {}, const QString &price = {})
    {
        text += name + "\t\t" + quantity + '\t' + unit + '\t' + (figureIn(price) ? QString() : price) + "\t\r\n";
        prices += price + "\r\n";
    }

    void writeHeadings()
    {
        switch (headings) {
        case InOneRow: return write("名称", "数量", "単位", "単価");
        case MergedOverTwo: write("名称", "設計", "", "単価"); return write("", "数量", "単位", "");
        case InSecondRow: write("名称", "数量", "単位", "材料費"); return write("", "", "", "単価");
        }
    }

    void writeSum(const QString &name) { below(6) ? write(name) : write(name, "1", "式"); }

    void writeItem()
    {
        const QString name =
            oneOf({"外壁塗装", "内　部　足　場", "運搬費", "養生", "内　装　工　事", "土工", "シーリング", "外部足場"});
        const int quantity = below(4) ? 2 + below(500) : 1, price = 10 * (1 + below(5000));
        const bool isPriced = below(10) < pricedOfTen;
        firstPrice = isPriced && !worth ? prices.size() : firstPrice;
        worth += isPriced ? Money(quantity) * price : Money();
        itemsBefore += !worth;
        write(name, QString::number(quantity), hasUnits ? quantity == 1 ? "式" : oneOf({"㎡", "ｍ", "本"}) : "",
              isPriced ? format(Money(price), "#,##0") : QString());
    }

    std::mt19937 random;
    Headings headings;
    QStringList title;
    int pricedOfTen = 10, rowsHere = 0;
    bool hasSums = false, hasUnits = false;
};
