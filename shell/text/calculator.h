// The calculator behind line formulas, variables and rates: numbers, brackets and + - * / # ^ on money.
#pragma once

#include "platform/values/value.h"

namespace basQuillon {

bool Fnc_Calc(const QString &formula, QString &result);      // "#": rest of a division; all associate to the left
Money CalcCy(const QString &formula);                        // 0 when it cannot be calculated
bool canCalculate(const QString &formula);                   // It consists of numbers and signs in their places.
QString GetInParenthesis(const QString &text, int position); // Positions count from 1.

// What follows is for other editions.
QString ChooseCalc(const QString &arguments); // "value,limit,result,limit,result..."; "$$" is the value
bool isVariable(const QString &text, int position, int length); // the name there stands alone
int FindCompare(const QString &); // place of the first = < >; negative before a second one
QString CompareLeft(const QString &);
bool CompCalc(const QString &condition); // "5>=3"; without an operator: not 0
QString IfCalc(const QString &condition, const QString &then, const QString &otherwise = {});
QString ReplaceTag(QString); // "<today>", "<member>"

}
