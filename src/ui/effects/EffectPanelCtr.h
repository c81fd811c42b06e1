#pragma once
#include <functional>
#include <vector>

#include "engine/tween/Tween.h"
#include "engine/ui/Particles.h"

/// How coins fly. Lengths are in world units (1 is half the screen's height), times in seconds.
struct CoinLaunch {
  Vec3 minVelocity{-2, 2, 0}, maxVelocity{2, 5, 0};
  float spawnOverVy = -5;  ///< vertical speed below which a falling coin starts to fly to its goal
  float delay = 0;
  float secondsBetweenCoins = 0;
  std::function<void()> onLanded;   ///< called for each coin that arrives
  const char* sprite = "kit:coin";  ///< gems and piece coins can fly, too
};

/// Lets coins fly from one position to another, for fees and winnings. Each coin jumps up, falls for a
/// moment, then flies to its goal and plays a sound there. Runs in real time.
///   effects.Start1v1WinEffect(12, potPosition, balancePosition, [this] { CountUp(); });
class EffectPanelCtr : public Component {
 public:
  FIELDS(Component, coinDEGroup, coinEffParticle)

  Ref<Node> coinDEGroup;  ///< holds the coins
  Ref<Particles> coinEffParticle;

  /// `startPot`, `endPot`: positions in world space. `complete` runs once, when no coin is flying any more.
  /// It replaces the `complete` of an earlier call.
  void Start1v1WinEffect(int num, Vec3 startPot, Vec3 endPot, std::function<void()> complete = {},
                         const CoinLaunch& launch = {});
  bool IsCompleted() const { return coins_.empty(); }
  /// Changes the goal of all coins that fly to `oldGoal`.
  void Redirect(Vec3 oldGoal, Vec3 newGoal);

  /// Lets coins rain over the whole screen for some seconds.
  void ShowCoinEffect();
  /// Lets the rain fade out early. Called when the next dialog opens.
  void EndCoinEffect();
  /// Returns whether coins are still raining.
  bool IsCoinEffectPlaying() const {
    return coinEffParticle->playing() || coinEffParticle->flyingCount() > 0;
  }

  void Update(float dt) override;

 private:
  struct Coin {
    Ref<Node> node;
    Vec3 velocity, goal;
    float delaySeconds, spawnOverVy;
    std::function<void()> onLanded;
    Vec3 from{0};              ///< position where the flight to the goal has started
    float flightSeconds = -1;  ///< since the start of the flight to the goal; below 0: still falling
  };
  bool MoveCoin(Coin& coin, float dt);
  Node& TakeIdleCoin();

  std::vector<Coin> coins_;
  std::vector<Ref<Node>> idle_;  // coins that have landed, for later use
  std::function<void()> complete_;
  Tween coinRainFade_;
};
