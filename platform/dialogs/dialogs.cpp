#include "dialogs.h"

#include "platform/core/application.h"
#include "platform/files/paths.h"
#include "platform/forms/explained.h"
#include "platform/forms/focus.h"
#include "platform/forms/form.h"
#include "platform/forms/menu_bar.h"
#include "platform/forms/message.h"
#include "platform/forms/router.h"
#include "platform/forms/termination.h"
#include "platform/forms/user_font.h"
#include "platform/forms/view.h"
#include "platform/graphics/painting.h"
#include "platform/system/system.h"

#include <QAbstractFileIconProvider>
#include <QApplication>
#include <QBoxLayout>
#include <QCheckBox>
#include <QColorDialog>
#include <QComboBox>
#include <QDialog>
#include <QDialogButtonBox>
#include <QFileDialog>
#include <QFileInfo>
#include <QHeaderView>
#include <QKeyEvent>
#include <QLabel>
#include <QLibraryInfo>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QRegularExpression>
#include <QSplitter>
#include <QStandardPaths>
#include <QToolButton>
#include <QTranslator>
#include <QTreeView>
#include <QUrl>

namespace {

constexpr int margin = 16, gap = 8, buttonWidth = 88, narrowest = 280, widestLine = 640;

// A form that has just been shown, or whose dialog has just gone, is the active one before the window system says so.
QWidget *activeWindow()
{
    needApplication();
    if (const Form *form = Focus::broughtForward(); form && !QApplication::activeModalWidget())
        return form->view()->widget;
    if (QWidget *active = QApplication::activeWindow(); active && active->isVisible())
        return active;
    if (QWidget *modal = QApplication::activeModalWidget())
        return modal;
    const Form *form = Focus::activeForm();
    return form && form->view() ? form->view()->widget.data() : nullptr;
}

// Qt's own dialogs speak Japanese, and their buttons look like ours.
void dress(QDialog &dialog)
{
    for (QPushButton *button : dialog.findChildren<QPushButton *>())
        button->setIcon({});
}
void speakJapanese()
{
    needApplication();
    static QTranslator &texts = *new QTranslator(qApp); // Its end would send an event while Qt is being taken down.
    static const bool loaded = texts.load("qtbase_ja", QLibraryInfo::path(QLibraryInfo::TranslationsPath)) &&
                               QCoreApplication::installTranslator(&texts);
    Q_UNUSED(loaded);
}

// F1 explains a message that a page quotes, and else the window that asks.
class HelpKey : public QObject {
public:
    explicit HelpKey(QString text) : message(std::move(text)) {}

private:
    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() != QEvent::KeyPress || static_cast<QKeyEvent *>(event)->key() != Qt::Key_F1)
            return false;
        Form *const asker = Form::active();
        if (!message.isEmpty() && showHelpAbout(message))
            return true;
        if (const auto *explained = as<Explained>(asker))
            explained->explain();
        else if (asker)
            MenuBar::shortcut(*asker, *static_cast<QKeyEvent *>(event));
        return true;
    }

    const QString message;
};

// Asks over the active window, with the arrow even while the program shows itself busy.
int answerTo(QDialog &dialog, const QString &message = {})
{
    HelpKey help(message);
    dialog.installEventFilter(&help);
    if (Unattended::now()) {
        dialog.reject();
        return dialog.result();
    }
    for (const QWidget *other : QApplication::topLevelWidgets())
        if (other->isVisible() && other->windowFlags().testFlag(Qt::WindowStaysOnTopHint))
            dialog.setWindowFlag(Qt::WindowStaysOnTopHint); // It could be hidden behind that one.
    QApplication::setOverrideCursor(Qt::ArrowCursor);
    const int answer = dialog.exec();
    QApplication::restoreOverrideCursor();
    // A window manager passes over windows that are not in its task bar when it hands the keys on.
    if (QWidget *asker = dialog.parentWidget(); asker && asker->isVisible()) {
        asker->activateWindow();
        Focus::await(*asker);
    }
    return answer;
}

// Buttons of one width at the right end; the widest decides.
QHBoxLayout *buttonRow(const QList<QPushButton *> &buttons)
{
    const auto row = new QHBoxLayout;
    row->setSpacing(gap);
    row->addStretch();
    int width = buttonWidth;
    for (QPushButton *button : buttons) {
        button->setFont(toQt(dialogFont())); // It has no dialog yet that would give it one.
        width = std::max(width, button->sizeHint().width());
    }
    for (QPushButton *button : buttons) {
        button->setFixedWidth(width);
        row->addWidget(button);
    }
    return row;
}

