#include "english.h"

#include "clsEstimate.h"

#include "shell/text/text_parts.h"

#include <QRegularExpression>

QString englishIn(const QString &costText)
{
    static const QRegularExpression supplier("<[^<>]*::[^<>]*>");
    return basQuillon::CutBrackets(costText).remove(supplier).trimmed();
}

QString asRemark(QString text)
{
    return englishIn(text).isEmpty() ? text : '[' + text.replace(u'[', u'(').replace(u']', u')') + ']';
}

void beginEnglish(clsEstimate &document)
{
    const auto sheets = document.allSheets();
    if (!sheets)
        return document.messages->tell("読み込めない明細書があるため、英語仕様にはできません", "英語仕様");
    document.flags.mEnglish = true;
    QList<std::pair<clsEstData *, int>> named;
    for (clsEstData *sheet : *sheets)
        for (int line = 1; line <= sheet->numEnd(); ++line)
            if (!englishIn(sheet->Name(line, Side::Cost)).isEmpty())
                named += {sheet, line};
    const QString question = "原価の行に名称が入っています。英語の名称として印刷しますか\r"
                             "「いいえ」のときは社内の覚えとして [ ] で囲み、お客様には印刷しません";
    if (named.isEmpty() || document.messages->confirmLoss(question, "英語仕様"))
        return;
    for (const auto &[sheet, line] : named)
        sheet->Name(line, Side::Cost, asRemark(sheet->Name(line, Side::Cost)));
}
