#include "loaded_tables.h"

#include "shell/core/company.h"
#include "shell/files/file_names.h"
#include "shell/files/section_files.h"
#include "shell/members/members.h"
#include "shell/text/old_data.h"

#include "platform/values/sjis.h"

namespace basQuillon {

static constexpr int addressLines = 4; // the name is the first of them

static QString sectionOf(int book)
{
    return book > 0 ? QString("会社名(%1)").arg(book) : "会社名";
}

// Another company has what was entered for it, and nothing of the first.
static QStringList linesOf(int book)
{
    QStringList lines;
    if (Exload(WinFileName(), sectionOf(book), lines) < 0 &&
        (book > 0 || Exload(MemberFileName(), "会社名", lines) < 0))
        Exload(NameFileName(book), "会社名", lines);
    return lines;
}

QStringList companyOf(int book)
{
    QStringList lines = linesOf(book).mid(0, addressLines);
    lines.resize(addressLines);
    return lines;
}

void NameLoad(int book)
try {
    const OnError report;
    const QStringList lines = linesOf(book);
    company.CompanyData = lines.mid(0, addressLines);
    company.CompanyData.resize(addressLines);
    if (const QString &name = company.CompanyData[0]; !name.isEmpty() && (book == 0 || company.CompanyName.isEmpty()))
        company.CompanyName = name; // The firm itself is named like its first book.
    // Empty values at the end are not stored. Those of the last book must not stand in for them.
    company.CompanyHome = lines.value(4);
    company.MailAddress = lines.value(5);
    company.MailPassword = ScrambleText(lines.value(6), Scramble::Read);
}
catch (const Leave &) {
}

void refreshCompany()
{
    if (File::exists(WinFileName()))
        NameLoad();
}

QStringList companyLines()
{
    QStringList lines = company.CompanyData;
    lines.resize(addressLines);
    return lines + QStringList{company.CompanyHome, company.MailAddress, company.MailPassword};
}

void saveCompany(QStringList seen)
{
    const auto stored = [] {
        QStringList lines = companyLines();
        lines.last() = ScrambleText(lines.last(), Scramble::Store); // differently each time
        return lines;
    };
    const QStringList edited = stored();
    if (seen.last() == company.MailPassword)
        seen.last() = edited.last();
    exSaveEdited(WinFileName(), sectionOf(books.CurBook), seen, edited);
    refreshCompany();
    if (books.CurBook == 0 && WinFileName().compare(NameFileName(), Qt::CaseInsensitive) != 0)
        exSave(NameFileName(), sectionOf(0), stored());
}

static PaymentTerms termsIn(const QString &text, PaymentTerms terms)
{
    qsizetype from = 0;
    for (const auto &[key, value] :
         {std::pair{"締日=", &terms.closingDay}, {"払月=", &terms.month}, {"払日=", &terms.day}}) {
        const qsizetype at = text.indexOf(key, from);
        if (at < 0)
            continue;
        from = at + QString(key).size();
        *value = int(leadingNumber(QStringView(text).mid(from)));
    }
    for (int *day : {&terms.closingDay, &terms.day})
        if (*day < 1 || *day > 31)
            *day = 31;
    return terms;
}

PaymentTerms paymentTerms()
{
    return {company.PayClose, company.PayMonth, company.PayDay};
}

static void use(const PaymentTerms &terms)
{
    company.PayClose = terms.closingDay;
    company.PayMonth = terms.month;
    company.PayDay = terms.day;
}

void PaymentLoad()
{
    QStringList lines;
    Exload(WinFileName(), "[支払方法]", lines);
    use(termsIn(lines.value(0), paymentTerms()));
}

void savePayment(const PaymentTerms &seen, const PaymentTerms &edited)
{
    use(edited);
    if (edited == seen)
        return;
    exChange(WinFileName(), "[支払方法]", [&](QStringList &lines) {
        PaymentTerms terms = termsIn(lines.value(0), seen);
        for (int PaymentTerms::*part : {&PaymentTerms::closingDay, &PaymentTerms::month, &PaymentTerms::day})
            if (edited.*part != seen.*part)
                terms.*part = edited.*part;
        lines = {QString("締日=%1;払月=%2;払日=%3;").arg(terms.closingDay).arg(terms.month).arg(terms.day)};
        use(terms);
    });
}

QStringList builtInUnits()
{
    const QStringList units{"㌃", "kg",  "ＶＡ", "ｹ所", "脚", "組", "件",       "個",   "冊", "式",
                            "寸", "ｾｯﾄ", "台",   "丁",  "坪", "灯", "帖",       "人工", "％", "箱",
                            "㎡", "本",  "枚",   "mm",  "ｍ", "面", "ｍ\uE565", "回",   "㍗", "〃"};
    return {"ｱｲｳｶｷｸｹｺｻｼｽｾﾀﾁﾂﾄﾅﾆﾊﾋﾍﾎﾏﾐﾒﾓﾘﾛﾜﾞ", units.join('\t'), "0"};
}

// The old table has four bytes for each unit, filled up with FF.
static QString unitsOfFields(const QByteArray &fields, qsizetype count)
{
    QStringList units;
    for (qsizetype i = 0; i < count; ++i)
        units.append(nvCnv(fields.mid(4 * i, 4)));
    return units.join('\t');
}

void UnitLoad()
try {
    const OnError report;
    QList<QByteArray> stored;
    QStringList table(3);
    const int last = ExWork("単位", stored);
    if (last >= 1) {
        for (int i = 0; i <= std::min(last, 2); ++i)
            readValue(stored[i], table[i]);
        if (!isNumeric(table[2]) || table[2].isEmpty())
            table[2] = "0";
        if (stored[1].contains('\xFF')) {
            table[1] = unitsOfFields(stored[1], table[0].size());
            exSave(MemberFileName(), "単位", table);
        }
        table[1].replace("\\t", "\t");
    }
    if (table[0].isEmpty() || table[0].startsWith('?') || Sjis::foreign(table[0].left(1)) == 0) {
        table = builtInUnits();
        exSave(MemberFileName(), "単位", table);
    }
    company.UnitTable = table;
}
catch (const Leave &) {
}

}