// Qt would click it a tenth of a second after Alt+Y, and the next key could answer first.
class AnswerButton : public QPushButton {
public:
    using QPushButton::QPushButton;

private:
    bool event(QEvent *event) override
    {
        if (event->type() != QEvent::Shortcut || static_cast<QShortcutEvent *>(event)->isAmbiguous())
            return QPushButton::event(event);
        click();
        return true;
    }
};

constexpr int buttonBits = 0x0F, signBits = 0x70, onlyCancel = -1;

// After that all can still be asked again.
int answerOfClosing(int buttons)
{
    return buttons == Msg::Ok ? Msg::okPressed : buttons == Msg::YesNo ? Msg::noPressed : Msg::cancelPressed;
}

class MessageBox : public QDialog, public Message {
public:
    MessageBox(const QString &text, int style, const QString &title, int helpTopic, const QStringList &answers = {})
        : QDialog(activeWindow()), isCalled(Router::isActingOnInput()), isByTheWay(Unforeseen::now())
    {
        setWindowTitle(title.isEmpty() ? App::name : title);
        const auto rows = new QVBoxLayout(this);
        rows->setContentsMargins(margin, margin, margin, margin);
        rows->setSpacing(margin);
        rows->setSizeConstraint(QLayout::SetFixedSize);

        const auto upper = new QHBoxLayout;
        upper->setSpacing(margin);
        if (const char *name = sign(style)) {
            const auto icon = new QLabel;
            icon->setPixmap(toIcon(Picture::resource(QString(":/icons/%1.svg").arg(name), {40, 40})).pixmap(40, 40));
            upper->addWidget(icon, 0, Qt::AlignTop);
        }
        const Font font = dialogFont();
        setFont(toQt(font));
        const auto message = new QVBoxLayout;
        message->setSpacing(6);
        for (const QString &line : brokenLines(text, font, int(widestLine * std::max(font.size / 10, 1.0)))) {
            const auto label = new QLabel(withYen(line));
            label->setTextFormat(Qt::PlainText);
            label->setFont(toQt(font));
            message->addWidget(label);
        }
        message->insertStretch(0);
        message->addStretch();
        upper->addLayout(message, 1);
        rows->addLayout(upper);
        rows->addStrut(narrowest);

        for (const QString &answer : answers)
            add(answer, firstOfOwn + int(buttons.size()));
        addAnswers(answers.isEmpty() ? style & buttonBits : onlyCancel);
        const qsizetype preset = std::min<qsizetype>(style / Msg::SecondDefault % 4, buttons.size() - 1);
        if (helpTopic || (style & Msg::Help)) {
            const auto help = new QPushButton("ヘルプ");
            QObject::connect(help, &QPushButton::clicked, [helpTopic] { showHelp(helpTopic); });
            help->setShortcut(Qt::Key_F1);
            buttons.append(help);
        }
        rows->addLayout(buttonRow(buttons));
        buttons[preset]->setDefault(true);
        buttons[preset]->setFocus();
    }

    bool isForeseen() const override { return isCalled && !isByTheWay && isQuestion(); }
    bool isSurprise() const override { return isByTheWay && isQuestion(); }
    static constexpr int firstOfOwn = 100; // The answers that a question brings count from here.
    void reject() override { done(whenClosed); }
    void done(int answer) override
    {
        if (isVisible()) // The first answer counts.
            QDialog::done(answer);
    }

protected:
    void keyPressEvent(QKeyEvent *event) override
    {
        for (QPushButton *button : buttons) // Y and N answer without Alt
            if (event->text().size() == 1 && button->text().contains("(&" + event->text().toUpper() + ")"))
                return button->click();
        QDialog::keyPressEvent(event);
    }

private:
    static const char *sign(int style)
    {
        switch (style & signBits) {
        case Msg::Critical: return "critical";
        case Msg::Question: return "question";
        case Msg::Exclamation: return "exclamation";
        case Msg::Information: return "information";
        default: return nullptr;
        }
    }

