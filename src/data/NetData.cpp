#include "data/NetData.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/time/TimeUtil.h"
#include "core/util/MathUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"

namespace {
constexpr int kMaxListedPlayers = 50;  // in a ranking from the server
constexpr int kRewardedPlaces = 3;
constexpr size_t kFirstRoundRooms = 4;  // each player of a tournament starts in one of these rooms

/// Returns a row for the player at this device. For rankings that don't list the player.
WeekScoreItem SelfItem(int64_t winnings) {
  const auto& self = GameData::Instance().playerData;
  WeekScoreItem item;
  item.Update(self.id, self.name, self.lv - 1, winnings, self.region);  // the server's levels start at 0
  item.iconId = self.avatar_id;
  item.avatarFrameId = self.AvatarFrameId;
  return item;
}
}  // namespace

void SyncData::ComputeRoundLeftTime() const {
  Var::ROUNDTIME = float(roundEndTime - TimeUtil::CurrentTimeMills_Server()) / 1000;
}

void TourRoomPlayer::Init() {
  isValid = isSelf = false;
  id = Var::INVALID_UID;
}

void TourRoomData::Init() {
  player1.Init();
  player2.Init();
}

void TourData::InitAll() {
  isValid = false;
  for (auto& room : tourRoomDatas) room.Init();
}

int TourData::GetValidPlayerCount() const {
  int count = 0;
  for (size_t room = 0; room < kFirstRoundRooms; ++room)
    count += tourRoomDatas[room].player1.isValid + tourRoomDatas[room].player2.isValid;
  return count;
}

bool TourData::IsPlayerInRoom(int roomId, const std::string& uid) const {
  if (roomId < 0 || roomId >= int(tourRoomDatas.size())) return false;
  const auto& [player1, player2] = tourRoomDatas[size_t(roomId)];
  return (player1.isValid && player1.id == uid) || (player2.isValid && player2.id == uid);
}

void WeekScoreStatis::Update(std::vector<WeekScoreItem> list, int64_t weeklyWinnings, int64_t players) {
  const auto& self = GameData::Instance().playerData;
  playerNum = players;
  minScore = list.empty() ? 0 : list.back().weeklyWinnings;
  selfRank = int(std::count_if(list.begin(), list.end(),
                               [=](const auto& item) { return item.weeklyWinnings > weeklyWinnings; }));
  items = std::move(list);

  // The server's row may be older than the player's record. So the player's row gets the newest values, and
  // moves to the position for the newest winnings.
  const auto listedSelf =
      std::find_if(items.begin(), items.end(), [&self](const auto& item) { return item.id == self.id; });
  if (listedSelf != items.end()) {
    selfItem = std::move(*listedSelf);
    items.erase(listedSelf);
    selfItem.SetWeeklyWinnings(weeklyWinnings);
    selfItem.name = self.name;
    selfItem.iconId = self.avatar_id;
    selfItem.avatarFrameId = self.AvatarFrameId;
  } else {
    selfItem = SelfItem(weeklyWinnings);
  }
  if (selfRank < kMaxListedPlayers)
    items.insert(items.begin() + std::min(selfRank, int(items.size())), selfItem);
  else
    EstimateRank(weeklyWinnings);
}

void WeekScoreStatis::UpdateLastWeek(std::vector<WeekScoreItem> list, int64_t winnings, int64_t players) {
  const auto& self = GameData::Instance().playerData;
  playerNum = players;
  minScore = list.empty() ? 0 : list.back().weeklyWinnings;
  items = std::move(list);
  selfRank = kMaxListedPlayers;
  selfItem = SelfItem(winnings);
  for (size_t i = 0; i < items.size(); ++i) {
    if (items[i].id != self.id) continue;
    selfRank = int(i);
    selfItem = items[i];
  }
  if (selfRank >= kMaxListedPlayers) EstimateRank(winnings);
}

/// Estimates the rank of a player who isn't listed. The smaller the winnings are compared with those of the
/// last listed player, the closer the rank is to the last place.
void WeekScoreStatis::EstimateRank(int64_t winnings) {
  const auto players = double(std::max<int64_t>(playerNum, kMaxListedPlayers + 1));
  minScore = std::max({minScore, winnings, int64_t(1)});
  const float missingFraction = 1 - std::clamp(float(double(winnings) / double(minScore)), 0.0f, 1.0f);
  // Distance from the last listed rank: 0 with the winnings of that player, 1 (the last place) without
  // winnings.
  const double distance = missingFraction * std::pow(1000.0, double(missingFraction)) / 1000;
  const double rank = kMaxListedPlayers + std::trunc(distance * (players - kMaxListedPlayers));
  selfRank = rank < double(INT32_MAX) ? int(rank) : INT32_MAX;
}

void WeekScoreItem::Update(const std::string& newId, const std::string& newName, int newLv, int64_t winnings,
                           int newRegion) {
  id = newId;
  name = newName;
  lv = std::to_string(newLv + 1);
  region = newRegion;
  SetWeeklyWinnings(winnings);
}

const WeekScoreStatis* RankData::GetWeekSocreStatis(int type, bool last) const {
  switch (type) {
    case Var::TYPE_WORLD:
      return last ? &last_world_Statis : &cur_world_Statis;
    case Var::TYPE_REGION:
      return last ? &last_region_Statis : &cur_region_Statis;
    case Var::TYPE_LEAGUE_LV:
      return last ? &last_leagueLv_Statis : &cur_leagueLv_Statis;
    default:
      return nullptr;
  }
}

bool RankData::CanGetReward(int typeId) const {
  const auto* week = GetWeekSocreStatis(typeId, /*last=*/true);
  // The types of rankings are bits: 1, 2 and 4.
  const bool hasClaimed = GameData::Instance().playerData.other_data.prized_state & typeId;
  return week && week->selfRank < kRewardedPlaces && week->selfItem.weeklyWinnings > 0 && !hasClaimed;
}

RoomMgrState& RoomMgrData::GetRoomMgrState(int id) {
  for (auto& state : states)
    if (state.roomId == id) return state;
  return states.emplace_back(RoomMgrState{id, 0});
}

const RoomMgrState* RoomMgrData::GetRoomMgrState2(int id) const {
  for (const auto& state : states)
    if (state.roomId == id) return &state;
  return nullptr;
}

void NetData::Init() {
  matchState = MatchState::NONE;
  rematchState = ReMatchState::NONE;
  resume_SyncData.Init();
  tourData.Init();
  nextRound = nullptr;
  OnTableEntered();
}

void NetData::Init_StartLogin() {
  OnLoginSent();
  playGameStateData = {};
  resume_SyncData.Init();
  tourData.Init();
  nextRound = nullptr;
}

void WeekScoreItem::SetWeeklyWinnings(int64_t winnings) {
  weeklyWinnings = winnings;
  str_weeklyWinnings = MathUtil::GetNumByUnit_B(winnings);
}
