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
  // The menu has a card for each built-in one. What a download leaves out stays as it was; what it adds is
  // never announced, for nobody would find it
  const auto text = TxtReadUtil::ReadFromFileInResourcesBySplit("Datas/VsMode");
  const auto builtIn = ParseData::ParseObjects<VsModeData>(text, 2, int(text.size()) - 4);
  const auto has = [](const auto& rooms, const VsModeData& room) {
    return std::ranges::count(rooms, room.m_Id, &VsModeData::m_Id) > 0;
  };
  for (auto& row : rows)
    if (!has(builtIn, row)) row.m_LockLv = 0;
  for (const auto& room : builtIn)
    if (!has(rows, room)) rows.push_back(room);
  for (auto& row : rows) {
    std::erase(row.m_Dsp, '"');
    row.HandleDsp();
  }
}
