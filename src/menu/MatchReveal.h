#pragma once
#include <functional>

#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "menu/DuelPlayer.h"

/// Introduces the two players of a match. A wheel of faces rolls until the opponent is found, and stops at
/// the opponent's face. The opponent's side lights up, both entry fees burst into coins, and the pot grows
/// with each coin that lands in it. The search and a friend's challenge use it (layout menu/Reveal):
///   reveal->Search(match.selfData);
///   reveal->Found(match.GetOppoData(), match.GetEntryFee(), [this] { HideOut(1); });
class MatchReveal : public Component {
 public:
  FIELDS(Component, self, oppo, selfFee, oppoFee, selfAmount, oppoAmount, lit, wheel, faces, outside, seeking,
         time, doing, cueSelf, cueOppo, pot, heap, amount, meeting)

  Ref<DuelPlayer> self, oppo;
  Ref<Node> selfFee, oppoFee;
  Ref<Label> selfAmount, oppoAmount;
  Ref<Widget> lit;  ///< the opponent's side in bright colours, over the dark side
  Ref<Node> wheel;
  std::vector<Ref<Sprite>> faces;  ///< on the wheel, from the top
  Ref<Picture> outside;            ///< the opponent's downloaded avatar, over the last face
  Ref<Widget> seeking;
  Ref<Label> time;
  std::string doing = "Searching";  ///< text before the elapsed time
  Ref<Sprite> cueSelf, cueOppo;     ///< the players' cues
  Ref<Node> pot;
  Ref<Sprite> heap;
  Ref<Label> amount;
  Ref<TweenGroup> meeting;  ///< group 1: the opponent appears; 2: the fees burst

  /// Starts the wheel and counts the seconds.
  void Search(const PlayerData& own);
  /// Stops the wheel at the opponent's face and plays the rest. Calls `over` when both fees are in the pot.
  void Found(const PlayerData& other, int64_t fee, std::function<void()> over);
  /// Stops everything at once. `over` isn't called any more.
  void Stop();

  void Update(float dt) override;
  void Disable() override { Stop(); }

 private:
  enum class Phase { Still, Searching, Slowing };
  void Roll(float way);
  void Meet();
  void BurstFees();
  void Land(int coins);

  Phase phase_ = Phase::Still;
  float rolled_ = 0;   // distance so far
  float seconds_ = 0;  // in this phase
  // `rolled_` when the wheel began to slow down, and the distance from there to the opponent's face.
  float from_ = 0, way_ = 0;
  int64_t fee_ = 0;
  int cue_ = 0;     // the opponent's cue id
  int landed_ = 0;  // coins in the pot
  std::function<void()> over_;
  Tween end_;
};
