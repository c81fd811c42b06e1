/*
 * Answers questions about the current match: its mode, coins, player names, achievements, computer
 * level and the effect of the cues. SetVsModeData derives poolType and isTour from the mode's id,
 * and most answers about the mode depend on these three fields together. The values of a shot
 * start from Property, which looks up the cue and limits its level. The texts and numbers for the
 * opponent come from GetOppoData, which in a tournament reads the copy that UpdateOppoData_Tour
 * has made.
 */
#include "data/match/PoolData.h"

#include <algorithm>

#include "core/util/NameInText.h"
#include "core/util/StrUtil.h"
#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/play/VsModeData.h"
#include "engine/base/Log.h"

// Leaves the mode, the opponents, the balls, the fee, the scores and isWin as they are. roundTime
// must already be set, because InitRoundTime copies it.
void PoolData::Init() {
  oppoShootData.Init();
  selfTargetPocketId = oppoTargetPocketId = -1;
  selfTargetPocketIdValid = oppoTargetPocketIdValid = false;
  InitRoundTime();
  vsStatisData.Init();
  winReason = PvpWinReson::SLEF_LEAVE;  // if the match ends without another reason
}

void PoolData::InitRoundTime() { Var::ROUNDTIME = roundTime; }

// Keeps the pointer, so the mode must outlive its use here. After null, the previous mode stays in
// force.
void PoolData::SetVsModeData(const VsModeData* mode) {
  if (!mode) return;
  vsModeData = mode;
  // The ids form three ranges in this order: 8-ball, 9-ball, tournaments. Tournaments are 8-ball
  // too, so isTour is needed to tell them apart.
  poolType = GetPoolType(mode->m_Id);
  isTour = mode->m_Id >= Var::TYPE_8BALL_TOUR_START_ID;
}

int PoolData::contestType() const { return vsModeData ? vsModeData->m_Id : 0; }

// For example, the id TYPE_9BALL_START_ID + 2 gives 2. A pool type other than 8-ball and 9-ball
// gives -1 even if a mode is set.
int PoolData::GetModeSubId() const {
  if (!vsModeData) return -1;
  if (Is9BallMode()) return vsModeData->m_Id - Var::TYPE_9BALL_START_ID;
  if (!Is8BallMode()) return -1;
  return isTour ? vsModeData->m_Id - Var::TYPE_8BALL_TOUR_START_ID : vsModeData->m_Id;
}

bool PoolData::IsAllInMode() const { return vsModeData && vsModeData->IsAllIn(); }

// An all-in mode has no fixed fee to compare with, so a minimum number of coins applies instead.
bool PoolData::IsVsCoinEnough() const {
  if (!vsModeData) return false;
  return selfData.coin >= (IsAllInMode() ? Var::ALLIN_LEASTCOIN : vsModeData->m_EntryFee);
}

int64_t PoolData::GetEntryFee() const {
  return !vsModeData ? 0 : IsAllInMode() ? allInEntryFee : vsModeData->m_EntryFee;
}

// In an all-in mode the winner gets twice the fee: 500 gives 1000.
int64_t PoolData::GetWinCoin() const {
  return !vsModeData ? 0 : IsAllInMode() ? 2 * allInEntryFee : vsModeData->m_Reward;
}

// The copy keeps the current opponent when opponentData already receives that of the next round.
void PoolData::UpdateOppoData_Tour() { opponetData_Tour = opponentData; }

// The ids of the three groups adjoin: ten 8-ball modes would fill 10 to 19, and six 9-ball modes
// 20 to 25. One more mode in a group would therefore share an id with the next group. The fourth
// 9-ball mode gives 20 + 3 = 23.
int PoolData::ModeAchievementId() const {
  const int mode = vsModeData ? vsModeData->m_Id : 0;
  constexpr int kFirst8Ball = 10, kFirst9Ball = 20, kFirstTournament = 26;  // ids of achievements
  if (isTour) return kFirstTournament + mode - Var::TYPE_8BALL_TOUR_START_ID;
  return Is9BallMode() ? kFirst9Ball + mode - Var::TYPE_9BALL_START_ID : kFirst8Ball + mode;
}

// A tournament counts once, when it ends, but each of its matches counts for the series of wins.
// Two won rounds and a won final report one tournament, one cup and three wins in a row.
void PoolData::CountResult(bool isWin, bool isChampion) {
  const auto count = [](int id, int amount = 1) { onAchievementProgress.Invoke(id, amount); };
  if (isTour) {
    const bool isTournamentOver = !isWin || isChampion;
    if (isTournamentOver) {
      count(COUNTED_TOURNAMENT);
      count(ModeAchievementId());
    }
    if (isWin && isChampion) count(COUNTED_CUP);
  } else {
    const bool nineBall = Is9BallMode();
    count(nineBall ? COUNTED_9BALL : COUNTED_8BALL);
    if (isWin) count(nineBall ? COUNTED_9BALL_WON : COUNTED_8BALL_WON);
    count(ModeAchievementId());
  }
  count(COUNTED_WON_IN_A_ROW, isWin ? 1 : 0);  // 0 ends the series
  selfData.isLastWin = isWin;
}

int PoolData::GetCueId(bool isSelf) const { return isSelf ? selfData.cue_id : GetOppoData().cue_id; }

/// Returns the cue's properties. A level that is too high counts as the cue's last level. If the
/// table's text for a level is malformed, the properties of level 0 apply.
CueProperty PoolData::Property(int cueId, int level) const {
  const auto* cue = CueData::GetCueDataById(cueId);
  // Callers then calculate with the default properties instead of failing.
  if (!cue) return {};
  // The size itself is a permitted level: with 4 entries, level 9 becomes 4 and level -1 becomes
  // 0.
  if (const auto property = cue->GetProperty(std::clamp(level, 0, int(cue->Properties.size()))))
    return *property;
  return cue->GetProperty(0).value_or(CueProperty{});
}

