#include "pool/PoolAIBase.h"

#include <algorithm>
#include <optional>

namespace pool {

namespace {

// The errors of the opponent's aim, in degrees, for the difficulties 0 to 3. Difficulty 4 has none.
struct AimError {
  float bigErrorChance;  // probability of a big error, 0 to 1
  float minBigError, maxBigError;
  float maxSmallError;  // for all other shots
};
constexpr AimError kAimErrors[] = {
    {0.6f, 0.4f, 0.8f, 0.8f}, {0.4f, 0.4f, 0.8f, 0.4f}, {0.2f, 0.4f, 0.8f, 0.2f}, {0.1f, 0.4f, 0.6f, 0.1f}};

constexpr float kMaxDistance = 1e6f;   // mm; no contact is that far away
constexpr int kMaxFailures = 30;       // positions tried in a row without an improvement
constexpr int kMaxPositions = 1000;    // positions tried in total
constexpr int kMinBankDifficulty = 2;  // lowest difficulty at which the opponent plays off a rail

}  // namespace

void PoolAIBase::SetAILv(bool isNetVs, int playerLv, float cueStrength, int aiLv) {
  constexpr int kPlayerLevels[] = {2, 4, 8, 16};  // levels of the player at which the difficulty rises
  difficulty =
      isNetVs ? aiLv : static_cast<int>(std::ranges::upper_bound(kPlayerLevels, playerLv) - kPlayerLevels);
  maxStrength = cueStrength;
}

PoolAIBase::Next PoolAIBase::HandleThink() {
  const int called = host_.GetAITargetPocketId();
  const bool isPicked = called >= 0 && called < table_.rule->getHoleCount();
  if (isPicked) targetPocketId = called;

  Next next = Next::Aim;
  if (host_.IsAIFreeBall()) {
    thinkFreeball(isPicked);
    next = Next::PutBall;
  } else {
    think(isPicked);
  }
  if (pushout) {
    host_.AI_PushOut();
  } else if (giveUp) {
    host_.AI_GiveUp();
    return Next::None;
  }
  return host_.isTargetPocketPicking() ? Next::PickPocket : next;
}

void PoolAIBase::think(bool isTargetPocketPicked) {
  ShotFinder finder(table_.balls);
  SetChosenShot(FindShot(finder, isTargetPocketPicked, kRandomShot));
}

void PoolAIBase::SetChosenShot(const Choice& choice) {
  angle = choice.shot.angle;
  strength = choice.shot.strength;
  if (choice.pocket >= 0) targetPocketId = choice.pocket;
}

// Finds the best kind of shot. `maxlevel`: the highest level found so far; lower levels aren't tried.
PoolAIBase::Choice PoolAIBase::FindShot(ShotFinder& finder, bool isTargetPocketPicked, int maxlevel) {
  const auto targets = LegalTargets();
  const int firstPoint = isTargetPocketPicked ? targetPocketId * ShotFinder::kPointsPerPocket : 0;
  const int lastPoint =
      isTargetPocketPicked ? firstPoint + ShotFinder::kPointsPerPocket : ShotFinder::kAimPoints;
  Choice best;
  best.shot.strength = PoolRule::MAX_STRENGTH;

  // Chooses the straightest pot, even if it is long.
  const auto findPot = [&](int level, auto&& check) {
    for (const int target : targets) {
      for (int point = firstPoint; point < lastPoint; point++) {
        const auto shot = check(target, point);
        if (shot && shot->cosda > best.shot.cosda) best = {level, ShotFinder::PocketOf(point), *shot};
      }
    }
    return best.level == level;
  };
  // Chooses the nearest contact, with full strength.
  const auto findContact = [&](int level, auto&& check) {
    for (const int target : targets) {
      const std::optional<ShotFinder::Shot> shot = check(target);
      if (!shot || (best.level == level && shot->distance >= best.shot.distance)) continue;
      best = {level, /*pocket=*/-1, *shot};
      best.shot.strength = PoolRule::MAX_STRENGTH;
    }
    return best.level == level;
  };

  const auto directPot = [&](int target, int point) {
    return finder.checkStraightPot(target, point, best.shot.cosda);
  };
  if (findPot(kPot, directPot)) return AddError(best);
  if (maxlevel >= kPot) return best;

  const auto potAfterRail = [&](int target, int point) { return finder.checkPotByBlocker(target, point); };
  if (difficulty >= kMinBankDifficulty && findPot(kPotAfterRail, potAfterRail)) return AddError(best);
  if (maxlevel >= kPotAfterRail) return best;

  CheckPushOut(table_.roundstate);
  const auto directContact = [&](int target) {
    const float maxDistance = best.level == kContact ? best.shot.distance : kMaxDistance;
    return finder.checkStraightShot(target, maxDistance);
  };
  const auto contactAfterRail = [&](int target) { return finder.checkShotByBlocker(target); };
  if (findContact(kContact, directContact) ||
      (difficulty >= kMinBankDifficulty && findContact(kContact, contactAfterRail)))
    return AddError(best);
  if (maxlevel >= kContact) return best;

  const auto blockedContact = [&](int target) { return std::optional(finder.DirectShot(target)); };
  if (findContact(kBlockedContact, blockedContact)) return best;
  best.shot.angle = random.value() * 360;
  return best;
}

std::vector<int> PoolAIBase::LegalTargets() const {
  std::vector<int> targets;
  for (const PoolBall& ball : table_.balls) {
    if (ball.id > 0 && ball.isAvailable &&
        table_.rule->isAvailableTarget(table_.roundstate, table_.balls, ball.id)) {
      targets.push_back(ball.id);
    }
  }
  return targets;
}

// Adds 10% to the strength, and the error of the difficulty to the aim.
PoolAIBase::Choice PoolAIBase::AddError(Choice choice) {
  choice.shot.strength *= 1.1f;
  if (difficulty < 0 || difficulty > 3) return choice;
  const AimError& error = kAimErrors[difficulty];
  const float v = random.value();  // also decides the side of a big error
  if (v < error.bigErrorChance) {
    const float miss = random.Between(error.minBigError, error.maxBigError);
    choice.shot.angle += v < error.bigErrorChance / 2 ? miss : -miss;
  } else {
    choice.shot.angle += random.Between(-error.maxSmallError, error.maxSmallError);
  }
  return choice;
}

bool PoolAIBase::MayPlace(float x, float y) const {
  PoolBall cueBall;
  cueBall.SetPosition(x, y);
  return table_.rule->canPut(table_.balls, 0, x, y) &&
         table_.rule->checkFreeballArea(table_.roundstate, cueBall);
}

void PoolAIBase::thinkFreeball(bool isTargetPocketPicked) {
  ShotFinder finder(table_.balls);
  const bool isBreak = table_.roundstate.campstate == PoolRule::CAMP_STATE_BREAKOFF;
  // After an illegal break, the balls are no longer in the rack, so a pot may be possible.
  if (isBreak && PlaceForPot(finder, isTargetPocketPicked)) return;

  // Try random positions until kMaxFailures in a row are no improvement.
  constexpr float r = PoolRule::BALL_RADIUS;
  constexpr float right = PoolRule::INNER_TABLE_WIDTH / 2 - r, top = PoolRule::INNER_TABLE_HEIGHT / 2 - r;
  // MayPlace checks the exact limits.
  const float maxX = isBreak ? PoolRule::freeAreaCorners.right - 2 * r : right;
  tarx = table_.balls[0].x;
  tary = table_.balls[0].y;
  Choice best;
  best.shot.strength = PoolRule::MAX_STRENGTH;
  int failures = 0;
  for (int i = 0; i < kMaxPositions && failures < kMaxFailures; i++) {
    const float x = random.Between(-right, maxX), y = random.Between(-top, top);
    if (!MayPlace(x, y)) continue;
    finder.PutCueBall(x, y);
    const Choice choice = FindShot(finder, isTargetPocketPicked, best.level);
    // All direct pots count as equally good, so the first one stays.
    const bool isBetter = choice.level > best.level ||
                          (choice.level == best.level &&
                           ((choice.level == kContact && choice.shot.distance < best.shot.distance) ||
                            (choice.level == kPotAfterRail && choice.shot.cosda > best.shot.cosda)));
    if (!isBetter) {
      failures++;
      continue;
    }
    failures = 0;
    best = choice;
    best.shot.strength *= 1.25f;  // with the ball in hand, the opponent plays harder
    tarx = x;
    tary = y;
  }
  // For positions without a pot, FindShot may have decided to push out. With a pot, this isn't needed, and
  // EnterThink clears the decision.
  if (best.level >= kPotAfterRail) EnterThink();
  SetChosenShot(best);
}

// Places the cue ball for a straight pot of the object ball that is nearest to a pocket. Returns false if no
// such pot is possible.
bool PoolAIBase::PlaceForPot(ShotFinder& finder, bool isTargetPocketPicked) {
  std::optional<ShotFinder::Placement> best;
  for (const int target : LegalTargets()) {
    for (int point = 0; point < ShotFinder::kAimPoints; point++) {
      const int pocket = ShotFinder::PocketOf(point);
      if (isTargetPocketPicked && pocket != targetPocketId) continue;
      const auto place = finder.checkFreeballPot(target, point);
      if (!place || (best && place->shot.distance >= best->shot.distance) || !MayPlace(place->x, place->y))
        continue;
      best = place;
      tarx = place->x;
      tary = place->y;
      SetChosenShot({kPot, pocket, place->shot});
    }
  }
  return best.has_value();
}

}  // namespace pool
