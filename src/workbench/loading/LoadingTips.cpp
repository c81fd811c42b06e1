#include "workbench/loading/LoadingTips.h"

#include <algorithm>

#include "data/GameData.h"
#include "data/records/SettingData.h"
#include "data/tables/ParseData.h"

void LoadingTipData::LoadData() {
  const auto lines = TxtReadUtil::ReadFromFileInResources("Datas/Tips");
  auto rows = ParseData::ParseObjects<LoadingTipData>(lines, /*startRow=*/0, LoadingTipManager::TIP_NUM);
  // The file has # for each comma in a tip, because a comma ends a cell.
  for (auto& row : rows) std::ranges::replace(row.m_Dsp, '#', ',');
  Datas().Replace(std::move(rows));
}

LoadingTipManager& LoadingTipManager::Instance() {
  static LoadingTipManager instance;
  return instance;
}

std::string LoadingTipManager::GetTip() {
  if (LoadingTipData::Datas().empty()) LoadingTipData::LoadData();
  int& next = GameData::Instance().settingData.loadingTipId;
  const int now = next++;
  const int id = (now % TIP_NUM + TIP_NUM) % TIP_NUM;  // never negative, whatever was stored
  const auto* tip = LoadingTipData::GetLoadingTipData(id);
  return "Tips: " + (tip ? tip->m_Dsp : "");
}
