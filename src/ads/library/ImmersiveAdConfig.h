#pragma once
#include <string>
#include <vector>

#include "ads/library/ImmersiveAdAspectRatios.h"

enum class ImmersiveAdType { UI, SCENE_3D };

/// How the aspect ratios of an ad are requested.
enum class ImmersiveAspectLoadMode {
  None,            ///< all ratios in one request
  ScreenPriority,  ///< one ratio at a time, the nearest to the screen's first, until one loads
  ListOrder,       ///< one ratio at a time, in the order of the list, until one loads
  DebugCycle       ///< like ListOrder, but also continues with the next ratio after a success
};
std::string_view NameOf(ImmersiveAspectLoadMode mode);

/// An ad that the inventory loads in advance.
struct ImmersiveAdConfig {
  std::string adName;  ///< the name that its places request
  ImmersiveAdType adType = ImmersiveAdType::SCENE_3D;
  std::string adUnitId;  ///< the ad's id in the SDK
  std::vector<ImmersiveAdAspectRatioPreset> aspectRatios{ImmersiveAdAspectRatioPreset::Ratio1x1};
  ImmersiveAspectLoadMode aspectLoadMode = ImmersiveAspectLoadMode::None;
  float aspectLoadFailNextSeconds = 2;  ///< pause between a failure and the request for the next ratio
  bool optimizeAspectRatio = false;     ///< passed to the SDK
};
