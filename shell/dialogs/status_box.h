// Shows how long work goes on, and lets the user stop it. Questions are asked by msgBox().
//
//     constexpr int kind = Box::Cancel + Msg::Information;
//     StatusBox("検算中...", kind, "検算");
//     while (more() && StatusBox(progress(), kind) != Msg::cancelPressed)
//         work();
//     StatusBox("", Box::Close);
#pragma once

#include "platform/dialogs/dialogs.h"

namespace Box { // kinds beside those of message boxes
constexpr int Cancel = 2, NoButtons = 6, Close = 7;
}

namespace basQuillon {

// A notice with Msg::Ok waits until it is read or the seconds are over; progress boxes answer at once and stay. A title
// begins a new box.
int StatusBox(const QString &text, int kind = Msg::Ok, const QString &title = {}, double seconds = 0);

}
