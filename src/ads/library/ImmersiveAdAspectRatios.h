#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// The shapes that adverts come in.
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
  /// Each once, in order; 1:1 when there is none.
  static std::vector<Preset> DedupPresets(const std::vector<Preset>& presets);
  /// The nearest to the screen's shape first.
  static std::vector<Preset> OrderByScreenProximity(const std::vector<Preset>& presets, float screenAspect);
  static float CurrentScreenAspect();
  /// What a measured ratio is called. Of the names in `preferred` ("16:5,32:10") the first wins that is as
  /// near as the nearest preset.
  static std::string LabelFromAspectRatio(float ratio, std::string_view preferred = {});
  /// "16:5" as a number; nothing for what is no ratio.
  static std::optional<float> TryParseLabelRatio(std::string_view label);
};
