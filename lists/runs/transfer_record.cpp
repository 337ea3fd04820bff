#include "transfer_record.h"

static QString pathFor(const BookPlace &destination)
{
    return destination.listPath(".TRN");
}

TransferRecord::TransferRecord(const BookPlace &destination)
    : file(File::binary(pathFor(destination), File::WriteAlone))
{}

TransferRecord::~TransferRecord()
{
    const QString path = file.path();
    tried([this] { file.close(); });
    tried([&] { File::remove(path); });
}

bool TransferRecord::isInUse(const BookPlace &destination)
{
    return tried([&] { File::binary(pathFor(destination), File::Change); }) == Err::Locked;
}
