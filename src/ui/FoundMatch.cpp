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
  // The bracket leads to a tournament's matches. Found just after "Back" it is paid, and opens for it.
  if (data.poolData.tourState == PoolData::TOURSTATE_NONE && data.netData.MatchSuccess())
    GameMgr::Instance().M_MenuSceneCtr()->EnterTour();
}

void FoundMatch::Start() {
  auto& data = GameData::Instance();
  if (!data.netData.MatchSuccess()) return;
  if (GameMgr::Instance().IsInPlay() && data.poolData.isNetVs) return;
  data.netData.matchState = MatchState::NONE;  // taken
  Screen() = nullptr;
  GameMgr::Instance().StartPlay_Online();
}
