/*
 * Splits total experience into levels by subtracting what each level needs, because `m_Value`
 * belongs to one level and isn't a running total.
 */
#include "data/tables/play/ExpData.h"

#include <algorithm>

int64_t ExpData::GetExpInLv(int lv, int64_t exp) {
  const auto& levels = Datas();
  lv = std::clamp(lv, 0, levels.size());
  for (int i = 0; i < lv; ++i) exp -= levels.At(i)->m_Value;
  return std::max<int64_t>(exp, 0);
}

float ExpData::GetLvProgress(int lv, int64_t exp) {
  const ExpData* level = Datas().At(std::max(lv, 0));
  if (!level || level->m_Value <= 0) return 1;
  return float(GetExpInLv(lv, exp)) / float(level->m_Value);
}

LvData ExpData::GetLvByExp(int64_t exp) {
  int lv = 0;
  for (const auto& level : Datas()) {
    // With needs of 100 and 200, 250 points leave 150 in level 1: progress 0.75.
    if (exp < level.m_Value) return {lv, float(std::max<int64_t>(exp, 0)) / float(level.m_Value)};
    exp -= level.m_Value;
    ++lv;
  }
  // Beyond the table, the last level counts as full.
  return {std::max(lv - 1, 0), 1};
}
