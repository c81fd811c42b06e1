// Copies data from the server's messages to the records. All these functions are in one file, because the
// headers of the messages take seconds to compile.
#include <algorithm>

#include "core/log/Debuger.h"
#include "core/module/GlobalEvent.h"
#include "core/time/TimeUtil.h"
#include "core/util/DirtyWordsUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/match/IsValid.h"
#include "data/match/PoolData.h"
#include "data/match/ShootData.h"
#include "data/records/AchData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "data/tables/ServerConfigureData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/play/AchievementData.h"
#include "data/tables/play/ExpData.h"
#include "proto/login.h"
#include "proto/match.h"
#include "proto/matching.h"
#include "proto/opponent.h"
#include "proto/player.h"
#include "proto/ranking.h"
#include "proto/result.h"
#include "proto/shared.h"
#include "proto/tour.h"

namespace {

// Keeps the order of the list. The ids can come in any order, so an entry's index isn't the ball's
// id.
template <class List>
std::vector<BallState> ToBallStates(const List& list) {
  std::vector<BallState> balls;
  for (const CCBall& ball : list)
    balls.push_back({ball.ball_id(), ball.is_visible(), ball.pos_x(), ball.pos_y(), ball.is_available()});
  return balls;
}

template <class Message>
std::shared_ptr<const Message> CopyToShared(const Message& message) {
  return std::make_shared<const Message>(message);
}

template <class Message, class List>
std::vector<std::shared_ptr<const Message>> CopyAllToShared(const List& list) {
  std::vector<std::shared_ptr<const Message>> copies;
  for (const auto& message : list) copies.push_back(CopyToShared(message));
  return copies;
}

/// Removes the entries that are not in the server's list, and updates or adds all others. `copy` fills an
/// entry from its message.
template <class Map, class List, class Copy>
void ReplaceEntries(Map& owned, const List& list, Copy copy) {
  // The comparison uses the id inside the entry, not the map's key, so `copy` must store that id.
  // If it didn't, the next update would drop the entry and build it anew. An empty list removes
  // every entry.
  std::erase_if(owned, [&list](const auto& entry) {
    return std::none_of(list.begin(), list.end(),
                        [&entry](const auto& item) { return item.id() == entry.second.id; });
  });
  for (const auto& item : list) copy(owned[AssetData::Key(item.id())], item);
}

/// Returns whether the list contains each ball exactly once, in any order. It must also contain potted balls.
template <class List>
bool IsValidTable(const List& balls) {
  constexpr int kBallsIn8Ball = 16, kBallsIn9Ball = 10;  // with the cue ball
  if (balls.size() != kBallsIn8Ball && balls.size() != kBallsIn9Ball) return false;
  std::vector<int> ids;
  // After sorting, the ids must be exactly 0, 1, 2 and so on. With 0, 1, 2, 2, 4 the fourth id is
  // 2 where 3 is expected, so a duplicate fails, and so does a gap.
  for (const CCBall& ball : balls) ids.push_back(ball.ball_id());
  std::ranges::sort(ids);
  return std::ranges::all_of(ids, [next = 0](int id) mutable { return id == next++; });
}

template <class List>
bool IsValidOrEmptyTable(const List& balls) {
  return balls.empty() || IsValidTable(balls);
}

}  // namespace

// ---- Match

bool IsValid(const CCSyncData& table) {
  // A running game needs a complete table and a turn of 1 or 2, because SyncData::Update turns
  // these into 0 and 1. In other states the table may be empty and the turn isn't checked. The
  // balls in both players' `rrs` may be empty in every state.
  const CCShootStatus& shot = table.shoot_status();
  const bool isValid = (table.game_state() == SyncData::kRunning
                            ? IsValidTable(table.ball_pos()) && (table.turn() == 1 || table.turn() == 2)
                            : IsValidOrEmptyTable(table.ball_pos())) &&
                       IsValidOrEmptyTable(table.self_player_status().rrs().balls()) &&
                       IsValidOrEmptyTable(table.oppo_player_status().rrs().balls());
  if (!isValid) Debuger::LogWarning("SyncData", "Ignored a table with missing balls or without a turn");
  // A bad shot rejects the whole message, and the overload for the shot logs its own warning.
  // Without `has_shooted` the shot may be incomplete.
  return isValid && (!shot.has_shooted() || IsValid(shot));
}