    void addAnswers(int kind)
    {
        const bool hasYesAndNo = kind == Msg::YesNo || kind == Msg::YesNoCancel;
        if (hasYesAndNo) {
            add("はい(&Y)", Msg::yesPressed);
            add("いいえ(&N)", Msg::noPressed);
        }
        else if (kind == Msg::RetryCancel) {
            add("再試行(&R)", Msg::retryPressed);
        }
        else if (kind != onlyCancel) {
            add("OK", Msg::okPressed);
        }
        if (kind == Msg::OkCancel || kind == Msg::YesNoCancel || kind == Msg::RetryCancel || kind == onlyCancel)
            add("キャンセル", Msg::cancelPressed);
        whenClosed = answerOfClosing(kind);
    }

    void add(const QString &caption, int answer)
    {
        const auto button = new AnswerButton(caption);
        QObject::connect(button, &QPushButton::clicked, this, [this, answer] { done(answer); });
        buttons.append(button);
    }

    bool isQuestion() const { return whenClosed != Msg::okPressed; }

    const bool isCalled; // by a command of the user's
    const bool isByTheWay;
    QList<QPushButton *> buttons;
    int whenClosed = Msg::okPressed;
};

QStringList filters(const QString &pairs)
{
    QStringList result;
    const QStringList parts = pairs.split(u'|');
    for (qsizetype i = 0; i + 1 < parts.size(); i += 2) {
        QStringList patterns = parts[i + 1].split(u';', Qt::SkipEmptyParts);
        patterns.replaceInStrings("*.*", "*");
        result.append(parts[i].trimmed() + " (" + patterns.join(u' ') + ')');
    }
    return result;
}

QIcon smallIcon(const char *name)
{
    return toIcon(Picture::resource(QString(":/icons/%1.svg").arg(name), {16, 16}));
}

class FileIcons final : public QAbstractFileIconProvider {
public:
    QIcon icon(IconType type) const override { return type == File ? sheet : folder; }
    QIcon icon(const QFileInfo &entry) const override { return entry.isDir() ? folder : sheet; }

private:
    const QIcon folder = smallIcon("folder");
    const QIcon sheet = smallIcon("estimate");
};

// It asks for a name and changes nothing on the disk. A name may be typed as the program spells it.
class FileDialog final : public QFileDialog {
public:
    FileDialog(const QString &title, AcceptMode mode) : QFileDialog(activeWindow(), title)
    {
        setOption(DontUseNativeDialog);
        setOption(DontConfirmOverwrite); // callers ask in their own words
        setOption(ReadOnly);
        setAcceptMode(mode);
        setFileMode(mode == AcceptOpen ? ExistingFile : AnyFile);
        // Qt knows no name that begins with C:\ and would leave the button grey.
        const auto *const name = findChild<QLineEdit *>("fileNameEdit");
        const auto *const buttons = findChild<QDialogButtonBox *>("buttonBox");
        if (auto *const go = buttons ? buttons->button(mode == AcceptOpen ? buttons->Open : buttons->Save) : nullptr)
            connect(name, &QLineEdit::textChanged, go,
                    [go](const QString &typed) { go->setEnabled(!typed.isEmpty()); });
    }

private:
    void accept() override
    {
        auto *const name = findChild<QLineEdit *>("fileNameEdit");
        if (!name)
            return QFileDialog::accept();
        const QString typed = name->text().trimmed();
        const bool isFull = typed.startsWith("\\\\") || typed.mid(1, 2) == ":\\", opens = fileMode() == ExistingFile;
        QString path = typed;
        const bool isKnown =
            !isFull || tried([&] { path = QString::fromUtf8(Paths::real(typed, Paths::Kind::Folder)); }) == 0;
        const QFileInfo file(directory(), path);
        if (!typed.isEmpty() && !(isKnown && (opens ? file.exists() : file.dir().exists()))) {
            msgBox(typed + (opens ? "\rファイルが見つかりません" : "\rこのフォルダはありません"), Msg::Exclamation,
                   windowTitle());
            return;
        }
        if (!opens && !typed.isEmpty() && !file.isDir() && !hasKnownEnding(file.fileName()))
            path += ending();
        name->setText(path);
        QFileDialog::accept();
    }

    // What stands behind another point belongs to the name: "請求 2026.4月".
    bool hasKnownEnding(const QString &name) const
    {
        static const QRegularExpression ending(R"(\*(\.[^\s.*)]+))");
        for (auto known = ending.globalMatch(nameFilters().join(u' ')); known.hasNext();)
            if (name.endsWith(known.next().captured(1), Qt::CaseInsensitive))
                return true;
        return false;
    }

