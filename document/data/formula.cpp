#include "formula.h"

#include "clsEstimate.h"
#include "shell/text/calculator.h"
#include "shell/text/number_format.h"

#include <QRegularExpression>

static bool isFormula(const Value &value)
{
    return value.isText() && value.text().startsWith(u'=');
}

struct Formula::Call {
    Cell from;
    std::optional<Side> side; // There is none when the argument that chooses it says something else.
    QString arguments;
};

// The compiler refuses a row that leaves something open.
#pragma GCC diagnostic error "-Wmissing-field-initializers"

std::span<const Formula::Function> Formula::functions()
{
    using enum Function::Reads;
    // clang-format off
    static constexpr Function inTheirOrder[] = {
        {"TOTAL(", WholeDocument, 0,                 &Formula::documentTotal},
        {"FACE(",  WholeDocument, Function::ownSide, &Formula::coverField},
        {"ITEM(",  OwnSheet,      0,                 &Formula::sheetTotal},
        {"RL(",    OtherCells,    2,                 &Formula::reference},
    };
    // clang-format on
    return inTheirOrder;
}

// A pattern for the calls with such arguments. A function for which there is none of them does not count.
template<class F> static QString calls(F argumentsOf)
{
    QStringList patterns;
    for (const Formula::Function &each : Formula::functions())
        if (const QString arguments = argumentsOf(each); !arguments.isNull())
            patterns += QRegularExpression::escape(each.name) + arguments;
    return "(?i)" + patterns.join(u'|');
}

bool Formula::refers(const Value &cell)
{
    static const QRegularExpression call(calls([](const Function &) { return ""; }));
    return isFormula(cell) && cell.text().contains(call);
}

bool Formula::readsTotals(const Value &cell)
{
    static const QRegularExpression call(
        calls([](const Function &it) { return it.reads == it.OtherCells ? nullptr : ""; }));
    return isFormula(cell) && cell.text().contains(call);
}

bool Formula::readsCosts(const Value &cell)
{
    // Whatever might come to name that side counts: a call inside another, or one whose result completes a name.
    const auto mayChoose = [](const Function &it) {
        const QString arguments = R"((([^,)]*,){%1}(?! *0? *(\)|$))|[^()]*\())";
        return it.side == it.ownSide ? QString() : arguments.arg(it.side);
    };
    static const QRegularExpression call(calls(mayChoose) + R"(|\) *[A-Z(])");
    return isFormula(cell) && cell.text().contains(call);
}

bool Formula::countsAllParts(const Value &cell)
{
    const auto ofAll = [](const Function &it) {
        return it.reads == it.OwnSheet ? "" : it.reads == it.OtherCells ? R"([^,)]*, *[3-5] *[,)])" : nullptr;
    };
    static const QRegularExpression call(calls(ofAll));
    return isFormula(cell) && cell.text().contains(call);
}

// A single factor tells no more than the figures that it leads from and to: "=RL(-1,5)*0.1".
bool Formula::mayTellCost(const Value &cell)
{
    static const QRegularExpression call(calls([](const Function &) { return R"([^()]*\))"; })),
        rounding(R"(,[^,()]*\)|# *\d+)"), factor(R"([*/] *[\d.]+|[\d.]+ *\*)"), digit(R"(\d)");
    QString own = cell.text().remove(call).remove(rounding);
    if (const auto first = factor.match(own); first.hasMatch())
        own.remove(first.capturedStart(), first.capturedLength());
    return isFormula(cell) && (readsCosts(cell) || !refers(cell) || own.contains(digit));
}

Value Formula::value(int line, DataColumn column, Side side)
{
    const Value stored = sheet.Data(line, column, side);
    return isFormula(stored) ? calculated({line, column, side}) : stored;
}

Money Formula::figure(int line, DataColumn column, Side side)
{
    const Value found = value(line, column, side);
    return found.isText() ? toMoney(found.text()).value_or(Money()) : found.money();
}

// No recursion: a formula that meets unknown ones waits for all of them and starts again.
Value Formula::calculated(Cell wanted)
{
    std::vector<Cell> waiting{wanted};
    while (!waiting.empty()) {
        const Cell cell = waiting.back();
        if (known.try_emplace(cell).first->second) { // Others have asked for it as well.
            waiting.pop_back();
            continue;
        }
        needed.clear();
        const Value result = calculate(cell, sheet.Data(cell.line, cell.column, cell.side).text().mid(1));
        if (needed.empty()) {
            known[cell] = sheet.asKept(cell.column, result);
            continue;
        }
        const auto hasBegun = [this](const Cell &each) { return known.contains(each); };
        if (std::ranges::none_of(needed, hasBegun)) {
            waiting.insert(waiting.end(), needed.begin(), needed.end());
            continue;
        }
        for (const Cell &circle : waiting)
            if (hasBegun(circle) && !known[circle])
                known[circle] = Value();
        waiting.clear();
        tellCircle();
    }
    return *known[wanted];
}

void Formula::tellCircle()
{
    if (!std::exchange(told, true) && sheet.father && !sheet.father->flags.EndlessNomsg)
        sheet.father->messages->tell("式が循環参照しているため計算不能です", "計算式", Messages::Critical);
}

// A line's amount follows from its own quantity and price.
bool Formula::isMadeFrom(const Cell &cell, const Cell &factor)
{
    const auto kind = factor.column.kind;
    return cell.line == factor.line && cell.side == factor.side && cell.column.kind == DataColumn::Amount &&
           (kind == DataColumn::Quantity || kind == DataColumn::Price) &&
           (cell.column.part == 0 || cell.column.part == factor.column.part);
}

