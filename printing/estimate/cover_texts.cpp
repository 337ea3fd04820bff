#include "cover_texts.h"

#include "print_run.h"

#include "document/file/approvals.h"
#include "document/file/cover_titles.h"
#include "document/pricing/tax.h"
#include "shell/config/sender.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/text/company_names.h"
#include "shell/text/number_format.h"
#include "shell/text/text_conversion.h"
#include "shell/text/text_parts.h"

#include <QRegularExpression>

using namespace basQuillon;

static std::optional<QString> formatted(const Value &value, const QString &pattern)
{
    QString text;
    return tried([&] { text = format(value, pattern); }) == 0 ? std::optional(text) : std::nullopt;
}

QString FormatWith(const Value &value, const QString &pattern)
{
    if (value.text().isEmpty() || pattern.isEmpty())
        return value.text();
    if (pattern.contains(u'*'))
        return QString(pattern).replace(u'*', value.text());
    const QString text = formatted(value, pattern).value_or(QString());
    return text.isEmpty() ? pattern : text;
}

// What stands between "<" and ">" gives way to its meaning, where it has one.
static QString withTokens(QString text, const std::function<std::optional<QString>(const QString &)> &meaning)
{
    for (qsizetype open = text.indexOf(u'<'); open >= 0;) {
        const qsizetype close = text.indexOf(u'>', open);
        if (close < 0)
            break;
        const std::optional<QString> meant = meaning(text.mid(open + 1, close - open - 1));
        if (meant)
            text.replace(open, close - open + 1, *meant);
        open = text.indexOf(u'<', open + (meant ? meant->size() : 1));
    }
    return text;
}

// English words keep their width.
static QString widened(const QString &date)
{
    static const QRegularExpression word("[A-Za-z]{2}");
    return date.contains(word) ? date : A2Z(date);
}

static Value dateValue(QDate date)
{
    return date.isValid() ? Value(date) : Value("");
}

// What was approved is printed as it was approved, whatever has been paid since.
static Payments printedPayments(const Cover &cover)
{
    const Payments payments = cover.payments();
    return isApproved(cover.permits) ? payments.withReceived(payments.before + cover.givenOut.value_or(payments.paid))
                                     : payments;
}

static QString fieldText(const Cover &cover, int field, const PrintOptions &options)
{
    if (!options.showsTotal() && std::ranges::find(Cover::amounts, field) != Cover::amounts.end())
        return {};
    switch (field) {
    case Cover::Received: return generalText(printedPayments(cover).received());
    case Cover::ThisTime: return generalText(printedPayments(cover).open());
    default: return cover.Face[field];
    }
}

static std::optional<Value> faceToken(const QString &token, const Cover &cover, const PrintOptions &options)
{
    static const QRegularExpression face(R"(^FACE\((\d+)\)$)", QRegularExpression::CaseInsensitiveOption);
    const QRegularExpressionMatch match = face.match(token);
    if (!match.hasMatch() || match.captured(1).toDouble() > Cover::fields)
        return {};
    const int field = match.captured(1).toInt();
    return field == Cover::IssueDate ? dateValue(cover.issueDate) : Value(fieldText(cover, field, options));
}

static std::optional<QString> formatToken(const QString &token, const Cover &cover, const PrintOptions &options)
{
    static const QRegularExpression call(R"(^FORMAT\(([^,]*),(.*)\))", QRegularExpression::CaseInsensitiveOption);
    const QRegularExpressionMatch match = call.match(token);
    if (!match.hasMatch())
        return {};
    const QString subject = match.captured(1).trimmed();
    Value value =
        subject.toUpper() == "TODAY" ? Value(now().date()) : faceToken(subject, cover, options).value_or(subject);
    if (const QString text = value.text(); value.isText() && !text.isEmpty()) {
        if (const std::optional<Money> number = toMoney(text))
            value = *number;
        else if (const std::optional<QDateTime> date = toDate(text))
            value = *date;
    }
    return value.text().isEmpty() ? QString() : formatted(value, match.captured(2));
}

