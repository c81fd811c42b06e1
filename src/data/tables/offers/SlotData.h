#pragma once
#include "data/Members.h"
#include "data/tables/ParseData.h"
#include "data/tables/Table.h"

/// A field of the free prize wheel. The rows are in the order of the fields on the wheel.
struct SlotData : Rows<SlotData> {
  int id = 0;
  int m_Type = 0, m_SubId = 0, m_Num = 0;  ///< the prize: item type, id, amount
  int m_level = 0;                         ///< the field's colour, 0 to 3
  float m_Probability = 0;                 ///< 0 to 1

  MEMBERS(id, m_Type, m_SubId, m_level, m_Num, m_Probability)

  static const SlotData* GetSlotData(int position) { return Datas().At(position); }

  template <class Row>
  static void Prepare(std::vector<Row>& rows) {
    if (rows.empty()) throw ConfigError("a wheel needs at least one field");
    for (auto& row : rows) row.m_Probability /= 100;  // percent in the table
  }
};

/// The same for the paid wheel, which has a table of its own.
struct SlotPayData : SlotData {
  static Table<SlotPayData>& Datas() { return Rows<SlotPayData>::Datas(); }
  static const SlotPayData* GetSlotPayData(int position) { return Datas().At(position); }
};

/// The same for the festival's wheel, which also has its own table.
struct SlotFestivalData : SlotData {
  static Table<SlotFestivalData>& Datas() { return Rows<SlotFestivalData>::Datas(); }
  static const SlotFestivalData* GetSlotFestivalData(int position) { return Datas().At(position); }
};
