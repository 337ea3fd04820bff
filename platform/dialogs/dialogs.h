#pragma once

#include "platform/forms/control.h"

#include <functional>
#include <optional>

// The buttons and signs of message boxes, added up: YesNo + Question + SecondDefault.
namespace Msg {
constexpr int Ok = 0, OkCancel = 1, YesNoCancel = 3, YesNo = 4, RetryCancel = 5;
constexpr int NoSign = 0, Critical = 16, Question = 32, Exclamation = 48, Information = 64;
constexpr int SecondDefault = 256, Help = 0x4000;
constexpr int okPressed = 1, cancelPressed = 2, retryPressed = 4, yesPressed = 6, noPressed = 7;
}
int msgBox(const QString &text, int style = Msg::Ok, const QString &title = {}, int helpTopic = 0);
inline std::function<int(const QString &text, int style, const QString &title)> msgBoxReply; // tests answer here
void beep();

// A question with two buttons. True: the user has agreed. The style gives the sign, and perhaps SecondDefault.
bool askYesNo(const QString &question, int style, const QString &title);
bool askOkCancel(const QString &question, int style, const QString &title);

// Each answer has a button. Answers the place of the chosen one, or -1 when the user cancels.
int askOneOf(const QString &question, const QStringList &answers, const QString &title, int helpTopic = 0);

void showHelp(int topic = 0);               // Topic 0 is the list of contents.
bool showHelpAbout(const QString &message); // False: no page quotes it.

// All answer nothing when cancelled, and Windows paths otherwise.
struct FileQuestion {
    QString title, filter; // "見積書|*.mit|すべて|*.*"
    QString folder, name;
};
std::optional<QString> askOpenFile(const FileQuestion &);
std::optional<QString> askSaveFile(const FileQuestion &);
std::optional<Color> askColor(Color preset = Black);
std::optional<Font> askFont(const Font &preset);
inline std::function<std::optional<QString>(const FileQuestion &)> fileReply; // tests answer here
