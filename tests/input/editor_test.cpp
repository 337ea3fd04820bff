#include "input/clsUndo.h"
#include "input/frmDicto.h"

#include "driver.h"
#include "home.h"
#include "platform/controls/timer.h"
#include "platform/dialogs/dialogs.h"
#include "platform/system/system.h"
#include "shell/core/folders.h"
#include "shell/core/membership.h"
#include "shell/core/typing.h"

#include <gmock/gmock.h>

namespace {

class frmHost : public Form, public DicModeOwner, public UndoOwner {
public:
    frmHost() : Form("frmHost", "", 6000, 4000) {}
    // clang-format off
    MenuItem mnuEdit {this,    "mnuEdit", "編集"};
    MenuItem mnuUndo {mnuEdit, "mnuUndo", "元に戻す"};
    MenuItem mnuRedo {mnuEdit, "mnuRedo", "やり直し"};
    TextBox  txt     {this,    "txt",     {100, 100, 2000, 300}};
    Timer    timLook {this,    "timLook", 10};
    Array<TextBox> txtRow{this, "txtRow", {{0, {100, 500, 900, 300}, "a"}, {3, {1100, 500, 900, 300}, "b"}}};
    // clang-format on
};

class EditorTest : public testing::Test {
protected:
    EditorTest()
    {
        folders = {}, typing = {}, members = {}, dictionary = {};
        folders.ProgPath = "C:\\EST\\";
        msgBoxReply = [this](const QString &text, int, const QString &) {
            messages += text;
            return Msg::okPressed;
        };
        host->show();
        editor->AutoReturn = false, editor->CulView = frmDicto::Reading;
    }
    ~EditorTest() override
    {
        editor->unload();
        host->unload();
        msgBoxReply = {};
        folders = {}, typing = {}, dictionary = {};
    }
    static QStringList items(const ListBox &list)
    {
        QStringList all;
        for (int i = 0; i < list.count(); ++i)
            all += list.item(i);
        return all;
    }
    // The editor opens by itself and is used as soon as it is there.
    template<class F> void whileOpen(F use)
    {
        host->timLook.on.tick = [&] {
            if (editor->visible()) {
                host->timLook.on.tick = nullptr;
                use();
            }
        };
        press(*host, "Henkan");
        EXPECT_FALSE(editor->isLoaded());
    }