QString ExpandTemplate(const QString &text, const Cover &cover, const PrintOptions &options)
{
    return withTokens(text, [&](const QString &token) -> std::optional<QString> {
        if (const std::optional<Value> field = faceToken(token, cover, options))
            return field->isDate() ? format(*field, "yyyy/mm/dd") : field->text();
        return formatToken(token, cover, options);
    });
}

CoverTexts::CoverTexts(const PrintedDocument &printed, const PrintFormat &chosenForm, const PrintOptions &chosen)
    : source(printed), form(chosenForm), options(chosen), payments(printedPayments(source.document.cover)),
      fieldTitles(basEstimate::GetEstFaceTitle(source.wk, source.book)), taxText(source.Face(Cover::Tax).trimmed())
{
    takeAmounts();
}

CoverTexts::Sums CoverTexts::sums() const
{
    const Money lines = source.document.Total(Side::Estimate);
    const basEstimate::Taxed whole = basEstimate::coverTotal(company, source.document.cover, lines);
    const Money open = payments.open();
    const Money taxed = payments.isShort() ? payments.asked() : open; // The rest has its tax on earlier papers.
    return {.lines = floor(lines),
            .cost = source.document.Total(Side::Cost),
            .total = whole.total,
            .asked = asksForPart() ? open : whole.total,
            .askedTax = asksForPart() ? basEstimate::includedTax(company, taxed, taxText, lines, whole.total)
                                      : whole.total - whole.net};
}

void CoverTexts::takeAmounts()
{
    if (!options.showsAmounts())
        return;
    if (options.costs == CostMode::CostOnly) {
        amount = floor(source.document.Total(Side::Cost));
        return;
    }
    const Sums paper = sums();
    tax = paper.askedTax;
    amount = paper.asked - tax;
}

static bool isPayment(int item)
{
    return item >= FaceItem::WholeAmount && item <= FaceItem::Later;
}

static bool isTaxLine(int item)
{
    return item == FaceItem::Amount || item == FaceItem::Tax;
}

bool CoverTexts::isFigure(int item)
{
    return item == FaceItem::Total || isTaxLine(item) || isPayment(item);
}

bool CoverTexts::isLeftOut(int item) const
{
    if (isTaxLine(item)) // Blank figures keep their labels: they are filled in by hand.
        return taxText.isEmpty() || options.showsCosts() || (!tax && options.showsAmounts());
    if (!isPayment(item))
        return false;
    if (!options.showsTotal())
        return true;
    return !options.showsCosts() && !payments.isInParts();
}

int CoverTexts::fieldOf(int item) const
{
    // clang-format off
    switch (item) {
    case FaceItem::Total:              return Cover::Total;
    case FaceItem::Name:               return Cover::Name;
    case FaceItem::Site:               return Cover::Site;
    case FaceItem::Customer:           return Cover::Customer;
    case FaceItem::CustomerDepartment: return Cover::CustomerDepartment;
    case FaceItem::ExcludedWork:       return Cover::ExcludedWork;
    case FaceItem::Bank:               return Cover::Bank;
    case FaceItem::Validity:           return Cover::Validity;
    case FaceItem::PaymentTerms:       return Cover::PaymentTerms;
    case FaceItem::Remarks:            return Cover::Remarks;
    case FaceItem::PlannedPeriod:      return Cover::PlannedPeriod;
    case FaceItem::Department:         return Cover::Department;
    case FaceItem::PersonInCharge:     return Cover::PersonInCharge;
    case FaceItem::WholeAmount:        return Cover::Total;
    case FaceItem::Received:           return Cover::Received;
    case FaceItem::ThisTime:           return Cover::ThisTime;
    case FaceItem::Later:              return Cover::Later;
    }
    // clang-format on
    const Value mapped = form.FaceTitles.value(item);
    if (item <= FaceItem::standardCount || mapped.isEmpty() || mapped.isText())
        return 0;
    return mapped.number() >= 0 && mapped.number() < Cover::fields ? int(mapped.number()) + 1 : 0;
}

