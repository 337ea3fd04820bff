#include "cover_field.h"

#include <algorithm>

// The compiler refuses a row that leaves something open.
#pragma GCC diagnostic error "-Wmissing-field-initializers"

using enum CoverField::Meaning;
using enum FieldMode;

// clang-format off
static constexpr CoverField fields[] = {
    {Cover::IssueDate,          "発行日",    "発行日",    OfJob,     Date},
    {Cover::Name,               "名　　称",  "名　　称",  OfJob,     Ime},
    {Cover::SiteNumber,         "工事番号",  "工事番号",  OfJob,     Alphanumeric},
    {Cover::Site,               "工事場所",  "工事場所",  OfJob,     Ime},
    {Cover::ObjectNumber,       "物件番号",  "物件番号",  OfJob,     Alphanumeric},
    {Cover::Customer,           "宛　　名",  "宛　　名",  OfJob,     Ime},
    {Cover::CustomerNumber,     "顧客番号",  "顧客番号",  OfJob,     Alphanumeric},
    {Cover::CustomerDepartment, "部　　署",  "部　　署",  AsTitled,  Ime},
    {Cover::Contact,            "担当者",    "担当者",    OfJob,     Ime},
    {Cover::Telephone,          "電　話",    "電　話",    OfJob,     Kana},
    {Cover::ExcludedWork,       "別途工事",  "",          AsTitled,  Ime},
    {Cover::Bank,               "",          "振 込 先",  AsTitled,  Ime},
    {Cover::Validity,           "有効期限",  "",          AsTitled,  Ime},
    {Cover::PaymentTerms,       "支払条件",  "",          AsTitled,  Ime},
    {Cover::Remarks,            "備　　考",  "備　　考",  AsTitled,  Ime},
    {Cover::Total,              "合計金額",  "合計金額",  OfJob,     Number},
    {Cover::PlannedPeriod,      "予定工期",  "予定工期",  AsTitled,  Ime},
    {Cover::Received,           "既入金額",  "既入金額",  WhatCame,  Number},
    {Cover::ActualPeriod,       "実行工期",  "実行工期",  AsTitled,  Ime},
    {Cover::ThisTime,           "今回見積",  "今回請求",  OfJob,     Number},
    {Cover::Work,               "工事内容",  "工事内容",  OfJob,     Ime},
    {Cover::Later,              "次回以降",  "次回以降",  OfJob,     Number},
    {Cover::Untitled22,         "",          "",          AsTitled,  Ime},
    {Cover::Tax,                "消 費 税",  "消 費 税",  OfJob,     Ime},
    {Cover::Introducer,         "紹 介 者",  "紹 介 者",  OfJob,     Ime},
    {Cover::Untitled25,         "",          "",          AsTitled,  Ime},
    {Cover::Department,         "担当部署",  "担当部署",  OfJob,     Ime},
    {Cover::Untitled27,         "",          "",          AsTitled,  Ime},
    {Cover::PersonInCharge,     "担　　当",  "担　　当",  OfJob,     Ime},
};
// clang-format on

static_assert(std::ranges::equal(fields, std::views::iota(0, int(Cover::End)), {}, &CoverField::field),
              "Each field of the cover needs its row here, in the order of Cover::Field.");

constinit const std::span<const CoverField> CoverField::all = fields;

const CoverField &CoverField::of(int field)
{
    static constexpr CoverField ofTheFirm{Cover::End, "", "", AsTitled, Ime};
    return field >= 0 && field < int(all.size()) ? all[size_t(field)] : ofTheFirm;
}
