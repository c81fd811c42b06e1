#pragma once
#include "engine/base/Signal.h"
#include "engine/ui/Label.h"

/// The spinner that is shown while the game connects, if that takes longer than two seconds. After a long
/// time, it also offers to play offline.
class ConnectLoadingCtr : public Component {
 public:
  FIELDS(Component, dsp_UILabel, wheel, offLineBtn)
  ACTIONS(Component, OnOffline)
  Ref<Label> dsp_UILabel;
  Ref<Node> wheel, offLineBtn;
  Signal<> onPlayOffline;  ///< the player has chosen to play offline

  void Show(const std::string& tip);
  void ShowOffLineBtn() { SetItemVisible(offLineBtn, true); }
  void ForceHide() { SetItemVisible(&node(), false); }
  void OnOffline();
  void Update(float dt) override;

 private:
  float shownSeconds_ = 0;  // since `Show`
};

/// Shows the quality of the connection as bars, updated once a second. Visible only in the online menu and in
/// an online match.
class NetStateCtr : public Component {
 public:
  FIELDS(Component, signal_UISprite)
  Ref<Sprite> signal_UISprite;
  void Update(float dt) override;

 private:
  float secondsSinceUpdate_ = 1;
};
