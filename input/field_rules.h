// Fields that take numbers, dates or times only. Every way into them asks here.
#pragma once

#include "platform/values/edited_text.h"

namespace NumberField {

bool accepts(const QString &text);
bool type(EditedText &, QChar); // false: the key has no place there

}

namespace TimeField { // a template: "    /  /  ", "  :  " or "  :  :  "

QString blank(int mode, const QString &text = {});
bool accepts(int mode, const QString &text);   // a template, however much of it is filled
QString filled(int mode, const QString &text); // the template with the text's value; what cannot be read stays

void type(EditedText &, int mode, QChar digitOrBlank);
void deleteBack(EditedText &, int mode);
void clearSelected(EditedText &, int mode);
void move(EditedText &, int mode, int step); // over the separators

}
