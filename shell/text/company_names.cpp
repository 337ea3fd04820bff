#include "company_names.h"

#include "text_conversion.h"
#include "text_parts.h"
#include "shell/core/build.h"
#include "shell/core/folders.h"

#include <algorithm>
#include <QHash>
#include <QRegularExpression>

namespace basQuillon {

// 湯殿 and 御殿 are buildings, and inns are named after them.
static const QRegularExpression honorificAtEnd("(様|(?<![湯御])殿|御中|先生)$");

QString ShortCorp(const QString &name)
{
    // clang-format off
    static const QList<std::pair<QString, QString>> shortForms{
        {"株式会社", "㈱"}, {"有限会社", "㈲"}, {"合資会社", "(資)"}, {"代表取締役", "㈹"},
        {"(株)",     "㈱"}, {"(有)",     "㈲"}, {"（株）",   "㈱"},   {"（有）",     "㈲"},
    };
    // clang-format on
    return Z2A(ReplacePairs(name, shortForms).replace("\r\n", ".."));
}

namespace {

// clang-format off
const std::pair<QString, QString> longForms[] = {
    {"㈱", "株式会社"},   {"(株)", "株式会社"}, {"㍿", "株式会社"},   {"㈲", "有限会社"},       {"(有)", "有限会社"},
    {"(資)", "合資会社"}, {"(同)", "合同会社"}, {"(合)", "合同会社"}, {"(名)", "合名会社"},     {"(財)", "財団法人"},
    {"(社)", "社団法人"}, {"(医)", "医療法人"}, {"(学)", "学校法人"}, {"(宗)", "宗教法人"},     {"(福)", "社会福祉法人"},
    {"㈹", "代表取締役"},
};
// clang-format on

// Each character with the one that stands for it.
using Writings = QHash<QChar, QChar>;
Writings pairsOf(const QString &text)
{
    Writings pairs;
    for (qsizetype i = 0; i + 1 < text.size(); i += 2)
        pairs.insert(text[i], text[i + 1]);
    return pairs;
}

QString unified(QString text, const Writings &writings)
{
    for (QChar &character : text)
        character = writings.value(character, character);
    return text;
}

QString plain(const QString &halfWidth)
{
    // Many programs lack 髙 and its like, so the same person is also written with the usual character.
    static const Writings sameCharacter = pairsOf("ヶｹヵｶｰ-―-—-–-‐-−-─-━-髙高﨑崎德徳濵濱栁柳桒桑");
    QString name = unified(DelBlank(halfWidth).remove(u'･').remove(u'\r').remove(u'\n').toUpper(), sameCharacter);
    const auto begins = [](QChar character) { return QStringView(u"(㈱㈲㈹㍿").contains(character); };
    if (std::ranges::none_of(name, begins)) // as most texts of a list that is searched
        return name;
    for (const auto &[abbreviation, full] : longForms)
        name.replace(abbreviation, full);
    return name;
}

// What is left when nothing but the name itself counts.
QString bareName(const QString &written)
{
    // The name follows its kind, but 管理組合法人 stands behind it, and 法人営業部 is an office.
    static const QRegularExpression corporation("^.*(?<!管理組合)法人(社団|財団)?(?!営業|$)");
    QString name = soughtName(withoutHonorific(written)).remove(corporation);
    for (const auto &form : longForms)
        name.remove(form.second);
    return name.replace("ｶﾞ", "ｹ").remove(u'-'); // 霞が丘 and 霞ヶ丘, サーバー and サーバ
}

// The name may begin at any word: that of a clinic follows its owner's.
bool mayMean(const QString &written, const QString &name)
{
    for (QString rest = Z2A(written).simplified(); !name.isEmpty() && !rest.isEmpty(); rest = rest.section(' ', 1))
        if (bareName(rest).startsWith(name))
            return true;
    return false;
}

}

QString plainName(const QString &written)
{
    return plain(Z2A(written));
}

QString soughtName(const QString &written)
{
    constexpr bool alsoHiragana = true;
    static const Writings newForms =
        pairsOf("澤沢廣広濱浜邊辺邉辺嵜崎齋斉齊斉斎斉嶋島嶌島冨富國国櫻桜眞真龍竜瀧滝藏蔵榮栄惠恵會会學学壽寿圓円鐵鉄"
                "縣県增増萬万實実峯峰淺浅槇槙關関鹽塩與与豐豊寶宝彌弥亞亜條条藪薮兒児"
                "ｧｱｨｲｩｳｪｴｫｵｬﾔｭﾕｮﾖｯﾂ"); // キヤノン is read キャノン
    QString name = unified(plain(Z2A(written, alsoHiragana)), newForms);
    for (qsizetype i = 1; i < name.size(); ++i)
        if (name[i] == u'々')
            name[i] = name[i - 1];
    return name;
}

QString customerKey(const QString &written)
{
    return plainName(withoutHonorific(written));
}

bool isSameCustomer(const QString &one, const QString &other)
{
    return customerKey(one) == customerKey(other);
}

bool isSimilarCustomer(const QString &one, const QString &other)
{
    return mayMean(one, bareName(other)) || mayMean(other, bareName(one));
}

QString withoutHonorific(const QString &addressee)
{
    QString name = withoutEnd(addressee);
    while (name.contains(honorificAtEnd))
        name = withoutEnd(name.remove(honorificAtEnd));
    return name;
}

// A person may follow the name of a firm's kind, but no other word makes an organisation of whoever stands behind it.
static bool isOrganisation(const QString &addressee)
{
    static const QRegularExpression corporate(
        "会社|法人|(組合|自治会|町内会|町会|協会|協議会|委員会|連合会|商工会|医院|病院|診療所|ｸﾘﾆｯｸ|歯科|薬局|幼稚園|"
        "保育園|保育所|学校|大学|学園|役所|役場|神社|旅館|ﾎﾃﾙ|商店|商会|商事|工務店|事務所|製作所|銀行|金庫|農協)$");
    return plainName(addressee).contains(corporate);
}

QString Honorific(const QString &addressee, const QString &choice)
{
    if (choice == "なし")
        return addressee;
    if (choice != "自動")
        return addressee + choice;
    if (addressee.isEmpty() || withoutEnd(addressee).contains(honorificAtEnd))
        return addressee;
    return addressee + (isOrganisation(addressee) ? "御中" : "様");
}

QString withoutTelephone(const QString &person)
{
    static const QRegularExpression telephone(R"([\s(/:]*(TEL|℡|携帯|直通)?[\s.:]*\(?0[\d()ｰ\s-]{8,}$)",
                                              QRegularExpression::CaseInsensitiveOption);
    return Z2A(person).remove(telephone).trimmed();
}

QString CustomText(const QString &number)
{
    constexpr int mailAddress = 64;
    basBrisk::LedgerFields customer;
    if (const int wanted = TextNum(number); wanted > 0)
        tried([&] { customer = basBrisk::CustomGet(folders.CustomPath, wanted); });
    return customer.value(mailAddress).text();
}

QString CustomHeadText(const QString &reference)
{
    basBrisk::LedgerFields customer;
    if (reference.startsWith('@') || isNumeric(reference))
        tried([&] { customer = basBrisk::CustomHeader(reference); });
    const QString header = customer.value(0).text();
    return header.isEmpty() ? reference : header;
}

}
