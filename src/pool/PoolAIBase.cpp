#include "pool/PoolAIBase.h"

#include <algorithm>
#include <optional>

namespace pool {

namespace {

// How often and how far the opponent misses, by difficulty, in degrees. 4 doesn't miss.
struct Error {
  float chance;       // of a real miss
  float least, most;  // its size
  float otherwise;    // the most that a good shot is off
};
constexpr Error kErrors[] = {
    {0.6f, 0.4f, 0.8f, 0.8f}, {0.4f, 0.4f, 0.8f, 0.4f}, {0.2f, 0.4f, 0.8f, 0.2f}, {0.1f, 0.4f, 0.6f, 0.1f}};

constexpr float kFar = 1e6f;      // mm; no contact is that far away
constexpr int kMaxFailures = 30;  // placements in a row without a better one
constexpr int kMaxDraws = 1000;   // placements in all

}  // namespace

void PoolAIBase::SetAILv(bool isNetVs, int playerLv, float cueStrength, int aiLv) {
  constexpr int kLevels[] = {2, 4, 8, 16};  // of the player, from which the opponent gets better
  difficulty = isNetVs ? aiLv : static_cast<int>(std::ranges::upper_bound(kLevels, playerLv) - kLevels);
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
  Choose(FindShot(finder, isTargetPocketPicked, -1));
}

void PoolAIBase::Choose(const Choice& choice) {
  angle = choice.shot.angle;
  strength = choice.shot.strength;
  if (choice.pocket >= 0) targetPocketId = choice.pocket;
}

// Looks for the best kind of shot, but only for kinds at least as good as `maxlevel`.
PoolAIBase::Choice PoolAIBase::FindShot(ShotFinder& finder, bool isTargetPocketPicked, int maxlevel) {
  const auto targets = Targets();
  const int firstPoint = isTargetPocketPicked ? targetPocketId * 3 : 0;
  const int lastPoint = isTargetPocketPicked ? firstPoint + 3 : ShotFinder::kAimPoints;
  Choice best;
  best.shot.strength = PoolRule::MAX_STRENGTH;

  // Of all pots the straightest, whatever its length.
  const auto findPot = [&](int level, auto&& check) {
    for (const int target : targets) {
      for (int point = firstPoint; point < lastPoint; point++) {
        const auto shot = check(target, point);
        if (shot && shot->cosda > best.shot.cosda) best = {level, ShotFinder::PocketOf(point), *shot};
      }
    }
    return best.level == level;
  };
  // Of all contacts the nearest, with all the strength there is.
  const auto findContact = [&](int level, auto&& check) {
    for (const int target : targets) {
      const std::optional<ShotFinder::Shot> shot = check(target);
      if (!shot || (best.level == level && shot->way >= best.shot.way)) continue;
      best = {level, -1, *shot};
      best.shot.strength = PoolRule::MAX_STRENGTH;
    }
    return best.level == level;
  };

  if (findPot(3, [&](int t, int point) { return finder.checkStraightPot(t, point, best.shot.cosda); })) {
    return AddError(best);
  }
  if (maxlevel > 2) return best;
  if (difficulty >= 2 && findPot(2, [&](int t, int point) { return finder.checkPotByBlocker(t, point); })) {
    return AddError(best);
  }
  if (maxlevel >= 2) return best;
  CheckPushOut(table_.roundstate);
  if (findContact(
          1, [&](int t) { return finder.checkStraightShot(t, best.level == 1 ? best.shot.way : kFar); }) ||
      (difficulty >= 2 && findContact(1, [&](int t) { return finder.checkShotByBlocker(t); }))) {
    return AddError(best);
  }
  if (maxlevel >= 1 || findContact(0, [&](int t) { return std::optional(finder.DirectShot(t)); }))
    return best;
  best.shot.angle = random.value() * 360;
  return best;
}

std::vector<int> PoolAIBase::Targets() const {
  std::vector<int> targets;
  for (const PoolBall& ball : table_.balls) {
    if (ball.id > 0 && ball.isAvailable &&
        table_.rule->isAvailableTarget(table_.roundstate, table_.balls, ball.id)) {
      targets.push_back(ball.id);
    }
  }
  return targets;
}

// The opponent is as good as its difficulty lets it be.
PoolAIBase::Choice PoolAIBase::AddError(Choice choice) {
  choice.shot.strength *= 1.1f;
  if (difficulty < 0 || difficulty > 3) return choice;
  const Error& error = kErrors[difficulty];
  const float v = random.value();
  if (v < error.chance) {
    const float miss = random.Between(error.least, error.most);
    choice.shot.angle += v < error.chance / 2 ? miss : -miss;
  } else {
    choice.shot.angle += random.Between(-error.otherwise, error.otherwise);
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
  if (isBreak && PlaceForPot(finder, isTargetPocketPicked)) return;

  // Try spots at random until no better one turns up for a while.
  constexpr float r = PoolRule::BALL_RADIUS;
  constexpr float right = PoolRule::INNER_TABLE_WIDTH / 2 - r, top = PoolRule::INNER_TABLE_HEIGHT / 2 - r;
  const float end = isBreak ? PoolRule::freeAreaCorners.right - 2 * r : right;
  tarx = table_.balls[0].x;
  tary = table_.balls[0].y;
  Choice best;
  best.shot.strength = PoolRule::MAX_STRENGTH;
  for (int draws = 0, failures = 0; draws < kMaxDraws && failures < kMaxFailures; draws++) {
    const float x = random.Between(-right, end), y = random.Between(-top, top);
    if (!MayPlace(x, y)) continue;
    finder.PutCueBall(x, y);
    const Choice choice = FindShot(finder, isTargetPocketPicked, best.level);
    const bool better =
        choice.level > best.level ||
        (choice.level == best.level && ((choice.level == 1 && choice.shot.way < best.shot.way) ||
                                        (choice.level == 2 && choice.shot.cosda > best.shot.cosda)));
    if (!better) {
      failures++;
      continue;
    }
    failures = 0;
    best = choice;
    best.shot.strength *= 1.25f;
    tarx = x;
    tary = y;
  }
  if (best.level >= 2) EnterThink();  // an early spot without a pot is no reason to push out
  Choose(best);
}

// The cue ball straight behind the object ball that lies nearest to its pocket.
bool PoolAIBase::PlaceForPot(ShotFinder& finder, bool isTargetPocketPicked) {
  std::optional<ShotFinder::Placement> best;
  for (const int target : Targets()) {
    for (int point = 0; point < ShotFinder::kAimPoints; point++) {
      const int pocket = ShotFinder::PocketOf(point);
      if (isTargetPocketPicked && pocket != targetPocketId) continue;
      const auto place = finder.checkFreeballPot(target, point);
      if (!place || (best && place->shot.way >= best->shot.way) || !MayPlace(place->x, place->y)) continue;
      best = place;
      tarx = place->x;
      tary = place->y;
      Choose({3, pocket, place->shot});
    }
  }
  return best.has_value();
}

}  // namespace pool
