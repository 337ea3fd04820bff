#include "company.h"

Company company;
