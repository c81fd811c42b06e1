#pragma once
#include <array>
#include <functional>

#include "ads/library/ImmersiveAdAnchor.h"

class FakeLoadingAdCtr;
class ImmersiveInterstitialPanel;

/// Decides where and when the game shows ads. It adds the places for ads to the game's scenes, and adds them
/// again after a scene is reloaded. In every step it checks which places may show an ad. The game itself only
/// knows the ad functions in `Platform`.
class IIGAdCtr : public Component {
 public:
  bool debug = false;  ///< also shows the SDK's checks of each ad

  void Create() override;
  void Update(float dt) override;

  /// Returns the place with this name, or null if it doesn't exist yet.
  ImmersiveAdAnchor* Place(std::string_view name) const;
  std::vector<ImmersiveAdAnchor*> Places() const;
  void ShowFakeLoadingAd();  ///< only for scripts

 private:
  void AddPlaces();
  void UpdateMatchPlaces();
  /// Shows a full-screen ad, and then the ad of `ShowGameResultAd`. In a tournament, only the champion sees
  /// both: after a loss there is no full-screen ad, and after any other victory no ad at all.
  void ShowAdAfterMatch(const std::function<void()>& onDone);
  /// Shows a small ad on the result page, and calls `onDone` after some seconds; at once if there is no ad.
  /// Does nothing if the player has left the result page.
  void ShowGameResultAd(const std::function<void()>& onDone);
  void TryShowResumeInterstitial();

  Ref<ImmersiveInterstitialPanel> interstitial_;
  Ref<FakeLoadingAdCtr> loading_;
  Ref<Node> debugBox_;
  // Places for ads: beside the table, on the result page, on a card of the menu, and in the exit dialog
  Ref<ImmersiveAdAnchor> besideTable_, result_, card_, exit_;
  std::array<Ref<ImmersiveAdAnchor>, 2> boards_;  // on ad boards around the table, in the 3D view
};
