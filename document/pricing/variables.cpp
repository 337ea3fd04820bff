#include "variables.h"

#include "rates.h"
#include "document/data/clsEstimate.h"
#include "shell/core/company.h"
#include "shell/text/calculator.h"

#include <QSet>

namespace basEstimate {

// Operator texts of old documents never calculate.
static QString marked(const QString &text)
{
    return text.startsWith(u'*') || text.startsWith(u'/') ? text + "旧形式" : text;
}

static bool isPlain(const Value &cell)
{
    const QString text = cell.text();
    return !cell.isText() || text.isEmpty() || text.startsWith(u'=') || isNumeric(text);
}

void getVar(const QString &cell, QStringList &names)
{
    static const QStringList words{"NET", "IF", "IIF", "TOTAL", "SELECT", "CHOOSE"};
    if (isPlain(cell))
        return;
    QString name;
    for (const QChar c : marked(cell) + u' ') {
        const bool letter = c == u'_' || c.unicode() > 127 || (c >= u'A' && c <= u'Z') || (c >= u'a' && c <= u'z');
        if (letter || (!name.isEmpty() && c >= u'0' && c <= u'9')) {
            name += c;
            continue;
        }
        if (!name.isEmpty() && !words.contains(name, Qt::CaseInsensitive) && !names.contains(name, Qt::CaseInsensitive))
            names += name;
        name.clear();
    }
}

QStringList VarList(clsEstimate &document)
{
    QStringList names;
    document.flags.Esc = false;
    const auto walk = [&](auto &self, int id) -> void {
        const clsEstData &sheet = document.estm(id);
        for (int line = 1; line <= sheet.numEnd() && !document.flags.Esc; ++line) {
            if (line <= sheet.lastWithSheet())
                if (const int below = document.LinePush(id, line); below > 0)
                    self(self, below);
            for (const Side side : bothSides)
                for (const auto kind : {DataColumn::Price, DataColumn::Kind::Quantity})
                    for (const DataColumn column : sheet.valueColumns(line, side, kind))
                        getVar(sheet.Data(line, column, side).text(), names);
        }
    };
    walk(walk, 0);
    return names;
}

static bool replaceName(QString &text, const QString &name, const QString &value)
{
    bool found = false;
    for (qsizetype at = 0; (at = text.indexOf(name, at)) >= 0;) {
        const bool alone = basQuillon::isVariable(text, int(at) + 1, int(name.size()));
        if (alone)
            text.replace(at, name.size(), value);
        at += alone ? value.size() : name.size();
        found = found || alone;
    }
    return found;
}

std::optional<Money> accReplace(const Company &company, const Value &cell, const Variables &table,
                                std::optional<Money> net)
{
    if (isPlain(cell))
        return {};
    QString text = cell.text().toUpper();
    bool found = net && replaceName(text, "NET", generalText(*net));
    text = marked(text);
    for (const auto &[name, value] : table)
        if (!name.isEmpty())
            found = replaceName(text, name.toUpper(), value.isEmpty() ? "0" : value) || found;
    if (!found)
        return {};
    for (qsizetype at = 0; (at = text.indexOf("CHOOSE(", at)) >= 0;) {
        if (!basQuillon::isVariable(text, int(at) + 1, 6)) {
            at += 7;
            continue;
        }
        const QString arguments = basQuillon::GetInParenthesis(text, int(at) + 7);
        const QString chosen = basQuillon::ChooseCalc(arguments);
        text.replace(at, arguments.size() + 8, chosen);
        at += chosen.size();
    }
    const Money result = basQuillon::CalcCy(text);
    return company.RateTable.value(1).text().isEmpty() ? result : round(company, result);
}

int applyVariables(const Company &company, clsEstimate &document, const Variables &table)
{
    return document.Account([&](clsEstData &sheet, int line, Side side, const std::vector<Money> &above) {
        for (const auto kind : {DataColumn::Quantity, DataColumn::Price})
            for (const DataColumn column : sheet.valueColumns(line, side, kind)) {
                const Money net = above[size_t(column.part)];
                if (const auto value = accReplace(company, sheet.Data(line, column, side), table, net))
                    sheet.Data(line, column, side, *value);
            }
    });
}

}
