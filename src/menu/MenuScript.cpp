#include "menu/MenuScript.h"

#include <algorithm>
#include <vector>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "data/match/RunningData.h"
#include "data/tables/play/VsModeData.h"
#include "engine/input/Touch.h"
#include "engine/play/Script.h"
#include "engine/play/Shown.h"
#include "engine/scene/Node.h"
#include "engine/ui/Widget.h"
#include "match/PlaySceneCtr.h"
#include "ui/GameMgr.h"

namespace {
using Result = Script::Result;

/// Shows the result of an online match without playing it, against the last opponent or a sample.
Result showResult(Script::Call& call) {
  const bool champion = call.argumentText == "champion", round = call.argumentText == "round";
  const bool won = call.argumentText == "won" || champion || round;
  if (!won && call.argumentText != "lost")
    return call.error = "result won|lost|round|champion", Result::Failed;
  auto& data = GameData::Instance();
  auto& match = data.poolData;
  if (champion || round)
    match.SetVsModeData(VsModeData::GetVsModeDataById(Var::TYPE_8BALL_TOUR_START_ID + 1));
  else if (!match.isNetVs || !match.vsModeData || match.isTour)
    match.SetVsModeData(VsModeData::GetVsModeDataById(3));
  if (match.opponentData.name.empty()) {
    match.opponentData.name = "Sofía_B";
    match.opponentData.lv = 31;
    match.opponentData.avatar_id = 2;
  }
  match.isNetVs = match.isOpponentAI = true;
  if (match.isTour) match.UpdateOppoData_Tour();
  match.selfData.exp = std::max<int64_t>(match.selfData.exp, 150);
  data.netData.winData = {};
  data.SetWinner(won);
  data.netData.winData.isTourChampion = champion;
  data.netData.winData.rewardExp = won ? 66 : 17;
  data.netData.winData.expAdd = won ? 20 : 5;
  data.netData.winData.backCoin = won ? 0 : 250;
  GameMgr::Instance().EnterScene_Play();
  PlaySceneCtr::Instance()->ShowGameReulst();
  return Result::Done;
}

/// Acts like a new player: watches the tutorial's moving hand once, then moves the finger in the same way.
Result followHand(Script::Call& call) {
  constexpr double kTimeout = 20;
  static std::vector<Vec2> way;  // the hand's positions in each step in which it touches the screen, pixels
  static size_t at;
  static bool watching, whole;
  if (call.isFirstStep) {
    if (call.words.size() != 1) return call.error = "follow PATH", Result::Failed;
    way.clear();
    at = 0;
    watching = true;
    whole = false;
  }
  if (watching) {
    if (call.elapsed > kTimeout) return call.error = "no hand shows a way there", Result::Failed;
    Node* hand = findShown(call.words[0]);
    Node* ring = hand ? hand->find("ring") : nullptr;
    if (ring && ring->get<Widget>()->alpha() > 0) {
      if (whole) way.push_back(Touch::pixelOf(*ring->get<Widget>()));
      return Result::Running;
    }
    whole = true;  // the hand has left the screen, or hasn't touched it yet
    watching = way.empty();
    return Result::Running;
  }
  if (at == way.size()) return Result::Done;  // the finger was lifted in the last step
  at == 0 ? touch().fingerDown(way[at]) : touch().fingerMove(way[at]);
  if (++at == way.size()) touch().fingerUp(way.back());
  return Result::Running;
}
}  // namespace

void addMenuCommands() {
  Script::add("result", showResult);
  Script::add("follow", followHand);
}
