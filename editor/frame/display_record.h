// The member's standard for the sheets of one kind of document, as the format dialog has stored it.
#pragma once

#include "editor/panels/detail_panels.h"

// Colours and zoom always hold; the rest only where the member has fixed his format for all documents.
void applyDisplayRecord(EstimateWindow &, DetailPanels &);
