#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"

/// A line of advice for whoever waits.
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

/// The next tip at each call, also after the game was closed.
class LoadingTipManager : public TipMgr {
 public:
  static constexpr int TIP_NUM = 24;
  static LoadingTipManager& Instance();
  std::string GetTip() override;
};