// Stricter than the check of a table: ball 0, the cue ball, must also be available. Even a
// complete list of 16 balls is rejected if ball 0 is not available.
bool IsValid(const CCShootStatus& shot) {
  const bool isValid =
      IsValidTable(shot.balls()) && std::ranges::any_of(shot.balls(), [](const CCBall& ball) {
        return ball.ball_id() == 0 && ball.is_available();
      });
  if (!isValid) Debuger::LogWarning("ShootData", "Ignored a shot with missing balls or without a cue ball");
  return isValid;
}

void BallState::CopyTo(CCBall& ball) const {
  ball.set_ball_id(ball_id);
  ball.set_is_visible(is_visible);
  ball.set_pos_x(pos_x);
  ball.set_pos_y(pos_y);
  ball.set_is_available(is_available);
}

void ShootData::Update(const CCGameData& gameData) {
  *this = {true,
           gameData.strength(),
           gameData.aimpx(),
           gameData.aimpy(),
           gameData.aimangle(),
           ToBallStates(gameData.ball_pos()),
           gameData.targetpocketid()};
}

// A rejected shot leaves the previous one in place.
void ShootData::Update(const CCShootStatus& shot) {
  if (!IsValid(shot)) return;
  *this = {true,
           shot.strength(),
           shot.aim_px(),
           shot.aim_py(),
           shot.aim_angle(),
           ToBallStates(shot.balls()),
           shot.target_pocket_id()};
}

// Takes over the server's record of this account, and calls the listeners only after both the
// player's data and the assets are new. A record with a new id must come through
// UpdateSelfData_Create, which sets the id that is compared here.
void PoolData::UpdateSelfData_Base(const CCPlayer& player) {
  // Don't store the id of another account: with this account's token, every later login would fail.
  if (player.id() != selfData.id)
    return Debuger::LogWarning("PoolData", "Ignored the record of another account");
  const int oldLevel = selfData.lv;
  // The server sends balances, not changes, so the old ones must be read before `selfData.Update`
  // overwrites them. With 500 coins before and 650 in the message, the log shows 650 coins (+150).
  const int64_t coins = player.coin() - selfData.coin, gems = player.gem() - selfData.gem;
  selfData.Update(player);
  if (coins || gems)
    Debuger::Log("Balance", "{} coins ({:+}), {} gems ({:+})", selfData.coin, coins, selfData.gem, gems);
  // Writes to GameData's `assetData`, not to `selfData`. It comes before the events, so that their
  // listeners find the new cues and tables.
  PlayerData::UpdateAsssetData(player.asset_data());
  // Level 0 means that there was no record yet, and level 1 that the account is new.
  if (selfData.lv != 1 && oldLevel != 0 && selfData.lv != oldLevel) onNewLevel.Invoke(selfData.lv);
  onRecordUpdated.Invoke();
}

void PoolData::UpdateSelfData_Ach(const CCPlayer& player) {
  PlayerData::UpdateAchdata(player.task_data());
  onAchievementsUpdated.Invoke();
}

// The base part goes first, so listeners to `onAchievementsUpdated` already find the new level and
// balances.
void PoolData::UpdateSelfData_BaseAndTask(const CCPlayer& player) {
  UpdateSelfData_Base(player);
  UpdateSelfData_Ach(player);
}

// The id must be set first. Otherwise UpdateSelfData_Base would take the record for one of another
// account and ignore it.
void PoolData::UpdateSelfData_Create(const CCPlayer& player) {
  selfData.id = player.id();
  UpdateSelfData_BaseAndTask(player);
  selfData.isCreated = true;
}

