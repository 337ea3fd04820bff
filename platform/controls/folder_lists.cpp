#include "line_list.h"
#include "lists.h"
#include "platform/files/file.h"
#include "platform/files/paths.h"
#include "platform/forms/view.h"

#include <QFileInfo>
#include <QKeyEvent>

namespace {

constexpr int patience = 3; // seconds for a server to answer

void mustAnswer(const QString &folder)
{
    if (Folder::answers(folder, patience))
        return;
    const QString root = Folder::root(folder);
    if (!root.startsWith('\\') && !Folder::drives().contains(root.at(0).toUpper()))
        fail(Err::NoDrive);
    fail(folder != root + '\\' && Folder::answers(root + '\\', patience) ? Err::NoPath : Err::NotReady);
}

}

DriveList::DriveList(In in, const char *name, const Place &place, const QString &text, const Extra &extra)
    : ComboBox(in, name, place, text, [&] {
          Extra e = extra;
          return e.listOnly = true, e;
      }())
{
    on.dropDown = [this] { fill(); };
    on.keyDown = [this] { fill(); }; // The letter may be that of a drive that was linked a moment ago.
}

std::unique_ptr<Control::View> DriveList::makeView()
{
    fill();
    return ComboBox::makeView();
}

// Links are read, not followed: a dead server holds nobody up.
void DriveList::fill()
{
    Items &list = items.untouched();
    const QChar now = list.index < 0 ? Folder::current().at(0).toLower() : list.all[size_t(list.index)].text.at(0);
    list.all.clear();
    list.index = -1;
    for (const QByteArray &file : Paths::names(Paths::drives())) {
        if (file.size() != 1)
            continue;
        const QChar drive = QChar(file[0]).toLower();
        const QString target = QFileInfo(QString::fromUtf8(Paths::drives() + '/' + file)).symLinkTarget(),
                      name = QFileInfo(target).fileName();
        if (drive == now)
            list.index = int(list.all.size());
        list.all.push_back({drive + (name.isEmpty() ? QString(":") : ": [" + name + "]")});
    }
}

void DriveList::setDrive(const QString &text, At at)
{
    const QChar letter = text.isEmpty() ? QChar() : text.at(0).toLower();
    if (letter == drive().left(1))
        return;
    const bool there = resumable(at, [&] {
        if (letter < u'a' || letter > u'z' || !Folder::drives().contains(letter.toUpper()))
            fail(Err::NoDrive);
        if (!Folder::answers(letter + QString(":\\"), patience))
            fail(Err::NotReady);
        return true;
    });
    fill();
    for (int i = 0; there && i < count(); ++i)
        if (item(i).startsWith(letter))
            setListIndex(i);
}

void DriveList::chosen()
{
    changed();
    on.change.raise(*this);
}

class FolderList::Lines final : public View {
public:
    explicit Lines(FolderList &f) : View(f, new LineList), folders(f), list(static_cast<LineList &>(*widget))
    {
        list.look = [this] {
            return LineList::Look{folders.font(), toQt(folders.foreColor()), toQt(folders.backColor()),
                                  folders.hasFocus()};
        };
        list.line = [this](int i) {
            const Folders &now = *folders.folders;
            const int depth = int(now.chain.size()), indent = std::min(i, depth);
            const bool current = i == now.index;
            return LineList::Line{i < depth ? now.chain[i] + (i == 0 ? "\\" : "") : now.inside[i - depth], indent,
                                  i < depth ? LineList::Sign::Open : LineList::Sign::Closed, current, current};
        };
        list.scrolled = [this](int top) { show(folders.folders->index, top); };
        list.touched = [this](int i, LineList::Touch) { show(i, folders.folders->top); };
        list.entered = [this](int i) { detail::runHandler(folders, "DblClick", [this, i] { enter(i); }); };
    }

    bool takesFocus() const override { return true; }
    void update() override
    {
        const Folders &now = *folders.folders;
        list.show(int(now.chain.size() + now.inside.size()), now.top);
    }
    void key(QKeyEvent &event) override
    {
        const int to = list.key(event.key(), folders.folders->index);
        show(to, list.revealing(to));
    }

private:
    void show(int index, int top)
    {
        folders.folders->index = index;
        folders.folders->top = top;
        update();
    }
    void enter(int i)
    {
        const Folders now = *folders.folders;
        const int depth = int(now.chain.size());
        folders.setPath((now.chain + now.inside.mid(i - depth, 1)).mid(0, i + 1).join('\\') + '\\');
    }

    FolderList &folders;
    LineList &list;
};

FolderList::FolderList(In in, const char *name, const Place &place, const QString &, const Extra &extra)
    : Control(in, name, place, {}, extra.colored(SystemColor::Window)), folders(this, {})
{}

std::unique_ptr<Control::View> FolderList::makeView()
{
    if (folders.untouched().path.isEmpty())
        folders.untouched() = read(Folder::current());
    return std::make_unique<Lines>(*this);
}

FolderList::Folders FolderList::read(const QString &path)
{
    const OnError inner{Answer::Throw};
    const QString full = Paths::full(path);
    mustAnswer(full);
    if (!Folder::exists(full))
        fail(Err::NoPath);
    Folders f{.path = Paths::stored(Paths::real(full, Paths::Kind::Folder))};
    const bool share = f.path.startsWith("\\\\");
    f.chain = f.path.mid(share ? 2 : 0).split('\\', Qt::SkipEmptyParts);
    if (share)
        f.chain = QStringList{"\\\\" + f.chain.mid(0, 2).join('\\')} + f.chain.mid(2);
    f.inside = Folder::folders(f.path + (f.path.endsWith('\\') ? "*" : "\\*"));
    f.index = int(f.chain.size()) - 1;
    return f;
}

void FolderList::setPath(const QString &path, At at)
{
    Folders next = resumable(at, [&] { return read(path); });
    if (next.path.isEmpty())
        return;
    const bool isNew = next.path != folders->path;
    *folders = std::move(next);
    changed();
    if (isNew)
        on.change.raise(*this);
}
