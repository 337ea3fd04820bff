#include "menu_state.h"

#include "shell/core/build.h"

namespace Prices {

namespace {

using Editing = PriceFrame::Editing;

void enableCommands(PriceFrame &f, const PriceBook &book, const Father &father)
{
    const bool items = book.level() == Level::Items;
    const bool names = book.level() == Level::Names;
    const bool variants = book.level() == Level::SubList && book.linkRow().link()->kind == Link::Variants;
    const bool idle = f.editing() == Editing::Nothing;
    const bool inDetail = f.editing() == Editing::Detail;
    const bool writable = !book.isReadOnly();
    const bool changing = idle && writable;
    const bool quoting = !father.EstLock();

    // clang-format off
    const std::pair<QList<Control *>, bool> table[] = {
        {{&f.mnuUse},                                   quoting && (idle || inDetail)},
        {{&f.mnuAllUse},                                quoting && idle},
        {{&f.mnuReg, &f.mnuAllReg},                     idle}, // It says who else has the list open.
        {{&f.btnReg},                                   !inDetail},
        {{&f.mnuLineName},                              changing},
        {{&f.mnuIns, &f.mnuPopLineIns},                 changing},
        {{&f.mnuDel, &f.mnuPopLineDel},                 changing},
        {{&f.mnuRev, &f.mnuPopLineRev},                 changing && book.deletedCount() > 0},
        {{&f.mnuRaise},                                 changing && book.RowCount() > 0},
        {{&f.mnuDown, &f.mnuAllSel},                    idle},
        {{&f.btnDN},                                    !inDetail},
        {{&f.mnuUP, &f.btnUP},                          !items && (idle || inDetail)},
        {{&f.mnuPath, &f.mnuPriceCopy, &f.mnuItemTree}, items && idle},
        {{&f.mnuRepaire, &f.mnuItemInp},                items && changing},
        {{&f.mnuItemFloor},                             items && changing && f.mnuItemTree.checked()},
        {{&f.mnuFloor},                                 names && changing},
        {{&f.mnuSponser},                               names && changing && !book.linkAt(book.CurRow())},
        {{&f.mnuRef},                                   variants && changing},
        {{&f.mnuCost},                                  !items && changing},
        {{&f.mnuUnit},                                  !items},
        {{&f.mnuSponserDel},                            writable && basBrisk::NewSponserForm && !book.index().supplierLines.isEmpty()},
        {{&f.mnuDic},                                   true},
    };
    // clang-format on
    for (const auto &[controls, enabled] : table)
        for (Control *control : controls)
            control->setEnabled(enabled);
    if (idle)
        for (MenuItem *ofText : {&f.text.mnuCut, &f.text.mnuCopy, &f.text.mnuPaste, &f.modes.mnuXfer})
            ofText->setEnabled(false);
}

void nameMove(PriceFrame &f, MenuItem &item, Button &button, const QString &target, const QString &ending)
{
    item.setCaption(target + ending);
    button.setTag(target);
    button.setToolTip(target);
    button.setCaption(f.barMenu.mnuToolBoxNotext.checked() ? QString() : target);
}

void nameMoves(PriceFrame &f, const PriceBook &book)
{
    const bool leadsToNames = book.level() == Level::SubList;
    const Level above = f.editing() == Editing::Detail ? book.level() : leadsToNames ? Level::Names : Level::Items;
    nameMove(f, f.mnuUP, f.btnUP, nameOf(above), "ﾘｽﾄ(&U)");

    if (book.level() == Level::Items)
        nameMove(f, f.mnuDown, f.btnDN, "名称", "ﾘｽﾄ(&D)");
    else if (const std::optional<Link> link = book.linkAt(book.CurRow()))
        nameMove(f, f.mnuDown, f.btnDN, link->kind == Link::Variants ? "内容" : "製品", "ﾘｽﾄ(&D)");
    else
        nameMove(f, f.mnuDown, f.btnDN, "詳細", "(&D)");
}

}

QString nameOf(Level level)
{
    switch (level) {
    case Level::Items: return "項目";
    case Level::Names: return "名称";
    case Level::SubList: break;
    }
    return "内容";
}

void MenuChecked(PriceFrame &frame, const PriceBook &book, const Father &father)
{
    enableCommands(frame, book, father);
    nameMoves(frame, book);
    frame.mnuLock.setChecked(book.Locked());
    for (int line = 0; line < priceLines; ++line) {
        frame.mnuPriceLine[line].setUserText(book.lineName(line));
        frame.mnuPriceLine[line].setChecked(line == book.udPos);
    }
    frame.setCaption(book.level() == Level::Items ? "単価ﾘｽﾄ >" + book.folder().path()
                                                  : "単価ﾘｽﾄ [" + book.item().name.text() + ']');
}

}
