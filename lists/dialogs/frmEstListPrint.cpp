#include "frmEstListPrint.h"

#include "document/file/cover_titles.h"
#include "platform/dialogs/dialogs.h"
#include "platform/files/file.h"
#include "shell/config/ready_printer.h"
#include "shell/core/build.h"
#include "shell/core/folders.h"
#include "shell/core/input_seam.h"
#include "shell/core/look.h"
#include "shell/core/services.h"
#include "shell/dialogs/outside_file.h"
#include "shell/files/file_names.h"
#include "shell/members/members.h"
#include "shell/text/date_text.h"
#include "shell/text/number_format.h"
#include "shell/windows/screen_font.h"

using namespace basQuillon;

namespace {

const QString openLimits[] = {"最初から", "最後まで"};

QDate dateIn(const TextBox &box)
{
    const auto date = toDate(box.text());
    return date ? date->date() : QDate();
}

// The label keeps its access key.
void retitle(Label &label, QString title)
{
    if (!title.isEmpty())
        label.setCaption(title.replace(u'&', "&&") + label.caption().right(4));
}

}

std::optional<ListRequest> frmEstListPrint::ask(const Question &asked)
{
    load();
    serve(asked);
    CarryOut.reset();
    showModal();
    return CarryOut;
}

frmEstListPrint::frmEstListPrint() : Form("frmEstListPrint", "一覧印刷", 5055, 5250, Border::Dialog)
{
    setInTaskbar(false);
    cmdPrint.on.click = &frmEstListPrint::cmdPrint_Click;
    cmdFile.on.click = &frmEstListPrint::cmdFile_Click;
    cmdFont.on.click = &frmEstListPrint::cmdFont_Click;
    cmdPrinter.on.click = [this] {
        int copies = 0; // A list is printed once, so the box for them stays grey.
        if (basBrisk::setPrinter(dspPrinter, intBin, copies))
            cmdPrint.setFocus(); // Enter prints now.
    };
    Esc.on.click = [this] { hide(); };
    chkTotal.on.click = [this] { chkCost.setValue(chkCost.value() && !chkTotal.value()); };
    chkCost.on.click = [this] { chkTotal.setValue(chkTotal.value() && !chkCost.value()); };

    txtNum.on.gotFocus = [this](int limit) { enter(txtNum[limit], FieldMode::Number); };
    txtNum.on.lostFocus = [this](int limit) {
        leave();
        keepInsideList(limit);
    };
    txtNum.on.keyDown = [this](int limit, Key &key) { keyDown(txtNum[limit], key); };
    txtDate.on.gotFocus = [this](int limit) { enter(txtDate[limit], FieldMode::Date); };
    txtDate.on.keyDown = [this](int limit, Key &key) { keyDown(txtDate[limit], key); };
    txtDate.on.lostFocus = &frmEstListPrint::leave;
    for (TextBox *box : textBoxes()) {
        box->on.gotFocus = [this, box] { enter(*box, FieldMode::Ime); };
        box->on.keyDown = [this, box](Key &key) { keyDown(*box, key); };
        box->on.lostFocus = &frmEstListPrint::leave;
    }
    for (ControlEvents *events :
         {&txtNum.on, &txtDate.on, &txtEstName.on, &txtCustom.on, &txtStyle.on, &txtBranch.on, &txtCherge.on}) {
        events->keyPress = [](char16_t &character) { inputMethod->Press(character); };
        events->click = [] { inputMethod->MouseClick(); };
    }
}

void frmEstListPrint::onLoad()
{
    ApplyUserFont(*this);
    for (int place = 0; Control * control : std::initializer_list<Control *>{&lblBegin, &txtNum[Begin], &txtDate[Begin],
                                                                             &lblEnd, &txtNum[End], &txtDate[End]})
        control->setTabIndex(place++);
    dspFont = {.name = look.EstFont.name, .size = look.EstFont.size, .bold = look.EstFont.bold};
    isServing = false;
    centre();
}

