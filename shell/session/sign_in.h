// Who is at work, and what changes with him.
#pragma once

class Form;

namespace basQuillon {

// The number is a place in the table of members, where the visitor stands at 0.
void SignIn(int member);                       // This is for the start of the program.
bool ChangeMember(int member, Form &question); // This is for later. False: somebody else is to be chosen.

void LoadRates();      // 掛け率
void LoadMemberData(); // his settings, units, rates, words, and the company of his book

}
