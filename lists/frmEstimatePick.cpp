#include "frmEstimatePick.h"

void frmEstimatePick::onLoad()
{
    MainWindow::onLoad();
    pctStatus.fit(false); // Nothing is typed here, so the cells of the input method stay away.
    session.Form_Load();
}

// A window that another one has loaded may have stood hidden for hours.
void frmEstimatePick::shown()
{
    view.Form_Resize();
    view.pickDisp([position = fileNum](ListCursor &cursor) {
        if (position != cursor.fileNum() && position == cursor.count())
            cursor.moveTo(position);
    });
    view.takeFocus();
}

void frmEstimatePick::expectCopy()
{
    access.book.endHold();
    view.showFullList();
}

void frmEstimatePick::showCopy(const BookPlace &where, int number)
{
    view.selline({where.isSame(access.book.place()) ? number : 0});
}
