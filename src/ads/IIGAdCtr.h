#pragma once
#include <array>
#include <functional>

#include "ads/library/ImmersiveAdAnchor.h"

class FakeLoadingAdCtr;
class ImmersiveInterstitialPanel;

/// Where and when the game shows adverts. It looks at the game once a step; the game knows nothing of it but
/// the few questions in `Platform`. Its places hang in the game's scenes, and are hung anew when those are
/// loaded again.
class IIGAdCtr : public Component {
 public:
  bool debug = false;  ///< also tells what the SDK thinks of each advert

  void Create() override;
  void Update(float dt) override;

  /// The anchor at a place; null while there is none.
  ImmersiveAdAnchor* Place(std::string_view name) const;
  std::vector<ImmersiveAdAnchor*> Places() const;
  void ShowFakeLoadingAd();

 private:
  void HangPlaces();
  void StepMatch();
  void AfterMatch(const std::function<void()>& goOn);
  void ShowGameResultAd(const std::function<void()>& goOn);
  void TryShowResumeInterstitial();

  Ref<ImmersiveInterstitialPanel> interstitial_;
  Ref<FakeLoadingAdCtr> loading_;
  Ref<Node> debugBox_;
  Ref<ImmersiveAdAnchor> besideTable_, result_, card_, exit_;
  std::array<Ref<ImmersiveAdAnchor>, 2> boards_;
};
