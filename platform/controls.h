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

#include "array.h"
#include "buttons.h"
#include "containers.h"
#include "dialogs.h"
#include "figures.h"
#include "form.h"
#include "grid.h"
#include "label.h"
#include "lists.h"
#include "menu.h"
#include "outline.h"
#include "ranges.h"
#include "screen.h"
#include "text_box.h"
#include "timer.h"
#include "waits.h"
