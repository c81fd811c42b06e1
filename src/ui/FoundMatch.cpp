#include "ui/FoundMatch.h"

#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "ui/GameMgr.h"
#include "ui/SceneCtr.h"

namespace {
/// Returns the screen that introduces the players and then starts the match; null: no such screen.
Ref<const Alive>& CurrentScreen() {
  static auto& screen = *new Ref<const Alive>;
  return screen;
}
}  // namespace

void FoundMatch::SetScreen(const Alive& screen) {
  CurrentScreen() = &screen;
  onScreenSet.Invoke();
}
void FoundMatch::ClearScreen(const Alive& screen) {
  if (CurrentScreen() == &screen) CurrentScreen() = nullptr;
}

bool FoundMatch::HasScreen() { return bool(CurrentScreen()); }
bool FoundMatch::IsInMatch() { return (GameMgr::Exists() && GameMgr::Instance().IsInPlay()) || HasScreen(); }

void FoundMatch::OnMatchFound() {
  const auto& data = GameData::Instance();
  if (CurrentScreen()) return;
  if (!data.poolData.isTour) return Start();
  // Tournament matches start from the bracket. If the player has pressed "Back" just before the tournament
  // was paired, the fee is paid nevertheless. So the bracket opens.
  if (data.poolData.tourState == PoolData::TOURSTATE_NONE && data.netData.MatchSuccess())
    GameMgr::Instance().M_MenuSceneCtr()->EnterTourBracket();
}

void FoundMatch::Start() {
  auto& data = GameData::Instance();
  if (!data.netData.MatchSuccess()) return;
  if (GameMgr::Instance().IsInPlay() && data.poolData.isNetVs) return;
  data.netData.matchState = MatchState::NONE;  // it must not start twice
  CurrentScreen() = nullptr;
  GameMgr::Instance().StartPlay_Online();
}