QString CoverTexts::title() const
{
    if (source.SEE)
        return "参 照 見 積 書";
    if (options.comparesCosts())
        return "■■■" + options.titleOf(source) + "■■■";
    if (options.showsCosts())
        return "原 価 計 算 書";
    const QString own = withoutEnd(form.FaceParts[FaceItem::Title].label.Text);
    if (!own.isEmpty() && own != "タイトル")
        return own;
    return source.wk == DocumentKind::Estimate ? "御　見　積　書" : "  請　求　書  ";
}

QString CoverTexts::usualLabel(int item) const
{
    switch (item) {
    case FaceItem::Number: return source.estTitle() + "番号";
    case FaceItem::IssueDate: return "発行日付";
    case FaceItem::Amount: return "工事費";
    case FaceItem::Tax: return "消費税等";
    case FaceItem::Total: // The whole amount stands below, under this field's title.
        if (options.thisTime)
            return "今回" + source.kindWord() + "金額";
        [[fallthrough]];
    default: return fieldTitles.value(fieldOf(item) - 1);
    }
}

QString CoverTexts::label(int item) const
{
    if (item == FaceItem::Title)
        return title();
    if (item == FaceItem::Total && options.costs == CostMode::CostOnly) // What a format calls it means the estimate.
        return "原価金額";
    if (isTaxLine(item) && taxText == "税抜" && !options.showsCosts())
        return item == FaceItem::Amount ? "但し消費税等は含まれておりません" : "";
    if (isLeftOut(item))
        return {};
    if (isPayment(item) && options.showsCosts())
        return costLine(item).label;
    return hasOwnLabel(item) ? form.FaceParts[item].label.Text : usualLabel(item);
}

// Most forms have kept the titles of estimates as their own.
bool CoverTexts::hasOwnLabel(int item) const
{
    const auto own = [this](int each) { return form.FaceParts[each].label.Text; };
    if (!options.userFormat || own(item).isEmpty())
        return false;
    if (item == FaceItem::ThisTime)
        return source.wk == DocumentKind::Estimate || own(item) != "今回見積";
    return item != FaceItem::Total || !options.thisTime || own(item) != own(FaceItem::WholeAmount);
}

// A paper that shows costs has them where the customer's has the payments.
CoverTexts::CostLine CoverTexts::costLine(int item) const
{
    const Money estimate = source.document.Total(Side::Estimate), cost = source.document.Total(Side::Cost);
    switch (item) {
    case FaceItem::WholeAmount: return {source.kindWord() + "金額", floor(estimate)};
    case FaceItem::Received: return {"原価金額", floor(cost)};
    case FaceItem::ThisTime: return {"粗 利 益", floor(estimate) - floor(cost)};
    default: return {"粗利益率", estimate ? Value((estimate - cost).number() / estimate.number()) : Value("***")};
    }
}

Value CoverTexts::payment(int item) const
{
    if (options.showsCosts())
        return costLine(item).figure;
    return item == FaceItem::ThisTime   ? payments.open()
           : item == FaceItem::Received ? payments.received()
           : item == FaceItem::Later    ? payments.later
                                        : payments.total;
}

QString CoverTexts::issueDate() const
{
    const QDate date = source.document.cover.issueDate;
    const bool era = source.document.layout.mnuDateNengo;
    if (date.isValid())
        return format(date, era ? "gggee年m月d日" : "yyyy年m月d日");
    return (era ? format(now().date(), "ggg") : "   ") + "   年   月   日";
}

