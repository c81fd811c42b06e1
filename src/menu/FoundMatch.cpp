/*
 * Starts a found online match at once, unless a screen has registered itself; then the match waits
 * for a call to `Start`.
 */
#include "menu/FoundMatch.h"

#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "ui/GameMgr.h"

namespace {
Ref<const Alive>& Screen() {
  static auto& screen = *new Ref<const Alive>;
  return screen;
}
}  // namespace

void FoundMatch::ShownBy(const Alive& screen) { Screen() = &screen; }
void FoundMatch::NoLongerShownBy(const Alive& screen) {
  // A screen that reports late must not clear its successor's registration.
  if (Screen() == &screen) Screen() = nullptr;
}

bool FoundMatch::IsShown() { return bool(Screen()); }

void FoundMatch::Found() {
  if (!Screen()) Start();
}

void FoundMatch::Start() {
  auto& data = GameData::Instance();
  if (!data.netData.MatchSuccess()) return;
  // Returns before `matchState` is reset, so the match stays pending.
  if (GameMgr::Instance().IsInPlay() && data.poolData.isNetVs) return;
  data.netData.matchState = MatchState::NONE;  // taken
  Screen() = nullptr;
  GameMgr::Instance().StartPlay_Online();
}
