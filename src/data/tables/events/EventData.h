#pragma once
#include <string>

#include "data/Members.h"
#include "data/tables/Table.h"
#include "data/tables/events/EventRewardsData.h"

/// A kind of event in the event centre; the server sends its id.
struct EventData : RowsById<EventData> {
  int m_Id = 0;
  std::string m_Name, m_Des;
  int m_Duration = 0;  ///< seconds
  int m_Priority = 0, m_Type = 0, m_RefreshTime = 0;

  MEMBERS(m_Id, m_Name, m_Des, m_Duration, m_Priority, m_Type, m_RefreshTime)

  /// Returns the event's rewards, in the order of their table.
  std::vector<const EventRewardsData*> GetRewardsData() const;
  /// Restores the commas in `m_Des`. Called when the table is loaded.
  static void Prepare(std::vector<EventData>& rows);
};
