// Sections that stand as a lump sum above their own lines, which are set further in. Here such a row is a heading, or
// its lines would count twice:
//
//     工種        種別       単位    数量      金額
//     道路土工               式         1   600,000
//                 掘削       m3       100   400,000
//                 残土処分   m3       100   200,000
#pragma once

#include "row_reader.h"

std::vector<bool> areHeads(const std::vector<TableRow> &, const std::vector<ReadRow> &);
