#include "player/achievements/AchievementMgr.h"

#include <algorithm>

#include "analytics/Flurry.h"
#include "core/module/GlobalEvent.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/PoolData.h"
#include "data/records/AssetData.h"
#include "net/NetMgr.h"
#include "proto/offers.h"
#include "proto/shared.h"
#include "ui/MenuLink.h"

namespace {
/// Sends the progress to the server. Without a connection, the next login sends it.
void Upload(const DD_Ach& progress) {
  NetMgr& net = NetMgr::Instance();
  if (!net.IsLoginSuccessed()) return GameData::Instance().achData.AddPendingUpload(progress.id);
  net.UploadTaskData(progress.id, progress.num, progress.state, Var::TASK_TYPE_ACH);
}

/// Returns the row of an achievement in the table; -1 if the table doesn't contain it.
int IndexOf(int id) {
  const auto& rows = AchievementData::Datas();
  const auto* row = rows.Find([id](const auto& data) { return data.m_Id == id; });
  return row ? int(row - rows.begin()) : -1;
}
}  // namespace

// ---- one achievement

Achievement Achievement::At(int index) {
  const AchievementData& data = *AchievementData::Datas().At(index);
  return {data, GameData::Instance().achData.Get_DD_Ach(data)};
}

float Achievement::GetPercent() const {
  return IsCompleted() || TargetNum() <= 0 ? 1 : std::clamp(float(CurNum()) / float(TargetNum()), 0.0f, 1.0f);
}

bool Achievement::CheckUnlock() {
  if (!IsLocked() || !data.IsReached(Lv(), progress.num)) return false;
  progress.state = Lv() * 3 + 1;
  return true;
}

void Achievement::Reward() {
  progress.state = GetRewardNextState();
  CheckUnlock();
}

// ---- all achievements

void AchievementMgr::Create() {
  PoolData::onAchievementProgress.AddListener(*this, [this](int id, int num) { CheckUnlock(id, num); });
  PoolData::onAchievementsUpdated.AddListener(*this, [this] { ApplyServerProgress(); });
  GlobalEvent::onAccountChanged.AddListener(*this, [this] {
    GameData::Instance().achData.Clear();
    UpdateUI_Tip();
  });
  GlobalEvent::onLoginSuccess.AddListener(*this, [this] { UploadPending(); });
  NetMgr::Instance().onPlayerUpdated.AddListener(*this, [this] { CheckOwnNum(); });
  NetMgr::Instance().messages.On<CCGetTaskRewardResponse, CCGetTaskRewardRequest>(
      *this, [this](auto& answer, auto* request) { HandleRewardResponse(answer, request); });
  ApplyServerProgress();  // a login may already have sent the progress
}

int AchievementMgr::GetFirstRewardAchId() {
  for (int i = 0; i < Achievement::Count(); ++i)
    if (Achievement::At(i).IsUnLocked()) return i;
  return -1;
}

bool AchievementMgr::CheckUnlock(int visitId, int num) {
  const int index = IndexOf(visitId);
  if (index < 0) return false;
  Achievement achievement = Achievement::At(index);
  int& count = achievement.progress.num;
  switch (visitId) {
    case AchievementData::WIN_STREAK:  // `num` is 1 for a won match, 0 for a lost match
      count = num ? count + 1 : 0;
      break;
    case AchievementData::ONE_SHOT:
      count = std::max(count, num);
      break;
    case AchievementData::OWN_AVATARS:
    case AchievementData::OWN_CUES:
      count = num;
      break;
    default:
      count += num;
  }
  const bool unlocked = achievement.CheckUnlock();
  Upload(achievement.progress);
  if (unlocked) {
    const int idAndTier = visitId * 10 + achievement.Lv();
    Flurry::FlurryLogEvent(Flurry::ACH_COMPLETE, idAndTier);
    UpdateUI_Tip();
  }
  return unlocked;
}

/// The avatar and the cue that every player starts with don't count.
void AchievementMgr::CheckOwnNum() {
  const AssetData& assets = GameData::Instance().assetData;
  for (const auto& [id, ownedCount] : {std::pair(AchievementData::OWN_AVATARS, assets.AvatarCount()),
                                       std::pair(AchievementData::OWN_CUES, assets.CueCount())}) {
    const int index = IndexOf(id), num = std::max(ownedCount - 1, 0);
    if (index >= 0 && Achievement::At(index).progress.num != num) CheckUnlock(id, num);
  }
}

/// Called when the server's record was merged into the player's record, for example by a login.
void AchievementMgr::ApplyServerProgress() {
  for (int i = 0; i < Achievement::Count(); ++i) Achievement::At(i).CheckUnlock();
  CheckOwnNum();
  UploadPending();
  UpdateUI_Tip();
}

/// Sends the progress that was made without a connection, and the progress that the login itself has caused,
/// such as a new cue.
void AchievementMgr::UploadPending() {
  if (!NetMgr::Instance().IsLoginSuccessed()) return;
  for (const int id : GameData::Instance().achData.TakePendingUploads())
    if (const int index = IndexOf(id); index >= 0) Upload(Achievement::At(index).progress);
}

void AchievementMgr::HandleRewardResponse(const CCGetTaskRewardResponse& answer,
                                          const CCGetTaskRewardRequest* request) {
  const int index = answer.type() == Var::TASK_TYPE_ACH ? IndexOf(answer.request_item().id()) : -1;
  if (index < 0) return;
  const bool paid = answer.result() == Var::RESULT_OK;
  CCRecordItem serverProgress;
  serverProgress.set_id(answer.request_item().id());
  for (const auto& item : answer.player().task_data().ach_data().items())
    if (item.id() == serverProgress.id()) serverProgress = item;
  if (paid) {
    // If the answer is late, a login may already have marked this tier as collected. A second Reward() would
    // mark the next tier, which the server hasn't paid.
    const bool isMatchingRequest = request && request->item().id() == serverProgress.id();
    const int stateAfterReward = isMatchingRequest ? request->item().state() : serverProgress.state();
    const bool isUnknown = stateAfterReward == 0;  // neither the request nor the answer contains the state
    if (isUnknown || stateAfterReward > Achievement::At(index).progress.state)
      Achievement::At(index).Reward();
  } else if (answer.player().has_task_data()) {
    GameData::Instance().achData.UpdateItem(serverProgress);
    Achievement::At(index).CheckUnlock();
  }
  UpdateUI_Tip();
  onClaimed.Invoke(index, paid);
}

void AchievementMgr::UpdateUI_Tip() {
  constexpr int kExclamationMark = -1, kNoBadge = 0;
  MenuLink::SetBadge("achievements", HaveRewardAchItem() ? kExclamationMark : kNoBadge);
}
