#include "office_tax.h"

#include "cover_contents.h"
#include "shell/core/books.h"
#include "shell/core/company.h"
#include "shell/dialogs/input_box.h"
#include "shell/files/section_files.h"
#include "shell/files/stuck_server.h"
#include "shell/members/members.h"
#include "shell/text/number_format.h"
#include "shell/text/plain_number.h"

#include "platform/dialogs/dialogs.h"
#include "platform/forms/message.h"
#include "platform/system/system.h"

namespace basQuillon {

static const QString section = "[消費税]"; // the rate, and the rounding as the base settings count it
static const QString title = "消費税";
static constexpr int taxTopic = 41210;

static QList<int> officeTax()
{
    QList<int> stored;
    Exload(WinFileName(), section, stored);
    return stored.value(0) > 0 ? stored : QList<int>();
}

void TaxLoad()
{
    const QList<int> stored = officeTax();
    if (stored.isEmpty())
        return;
    company.TaxRate = stored[0];
    if (const RoundingRule *const rule = RoundingRule::stored(stored.value(1)))
        company.TaxRound = rule->way;
}

void saveTax(const OfficeTax &seen, const OfficeTax &edited)
{
    const auto stored = [](const OfficeTax &tax) {
        return QStringList{QString::number(tax.rate), QString::number(int(tax.rounding) - 1)};
    };
    company.TaxRate = edited.rate;
    company.TaxRound = edited.rounding;
    if (Folder::exists(FolderPart(WinFileName()))) // Else the station alone keeps it, until the server is back.
        exSaveEdited(WinFileName(), section, stored(seen), stored(edited));
    TaxLoad();
}

bool isTaxKnown()
{
    return company.TaxRate == lawfulTaxRate(now().date()) || !officeTax().isEmpty();
}

bool settleTax()
{
    TaxLoad();
    const bool mayChange = ChergeProtect(Right::ChangeTaxOrInitialise) != Access::Refused;
    const OfficeTax own{company.TaxRate, company.TaxRound};
    if (isTaxKnown()) {
        if (mayChange && File::exists(WinFileName()) && officeTax().isEmpty())
            saveTax(own, own); // Whoever joins would bring a rounding of his own.
        return true;
    }
    const int lawful = lawfulTaxRate(now().date());
    if (!mayChange) {
        company.TaxRate = lawful; // until somebody says it who may
        return true;
    }
    std::optional<int> rate;
    for (QString percent = generalText(lawful / 10.0); !rate;) {
        const QString typed = AskInput("この事務所の消費税は何％ですか", title, percent, FieldMode::Number, taxTopic);
        if (percent == "Cancel")
            return false;
        rate = typedTaxRate(typed);
    }
    saveTax(own, {*rate, own.rounding});
    for (const DocumentKind kind : {DocumentKind::Estimate, DocumentKind::Bill})
        saveUsualTax(kind, usualTaxes[0]);
    return true;
}

QString usualTax(DocumentKind kind, int book)
{
    QStringList contents;
    basEstimate::GetFaceContent(kind, book, contents);
    return contents.value(basEstimate::taxContent).trimmed();
}

void saveUsualTax(DocumentKind kind, const QString &tax, const QString &seen)
{
    if (!Folder::exists(FolderPart(WinFileName())))
        return;
    for (int book = 0; book <= books.BookMax; ++book)
        if (const QString stands = usualTax(kind, book); stands.isEmpty() || stands == seen)
            basEstimate::changeFaceContent(kind, book, basEstimate::taxContent, [&](QString &text) {
                if (text.trimmed().isEmpty() || text.trimmed() == seen) // Another station may have been faster.
                    text = tax;
            });
}

std::optional<QString> settleUsualTax(DocumentKind kind, int book)
{
    const QString usual = usualTax(kind, book), name = kind == DocumentKind::Estimate ? "見積書" : "請求書";
    if (!usual.isEmpty())
        return usual;
    if (ChergeProtect(Right::ChangeTaxOrInitialise) == Access::Refused || basBrisk::isServerAway() ||
        !File::exists(WinFileName()))
        return usualTaxes[0]; // until somebody says it who may
    const Message::Unforeseen question;
    const int answer = askOneOf("これから作る" + name +
                                    "の消費税は、どれにしますか。\r\r"
                                    "外税　合計に消費税を足します\r"
                                    "内税　合計に消費税が入っています\r"
                                    "税抜　消費税を足しません\r\r"
                                    "あとから各種構成の「消費税」で変えられます。",
                                usualTaxes, title, taxTopic);
    if (answer < 0)
        return {};
    // An estimate may go out without tax in a firm that bills it.
    for (const DocumentKind each : {DocumentKind::Estimate, DocumentKind::Bill})
        if (each == kind || usualTaxes[answer] != "税抜")
            saveUsualTax(each, usualTaxes[answer]);
    return usualTaxes[answer];
}

int lawfulTaxRate(QDate day)
{
    static constexpr struct {
        int year, month, rate;
    } laws[] = {{2019, 10, 100}, {2014, 4, 80}, {1997, 4, 50}, {1989, 4, 30}};
    const auto law =
        std::ranges::find_if(laws, [&](const auto &each) { return day >= QDate(each.year, each.month, 1); });
    return law == std::end(laws) ? 0 : law->rate;
}

std::optional<int> typedTaxRate(const QString &typed)
{
    const Money percent = ToCurrency(plainNumber(typed).value_or(QString()));
    const int rate = int((percent * 10).number());
    if (rate >= 1 && percent < 100)
        return rate;
    msgBox("税率は0より大きく100より小さい数字で入力してください", Msg::Exclamation, title);
    return {};
}

}
