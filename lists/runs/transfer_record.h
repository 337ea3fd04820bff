// While documents come from another disk, the station holds this file beside the list open. So others can tell a
// transfer that runs from one whose station has died.
#pragma once

#include "lists/book/shelf.h"

class TransferRecord {
public:
    explicit TransferRecord(const BookPlace &destination); // Err::Locked: another station is bringing documents in.
    ~TransferRecord();
    Q_DISABLE_COPY_MOVE(TransferRecord)

    static bool isInUse(const BookPlace &destination);

private:
    File file;
};
