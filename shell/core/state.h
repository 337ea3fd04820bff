// Include the header of the owner that you need in place of this one.
#pragma once

#include "books.h"
#include "company.h"
#include "folders.h"
#include "look.h"
#include "membership.h"
#include "services.h"
#include "typing.h"

#include <QDate>

class Form;
