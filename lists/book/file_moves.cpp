#include "file_moves.h"

#include "platform/files/file.h"

// Where one step cannot be undone, the earlier ones would meet the wrong file.
FileMoves::~FileMoves()
{
    tried([this] {
        while (!steps.isEmpty()) {
            const Step last = steps.takeLast();
            if (last.from.isEmpty())
                File::remove(last.to);
            else
                File::rename(last.to, last.from);
        }
    });
}

void FileMoves::rename(const QString &from, const QString &to)
{
    File::rename(from, to);
    steps.append({from, to});
}

void FileMoves::putAside(const QString &file, const QString &aside)
{
    if (!File::exists(file))
        return;
    if (File::exists(aside))
        File::remove(aside);
    rename(file, aside);
}

void FileMoves::copy(const QString &from, const QString &to)
{
    File::copy(from, to);
    steps.append({{}, to});
}

void FileMoves::write(const QString &file, const QByteArray &content)
{
    File::replace(file, content);
    steps.append({{}, file});
}

QStringList FileMoves::keep()
{
    QStringList arrived;
    for (const Step &step : std::exchange(steps, {})) {
        arrived.removeAll(step.from);
        arrived.append(step.to);
    }
    return arrived;
}
