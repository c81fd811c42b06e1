#include "data/tables/play/VsModeData.h"

#include <algorithm>

#include "data/tables/ParseData.h"

namespace {

constexpr std::string_view kGame = "ffd900", kHeading = "ffe27a", kSpecial = "c9d5ff";

void Replace(std::string& text, std::string_view from, const std::string& to) {
  for (size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size())
    text.replace(at, from.size(), to);
}

void Colour(std::string& text, std::string_view phrase, std::string_view colour) {
  Replace(text, phrase, "[" + std::string(colour) + "]" + std::string(phrase) + "[-]");
}

bool Has(const std::vector<VsModeData>& rooms, int id) {
  return std::ranges::find(rooms, id, &VsModeData::m_Id) != rooms.end();
}

}  // namespace

void VsModeData::HandleDsp() {
  ColorDsp = m_Dsp;
  for (const auto* phrase : {"Winning:", "Losing:", "Notice:", "Entry fee and Prize:"})
    Colour(ColorDsp, phrase, kHeading);
  const auto* title = IsCallPocket() ? (IsNineBall() ? "Call Pocket on 9 Ball" : "Call Pocket on 8 Ball")
                                     : (IsNineBall() ? "Standard (9 Ball)" : "Standard (8 Ball)");
  Colour(ColorDsp, title, kGame);
  if (!HasGuideLine()) Colour(ColorDsp, "No Guidelines", kSpecial);
  if (IsOnlyIn3dView()) Colour(ColorDsp, "3D", kSpecial);
  Colour(ColorDsp, "All in", kSpecial);
}

void VsModeData::Prepare(std::vector<VsModeData>& rows) {
  // The menu has a card for each built-in room, and for no other
  const auto builtIn =
      ParseData::ParseTable<VsModeData>(TxtReadUtil::ReadFromFileInResourcesBySplit("Datas/VsMode"));
  for (auto& room : rows)
    if (!Has(builtIn, room.m_Id)) room.m_LockLv = 0;  // so that no new level announces it
  for (const auto& room : builtIn)
    if (!Has(rows, room.m_Id)) rows.push_back(room);
  for (auto& row : rows) {
    std::erase(row.m_Dsp, '"');
    row.HandleDsp();
  }
}