// Puts the value of every NAME(arguments) in its place, from left to right.
template<class F> static void resolve(QString &text, QLatin1String name, F valueOf)
{
    for (qsizetype at = 0; (at = text.indexOf(name, at, Qt::CaseInsensitive)) >= 0;) {
        const qsizetype open = at + name.size(), close = text.indexOf(u')', open);
        if (close < 0 && name != "RL(")
            return text.clear();
        const QString value = valueOf(text.mid(open, close < 0 ? -1 : close - open).trimmed());
        text.replace(at, close < 0 ? text.size() - at : close + 1 - at, value);
        at += value.size();
    }
}

// What stands between the brackets of the first ROUND is all that counts.
static std::optional<QString> toRound(const QString &text)
{
    const QString name = "ROUND(";
    const qsizetype at = text.indexOf(name, 0, Qt::CaseInsensitive);
    if (at < 0)
        return {};
    return text.mid(at).contains(u')') ? basQuillon::GetInParenthesis(text, int(at + name.size())) : "";
}

QString Formula::unreadable(const Value &cell)
{
    if (!isFormula(cell))
        return {};
    static const QRegularExpression argument(R"(^[-+#\d, ]*$)"),
        word(R"([^-+*/#^(),\s]*[^-+*/#^(),\s\d.][^-+*/#^(),\s]*)");
    const QString formula = cell.text().mid(1);
    QString text = formula, unknown;
    for (const Function &each : functions())
        resolve(text, QLatin1String(each.name), [&](const QString &arguments) {
            if (!argument.match(arguments).hasMatch())
                unknown = arguments;
            return QString("1");
        });
    if (const auto rounded = toRound(text))
        text = rounded->section(u',', 0, 0);
    if (unknown.isEmpty() && basQuillon::canCalculate(text))
        return {};
    if (const auto found = word.match(unknown.isEmpty() ? text : unknown); found.hasMatch())
        return found.captured();
    return formula;
}

// Halves go up; places counts the power of ten of the step.
static Money rounded(Money money, int places)
{
    if (places <= -4)
        return money;
    if (places > 14)
        return {};
    qint64 step = 1;
    for (int place = -4; place < places; ++place)
        step *= 10;
    const qint64 raw = money.raw(), rest = ((raw % step) + step) % step;
    return Money::ofRaw(raw - rest + (rest * 2 >= step ? step : 0));
}

// Stored formulas rely on it: a first argument is 0 or 1 and nothing else, while a later one may be any number.
static std::optional<Side> sideIn(const QString &arguments, int index, Side own)
{
    const QString text = index > 0 ? arguments.section(u',', index, index).trimmed() : arguments;
    if (index < 0 || text.isEmpty())
        return own;
    const int number = basQuillon::ToInteger(text);
    const bool isSide = (number == 0 || number == 1) && (index > 0 || text == QString::number(number));
    return isSide ? std::optional(Side(number)) : std::nullopt;
}

Value Formula::calculate(Cell cell, QString text)
{
    meetsCircle = false;
    for (const Function &each : functions())
        resolve(text, QLatin1String(each.name), [&](const QString &arguments) {
            const QString value = (this->*each.value)({cell, sideIn(arguments, each.side, cell.side), arguments});
            const bool isNegative = each.reads == Function::OtherCells && value.startsWith(u'-') && isNumeric(value);
            return isNegative ? '(' + value + ')' : value; // Its minus belongs to it, also before a power.
        });
    if (meetsCircle || !needed.empty())
        return {};
    if (const auto arguments = toRound(text)) {
        const qsizetype comma = arguments->indexOf(u',');
        const int places = comma < 0 ? 0 : basQuillon::ToInteger(arguments->mid(comma + 1));
        return rounded(basQuillon::CalcCy(arguments->left(comma)), places);
    }
    return basQuillon::CalcCy(text);
}

QString Formula::documentTotal(const Call &call)
{
    return call.side && sheet.father ? generalText(sheet.father->Total(*call.side)) : QString();
}

QString Formula::coverField(const Call &call)
{
    if (!sheet.father || !isNumeric(call.arguments))
        return {};
    const int field = basQuillon::ToInteger(call.arguments);
    const Cover &cover = sheet.father->cover;
    // A cover text brings figures, and no further references.
    return field == Cover::IssueDate ? cover.issueDate.toString("yyyy/MM/dd") : cover.Face.value(field).remove(u'(');
}

QString Formula::sheetTotal(const Call &call)
{
    return call.side ? generalText(sheet.Total(*call.side)) : QString();
}

QString Formula::reference(const Call &call)
{
    const auto &[from, side, arguments] = call;
    const QStringList given = arguments.split(u',');
    const auto argument = [&](int index, int own) {
        const QString text = given.value(index).trimmed();
        const int number = basQuillon::ToInteger(text);
        return text.isEmpty() ? own : text[0] == u'+' || text[0] == u'-' ? own + number : number;
    };
    const int line = argument(0, from.line), column = argument(1, from.column.number());
    if (line < 1 || line > sheet.numEnd())
        return "0"; // The others of the formula go on.
    if (column < 1 || column > sheet.flEnd(sheet.mLebel()) || !side)
        return QString();
    const Cell cell{line, DataColumn::ofNumber(column), *side};
    if (isMadeFrom(cell, from)) {
        tellCircle();
        meetsCircle = true;
        return QString();
    }
    if ((cell.column == DataColumn::Price || cell.column == DataColumn::Amount) && sheet.kind(line).showsSum())
        return generalText(sheet.MidleAmount(line, cell.side, from.column.part));
    const Value stored = sheet.Data(line, cell.column, cell.side);
    if (!isFormula(stored))
        return stored.text();
    const auto found = known.find(cell);
    if (found == known.end() || !found->second) {
        needed.push_back(cell);
        return {};
    }
    meetsCircle = meetsCircle || found->second->isEmpty();
    return found->second->text();
}
