#include "books.h"

Books books;
