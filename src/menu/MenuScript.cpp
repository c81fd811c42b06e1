#include "menu/MenuScript.h"

#include <algorithm>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/PoolData.h"
#include "data/match/RunningData.h"
#include "data/tables/play/VsModeData.h"
#include "engine/play/Script.h"
#include "match/PlaySceneCtr.h"
#include "ui/GameMgr.h"

namespace {
using Result = Script::Result;

/// The end of an online match that nobody has played: against the last opponent, else a sample.
Result showResult(Script::Call& call) {
  const bool champion = call.rest == "champion", round = call.rest == "round";
  const bool won = call.rest == "won" || champion || round;
  if (!won && call.rest != "lost") return call.error = "result won|lost|round|champion", Result::Failed;
  auto& data = GameData::Instance();
  auto& match = data.poolData;
  if (champion || round)
    match.SetVsModeData(VsModeData::GetVsModeDataById(Var::TYPE_8BALL_TOUR_START_ID + 1));
  if (!match.isNetVs || !match.vsModeData) match.SetVsModeData(VsModeData::GetVsModeDataById(3));
  if (match.opponentData.name.empty()) {
    match.opponentData.name = "Sofía_B";
    match.opponentData.lv = 31;
    match.opponentData.avatar_id = 2;
  }
  match.isNetVs = match.isOpponentAI = true;
  match.isWin = won;
  if (match.isTour) match.UpdateOppoData_Tour();
  match.selfData.exp = std::max<int64_t>(match.selfData.exp, 150);
  data.runningData.winId = won ? 0 : 1;
  data.netData.winData = {};
  data.netData.winData.isWin = won;
  data.netData.winData.isTourChampion = champion;
  data.netData.winData.rewardExp = won ? 66 : 17;
  data.netData.winData.expAdd = won ? 20 : 5;
  data.netData.winData.backCoin = won ? 0 : 250;
  GameMgr::Instance().EnterScene_Play();
  PlaySceneCtr::Instance()->ShowGameReulst();
  return Result::Done;
}
}  // namespace

void addMenuCommands() { Script::add("result", showResult); }
