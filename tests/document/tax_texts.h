// What a tax text may say. Whatever reckons, prints, lists or sends a total is tried with each of them.
#pragma once

#include "shell/core/rounding.h"

struct TaxExample {
    int amount;
    const char *text;
    Rounding round; // the company's, whose rate is 5%
    int total, net;
    const char *renewed; // what a copy says when the rate is 10%
};

#pragma GCC diagnostic push
#pragma GCC diagnostic error "-Wmissing-field-initializers" // A new text has to say all of it.

// clang-format off
inline constexpr TaxExample taxExamples[] = {
    {10000, "500",               Rounding::Down,   10500, 10000, "500"},
    {10000, "-1000",             Rounding::Down,   9000,  10000, "-1000"},
    {10000, "-1,000",            Rounding::Down,   9000,  10000, "-1,000"},
    {10000, "▲１,０００円",      Rounding::Down,   9000,  10000, "▲１,０００円"},
    {10000, "１０％",            Rounding::Down,   11000, 10000, "１０％"},
    {10000, "外税８％",          Rounding::Down,   10800, 10000, "外税１０％"},
    {10000, "外税(8%)",          Rounding::Down,   10800, 10000, "外税(10%)"},
    {10000, "税率 8%",           Rounding::Down,   10800, 10000, "税率 10%"},
    {10000, "外税 12.5%切り捨て", Rounding::Down,  11250, 10000, "外税 10%切り捨て"},
    {10000, "消費税 外税１０％", Rounding::Down,   11000, 10000, "消費税 外税１０％"},
    {10000, "外税 2026/12から",  Rounding::Down,   10500, 10000, "外税 2026/12から"},
    {10000, "外税 第2期",        Rounding::Down,   10500, 10000, "外税 第2期"},
    {10000, "外税（2棟）",       Rounding::Down,   10500, 10000, "外税（2棟）"},
    {10000, "外税 2回払い",      Rounding::Down,   10500, 10000, "外税 2回払い"},
    {10000, "外税 A-3棟分",      Rounding::Down,   10500, 10000, "外税 A-3棟分"},
    {10000, "外税 2四半期",      Rounding::Down,   10500, 10000, "外税 2四半期"},
    {10000, "外税 30",           Rounding::Down,   10500, 10000, "外税 30"},
    {10000, "外税：8+",          Rounding::Down,   10800, 10000, "外税：10+"},
    {10800, "内税8%",            Rounding::Down,   10800, 10000, "内税10%"},
    {12345, "8%",                Rounding::Down,   13332, 12345, "10%"},
    {12345, "8%",                Rounding::HalfUp, 13333, 12345, "10%"},
    {12345, "8%",                Rounding::Up,     13333, 12345, "10%"},
    {12345, "外税税率8切り捨て", Rounding::Down,   13332, 12345, "外税税率10切り捨て"},
    {12345, "外税税率8切り上げ", Rounding::Down,   13333, 12345, "外税税率10切り上げ"},
    {12345, "外税税率8四捨五入", Rounding::Down,   13333, 12345, "外税税率10四捨五入"},
    {10000, " 外税 ",            Rounding::Down,   10500, 10000, " 外税 "},
    {12345, "内税税率8切り捨て", Rounding::Down,   12345, 11431, "内税税率10切り捨て"},
    {10500, "内税",              Rounding::Down,   10500, 10000, "内税"},
    {10000, "外税税率５",        Rounding::Down,   10500, 10000, "外税税率１０"},
    {10000, "値引",              Rounding::Down,   10000, 10000, "値引"},
    {10000, "",                  Rounding::Down,   10000, 10000, ""},
    {10000, "税抜",              Rounding::Down,   10000, 10000, "税抜"},
    {10000, "税外",              Rounding::Down,   10500, 10000, "税外"},
};
// clang-format on
#pragma GCC diagnostic pop
