#include "sign_in.h"

#include "close_down.h"
#include "frmMenu.h"
#include "shell/config/environment.h"
#include "shell/config/loaded_tables.h"
#include "shell/config/printers.h"
#include "shell/core/company.h"
#include "shell/core/folders.h"
#include "shell/core/input_seam.h"
#include "shell/core/membership.h"
#include "shell/core/settings_window.h"
#include "shell/core/typing.h"
#include "shell/files/file_names.h"
#include "shell/files/reading_together.h"
#include "shell/files/section_files.h"
#include "shell/files/stuck_server.h"
#include "shell/members/member_file.h"
#include "shell/members/member_register.h"
#include "shell/members/members.h"
#include "shell/members/office_day.h"
#include "shell/members/server_watch.h"

#include "platform/dialogs/dialogs.h"
#include "platform/system/system.h"

namespace basQuillon {

namespace {

void makeCurrent(int member)
{
    members.ChergeIndex = member;
    members.ChergeNum = members.ChergeTable[member].Number;
    members.ChergeRank = members.ChergeTable[member].Rank;
    if (!member)
        return;
    folders.DataReady = true;
    basBrisk::rememberMembers();
}

void warnOfOlderVersion(basBrisk::OtherStations found)
{
    if (found.olderVersion)
        msgBox("古いバージョンのクイロンを使っています。\rこのまま使いつづけるとデータが破損する可能性があります。",
               Msg::Exclamation, "クイロンバージョン");
}

// Locks follow the server's day, but documents are dated by this computer.
void compareDays()
{
    if (!basBrisk::isServerStuck())
        basBrisk::followServerClock();
    const QDate here = now().date(), office = basBrisk::officeDay();
    if (members.NetWork && here != office)
        msgBox("このパソコンの日付は" + here.toString("yyyy/MM/dd") + "、データサーバの日付は" +
                   office.toString("yyyy/MM/dd") +
                   "です。\r見積書や請求書の日付が違わないように、日付と時刻とタイムゾーンを確かめてください。",
               Msg::Exclamation, "クイロンの日付");
}

// Copied lines show their costs to every program, and only those of rank A may surely see them.
void forgetCopiedCosts()
{
    if (members.ChergeRank != "A" && !Clipboard::mark().isEmpty())
        Clipboard::clear();
}

}

void SignIn(int member)
{
    const bool isAnother = members.ChergeTable[member].Number != lastMember();
    makeCurrent(member);
    if (isAnother)
        forgetCopiedCosts(); // which outlive the program
    const auto found = basBrisk::ChergeEntry(basBrisk::Registration::SignIn);
    if (found.sameMember &&
        !askYesNo("同じ名前で入っているメンバーがいます。　このまま入るとデータを破損する可能性があります。\r\n"
                  "このまま入りますか\r\n"
                  "「いいえ」を押すと終了しますのでクイロンを起動しなおし別の名前で入ることをお勧めします。",
                  Msg::Exclamation + Msg::SecondDefault, "クイロンメンバー")) {
        basBrisk::ChergeEntry(basBrisk::Registration::SignOut);
        App::end();
    }
    warnOfOlderVersion(found);
    compareDays();
}

bool ChangeMember(int member, Form &question)
{
    const int number = members.ChergeTable[member].Number;
    if (number == members.ChergeNum) {
        makeCurrent(member);
        if (basBrisk::isServerThere())
            basBrisk::ChergeEntry(basBrisk::Registration::SignIn);
        return true;
    }
    if (!basBrisk::isServerStuck()) // The question may have stood for hours.
        basBrisk::lookForServer();
    const auto found = number ? basBrisk::ChergeEntry(basBrisk::Registration::Ask, number) : basBrisk::OtherStations();
    if (found.sameMember && !askYesNo("同じ名前で入っているメンバーがいます  "
                                      "このメンバーで入るとデータを破損する可能性があります。\r\nこのまま入りますか\r\n"
                                      "メンバーを入れなおす場合は「いいえ」を選んでください。",
                                      Msg::Exclamation + Msg::SecondDefault, "クイロンメンバー"))
        return false;
    warnOfOlderVersion(found);

    const SavingTogether together;
    question.hide();
    if (!closeUnasked(CloseListWindows)) {
        question.show();
        return false;
    }
    auto &menu = the<frmMenu>();
    if (members.ChergeNum) {
        DicSave();
        EnvironSave();
        menu.savePlace();
        basBrisk::ChergeEntry(basBrisk::Registration::SignOut);
    }
    makeCurrent(member);
    basBrisk::ChergeEntry(basBrisk::Registration::SignIn);
    compareDays();
    forgetCopiedCosts();
    LoadMemberData();
    menu.loadPlace();
    menu.View();
    for (const auto &form : Form::all())
        if (auto *settings = as<basBrisk::SettingsWindow>(form.get()))
            settings->DataDisp();
    return true;
}

void LoadRates()
{
    QList<Value> &rates = company.RateTable;
    rates.clear();
    if (ExWork("[掛け率]", rates) <= 0) {
        rates.clear();
        Exload(NameFileName(), "[掛け率]", rates);
    }
    rates.resize(2);
    if (rates[1].text().isEmpty())
        rates[1] = "   ";
}

void LoadMemberData()
{
    tried([] { beginSettings(MemberFileName()); }); // nobody else is about to write a new member's file
    const ReadingTogether once;
    EnvironLoad();
    PdfFolderLoad();
    UnitLoad();
    LoadRates();
    if (const bool hasWords = DicLoad(); !hasWords && isEnvironNew() && hasInputMethod())
        typing.ComInput = typing.InputFep = false; // Without words our own method makes no kanji.
    NameLoad();                                    // the settings have chosen the book
}

}
