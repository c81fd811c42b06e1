#pragma once
#include <deque>
#include <functional>
#include <memory>

#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Particles.h"
#include "pool/RoundState.h"

struct SoundClip;

/// Shows praise for special pots, one text after the other. The shooter's cue decides the colour. A touch
/// ends the text that is shown. Also shows an effect at the pocket when a ball falls.
class PotEffectView : public Component {
 public:
  FIELDS(Component, label, background, sparks, burst, light)
  Ref<Label> label;
  Ref<Widget> background;  ///< only for the best cues
  Ref<Particles> sparks;   ///< around the text
  Ref<Particles> burst;    ///< at the pocket
  Ref<Node> light;         ///< shines out of the pocket, in the tutorial

  void Update(float dt) override;
  void Init();
  void OnChangeCue(bool isSelf, int cueId);
  void ShowPots(const pool::RoundState& state);
  /// Shows the effect of the shooter's cue, if the cue has an effect. `isSelf`: the player is the shooter.
  /// `position`: the pocket, in design units from the screen's middle.
  void ShowBallInHoleEffect(bool isSelf, Vec2 position);
  /// Shows the effect with a light and a sound, whichever cue the player has. For the tutorial.
  void ShowTutorialEffect(Vec2 position);
  bool IsShowing() const { return showing_ || !queue_.empty(); }
  /// While this returns true, praise waits: the text about solids and stripes comes first.
  std::function<bool()> mustWait;

 private:
  struct Cue {
    int level = 0;                              // decides the colour of the praise: 0 to 2
    bool labelEffect = false;                   // sparks around the praise
    bool pocketEffect = false;                  // sparks at the pocket
    std::shared_ptr<const SoundClip> potSound;  // null: the sound of plain cues
    float soundPitch = 1;                       // of `potSound`
  };
  struct Praise {
    std::string text;
    int combo;  ///< decides the sound; 0: the cue's pot sound
    bool isSelf;
  };
  void ShowNextAnim();
  void PlayBurst(Vec2 position);
  void Hide();

  Cue cues_[2];  // the player's, the opponent's
  std::deque<Praise> queue_;
  Sequence animation_;
  bool showing_ = false;
  bool wasTouched_ = false;  // a finger was down in the last step
};
