/*
 * Decides when a turn begins whether the shooter must call a pocket, and stores the call both in
 * PoolData, per side, and in the round state. HandleTargetPocketPick opens the choice;
 * MarkTargetPocket, directly or through PickTargetPocket, closes it. EndChoice drops a choice
 * still open when the aim ends.
 */
#include "match/PocketCall.h"

#include <bit>
#include <utility>

#include "core/sound/SoundManager.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "match/Match.h"

using pool::VSRule;

// Returns a reference chosen by whose turn it is, so a call must be stored before the turn
// switches.
int& PocketCall::TargetPocket() const {
  PoolData& data = GameData::Instance().poolData;
  return match.IsSelfTurn() ? data.selfTargetPocketId : data.oppoTargetPocketId;
}
int PocketCall::CalledPocket() const { return TargetPocket(); }

void PocketCall::Reset() {
  targetPocketPicking = needShowTargetPocketTip = false;
  if (match.pocketPickCtr) match.pocketPickCtr->_Reset();
  match.Hud().CloseSelectPocket();
}

void PocketCall::EndChoice() {
  if (targetPocketPicking) Reset();
}

void PocketCall::HandleTargetPocketPick() {
  PoolData& data = GameData::Instance().poolData;
  // A called pocket counts for one shot, unless the server says that it is still valid.
  if (!std::exchange(data.selfTargetPocketIdValid, false)) data.selfTargetPocketId = -1;
  // The flag is used up here: a valid pocket 3 stays for this turn and becomes -1 at the next,
  // unless the flag is set again.
  if (!std::exchange(data.oppoTargetPocketIdValid, false)) data.oppoTargetPocketId = -1;

  if (CalledPocket() != -1) {
    match.GameRoundState().callPocket_HoleId = CalledPocket();
    if (match.pocketPickCtr) match.pocketPickCtr->MarkPick(CalledPocket());
  } else if (VSRule::IsCallPocketBall(match.GameRoundState()) &&
             std::has_single_bit(match.ballsLeft.OfPlayer(match.CurPlayId()))) {
    // The shooter has only one ball left: the 8, or the 9 in 9-ball.
    targetPocketPicking = true;
    needShowTargetPocketTip = match.IsLocalPlayerTurn();
    if (needShowTargetPocketTip) match.Hud().ShowSelectPocket();
    if (match.pocketPickCtr) match.pocketPickCtr->ShowAll();
  } else {
    // Also reached with no balls left, since zero has no single bit.
    Reset();
  }
}

void PocketCall::PickTargetPocket(int id) {
  match.PlaySound(SoundManager::button_click_ID, 1);
  MarkTargetPocket(id);
  // Only this path tells the listener, so marking the opponent's call doesn't send it back.
  match.Listener().PocketCalled(id);
}

void PocketCall::MarkTargetPocket(int id) {
  targetPocketPicking = needShowTargetPocketTip = false;
  TargetPocket() = match.GameRoundState().callPocket_HoleId = id;
  if (match.pocketPickCtr) match.pocketPickCtr->MarkPick(id);
  match.Hud().CloseSelectPocket();
}