    QString ending() const // of the files that the chosen filter shows
    {
        const QString pattern = selectedNameFilter().section(u'(', -1).section(u')', 0, 0).section(u' ', 0, 0);
        return pattern.startsWith("*.") ? pattern.mid(1) : QString();
    }
};

// The program's own icons, and one table in which no size or date is cut short.
void dressFileList(QFileDialog &dialog, FileIcons &icons)
{
    dialog.setIconProvider(&icons);
    for (const auto &[name, icon] :
         {std::pair{"backButton", "go-previous"}, {"forwardButton", "go-next"}, {"toParentButton", "go-up"}})
        if (const auto button = dialog.findChild<QToolButton *>(name))
            button->setIcon(smallIcon(icon));
    dialog.setViewMode(QFileDialog::Detail);
    for (const char *name : {"newFolderButton", "listModeButton", "detailModeButton"})
        if (const auto button = dialog.findChild<QToolButton *>(name))
            button->hide();

    enum Column { Name, Size, Kind, Date };
    if (const auto table = dialog.findChild<QTreeView *>("treeView")) {
        table->hideColumn(Kind);
        table->sortByColumn(Name, Qt::AscendingOrder);
        table->header()->setStretchLastSection(false);
        table->header()->setSectionResizeMode(QHeaderView::ResizeToContents);
        table->header()->setSectionResizeMode(Name, QHeaderView::Stretch);
    }
}

// The user finds a file again there; the program's own folder is hidden from him.
QString documentsFolder()
{
    for (const auto place : {QStandardPaths::DocumentsLocation, QStandardPaths::HomeLocation})
        if (const QString path = QStandardPaths::writableLocation(place); QFileInfo::exists(path))
            return path;
    return {};
}

std::optional<QString> askFile(const FileQuestion &question, QFileDialog::AcceptMode mode)
{
    if (fileReply)
        return fileReply(question);
    speakJapanese();
    FileIcons icons; // It must outlive the dialog.
    FileDialog dialog(question.title.isEmpty() ? App::name : question.title, mode);
    dialog.setNameFilters(filters(question.filter));
    dressFileList(dialog, icons);

    const QString home = QString::fromUtf8(Paths::drives());
    QList<QUrl> places;
    for (const QByteArray &drive : Paths::names(Paths::drives()))
        places.append(QUrl::fromLocalFile(home + '/' + QString::fromUtf8(drive)));
    for (const auto place :
         {QStandardPaths::DesktopLocation, QStandardPaths::DocumentsLocation, QStandardPaths::HomeLocation})
        if (const QString path = QStandardPaths::writableLocation(place); QFileInfo::exists(path))
            places.append(QUrl::fromLocalFile(path));
    dialog.setSidebarUrls(places);
    fitDialog(dialog, {760, 480});
    if (const auto halves = dialog.findChild<QSplitter *>())
        halves->setSizes({140, 600}); // shares of the width
    dress(dialog);

    QString folder = question.folder;
    if (tried([&] {
            QString real =
                folder.isEmpty() ? documentsFolder() : QString::fromUtf8(Paths::real(folder, Paths::Kind::Folder));
            // The machine's whole disk is a drive too, but its user knows it by its own names.
            if (const QString disk = home + "/z"; real.startsWith(disk + '/') && QFileInfo(disk).symLinkTarget() == "/")
                real.remove(0, disk.size());
            dialog.setDirectory(real);
        }) != 0)
        dialog.setDirectory(home + "/c");
    dialog.selectFile(question.name);
    if (answerTo(dialog) != QDialog::Accepted || dialog.selectedFiles().isEmpty())
        return {};
    return Paths::stored(dialog.selectedFiles().first().toUtf8());
}

