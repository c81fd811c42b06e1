#include "ui/FoundMatch.h"

#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "ui/GameMgr.h"
#include "ui/SceneCtr.h"

namespace {
Ref<const Alive>& Screen() {
  static auto& screen = *new Ref<const Alive>;
  return screen;
}
}  // namespace

void FoundMatch::ShownBy(const Alive& screen) {
  Screen() = &screen;
  onShown.Invoke();
}
void FoundMatch::NoLongerShownBy(const Alive& screen) {
  if (Screen() == &screen) Screen() = nullptr;
}

bool FoundMatch::IsShown() { return bool(Screen()); }
bool FoundMatch::IsInMatch() { return (GameMgr::Exists() && GameMgr::Instance().IsInPlay()) || IsShown(); }

void FoundMatch::Found() {
  const auto& data = GameData::Instance();
  if (Screen()) return;
  if (!data.poolData.isTour) return Start();
  // Tournament matches start from the bracket. When the player has pressed "Back" just before the tournament
  // was paired, its fee is paid all the same, so the bracket opens.
  if (data.poolData.tourState == PoolData::TOURSTATE_NONE && data.netData.MatchSuccess())
    GameMgr::Instance().M_MenuSceneCtr()->EnterTour();
}

void FoundMatch::Start() {
  auto& data = GameData::Instance();
  if (!data.netData.MatchSuccess()) return;
  if (GameMgr::Instance().IsInPlay() && data.poolData.isNetVs) return;
  data.netData.matchState = MatchState::NONE;  // it must not start twice
  Screen() = nullptr;
  GameMgr::Instance().StartPlay_Online();
}
