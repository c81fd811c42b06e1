#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// The aspect ratios in which ads exist.
enum class ImmersiveAdAspectRatioPreset {
  Ratio6x5,
  Ratio1x2,
  Ratio1x1,
  Ratio32x5,
  Ratio16x5,
  Ratio364x45,
  Ratio4x5,
  Ratio97x25,
  Ratio19x10,
  Ratio39x5,
  Ratio32x10
};

struct AspectRatio {
  int width = 1, height = 1;
  float Value() const { return float(width) / float(height); }
  std::string Label() const { return std::to_string(width) + ":" + std::to_string(height); }
  friend bool operator==(const AspectRatio&, const AspectRatio&) = default;
};

/// Finds, orders and names aspect ratios.
class ImmersiveAdAspectRatios {
 public:
  using Preset = ImmersiveAdAspectRatioPreset;

  static AspectRatio GetSize(Preset preset);
  /// Returns the presets without duplicates, in the same order; 1:1 if the list is empty.
  static std::vector<Preset> DedupPresets(const std::vector<Preset>& presets);
  /// Returns the presets without duplicates, starting with the nearest to the screen's aspect ratio.
  static std::vector<Preset> OrderByScreenProximity(const std::vector<Preset>& presets, float screenAspect);
  static float CurrentScreenAspect();
  /// Returns the label of a measured ratio, such as "16:5": the first label in `preferred` ("16:5,32:10")
  /// that is at least as near as the nearest preset, otherwise that preset's label. Returns "" if `ratio`
  /// isn't positive.
  static std::string LabelFromAspectRatio(float ratio, std::string_view preferred = {});
  /// Returns width / height of a label such as "16:5", or nothing if the text is not a ratio.
  static std::optional<float> TryParseLabelRatio(std::string_view label);
};
