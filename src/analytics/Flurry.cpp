#include "analytics/Flurry.h"

#include <algorithm>
#include <utility>

#include "core/time/TimeUtil.h"
#include "core/values/Var.h"
#include "data/PData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "net/NetMgr.h"
#include "proto/friends.h"
#include "proto/match.h"
#include "proto/matching.h"
#include "proto/offers.h"
#include "proto/ranking.h"
#include "proto/shop.h"
#include "proto/wheels.h"

namespace {
constexpr int kNoCode = -1;

/// An online mode: the codes of its events, and its counters in the settings record.
struct Mode {
  int start, finish, result;
  int found;        // value: 1 for a person as the opponent, and in tournaments; 0 for the computer
  int waited;       // value: duration of the search, s
  int firstSearch;  // value: 0 when the first search begins, 1 when it has led to a match
  int firstStart, firstFinish;
  int resultOfAI;  // value: room * 10000 + seconds, in steps of ten, + 1 if the player has lost
  int leave;       // value: room * 10000 + seconds, in steps of ten, + LeaveReason
  int SettingData::*searches;
  int SettingData::*starts;
};
constexpr Mode k8Ball{.start = 0,
                      .finish = 1,
                      .result = 2,
                      .found = 3,
                      .waited = 4,
                      .firstSearch = 1208,
                      .firstStart = 1202,
                      .firstFinish = 1203,
                      .resultOfAI = 1400,
                      .leave = 1500,
                      .searches = &SettingData::count8BallMatchTimes,
                      .starts = &SettingData::count8BallStartTimes};
constexpr Mode kTour{.start = 5,
                     .finish = 6,
                     .result = kNoCode,
                     .found = 7,
                     .waited = 8,
                     .firstSearch = 1209,
                     .firstStart = 1204,
                     .firstFinish = 1205,
                     .resultOfAI = 1401,
                     .leave = 1501,
                     .searches = &SettingData::count8TourBallMatchTimes,
                     .starts = &SettingData::count8TourBallStartTimes};
constexpr Mode k9Ball{.start = 11,
                      .finish = 12,
                      .result = 13,
                      .found = 14,
                      .waited = 15,
                      .firstSearch = 1210,
                      .firstStart = 1206,
                      .firstFinish = 1207,
                      .resultOfAI = 1402,
                      .leave = 1502,
                      .searches = &SettingData::count9BallMatchTimes,
                      .starts = &SettingData::count9BallStartTimes};

SettingData& Settings() { return GameData::Instance().settingData; }
void LogCode(int code, int value) { Flurry::FlurryLogEvent(code, value); }

/// Returns null for the tutorial, which doesn't count as a match.
const Mode* ModeOf(const PoolData& match) {
  if (match.Is9BallMode()) return &k9Ball;
  if (!match.Is8BallMode()) return nullptr;
  return match.isTour ? &kTour : &k8Ball;
}

/// Returns the duration of the match, 0 to 3600 s, in steps of ten.
int SecondsPlayed() {
  constexpr int64_t kHour = 3600;
  const int64_t seconds = (TimeUtil::CurrentTimeMills() - PData().vsStartTime) / 1000;
  return int(std::clamp<int64_t>(seconds, 0, kHour)) / 10 * 10;
}

int64_t searchStart = 0;  // when the search for an opponent began: ms; 0: no search
int searchTime = 0;       // duration of the last search: s

void LogSearch() {
  const Mode* mode = ModeOf(PData());
  if (!mode || searchStart) return;  // the same search continues
  searchStart = TimeUtil::CurrentTimeMills();
  if (Settings().*mode->searches == 0) LogCode(mode->firstSearch, 0);
  ++(Settings().*mode->searches);
}

void LogMatchFound() {
  const int64_t since = std::exchange(searchStart, 0);
  searchTime = since ? int((TimeUtil::CurrentTimeMills() - since) / 1000) : 0;
}

void LogMatchEnd(bool won) {
  const PoolData& match = PData();
  const Mode* mode = ModeOf(match);
  if (!mode) return;
  const int room = match.GetModeSubId();
  LogCode(mode->finish, mode == &kTour ? match.tourTurn + room * 10 : room);
  if (mode->result != kNoCode) LogCode(mode->result, won);
  if (Settings().*mode->starts == 1) LogCode(mode->firstFinish, 1);
  if (match.isOpponentAI) LogCode(mode->resultOfAI, room * 10000 + SecondsPlayed() + !won);
}

void LogPurchase(int type, int id) {
  constexpr struct {
    int type, code;
    int firstId;  // lowest id of this type. The event's value is 0 for it, 1 for the next id and so on
  } kKinds[] = {{Var::ITEM_TYPE_COIN, Flurry::COIN_PURCHASE, 0},
                {Var::ITEM_TYPE_GEM, Flurry::GEM_PURCHASE, 6},
                {Var::ITEM_TYPE_CUE, Flurry::CUE_PURCHASE, 0},
                {Var::ITEM_TYPE_TABLE, Flurry::TABLE_PURCHASE, 0},
                {Var::ITEM_TYPE_BOX, Flurry::CUE_BOX_PURCHASE, 0},
                {Var::ITEM_TYPE_ICON, Flurry::ICON_PURCHASE, 0},
                {Var::ITEM_TYPE_CHAT, Flurry::CHAT_PURCHASE, 0},
                {Var::ITEM_TYPE_GIF_PACKS, Flurry::LTO_PURCAHSE_SUCCESS, 12}};
  for (const auto& kind : kKinds)
    if (kind.type == type) LogCode(kind.code, id - kind.firstId);
  if (type == Var::ITEM_TYPE_GIF_PACKS)
    LogCode(Flurry::LTO_PURCHASE_SUCCESS_LV, GameData::Instance().playerData.lv);
}

void LogRankReward() {
  const PoolData& match = PData();
  const PlayerData& player = GameData::Instance().playerData;
  const int rank = match.rankRewardRequestRank;
  int value = 0;  // each kind of ranking has its own range of values
  if (match.rankRewardRequestType == Var::TYPE_WORLD) value = rank + 2000;
  if (match.rankRewardRequestType == Var::TYPE_LEAGUE_LV) value = rank + player.league_lv * 10;
  if (match.rankRewardRequestType == Var::TYPE_REGION) value = rank + player.region * 10 + 10000;
  LogCode(Flurry::RANK_REWARD, value);
}

/// Stores in the settings record whether the player has friends, separately for players with and without a
/// linked Facebook account. Reports no event.
void LogFriendCount(int count) {
  const bool linked = GameData::Instance().playerData.IsFacebookIdValid();
  SettingData& settings = Settings();
  if (linked)
    (count < 1 ? settings.flurry_no_Friends_facebook : settings.flurry_has_friends_facebook) = true;
  else
    (count < 1 ? settings.flurry_no_friends : settings.flurry_has_friends) = true;
}
}  // namespace

