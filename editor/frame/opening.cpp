#include "opening.h"

#include "display_record.h"

#include "document/file/working_copy.h"
#include "document/pricing/tax.h"
#include "document/view/rows.h"
#include "platform/files/file.h"
#include "platform/forms/screen.h"
#include "shell/config/cover_contents.h"
#include "shell/config/data_server.h"
#include "shell/core/books.h"
#include "shell/core/company.h"
#include "shell/core/services.h"
#include "shell/files/section_files.h"
#include "shell/files/version_check.h"
#include "shell/members/absent_server.h"
#include "shell/members/members.h"
#include "shell/members/server_watch.h"

#include <algorithm>

using namespace basQuillon;

static constexpr int lastPanel = 3;

Opening::Opening(EstimateWindow &owner, const Parts &windowParts) : window(owner), cEst(owner.cEst), parts(windowParts)
{}

bool Opening::Form_Set(const DocumentToOpen &document, Showing view)
try {
    const OnError report{Answer::Report, Where("frmEstimate", "form_Set")};
    {
        const BusyPointer busy;
        const Editors::Pause pause(parts.editors);
        adopt(document);
        loadSettings();
        if (document.Append)
            beginCover();
        else
            readCover();
        readLayout();
        readItems();
        showItems();
    }
    greet(view);
    return true;
}
catch (const Leave &) {
    return false;
}

void Opening::adopt(const DocumentToOpen &document)
{
    window.source = document;
    window.lockedBecause = document.Locked ? document.holder : QString();
    window.relatives = document.relatives;
    window.SEE = as<ReferenceList>(document.father.lock().get());
    beginDocument();

    if (!document.icon.isEmpty())
        window.setIcon(document.icon);
    if (!document.DetailTitle.isEmpty())
        parts.panels.DetailTitle = document.DetailTitle;
    window.btnEstm[EstimateWindow::Object].setVisible(window.wk() == DocumentKind::Estimate);
}

void Opening::beginDocument()
{
    const DocumentToOpen &document = window.source;
    parts.entry.takeOver();
    cEst.ex = document.ex;
    cEst.InitAll();
    cEst.flags.Locked = document.Locked;
    cEst.flags.noMsg = document.noMsg;
    cEst.flags.estTitle = window.SEE ? "参照" : window.wk() == DocumentKind::Estimate ? "見積書" : "請求書";
    cEst.file.EstFile = document.EstFile;
    cEst.file.xd = document.xd;
    cEst.file.xf = document.xf;
    cEst.file.setTempfile();
    if (!document.Locked && !document.noMsg && !document.Append && !window.SEE)
        offerLeftCopies();
}

// Work that could not go back to its server goes on here, or is given up.
void Opening::offerLeftCopies()
{
    for (WorkingCopy left : cEst.file.leftCopies()) {
        const QString text = "この" + cEst.flags.estTitle +
                             "には、サーバへ戻せなかった変更がこのパソコンに残っています。（" +
                             File::date(left.path + ".mit").toString("yyyy/MM/dd hh:mm") + "）\r";
        QByteArray bill;
        Money payment;
        if (window.wk() == DocumentKind::Bill)
            tried([&] {
                bill = File::content(window.source.EstFile + ".mit");
                payment = left.paymentBeside(bill);
            });
        const QString question = payment ? "入金の " + format(payment, "#,##0") +
                                               "円だけです。その後にほかの端末で変更された請求書に、足しますか\r"
                                               "同じ入金がもう入っているときは「いいえ」を押します。"
                                         : "その続きから始めますか";
        if (parts.notices.confirm(text + question, cEst.flags.estTitle)) {
            if (payment && tried([&] { left = left.joinedWith(bill, payment); }) != 0)
                return parts.notices.refuse("入金を足せませんでした。\r次に開いたときに、もう一度尋ねます",
                                            cEst.flags.estTitle);
            return cEst.file.goOnWith(left);
        }
        if (parts.notices.confirmLoss(text + "削除しますか", cEst.flags.estTitle))
            left.remove();
    }
}

void Opening::loadSettings()
{
    refreshOffice();
    const bool isEstimate = window.wk() == DocumentKind::Estimate;
    const QStringList own = window.loadPlace(isEstimate ? "[見積書]" : "[請求書]");
    if (own.size() > 1)
        cEst.layout.amountPos = int(leadingNumber(own[1]));

    // A new number of panels counts from the next opening on.
    int &DetailMax = books.DetailMax[size_t(window.wk())];
    cEst.MaxDetail = std::clamp(DetailMax, 0, lastPanel);
    QList<int> format;
    Exload(MemberFileName(int(window.wk())), isEstimate ? "[見積書式]" : "[請求書式]", format);
    if (!format.isEmpty())
        DetailMax = std::min(format[0], lastPanel + 1);
    services.AutoSave = format.value(1, services.AutoSave);

    QList<double> grounds;
    Exload(WinFileName(), u'[' + window.estTitle() + "背景色]", grounds);
    const int book = window.source.id.BS;
    const Color ground = book < grounds.size() ? Color(qint64(grounds[book])) : SystemColor::Face;
    window.pctClient.setBackColor(ground);
    window.EstTree.setBackColor(ground);
    parts.editors.loadModes();
}

