#pragma once
#include <array>
#include <memory>
#include <string>
#include <vector>

#include "core/values/Var.h"
#include "data/match/MatchResults.h"
#include "data/match/ShootData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "proto/match.fwd.h"
#include "proto/matching.fwd.h"
#include "proto/player.fwd.h"
#include "proto/ranking.fwd.h"
#include "proto/result.fwd.h"
#include "proto/tour.fwd.h"

/// The progress of an operation with the server.
enum class Progress { NONE = -1, SUCCESS = 0, FAILED = 1, RUNNING = 2 };
using LoginState = Progress;
using ConnectState = Progress;
using MatchState = Progress;
using ReMatchState = Progress;
using SyncState = Progress;

/// The last complete state of a match from the server. The fields are explained in proto/match.proto.
struct SyncData {
  /// Values of game_state. kNoGame: no match has begun, or a tournament is between two rounds.
  static constexpr int kNoGame = 0, kRunning = 1, kWon = 2, kLost = 3;

  bool isValid = false;
  bool playing = false;
  int turn = 0;  ///< 0: the player, 1: the opponent
  int camp = 0;
  std::vector<BallState> ccballs;
  int game_state = kNoGame;
  int freeBallState = -1, roundPrepareState = -1;
  std::shared_ptr<const CCShootStatus> shootStatus;
  std::shared_ptr<const CCRoomPlayerStatus> selfStatus, oppoStatus;
  int64_t roundEndTime = 0;  ///< ms, server time
  int pushOutState = 0, combo = 0;
  /// Until when the player waits for an offline opponent: ms, server time; below 1: the opponent is online.
  int64_t oppoOfflineEndTime = 0;

  void Init() { isValid = false; }
  void Update(const CCSyncData& syncData);
  /// Sets Var::ROUNDTIME to the remaining time of the turn, in seconds.
  void ComputeRoundLeftTime() const;
  bool IsDecided() const { return game_state == kWon || game_state == kLost; }
};

/// A player in a room of a tournament.
struct TourRoomPlayer {
  bool isValid = false;
  std::string id = Var::INVALID_UID, name;
  int inRoomState = 0;  ///< Var::TOUR_PLAYER_STATE_...
  int roomNo = 0, icon = 0;
  bool isAi = false, isSelf = false;
  int in_room_no = 0;                              ///< 0: player 1 of the room, otherwise player 2
  int camp = 0, left_ball_count = 0, play_id = 0;  ///< `play_id`: 0: this player shoots
  std::string left_ball_count_str;

  void Init();
  void Update(const CCTourPlayerState& state);
};

/// A room of a tournament, with the two players of a match.
struct TourRoomData {
  TourRoomPlayer player1, player2;

  void Init();
  void UpdateTourRoomPlayer(const CCTourPlayerState& state);
};

/// The tournament's bracket: rooms 0 to 3 hold the eight players of the first round, 4 and 5 the second, 6
/// the final.
struct TourData {
  bool isValid = false;  ///< has changed since the screen last drew it; the data stays valid afterwards
  std::vector<std::shared_ptr<const CCTourPlayerState>> tourPlayerStates;
  std::array<TourRoomData, 7> tourRoomDatas;

  void Init() { isValid = false; }
  void InitAll();
  void Update(const CCTourRoomStateResponse& response);
  void Update(std::vector<std::shared_ptr<const CCTourPlayerState>> playerStates);
  int GetValidPlayerCount() const;
  bool IsPlayerInRoom(int roomId, const std::string& uid) const;
};

/// A player in a weekly ranking.
struct WeekScoreItem {
  std::string id, facebookId, name, lv;
  int64_t weeklyWinnings = 0;
  int region = 0;
  std::string str_weeklyWinnings;
  int iconId = 0, avatarFrameId = 0;

  void Update(const CCWeekScoreItem& item);
  /// `newLv`: the server's level, which starts at 0.
  void Update(const std::string& newId, const std::string& newName, int newLv, int64_t winnings,
              int newRegion);
  void SetWeeklyWinnings(int64_t winnings);
};

/// One ranking of one week.
struct WeekScoreStatis {
  int64_t playerNum = 0;  ///< all players in this ranking, also those who aren't listed
  int64_t minScore = 0;   ///< lowest winnings in the list
  std::vector<WeekScoreItem> items;
  int selfRank = 0;  ///< 0: the first place
  WeekScoreItem selfItem;

