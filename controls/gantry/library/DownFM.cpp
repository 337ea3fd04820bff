#include "DownFM.h"

#include "platform/files/file.h"
#include "platform/values/sjis.h"

namespace gantry::DownFM {

static bool FileExists(const QString &path)
{
    return !path.isEmpty() && !path.contains('*') && !path.contains('?') && File::exists(path);
}

static QByteArray sjisPair(int lead, int trail)
{
    const bool oddRow = lead % 2 == 1;
    const int first = lead == 0xFF ? 0 : (lead + 1) / 2 + (lead <= 0xDE ? 0x30 : 0x70);
    int second = trail - (oddRow ? 0x61 : 2);
    if (oddRow && second > 0x7E)
        ++second;
    if (second < 0)
        fail(Err::Overflow);
    return QByteArray(1, char(first)) + char(second);
}

static QByteArray eucToSjis(const QByteArray &euc)
{
    constexpr int halfWidthKana = 0x8E;
    QByteArray sjis;
    sjis.reserve(euc.size());
    for (qsizetype i = 0; i < euc.size(); ++i) {
        const int byte = quint8(euc[i]);
        const int next = i + 1 < euc.size() ? quint8(euc[i + 1]) : 0;
        if (byte == '\r' || byte == '\n')
            sjis += "\r\n";
        else if (byte <= 0x7F)
            sjis += char(byte);
        else if (byte == halfWidthKana)
            sjis += euc.mid(i + 1, 1);
        else
            sjis += sjisPair(byte, next);
        if (byte > 0x7F || (byte == '\r' && next == '\n'))
            ++i;
    }
    return sjis;
}

void prepareWorkingFolder()
{
    const OnError skip{Answer::Next};
    const QString folder = workingFolder();
    Folder::makeAll(folder);
    for (const QString &name : Folder::list(folder + "*.*"))
        File::remove(folder + name);
}

QString workingFolder()
{
    return Folder::temporary() + "GantryTemp\\";
}

QString UrlFileName(const QString &url)
{
    return url.section('/', -1);
}

QString FileExtension(const QString &name)
{
    const QString extension = name.section('.', -1);
    return extension.size() <= 4 ? extension : QString();
}

QString StripExtension(const QString &name)
{
    if (!name.contains('.'))
        fail(Err::BadCall);
    return name.left(name.lastIndexOf('.'));
}

QString ChangeExtension(const QString &name, const QString &extension)
{
    return StripExtension(name) + '.' + extension;
}

QString nameForAddress(const QString &url)
{
    const QString name = UrlFileName(url);
    // Such a name could lead out of the folder that it is saved in.
    if (name.contains('\\') || name.contains(':'))
        fail(Err::BadFile);
    if (name.isEmpty())
        return "sample.htm";
    return FileExtension(name).toLower() == "jpeg" ? ChangeExtension(name, "jpg") : name;
}

QString UniqueFilePath(const QString &folder, QString &name)
{
    constexpr int mostNumbers = 32767;
    const QString given = name;
    for (int number = 1; FileExists(folder + name); ++number) {
        if (number > mostNumbers)
            fail(Err::Overflow);
        name = StripExtension(given) + "_(" + QString::number(number) + ")." + FileExtension(given);
    }
    return folder + name;
}

QString EucToSjisFile(const QString &source, const QString &target)
{
    const QByteArray sjis = eucToSjis(File::content(source));
    if (sjis.isEmpty())
        fail(Err::NoData);
    File::replace(target, sjis);
    return Sjis::decode(sjis);
}

}
