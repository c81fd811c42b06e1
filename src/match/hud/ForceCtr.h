#pragma once
#include "engine/ui/Controls.h"
#include "match/hud/SideBubble.h"

/// The power bar. The player pulls it down to draw the cue back, and releases it to shoot. It also shows the
/// opponent's pull. In each step, the match gets the bar's force and draws the cue back by it.
class ForceCtr : public Component {
 public:
  FIELDS(Component, cue_UISprite, tip_UISprite, powerObj, power_UISlider, powerNum_UILabel)

  Ref<Sprite> cue_UISprite;  ///< slides with the pull
  Maybe<Sprite> tip_UISprite;
  Ref<SideBubble> powerObj;    ///< shows the power as a number while a player pulls
  Ref<Sprite> power_UISlider;  ///< filled from above
  Ref<Label> powerNum_UILabel;

  void Create() override;
  void Start() override;
  void Update(float dt) override;
  void OnPress(bool down) override;
  bool OnDrag(Vec2 delta) override;

  void _Reset();
  void InitPos();  ///< places the bar on the side that the player chose
  void UpdateUI_CueIcon(bool isSelf);
  void SetGray(bool gray);
  float Force() const { return force; }

  // ---- for the tutorial, which shows the bar when the player has to shoot
  void ShowForTutorial();  ///< the bar slides in from the edge of the screen
  void Hide() { SetItemVisible(node().parent(), false); }
  Signal<> onReleased;  ///< the player has released the bar to shoot

  void OnNetResponse(float force);  ///< moves smoothly to the online opponent's pull
  void AI_Pull_Start();
  void AI_Pull(float force);

 private:
  void Show(float force, bool isSelf);  ///< `isSelf`: the player at this device pulls
  int PowerNum(bool isSelf) const;      ///< strength of the shot, mm/s

  float cueLength = 0;       ///< how far the cue's image slides at full power, design units
  float cueY = 0;            ///< of the cue's image, without a pull
  float force = 0;           ///< fraction of full power
  float target_Force = 0;    ///< of the online opponent; `force` moves there smoothly
  float fingerDistance = 0;  ///< how far the finger has moved down, design units
  bool smoothToTargetForce = false;
  bool isPulling = false;  ///< the player at this device pulls
  /// The turn has ended during a pull. The finger must lift before it can pull again.
  bool mustRelease = false;
};
