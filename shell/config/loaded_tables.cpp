#include "loaded_tables.h"

#include "shell/core/company.h"
#include "shell/files/file_names.h"
#include "shell/files/section_files.h"
#include "shell/members/members.h"
#include "shell/text/old_data.h"

#include "platform/values/sjis.h"

namespace basQuillon {

void NameLoad(int book)
try {
    const OnError report;
    const QString section = book > 0 ? QString("会社名(%1)").arg(book) : "会社名";
    QStringList lines;
    if (Exload(WinFileName(), section, lines) < 0 && Exload(MemberFileName(book), "会社名", lines) < 0 &&
        Exload(NameFileName(book), "会社名", lines) < 0)
        Exload(NameFileName(), "会社名", lines);

    constexpr int addressLines = 4;
    company.CompanyData = lines.mid(0, addressLines);
    company.CompanyData.resize(addressLines);
    // Empty values at the end are not stored. Those of the last book must not stand in for them.
    company.CompanyHome = lines.value(4);
    company.MailAddress = lines.value(5);
    company.MailPassword = ScrambleText(lines.value(6), Scramble::Read);
}
catch (const Leave &) {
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
