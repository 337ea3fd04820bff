// Fields that take numbers, dates or times only. Every way into them asks here.
#pragma once

#include "shell/core/field_mode.h"

#include "platform/values/edited_text.h"

namespace NumberField {

bool accepts(const QString &text);
bool type(EditedText &, QChar);               // false: the key has no place there
bool isSignBehind(const EditedText &, QChar); // Who types it behind a figure may be calculating.

}

namespace TimeField { // a template: "    /  /  ", "  :  " or "  :  :  "

QString blank(FieldMode mode, const QString &text = {});
bool accepts(FieldMode mode, const QString &text);   // a template, however much of it is filled
QString filled(FieldMode mode, const QString &text); // the template with the text's value; what cannot be read stays

void type(EditedText &, FieldMode mode, QChar digitOrBlank);
void deleteBack(EditedText &, FieldMode mode);
void clearSelected(EditedText &, FieldMode mode);
void move(EditedText &, FieldMode mode, int step); // The caret skips the separators.

}
