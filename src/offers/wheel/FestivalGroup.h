#pragma once
#include "engine/ui/Controls.h"
#include "offers/wheel/PrizeCue.h"

/// What only a festival's wheel has: the cue that its turns bring nearer, and the time it is still there.
class FestivalGroup : public Component {
 public:
  FIELDS(Component, festivalEnergy, festivalEnergyBar, festvalEnergyLabel, getCueBtn, receivedSprite, cueCam,
         cue, cueName, left, leftTimeLabel)
  ACTIONS(Component, OnGetCue)
  Ref<Node> festivalEnergy;  ///< the bar and its numbers, until it is full
  Ref<Slider> festivalEnergyBar;
  Ref<Label> festvalEnergyLabel;
  Ref<Node> getCueBtn, receivedSprite;
  Ref<Node> cueCam;  ///< draws the cue, over the panel
  Ref<PrizeCue> cue;
  Ref<Label> cueName;
  Ref<Node> left;
  Ref<Label> leftTimeLabel;

  void Refresh();
  void OnGetCue();

  void Enable() override;
  void Update(float dt) override;
  void Disable() override;

  /// "02:19:33:10": days, hours, minutes, seconds until a moment of the server's clock.
  static std::string TimeLeft(int64_t end);
};
