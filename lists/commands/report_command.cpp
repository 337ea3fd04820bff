#include "report_command.h"

#include "platform/forms/message.h"
#include "shell/config/data_server.h"
#include "shell/config/printers.h"
#include "shell/config/sender.h"
#include "shell/core/build.h"
#include "shell/files/section_files.h"

using namespace basQuillon;

ReportCommand::ReportCommand(const ListParts &parts) : ListCommands(parts)
{
    activity.offer(frame.mnuListPrint, needed(Right::PrintList(frame.wk), "の一覧印刷できません"),
                   [this] { mnuListPrint_Click(); });
}

void ReportCommand::forget()
{
    if (std::exchange(usesDialog, false))
        the<frmEstListPrint>().unload();
}

// After a preview the dialog returns, so that the real print can follow, and after a request that nothing meets.
void ReportCommand::mnuListPrint_Click()
{
    if (closePreview() == PrintCheck::Refused)
        return;
    accepted.clear();
    while (const auto request = ask()) {
        const bool needsOne = !request->isExport() && request->printer == configuredPrinter;
        if (needsOne && checkPrinter() == PrintCheck::Refused)
            continue;
        const auto engine = basBrisk::NewPrint();
        if (!engine)
            return;
        if (print(*request, *engine) && (request->isExport() || request->output != Output::Preview))
            return;
    }
}

std::optional<ListRequest> ReportCommand::ask()
{
    const auto list =
        view.pickDisp() ? access.read("mnuListPrint", [this] { return access.book.read().image(); }) : std::nullopt;
    if (!list)
        return {};
    usesDialog = true;
    return the<frmEstListPrint>().ask({.purpose = frmEstListPrint::Question::Printing,
                                       .wk = frame.wk,
                                       .BS = frame.BS,
                                       .KindTitle = title(),
                                       .icon = frame.icon(),
                                       .EstBegin = rows.pickAt(*list, 1).number,
                                       .EstEnd = rows.pickAt(*list, rows.fileEnd()).number,
                                       .extracted = rows.QuerySW() ? rows.extracted() : std::set<int>()});
}

bool ReportCommand::mayGoOut(const CoverScan &scan, int first, const QString &conditions)
{
    QStringList wrong = lacking(scan, first, &Claim::open, scan.absent());
    if (!wrong.isEmpty())
        wrong += "条件は「" + conditions + "」です。";
    if (!scan.beyondJob().isEmpty())
        wrong += "次の" + title() + "の「今回請求」は、合計金額を超えています\r" + scan.beyondJob().join('\r');
    if (!scan.untaxed().isEmpty())
        wrong += "次の" + title() + "には、消費税が付いていません\r" + scan.untaxed().join('\r');
    if (wrong.isEmpty() || wrong == accepted)
        return true;
    const Message::Unforeseen question;
    if (!askYesNo(wrong.join("\r\r") + "\r\rこのまま印刷しますか",
                  Msg::Question + (scan.beyondJob().isEmpty() ? 0 : Msg::SecondDefault), "合計" + title()))
        return false;
    accepted = wrong;
    return true;
}

bool ReportCommand::print(const ListRequest &request, ListPrinter &engine)
try {
    const OnError report{Answer::Report, Where("frmEstimatePick", "mnuListPrint")};
    if (!saveOpen(request.isExport() ? "ファイル出力" : "一覧印刷"))
        return true;
    auto scan =
        access.read("mnuListPrint", [&] { return CoverScan(access.book.shelf(), CoverFilter(request.criteria)); });
    if (!scan)
        return true;
    if (rows.QuerySW()) // The user sees these only.
        scan->keepOnly(rows.extracted());
    if (const auto listed = access.read("mnuListPrint", [&] { return access.book.read().image(); }))
        scan->compareWith(*listed, request.first, request.last);
    refreshOffice();
    if (request.layout == ListRequest::TotalSheet && !request.isExport())
        settleSender(title());
    const QString caption = title() + (request.isExport() ? "ファイル出力" : "一覧印刷");
    engine.father = &frame;
    ListRequest settled = request;
    settled.criteria = scan->criteria();
    ListReport list(settled, frame.wk, engine);
    if (const int error = list.arrange()) {
        refuse(request.FileName + "に出力できません\r" + errorText(error), caption);
        return true;
    }
    {
        ListActivity::Run run(activity);
        if (request.isExport())
            run.showBox("ﾌｧｲﾙ出力中", caption);
        const auto show = [&](int, int) {
            return request.layout != ListRequest::TotalSheet ||
                   run.showBox("合計金額の算出中", "合計" + list.kindLabel() + "書");
        };
        list.print(*scan, run.progress(show), [&] {
            const QString numbers = QString("番号:%1～%2").arg(request.first).arg(request.last);
            return mayGoOut(*scan, request.first, numbers + list.conditions());
        });
    }
    if (list.outcome() == ListReport::Withheld)
        return false;
    const bool isTotal = request.layout == ListRequest::TotalSheet, isWhole = engine.Break == ListPrinter::Stop::None;
    const QString result = list.outcome() == ListReport::NothingFound ? nothingFound(scan->criteria())
                           : list.outcome() == ListReport::NothingOwed ? "払われていない請求書はありません。"
                           : !request.isExport()                       ? ""
                           : !isWhole ? request.FileName + "の出力を中止しました"
                           : request.ofExtract
                               ? request.FileName + "を出力しました\r抽出した" + title() + "だけが入っています"
                               : request.FileName + "を出力しました";
    if (const bool hasAsked = isTotal && !request.isExport() && list.outcome() == ListReport::Printed; !hasAsked)
        tellResult(result,
                   lacking(*scan, request.first,
                           isTotal                                ? &Claim::open
                           : request.layout == ListRequest::Costs ? &Claim::net
                                                                  : &Claim::amount,
                           isTotal || request.isExport() ? scan->absent() : 0), // A list on paper says it itself.
                   caption);
    return list.outcome() == ListReport::Printed;
}
catch (const Leave &) {
    return true;
}
