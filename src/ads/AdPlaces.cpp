/*
 * Holds the table of ad places, built anew on each call. An anchor refers to an entry by its name,
 * as `FakeLoadingAdCtr` does with "overlay_loading". Only "overlay_interstitial" offers several
 * ratios, so only it names a load mode.
 */
#include "ads/AdPlaces.h"

std::vector<ImmersiveAdConfig> AdPlaces() {
  using enum ImmersiveAdAspectRatioPreset;
  constexpr auto kUI = ImmersiveAdType::UI, kScene = ImmersiveAdType::SCENE_3D;
  return {
      {"overlay_playgame", kUI, "feltmoor-match-side", {Ratio1x1}},
      {"hall_board", kScene, "feltmoor-hall-board", {Ratio32x5}},
      {"overlay_gameresult", kUI, "feltmoor-result", {Ratio1x1}},
      {"overlay_interstitial",
       kUI,
       "feltmoor-full-screen",
       {Ratio19x10, Ratio6x5, Ratio1x1},
       ImmersiveAspectLoadMode::ScreenPriority},
      {"menu_card", kUI, "feltmoor-menu-card", {Ratio4x5}},
      {"overlay_exit", kUI, "feltmoor-exit", {Ratio6x5}},
      {"overlay_loading", kUI, "feltmoor-loading", {Ratio19x10}},
  };
}
