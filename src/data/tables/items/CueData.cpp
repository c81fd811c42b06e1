/*
 * Looks up cues and their upgrade levels, and keeps the display texts stored in the cue rows.
 * Prepare fills these texts and the upgrade lists from the table alone; the Update_Str functions
 * then put the durability of the player's own cues into the shared rows.
 */
#include "data/tables/items/CueData.h"

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/tables/ParseData.h"

namespace {
// Counted from 0, so Prepare demands at least 25 rows.
constexpr int kSubstitutePosition = 24;  // of the cue that replaces unknown ids
}

CueData* CueData::GetCueDataById(int id) {
  auto* found = GetDataById(id);
  return found ? found : Datas().At(kSubstitutePosition);
}

std::optional<CueProperty> CueData::GetProperty(int level) const {
  if (level == 0) return CueProperty{m_Force, m_Spin, m_Time, m_Aim};
  if (level < 0 || level > int(Properties.size())) return {};
  // Level 1 is entry 0, because level 0 uses the row's own columns. A malformed entry gives an
  // empty result.
  return Properties[size_t(level - 1)];
}

int CueData::GetUpgradeCost(int level) const {
  // Here the level is the index itself: with three costs, levels 0 to 2 can be upgraded and level
  // 3 returns -1.
  if (level < 0 || level >= int(UpgradeCostItems.size()) || !UpgradeCostItems[size_t(level)]) return -1;
  return UpgradeCostItems[size_t(level)]->Num;
}

bool CueData::IsFullDurability() const {
  return IsPermanent() || GameData::Instance().assetData.GetDurability(*this) == m_Durability;
}

void CueData::UpdateDurability_Str(int durability) {
  Str_Durability = IsPermanent() ? "NA/NA" : std::to_string(durability) + "/" + std::to_string(m_Durability);
}

void CueData::UpdateCharge_Str() { Str_Charge = IsPermanent() ? "0" : std::to_string(m_Charge); }

void CueData::UpdatePorperty_Str() {
  Str_Force = std::to_string(m_Force);
  Str_Spin = std::to_string(m_Spin);
  Str_Time = std::to_string(m_Time);
  Str_Aim = std::to_string(m_Aim);
}

void CueData::Update_Str(const DD_Cue* cue) {
  if (!cue) return;
  // GetCueDataById would be wrong here: for an unknown id, it would overwrite the text of the
  // substitute cue.
  if (auto* row = GetDataById(cue->id)) row->UpdateDurability_Str(cue->durability);
}

void CueData::UpdateAll_Str() {
  for (const auto& [key, cue] : GameData::Instance().assetData.cues) Update_Str(&cue);
}

void CueData::Prepare(std::vector<CueData>& rows) {
  if (rows.size() <= kSubstitutePosition) throw ConfigError("there is no cue for unknown ids");
  for (auto& row : rows) {
    // Replaces the value read from the table, and must come before the sprite name, which is built
    // from it.
    row.m_KeyId = std::to_string(row.m_Id);
    row.Str_Price = std::to_string(row.m_Price);
    row.Str_SpriteName = "Cue" + row.m_KeyId;
    // A cue of class 1 gets "fragment0_icon0" and so on. The array has four places, so the
    // constant must not exceed 4.
    for (int quarter = 0; quarter < Var::CUE_FRAGMENT_NUM; ++quarter)
      row.Str_Fragment_SpriteName[quarter] =
          "fragment" + std::to_string(row.m_Level - 1) + "_icon" + std::to_string(quarter);
    // Shows a full charge until Update_Str sets the player's value.
    row.UpdateDurability_Str(row.m_Durability);
    row.UpdateCharge_Str();
    row.UpdatePorperty_Str();
    row.Str_CoinBack = std::to_string(row.m_CoinBack) + "%";
    row.Str_ExpAdd = std::to_string(row.m_ExpAdd) + "%";
    row.Str_UnlockLv = "Level " + std::to_string(row.m_UnlockLv);
    row.UpgradeCostItems = CostItem::ConvertItems(row.m_UpgradeCosts);
    row.Properties = CueProperty::ConvertItems(row.m_Propertys);
  }
}
