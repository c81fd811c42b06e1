#include "net/NetAnswers.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>

#include "core/log/Debuger.h"
#include "core/module/ModuleManager.h"
#include "core/values/Var.h"
#include "data/NetData.h"
#include "data/downloads/VersionMgr.h"
#include "data/match/IsValid.h"
#include "data/match/PoolData.h"
#include "data/match/RunningData.h"
#include "data/records/PlayerData.h"
#include "data/tables/ServerConfigureData.h"
#include "data/tables/play/VsModeData.h"
#include "net/NetMgr.h"
#include "net/UpdatePlayer.h"
#include "platform/Platform.h"
#include "proto/account.h"
#include "proto/activities.h"
#include "proto/connection.h"
#include "proto/hampers.h"
#include "proto/login.h"
#include "proto/match.h"
#include "proto/matching.h"
#include "proto/offers.h"
#include "proto/player.h"
#include "proto/ranking.h"
#include "proto/shop.h"
#include "proto/tour.h"
#include "proto/wheels.h"

namespace {

constexpr auto kTag = "NetMgr";
constexpr int kFestival = 5, kEventCentre = 10000;  // ids of activities

GameData& Data() { return GameData::Instance(); }

bool IsOk(int result) { return result == Var::RESULT_OK; }
/// Returns whether the answer offers an interrupted match again.
bool IsInterruptedMatch(const CCNewMatchResponse& answer) {
  PlayGameStateData interrupted;
  interrupted.Update(answer.cur_play_game_state());
  return interrupted.isvalid;
}

}  // namespace

NetAnswers::NetAnswers(NetMgr& netMgr) : net_(netMgr) {
  HandleConnection();
  HandleMatches();
  HandlePlayers();
  HandlePossessions();
  HandleModules();
  HandleAccount();
}

void NetAnswers::HandleConnection() {
  auto& messages = net_.messages;
  messages.On<CCHeartbeatResponse>(
      *this, [this](auto& answer) { net_.M_NetQualityMgr().OnReceiveHeartbeat(answer.request_time()); });
  // The server checks the connection, and the game must answer at once.
  messages.On(CodeOf<CCOnLineResponse>, *this, [this](const NetMessage&) { net_.OnlineRequest(); });
  messages.On(CodeOf<CCUpdateIPResponse>, *this, [](const NetMessage&) { Platform::HandledIP = true; });
}

void NetAnswers::HandleMatches() {
  auto& messages = net_.messages;
  messages.On<CCRoomMgrStateResponse>(*this, [](auto& answer) {
    if (IsOk(answer.result())) Data().netData.roomMgrData.Update(answer);
  });
  // The server asks whether the player still waits for a match, and the game must answer at once.
  messages.On<CCMatchConfirmResponse>(
      *this, [this](auto& answer) { net_.MatchConfirmRequest(answer.contest_type()); });
  messages.On<CCNewMatchResponse>(*this, [this](auto& answer) { HandleNewMatchResponse(answer); });
  messages.On<CCTourRoomStateResponse>(*this, [](auto& answer) {
    if (!IsError(answer.status())) Data().netData.tourData.Update(answer);
  });

  messages.On<CCLeaveRoomResponse>(
      *this,
      [](auto& answer) {
        if (IsError(answer.status())) return;
        Data().poolData.opponentLeft = true;
        UpdatePlayer(answer);
      },
      NetScene::Play);
  messages.On<CCSyncResponse>(
      *this,
      [this](auto& answer) {
        if (IsError(answer.status())) return net_.SyncFaild();
        Data().netData.resume_SyncData.Update(answer.syncdata());
        net_.SyncSuccess();
      },
      NetScene::Play);

  // The server has ended the match and returns the fee, also to a player who has left the table. So this
  // handler is for every scene.
  messages.On<CCEnforceGameOverResponse>(*this, [this](auto& push) {
    if (!IsOk(push.result())) return;
    UpdatePlayer(push);
    net_.onPlayerUpdated.Invoke();
  });

  for (const NetScene scene : {NetScene::Menu, NetScene::Play})
    messages.On(
        CodeOf<CCWinResponse>, *this,
        [this](const NetMessage& message) { HandleWin(message.AsShared<CCWinResponse>()); }, scene);
}