void frmEstListPrint::serve(const Question &asked)
{
    const Question before = std::exchange(question, asked);
    const bool isSameList = before.wk == asked.wk && before.BS == asked.BS && before.extracted == asked.extracted;
    if (!std::exchange(isServing, true) || !isSameList) {
        reset();
    }
    else {
        // A limit that was the list's own follows the list, or documents made since would be missing.
        if (ToLong(txtNum[Begin].text()) == before.EstBegin)
            txtNum[Begin].setText(QString::number(asked.EstBegin));
        if (ToLong(txtNum[End].text()) == before.EstEnd)
            txtNum[End].setText(QString::number(asked.EstEnd));
    }
    const QString lastTemplate = std::exchange(untouched, dateTemplate());
    for (TextBox &box : txtDate.each())
        if (box.text().isEmpty() || box.text() == lastTemplate)
            box.setText(untouched);

    const bool prints = asked.purpose == Question::Printing;
    setCaption(asked.KindTitle + (prints ? "一覧印刷" : "一覧抽出"));
    setIcon(asked.icon);
    cmdPrint.setCaption(prints ? "印刷" : "抽出");
    for (Control *control : std::initializer_list<Control *>{&cmdPrinter, &cmdFont, &cmdFile, &chkPreview})
        control->setEnabled(prints);
    chkTotal.setEnabled(prints);
    chkCost.setEnabled(prints && mayTakeCostsOut(asked.wk));
    chkCost.setValue(chkCost.value() && chkCost.enabled()); // Another member may have ticked it.
}

void frmEstListPrint::reset()
{
    txtNum[Begin].setText(QString::number(question.EstBegin));
    txtNum[End].setText(QString::number(question.EstEnd));
    for (TextBox &box : txtDate.each())
        box.setText(dateTemplate());
    for (TextBox *box : textBoxes())
        box->setText("");
    for (CheckBox *box : {&chkSite, &chkCost, &chkUnIncome, &chkTotal, &chkPatternMatching, &chkPreview})
        box->setValue(false);
    chkTotal.setCaption("合計" + question.KindTitle + "(&T)");
    lastStart = 0;

    const QStringList titles = basEstimate::GetEstFaceTitle(question.wk, question.BS);
    retitle(lblEstName, titles.value(Cover::Name - 1));
    retitle(lblCustom, titles.value(Cover::Customer - 1));
    retitle(lblStyle, titles.value(Cover::Work - 1));
    retitle(lblBranch, titles.value(Cover::Department - 1));
    retitle(lblCherge, titles.value(Cover::PersonInCharge - 1));
}

// Enter leads from box to box, and only from the last one to the button.
void frmEstListPrint::enter(TextBox &box, FieldMode mode)
{
    if (mode == FieldMode::Date && box.text() == openLimits[box.index()])
        box.setText(untouched);
    defaultButton = &box == &txtCherge ? &cmdPrint : nullptr;
    const bool isEnd = mode == FieldMode::Date && box.index() == End;
    const QDate today = now().date(), start = isEnd ? dateIn(txtDate[Begin]) : QDate();
    // A list begins with what has been, and bills are dated some days ahead. From 4/1 to 4/30 is one month, whatever
    // day it is.
    constexpr int monthsAhead = 3;
    const QDate last = start.isValid() ? start.addYears(1).addDays(-1)
                       : isEnd         ? today.addMonths(monthsAhead)
                                       : QDate(today.year(), today.month(), today.daysInMonth());
    inputMethod->GotFocus(box, {.mode = mode, .from = start, .until = last});
}

void frmEstListPrint::leave()
{
    defaultButton = &cmdPrint;
    inputMethod->LostFocus();
}

void frmEstListPrint::keyDown(TextBox &box, Key &key)
{
    inputMethod->Down(key);
    if (!isOneOf(key.code, Keys::Up, Keys::Down, Keys::Enter))
        return;
    const Neighbours around = neighbours(box);
    TextBox *const next = key.code == Keys::Up ? around.up : key.code == Keys::Down ? around.down : around.enter;
    if (!next)
        return;
    key.code = Keys::None;
    next->setFocus();
}

frmEstListPrint::Neighbours frmEstListPrint::neighbours(const TextBox &box)
{
    // clang-format off
    const std::pair<TextBox *, Neighbours> table[] = {
        //                 up               down          Enter
        {&txtNum[Begin],  {nullptr,         &txtNum[End],  &txtDate[Begin]}},
        {&txtNum[End],    {&txtNum[Begin],  &txtEstName,   &txtDate[End]}},
        {&txtDate[Begin], {nullptr,         &txtDate[End], &txtNum[End]}},
        {&txtDate[End],   {&txtDate[Begin], &txtEstName,   &txtEstName}},
        {&txtEstName,     {&txtDate[End],   &txtCustom,    &txtCustom}},
        {&txtCustom,      {&txtEstName,     &txtStyle,     &txtStyle}},
        {&txtStyle,       {&txtCustom,      &txtBranch,    &txtBranch}},
        {&txtBranch,      {&txtStyle,       &txtCherge,    &txtCherge}},
        {&txtCherge,      {&txtBranch,      nullptr,       nullptr}},
    };
    // clang-format on
    for (const auto &[from, around] : table)
        if (from == &box)
            return around;
    return {};
}

