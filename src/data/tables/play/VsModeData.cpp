#include "data/tables/play/VsModeData.h"

namespace {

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
    Colour(ColorDsp, phrase, "00ffff");
  const auto* title = IsCallPocket() ? (IsNineBall() ? "Call Pocket on 9 Ball" : "Call Pocket on 8 Ball")
                                     : (IsNineBall() ? "Standard (9 Ball)" : "Standard (8 Ball)");
  Colour(ColorDsp, title, "00ff00");
  if (!HasGuideLine()) Colour(ColorDsp, "No Guidelines", "00ffff");
  if (IsOnlyIn3dView()) Replace(ColorDsp, "/3D", "/[f022f0]3D[-]");
  Replace(ColorDsp, "/All in", "/[f022f0]All in[-]");
}

void VsModeData::Prepare(std::vector<VsModeData>& rows) {
  for (auto& row : rows) {
    std::erase(row.m_Dsp, '"');
    row.HandleDsp();
  }
}
