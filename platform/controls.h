// Everything a window is made of.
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
#include "text_box.h"
