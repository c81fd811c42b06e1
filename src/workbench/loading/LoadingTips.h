#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"

/// A tip that is shown during loading.
struct LoadingTipData : Rows<LoadingTipData> {
  int m_Id = 0;
  std::string m_Dsp;

  MEMBERS(m_Id, m_Dsp)

  static void LoadData();
  static const LoadingTipData* GetLoadingTipData(int id) { return Datas().At(id); }
};

class TipMgr {
 public:
  virtual ~TipMgr() = default;
  virtual std::string GetTip() { return {}; }
};

/// Returns the next tip at each call. After a restart of the game, continues where it stopped.
class LoadingTipManager : public TipMgr {
 public:
  static constexpr int TIP_NUM = 24;
  static LoadingTipManager& Instance();
  std::string GetTip() override;
};
