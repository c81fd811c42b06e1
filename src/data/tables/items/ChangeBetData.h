#pragma once
#include <array>

#include "data/Members.h"
#include "data/tables/Table.h"

/// What a higher stake at the prize wheel costs, and by how much it can multiply the prize.
struct ChangeBetData : Rows<ChangeBetData> {
  int m_Id = 0, m_PriceType = 0, m_PriceNum = 0;
  float m_Bet1 = 0, m_Bet2 = 0, m_Bet3 = 0, m_Bet4 = 0, m_Bet5 = 0;
  float m_BetPro1 = 0, m_BetPro2 = 0, m_BetPro3 = 0, m_BetPro4 = 0, m_BetPro5 = 0;

  MEMBERS(m_Id, m_PriceType, m_PriceNum, m_Bet1, m_Bet2, m_Bet3, m_Bet4, m_Bet5, m_BetPro1, m_BetPro2,
          m_BetPro3, m_BetPro4, m_BetPro5)

  std::array<float, 5> bets{}, betPros{};  ///< multipliers, and the chance of each, 0 to 1
  float BetOfMaxProb = 0;                  ///< the multiplier with the highest chance

  static const ChangeBetData* GetBetData(int row) { return Datas().At(row); }
  static int GetBetDataLength() { return Datas().size(); }

  static void Prepare(std::vector<ChangeBetData>& rows) {
    for (auto& row : rows) {
      row.bets = {row.m_Bet1, row.m_Bet2, row.m_Bet3, row.m_Bet4, row.m_Bet5};
      // The table contains the chances in percent.
      row.betPros = {row.m_BetPro1 / 100, row.m_BetPro2 / 100, row.m_BetPro3 / 100, row.m_BetPro4 / 100,
                     row.m_BetPro5 / 100};
      float highest = -1;
      for (size_t i = 0; i < row.bets.size(); ++i) {
        if (row.betPros[i] <= highest) continue;
        highest = row.betPros[i];
        row.BetOfMaxProb = row.bets[i];
      }
    }
  }
};