void NetAnswers::HandleWin(const std::shared_ptr<const CCWinResponse>& answer) {
  if (IsError(answer->status())) return;
  UpdatePlayer(*answer);
  auto& netData = Data().netData;
  WinData result;
  result.Update(*answer);
  netData.AssignResult(std::move(result));
  if (Data().poolData.isTour && netData.outPlayWinData.isValid && netData.HasAllResults()) {
    // The match was over before the player reached its table, and the next match hasn't been found yet.
    netData.nextRound = nullptr;
    netData.matchState = MatchState::NONE;
  }
  // The result also counts for the daily reward and the credit.
  const std::shared_ptr<const CCDailyWinReward> reward(answer, &answer->daily_win_reward());
  ModuleManager::Instance().SendMessage(ModuleDef::EventModule, "GetWinResponse", reward);
  // A result without the credit doesn't change it. A credit of 0 may be missing, too, but then the player's
  // last credit was almost 0.
  if (answer->has_credit())
    ModuleManager::Instance().SendMessage(ModuleDef::CreditModule, "GetWinResponse", answer->credit());
  if (net_.messages.Scene() == NetScene::Menu) net_.onPlayerUpdated.Invoke();
}

void NetAnswers::HandleNewMatchResponse(const CCNewMatchResponse& answer) {
  auto& netData = Data().netData;
  auto& poolData = Data().poolData;
  const auto& sync = answer.sync_data();
  if (!IsValid(sync)) return;
  if (answer.has_self_info() && answer.self_info().id() != Data().playerData.id)
    return Debuger::LogWarning(kTag, "ignored a match of another account");
  if (IsOk(answer.result()) && answer.has_self_info()) poolData.UpdateSelfData_Base(answer.self_info());
  const bool isNew = IsOk(answer.result()) && answer.has_opponent_info() && !IsInterruptedMatch(answer);
  const bool isNextRound = isNew && poolData.tourState >= PoolData::TOURSTATE_RUNNING &&
                           answer.room_type() >= Var::TYPE_8BALL_TOUR_START_ID;
  if (isNew) netData.OnNewMatch(isNextRound);
  // While the table or the result page still shows the last round and reads its data, the next match waits.
  if (isNextRound && poolData.tourState == PoolData::TOURSTATE_PAUSE)
    netData.nextRound = std::make_shared<CCNewMatchResponse>(answer);
  else
    StoreMatch(answer);
}

void NetAnswers::StoreMatch(const CCNewMatchResponse& answer) {
  auto& netData = Data().netData;
  auto& poolData = Data().poolData;
  const auto& sync = answer.sync_data();
  netData.resume_SyncData.Update(sync);
  if (!IsOk(answer.result())) return;

  if (IsInterruptedMatch(answer)) {
    netData.playGameStateData.Update(answer.cur_play_game_state());
    // The game doesn't know this match yet, for example after a restart. From now on, it expects the result.
    if (netData.playGameStateData.IsMatchRunning() && netData.HasAllResults())
      netData.OnNewMatch(/*isNextRound=*/false);
    return net_.onResumeGame.Invoke();
  }

  const auto* mode = VsModeData::GetVsModeDataById(answer.room_type());
  if (!mode) return Debuger::LogWarning(kTag, "a match in an unknown mode: {}", answer.room_type());
  if (!answer.has_opponent_info()) {
    Debuger::LogWarning(kTag, "no opponent found");
    if (net_.m_NextSearch) return;  // the next search isn't sent yet, so this answers the cancelled search
    netData.matchState = MatchState::FAILED;
    return net_.onMatchFound.Invoke();
  }

  netData.nextRound = nullptr;  // it may be from a tournament that the player has left
  net_.m_NextSearch.reset();
  // The player has just cancelled the search. But the server has already taken the fee, so the match begins.
  if (net_.m_SearchHoldRequest) Platform::ToastShort("Your match began just before you left.");
  poolData.SetVsModeData(mode);
  poolData.UpdateOpponentData(answer.opponent_info());
  poolData.opponentLeft = false;
  poolData.UpdateTable(sync);
  poolData.isFirst = sync.turn() == 1;
  // In this message `round_end_time` is a duration, in others a point in time. It is longer than the time
  // that the player sees, by SERVER_ROUND_TIME_ADD.
  const auto roundTime = float(sync.round_end_time() - ServerConfigureData::SERVER_ROUND_TIME_ADD) / 1000;
  poolData.roundTime = std::clamp(roundTime, Var::MINROUNDTIME, Var::MAXROUNDTIME);
  // This replaces the interrupted match in the login's answer, which is older.
  netData.playGameStateData = {.state = PlayGameStateData::kInProgress, .isTour = poolData.isTour};
  netData.matchState = MatchState::SUCCESS;
  net_.onMatchFound.Invoke();
}