void Opening::beginCover()
{
    cEst.file.FatClear();
    Cover &cover = cEst.cover;
    cover.issueDate = now().date();
    QStringList usual;
    basEstimate::GetFaceContent(window.wk(), window.source.id.BS, usual);
    for (int field = 1; usual.size() > 1 && field <= std::min<qsizetype>(usual.size(), cover.maxFaces()); ++field)
        cover.Face[field] = usual[field - 1];
    cover.Face[Cover::Tax] = basEstimate::ofToday(company, cover.Face[Cover::Tax]);
    if (cover.Face[Cover::PersonInCharge].isEmpty() && members.ChergeNum != 0)
        cover.Face[Cover::PersonInCharge] = members.ChergeTable.value(MemberIndex()).Name;
}

void Opening::readCover()
{
    const int version = cEst.file.FaceGet();
    Cover &cover = cEst.cover;
    // A check or a new date would read a text without a rate with the one of today.
    cover.Face[Cover::Tax] = cover.stored.tax = basEstimate::taxWithRate(company, cover);
    if (!cEst.flags.noMsg)
        (void)basBrisk::VersionCheck(version, window.estTitle()); // It only warns.
    const DocumentFile &file = cEst.file;
    if (cEst.flags.Locked || tried([&] { cEst.flags.Locked = File::readOnly(file.EstFile + file.xf); }) != 0)
        return;
    if (cEst.flags.Locked) // Better told now than at the first save.
        parts.notices.tell("この" + window.estTitle() + "のファイルは書込み禁止のため、修正できません。",
                           window.estTitle());
}

// The member's standard comes first; what the document has stored for itself replaces it.
void Opening::readLayout()
{
    applyDisplayRecord(window, parts.panels);
    window.restoreIfMinimised(); // So the last one was closed; this one is wanted now.
    window.Form_Resize();
    parts.arrangement.keepLayout();
    float &zoom = cEst.Ewn(0).mds = 0;
    if (!window.source.Append)
        cEst.file.FaceR();
    if (zoom == 0)
        zoom = cEst.layout.madoScale;
    if (cEst.cover.permits.isEmpty())
        cEst.cover.permits.resize(usualStampSlots);
    parts.arrangement.applyLayout();
    stepAside();
}

// Two windows never cover each other exactly.
void Opening::stepAside()
{
    constexpr Twips step = 300;
    if (window.windowState() != WindowState::Normal)
        return;
    for (const auto &other : basEstimate::EstmForms())
        if (other.get() != &window && other->left() == window.left() && other->top() == window.top())
            window.move(window.left() + step, window.top() + step);
}

void Opening::readItems()
{
    cEst.flags.EstDepth = window.isOldStyle() ? 2 : 10;
    if (window.isOldStyle())
        cEst.flags.NumberSkip = false;
    clsEstData &items = cEst.estm(0);
    if (window.source.Append)
        for (const Side side : bothSides)
            items.hPriod(0, side, cEst.cover.entry.decimals[side]);
    else
        cEst.file.ItemGet();
    settleWidths();
    cEst.tree.expand(0);
    parts.tree.fill();
}

void Opening::settleWidths()
{
    clsEstData &items = cEst.estm(0);
    auto &DefColW = parts.panels.DefColW;
    const bool hasOwnWidths = !cEst.flags.ColFix && !window.isOldStyle();
    for (size_t slot = 0; hasOwnWidths && slot < DefColW.size(); ++slot)
        DefColW[slot] = items.colW(int(slot));
    if (std::all_of(DefColW.begin(), DefColW.begin() + 5, [](int width) { return width == 0; }))
        DefColW = {4, 11, 12, 3, 11, 11, 12, 6, 0, 10000, qRound(0.8 * window.pctClient.height())};
    for (size_t slot = 0; slot < DefColW.size(); ++slot)
        if (DefColW[slot] > 0 || hasOwnWidths)
            items.colW(int(slot), DefColW[slot]);
}

void Opening::showItems()
{
    for (int panel = 0; panel <= cEst.MaxDetail; ++panel) {
        if (panel > 0)
            cEst.Ewn(panel).mds = cEst.layout.madoScale;
        cEst.Ewn(panel).mdar = cEst.MaxDetail - panel;
        window.mdiDetail[panel].setIcon(window.icon());
    }
    window.mdiFace.setIcon(window.icon());
    parts.panels.mnuEcal = window.SEE;
    parts.cover.FaceSet();
    parts.cover.FaceFormat();
    parts.panels.show(0, 0);
    parts.totals.open();
    parts.panels.makeCurrent(window.source.Append ? coverPanel : 0);
    parts.panels.PrePosList.clear();

    // A new document has its file from the start, so that its entry never leads to nothing.
    if (window.source.Append) {
        cEst.flags.FaceDirty = cEst.estm(0).dirty = true;
        if (cEst.file.autoSave() == Result::Failed)
            (void)cEst.file.DataPut(); // This one tells why. Closing tries again.
        cEst.file.setTempfile();
    }
    cEst.history.endStep();
    window.timFileSave.setRunning(true);
}

