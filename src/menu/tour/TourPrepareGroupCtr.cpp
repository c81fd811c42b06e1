#include "menu/tour/TourPrepareGroupCtr.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "data/PData.h"
#include "data/tables/play/VsModeData.h"
#include "menu/MenuPanelCtr.h"
#include "menu/MenuSceneCtr.h"
#include "menu/tour/TourRoomCtr.h"
#include "net/NetMgr.h"
#include "ui/FoundMatch.h"
#include "ui/avatar/AvatarCtr.h"

namespace {
constexpr float kAskAfter = 3;  // s; a player who has chosen the wrong tournament can still go back
constexpr float kAllHere = 1;   // s; time to see that all players are there
}  // namespace

// ---- a seat

void TourSeatCtr::Empty() {
  SetItemVisible(chair.get(), true);
  SetItemVisible(face, false);
  SetItemVisible(gold.get(), false);
}

void TourSeatCtr::Take(int avatarId, bool isSelf) {
  SetItemVisible(chair.get(), false);
  SetItemVisible(face, true);
  AvatarCtr::SetFace(*face, avatarId);
  SetItemVisible(gold.get(), isSelf);
}

void TourSeatCtr::SpringIn() {
  ::SpringIn(*this, face->node());
  SoundManager::Instance().PlaySound2D(SoundManager::bump_ball_ID, 0.35f);
}

// ---- the room

void TourPrepareGroupCtr::Create() {
  // When the connection is lost, the server frees the seat, so request it again. But if the match has begun,
  // it continues.
  NetMgr::Instance().onLoginRefresh.AddListener(*this, [this] {
    if (phase_ == Phase::Waits && wait_ < 0 && !NData().playGameStateData.isvalid) wait_ = 0;
  });
}

void TourPrepareGroupCtr::ShowIn(float duration) {
  DoTweenAnimationPanel::ShowIn(duration);
  FoundMatch::ShownBy(*this);
  PData().tourTurn = 0;
  PData().tourState = PoolData::TOURSTATE_PREPARE;
  PData().loseConnectInTour = false;
  NData().tourData.InitAll();
  NData().matchState = MatchState::NONE;
  NData().outPlayWinData = {};
  here_.clear();
  phase_ = Phase::Waits;
  wait_ = kAskAfter;
  time_ = 0;
  Fill();
}

void TourPrepareGroupCtr::Fill() {
  const VsModeData& mode = *PData().vsModeData;
  name->setText(mode.m_Name);
  rule->setText(RuleOf(mode));
  prize->setText(StrUtil::GetNumWithComma(mode.m_Reward));
  for (const auto& seat : seats) seat->Empty();
  SetItemVisible(cancelBtn.get(), true);
  Count();
}

void TourPrepareGroupCtr::Update(float dt) {
  if (phase_ != Phase::Waits) return;
  const int second = int(time_);
  time_ += dt;
  if (wait_ >= 0 && (wait_ -= dt) < 0) NetMgr::Instance().Match();
  if (std::exchange(NData().tourData.isValid, false)) UpdateSeats();
  if (int(time_) != second) Count();
  // The server has found no players and has stopped searching. Request again, as long as the player can pay.
  if (wait_ < 0 && NData().matchState == MatchState::FAILED) {
    if (!PData().IsVsCoinEnough()) return OnCancle();
    wait_ = kAskAfter;
  }
  const bool isOver = NData().outPlayWinData.isValid;  // the match has ended already: the bracket shows it
  if (!NData().MatchSuccess() && !isOver) return;
  // A match from a search that the player gave up too late. It has been paid for, so it begins.
  if (NData().MatchSuccess() && !PData().isTour) {
    phase_ = Phase::Closed;
    PData().tourState = PoolData::TOURSTATE_NONE;
    FoundMatch::NoLongerShownBy(*this);
    return FoundMatch::Found();
  }

  phase_ = Phase::Full;
  SetItemVisible(cancelBtn.get(), false);
  after(*this, kAllHere, [this] { Leave(); });
}

/// Puts each new player on the next free seat, regardless of the position in the bracket.
void TourPrepareGroupCtr::UpdateSeats() {
  std::vector<const TourRoomPlayer*> players;
  const auto& rooms = NData().tourData.tourRoomDatas;
  for (size_t room = 0; room < 4; ++room)
    for (const TourRoomPlayer* player : {&rooms[room].player1, &rooms[room].player2})
      if (player->isValid) players.push_back(player);
  const auto find = [&](const std::string& id) {
    const auto at = std::ranges::find(players, id, &TourRoomPlayer::id);
    return at == players.end() ? nullptr : *at;
  };
  std::erase_if(here_, [&](const std::string& id) { return !find(id); });
  const size_t before = here_.size();
  std::stable_partition(players.begin(), players.end(), [](const auto* player) { return player->isSelf; });
  for (const TourRoomPlayer* player : players)
    if (std::ranges::find(here_, player->id) == here_.end()) here_.push_back(player->id);
  for (size_t i = 0; i < seats.size(); ++i) {
    if (i >= here_.size()) {
      seats[i]->Empty();
      continue;
    }
    const TourRoomPlayer& player = *find(here_[i]);
    seats[i]->Take(player.icon, player.isSelf);
    if (i >= before) seats[i]->SpringIn();
  }
  constexpr int kHop = 1;  // group of tweens in the layout
  if (here_.size() > before) coming->play(kHop);
  if (here_.size() == seats.size()) {
    for (const auto& seat : seats) SetItemVisible(seat->gold.get(), true);
    if (before < seats.size()) SoundManager::Instance().PlaySound2D(SoundManager::match_success_ID);
  }
  Count();
}

void TourPrepareGroupCtr::Count() {
  count->setText(fmt::format("{} of {} players · {}:{:02}", here_.size(), seats.size(), int(time_) / 60,
                             int(time_) % 60));
}

void TourPrepareGroupCtr::Leave() {
  Delegate_OnHideOver = [] {
    // After a lost connection in this last second, the match may have begun already.
    if (PData().tourState == PoolData::TOURSTATE_PREPARE) MenuPanelCtr::Instance().StartEnter8BallTourRoom();
  };
  HideOut(1);
}

void TourPrepareGroupCtr::OnCancle() { MenuSceneCtr::Instance().OnBack(); }

bool TourPrepareGroupCtr::IOnBackHide() {
  if (phase_ != Phase::Waits) return false;
  phase_ = Phase::Closed;
  FoundMatch::NoLongerShownBy(*this);
  PData().tourState = PoolData::TOURSTATE_NONE;
  NData().tourData.InitAll();
  NetMgr::Instance().MatchQuit();
  NData().matchState = MatchState::NONE;
  HideOut(1);
  return true;
}

void TourPrepareGroupCtr::ForceHide() {
  phase_ = Phase::Closed;
  FoundMatch::NoLongerShownBy(*this);
  DoTweenAnimationPanel::ForceHide();
}