void frmEstListPrint::keepInsideList(int limit)
{
    const int typed = ToLong(txtNum[limit].text());
    if (limit == Begin ? typed < question.EstBegin : typed > question.EstEnd)
        txtNum[limit].setText(QString::number(limit == Begin ? question.EstBegin : question.EstEnd));
}

void frmEstListPrint::cmdPrint_Click()
{
    const bool prints = question.purpose == Question::Printing && !chkPreview.value();
    if (readBoxes() && (!prints || canReach(dspPrinter))) {
        CarryOut = request();
        hide();
    }
}

void frmEstListPrint::cmdFile_Click()
{
    const auto name = readBoxes() ? askFileName() : std::nullopt;
    if (!name)
        return;
    CarryOut = request();
    CarryOut->FileName = *name;
    hide();
}

void frmEstListPrint::cmdFont_Click()
{
    if (const auto font = askFont(dspFont))
        dspFont = {.name = font->name, .size = font->size, .bold = font->bold};
}

std::optional<QString> frmEstListPrint::askFileName()
{
    const QString title = "ﾌｧｲﾙ出力";
    for (;;) {
        auto name = askSaveFile({.title = question.KindTitle + "のファイル出力",
                                 .filter = "ｶﾝﾏ区切り(*.csv)|*.csv|ﾀﾌﾞ区切り(*.txt)|*.txt|全て|*.*",
                                 .folder = exportFolder,
                                 .name = "*.csv"});
        if (!name || name->isEmpty())
            return {};
        exportFolder = FolderPart(*name);
        if (!FilePart(*name).contains(u'.'))
            *name += ".csv";
        if (!isOutsideFile(*name, title))
            continue;
        const int error = tried([&] { File::size(*name); });
        if (error == Err::NoFile)
            return name;
        if (error)
            msgBox("エラー " + errorText(error), Msg::Exclamation, title);
        else if (askYesNo("同じ名前のﾌｧｲﾙがあります。 上書きしますか？", Msg::Question + Msg::SecondDefault, title))
            return name;
    }
}

bool frmEstListPrint::setsNoLimit(const TextBox &box) const
{
    return box.text() == untouched || box.text() == openLimits[box.index()] ||
           box.text().remove(u'/').trimmed().isEmpty();
}

bool frmEstListPrint::readBoxes()
{
    // A default button leaves the focus where it is, and with it a reading that is not converted yet.
    inputMethod->LostFocus();
    for (TextBox &box : txtDate.each()) {
        if (setsNoLimit(box)) {
            box.setText(openLimits[box.index()]);
        }
        else if (!dateIn(box).isValid()) {
            msgBox(box.text() + " という日付はありません", Msg::Exclamation, caption());
            box.setFocus();
            return false;
        }
    }
    const QDate from = dateIn(txtDate[Begin]), to = dateIn(txtDate[End]);
    const bool isPeriod = !from.isValid() || !to.isValid() || from <= to;
    if (!isPeriod) {
        msgBox("「おわり」の日付が「はじめ」より前です", Msg::Exclamation, caption());
        txtDate[End].setFocus();
    }
    return isPeriod;
}

ListRequest frmEstListPrint::request()
{
    if (ToLong(txtNum[End].text()) == 0)
        txtNum[End].setText(QString::number(question.EstEnd));
    if (isNumeric(txtNum[Begin].text()))
        lastStart = ToLong(txtNum[Begin].text());

    const ListCriteria criteria{.name = txtEstName.text(),
                                .customer = txtCustom.text(),
                                .content = txtStyle.text(),
                                .branch = txtBranch.text(),
                                .person = txtCherge.text(),
                                .from = dateIn(txtDate[Begin]),
                                .to = dateIn(txtDate[End]),
                                .isLetter = chkTotal.value(),
                                .patterns = chkPatternMatching.value(),
                                .contracted = chkSite.value(),
                                .uncollected = chkUnIncome.value()};
    const bool hasPeriod = criteria.from.isValid() || criteria.to.isValid();
    return {.first = std::max(lastStart, 1),
            .last = ToLong(txtNum[End].text()),
            .criteria = criteria,
            .ofExtract = !question.extracted.empty(),
            .period = hasPeriod ? txtDate[Begin].text() + "～" + txtDate[End].text() : QString(),
            .layout = chkTotal.value()  ? ListRequest::TotalSheet
                      : chkCost.value() ? ListRequest::Costs
                                        : ListRequest::List,
            .output = chkPreview.value() ? Output::Preview : Output::Paper,
            .font = dspFont,
            .printer = dspPrinter,
            .bin = intBin};
}
