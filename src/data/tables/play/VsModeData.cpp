/*
 * Completes the table of match modes after loading: it merges in the built-in modes, then makes a
 * coloured copy of each description for display.
 */
#include "data/tables/play/VsModeData.h"

#include <algorithm>

#include "data/tables/ParseData.h"

namespace {

constexpr std::string_view kTitleColour = "ffd900", kHeadingColour = "ffe27a", kRuleColour = "c9d5ff";

void Replace(std::string& text, std::string_view from, const std::string& to) {
  // Continues behind the inserted text. `ColourPhrase` inserts the phrase itself again, so a
  // search from the same place would never end.
  for (size_t at = text.find(from); at != text.npos; at = text.find(from, at + to.size()))
    text.replace(at, from.size(), to);
}

// "Losing:" becomes "[ffe27a]Losing:[-]"; a text without the phrase stays unchanged.
void ColourPhrase(std::string& text, std::string_view phrase, std::string_view colour) {
  Replace(text, phrase, "[" + std::string(colour) + "]" + std::string(phrase) + "[-]");
}

bool HasMode(const std::vector<VsModeData>& modes, int id) {
  return std::ranges::find(modes, id, &VsModeData::m_Id) != modes.end();
}

}  // namespace

void VsModeData::HandleDsp() {
  // Starts from the plain text each time, so a second call doesn't nest the colour codes.
  ColorDsp = m_Dsp;
  for (const auto* phrase : {"Winning:", "Losing:", "Notice:", "Entry fee and Prize:"})
    ColourPhrase(ColorDsp, phrase, kHeadingColour);
  const auto* title = IsCallPocket() ? (IsNineBall() ? "Call Pocket on 9 Ball" : "Call Pocket on 8 Ball")
                                     : (IsNineBall() ? "Standard (9 Ball)" : "Standard (8 Ball)");
  ColourPhrase(ColorDsp, title, kTitleColour);
  if (!HasGuideLine()) ColourPhrase(ColorDsp, "No Guidelines", kRuleColour);
  if (IsOnlyIn3dView()) ColourPhrase(ColorDsp, "3D", kRuleColour);
  ColourPhrase(ColorDsp, "All in", kRuleColour);
}

void VsModeData::Prepare(std::vector<VsModeData>& rows) {
  // The menu has a card for each built-in mode, and for no other.
  const auto builtIn =
      ParseData::ParseTable<VsModeData>(TxtReadUtil::ReadFromFileInResourcesBySplit("Datas/VsMode"));
  for (auto& mode : rows)
    if (!HasMode(builtIn, mode.m_Id)) mode.m_LockLv = 0;  // so that no new level announces it
  // A built-in mode that the rows lack is added with its built-in values; one that they have keeps
  // theirs.
  for (const auto& mode : builtIn)
    if (!HasMode(rows, mode.m_Id)) rows.push_back(mode);
  // Runs after the merge, so that the added modes get their `ColorDsp`, too.
  for (auto& row : rows) {
    // Has to come before `HandleDsp`, which copies `m_Dsp`.
    std::erase(row.m_Dsp, '"');
    row.HandleDsp();
  }
}