bool Opening::hasOwnWork() const
{
    return parts.entry.isOurs() ? cEst.file.isChanged() : parts.entry.isOvertaken() && cEst.file.hasNewText();
}

News Opening::catchUp()
try {
    const OnError leave{Answer::Leave};
    if (window.source.isOldCopy)
        return News::Unheard;
    if (cEst.lock.isHeld() || cEst.flags.noMsg)
        return News::None;
    const bool wasOurs = parts.entry.isOurs();
    if (!basBrisk::isServerThere())
        return wasOurs || hasOwnWork() ? News::None : News::Unheard;
    bool isBehind = true;
    const auto look = [&] { return tried([&] { isBehind = cEst.file.isBehind(); }); };
    if (wasOurs && look() == 0 && !isBehind)
        return News::None;
    parts.editors.storeSoFar();
    if (hasOwnWork())
        return News::Own;
    if (parts.entry.lookAgain() == DocumentList::Renewal::Gone)
        return News::Gone;
    if (look() != 0)
        return News::Unheard;
    if (isBehind || wasOurs == window.source.Locked) {
        readAgain();
        parts.editors.resume();
    }
    if (isBehind)
        parts.notices.lastWord("ほかで変更されたので、読み直しました");
    return isBehind ? News::Arrived : News::None;
}
catch (const Leave &) {
    return News::Unheard;
}

// The window stays as the user has arranged it.
void Opening::readAgain()
{
    const BusyPointer busy;
    const Editors::Pause pause(parts.editors);
    parts.editors.drop();
    parts.arrangement.keepLayout();
    const Layout layout = cEst.layout;
    const float coverZoom = cEst.Ewn(coverPanel).mds, zoom = cEst.Ewn(0).mds;
    const int panel = parts.panels.current();
    const clsEstMdi view = cEst.Ewn(panel);
    std::vector<int> lines;
    for (int level = 1; parts.panels.isOnSheet() && level <= parts.panels.sheet().mLebel(); ++level)
        lines.push_back(parts.panels.sheet().hNum(level));
    for (int other = cEst.MaxDetail; other > 0; --other)
        if (cEst.Ewn(other).nephew >= 0)
            parts.panels.close(other);

    (void)cEst.file.fin(false);
    DocumentToOpen &source = window.source;
    source.Append = false;
    cEst.file.locate(source.EstFile); // The other station may have made one file of an old pair.
    source.xd = cEst.file.xd;
    source.xf = cEst.file.xf;
    cEst.flags.GFLAG = FileState::Sound;
    cEst.flags.FaceDirty = false;
    beginDocument();
    readCover();
    cEst.file.FaceR();
    cEst.layout = layout;
    cEst.Ewn(coverPanel).mds = coverZoom;
    cEst.Ewn(0).mds = zoom;
    readItems();
    showItems();
    if (panel == coverPanel)
        parts.panels.makeCurrent(coverPanel);
    else
        goTo(view, lines);
}

void Opening::goTo(const clsEstMdi &view, const std::vector<int> &lines)
{
    int sheet = 0;
    for (const int line : lines) {
        const bool leadsOn = line <= cEst.estm(sheet).numEnd() && cEst.estm(sheet).hasSheetBelow(line);
        const int below = leadsOn ? cEst.LinePush(sheet, line) : -1;
        if (below < 0)
            return;
        sheet = below;
    }
    if (sheet > 0) {
        const int panel = parts.panels.DetailOpen();
        parts.panels.show(panel, sheet, cEst.estm(sheet).Bpos());
        parts.panels.makeCurrent(panel);
    }
    parts.panels.showCosts(parts.panels.current(), view.gk);
    parts.panels.aim(rowOf(std::clamp(view.Number, 1, std::max(cEst.estm(sheet).numEnd(), 1))),
                     std::max(view.DBcol, 1));
}

void Opening::greet(Showing view)
{
    if (view == Showing::Shown)
        window.show();
    if (view == Showing::Shown && window.source.isOldCopy)
        parts.notices.tell("この" + window.estTitle() + "は、" + window.source.holder + "。\r" + basBrisk::copyAdvice,
                           window.estTitle());
    else if (view == Showing::Shown && window.source.Locked)
        parts.notices.tell("ロックのため取り込みはできません" + window.becauseLocked(), window.estTitle());
    else if (view == Showing::Shown && !window.source.Append && window.relatives.any() &&
             parts.notices.confirm("取り込みをしますか？", window.estTitle()))
        parts.imports.TakeExchange();
    parts.editors.resume();
}
