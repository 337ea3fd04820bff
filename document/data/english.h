// The English texts of a line stand on its cost side. There the firm also keeps what no customer is to read:
// "[a remark]" and "<supplier::article>".
#pragma once

#include <QString>

class clsEstimate;

QString englishIn(const QString &costText);
QString asRemark(QString); // What is no English text already stays as it is.

// What stood on the cost side before the document became an English one may be either; the user is asked.
void beginEnglish(clsEstimate &);
