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
  const bool isChampion = call.argumentText == "champion";
  const bool isRound = call.argumentText == "round";  // a win in an earlier round of a tournament
  const bool won = call.argumentText == "won" || isChampion || isRound;
  if (!won && call.argumentText != "lost") {
    call.error = "result won|lost|round|champion";
    return Result::Failed;
  }
  auto& data = GameData::Instance();
  auto& match = data.poolData;
  constexpr int kSampleTournament = Var::TYPE_8BALL_TOUR_START_ID + 1, kSampleRoom = 3;
  if (isChampion || isRound)
    match.SetVsModeData(VsModeData::GetVsModeDataById(kSampleTournament));
  else if (!match.isNetVs || !match.vsModeData || match.isTour)
    match.SetVsModeData(VsModeData::GetVsModeDataById(kSampleRoom));
  if (match.opponentData.name.empty()) {
    match.opponentData.name = "Sofía_B";
    match.opponentData.lv = 31;
    match.opponentData.avatar_id = 2;
  }
  match.isNetVs = match.isOpponentAI = true;
  if (match.isTour) match.UpdateOppoData_Tour();
  // Also for a new player without experience, the level bar of the result page must move.
  constexpr int64_t kMinExp = 150;
  match.selfData.exp = std::max(match.selfData.exp, kMinExp);
  data.netData.winData = {};
  data.SetWinner(won);
  data.netData.winData.isTourChampion = isChampion;
  data.netData.winData.rewardExp = won ? 66 : 17;
  data.netData.winData.expAdd = won ? 20 : 5;
  data.netData.winData.backCoin = won ? 0 : 250;
  GameMgr::Instance().EnterScene_Play();
  PlaySceneCtr::Instance()->ShowGameReulst();
  return Result::Done;
}

/// Acts like a new player: watches the tutorial's moving hand once, then moves the finger along the same
/// path.
Result followHand(Script::Call& call) {
  constexpr double kTimeout = 20;  // seconds
  static std::vector<Vec2> path;   // positions of the hand in each step while it touches the screen: pixels
  static size_t step;              // index of the finger's next position in `path`
  static bool isWatching;
  static bool hasSeenHandLifted;  // the hand was off the screen, so its next path is seen from the start
  if (call.isFirstStep) {
    if (call.arguments.size() != 1) {
      call.error = "follow PATH";
      return Result::Failed;
    }
    path.clear();
    step = 0;
    isWatching = true;
    hasSeenHandLifted = false;
  }
  if (isWatching) {
    if (call.elapsed > kTimeout) {
      call.error = "no moving hand has appeared there";
      return Result::Failed;
    }
    Node* hand = findShown(call.arguments[0]);
    Node* ring = hand ? hand->find("ring") : nullptr;  // visible while the hand touches the screen
    if (ring && ring->get<Widget>()->alpha() > 0) {
      if (hasSeenHandLifted) path.push_back(Touch::pixelOf(*ring->get<Widget>()));
      return Result::Running;
    }
    hasSeenHandLifted = true;
    isWatching = path.empty();
    return Result::Running;
  }
  if (step == path.size()) return Result::Done;  // the finger was lifted in the last step
  step == 0 ? touch().fingerDown(path[step]) : touch().fingerMove(path[step]);
  if (++step == path.size()) touch().fingerUp(path.back());
  return Result::Running;
}
}  // namespace

void addMenuCommands() {
  Script::add("result", showResult);
  Script::add("follow", followHand);
}