    Home home;
    std::shared_ptr<frmHost> host = std::make_shared<frmHost>();
    frmDicto *const editor = &the<frmDicto>();
    QStringList messages;
};

TEST_F(EditorTest, TheMenusDoNotShutOutTheAccessKeysOfItsControls)
{
    editor->show();
    type(*editor, "ki");
    press(*editor, "Down");
    commit(*editor, "木");
    press(*editor, "Alt+F");
    EXPECT_TRUE(editor->chkForce.value());
    press(*editor, "Alt+E");
    EXPECT_FALSE(editor->visible());
}

TEST_F(EditorTest, TheWordCanBeCutThoughNothingOfTheReadingWasSelected)
{
    editor->show();
    type(*editor, "ki");
    press(*editor, "Down");
    commit(*editor, "木");
    editor->txtDicWord.selectAll();
    press(*editor, "Ctrl+X");
    EXPECT_EQ(editor->txtDicWord.text(), "");
    press(*editor, "Ctrl+V");
    EXPECT_EQ(editor->txtDicWord.text(), "木");
}

TEST_F(EditorTest, AsksForTheWordOfAnUnknownReading)
{
    keyin().serve(host->txt, {.mode = FieldMode::Text});
    host->txtRow[0].setFocus();
    host->txt.setFocus();
    type(*host, "12hon");
    press(*host, "Henkan");
    EXPECT_FALSE(editor->isLoaded()) << "Who converts by habit goes on with the next word.";
    whileOpen([&] { // closed without a word: the reading stays
        EXPECT_EQ(editor->txtYomi.text(), "12ﾎﾝ");
        EXPECT_TRUE(editor->txtDicWord.hasFocus());
        editor->txtDicWord.setText("本");
        press(*editor, "Escape");
    });
    EXPECT_EQ(host->txt.text(), "12ﾎﾝ");
    EXPECT_TRUE(host->txt.hasFocus());

    whileOpen([&] {
        commit(*editor, "本");
        editor->chkNumber.setValue(true);
        EXPECT_EQ(editor->txtYomi.text(), "ﾎﾝ");
        press(*editor, "Return");
    });
    EXPECT_EQ(host->txt.text(), "12本");
    QString word;
    EXPECT_EQ(dictionary.DicSearch("3ﾎﾝ", word), DicWord::Number);
    EXPECT_EQ(word, "3本");

    type(*host, "kana");
    press(*host, "Henkan");
    whileOpen([&] { // once, without keeping it
        commit(*editor, "仮名");
        click(editor->cmdNonreg);
    });
    EXPECT_EQ(host->txt.text(), "12本仮名");
    EXPECT_EQ(dictionary.DicCount(), 1);
    type(*host, "no"); // the field goes on as before
    EXPECT_EQ(host->txt.text(), "12本仮名ﾉ");
}

TEST_F(EditorTest, RegistersWordsWithTheirFlags)
{
    editor->father = host;
    host->DicMode = 1;
    editor->show();
    type(*editor, "hon");
    press(*editor, "Return");
    EXPECT_TRUE(editor->txtDicWord.hasFocus());
    EXPECT_EQ(editor->txtYomi.text(), "ﾎﾝ");
    EXPECT_FALSE(editor->cmdOk.enabled());
    commit(*editor, "本");
    editor->chkHand.setValue(true);
    EXPECT_FALSE(editor->chkForce.enabled());
    press(*editor, "Return");
    EXPECT_TRUE(editor->txtYomi.hasFocus());
    EXPECT_EQ(editor->txtYomi.text() + editor->txtDicWord.text(), "");
    EXPECT_TRUE(editor->cmdSave.enabled());

    type(*editor, "hon");
    press(*editor, "Return");
    EXPECT_EQ(items(editor->lstDicList), QStringList("*  本"));
    commit(*editor, "四文字語");
    EXPECT_FALSE(editor->chkNumber.enabled());
    commit(*editor, "五");
    press(*editor, "Return");
    EXPECT_EQ(editor->lblDicErr.caption(), "長すぎるので登録できません");
    press(*editor, "Backspace");
    press(*editor, "Return");
    EXPECT_EQ(dictionary.DicUserCount(), 2);

    type(*editor, "a");
    press(*editor, "Down");
    type(*editor, "889f"); // a character by its code
    click(editor->cmdGaiji);
    press(*editor, "Return");
    EXPECT_EQ(editor->txtDicWord.text(), "亜");
    editor->unload();
    EXPECT_EQ(host->DicMode, 0);
}

TEST_F(EditorTest, SortsFlagsAndDeletesTheWordsOfAReading)
{
    for (const char *word : {"一", "二", "三", "四文字語"})
        dictionary.DicAppend("ｱ", {word});
    dictionary.DicAppend("ｲ", {"位"});
    editor->CulView = frmDicto::Search;
    editor->show();
    type(*editor, "xu");
    press(*editor, "Return");
    EXPECT_EQ(editor->lblCaution.caption(), "見あたりません");
    press(*editor, "Backspace");
    type(*editor, "a");
    press(*editor, "Return");
    EXPECT_TRUE(editor->lstDicWord.hasFocus());
    click(editor->cmdNumber);
    click(editor->Downner);
    click(editor->Downner);
    EXPECT_EQ(items(editor->lstDicWord), QStringList({"   二", "   三", " = 一", "   四文字語"}));
    click(editor->Downner);
    click(editor->cmdHand); // no room for a flag: 一 is the last now
    click(editor->Upper);
    click(editor->cmdSearch);
    EXPECT_EQ(items(editor->lstDicWord), QStringList({"   二", "   三", "   四文字語"}));
    editor->sstDicto.setPage(2);
    EXPECT_EQ(items(editor->lstKanji),
              QStringList({" ｱ       | |二", " ｱ       | |三", " ｱ       | |四文字語", " ｲ       | |位"}));
    editor->lstKanji.setListIndex(0);
    press(*editor, "Space");
    editor->lstKanji.setListIndex(3);
    click(editor->cmdListDel);
    EXPECT_EQ(editor->lblDicNumber.caption(), "登録数:2");
    press(*editor, "Escape");
    EXPECT_EQ(messages, QStringList("一覧の削除が実行されていません"));
    EXPECT_TRUE(editor->visible());
    click(editor->cmdListDelOk);
    EXPECT_EQ(items(editor->lstKanji), QStringList({" ｱ       | |三", " ｱ       | |四文字語"}));
    EXPECT_EQ(dictionary.DicCount(), 1);

    editor->sstDicto.setPage(1); // rows never outlive what they stand for
    click(editor->cmdSearch);
    EXPECT_EQ(editor->lstDicWord.count(), 2);
    editor->sstDicto.setPage(0);
    type(*editor, "xa");
    press(*editor, "Return");
    commit(*editor, "前");
    press(*editor, "Return");
    EXPECT_EQ(editor->lstDicWord.count(), 0);
    press(*editor, "Escape");
    EXPECT_FALSE(editor->visible());
}

TEST_F(EditorTest, RowsOfBoxesUndoFiveSteps)
{
    clsUndo undo;
    undo.init(host->txtRow);
    const auto change = [&](int index, const QString &text) {
        undo.UndoPush(index, host->txtRow[index].text());
        host->txtRow[index].setText(text);
    };
    const auto texts = [&] { return host->txtRow[0].text() + host->txtRow[3].text(); };
    for (const char *text : {"1", "2", "3", "4", "5", "6"})
        change(text[0] % 2 ? 0 : 3, text);
    QStringList back;
    while (host->mnuUndo.enabled()) {
        undo.mnuUndo();
        back += texts();
    }
    EXPECT_EQ(back, QStringList({"54", "34", "32", "12", "1b"}));
    EXPECT_EQ(host->nextIndex, 3);
    EXPECT_TRUE(host->txtRow[3].hasFocus());
    undo.mnuRedo();
    EXPECT_EQ(texts(), "12");
    change(0, "x");
    EXPECT_FALSE(host->mnuRedo.enabled());
    undo.mnuRedo();
    EXPECT_EQ(texts(), "x2");
}

}
