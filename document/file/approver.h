// Who has approved a document against the member who is signed in. He may not change it then, nor put another content
// in its place.
#pragma once

#include "document/data/cover.h"

// Whose stamps count against him.
enum class Stamps { OfHisRankOrHigher, OfHigherRank };

int approverOver(const QList<Permit> &, Stamps = Stamps::OfHisRankOrHigher); // His member number, or 0 for nobody.
