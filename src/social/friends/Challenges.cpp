#include "social/friends/Challenges.h"

#include <utility>

#include "core/module/GlobalEvent.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/tables/play/VsModeData.h"
#include "engine/scene/Scenes.h"
#include "menu/MenuPanelCtr.h"
#include "menu/MenuSceneCtr.h"
#include "net/DealMgr.h"
#include "net/NetMgr.h"
#include "player/friends/FriendMgr.h"
#include "proto/chat.h"
#include "social/friends/ChallengeDlgs.h"
#include "ui/FoundMatch.h"
#include "ui/GameMgr.h"
#include "ui/host/DlgPanelCtr.h"

namespace {

constexpr int kYes = Var::FRIEND_MATCH_RESULT_OK, kNo = Var::FRIEND_MATCH_RESULT_REFUSE;
constexpr float kStartDelay = 1.5f;  // s: the matching screen (VsFriendMatchGroupCtr) is visible by then

/// Returns null if the room doesn't exist, or is a tournament, which friends can't play.
const VsModeData* FindRoom(int modeId) {
  return modeId < Var::TYPE_8BALL_TOUR_START_ID ? VsModeData::GetVsModeDataById(modeId) : nullptr;
}
template <class T>
void CloseBanner() {
  DlgPanelCtr* dialogs = DlgPanelCtr::Instance();
  if (T* banner = dialogs ? dialogs->getIfLoaded<T>() : nullptr; banner && banner->M_IsVisible())
    banner->SlideOut();
}

}  // namespace

Challenges& Challenges::Instance() {
  // The game's scene contains a Challenges. It is missing when only a dialog is shown, for example by
  // `--show`.
  Challenges* existing = scenes().first<Challenges>();
  return existing ? *existing : Node::create("Challenges").add<Challenges>();
}

void Challenges::Create() {
  NetMgr& net = NetMgr::Instance();
  net.messages.On<CCFriendMatchRequest>(*this, [this](auto& request) { OnChallenge(request); });
  net.messages.On<CCFriendMatchResponse>(*this, [this](auto& answer) { OnAnswer(answer); });
  net.onDisConnect.AddListener(*this, [this] { ClearAll(); });
  GlobalEvent::onAccountChanged.AddListener(*this, [this] { ClearAll(); });
  VsFriendMatchGroupCtr::onLeft.AddListener(*this, [this] { StopWaiting(); });
  // The screen of a search, a match result or a tournament has opened, so the player can't accept a
  // challenge.
  FoundMatch::onScreenSet.AddListener(*this, [this] { RefuseAll(); });
}

/// Returns whether the player can't start a match now: during a match, a search or a tournament, on the
/// result screen, in the tutorial, or on the screen of `RefuseWhileOpen`.
bool Challenges::IsBusy() const {
  const GameMgr& game = GameMgr::Instance();
  return !game.IsInMenu() || game.IsTutorialing() || FoundMatch::HasScreen() ||
         MenuPanelCtr::Instance().vsResultGroup1v1Ctr->M_IsVisible() ||
         (busyScreen_ && busyScreen_->M_IsVisible());
}

void Challenges::RefuseWhileOpen(const BasePanel& screen) {
  busyScreen_ = &screen;
  RefuseAll();
}

void Challenges::RefuseAll() {
  Decline();
  Withdraw();
  CloseBanner<ChallengeByFriendDlgCtr>();
  CloseBanner<ChallengeFollowUpDlgCtr>();
}

void Challenges::SendAnswer(const Challenge& challenge, int result) {
  NetMgr::Instance().FriendMatchResponse_Request(challenge.opponent->UserId, challenge.modeId, result);
}

void Challenges::Refuse(Slot& slot) {
  if (const Slot challenge = std::exchange(slot, std::nullopt)) SendAnswer(*challenge, kNo);
}

// ---- challenges and answers

void Challenges::SendChallenge(const Friend& opponent, const VsModeData& mode) {
  NetMgr::Instance().FriendMatchRequest_Request(opponent->UserId, mode.m_Id);
  unansweredIds_.insert(opponent->UserId);
  FriendMgr::Instance().RecordChallenge(*opponent);
}

