#pragma once

#include "page.h"
#include "platform/forms/control.h"

class PageView : public Control { // The sheet fills its place, at any size.
public:
    PageView(In, const char *name, const Place & = {}, const QString &caption = {}, const Extra & = {});
    const char *typeName() const override { return "PageView"; }
    const Page &shownPage() const;
    void setPage(const Page &);

private:
    std::unique_ptr<View> makeView() override;

    Kept<Page> sheet;
};
