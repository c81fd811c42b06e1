#include "menu/tour/TourPrepareGroupCtr.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "data/PData.h"
#include "data/tables/play/VsModeData.h"
#include "engine/base/Loop.h"
#include "menu/MenuPanelCtr.h"
#include "menu/MenuSceneCtr.h"
#include "menu/tour/TourRoomCtr.h"
#include "net/NetMgr.h"
#include "ui/FoundMatch.h"
#include "ui/avatar/AvatarCtr.h"

namespace {
constexpr float kRequestDelay = 3;  // seconds; a player who has chosen the wrong tournament can still go back
constexpr float kFullRoomSeconds = 1;      // to see that all players are there
constexpr int64_t kLongestSilence = 3000;  // ms for which the server surely waits for an answer
}  // namespace

// ---- a seat

void TourSeatCtr::ShowEmpty() {
  SetItemVisible(chair.get(), true);
  SetItemVisible(face, false);
  SetItemVisible(gold.get(), false);
}

void TourSeatCtr::ShowPlayer(int avatarId, bool isSelf) {
  SetItemVisible(chair.get(), false);
  SetItemVisible(face, true);
  AvatarCtr::SetAvatarImage(*face, avatarId);
  SetItemVisible(gold.get(), isSelf);
}

void TourSeatCtr::SpringIn() {
  ::SpringIn(*this, face->node());
  SoundManager::Instance().PlaySound2D(SoundManager::bump_ball_ID, 0.35f);
}

// ---- the room

void TourPrepareGroupCtr::Create() {
  // When the connection is lost, the server frees the seat, so request it again. But if the match has begun,
  // it continues. Decides at the end of the step, as in `VSMatchGroupCtr`.
  NetMgr::Instance().onRefreshAfterLogin.AddListener(*this, [this] {
    loop().atStepEnd(*this, [this] {
      const bool isMatchRunning = NData().playGameStateData.isvalid;
      if (phase_ == Phase::Waiting && secondsUntilRequest_ < 0 && !isMatchRunning) secondsUntilRequest_ = 0;
    });
  });
}

void TourPrepareGroupCtr::ShowIn(float duration) {
  DoTweenAnimationPanel::ShowIn(duration);
  FoundMatch::SetScreen(*this);
  PData().tourTurn = 0;
  PData().tourState = PoolData::TOURSTATE_PREPARE;
  PData().loseConnectInTour = false;
  NData().tourData.InitAll();
  NData().matchState = MatchState::NONE;
  NData().outPlayWinData = {};
  playerIds_.clear();
  phase_ = Phase::Waiting;
  secondsUntilRequest_ = kRequestDelay;
  waitedSeconds_ = 0;
  Fill();
}

void TourPrepareGroupCtr::Fill() {
  const VsModeData& mode = *PData().vsModeData;
  name->setText(mode.m_Name);
  rule->setText(RuleText(mode));
  prize->setText(StrUtil::GetNumWithComma(mode.m_Reward));
  for (const auto& seat : seats) seat->ShowEmpty();
  SetItemVisible(cancelBtn.get(), true);
  UpdateCount();
}

void TourPrepareGroupCtr::Update(float dt) {
  if (phase_ != Phase::Waiting) return;
  const int second = int(waitedSeconds_);
  waitedSeconds_ += dt;
  if (int(waitedSeconds_) != second) UpdateCount();
  // `isValid` means that the server has sent a new list of players.
  if (std::exchange(NData().tourData.isValid, false)) UpdateSeats();
  // Check this before any other request, which would make the game forget the match. The match may be over
  // already, because the opponent has left. The bracket then shows the result.
  if (NData().MatchSuccess() || NData().outPlayWinData.isValid) return BeginMatch();
  // The server asks whether the player still waits. While the window is minimised or the machine sleeps, the
  // game can't answer, and the server frees the seat without a message. So request it again after such a
  // time, but first handle the messages that have arrived meanwhile: the tournament may have begun. A player
  // who still has a seat keeps it.
  constexpr float kSecondsForMessages = 1;
  const int64_t now = clockNow().wallMs, passed = now - std::exchange(updatedAt_, now);
  const bool hasRequested = secondsUntilRequest_ < 0 && NetMgr::Instance().IsLoginSuccessed();
  if (passed > kLongestSilence && hasRequested) secondsUntilRequest_ = kSecondsForMessages;
  // The server has found no players and has stopped searching. Request again, as long as the player can pay.
  if (secondsUntilRequest_ < 0 && NData().matchState == MatchState::FAILED) {
    if (!PData().IsVsCoinEnough()) return OnCancle();
    secondsUntilRequest_ = kRequestDelay;
  }
  if (secondsUntilRequest_ < 0) return;
  secondsUntilRequest_ -= dt;
  if (secondsUntilRequest_ < 0) NetMgr::Instance().Match();
}

