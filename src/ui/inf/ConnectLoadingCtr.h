#pragma once
#include "engine/base/Signal.h"
#include "engine/ui/Label.h"

/// The spinner while the line is being made, once that takes a moment; when it takes long, it offers to play
/// offline.
class ConnectLoadingCtr : public Component {
 public:
  FIELDS(Component, dsp_UILabel, wheel, offLineBtn)
  ACTIONS(Component, OnOffline)
  Ref<Label> dsp_UILabel;
  Ref<Node> wheel, offLineBtn;
  Signal<> onOffline;  ///< the player would rather play without the line

  void Show(const std::string& tip);
  void ShowOffLineBtn() { SetItemVisible(offLineBtn, true); }
  void ForceHide() { SetItemVisible(&node(), false); }
  void OnOffline();
  void Update(float dt) override;

 private:
  float waited_ = 0;  // seconds since `Show`
};

/// The quality of the line as bars, looked at once a second. Only where the line matters: in the online menu
/// and in an online match.
class NetStateCtr : public Component {
 public:
  FIELDS(Component, signal_UISprite)
  Ref<Sprite> signal_UISprite;
  void Update(float dt) override;

 private:
  float second_ = 1;
};