  /// `weeklyWinnings`: of the player at this device. `players`: the new playerNum.
  void Update(std::vector<WeekScoreItem> list, int64_t weeklyWinnings, int64_t players);
  void UpdateLastWeek(std::vector<WeekScoreItem> list, int64_t winnings, int64_t players);

 private:
  void EstimateRank(int64_t winnings);
};

/// The weekly rankings.
struct RankData {
  bool valid = false;
  int64_t leftTime = 0;  ///< ms until the week ends
  /// Last week's rewards already claimed, from the last ranking response. `CanGetReward` uses the newer value
  /// in PlayerData::other_data.
  int prized_state = 0;
  WeekScoreStatis cur_world_Statis, cur_region_Statis, cur_leagueLv_Statis;
  WeekScoreStatis last_world_Statis, last_region_Statis, last_leagueLv_Statis;
  int64_t cur_weekly_winnings = 0, last_weekly_winnigs = 0;

  void Update(const CCRankResponse& response);
  /// Types: Var::TYPE_WORLD, TYPE_REGION, TYPE_LEAGUE_LV. Returns null for all others.
  const WeekScoreStatis* GetWeekSocreStatis(int type, bool last) const;
  bool CanGetReward(int typeId) const;
};

/// The number of players in a mode.
struct RoomMgrState {
  int roomId = 0;
  int64_t playerNum = 0;
};

/// The numbers of players in all modes.
struct RoomMgrData {
  bool isvalid = false;
  std::vector<RoomMgrState> states;

  void Update(const CCRoomMgrStateResponse& response);
  /// Returns the state of a mode; adds an empty state for an unknown mode. GetRoomMgrState2 returns null
  /// instead.
  RoomMgrState& GetRoomMgrState(int id);
  const RoomMgrState* GetRoomMgrState2(int id) const;
};

/// A match that was interrupted and can be resumed.
struct PlayGameStateData {
  /// The value of `state` while the match or the tournament hasn't ended.
  static constexpr int kInProgress = 0;

  bool isvalid = false;
  int state = -1;
  int room_type = -1;  ///< id of the mode
  bool isTour = false;
  int tour_turn = 0;  ///< round of the tournament, from 1
  std::vector<std::shared_ptr<const CCTourPlayerState>> tourPlayerStates;
  std::shared_ptr<const CCPlayer> oppoPlayer;
  std::shared_ptr<const CCSyncData> ccsyncdata;
  std::shared_ptr<const CCPlayerContestResultRecord> contestResultRecrod;

  void Init() { isvalid = false; }
  void Update(const CCCurPlayGameState& playState);
  bool IsPvpOk() const;  ///< the server has sent the state of a running match
  /// Returns false between two rounds of a tournament.
  bool IsMatchRunning() const { return isTour ? IsPvpOk() : isvalid; }
};

/// The state of the connection, and the server's last data about matches, tournaments, rankings and rooms.
class NetData : public MatchResults {
 public:
  LoginState loginState = LoginState::NONE;
  ConnectState connectState = ConnectState::NONE;
  MatchState matchState = MatchState::NONE;
  ReMatchState rematchState = ReMatchState::NONE;
  SyncState syncState = SyncState::NONE;
  SyncData resume_SyncData;
  TourData tourData;
  /// The player's next match in a tournament. It has arrived while the previous match is still on the screen.
  std::shared_ptr<const CCNewMatchResponse> nextRound;
  RankData rankData;
  PlayerData otherPlayerData;  ///< the player whose profile is open
  AssetData otherPlayerAssetData;
  RoomMgrData roomMgrData;
  PlayGameStateData playGameStateData;
  bool playOnOffline = false;     ///< the player chose to play offline
  bool isBackConnecting = false;  ///< the player plays offline, and the menu connects in the background

  bool LoginSuccess() const { return loginState == LoginState::SUCCESS; }
  bool MatchSuccess() const { return matchState == MatchState::SUCCESS; }
  bool ResumeSyncOk() const { return resume_SyncData.isValid; }

  void Init();             ///< call before each match
  void Init_StartLogin();  ///< call when a login request has been sent
};
