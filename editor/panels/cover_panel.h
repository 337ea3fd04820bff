// The cover: lays its fields out and shows what the document holds.
#pragma once

#include "editor/window/notices.h"

class CoverPanel : public CoverView {
public:
    CoverPanel(EstimateWindow &, Notices &);

    void FaceSet();    // titles and contents of the fields, once the document's cover is read
    void FaceFormat(); // at the cover's zoom

    QString Face(int field) const;
    void Face(int field, const QString &);

private:
    EstimateWindow &window;
};
