/*
 * Converts between presets, ratios as numbers, and labels such as "6:5", and sorts presets by
 * their distance from the screen's shape. The presets take their values from `kSizes`, which is
 * also searched to name a measured ratio. Text that isn't a valid label gives no value instead of
 * a guess, so lists with unusable entries can still be read.
 */
#include "ads/library/ImmersiveAdAspectRatios.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/draw/Renderer.h"

namespace {
// In the order of the enumeration. If two ratios are equally near to a measured ratio, the first gives the
// name.
constexpr AspectRatio kSizes[] = {{6, 5}, {1, 2},   {1, 1},   {32, 5}, {16, 5}, {364, 45},
                                  {4, 5}, {97, 25}, {19, 10}, {39, 5}, {32, 10}};

// Removes spaces only, not tabs or line breaks. The result is a view into the same text, so that
// text must outlive it.
std::string_view Trimmed(std::string_view text) {
  while (!text.empty() && text.front() == ' ') text.remove_prefix(1);
  while (!text.empty() && text.back() == ' ') text.remove_suffix(1);
  return text;
}

std::optional<int> WholeNumber(std::string_view text) {
  text = Trimmed(text);
  int number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // Comparing the end rejects text after the number, so "5x" isn't read as 5. Empty text and
  // numbers too large for `int` give an error.
  if (error != std::errc() || end != text.data() + text.size()) return {};
  return number;
}
}  // namespace

// The preset is the index, without a range check, so the enumeration and `kSizes` must change
// together.
AspectRatio ImmersiveAdAspectRatios::GetSize(Preset preset) { return kSizes[size_t(preset)]; }

std::vector<ImmersiveAdAspectRatioPreset> ImmersiveAdAspectRatios::DedupPresets(
    const std::vector<Preset>& presets) {
  // Keeps the first of equal presets and the order of the rest. An empty list becomes 1:1, so the
  // result has at least one preset.
  std::vector<Preset> unique;
  for (const Preset preset : presets)
    if (std::find(unique.begin(), unique.end(), preset) == unique.end()) unique.push_back(preset);
  if (unique.empty()) unique.push_back(Preset::Ratio1x1);
  return unique;
}

std::vector<ImmersiveAdAspectRatioPreset> ImmersiveAdAspectRatios::OrderByScreenProximity(
    const std::vector<Preset>& presets, float screenAspect) {
  auto order = DedupPresets(presets);
  if (screenAspect <= 0) return order;
  const auto distance = [screenAspect](Preset preset) {
    return std::abs(GetSize(preset).Value() - screenAspect);
  };
  // A stable sort keeps the caller's order for presets that are equally near. For a screen of 1.5,
  // the presets 16:5, 19:10 and 6:5 have distances of 1.7, 0.4 and 0.3, so their order is
  // reversed.
  std::stable_sort(order.begin(), order.end(), [&](Preset a, Preset b) { return distance(a) < distance(b); });
  return order;
}

float ImmersiveAdAspectRatios::CurrentScreenAspect() {
  const Vec2 screen = surfaceSize();
  // A surface without height counts as square, which avoids a division by zero.
  return screen.y < 1 ? 1 : screen.x / screen.y;
}

std::optional<float> ImmersiveAdAspectRatios::TryParseLabelRatio(std::string_view label) {
  const size_t colon = label.find(':');
  if (colon == std::string_view::npos) return {};
  const auto width = WholeNumber(label.substr(0, colon)), height = WholeNumber(label.substr(colon + 1));
  // "6:5" gives 1.2. "6:5:1" fails, because "5:1" isn't a whole number. Only the height must be
  // positive, since it is the divisor.
  if (!width || !height || *height <= 0) return {};
  return float(*width) / float(*height);
}

std::string ImmersiveAdAspectRatios::LabelFromAspectRatio(float ratio, std::string_view preferred) {
  constexpr float kRounding = 0.0001f;
  if (ratio <= 0) return "";
  const auto distance = [ratio](float other) { return std::abs(other - ratio); };
  const AspectRatio nearest = *std::min_element(
      std::begin(kSizes), std::end(kSizes),
      [&](const AspectRatio& a, const AspectRatio& b) { return distance(a.Value()) < distance(b.Value()); });
  // A requested label wins if it is as near as the best preset. For a ratio of 3.2, the table
  // finds 16:5 before the equal 32:10, but if "32:10" was requested, that label is returned.
  // Entries that can't be parsed are skipped.
  while (!preferred.empty()) {
    const size_t end = std::min(preferred.find(','), preferred.size());
    const std::string_view label = Trimmed(preferred.substr(0, end));
    // Removes the label and its comma. After the last label there is no comma, and `min` keeps the
    // cut within the text.
    preferred.remove_prefix(std::min(end + 1, preferred.size()));
    const auto preferredRatio = TryParseLabelRatio(label);
    if (preferredRatio && distance(*preferredRatio) <= distance(nearest.Value()) + kRounding)
      return std::string(label);
  }
  return nearest.Label();
}