void Flurry::Statis_Mode_Start_OffLine() {
  const bool withAI = PData().isOpponentAI;
  if (PData().Is9BallMode()) LogCode(withAI ? MODE_9BALL_OFF_1VC : MODE_9BALL_OFF_1V1, 1);
  if (PData().Is8BallMode()) LogCode(withAI ? MODE_8BALL_OFF_1VC : MODE_8BALL_OFF_1V1, 1);
}

void Flurry::Statis_Mode_Start_OnLine() {
  const PoolData& match = PData();
  const Mode* mode = ModeOf(match);
  if (!mode) return;
  const bool isTour = mode == &kTour;
  if (!isTour) LogCode(mode->start, match.GetModeSubId());
  if (!isTour || match.tourTurn == 0) {
    LogCode(mode->found, isTour || !match.isOpponentAI);
    LogCode(mode->waited, searchTime);
  }
  if (Settings().*mode->searches == 1) LogCode(mode->firstSearch, 1);
  if (Settings().*mode->starts == 0) LogCode(mode->firstStart, 1);
  ++(Settings().*mode->starts);
  if (isTour) LogCode(mode->start, match.tourTurn + match.GetModeSubId() * 10);
}

void Flurry::Statis_Play_Leave(LeaveReason reason) {
  const Mode* mode = PData().isNetVs ? ModeOf(PData()) : nullptr;
  if (mode) LogCode(mode->leave, reason + PData().GetModeSubId() * 10000 + SecondsPlayed());
}

void Flurry::Listen() {
  static const Alive& listener = *new Alive;
  NetMgr& net = NetMgr::Instance();
  net.onRequest.AddListener(listener, [](int api) {
    if (api == CodeOf<CCMatchRequest>) LogSearch();
    if (api == CodeOf<CCMatchQuitRequest>) searchStart = 0;
    // Only requests from the table count. The menu sends this request for a match that the player gave up
    // after a lost connection, and `MatchRelogin` has counted that already.
    if (api == CodeOf<CCLeaveRoomRequest> && NetMgr::Instance().messages.Scene() == NetScene::Play)
      Statis_Play_Leave(LEAVE_REASON_LEAVEBTN);
  });
  net.onDisConnect.AddListener(listener, [] { searchStart = 0; });
  PoolData::onNewLevel.AddListener(listener, [](int level) { LogCode(USER_LEVEL, level); });
  auto& messages = net.messages;
  messages.On<CCNewMatchResponse>(listener, [](auto& match) {
    if (match.result() == 0 && match.has_opponent_info()) LogMatchFound();
  });
  messages.On<CCWinResponse>(listener, [](auto& result) { LogMatchEnd(result.is_win()); });
  messages.On<CCBuyItemResponse>(listener, [](auto& bought) {
    if (bought.result() == 0) LogPurchase(bought.type(), bought.id());
  });
  messages.On<CCComposeCueResponse>(listener, [](auto& cue) {
    if (cue.result() == 0) LogCode(CUE_COLLECT, cue.cue_id());
  });
  messages.On<CCCueChargeResponse>(listener, [](auto& cue) {
    if (cue.result() == 0) LogCode(CUE_CHARGE_TIMES, cue.cueid());
  });
  messages.On<CCSpinResponse>(listener, [](auto& prize) {
    if (Var::IsGranted(prize.result()) && prize.item().type() == Var::ITEM_TYPE_BOX)
      LogCode(CUE_BOX_OBTAIN, prize.item().id());
  });
  messages.On<CCGetRewardResponse>(listener, [](auto& reward) {
    if (reward.result() != 0) return;
    if (reward.item().type() == Var::ITEM_TYPE_BOX) LogCode(CUE_BOX_OBTAIN, reward.item().id());
    if (reward.type() == Var::REWARD_TYPE_FREECOIN) LogCode(FREE_COINS_GET_SUCCESS, 1);
  });
  messages.On<CCGetWeekRankRewardResponse>(listener, [](auto& reward) {
    if (reward.result() == 0) LogRankReward();
  });
  messages.On<CCGetFriendsResponse>(listener, [](auto& friends) { LogFriendCount(friends.items_size()); });
}