void PoolData::UpdateTable(const CCSyncData& table) {
  balls = ToBallStates(table.ball_pos());
  isOpponentAI = table.is_ai();
  allInEntryFee = table.entry_fee();
  playScores[0] = table.self_player_status().score();
  playScores[1] = table.oppo_player_status().score();
}

// ---- Player

void Statis::Update(const CCStatisData& statis, int type) {
  // One message carries the numbers of both games, and `type` selects the fields with the matching
  // suffix. Passing `valide` back in keeps its value when the whole object is replaced. Another
  // type changes nothing.
  if (type == PoolType::EIGHTBALL)
    *this = {valide,
             statis.win_8(),
             statis.lose_8(),
             statis.draw_8(),
             statis.winstreak_8(),
             statis.ballspot_8(),
             statis.tourwin_8()};
  if (type == PoolType::NINEBALL)
    *this = {valide,
             statis.win_9(),
             statis.lose_9(),
             statis.draw_9(),
             statis.winstreak_9(),
             statis.ballspot_9(),
             statis.tourwin_9()};
}

void OtherData::Update(const CCOtherData& other) {
  weekly_winnings = other.weekly_winnings();
  week_id = other.week_id();
  last_request_league_lv = other.last_request_league_lv();
  prized_state = other.prized_state();
  last_weekly_winnings = other.last_weekly_winnings();
  dailyBouns_States.assign(other.daily_bouns_states().begin(), other.daily_bouns_states().end());
  free_coin_end_time = other.free_coins_end_time();
  adFree = other.ad_free();
  linkFacebookState = other.link_facebook_state();
  linkFacebookRewarded = other.link_facebook_rewarded();
  limitedTime_RestartValid = other.limited_time_restart_valid();
  spinBet = other.spin_bet();
  spinBonusItemType = other.spin_bonus_item_type();
  spinBonusItemSpinId = other.spin_bonus_item_spin_id();
  countryChanged = other.f_changeregion();
  playFreeSpinTimes = other.play_free_spin_times();
  playPaySpinTimes = other.play_pay_spin_times();
  playFestivalSpinTimes = other.play_festival_spin_times();
  // The loop appends, so without this every update would add the same activities again.
  festivalActivityDatas.clear();
  for (const auto& item : other.festival_activity_datas())
    festivalActivityDatas.push_back(
        {item.id(), item.end_time(), item.progress(), item.target(), item.completed(), item.rewarded()});
  watchVideoTimes = other.watch_video_times();
  AllWatchVideoTimes = other.all_watch_video_times();
  PiggyLevel = other.piggy_lv();
  PiggyCoinNum = other.piggy_coin();
}

void OtherStatisData::Update(const CCPlayer& player) {
  const auto& assets = player.asset_data();
  const int allCues = CueData::Datas().empty() ? Var::CUE_NUM : CueData::Datas().size();
  avatarNum = std::to_string(assets.icon_ids_size()) + " / " + std::to_string(Var::AVATAR_NUM);
  cueNum = std::to_string(assets.cues_size()) + " / " + std::to_string(allCues);
  // The selected cue may not be among the owned ones. Then both counts are shown as 0.
  const auto cue = std::find_if(assets.cues().begin(), assets.cues().end(),
                                [&assets](const auto& item) { return item.id() == assets.cue_id(); });
  const bool isOwned = cue != assets.cues().end();
  SetCueTexts(isOwned ? cue->use_times() : 0, isOwned ? cue->win_times() : 0);
}

// Also works for other players, as UpdateSettingData tells them apart. For this player,
// UpdateBaseData must run before it, because it sets the id that UpdateSettingData compares with.
// If `updateName` is false, the name that is already there stays.
void PlayerData::Update(const CCPlayer& player, bool updateName) {
  valid = true;
  UpdateBaseData(player, updateName);
  UpdateStatisData(player.statis_data());
  UpdateOtherData(player.other_data());
  UpdateVipData(player.vip_data());
  updateVideoData(player.video_data());
  UpdateSettingData(player);
}

