#include "transfer_record.h"

static QString pathFor(const BookPlace &destination)
{
    return destination.listPath(".TRN");
}

TransferRecord::TransferRecord(const BookPlace &destination)
    : file(File::binary(pathFor(destination), File::WriteAlone))
{
    const QStringList fields = QString::fromUtf8(file.get(1, int(file.size()))).split('\n');
    step = {fields.value(0), fields.value(1).toInt(), fields.value(2).toInt(), fields.value(3).toInt()};
}

TransferRecord::~TransferRecord()
{
    const QString path = file.path();
    tried([this] { file.close(); });
    if (step.arrival == 0)
        tried([&] { File::remove(path); });
}

bool TransferRecord::isInUse(const BookPlace &destination)
{
    return tried([&] { File::binary(pathFor(destination), File::Change); }) == Err::Locked;
}

// Each record covers the one before.
void TransferRecord::note(const Step &next)
{
    constexpr int length = 1000;
    const QString text = QString("%1\n%2\n%3\n%4\n").arg(next.source).arg(next.BS).arg(next.number).arg(next.arrival);
    file.put(1, text.toUtf8().leftJustified(length));
    step = next;
}

void TransferRecord::clear()
{
    step = {};
}