class FontDialog : public QDialog {
public:
    explicit FontDialog(const Font &preset) : QDialog(activeWindow()), chosen(preset)
    {
        setWindowTitle("フォント");
        const auto rows = new QVBoxLayout(this);
        rows->setContentsMargins(margin, margin, margin, margin);
        rows->setSpacing(gap);
        const auto lists = new QHBoxLayout;
        lists->setSpacing(gap);
        rows->addLayout(lists);

        names.addItems(Font::names());
        if (const auto found = names.findItems(preset.name, Qt::MatchFixedString); !found.isEmpty())
            names.setCurrentItem(found.first());
        lists->addWidget(&names, 3);
        for (const int size : {6, 7, 8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 28, 36, 48, 72})
            sizes.addItem(QString::number(size));
        sizes.setEditable(true);
        sizes.setCurrentText(QString::number(preset.size));
        bold.setChecked(preset.bold);
        italic.setChecked(preset.italic);
        const auto column = new QVBoxLayout;
        column->setSpacing(gap);
        column->addWidget(new QLabel("大きさ"));
        for (QWidget *const part : std::initializer_list<QWidget *>{&sizes, &bold, &italic})
            column->addWidget(part);
        column->addStretch();
        lists->addLayout(column, 1);

        sample.setFixedHeight(72);
        sample.setAlignment(Qt::AlignCenter);
        sample.setFrameShape(QFrame::StyledPanel);
        sample.setBackgroundRole(QPalette::Base);
        sample.setAutoFillBackground(true);
        rows->addWidget(&sample);

        const auto ok = new QPushButton("OK"), cancel = new QPushButton("キャンセル");
        rows->addLayout(buttonRow({ok, cancel}));
        ok->setDefault(true);
        connect(ok, &QPushButton::clicked, this, &QDialog::accept);
        connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
        connect(&names, &QListWidget::currentRowChanged, this, &FontDialog::showSample);
        connect(&sizes, &QComboBox::currentTextChanged, this, &FontDialog::showSample);
        connect(&bold, &QCheckBox::toggled, this, &FontDialog::showSample);
        connect(&italic, &QCheckBox::toggled, this, &FontDialog::showSample);
        fitDialog(*this, {440, 400});
        showSample();
    }

    Font chosen;

private:
    void showSample()
    {
        if (names.currentItem())
            chosen.name = names.currentItem()->text();
        if (const double size = sizes.currentText().toDouble(); size >= 1 && size <= 500)
            chosen.size = size;
        chosen.bold = bold.isChecked();
        chosen.italic = italic.isChecked();
        sample.setFont(toQt(chosen));
        sample.setText("御見積書 ¥1,234,567");
    }

    QListWidget names;
    QComboBox sizes;
    QCheckBox bold{"太字"}, italic{"斜体"};
    QLabel sample;
};

}

int msgBox(const QString &text, int style, const QString &title, int helpTopic)
{
    if (Unattended::now())
        return answerOfClosing(style & buttonBits);
    if (msgBoxReply)
        return msgBoxReply(text, style, title);
    MessageBox box(text, style, title, helpTopic);
    return answerTo(box, text);
}

bool askYesNo(const QString &question, int style, const QString &title)
{
    return msgBox(question, Msg::YesNo + style, title) == Msg::yesPressed;
}

bool askOkCancel(const QString &question, int style, const QString &title)
{
    return msgBox(question, Msg::OkCancel + style, title) == Msg::okPressed;
}

int askOneOf(const QString &question, const QStringList &answers, const QString &title, int helpTopic)
{
    if (Unattended::now())
        return -1;
    if (msgBoxReply) { // "Yes" is the first answer, and "no" the last one.
        const int reply = msgBoxReply(question, Msg::YesNoCancel + Msg::Question, title);
        return reply == Msg::yesPressed ? 0 : reply == Msg::noPressed ? int(answers.size()) - 1 : -1;
    }
    MessageBox box(question, Msg::Question, title, helpTopic, answers);
    return std::max(answerTo(box, question) - MessageBox::firstOfOwn, -1);
}

void beep()
{
    needApplication();
    QApplication::beep();
}

std::optional<QString> askOpenFile(const FileQuestion &question)
{
    return askFile(question, QFileDialog::AcceptOpen);
}

std::optional<QString> askSaveFile(const FileQuestion &question)
{
    return askFile(question, QFileDialog::AcceptSave);
}

std::optional<Color> askColor(Color preset)
{
    speakJapanese();
    QColorDialog dialog(toQt(preset), activeWindow());
    dialog.setWindowTitle("色の設定");
    dialog.setFont(toQt(dialogFont()));
    dialog.setOption(QColorDialog::DontUseNativeDialog);
    dress(dialog);
    return answerTo(dialog) == QDialog::Accepted ? std::optional(fromQt(dialog.selectedColor())) : std::nullopt;
}

std::optional<Font> askFont(const Font &preset)
{
    FontDialog dialog(preset);
    return answerTo(dialog) == QDialog::Accepted ? std::optional(dialog.chosen) : std::nullopt;
}
