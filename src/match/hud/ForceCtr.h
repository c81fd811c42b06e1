#pragma once
#include "engine/ui/Controls.h"
#include "match/hud/SideBubble.h"

/// The power bar. Pressed and pulled down it draws the cue back; the release shoots. It also shows how the
/// computer pulls, and hands its force to the match each step.
class ForceCtr : public Component {
 public:
  FIELDS(Component, cue_UISprite, tip_UISprite, powerObj, power_UISlider, powerNum_UILabel)

  Ref<Sprite> cue_UISprite;  ///< slides with the pull
  Maybe<Sprite> tip_UISprite;
  Ref<SideBubble> powerObj;    ///< the readout, while pulling
  Ref<Sprite> power_UISlider;  ///< filled from above
  Ref<Label> powerNum_UILabel;

  void Create() override;
  void Start() override;
  void Update(float dt) override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 delta) override;

  void _Reset();
  void InitPos();
  void UpdateUI_CueIcon(bool isSelf);
  void SetGray(bool gray);
  float Force() const { return force; }

  // ---- the lesson brings the bar in when it is its turn, and hears of the first shot
  void ShowForTutorial();
  void Hide() { SetItemVisible(node().parent(), false); }
  Signal<> onReleased;  ///< for a shot, by the finger

  void OnNetResponse(float force);  ///< eases to the opponent's pull
  void AI_Pull_Start();
  void AI_Pull(float force);

 private:
  void Show(float force, bool own);
  int PowerNum(bool own) const;

  float cueLength = 0, cueY = 0;
  float force = 0, target_Force = 0;
  float way = 0;  ///< of the finger down the bar, design units
  bool smoothToTargetForce = false, pulling = false;
};
