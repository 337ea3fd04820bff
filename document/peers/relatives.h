// Documents and ledgers that were opened from one another know each other, so that they can exchange their fields and
// none is closed under a window that still needs it.
#pragma once

#include "platform/forms/form.h"

struct Relatives {
    Ref<Form> ObjectAncestor;
    Ref<Form> SiteAncestor;
    Ref<Form> CustomAncestor;
    Ref<Form> EstAncestor;
    Ref<Form> BilAncestor;

    bool any() const { return ObjectAncestor || SiteAncestor || CustomAncestor || EstAncestor || BilAncestor; }
};

struct HasRelatives {
    virtual ~HasRelatives() = default;
    Relatives relatives;
};
