// The documents of all books whose entries are as asked, by the titles of their files, such as "MI7".
#pragma once

#include "list_file.h"

#include <functional>
#include <QStringList>

QStringList titlesWhere(const std::function<bool(const PickEntry &)> &isMeant);
