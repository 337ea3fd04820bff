// ﾃﾞｰﾀ転送: the dialog through which documents leave the office and come in. Both ways return when it is closed.
#pragma once

#include "document_list.h"

struct TransferDialog {
    virtual ~TransferDialog() = default;

    virtual void send(DocumentWindow &) = 0;

    // Sending and receiving. The list's marked document is open unseen; there is none in an empty list.
    virtual void exchange(DocumentList &, DocumentWindow *marked) = 0;
};