void PlayerData::UpdateBaseData(const CCPlayer& player, bool updateName) {
  id = player.id();
  if (updateName) name = DirtyWordsUtil::ReplaceIfDirty(player.name());
  coin = player.coin();
  gem = player.gem();
  cuePieceNum = player.frag_coin();
  lv = player.lv() + 1;  // the server's levels start at 0
  str_lv = std::to_string(lv);
  exp = player.exp();
  // Uses the server's level, not `lv`. For server level 4, `lv` is 5, but the progress is looked
  // up with 4.
  lv_progress = ExpData::GetLvProgress(player.lv(), exp);
  league_lv = player.league_lv();
  region = player.region();
  faceBookId = player.face_book_id();
  purToken = player.pur_token();
  cue_id = player.asset_data().cue_id();
  table_id = player.asset_data().table_id();
  avatar_id = player.icon_id();
  AvatarFrameId = player.icon_frame_id();
}

void PlayerData::UpdateStatisData(const CCStatisData& statis) {
  totalWinCoins = statis.total_wincoin();
  statis_8ball.Update(statis, PoolType::EIGHTBALL);
  statis_9ball.Update(statis, PoolType::NINEBALL);
}

void PlayerData::UpdateVipData(const CCVipData& vip) {
  vipData = {vip.lv(), vip.exp(), vip.transfered(), vip.transfer_show()};
  GlobalEvent::onUpdateVipData.Invoke();
}

void PlayerData::updateVideoData(const CCVideoData& video) {
  videoData.nth = video.nth();
  videoData.next_refresh_time = video.next_refresh_time();
  // An empty list doesn't remove the known rewards. They stay, while `nth` and the refresh time
  // are already updated.
  if (video.reward_items().empty()) return;
  videoData.reward_items.clear();
  for (const auto& item : video.reward_items())
    videoData.reward_items.push_back({item.type(), item.id(), item.num()});
}

void PlayerData::UpdateSettingData(const CCPlayer& player) {
  auto& data = GameData::Instance();
  // Another player's message must not overwrite the settings on this device. Whether that player
  // accepts friends is still stored in this record below.
  const bool isSelf = player.id() == data.playerData.id;
  if (isSelf) data.settingData.UpdateLocalSetting(player.setting_data());
  AllowAddAsFriend = player.setting_data().accept_add_friend();
}

// Assets live in GameData, not in PlayerData. So this changes the player's own possessions,
// whichever record it is called on.
void PlayerData::UpdateAsssetData(const CCAssetData& assets) {
  GameData::Instance().assetData.UpdateData(assets);
}

void PlayerData::UpdateAchdata(const CCTaskData& task) {
  GameData::Instance().achData.UpdateData(task.ach_data());
}

void SettingData::UpdateLocalSetting(const CCSettingData& setting) {
  // Otherwise a message could undo that choice. GameData clears the flag when the account changes,
  // so one account's choice doesn't block another's options.
  if (friendOptionsUnsaid) return;  // the server doesn't know the player's latest choice yet
  AllowAddAsFriend = setting.accept_add_friend();
  ShowOnlineStatusToFriends = setting.show_status_to_friend();
}

// Replaces the entry without comparing, so the number can also fall. UpdateData is the method that
// merges.
void AchData::UpdateItem(const CCRecordItem& item) {
  achs[Key(item.id())] = {item.id(), item.state(), item.num()};
}