void Challenges::OnChallenge(const CCFriendMatchRequest& request) {
  if (received_ && received_->opponent->UserId == request.friend_id()) return;  // its banner is already open
  const Friend opponent = FriendMgr::Instance().GetFriendData(request.friend_id());
  if (!opponent || received_ || !FindRoom(request.contest_type()) || IsBusy())
    return NetMgr::Instance().FriendMatchResponse_Request(request.friend_id(), request.contest_type(), kNo);
  received_ = {opponent, request.contest_type()};
  DlgPanelCtr::Open<ChallengeByFriendDlgCtr>(*opponent, *FindRoom(received_->modeId));
}

void Challenges::OnAnswer(const CCFriendMatchResponse& answer) {
  const Friend opponent = FriendMgr::Instance().GetFriendData(answer.friend_id());
  const bool isAccepted = answer.result() == kYes;
  auto& screen = *MenuPanelCtr::Instance().vsFriendMatchGroupCtr;
  if (opponent && screen.IsWaitingFor(*opponent)) {
    if (!isAccepted) screen.OnFriendRefused();
    return;
  }
  const bool wasChallenged = unansweredIds_.erase(answer.friend_id()) > 0;
  const auto isFrom = [&](const Slot& slot) { return slot && slot->opponent->UserId == answer.friend_id(); };
  if (!isAccepted && isFrom(received_)) {  // the friend has withdrawn the challenge
    received_.reset();
    return CloseBanner<ChallengeByFriendDlgCtr>();
  }
  // The friend had accepted, but can't play now: a new banner has to replace the banner with PLAY.
  const bool hasChangedMind = !isAccepted && isFrom(accepted_);
  if (hasChangedMind) accepted_.reset();
  const bool isExpected = wasChallenged || hasChangedMind;
  const bool canShow = opponent && isExpected && !accepted_ && FindRoom(answer.contest_type()) && !IsBusy();
  if (isAccepted && !canShow)
    return NetMgr::Instance().FriendMatchResponse_Request(answer.friend_id(), answer.contest_type(), kNo);
  if (!canShow) return;
  if (isAccepted) {
    accepted_ = {opponent, answer.contest_type()};
    // Both players have challenged each other. So remove the friend's challenge without an answer. Otherwise
    // its banner refuses it when the matching screen opens, and the friend sees that refusal.
    if (isFrom(received_)) {
      received_.reset();
      CloseBanner<ChallengeByFriendDlgCtr>();
    }
  }
  DlgPanelCtr::Open<ChallengeFollowUpDlgCtr>(*opponent,
                                             isAccepted ? FindRoom(answer.contest_type()) : nullptr);
}

// ---- a match

/// Takes the challenge out of its slot before the matching screen opens. The matching screen hides all
/// banners, and a banner that is hidden refuses the challenge in its slot.
void Challenges::StartMatch(Slot& slot) {
  if (!slot) return;
  const VsModeData& room = *FindRoom(slot->modeId);
  const int neededCoins = std::max(room.m_EntryFee, 1);  // the fee -1 marks an all-in room
  if (!DealMgr::Instance().IsCoinEnough(neededCoins)) return Refuse(slot);
  starting_ = std::exchange(slot, std::nullopt);
  GameData::Instance().poolData.SetVsModeData(&room);
  MenuSceneCtr::Instance().ShowVsFriendMatchPanel(starting_->opponent);
  startTimer_ = Timer::Start(*this, kStartDelay, [this] {
    if (const Slot challenge = std::exchange(starting_, std::nullopt)) SendAnswer(*challenge, kYes);
  });
}

void Challenges::StopWaiting() {
  startTimer_.Stop();
  if (starting_) return Refuse(starting_);
  // The answer "yes" has already been sent, so only the server can cancel the match. When the connection is
  // lost, it does so by itself.
  if (NetMgr::Instance().IsLoginSuccessed()) NetMgr::Instance().MatchQuit();
}

void Challenges::ClearAll() {
  startTimer_.Stop();
  for (Slot* slot : {&received_, &accepted_, &starting_}) slot->reset();
  unansweredIds_.clear();
  CloseBanner<ChallengeByFriendDlgCtr>();
  CloseBanner<ChallengeFollowUpDlgCtr>();
  // If the player is waiting for the friend, the matching screen shows that the friend can't play.
  if (auto* menu = scenes().first<MenuPanelCtr>()) menu->vsFriendMatchGroupCtr->OnFriendRefused();
}