void NetAnswers::HandlePlayers() {
  auto& messages = net_.messages;
  // A record from the server may be older than the player's last choices, such as a new cue. So the game
  // writes these choices into the record again.
  PoolData::onRecordUpdated.AddListener(*this, [this] { net_.KeepChoicesInRecord(net_.m_AnsweredRequest); });
  net_.onDisConnect.AddListener(*this, [this] { net_.KeepLostChoices(); });
  messages.On(CodeOf<CCGetPlayerDataResponse>, *this,
              [this](const NetMessage& message) { HandleGetPlayerData(message); });
  messages.On<CCRankResponse>(*this, [](auto& answer) { Data().netData.rankData.Update(answer); });
  messages.On<CCLimitedTimeRestartResponse>(*this, [](auto& answer) {
    if (!IsOk(answer.result())) return;
    Data().playerData.other_data.limtedTime_ReStartTime = answer.restart_time();
    Data().playerData.other_data.limitedTime_RestartValid = true;
  });
  messages.On<CCGetVideoDataResponse>(
      *this,
      [](auto& answer) {
        if (IsOk(answer.result()) && answer.has_video_data())
          Data().playerData.updateVideoData(answer.video_data());
      },
      NetScene::Menu);
}

void NetAnswers::HandleGetPlayerData(const NetMessage& message) {
  const auto& answer = message.As<CCGetPlayerDataResponse>();
  if (IsError(answer.status()) || !answer.has_player()) return;
  const auto& player = answer.player();
  if (answer.type() == NetRequests::kSelf) {
    if (message.answeredRequest) net_.ConfirmChoices(message.answeredRequest->number);
    Data().poolData.UpdateSelfData_Base(player);
    Data().playerData.UpdateOtherStatisData(player);
    return net_.onPlayerUpdated.Invoke();
  }
  PlayerData* shown = answer.type() == NetRequests::kOpponent ? &Data().poolData.GetOppoData()
                      : answer.type() == NetRequests::kOther  ? &Data().netData.otherPlayerData
                                                              : nullptr;
  if (!shown || shown->id != player.id()) return;  // a late answer: another profile is open by now
  shown->Update(player, /*updateName=*/false);
  shown->UpdateOtherStatisData(player);
  Data().netData.otherPlayerAssetData.UpdateData(player.asset_data());
}

namespace {

/// Returns the name of a purchase for the log. For real money, it is the name of the store's product.
std::string PurchaseName(const CCBuyItemResponse& answer, const CCBuyItemRequest* request) {
  constexpr std::pair<int, const char*> kKinds[] = {{Var::ITEM_TYPE_CUE, "cue"},
                                                    {Var::ITEM_TYPE_TABLE, "table"},
                                                    {Var::ITEM_TYPE_BOX, "box"},
                                                    {Var::ITEM_TYPE_ICON, "avatar"},
                                                    {Var::ITEM_TYPE_FESTIVAL_SPIN, "festival spins"}};
  for (const auto& [type, name] : kKinds)
    if (type == answer.type()) return fmt::format("{} {}", name, answer.id());
  return request ? request->product_id() : answer.product_id();
}

}  // namespace

