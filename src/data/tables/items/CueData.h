#pragma once
#include "data/Members.h"
#include "data/tables/Table.h"
#include "data/tables/items/GameItem.h"

#include <string>

struct DD_Cue;

/// A cue: its price, its properties and its upgrades.
struct CueData : RowsById<CueData> {
  static constexpr int TYPE_STANDARD = 1000, TYPE_GEM = 2000, TYPE_BOX = 3000, TYPE_COUNTRY = 4000,
                       TYPE_VICTORY = 20000, TYPE_FESTIVAL = 10000;

  int m_Id = 0;
  std::string m_name;
  int m_Type = 0;  ///< a TYPE_... from above, or a festival's type
  int m_Price = 0;
  int m_PriceType = 0;  ///< 0 coins, 1 gems, 4 piece coins
  /// Properties, 0 to 10. `m_Time` is also the number of seconds added to the shot clock.
  int m_Force = 0, m_Spin = 0, m_Time = 0, m_Aim = 0;
  int m_Charge = 0;                  ///< coins for a full recharge
  int m_UnlockLv = 0;                ///< player level, from 1
  int m_Durability = 0;              ///< shots with a full charge; -1: unlimited
  int m_ExpAdd = 0, m_CoinBack = 0;  ///< bonus in percent
  int m_Level = 0;  ///< class, 0 to 3: C, B, A, S. The boxes 0 to 2 contain cues of the classes 1 to 3
  int m_MaxLv = 0;  ///< number of upgrades
  std::string m_UpgradeCosts, m_Propertys;
  /// Reward instead of a cue that the player already owns: type of the item, smallest and largest number.
  int m_insteadType = 0, m_insteadMin = 0, m_insteadMax = 0;
  int m_PotEffLevel = 0, m_Performance = 0;  ///< pot effects: level, and a bit for each variant
  std::string m_KeyId;

  MEMBERS(m_Id, m_name, m_Type, m_Price, m_PriceType, m_Force, m_Spin, m_Time, m_Aim, m_Charge, m_UnlockLv,
          m_Durability, m_ExpAdd, m_CoinBack, m_Level, m_MaxLv, m_UpgradeCosts, m_Propertys, m_insteadType,
          m_insteadMin, m_insteadMax, m_PotEffLevel, m_Performance, m_KeyId)

  // Computed after loading.
  std::vector<std::optional<CostItem>> UpgradeCostItems;  ///< [n]: cost of the upgrade from level n
  std::vector<std::optional<CueProperty>> Properties;     ///< [n - 1]: properties at upgrade level n
  std::string Str_Price, Str_SpriteName, Str_Fragment_SpriteName[4], Str_Durability, Str_Charge;
  std::string Str_Force, Str_Spin, Str_Time, Str_Aim, Str_CoinBack, Str_ExpAdd, Str_UnlockLv;

  /// For an unknown id, returns the cue in row 24 instead (the first row is 0). Null only if the table is
  /// empty.
  static CueData* GetCueDataById(int id);

  /// Returns the properties at an upgrade level; 0: without upgrades. Empty for a level that the cue doesn't
  /// have.
  std::optional<CueProperty> GetProperty(int level) const;
  /// Returns how many piece coins the upgrade from that level costs; -1: there is no upgrade.
  int GetUpgradeCost(int level) const;
  bool IsPermanent() const { return m_Durability == -1; }
  /// Returns whether the player's cue needs no recharge.
  bool IsFullDurability() const;

  // Update the texts for display.
  void UpdateDurability_Str(int durability);
  void UpdateCharge_Str();
  void UpdatePorperty_Str();
  /// Updates the durability text for one of the player's cues; UpdateAll_Str does it for all.
  static void Update_Str(const DD_Cue* cue);
  static void UpdateAll_Str();

  static void Prepare(std::vector<CueData>& rows);
};