QString CoverTexts::usualValue(int item) const
{
    const QString yen = R"(\\###,###,###,###.)";
    if (item == FaceItem::Later && options.showsCosts())
        return profitShare(source.document.Total(Side::Estimate), source.document.Total(Side::Cost));
    if (isPayment(item))
        return format(payment(item), "###,###,##0");
    if (item >= FaceItem::Company && item <= FaceItem::Address3)
        return basQuillon::sender().value(item - FaceItem::Company);
    switch (item) {
    case FaceItem::Number: return folders.DiskName[size_t(source.wk)] + QString::number(source.EstNum);
    case FaceItem::IssueDate: return A2Z(issueDate());
    case FaceItem::Total: // Without a sum there is room for one in handwriting.
        return amount || (asksForPart() && options.showsAmounts()) ? A2Z(format(amount + tax, R"(\\###,###,##0※)"))
                                                                   : "\\          ※";
    case FaceItem::Amount: return options.showsAmounts() ? format(amount, yen) : QString();
    case FaceItem::Tax: return options.showsAmounts() ? format(tax, yen) : QString();
    case FaceItem::Customer: { // The blanks leave room for a name in handwriting.
        const QString &name = source.Face(Cover::Customer);
        return Honorific(name.isEmpty() ? QString(18, u' ') : name, options.honorific);
    }
    default: return fieldText(source.document.cover, fieldOf(item), options);
    }
}

QString CoverTexts::patterned(int item, const QString &pattern) const
{
    if (item == FaceItem::Title || (item >= FaceItem::Company && item <= FaceItem::Address3))
        return pattern;
    if (isFigure(item) && !options.showsAmounts())
        return {};
    if (isPayment(item)) {
        const bool isRate = item == FaceItem::Later && options.showsCosts();
        const bool suitsRate = pattern.contains(u'%') && payment(item).isNumeric(); // One for yen would round it away.
        return isRate && !suitsRate ? usualValue(item) : FormatWith(payment(item), pattern);
    }
    switch (item) {
    case FaceItem::Number: return folders.DiskName[size_t(source.wk)] + FormatWith(source.EstNum, pattern);
    case FaceItem::IssueDate: return widened(FormatWith(dateValue(source.document.cover.issueDate), pattern));
    case FaceItem::Total: return FormatWith(amount + tax, pattern);
    case FaceItem::Amount: return FormatWith(amount, pattern);
    case FaceItem::Tax: return FormatWith(tax, pattern);
    case FaceItem::Customer: return Honorific(FormatWith(source.Face(Cover::Customer), pattern), options.honorific);
    default: return FormatWith(fieldText(source.document.cover, fieldOf(item), options), pattern);
    }
}

QString CoverTexts::value(int item) const
{
    if (isLeftOut(item))
        return {};
    const QString &pattern = form.FaceParts[item].value.Text;
    return pattern.isEmpty() || pattern == R"("")" ? usualValue(item) : patterned(item, pattern);
}

std::optional<QString> CoverTexts::keyword(const QString &word) const
{
    const auto sum = [this](Money Sums::*of, bool isShown) {
        return isShown ? format(sums().*of, "#########,###") : QString();
    };
    if (word == "ESTTOTAL")
        return sum(&Sums::lines, options.showsTotal());
    if (word == "ESTTAX")
        return sum(&Sums::total, options.showsTotal());
    if (word == "ESTCOST") // The same form serves for the customer's copy.
        return sum(&Sums::cost, options.showsAmounts() && options.showsCosts());
    if (word == "ESTNUMBER")
        return QString::number(source.EstNum);
    if (word != "ISSUEDATE" && !word.startsWith("ISSUEDATE("))
        return {};
    const QString pattern = word.section(u'(', 1).section(u')', 0, -2);
    const QDate date = source.document.cover.issueDate;
    return date.isValid() ? formatted(date, pattern.isEmpty() ? "yyyy/mm/dd" : pattern) : QString();
}

QString CoverTexts::freeText(const QString &text) const
{
    return ExpandTemplate(withTokens(text, [this](const QString &word) { return keyword(word); }),
                          source.document.cover, options);
}
