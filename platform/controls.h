// Everything a window is made of. It reads like a table, with one line for each event:
//
//     class frmCopy : public Form {
//     public:
//         frmCopy() : Form("frmCopy", "複写", 3300, 1200) { Ok.on.click = &frmCopy::Ok_Click; }
//
//         //              in    name       left top width height  caption
//         TextBox txtName{this, "txtName", {90,  90, 3000, 330}};
//         Button  Ok     {this, "Ok",      {90, 600, 1500, 420}, "複写実行", {.isDefault = true}};
//
//     private:
//         void Ok_Click() { hide(); }
//     };
//
//     the<frmCopy>().showModal();             // loads it; returns when it is hidden or unloaded
#pragma once

#include "platform/controls/buttons.h"
#include "platform/controls/containers.h"
#include "platform/controls/figures.h"
#include "platform/controls/label.h"
#include "platform/controls/lists.h"
#include "platform/controls/outline.h"
#include "platform/controls/ranges.h"
#include "platform/controls/text_box.h"
#include "platform/controls/timer.h"
#include "platform/dialogs/dialogs.h"
#include "platform/forms/array.h"
#include "platform/forms/form.h"
#include "platform/forms/menu.h"
#include "platform/forms/screen.h"
#include "platform/forms/waits.h"
#include "platform/grid/grid.h"
