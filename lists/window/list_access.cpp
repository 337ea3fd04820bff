#include "list_access.h"

ListAccess::ListAccess(ListFrame &window) : frame(window) {}

void ListAccess::turnTo(const BookPlace &place)
{
    book = Book(place);
    book.noteWindow = [this](PickHeader &header) {
        if (!frame.isLoaded())
            return;
        header.mnuToolBox = frame.barMenu.mnuToolBox.checked();
        header.mnuStatus = frame.barMenu.mnuStatus.checked();
    };
    PickBlocked = false;
}

WaitForStation ListAccess::waitFor(const Book &whose) const
{
    return {frame.KindTitle() + "一覧が開きません。(" + whose.place().listPath() + ')', frame.CaptionBase()};
}

// A folder that is not there has no list; the command says what follows from that.
Answer ListAccess::answer(int error, const WaitForStation &wait)
{
    if (error == Err::NoPath || error == Err::BadFile)
        return Answer::Leave;
    const Answer reply = wait(error);
    if (reply == Answer::Report && beforeReport)
        beforeReport();
    return reply;
}
