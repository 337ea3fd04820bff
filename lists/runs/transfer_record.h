// While documents come from another disk, the station holds this file beside the list open, and notes each one in it
// before it comes. So others can tell a transfer that runs from one whose station has died, and the next goes on there.
#pragma once

#include "lists/book/shelf.h"

class TransferRecord {
public:
    explicit TransferRecord(const BookPlace &destination); // Err::Locked: another station is bringing documents in.
    ~TransferRecord();
    Q_DISABLE_COPY_MOVE(TransferRecord)

    static bool isInUse(const BookPlace &destination);

    struct Step {
        QString source; // the folder that the document comes from
        int BS = 0;
        int number = 0;  // that it has there
        int arrival = 0; // and here
    };
    const Step &last() const { return step; } // of a transfer that did not come to its end
    void note(const Step &);
    void clear();

private:
    File file;
    Step step;
};
