#include "cover_panel.h"

CoverPanel::CoverPanel(EstimateWindow &owner, Notices &) : window(owner)
{
    window.cEst.coverView = this;
}

void CoverPanel::FaceSet() {}

void CoverPanel::FaceFormat() {}

QString CoverPanel::Face(int field) const
{
    return window.cEst.cover.Face[field];
}

void CoverPanel::Face(int field, const QString &text)
{
    window.cEst.cover.Face[field] = text;
}