void AchData::UpdateData(const CCAchData& achievements) {
  // Merges the server's progress with the local one, so that neither side loses what the other
  // doesn't know yet. If an id comes twice, the last item counts.
  std::map<std::string, CCRecordItem> serverItems;
  for (const auto& item : achievements.items()) serverItems[Key(item.id())] = item;
  // Achievements that are new here start with 0, so the loops over `achs` cover the entries of
  // both sides. Existing entries stay as they are.
  for (const auto& [key, item] : serverItems) achs.try_emplace(key, DD_Ach{item.id(), 0, 0});
  // If the connection was lost at the end of a match, the server may not know that match.
  const bool isMatchMissing = std::ranges::any_of(achs, [&](const auto& entry) {
    const auto& [key, progress] = entry;
    const bool countsMatches = progress.id == PoolData::COUNTED_8BALL ||
                               progress.id == PoolData::COUNTED_9BALL ||
                               progress.id == PoolData::COUNTED_TOURNAMENT;
    // For an achievement that the server didn't send, `[]` creates an empty item with the number
    // 0. So a local count above 0 also shows a missing match. Another example is 12 counted
    // matches here and 11 on the server.
    return countsMatches && progress.num > serverItems[key].num();
  });
  // Built anew from each message, so an id disappears once the server has caught up.
  pendingUploads_.clear();
  for (auto& [key, progress] : achs) {
    const CCRecordItem& item = serverItems[key];
    // A lost match ends a win streak. So the newer number counts, even if it is lower.
    if (progress.id == AchievementData::WIN_STREAK) {
      // The server's streak may be older than the missing match. If it is 5, and the lost match
      // has set the local streak to 0, the 0 stays and its id is marked for upload. Only the state
      // takes the higher value.
      if (isMatchMissing) {
        pendingUploads_.insert(progress.id);
        progress.state = std::max(progress.state, item.state());
      } else {
        // No counted match is missing on the server, so its streak replaces the local one: 5 here
        // and 0 there gives 0.
        progress = {progress.id, item.state(), item.num()};
      }
      continue;
    }
    // Must come before the next two lines, which remove the difference. With number 7 and state 0
    // here, and 5 and 1 on the server, the id is marked and the result is number 7 and state 1.
    if (progress.state > item.state() || progress.num > item.num()) pendingUploads_.insert(progress.id);
    progress.state = std::max(progress.state, item.state());
    progress.num = std::max(progress.num, item.num());
  }
}

// ---- What a player owns

void AssetData::UpdateData(const CCAssetData& assets) {
  // The lambda ignores the entry that it gets, because UpdateCue looks up the same one by its key
  // and also updates the durability text.
  ReplaceEntries(cues, assets.cues(), [this](DD_Cue&, const auto& cue) { UpdateCue(cue); });
  ReplaceEntries(tables, assets.tables(), [](DD_Table& table, const auto& item) {
    table = {item.id(), item.left_use_time()};
  });
  ReplaceEntries(boxes, assets.boxes(), [](DD_Box& box, const auto& item) { box = {item.id(), item.num()}; });
  ReplaceEntries(framgents, assets.fragments(), [](DD_Fragment& fragment, const auto& item) {
    fragment = {item.id(), item.num()};
  });
  avatarIds.assign(assets.icon_ids().begin(), assets.icon_ids().end());
  avatarFrameIds.assign(assets.icon_frame_ids().begin(), assets.icon_frame_ids().end());
  freeSpinTimes = assets.free_spin_times();
  medal = assets.medal();
  festival_spin_times = assets.festival_spin_times();
}

// Also adds a cue that isn't owned yet. The text depends on the new values, so it must be updated
// after the assignment.
void AssetData::UpdateCue(const CCCueData& cue) {
  auto& ownedCue = cues[Key(cue.id())];
  ownedCue = {cue.id(),        cue.left_use_times(), cue.auto_charge(), cue.left_use_time(),
              cue.use_times(), cue.win_times(),      cue.lv()};
  UpdateDurabilityText(ownedCue);
}

// ---- Connection

void ServerConfigureData::Update(const CCServerConfigData& config) {
  // A missing field gives 0, so 0 keeps the current value. As a result, the server can't set
  // either value to 0.
  if (const int value = config.free_spin_special_offer_interval()) FREE_SPIN_SPECIAL_OFFER_INTERVAL = value;
  if (const int value = config.server_round_time_add()) SERVER_ROUND_TIME_ADD = value;
}

