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
#include "net/TakePlayer.h"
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
constexpr int kFestival = 5, kEventCentre = 10000;   // ids of activities
constexpr int kSelf = 0, kOpponent = 1, kOther = 2;  // whose record GetPlayerData requested

GameData& Data() { return GameData::Instance(); }

bool IsOk(int result) { return result == Var::RESULT_OK; }
/// Whether the answer continues an interrupted match.
bool Resumes(const CCNewMatchResponse& answer) {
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
  auto& on = net_.messages;
  on.On<CCHeartbeatResponse>(
      *this, [this](auto& answer) { net_.M_NetQualityMgr().OnReceiveHeartbeat(answer.request_time()); });
  on.On(CodeOf<CCOnLineResponse>, *this, [this](const NetMessage&) { net_.OnlineRequest(); });
  on.On(CodeOf<CCUpdateIPResponse>, *this, [](const NetMessage&) { Platform::HandledIP = true; });
}

void NetAnswers::HandleMatches() {
  auto& on = net_.messages;
  on.On<CCRoomMgrStateResponse>(*this, [](auto& answer) {
    if (IsOk(answer.result())) Data().netData.roomMgrData.Update(answer);
  });
  on.On<CCMatchConfirmResponse>(*this,
                                [this](auto& answer) { net_.MatchConfirmRequest(answer.contest_type()); });
  on.On<CCNewMatchResponse>(*this, [this](auto& answer) { HandleNewMatchResponse(answer); });
  on.On<CCTourRoomStateResponse>(*this, [](auto& answer) {
    if (!IsError(answer.status())) Data().netData.tourData.Update(answer);
  });

  on.On<CCLeaveRoomResponse>(
      *this,
      [](auto& answer) {
        if (IsError(answer.status())) return;
        Data().poolData.opponentLeft = true;
        TakePlayer(answer);
      },
      NetScene::Play);
  on.On<CCSyncResponse>(
      *this,
      [this](auto& answer) {
        if (IsError(answer.status())) return net_.SyncFaild();
        Data().netData.resume_SyncData.Update(answer.syncdata());
        net_.SyncSuccess();
      },
      NetScene::Play);

  // For every scene: the player gets the fee back even after leaving the table
  on.On<CCEnforceGameOverResponse>(*this, [this](auto& push) {
    if (!IsOk(push.result())) return;
    TakePlayer(push);
    net_.onPlayerUpdated.Invoke();
  });

  for (const NetScene scene : {NetScene::Menu, NetScene::Play})
    on.On(
        CodeOf<CCWinResponse>, *this,
        [this](const NetMessage& message) { HandleWin(message.Share<CCWinResponse>()); }, scene);
}

void NetAnswers::HandleWin(const std::shared_ptr<const CCWinResponse>& answer) {
  if (IsError(answer->status())) return;
  TakePlayer(*answer);
  auto& netData = Data().netData;
  WinData result;
  result.Update(*answer);
  netData.AssignResult(std::move(result));
  if (Data().poolData.isTour && netData.outPlayWinData.isValid && netData.HasAllResults()) {
    // The match was over before the player reached its table, and the next match is not paired yet
    netData.nextRound = nullptr;
    netData.matchState = MatchState::NONE;
  }
  // A win also counts for the daily reward and the credit, in every scene.
  const std::shared_ptr<const CCDailyWinReward> reward(answer, &answer->daily_win_reward());
  ModuleManager::Instance().SendMessage(ModuleDef::EventModule, "GetWinResponse", reward);
  ModuleManager::Instance().SendMessage(ModuleDef::CreditModule, "GetWinResponse", answer->credit());
  if (net_.messages.Scene() == NetScene::Menu) net_.onPlayerUpdated.Invoke();
}

