#pragma once
#include <string>
#include <vector>

#include "ads/library/ImmersiveAdAspectRatios.h"

enum class ImmersiveAdType { UI, SCENE_3D };

/// How the aspect ratios of an advert are asked for.
enum class ImmersiveAspectLoadMode {
  None,            ///< all of them in one request
  ScreenPriority,  ///< one after the other, the nearest to the screen's shape first
  ListOrder,       ///< one after the other, as listed
  DebugCycle       ///< as listed, and the next one after each success too
};
std::string_view NameOf(ImmersiveAspectLoadMode mode);

/// One advert that the inventory keeps in stock.
struct ImmersiveAdConfig {
  std::string adName;  ///< by which places ask for it
  ImmersiveAdType adType = ImmersiveAdType::SCENE_3D;
  std::string adUnitId;  ///< the SDK's name for it
  std::vector<ImmersiveAdAspectRatioPreset> aspectRatios{ImmersiveAdAspectRatioPreset::Ratio1x1};
  ImmersiveAspectLoadMode aspectLoadMode = ImmersiveAspectLoadMode::None;
  float aspectLoadFailNextSeconds = 2;  ///< before the next ratio is tried
  bool optimizeAspectRatio = false;
};