/// Every answer that gives or takes something contains the player's record. A refusal may not contain it, and
/// may mean that the game shows outdated data: the player has paid for something on another device. So the
/// game then requests the record.
void NetAnswers::HandlePossessions() {
  // Handles the answers of type M: stores the player's record when `isAccepted(result)` is true.
  const auto updatePlayerFrom = [this]<class M>(bool (*isAccepted)(int result)) {
    net_.messages.On<M>(*this, [this, isAccepted](const M& answer) {
      if (!isAccepted(answer.result())) return net_.RefreshPlayerData();
      UpdatePlayer(answer);
      net_.onPlayerUpdated.Invoke();
    });
  };
  const auto anyResult = [](int) { return true; };
  net_.messages.On<CCBuyItemResponse, CCBuyItemRequest>(*this, [this](auto& answer, auto* request) {
    const PlayerData& player = Data().poolData.selfData;
    const int64_t oldCoins = player.coin, oldGems = player.gem;
    if (Var::IsDelivered(answer.result())) {
      UpdatePlayer(answer);
      net_.onPlayerUpdated.Invoke();
    } else {
      net_.RefreshPlayerData();
    }
    Data().Save();
    Debuger::Log("Purchase", "{}: result {}, {:+} coins, {:+} gems", PurchaseName(answer, request),
                 answer.result(), player.coin - oldCoins, player.gem - oldGems);
  });
  updatePlayerFrom.operator()<CCOpenBoxResponse>(Var::IsGranted);
  updatePlayerFrom.operator()<CCComposeCueResponse>(IsOk);
  updatePlayerFrom.operator()<CCSpinResponse>(Var::IsGranted);
  updatePlayerFrom.operator()<CCSpinChangeBetResponse>(IsOk);
  updatePlayerFrom.operator()<CCSpinGetBonusResponse>(IsOk);
  updatePlayerFrom.operator()<CCGetWeekRankRewardResponse>(IsOk);
  updatePlayerFrom.operator()<CCCueChargeResponse>(IsOk);
  updatePlayerFrom.operator()<CCGetTaskRewardResponse>(anyResult);
  updatePlayerFrom.operator()<CCGetRewardResponse>(IsOk);
}

/// Passes answers on to the modules of events, hampers, credit and the piggy bank. If a module doesn't exist
/// yet, ModuleManager keeps its messages.
void NetAnswers::HandleModules() {
  const auto relay = [this]<class M>(std::vector<std::pair<const char*, const char*>> receivers) {
    net_.messages.On(CodeOf<M>, *this, [receivers](const NetMessage& message) {
      for (const auto& [module, name] : receivers)
        ModuleManager::Instance().SendMessage(module, name, message.AsShared<M>());
    });
  };
  relay.operator()<CCGetActivityResponse>({{ModuleDef::FestivalModule, "GetActivityResponse"},
                                           {ModuleDef::MidsummerModule, "GetEventDataResponse"},
                                           {ModuleDef::EventModule, "GetEventDataResponse"}});
  relay.operator()<CCHandleActivityContentResponse>(
      {{ModuleDef::EventModule, "UpdateActivityContentResponse"},
       {ModuleDef::FestivalModule, "ResponseGetActivityContent"},
       {ModuleDef::MidsummerModule, "UpdateActivityContentResponse"}});
  relay.operator()<CCHandleActivityExchangeResponse>(
      {{ModuleDef::FestivalModule, "ResponseGetActivityExchange"},
       {ModuleDef::MidsummerModule, "ResponseGetActivityExchange"}});
  relay.operator()<CCRefreshComDailyActContentResponse>(
      {{ModuleDef::EventModule, "GetRefreshDailyTaskResponse"}});
  relay.operator()<CCEvaluatePlayerResponse>({{ModuleDef::CreditModule, "EvaluatedByOthers"}});
  relay.operator()<CCGetCreditResponse>({{ModuleDef::CreditModule, "GetCreditResponse"}});
  relay.operator()<CCGetPiggyStateResponse>({{ModuleDef::PiggyModule, "ResponseGetPiggyState"}});

  // Also passes the number of the answered request; 0: unknown.
  const auto relayNumbered = [this]<class M>(const char* name) {
    net_.messages.On(CodeOf<M>, *this, [name](const NetMessage& message) {
      ModuleManager::Instance().SendMessage(ModuleDef::FestivalModule, name, message.AsShared<M>(),
                                            message.RequestNumber());
    });
  };
  relayNumbered.operator()<CCOpenActivityBoxResponse>("ResponseOpenActivityBox");
  relayNumbered.operator()<CCActivityGoodsDealResponse>("ResponseGoodsDeal");

  const auto relayHamper = [this]<class M>(const char* name) {
    net_.messages.On(CodeOf<M>, *this, [name](const NetMessage& message) {
      const auto answer = message.AsShared<M>();
      if (answer->activity_id() == kFestival)
        ModuleManager::Instance().SendMessage(ModuleDef::FestivalModule, name, answer);
      if (answer->activity_id() == kEventCentre)
        ModuleManager::Instance().SendMessage(ModuleDef::HamperModule, name, answer);
    });
  };
  relayHamper.operator()<CCGetHamperResponse>("ResponseGetHamper");
  relayHamper.operator()<CCHandleHamperResponse>("ResponseHandleHamper");
}

