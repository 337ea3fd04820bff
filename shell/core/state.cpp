#include "state.h"

Folders folders;
Books books;
Company company;
Look look;
Typing typing;
Services services;
Membership members;
