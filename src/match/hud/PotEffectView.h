#pragma once
#include <deque>
#include <functional>
#include <memory>

#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Particles.h"
#include "pool/RoundState.h"

struct SoundClip;

/// Praise for special pots, one after another, tinted by the shooter's cue; a touch ends the one that it
/// finds. And the burst at the pocket.
class PotEffectView : public Component {
 public:
  FIELDS(Component, label, background, sparks, burst, light)
  Ref<Label> label;
  Ref<Widget> background;  ///< only for the best cues
  Ref<Particles> sparks;   ///< around the words
  Ref<Particles> burst;    ///< at the pocket
  Ref<Node> light;         ///< shines out of the pocket into which somebody's first ball falls

  void Update(float dt) override;
  void Init();
  void OnChangeCue(bool isSelf, int cueId);
  void ShowPots(const pool::RoundState& state);
  /// `place`: of the pocket, in design units from the middle of the screen.
  void ShowBallInHoleEffect(bool isSelf, Vec2 place);
  /// The same as with the finest cue, whichever it was, and more.
  void Celebrate(Vec2 place);
  bool IsShowing() const { return showing_ || !queue_.empty(); }
  /// While this answers true, praise waits (for the words about the groups).
  std::function<bool()> busy;

 private:
  struct Cue {
    int level = 0;
    bool labelEffect = false, pocketEffect = false;
    std::shared_ptr<const SoundClip> pot;  // null: the sound of plain cues
    float tone = 1;                        // its pitch
  };
  struct Praise {
    std::string text;
    int combo;  ///< 0: the cue's own pot sound
    bool isSelf;
  };
  void ShowNextAnim();
  void Burst(Vec2 place);
  void Hide();

  Cue cues_[2];  // own, opponent's
  std::deque<Praise> queue_;
  Sequence play_;
  bool showing_ = false, touched_ = false;
};
