#include "ui/effects/EffectPanelCtr.h"

#include <utility>

#include "core/sound/SoundManager.h"
#include "engine/base/Loop.h"
#include "engine/base/Random.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/UiTweens.h"

namespace {
constexpr float kGravity = -10;
constexpr float kFlightSeconds = 0.45f;  // from the end of the fall to the goal
}  // namespace

/// Returns an unused coin, or creates one.
Node& EffectPanelCtr::TakeIdleCoin() {
  while (!idle_.empty()) {
    const Ref<Node> node = idle_.back();
    idle_.pop_back();
    if (node) return *node;
  }
  return mustExist(instantiate("UI/CoinDynamicEffect", coinDEGroup.get(), /*active=*/false));
}

void EffectPanelCtr::Start1v1WinEffect(int num, Vec3 startPot, Vec3 endPot, std::function<void()> complete,
                                       const CoinLaunch& launch) {
  if (complete) complete_ = std::move(complete);
  for (int i = 0; i < num; ++i) {
    Node& coin = TakeIdleCoin();
    coin.setWorldPosition(startPot);
    coin.get<Sprite>()->setSprite(launch.sprite);
    SetItemVisible(&coin, true);
    const auto speed = [&](int axis) {
      return randomNumbers().range(launch.minVelocity[axis], launch.maxVelocity[axis]);
    };
    coins_.push_back({&coin,
                      {speed(0), speed(1), speed(2)},
                      endPot,
                      launch.delay + launch.secondsBetweenCoins * float(i),
                      launch.spawnOverVy,
                      launch.onLanded});
  }
  // Without any coins, the effect is complete at once. The caller may be waiting for that.
  if (coins_.empty())
    if (auto call = std::exchange(complete_, nullptr)) call();
}

void EffectPanelCtr::Redirect(Vec3 oldGoal, Vec3 newGoal) {
  for (Coin& coin : coins_) {
    if (coin.goal != oldGoal || !coin.node) continue;
    coin.goal = newGoal;
    if (coin.flightSeconds < 0) continue;  // the flight to the goal hasn't started
    // The coin is on its way to the old goal. It starts a new flight from its present position.
    coin.flightSeconds = 0;
    coin.from = coin.node->worldPosition();
  }
}

/// Moves a coin. Returns false when the coin has arrived.
bool EffectPanelCtr::MoveCoin(Coin& coin, float dt) {
  Node& node = *coin.node;
  if (coin.delaySeconds > 0) {
    coin.delaySeconds -= dt;
  } else if (coin.flightSeconds < 0) {
    coin.velocity.y += kGravity * dt;
    node.setWorldPosition(node.worldPosition() + coin.velocity * dt);
    if (coin.velocity.y < coin.spawnOverVy) {
      coin.flightSeconds = 0;
      coin.from = node.worldPosition();
    }
  } else {
    coin.flightSeconds += dt;
    const float progress = std::min(coin.flightSeconds / kFlightSeconds, 1.0f), remaining = 1 - progress;
    // The coin keeps some of its speed for a while, so that it doesn't stop in the air.
    node.setWorldPosition(coin.from + (coin.goal - coin.from) * applyEase(Ease::QuadIn, progress) +
                          coin.velocity * (coin.flightSeconds * remaining * remaining));
    return progress < 1;
  }
  return true;
}

void EffectPanelCtr::Update(float) {
  if (coins_.empty()) return;
  const float dt = clockNow().realDt;
  std::vector<std::function<void()>> landed;  // called at the end, because they may start new coins
  std::erase_if(coins_, [&](Coin& coin) {
    if (!coin.node) return true;
    if (MoveCoin(coin, dt)) return false;
    SetItemVisible(coin.node, false);
    idle_.push_back(coin.node);
    SoundManager::Instance().PlaySound2D(SoundManager::coinLight_ID, 0.8f);
    if (coin.onLanded) landed.push_back(std::move(coin.onLanded));
    return true;
  });
  for (const auto& call : landed) call();
  if (coins_.empty())
    if (auto call = std::exchange(complete_, nullptr)) call();
}

void EffectPanelCtr::ShowCoinEffect() {
  coinRainFade_.kill();
  coinEffParticle->setAlpha(1);
  SetItemVisible(&coinEffParticle->node(), true);
  coinEffParticle->play();
  SoundManager::Instance().PlaySound2D(SoundManager::coinSplash_ID);
}

void EffectPanelCtr::EndCoinEffect() {
  if (coinRainFade_.playing() || (!coinEffParticle->playing() && !coinEffParticle->flyingCount())) return;
  coinEffParticle->stop();
  coinRainFade_ = tween(*this, alpha(*coinEffParticle), 0.0f, 0.25f);
  coinRainFade_.then([this] { coinEffParticle->clear(); });
}
