#pragma once
#include <functional>

#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "menu/DuelPlayer.h"

/// Two players meet. A wheel of faces rolls until somebody is there, and comes to rest on theirs; their side
/// lights up, both fees burst into coins, and the pot grows with each that lands. The search and a friend's
/// challenge use it whole (layout menu/Reveal):
///   reveal->Search(match.selfData);
///   reveal->Found(match.GetOppoData(), match.GetEntryFee(), [this] { HideOut(1); });
class MatchReveal : public Component {
 public:
  FIELDS(Component, self, oppo, selfFee, oppoFee, selfAmount, oppoAmount, lit, wheel, faces, outside, seeking,
         time, doing, cueSelf, cueOppo, pot, heap, amount, meeting)

  Ref<DuelPlayer> self, oppo;
  Ref<Node> selfFee, oppoFee;
  Ref<Label> selfAmount, oppoAmount;
  Ref<Widget> lit;  ///< the colour of the other side, over its dark one
  Ref<Node> wheel;
  std::vector<Ref<Sprite>> faces;  ///< on the wheel, from the top
  Ref<Picture> outside;            ///< over the last of them, when they have a picture from outside
  Ref<Widget> seeking;
  Ref<Label> time;
  std::string doing = "Searching";  ///< while the seconds count
  Ref<Sprite> cueSelf, cueOppo;     ///< each player's own
  Ref<Node> pot;
  Ref<Sprite> heap;
  Ref<Label> amount;
  Ref<TweenGroup> meeting;  ///< group 1: the other one is there; 2: the fees burst

  /// The wheel rolls and the seconds count.
  void Search(const PlayerData& own);
  /// The wheel comes to rest on this player. `over` is called when both fees lie in the pot.
  void Found(const PlayerData& other, int64_t fee, std::function<void()> over);
  /// Everything stops where it is; nothing is called any more.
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
  float rolled_ = 0;          // how far the wheel has come
  float seconds_ = 0;         // in this phase
  float from_ = 0, way_ = 0;  // where it began to slow down, and how far its place was from there
  int64_t fee_ = 0;
  int cue_ = 0;     // of the other one
  int landed_ = 0;  // coins in the pot
  std::function<void()> over_;
  Tween end_;
};