void NetAnswers::HandleAccount() {
  auto& messages = net_.messages;
  messages.On<CCFacebookUnlinkResponse>(*this, [](auto& answer) {
    if (answer.player().has_other_data()) Data().playerData.UpdateOtherData(answer.player().other_data());
  });
  messages.On<CCDeleteAccountResponse>(*this, [this](auto& answer) {
    if (const auto callback = std::exchange(net_.deleteAccountCallback, {})) callback(answer.result());
  });
  messages.On<CCCheckAccountFreezeResponse>(*this, [this](auto& answer) { HandleCheckFreeze(answer.des()); });
  messages.On<CCEnforceExitGameResponse>(
      *this, [this](auto&) { net_.onForcedExit.Invoke(); }, NetScene::Play);
  messages.On<CCNotice>(*this, [this](auto& notice) {
    constexpr int kText = 0, kForceUpdate = 1;
    if (notice.type() == kText) net_.onGlobalNotice.Invoke(notice.title(), notice.dsp());
    if (notice.type() != kForceUpdate) return;
    Var::version_state = Var::VERSION_STATE_INVALID;  // no match begins before the update
    VersionMgr::IS_FORCE_UPDATE = true;
    // The answer to the loading screen's login counts until the menu's login has used it. Afterwards the last
    // login's answer counts.
    const auto& info = net_.FirstLoginOtherInfo ? net_.FirstLoginOtherInfo : net_.loginOtherInfo;
    net_.onShowUpdate.Invoke({.hasImage = info && info->upgrade_tip_state() == Var::UPGRADE_FEATURE_TIP});
  });
}

namespace {

/// Returns a text such as "2 hours", or "" for less than two seconds.
std::string DurationText(TimeSpan duration) {
  const std::pair<int64_t, const char*> units[] = {
      {TimeSpan::kMsPerDay, "day"}, {TimeSpan::kMsPerHour, "hour"}, {60000, "minute"}, {1000, "second"}};
  for (const auto& [ms, name] : units) {
    // Uses the largest unit that fits at least twice; a day, if it fits once.
    const int64_t count = duration.ms / ms;
    const bool isDay = ms == TimeSpan::kMsPerDay;
    if (count >= (isDay ? 1 : 2)) return fmt::format("{} {}{}", count, name, count == 1 ? "" : "s");
  }
  return "";
}

/// Returns date and time in the format of the player's country.
std::string DateText(const DateTime& time) {
  tm parts{};
  parts.tm_year = time.Year - 1900;
  parts.tm_mon = time.Month - 1;
  parts.tm_mday = time.Day;
  parts.tm_hour = time.Hour;
  parts.tm_min = time.Minute;
  parts.tm_sec = time.Second;
  char text[100];
  return {text, std::strftime(text, sizeof text, "%x %X", &parts)};
}

}  // namespace

/// Shows why the account is frozen; an empty notice: it isn't frozen. The notice may contain "[P|time]" or
/// "[D|duration]", both in ms: when the freeze ends, or how long it lasts.
void NetAnswers::HandleCheckFreeze(std::string_view notice) {
  net_.IsFreezed = !notice.empty();
  if (notice.empty()) return;
  const auto show = [this](const std::string& text) { net_.onShowMessageBox.Invoke("Warning", text, "OK"); };

  // `close < open + 4`: not even the shortest field, "[P|1]", fits.
  const size_t open = notice.find('['), close = notice.find(']');
  if (open == notice.npos || close == notice.npos || close < open + 4) return show(std::string(notice));
  const std::string_view field = notice.substr(open + 1, close - open - 1);
  int64_t ms = 0;
  const auto [end, error] = std::from_chars(field.data() + 2, field.data() + field.size(), ms);
  const bool isNumber = error == std::errc() && end == field.data() + field.size();
  if (field[1] != '|' || !isNumber) return Debuger::LogWarning(kTag, "no time in the freeze notice");

  std::string when;
  if (field[0] == 'P') {
    net_.CancelFreezeTime = TimeUtil::Timestamp2LocalDateTime(ms);
    when = DateText(net_.CancelFreezeTime);
  } else if (field[0] == 'D') {
    const int64_t now = TimeUtil::CurrentTimeMills_Server();
    net_.CancelFreezeTime = TimeUtil::Timestamp2LocalDateTime(now + ms);
    when = DurationText({ms});
  }
  if (!when.empty()) show(fmt::format("{}{}{}", notice.substr(0, open), when, notice.substr(close + 1)));
}
