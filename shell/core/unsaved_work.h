// A window in which something can be typed tells whether all of it is in its file: as<HoldsWork>(form).
#pragma once

struct HoldsWork {
    virtual ~HoldsWork() = default;
    virtual bool hasUnsavedWork() const = 0;
};
