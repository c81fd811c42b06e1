#pragma once
#include <string>

#include "core/base/Notice.h"
#include "core/values/Var.h"
#include "data/match/ShootData.h"
#include "data/records/PlayerData.h"
#include "proto/player.fwd.h"

struct CueProperty;
struct VsModeData;

struct PoolType {
  static constexpr int EIGHTBALL = 0, NINEBALL = 1, SNOOKER = 2, TUTORIAL = 100;
};
struct PvpWinReson {
  static constexpr int BEAT_OPPO = 0, OPPO_LEAVE = 1, FAIL_BEAT_OPPO = 2, SLEF_LEAVE = 3, OTHER = 4;
};
struct ContestType {
  static constexpr int COMMON = 0, JUNNIOR = 1;
};
struct RequestDataState {
  static constexpr int PREPAREING = 0, GETTED = 1;
};

/// Statistics of a match, from which ShareData finds special successes.
struct VSStatisData {
  int maxComboInOneRound = 0, maxPottedInOneShoot = 0, pottedCountInOneTurn = 0;
  bool isPot8BallInFirstShoot = false;

  void Init() { *this = {}; }
};

/// The current match: its players, its mode, its entry fee, and the properties of the players' cues.
class PoolData {
 public:
  static constexpr int TOURSTATE_NONE = 0, TOURSTATE_PREPARE = 1, TOURSTATE_RUNNING = 2, TOURSTATE_PAUSE = 3,
                       TOURSTART_END = 4;

  explicit PoolData(PlayerData& self) : selfData(self) {}

  PlayerData& selfData;         ///< GameData's playerData
  PlayerData opponentData;      ///< the newest opponent; in a tournament perhaps that of the next round
  PlayerData opponetData_Tour;  ///< in a tournament: the opponent in the current round

  const VsModeData* vsModeData = nullptr;
  bool isNetVs = false;
  bool isOpponentAI = false;  ///< the opponent is a computer, whose shots this game plays; also online
  int poolType = 0;           ///< PoolType
  bool isTour = false;
  int lastPoolType = -1;         ///< poolType of the last rack, in a match or the menu; -1: none
  std::vector<BallState> balls;  ///< when the match begins or continues, from the server
  bool isFirst = false;          ///< the player breaks
  int viewState = 0;             ///< the view when an interrupted match continues: 0 from above, 1 3D
  bool opponentLeft = false;
  int curPlayId = 0;           ///< whose turn it is: 0 the player, 1 the opponent
  float roundTime = 0;         ///< seconds for the shot with which the match begins or continues
  int playScores[2] = {0, 0};  ///< matches that the player and the opponent have won against each other
  ShootData oppoShootData;
  int winReason = 0;                                     ///< PvpWinReson
  int selfTargetPocketId = -1, oppoTargetPocketId = -1;  ///< called pockets for the 8-ball
  /// An interrupted match continues, and the pocket for the next shot was already called.
  bool selfTargetPocketIdValid = false, oppoTargetPocketIdValid = false;
  bool OppoPrepareOk = false, OppoRoundResultOk = false;  ///< no effect
  RecordShootData recordShootData;
  int tourState = TOURSTATE_NONE, tourTurn = 0;  ///< `tourTurn`: the round of the tournament, from 0
  bool loseConnectInTour = false;                ///< the tournament has ended while the connection was lost
  int64_t vsStartTime = 0;                       ///< start of the match: ms, device clock
  bool isWin = false;
  int rankRewardRequestType = 0, rankRewardRequestRank = 0;  ///< the last ranking reward, for analytics
  VSStatisData vsStatisData;
  bool isNeedCheckMenuPush = false;  ///< the menu may open its dialogs with news and gifts
  int64_t allInEntryFee = 0;

  /// Call before each match.
  void Init();
  void InitRoundTime();

  /// Ignores null.
  void SetVsModeData(const VsModeData* mode);
  bool Is8BallMode() const { return poolType == PoolType::EIGHTBALL; }
  bool Is9BallMode() const { return poolType == PoolType::NINEBALL; }
  static bool IsEightBall(int modeId) {
    return modeId < Var::TYPE_9BALL_START_ID || modeId >= Var::TYPE_8BALL_TOUR_START_ID;
  }
  static int GetPoolType(int modeId) {
    return IsEightBall(modeId) ? PoolType::EIGHTBALL : PoolType::NINEBALL;
  }
  int contestType() const;  ///< the mode's id; 0 without a mode
  /// The mode's index among the modes of 8-ball, 9-ball or tournaments, from 0; -1 without a mode.
  int GetModeSubId() const;