void SyncData::Update(const CCSyncData& data) {
  // A rejected message changes nothing, so the last valid table stays in use.
  if (!IsValid(data)) return;
  isValid = true;
  playing = data.playing();
  // 1 becomes 0, this player, and 2 becomes 1, the opponent. While no game is running, the turn
  // may be missing, which gives -1.
  turn = data.turn() - 1;  // the server counts the players from 1
  camp = data.camp();
  ccballs = ToBallStates(data.ball_pos());
  game_state = data.game_state();
  freeBallState = data.free_ball_state();
  // An empty CCShootStatus would mean that the first pocket is called.
  shootStatus = data.has_shoot_status() ? CopyToShared(data.shoot_status()) : nullptr;
  selfStatus = data.has_self_player_status() ? CopyToShared(data.self_player_status()) : nullptr;
  oppoStatus = data.has_oppo_player_status() ? CopyToShared(data.oppo_player_status()) : nullptr;
  // Needs the converted `turn`, so it must come after that assignment.
  roundPrepareState =
      (turn != 0 ? data.oppo_player_status() : data.self_player_status()).round_prepare_state();
  roundEndTime = data.round_end_time();
  pushOutState = data.pushout_state();
  combo = data.comb();
  oppoOfflineEndTime = data.oppo_player_status().offline_end_time();
}

void TourRoomPlayer::Update(const CCTourPlayerState& state) {
  isValid = true;
  id = state.user_id();
  name = state.user_name();
  inRoomState = state.in_room_state();
  roomNo = state.roomnum();
  icon = state.user_icon();
  isAi = state.is_ai();
  isSelf = id == GameData::Instance().playerData.id;
  in_room_no = state.in_room_no();
  camp = state.camp();
  left_ball_count = state.left_ball_count();
  play_id = state.play_id();
  // With 8 balls left the text is x7, and with only the 8-ball left it is x0.
  left_ball_count_str = "x" + std::to_string(left_ball_count - 1);  // without the 8-ball
}

// Each room has two places. `in_room_no` 0 is `player1`, and every other value is `player2`.
void TourRoomData::UpdateTourRoomPlayer(const CCTourPlayerState& state) {
  (state.in_room_no() != 0 ? player2 : player1).Update(state);
}

void TourData::Update(const CCTourRoomStateResponse& response) {
  Update(CopyAllToShared<CCTourPlayerState>(response.tour_player_states()));
}

// Rebuilds all rooms from the list, so a player who isn't in it disappears from the rooms. The
// states must therefore come all at once, not one by one.
void TourData::Update(std::vector<std::shared_ptr<const CCTourPlayerState>> playerStates) {
  tourPlayerStates = std::move(playerStates);
  for (auto& room : tourRoomDatas) room.Init();
  for (const auto& state : tourPlayerStates) {
    // With 4 rooms, the numbers 0 to 3 are accepted. An ignored player stays in `tourPlayerStates`
    // but gets no room.
    if (state->roomnum() >= 0 && state->roomnum() < int(tourRoomDatas.size()))
      tourRoomDatas[size_t(state->roomnum())].UpdateTourRoomPlayer(*state);
    else
      Debuger::LogWarning("TourData", "Ignored a player in the unknown room {}", state->roomnum());
  }
  isValid = true;
}

void WinData::Update(const CCWinResponse& response) {
  const auto& bonus = response.lv_up_bonus();
  *this = {true,
           response.reward_coin(),
           response.reward_exp(),
           response.back_coin(),
           response.exp_add(),
           response.is_win(),
           response.is_tour_champion(),
           response.is_lv_up(),
           bonus.id(),
           bonus.type(),
           bonus.num(),
           response.has_daily_win_reward() ? CopyToShared(response.daily_win_reward()) : nullptr,
           response.game_over_reason()};
}

