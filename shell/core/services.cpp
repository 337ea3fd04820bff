#include "services.h"

Services services;
