#pragma once

// How an amount becomes whole yen. AsSet is the company's rounding of tax. A list's entries store these numbers.
enum class Rounding { AsSet, Down, HalfUp, Up };
