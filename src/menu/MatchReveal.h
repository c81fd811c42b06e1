#pragma once
#include <functional>

#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "menu/DuelPlayer.h"

/// Introduces the two players of a match. A wheel of faces rolls until the opponent is found, and stops at
/// the opponent's face. The opponent's side lights up, both entry fees burst into coins, and the pot grows
/// with each coin that lands in it. The search and a friend's challenge use it (layout menu/Reveal):
///   reveal->Search(match.selfData);
///   reveal->OnOpponentFound(match.GetOppoData(), match.GetEntryFee(), [this] { HideOut(1); });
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
  Ref<Picture> outside;  ///< the opponent's downloaded avatar, over the face at which the wheel stops
  Ref<Widget> seeking;   ///< the plate with `time`, shown during the search
  Ref<Label> time;
  std::string doing = "Searching";  ///< text before the elapsed time
  Ref<Sprite> cueSelf, cueOppo;     ///< the players' cues
  Ref<Node> pot;                    ///< both entry fees together: `heap` and `amount`
  Ref<Sprite> heap;                 ///< the coins in the pot
  Ref<Label> amount;
  Ref<TweenGroup> meeting;  ///< group 1: the opponent appears; 2: the fees burst

  /// Starts the wheel and counts the seconds.
  void Search(const PlayerData& own);
  /// Stops the wheel at the opponent's face, then moves both entry fees into the pot. Calls `onFinished` when
  /// the pot is full.
  void OnOpponentFound(const PlayerData& opponent, int64_t fee, std::function<void()> onFinished);
  /// Stops everything at once. `onFinished` isn't called any more.
  void Stop();

  void Update(float dt) override;
  void Disable() override { Stop(); }

 private:
  enum class Phase { Stopped, Searching, Slowing };
  void Roll(float distance);
  void ShowOpponent();
  void BurstFees();
  void AddCoinsToPot(int coins);

  Phase phase_ = Phase::Stopped;
  float rolledDistance_ = 0;  // of the wheel, since the start of the search: design units
  float phaseSeconds_ = 0;    // since the start of the phase
  // `rolledDistance_` when the wheel began to slow down, and the distance from there to the opponent's face.
  float slowingFrom_ = 0, slowingDistance_ = 0;
  int64_t fee_ = 0;
  int oppoCueId_ = 0;
  int landedCoins_ = 0;  // coins in the pot
  std::function<void()> onFinished_;
  Tween endTimer_;
};