  bool IsAllInMode() const;
  bool IsVsCoinEnough() const;
  int64_t GetEntryFee() const;
  int64_t GetWinCoin() const;

  PlayerData& GetOppoData() { return isTour ? opponetData_Tour : opponentData; }
  const PlayerData& GetOppoData() const { return isTour ? opponetData_Tour : opponentData; }
  const std::string& uId() const { return selfData.id; }
  bool OppoShootOK() const { return oppoShootData.valid; }
  void SetOppoShootOK(bool ok) { oppoShootData.valid = ok; }

  /// An event has happened that an achievement counts. Arguments: see AchievementMgr::CheckUnlock.
  static inline Notice<int, int> onAchievementProgress;
  // Ids of achievements, for the first argument.
  static constexpr int COUNTED_8BALL = 0, COUNTED_TOURNAMENT = 1, COUNTED_9BALL = 2, COUNTED_8BALL_WON = 3,
                       COUNTED_CUP = 4, COUNTED_9BALL_WON = 5, COUNTED_WON_IN_A_ROW = 6,
                       COUNTED_CLEAN_SHOT = 7, COUNTED_POTS = 8, COUNTED_AGAINST_COMPUTER = 29,
                       COUNTED_AT_ONE_TABLE = 30, COUNTED_BOXES = 32, COUNTED_SPINS = 33;
  int ModeAchievementId() const;                  ///< the achievement that counts the matches in this mode
  void CountResult(bool isWin, bool isChampion);  ///< counts the result of an online match

  // From the server.
  static inline Notice<int> onNewLevel;          ///< the player has reached this level
  static inline Notice<> onRecordUpdated;        ///< any answer has contained the player's record
  static inline Notice<> onAchievementsUpdated;  ///< the progress of the achievements has arrived
  /// Updates the player's record, except the achievements. Ignores the record of another account.
  void UpdateSelfData_Base(const CCPlayer& player);
  void UpdateSelfData_Ach(const CCPlayer& player);          ///< updates only the achievements
  void UpdateSelfData_BaseAndTask(const CCPlayer& player);  ///< updates the record and the achievements
  /// Does the same for an account that may be new on this device: also takes its id.
  void UpdateSelfData_Create(const CCPlayer& player);
  void UpdateOpponentData(const CCPlayer& player) { opponentData.Update(player); }
  void UpdateTable(const CCSyncData& table);  ///< balls, fee and scores of a match that begins or continues
  /// Gives the opponent of an offline match the cue that the player uses now.
  void UpdateLocalOppoData() { opponentData.cue_id = selfData.cue_id; }
  void UpdateOppoData_Tour();  ///< call when a match of a tournament begins

  // Values of a shot that depend on the cue. `level`: the cue's upgrade level.
  int GetCueId(bool isSelf) const;
  /// Returns the strength in mm/s for the power bar's value, 0 to 1. GetCueStrength_Unit does the opposite.
  float GetCueStrength(int cueId, float strengthUnit, int level) const;
  float GetCueStrength_Unit(int cueId, float strength, int level) const;
  /// Returns the spin of the shot. `sp`: the spin that the player has set, -1 to 1.
  float GetCueSpin(int cueId, float sp, int level) const;
  float GetCueAimLength(int cueId, int level) const;  ///< the same for all cues: longer than any table
  float GetRoundTime(int cueId, int level) const;     ///< seconds for a turn with this cue
  float GetRoundTimeAdd(int cueId, int level) const;  ///< seconds that the cue adds to a turn
  void UseDurability(int cueId);
  bool IsCueDurabilityEnough(int cueId) const;

  /// The computer opponent's level, 0 to 4.
  int GetAILv() const;

  std::string GetCurPlayerDspName(int curPlayerId) const;
  std::string GetVsPlayer1Name() const;
  std::string GetVsPlayer2Name() const;
  int GetVsPlayerLv(int id) const;
  int GetVsIcon(int id) const;
  std::string GetGameOverReasonDsp(int reason) const;
  std::string GetGameReasultReasonDsp() const;

 private:
  CueProperty Property(int cueId, int level) const;
  float MaxStrength(int cueId, int level) const;
};