void WeekScoreItem::Update(const CCWeekScoreItem& item) {
  Update(item.user_id(), DirtyWordsUtil::ReplaceIfDirty(item.name()), item.lv(), item.weekly_winnings(),
         item.region());
  iconId = item.icon_id();
  avatarFrameId = item.icon_frame_id();
  facebookId = item.third_id();
}

void RankData::Update(const CCRankResponse& response) {
  // The player's own winnings come from the player record, not from the response. So that record
  // must be updated first, or the ranking is built with old numbers.
  const auto& self = GameData::Instance().playerData.other_data;
  valid = true;
  leftTime = response.left_time();
  prized_state = response.prized_state();
  cur_weekly_winnings = self.weekly_winnings;
  last_weekly_winnigs = self.last_weekly_winnings;

  const auto items = [](const auto& list) {
    std::vector<WeekScoreItem> converted(size_t(list.size()));
    for (int i = 0; i < list.size(); ++i) converted[size_t(i)].Update(list[i]);
    return converted;
  };
  // Some servers swap the numbers of players in the world and in the league. The higher number is always the
  // world's.
  const auto playerCounts = [](const CCWeekResult& week) {
    // With 300 for the world and 5000 for the league, the pair is (5000, 300). Numbers in the
    // right order pass unchanged.
    const int64_t world = week.world_item().player_num(), league = week.leaguelv_item().player_num();
    return std::pair(std::max(world, league), std::min(world, league));
  };
  const auto& current = response.cur_week_rank();
  const auto [world, league] = playerCounts(response.cur_week_result());
  cur_world_Statis.Update(items(current.world_items()), cur_weekly_winnings, world);
  cur_region_Statis.Update(items(current.region_items()), cur_weekly_winnings,
                           response.cur_week_result().region_item().player_num());
  cur_leagueLv_Statis.Update(items(current.leaguelv_items()), cur_weekly_winnings, league);
  const auto& last = response.last_week_rank();
  const auto [lastWorld, lastLeague] = playerCounts(response.last_week_result());
  last_world_Statis.UpdateLastWeek(items(last.world_items()), last_weekly_winnigs, lastWorld);
  last_region_Statis.UpdateLastWeek(items(last.region_items()), last_weekly_winnigs,
                                    response.last_week_result().region_item().player_num());
  last_leagueLv_Statis.UpdateLastWeek(items(last.leaguelv_items()), last_weekly_winnigs, lastLeague);
}

// Rooms that aren't in the response keep their last number of players.
void RoomMgrData::Update(const CCRoomMgrStateResponse& response) {
  isvalid = true;
  for (const auto& state : response.room_mgr_states())
    GetRoomMgrState(state.id()).playerNum = state.player_num();
}

void PlayGameStateData::Update(const CCCurPlayGameState& playState) {
  state = playState.state();
  // `kInProgress` is 0, which is also the value of a missing field. So the other fields must show whether
  // there is a match.
  isvalid = state == kInProgress && (playState.is_tour() || playState.pvp_state().has_syncdata());
  room_type = playState.room_type();
  isTour = playState.is_tour();
  tour_turn = playState.tour_turn();
  tourPlayerStates = CopyAllToShared<CCTourPlayerState>(playState.tour_room_states());
  const auto& match = playState.pvp_state();
  // An absent message becomes null, not an empty message, so readers can tell that there is no
  // opponent or no table.
  oppoPlayer = match.has_oppo() ? CopyToShared(match.oppo()) : nullptr;
  ccsyncdata = match.has_syncdata() ? CopyToShared(match.syncdata()) : nullptr;
  contestResultRecrod =
      playState.has_last_play_result_record() ? CopyToShared(playState.last_play_result_record()) : nullptr;
}

// `isvalid` alone isn't enough, because a tour counts as valid even without a table. So the
// pointer is checked before it is read.
bool PlayGameStateData::IsPvpOk() const {
  return isvalid && ccsyncdata && ccsyncdata->game_state() == SyncData::kRunning;
}
