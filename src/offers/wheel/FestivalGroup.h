#pragma once
#include "engine/ui/Controls.h"
#include "offers/wheel/PrizeCue.h"

/// The extra content of a festival's wheel: the progress to the festival's cue, and the festival's time left.
class FestivalGroup : public Component {
 public:
  FIELDS(Component, festivalEnergy, festivalEnergyBar, festvalEnergyLabel, getCueBtn, receivedSprite, cueCam,
         cue, cueName, left, leftTimeLabel)
  ACTIONS(Component, OnGetCue)
  Ref<Node> festivalEnergy;  ///< the progress bar and its numbers; hidden when it is full
  Ref<Slider> festivalEnergyBar;
  Ref<Label> festvalEnergyLabel;
  Ref<Node> getCueBtn, receivedSprite;
  Ref<Node> cueCam;  ///< camera that draws the cue over the panel
  Ref<PrizeCue> cue;
  Ref<Label> cueName;
  Ref<Node> left;  ///< contains `leftTimeLabel`
  Ref<Label> leftTimeLabel;

  void Refresh();
  void OnGetCue();

  void Enable() override;
  void Update(float dt) override;
  void Disable() override;

  /// Returns the time until `end` (ms of the server's clock): "2d 19:33:10", or "19:33:10" on the last day.
  static std::string TimeLeft(int64_t end);
};