// If the base were 50, Force 10 and the unit maximum 100, the cue would reach 60% of MAX_STRENGTH.
float PoolData::MaxStrength(int cueId, int level) const {
  return Var::MAX_STRENGTH *
         ((Var::CUE_STRENGTH_UNIT_BASE + float(Property(cueId, level).Force)) / Var::CUE_STRENTH_UNIT_MAX);
}

float PoolData::GetCueStrength(int cueId, float strengthUnit, int level) const {
  return MaxStrength(cueId, level) * strengthUnit;
}

// With a maximum of 4000, a strength of 3000 gives 0.75 and 5000 gives 1. The maximum must be
// above 0, because it is the divisor.
float PoolData::GetCueStrength_Unit(int cueId, float strength, int level) const {
  const float maxStrength = MaxStrength(cueId, level);
  return std::clamp(strength, 0.0f, maxStrength) / maxStrength;
}

// The sign of `sp` is kept, so it decides the direction of the spin.
float PoolData::GetCueSpin(int cueId, float sp, int level) const {
  return Var::MAX_SPIN *
         ((Var::CUE_SPIN_UNIT_BASE + float(Property(cueId, level).Spin)) / Var::CUE_SPIN_UNIT_MAX) * sp;
}

/// Returns a length that is longer than every table: no cue limits the guide line.
float PoolData::GetCueAimLength(int cueId, int level) const { return 1342177280.0f; }

float PoolData::GetRoundTime(int cueId, int level) const {
  return Var::STANDARD_ROUNDTIME + GetRoundTimeAdd(cueId, level);
}

float PoolData::GetRoundTimeAdd(int cueId, int level) const { return float(Property(cueId, level).Time); }

void PoolData::UseDurability(int cueId) { GameData::Instance().assetData.UseDurability(cueId); }

bool PoolData::IsCueDurabilityEnough(int cueId) const {
  return GameData::Instance().assetData.IsCueDurabilityEnough(cueId);
}

// Each list contains the levels by GetModeSubId.
int PoolData::GetAILv() const {
  static constexpr int lv_8ball_1v1[] = {2, 0, 1, 1, 2, 2, 3, 3, 4, 4};
  static constexpr int lv_8ball_tour[] = {2, 3, 4};
  static constexpr int lv_9ball_1v1[] = {2, 0, 1, 2, 3, 4};
  const int mode = GetModeSubId();
  const auto pick = [mode](const auto& levels) {
    // Without a mode the index is -1, which picks the first entry. An index past the end picks the
    // last one.
    return levels[std::clamp(mode, 0, int(std::size(levels)) - 1)];
  };
  if (Is9BallMode()) return pick(lv_9ball_1v1);
  if (!Is8BallMode()) return 0;
  return isTour ? pick(lv_8ball_tour) : pick(lv_8ball_1v1);
}

std::string PoolData::GetCurPlayerDspName(int id) const {
  if (!isNetVs) return id == 0 ? Dsp::PLAY_ONE : Dsp::PLAY_TWO;
  if (id == 0) return Dsp::PLAY_SELF;
  const std::string& name = GetOppoData().name;
  // The tips address only this player as "You".
  return name == Dsp::PLAY_SELF ? Dsp::PLAY_OPPO : NameInText(name);
}

std::string PoolData::GetVsPlayer1Name() const { return isNetVs ? selfData.name : Dsp::PLAY_ONE; }
std::string PoolData::GetVsPlayer2Name() const { return isNetVs ? GetOppoData().name : Dsp::PLAY_TWO; }
// Offline, both players show this player's level.
int PoolData::GetVsPlayerLv(int id) const { return id != 0 && isNetVs ? GetOppoData().lv : selfData.lv; }

int PoolData::GetVsIcon(int id) const {
  if (!isNetVs) return 0;
  return id != 0 ? GetOppoData().avatar_id : selfData.avatar_id;
}

// These codes are not those of PvpWinReson. Another code, such as 2, gives an empty text.
std::string PoolData::GetGameOverReasonDsp(int reason) const {
  // Codes for an opponent who has left: on request, offline, left the tournament, no reason, quit the room.
  for (const int leaveReason : {1, 5, 7, 9, 11})
    if (reason == leaveReason) return "Opponent left the room.";
  return "";
}

// Needs both winReason and isWin. BEAT_OPPO names the winner and FAIL_BEAT_OPPO the loser, so
// FAIL_BEAT_OPPO with isWin names the opponent.
std::string PoolData::GetGameReasultReasonDsp() const {
  const auto withName = [](const char* text, const char* name) {
    return StrUtil::Replace(text, Dsp::PLAYER_REPLACE, name);
  };
  switch (winReason) {
    case PvpWinReson::BEAT_OPPO:
      return withName(Is9BallMode() ? Dsp::REASULT_REASONE_WIN_9 : Dsp::REASULT_REASONE_WIN_8,
                      isWin ? Dsp::PLAY_SELF : Dsp::PLAY_OPPO);
    case PvpWinReson::FAIL_BEAT_OPPO:
      return withName(Is9BallMode() ? Dsp::REASULT_REASONE_LOSE_9 : Dsp::REASULT_REASONE_LOSE_8,
                      isWin ? Dsp::PLAY_OPPO : Dsp::PLAY_SELF);
    case PvpWinReson::SLEF_LEAVE:
      return Dsp::REASULT_REASON_GAMEOVER;
    case PvpWinReson::OTHER:
      return "";
    // OPPO_LEAVE and unknown reasons end here.
    default:
      return withName(Dsp::REASULT_REASONE_LEAVE, Dsp::PLAY_OPPO);
  }
}
