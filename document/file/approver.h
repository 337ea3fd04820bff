// Who has approved a document against the member who is signed in. He may not change it then, nor put another content
// in its place.
#pragma once

#include "document/data/cover.h"

#include <functional>

// His member number, or 0 for nobody. The earlier its letter in the alphabet, the higher a rank is.
int approverOver(const QList<Permit> &,
                 const std::function<bool(QString rank, QString own)> &counts = std::less_equal());