void NetAnswers::HandleNewMatchResponse(const CCNewMatchResponse& answer) {
  auto& netData = Data().netData;
  auto& poolData = Data().poolData;
  const auto& sync = answer.sync_data();
  if (!IsValid(sync)) return;
  if (answer.has_self_info() && answer.self_info().id() != Data().playerData.id)
    return Debuger::LogWarning(kTag, "a match for an account that is not played here");
  if (IsOk(answer.result()) && answer.has_self_info()) poolData.UpdateSelfData_Base(answer.self_info());
  const bool isNew = IsOk(answer.result()) && answer.has_opponent_info() && !Resumes(answer);
  const bool isNextRound = isNew && poolData.tourState >= PoolData::TOURSTATE_RUNNING &&
                           answer.room_type() >= Var::TYPE_8BALL_TOUR_START_ID;
  if (isNew) netData.OnNewMatch(isNextRound);
  // The table and the result screen still show the last round and read its data, so the next match waits.
  if (isNextRound && poolData.tourState == PoolData::TOURSTATE_PAUSE)
    netData.nextRound = std::make_shared<CCNewMatchResponse>(answer);
  else
    TakeMatch(answer);
}

void NetAnswers::TakeMatch(const CCNewMatchResponse& answer) {
  auto& netData = Data().netData;
  auto& poolData = Data().poolData;
  const auto& sync = answer.sync_data();
  netData.resume_SyncData.Update(sync);
  if (!IsOk(answer.result())) return;

  if (Resumes(answer)) {
    netData.playGameStateData.Update(answer.cur_play_game_state());
    if (netData.playGameStateData.IsMatchRunning() && netData.HasAllResults()) netData.OnNewMatch(false);
    return net_.onResumeGame.Invoke();
  }

  const auto* mode = VsModeData::GetVsModeDataById(answer.room_type());
  if (!mode) return Debuger::LogWarning(kTag, "a match in an unknown mode: {}", answer.room_type());
  if (!answer.has_opponent_info()) {
    Debuger::LogWarning(kTag, "no opponent found");
    if (net_.m_NextSearch) return;  // the answer belongs to a cancelled search
    netData.matchState = MatchState::FAILED;
    return net_.onMatchFound.Invoke();
  }

  netData.nextRound = nullptr;  // it may be from a tournament that the player has left
  net_.m_NextSearch.reset();
  // The fee is paid by now, so the match is played
  if (net_.m_SearchHoldRequest) Platform::ToastShort("Your match began just before you left.");
  poolData.SetVsModeData(mode);
  poolData.UpdateOpponentData(answer.opponent_info());
  poolData.opponentLeft = false;
  poolData.UpdateTable(sync);
  poolData.isFirst = sync.turn() == 1;
  // In this message a duration, in others a point in time
  const auto roundTime = float(sync.round_end_time() - ServerConfigureData::SERVER_ROUND_TIME_ADD) / 1000;
  poolData.roundTime = std::clamp(roundTime, Var::MINROUNDTIME, Var::MAXROUNDTIME);
  // Replaces the login's answer, which is older: with this match the tournament continues
  netData.playGameStateData = {.state = 0, .isTour = poolData.isTour};
  netData.matchState = MatchState::SUCCESS;
  net_.onMatchFound.Invoke();
}

