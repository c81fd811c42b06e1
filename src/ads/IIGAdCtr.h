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
  void ShowAdAfterMatch(const std::function<void()>& onDone);
  void ShowGameResultAd(const std::function<void()>& onDone);
  void TryShowResumeInterstitial();

  Ref<ImmersiveInterstitialPanel> interstitial_;
  Ref<FakeLoadingAdCtr> loading_;
  Ref<Node> debugBox_;
  Ref<ImmersiveAdAnchor> besideTable_, result_, card_, exit_;
  std::array<Ref<ImmersiveAdAnchor>, 2> boards_;
};