void TourPrepareGroupCtr::BeginMatch() {
  // A match outside of the tournament comes from an earlier search, which the player gave up too late. This
  // match has been paid for, so it begins.
  if (NData().MatchSuccess() && !PData().isTour) {
    phase_ = Phase::Closed;
    PData().tourState = PoolData::TOURSTATE_NONE;
    FoundMatch::ClearScreen(*this);
    return FoundMatch::OnMatchFound();
  }
  phase_ = Phase::Full;
  SetItemVisible(cancelBtn.get(), false);
  after(*this, kFullRoomSeconds, [this] { ShowBracket(); });
}

/// Puts each new player on the next free seat, regardless of the position in the bracket.
void TourPrepareGroupCtr::UpdateSeats() {
  std::vector<const TourRoomPlayer*> players;  // at the tables of the first round
  const auto& rooms = NData().tourData.tourRoomDatas;
  for (size_t room = 0; room < kSecondRoundTable; ++room)
    for (const TourRoomPlayer* player : {&rooms[room].player1, &rooms[room].player2})
      if (player->isValid) players.push_back(player);
  const auto find = [&](const std::string& id) {
    const auto player = std::ranges::find(players, id, &TourRoomPlayer::id);
    return player == players.end() ? nullptr : *player;
  };
  std::erase_if(playerIds_, [&](const std::string& id) { return !find(id); });
  const size_t oldCount = playerIds_.size();
  // Of the new players, the player at this device gets the first free seat.
  std::stable_partition(players.begin(), players.end(), [](const auto* player) { return player->isSelf; });
  for (const TourRoomPlayer* player : players)
    if (std::ranges::find(playerIds_, player->id) == playerIds_.end()) playerIds_.push_back(player->id);
  for (size_t i = 0; i < seats.size(); ++i) {
    if (i >= playerIds_.size()) {
      seats[i]->ShowEmpty();
      continue;
    }
    const TourRoomPlayer& player = *find(playerIds_[i]);
    seats[i]->ShowPlayer(player.icon, player.isSelf);
    if (i >= oldCount) seats[i]->SpringIn();
  }
  constexpr int kHop = 1;  // group of tweens in the layout
  if (playerIds_.size() > oldCount) coming->play(kHop);
  if (playerIds_.size() == seats.size()) {
    for (const auto& seat : seats) SetItemVisible(seat->gold.get(), true);
    if (oldCount < seats.size()) SoundManager::Instance().PlaySound2D(SoundManager::match_success_ID);
  }
  UpdateCount();
}

void TourPrepareGroupCtr::UpdateCount() {
  count->setText(fmt::format("{} of {} players · {}:{:02}", playerIds_.size(), seats.size(),
                             int(waitedSeconds_) / 60, int(waitedSeconds_) % 60));
}

void TourPrepareGroupCtr::ShowBracket() {
  Delegate_OnHideOver = [] {
    // If the connection was lost while this screen closed, the match may have begun already.
    if (PData().tourState == PoolData::TOURSTATE_PREPARE) MenuPanelCtr::Instance().StartEnter8BallTourRoom();
  };
  HideOut(/*duration=*/1);
}

void TourPrepareGroupCtr::OnCancle() { MenuSceneCtr::Instance().OnBackButton(); }

bool TourPrepareGroupCtr::IOnBackHide() {
  if (phase_ != Phase::Waiting) return false;
  phase_ = Phase::Closed;
  FoundMatch::ClearScreen(*this);
  PData().tourState = PoolData::TOURSTATE_NONE;
  NData().tourData.InitAll();
  NetMgr::Instance().MatchQuit();
  NData().matchState = MatchState::NONE;
  HideOut(/*duration=*/1);
  return true;
}

void TourPrepareGroupCtr::ForceHide() {
  phase_ = Phase::Closed;
  FoundMatch::ClearScreen(*this);
  DoTweenAnimationPanel::ForceHide();
}
