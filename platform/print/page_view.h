#pragma once

#include "page.h"
#include "platform/forms/control.h"

class PageView : public Control { // The sheet fills its place, at any size.
public:
    using Control::Control;
    const char *typeName() const override { return "PageView"; }
    const Page &shownPage() const { return *sheet; }
    void setPage(const Page &);

private:
    std::unique_ptr<View> makeView() override;

    Kept<Page> sheet{this, Page()};
};