void NetAnswers::HandlePlayers() {
  auto& on = net_.messages;
  PoolData::onRecordUpdated.AddListener(*this, [this] { net_.CheckRecord(net_.m_AnsweredRequest); });
  on.On(CodeOf<CCGetPlayerDataResponse>, *this,
        [this](const NetMessage& message) { HandleGetPlayerData(message); });
  on.On<CCRankResponse>(*this, [](auto& answer) { Data().netData.rankData.Update(answer); });
  on.On<CCLimitedTimeRestartResponse>(*this, [](auto& answer) {
    if (!IsOk(answer.result())) return;
    Data().playerData.other_data.limtedTime_ReStartTime = answer.restart_time();
    Data().playerData.other_data.limitedTime_RestartValid = true;
  });
  on.On<CCGetVideoDataResponse>(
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
  if (answer.type() == kSelf) {
    if (message.pendingRequest) net_.ConfirmChoices(message.pendingRequest->number);
    Data().poolData.UpdateSelfData_Base(player);
    Data().playerData.UpdateOtherStatisData(player);
    return net_.onPlayerUpdated.Invoke();
  }
  PlayerData* shown = answer.type() == kOpponent ? &Data().poolData.GetOppoData()
                      : answer.type() == kOther  ? &Data().netData.otherPlayerData
                                                 : nullptr;
  if (!shown || shown->id != player.id()) return;  // a late answer: another profile is open by now
  shown->Update(player, false);
  shown->UpdateOtherStatisData(player);
  Data().netData.otherPlayerAssetData.UpdateData(player.asset_data());
}

namespace {

/// Names the purchase for the log. A purchase for real money has the name of the store's product.
std::string Bought(const CCBuyItemResponse& answer, const CCBuyItemRequest* asked) {
  constexpr std::pair<int, const char*> kKinds[] = {{Var::ITEM_TYPE_CUE, "cue"},
                                                    {Var::ITEM_TYPE_TABLE, "table"},
                                                    {Var::ITEM_TYPE_BOX, "box"},
                                                    {Var::ITEM_TYPE_ICON, "avatar"},
                                                    {Var::ITEM_TYPE_FESTIVAL_SPIN, "festival spins"}};
  for (const auto& [type, name] : kKinds)
    if (type == answer.type()) return fmt::format("{} {}", name, answer.id());
  return asked ? asked->product_id() : answer.product_id();
}

}  // namespace

/// Every answer that gives or takes something contains the player's record.
void NetAnswers::HandlePossessions() {
  const auto takes = [this]<class M>(bool (*accepted)(int)) {
    net_.messages.On<M>(*this, [this, accepted](const M& answer) {
      if (!accepted(answer.result())) return;
      TakePlayer(answer);
      net_.onPlayerUpdated.Invoke();
    });
  };
  const auto always = [](int) { return true; };
  net_.messages.On<CCBuyItemResponse, CCBuyItemRequest>(*this, [this](auto& answer, auto* asked) {
    const PlayerData& own = Data().poolData.selfData;
    const int64_t coins = own.coin, gems = own.gem;
    if (Var::IsDelivered(answer.result())) {
      TakePlayer(answer);
      net_.onPlayerUpdated.Invoke();
    }
    Data().Save();
    Debuger::Log("Purchase", "{}: result {}, {:+} coins, {:+} gems", Bought(answer, asked), answer.result(),
                 own.coin - coins, own.gem - gems);
  });
  takes.operator()<CCOpenBoxResponse>(Var::IsGranted);
  takes.operator()<CCComposeCueResponse>(IsOk);
  takes.operator()<CCSpinResponse>(Var::IsGranted);
  takes.operator()<CCSpinChangeBetResponse>(IsOk);
  takes.operator()<CCSpinGetBonusResponse>(IsOk);
  takes.operator()<CCGetWeekRankRewardResponse>(IsOk);
  takes.operator()<CCCueChargeResponse>(IsOk);
  takes.operator()<CCGetTaskRewardResponse>(always);
  takes.operator()<CCGetRewardResponse>(IsOk);
}

/// Passes answers on to the modules of events, hampers, credit and the piggy bank. For a module that doesn't
/// exist yet, ModuleManager keeps them.
void NetAnswers::HandleModules() {
  const auto relay = [this]<class M>(std::vector<std::pair<const char*, const char*>> receivers) {
    net_.messages.On(CodeOf<M>, *this, [receivers](const NetMessage& message) {
      for (const auto& [module, name] : receivers)
        ModuleManager::Instance().SendMessage(module, name, message.Share<M>());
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

  // Also passes the number of the answered request, 0 if unknown
  const auto relayNumbered = [this]<class M>(const char* name) {
    net_.messages.On(CodeOf<M>, *this, [name](const NetMessage& message) {
      ModuleManager::Instance().SendMessage(ModuleDef::FestivalModule, name, message.Share<M>(),
                                            message.RequestNumber());
    });
  };
  relayNumbered.operator()<CCOpenActivityBoxResponse>("ResponseOpenActivityBox");
  relayNumbered.operator()<CCActivityGoodsDealResponse>("ResponseGoodsDeal");

  const auto relayHamper = [this]<class M>(const char* name) {
    net_.messages.On(CodeOf<M>, *this, [name](const NetMessage& message) {
      const auto answer = message.Share<M>();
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
  auto& on = net_.messages;
  on.On<CCFacebookUnlinkResponse>(*this, [](auto& answer) {
    if (answer.player().has_other_data()) Data().playerData.UpdateOtherData(answer.player().other_data());
  });
  on.On<CCDeleteAccountResponse>(*this, [this](auto& answer) {
    if (const auto callback = std::exchange(net_.deleteAccountCallback, {})) callback(answer.result());
  });
  on.On<CCCheckAccountFreezeResponse>(*this, [this](auto& answer) { HandleCheckFreeze(answer.des()); });
  on.On<CCEnforceExitGameResponse>(
      *this, [this](auto&) { net_.onDismissed.Invoke(); }, NetScene::Play);
  on.On<CCNotice>(*this, [this](auto& notice) {
    constexpr int kText = 0, kForceUpdate = 1;
    if (notice.type() == kText) net_.onGlobalNotice.Invoke(notice.title(), notice.dsp());
    if (notice.type() != kForceUpdate) return;
    Var::version_state = Var::VERSION_STATE_INVALID;  // no match begins before the update
    VersionMgr::IS_FORCE_UPDATE = true;
    const auto& info = net_.FirstLoginOtherInfo ? net_.FirstLoginOtherInfo : net_.loginOtherInfo;
    net_.onShowUpdate.Invoke({.picture = info && info->upgrade_tip_state() == Var::UPGRADE_FEATURE_TIP});
  });
}

namespace {

/// Returns a text such as "2 hours", or "" for less than two seconds.
std::string LeftTime(TimeSpan left) {
  const std::pair<int64_t, const char*> units[] = {
      {86400000, "day"}, {3600000, "hour"}, {60000, "minute"}, {1000, "second"}};
  for (const auto& [ms, name] : units) {
    // Days from one day up, otherwise the largest unit that fits at least twice
    if (left.ms >= ms * (ms == 86400000 ? 1 : 2))
      return fmt::format("{} {}{}", left.ms / ms, name, left.ms / ms == 1 ? "" : "s");
  }
  return "";
}

/// Short date and long time in the format of the player's country.
std::string LocalText(const DateTime& time) {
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

/// The notice is the server's text. It may contain "[P|time]" or "[D|duration]", both in ms: when the freeze
/// ends, or how long it lasts.
void NetAnswers::HandleCheckFreeze(std::string_view notice) {
  net_.IsFreezed = !notice.empty();
  if (notice.empty()) return;
  const auto show = [this](const std::string& text) { net_.onMsgBox.Invoke("Warning", text, "OK"); };

  const size_t open = notice.find('['), close = notice.find(']');
  if (open == notice.npos || close == notice.npos || close < open + 4) return show(std::string(notice));
  const std::string_view inner = notice.substr(open + 1, close - open - 1);
  int64_t ms = 0;
  const auto [end, error] = std::from_chars(inner.data() + 2, inner.data() + inner.size(), ms);
  const bool isNumber = error == std::errc() && end == inner.data() + inner.size();
  if (inner[1] != '|' || !isNumber) return Debuger::LogWarning(kTag, "no time in the freeze notice");

  std::string when;
  if (inner[0] == 'P') {
    net_.CancelFreezeTime = TimeUtil::Timestamp2LocalDateTime(ms);
    when = LocalText(net_.CancelFreezeTime);
  } else if (inner[0] == 'D') {
    const int64_t now = TimeUtil::CurrentTimeMills_Server();
    net_.CancelFreezeTime = TimeUtil::Timestamp2LocalDateTime(now + ms);
    when = LeftTime({ms});
  }
  if (!when.empty()) show(fmt::format("{}{}{}", notice.substr(0, open), when, notice.substr(close + 1)));
}
