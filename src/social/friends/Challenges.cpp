#include "social/friends/Challenges.h"

#include <utility>

#include "core/module/GlobalEvent.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/NetData.h"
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
constexpr float kYesAfter = 1.5f;  // s: the matching screen is visible by then

const VsModeData* RoomOf(int mode) {
  return mode < Var::TYPE_8BALL_TOUR_START_ID ? VsModeData::GetVsModeDataById(mode) : nullptr;
}
template <class T>
void Close() {
  DlgPanelCtr* dialogs = DlgPanelCtr::Instance();
  if (T* strip = dialogs ? dialogs->loaded<T>() : nullptr; strip && strip->M_IsVisible()) strip->SlideOut();
}

}  // namespace

Challenges& Challenges::Instance() {
  Challenges* own = scenes().first<Challenges>();
  return own ? *own : Node::create("Challenges").add<Challenges>();  // for a dialog without the game
}

void Challenges::Create() {
  NetMgr& net = NetMgr::Instance();
  net.messages.On<CCFriendMatchRequest>(*this, [this](auto& knock) { OnChallenge(knock); });
  net.messages.On<CCFriendMatchResponse>(*this, [this](auto& answer) { OnAnswer(answer); });
  net.onDisConnect.AddListener(*this, [this] { Forget(); });
  GlobalEvent::onAccountChanged.AddListener(*this, [this] { Forget(); });
  VsFriendMatchGroupCtr::onLeft.AddListener(*this, [this] { Leave(); });
  FoundMatch::onShown.AddListener(*this, [this] { RefuseAll(); });
}

/// Returns whether the player can't start a match now: during a match or the search for a match, on the
/// result screen, in the tutorial, or on the screen of `DoNotDisturb`.
bool Challenges::IsBusy() const {
  const GameMgr& game = GameMgr::Instance();
  return !game.IsInMenu() || game.IsTutorialing() || FoundMatch::IsShown() ||
         MenuPanelCtr::Instance().vsResultGroup1v1Ctr->M_IsVisible() ||
         (busyScreen_ && busyScreen_->M_IsVisible());
}

void Challenges::DoNotDisturb(const BasePanel& screen) {
  busyScreen_ = &screen;
  RefuseAll();
}

void Challenges::RefuseAll() {
  Decline();
  Withdraw();
  Close<ChallengeByFriendDlgCtr>();
  Close<ChallengeFollowUpDlgCtr>();
}

void Challenges::Send(const Challenge& challenge, int result) {
  NetMgr::Instance().FriendMatchResponse_Request(challenge.with->UserId, challenge.mode, result);
}

void Challenges::Refuse(Slot& slot) {
  if (const Slot challenge = std::exchange(slot, std::nullopt)) Send(*challenge, kNo);
}

// ---- challenges and answers

void Challenges::Ask(const Friend& with, const VsModeData& mode) {
  NetMgr::Instance().FriendMatchRequest_Request(with->UserId, mode.m_Id);
  asked_.insert(with->UserId);
  FriendMgr::Instance().RecordChallenge(*with);
}

void Challenges::OnChallenge(const CCFriendMatchRequest& knock) {
  if (came_ && came_->with->UserId == knock.friend_id()) return;  // its strip is already open
  const Friend with = FriendMgr::Instance().GetFriendData(knock.friend_id());
  if (!with || came_ || !RoomOf(knock.contest_type()) || IsBusy())
    return NetMgr::Instance().FriendMatchResponse_Request(knock.friend_id(), knock.contest_type(), kNo);
  came_ = {with, knock.contest_type()};
  DlgPanelCtr::Open<ChallengeByFriendDlgCtr>(*with, *RoomOf(came_->mode));
}

void Challenges::OnAnswer(const CCFriendMatchResponse& answer) {
  const Friend with = FriendMgr::Instance().GetFriendData(answer.friend_id());
  const bool yes = answer.result() == kYes;
  auto& screen = *MenuPanelCtr::Instance().vsFriendMatchGroupCtr;
  if (with && screen.IsWaitingFor(*with)) {
    if (!yes) screen.OnFriendRefused();
    return;
  }
  const bool isOwn = asked_.erase(answer.friend_id()) > 0;
  const auto isFrom = [&](const Slot& slot) { return slot && slot->with->UserId == answer.friend_id(); };
  if (!yes && isFrom(came_)) {  // the friend has withdrawn the challenge
    came_.reset();
    return Close<ChallengeByFriendDlgCtr>();
  }
  // The friend had accepted, but can't play now: a new strip has to replace the strip with PLAY.
  const bool hasGone = !yes && isFrom(agreed_);
  if (hasGone) agreed_.reset();
  const bool canShow = with && (isOwn || hasGone) && !agreed_ && RoomOf(answer.contest_type()) && !IsBusy();
  if (yes && !canShow)
    return NetMgr::Instance().FriendMatchResponse_Request(answer.friend_id(), answer.contest_type(), kNo);
  if (!canShow) return;
  if (yes) agreed_ = {with, answer.contest_type()};
  DlgPanelCtr::Open<ChallengeFollowUpDlgCtr>(*with, yes ? RoomOf(answer.contest_type()) : nullptr);
}

// ---- a match

/// Empties the slot first, because the matching screen hides all strips, and a strip that is hidden refuses
/// the challenge in its slot.
void Challenges::Meet(Slot& slot) {
  if (!slot) return;
  const VsModeData& room = *RoomOf(slot->mode);
  if (!DealMgr::Instance().IsCoinEnough(std::max(room.m_EntryFee, 1))) return Refuse(slot);
  waiting_ = std::exchange(slot, std::nullopt);
  GameData& data = GameData::Instance();
  data.poolData.SetVsModeData(&room);
  data.netData.matchState = MatchState::NONE;  // otherwise the last opponent would appear at once
  MenuSceneCtr::Instance().ShowVsFriendMatchPanel(waiting_->with);
  yes_ = Timer::Start(*this, kYesAfter, [this] {
    if (const Slot agreed = std::exchange(waiting_, std::nullopt)) Send(*agreed, kYes);
  });
}

void Challenges::Leave() {
  yes_.Stop();
  waiting_ ? Refuse(waiting_) : NetMgr::Instance().MatchQuit();
}

void Challenges::Forget() {
  yes_.Stop();
  for (Slot* slot : {&came_, &agreed_, &waiting_}) slot->reset();
  asked_.clear();
  Close<ChallengeByFriendDlgCtr>();
  Close<ChallengeFollowUpDlgCtr>();
  if (auto* menu = scenes().first<MenuPanelCtr>()) menu->vsFriendMatchGroupCtr->OnFriendRefused();
}
