// What differs between estimates and bills.
#pragma once

#include <QStringList>

namespace basEstimate {

QStringList GetEstFaceTitle(int kind, int book); // of the 28 cover fields, from 0
QString KindPath(int kind);                      // 0 estimates, else bills

}
