#pragma once
#include <functional>
#include <vector>

#include "engine/tween/Tween.h"
#include "engine/ui/Particles.h"

/// How coins burst out. World units (half the screen's height) and seconds.
struct CoinLaunch {
  Vec3 minVelocity{-2, 2, 0}, maxVelocity{2, 5, 0};
  float spawnOverVy = -5;  ///< falling faster than this, a coin turns to its goal
  float delay = 0;
  float stagger = 0;                ///< seconds from one coin to the next
  std::function<void()> landed;     ///< called for each coin that arrives
  const char* sprite = "kit:coin";  ///< gems fly as well
};

/// Coins that burst out of one place, fall for a moment, and fly to another with a ring each: fees, winnings.
/// Runs in real time.
///   effects.Start1v1WinEffect(12, potLabel.worldPosition(), ownCoins.worldPosition(), [this] { CountUp();
///   });
class EffectPanelCtr : public Component {
 public:
  FIELDS(Component, coinDEGroup, coinEffParticle)

  Ref<Node> coinDEGroup;  ///< holds the coins
  Ref<Particles> coinEffParticle;

  /// Places are world positions. `complete` runs once, when no coin flies any more; a later burst's takes the
  /// place of an earlier one's.
  void Start1v1WinEffect(int num, Vec3 startPot, Vec3 endPot, std::function<void()> complete = {},
                         const CoinLaunch& launch = {});
  bool IsCompleted() const { return coins_.empty(); }
  /// The place that coins fly to has moved.
  void Redirect(Vec3 from, Vec3 to);

  /// Coins pour over the whole screen, until the next dialog comes.
  void ShowCoinEffect();
  void EndCoinEffect();
  bool IsPouring() const { return coinEffParticle->playing() || coinEffParticle->flying() > 0; }

  void Update(float dt) override;

 private:
  struct Coin {
    Ref<Node> node;
    Vec3 velocity, goal;
    float wait, spawnOverVy;
    std::function<void()> landed;
    Vec3 from{0};
    float flown = -1;  ///< seconds on the way to the goal; below 0: still falls
  };
  bool Step(Coin& coin, float dt);
  Node& Take();

  std::vector<Coin> coins_;
  std::vector<Ref<Node>> idle_;
  std::function<void()> complete_;
  Tween fade_;
};
