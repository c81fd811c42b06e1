/*
 * Builds the messages that the game sends to the server and hands them, encoded, to Request, which
 * NetMgr implements. A plain request is sent once and then forgotten here. A choice of the player,
 * such as the name or the cue, takes a longer path, because a lost connection or an old record
 * from the server could undo it. SendChoice therefore notes it twice: in the saved unheardChoices,
 * from which ResendChoices sends it again, and in unconfirmedChoices_, which KeepChoicesInRecord
 * writes over an arriving record. Request numbers decide which record is new enough to confirm a
 * choice, so they must grow with each request.
 */
#include "net/NetRequests.h"

#include <algorithm>

#include "core/time/TimeUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/downloads/VersionMgr.h"
#include "data/match/PoolData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "net/ApiCode.h"
#include "net/NetUtils.h"
#include "platform/Platform.h"
#include "proto/Codec.h"
#include "proto/account.h"
#include "proto/activities.h"
#include "proto/chat.h"
#include "proto/connection.h"
#include "proto/friends.h"
#include "proto/hampers.h"
#include "proto/login.h"
#include "proto/mail.h"
#include "proto/match.h"
#include "proto/matching.h"
#include "proto/offers.h"
#include "proto/opponent.h"
#include "proto/player.h"
#include "proto/ranking.h"
#include "proto/result.h"
#include "proto/shop.h"
#include "proto/wheels.h"

namespace {

constexpr int kEventCentre = 10000;          // id of an activity
// As the largest possible time, it needs no special case in the comparisons with the current time:
// KeepLostChoices leaves it as it is, and ResendChoices never finds it too old.
constexpr int64_t kSendAtLogin = INT64_MAX;  // time of a choice that the next login sends, however late it is
// KeepLostChoices and ResendChoices must use the same limit. If ResendChoices used a shorter one,
// it would drop choices as arrived that may have been lost with the connection.
constexpr int64_t kDetectionTimeMs = 60000;  // the game notices a lost connection within this time

GameData& Data() { return GameData::Instance(); }
// Returns a reference into the live record, so its value changes when another account is loaded.
// Code that must remember the account, as SendChoice does, has to copy it.
const std::string& PlayerId() { return Data().playerData.id; }

// Appends the balls in their order and doesn't clear the target first, so the target must belong
// to a new message. An empty span adds nothing.
template <class Balls>
void Fill(Balls* target, std::span<const BallState> balls) {
  for (const auto& ball : balls) ball.CopyTo(*target->Add());
}

/// Fills a request that selects one of the player's items (avatar, cue, table).
auto SelectItem(int index) {
  // The index is captured by value because the parameter is gone when the returned function runs.
  // The player's id is read only at that time.
  return [index](CCUpdatePlayerRequest& message) {
    message.set_user_id(PlayerId());
    message.set_index(index);
  };
}

// Appends like Fill does for balls: the order stays, and texts that are already in the target
// remain.
template <class Texts>
void FillTexts(Texts* target, const std::vector<std::string>& texts) {
  for (const auto& text : texts) *target->Add() = text;
}

// Copies a move into the message's game data. The move's round_state isn't part of that data, so
// Pvp puts it into the message itself.
void Fill(CCGameData& data, const PvpMove& move, bool isView2D) {
  data.set_aimpx(move.aimPx);
  data.set_aimpy(move.aimPy);
  data.set_strength(move.strength);
  data.set_aimangle(move.aimAngle);
  Fill(data.mutable_ball_pos(), move.balls);
  // The camp, the shot's id, the foul and the count of potted balls are not taken from the move
  // and get -1. Sync replaces the first three afterwards.
  data.set_camp(-1);
  data.set_idealpitch(move.idealPitch);
  data.set_idealyaw(move.idealYaw);
  data.set_shootid(-1);
  data.set_foul(-1);
  data.set_potballcount(-1);
  data.set_isai(move.isAI);
  data.set_view_state(isView2D ? 0 : 1);
}

}  // namespace

// Base of all requests here. It runs `set` at once, so a setter may capture the caller's arguments
// by reference. Returns the number that Request gives, or 0 if the message can't be encoded.
// NetMgr's Request can return 0 too, so 0 doesn't tell the reason.
template <class M, class Setter>
int NetRequests::Send(Setter&& set, int api) {
  M message;
  set(message);
  auto body = Encode(message);
  return body ? Request(TimeUtil::CurrentTimeMills_Server(), api, std::move(*body)) : 0;
}

// For messages with a `user_id` field. Without an account it sends nothing and returns 0. Requests
// that name the player in `uid` or `id` use Send and fill that field themselves, without this
// check.
template <class M, class Setter>
int NetRequests::SendAsPlayer(Setter&& set, int api) {
  if (NetUtils::isNull(PlayerId())) return 0;
  return Send<M>(
      [&](M& message) {
        // Set before `set` runs, so a setter only adds the fields of its own request.
        message.set_user_id(PlayerId());
        set(message);
      },
      api);
}

// Sends a setting that must outlast a lost connection. `set` runs at once and may capture by
// reference, but `writeToRecord` is kept and runs later, so it must capture by value. The message
// needs the player's id from `set`, as this method doesn't go through SendAsPlayer. Without an
// account, or if encoding fails, nothing is noted or sent.
template <class M, class Setter>
void NetRequests::SendChoice(Setter&& set, std::function<void()> writeToRecord, int api) {
  if (NetUtils::isNull(PlayerId())) return;
  M message;
  set(message);
  auto body = Encode(message);
  if (!body) return;
  // There is one entry for each request code, so a newer choice replaces the older one: after cue
  // 3 and then cue 5, only cue 5 can be sent again. The body is copied here because Request takes
  // it over below. The time comes from the device clock, as in KeepLostChoices and ResendChoices.
  // Server time would make those comparisons wrong.
  Data().settingData.unheardChoices[std::to_string(api)] = {
      api,
      {body->begin(), body->end()},
      PlayerId(),
      Data().netData.LoginSuccess() ? TimeUtil::CurrentTimeMills() : kSendAtLogin};
  Data().Save();  // the game may end before the next login
  const int number = Request(TimeUtil::CurrentTimeMills_Server(), api, std::move(*body));
  // Binds the choice to the account that made it. If the player changes from account A to B before
  // the confirmation, a cue chosen on A must not end up in the record of B.
  const auto writeToOwnRecord = [writeToRecord = std::move(writeToRecord), account = PlayerId()] {
    if (PlayerId() == account) writeToRecord();
  };
  // Noted after the request because it needs the request's number. Only a record requested later,
  // with a higher number, can contain the choice.
  unconfirmedChoices_[api] = {writeToOwnRecord, number};
}

// To be called when the connection is lost. A choice sent shortly before may never have arrived.
// Its mark must not depend on how long the player stays offline, since ResendChoices goes by age.
void NetRequests::KeepLostChoices() {
  const int64_t now = TimeUtil::CurrentTimeMills();
  // Example: the loss is noticed at 200000 ms, so the limit is 140000. A choice sent at 150000 is
  // marked for the next login, even if that comes an hour later. One sent at 130000 keeps its time
  // and counts as arrived.
  for (auto& [code, choice] : Data().settingData.unheardChoices)
    if (choice.at >= now - kDetectionTimeMs) choice.at = kSendAtLogin;
}

// To be called after a login, when requests can go out again. It drops the choices that have
// arrived or belong to another account, sends the rest, and then requests the record that should
// contain them.
void NetRequests::ResendChoices() {
  const int64_t now = TimeUtil::CurrentTimeMills();
  auto& choices = Data().settingData.unheardChoices;
  // Older choices have arrived.
  std::erase_if(choices, [now](const auto& entry) {
    // Example: at 200000 ms an entry from 130000 is dropped, while one from 150000 or one marked
    // kSendAtLogin stays. A choice made just before the login may thus be sent twice.
    return entry.second.account != PlayerId() || entry.second.at < now - kDetectionTimeMs;
  });
  for (auto& [code, choice] : choices) {
    // Sends the stored body under its stored code, with a new server time. The body is copied,
    // since the entry must remain in case this connection is lost too.
    Request(TimeUtil::CurrentTimeMills_Server(), choice.id, {choice.body.begin(), choice.body.end()});
    // Replaces kSendAtLogin by a real time. Otherwise each later login would send the choice
    // again, however long ago it arrived.
    choice.at = now;
  }
  // Must follow the loop. ChangeSetting adds an entry to the same container through SendChoice,
  // and its options are newer than a stored entry with the same code, so they have to be sent
  // last. The new entry also makes the check below request the record.
  if (Data().settingData.friendOptionsUnsaid) ChangeSetting();
  // The record in the login's answer lacks these choices, so request it again.
  if (!choices.empty()) GetPlayerData(PlayerId(), kSelf, Data().playerData.name);
}

// To be called when a record of the player has arrived. It writes the unconfirmed choices over the
// record and requests a new one if needed. Example: choice 12 is open and the last record request
// was 10. Since 12 is not below 10, the record is requested again, say as 13. When 13 arrives, 12
// is below 13 and no further request follows, so this can't go on in a circle.
void NetRequests::KeepChoicesInRecord(int request) {
  // The record is out of date if the answer to a later request has arrived before it.
  bool mustRequest = request != 0 && request < newestRecordAnswer_;
  // Example: if answer 15 arrives before answer 13, the newest stays 15 and 13 counts as out of
  // date. A record with the unknown number 0 changes nothing here and isn't compared.
  newestRecordAnswer_ = std::max(newestRecordAnswer_, request);
  for (const auto& [code, choice] : unconfirmedChoices_) {
    // Runs for each choice, also when it is already clear that a request is needed. Without it the
    // player would see the old value until the next record arrives.
    choice.writeToRecord();
    // Only a record that was requested after the choice can confirm it.
    const bool isConfirmationRequested = choice.request < lastRecordRequest_;
    mustRequest = mustRequest || !isConfirmationRequested;
  }
  // Without a login there is nothing to request: the next login sends the choices.
  if (mustRequest && Data().netData.LoginSuccess()) GetPlayerData(PlayerId(), kSelf, Data().playerData.name);
}

// Ends the protection of the choices that the server's record now contains. Example: after the
// answer to request 13, choice 12 is removed, but choice 14 stays because the server had not
// received it when it was asked. The entries in unheardChoices remain; ResendChoices sorts those
// out by age.
void NetRequests::ConfirmChoices(int request) {
  // The server also sends the record without a request. The game may then take it for the answer to a
  // pending request for another player's record.
  if (request != lastRecordRequest_) return;
  std::erase_if(unconfirmedChoices_,
                [request](const auto& choice) { return choice.second.request < request; });
}

// ---- finding a match

void NetRequests::Match() {
  // Set here and not by the answer, so the game counts as searching even while NetMgr holds the
  // search back. MatchQuit leaves this state as it is.
  Data().netData.matchState = MatchState::RUNNING;
  SendAsPlayer<CCMatchRequest>(
      [](auto& message) { message.set_contest_type(Data().poolData.contestType()); });
}

void NetRequests::MatchQuit() {
  SendAsPlayer<CCMatchQuitRequest>(
      [](auto& message) { message.set_contest_type(Data().poolData.contestType()); });
}

void NetRequests::MatchConfirmRequest(int contestType) {
  Send<CCMatchConfirmRequest>([&](auto& message) {
    message.set_id(PlayerId());
    message.set_contest_type(contestType);
  });
}

void NetRequests::QuitRoomRequest(int contestType) {
  Send<CCQuitRoomRequest>([&](auto& message) { message.set_contest_type(contestType); });
}

int NetRequests::RoomMgrStateRequest() {
  return Send<CCRoomMgrStateRequest>([](auto& message) { message.set_type(0); });
}

void NetRequests::Rematch() {
  Data().netData.matchState = MatchState::RUNNING;
  Data().netData.rematchState = ReMatchState::RUNNING;
  // Refers to the live match data. That is enough, because the setter below runs before this
  // method returns.
  const auto& oppoId = Data().poolData.GetOppoData().id;
  if (NetUtils::isNull(oppoId)) return;
  SendAsPlayer<CCReMatchRequest>([&](auto& message) { message.set_oppo_id(oppoId); });
}

void NetRequests::AcceptChallenge(bool is_accept) {
  SendAsPlayer<CCAcceptRequest>([&](auto& message) { message.set_is_accept(is_accept); });
}

// ---- a match

void NetRequests::RoundPrepareRequest() {
  Send<CCRoundPrepareRequest>([](auto& message) { message.set_uid(PlayerId()); });
}

void NetRequests::NewShootRequest(int cueId, float aimAngle, float aimPx, float aimPy, float strength,
                                  std::span<const BallState> balls, int targetPocketId, bool isAi) {
  Send<CCNewShootRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    message.set_is_ai(isAi);
    auto& shot = *message.mutable_shoot_status();
    shot.set_cue_id(cueId);
    shot.set_aim_angle(aimAngle);
    shot.set_aim_px(aimPx);
    shot.set_aim_py(aimPy);
    shot.set_strength(strength);
    shot.set_target_pocket_id(targetPocketId);
    Fill(shot.mutable_balls(), balls);
  });
}

void NetRequests::RoundResultRequest(const CCRoundResultStatus& result) {
  Send<CCRoundResultRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    *message.mutable_rrs() = result;
  });
}

void NetRequests::Leave(int type) {
  SendAsPlayer<CCLeaveRoomRequest>([&](auto& message) { message.set_type(type); });
}

void NetRequests::Camp(int camp) {
  SendAsPlayer<CCCampRequest>([&](auto& message) { message.set_camp(camp); });
}

void NetRequests::Sync(std::span<const BallState> balls, int camp, int shootId, int foul) {
  SendAsPlayer<CCSyncRequest>([&](auto& message) {
    auto& data = *message.mutable_data();
    // Fills the whole data from a move that has only balls. This must come first, because Fill
    // writes -1 into the camp, the shot's id and the foul, which the lines below then replace. The
    // count of potted balls stays -1.
    Fill(data, {.balls = balls}, IsView2D());
    data.set_camp(camp);
    data.set_shootid(shootId);
    data.set_foul(foul);
  });
}

void NetRequests::ChatRequest(int id, int packId) {
  // With an invalid version the chat message is dropped, and the caller gets no sign of it.
  if (!VersionMgr::CheckVersionVaild()) return;
  Send<CCChatRequest>([&](auto& message) {
    message.set_id(id);
    message.set_pack_id(packId);
  });
}

void NetRequests::Pvp(int type, const PvpMove& move) {
  SendAsPlayer<CCPVPRequest>([&](auto& message) {
    message.set_oppo_id(Data().poolData.GetOppoData().id);
    message.set_type(type);
    message.set_round_state(move.round_state);
    Fill(*message.mutable_data(), move, IsView2D());
  });
}

// For events that carry a single number. Depending on the type, the value goes into one field:
// with TYPE_CHANGESTICK and 3, `stickindex` becomes 3 and `targetpocketid` stays unset. For other
// types the value isn't sent.
void NetRequests::Pvp(int type, int value, bool isAI) {
  const auto& oppoId = Data().poolData.GetOppoData().id;
  if (NetUtils::isNull(oppoId)) return;
  SendAsPlayer<CCPVPRequest>([&](auto& message) {
    message.set_oppo_id(oppoId);
    message.set_type(type);
    auto& data = *message.mutable_data();
    data.set_isai(isAI);
    if (type == Var::TYPE_PICKPOCKET_END) data.set_targetpocketid(value);
    if (type == Var::TYPE_CHANGESTICK) data.set_stickindex(value);
  });
}

// ---- players

void NetRequests::GetPlayerData(const std::string& id, int type, const std::string& name) {
  if (NetUtils::isNull(id)) return;
  const int number = Send<CCGetPlayerDataRequeset>([&](auto& message) {
    message.set_user_id(id);
    message.set_type(type);
    message.set_name(name);
  });
  // Only the latest request for the player's own record counts for ConfirmChoices. If two are
  // under way, the answer to the first confirms nothing, but the second covers the same choices.
  // Requests for other players must not change this number.
  if (type == kSelf) lastRecordRequest_ = number;
}

void NetRequests::RefreshPlayerData() {
  if (!Data().netData.LoginSuccess()) return;
  GetPlayerData(PlayerId(), kSelf, Data().playerData.name);
  GetActivityReqeust();
}

void NetRequests::OnlineRequest() {
  SendAsPlayer<CCOnLineRequest>([](auto&) {});
}

// The message has a `user_id`, but the setter fills it, since SendChoice doesn't. The name is
// captured by value for the later write to the record.
void NetRequests::ChangeNameRequest(const std::string& name) {
  SendChoice<CCChangeUserNameRequest>(
      [&](auto& message) {
        message.set_user_id(PlayerId());
        message.set_user_name(name);
      },
      [name] { Data().playerData.name = name; });
}

// The avatar, the cue and the table share one message type, so each passes its own code. The code
// also tells the server's answer nothing about the others and is the key of the noted choices:
// with a common code, a new cue would replace an unconfirmed avatar.
void NetRequests::ChangeIconRequest(int iconId) {
  SendChoice<CCUpdatePlayerRequest>(
      SelectItem(iconId), [iconId] { Data().playerData.avatar_id = iconId; },
      ApiCode::API_CHANGE_ICON_REQUEST);
}

void NetRequests::ChangeCue(int index) {
  SendChoice<CCUpdatePlayerRequest>(
      SelectItem(index), [index] { Data().playerData.cue_id = index; }, ApiCode::API_CHANGE_CUE_REQUEST);
}

void NetRequests::ChangeTable(int index) {
  SendChoice<CCUpdatePlayerRequest>(
      SelectItem(index), [index] { Data().playerData.table_id = index; }, ApiCode::API_CHANGE_TABLE_REQUEST);
}

// Only the avatar frame is a choice that is noted and sent again. Other types are sent once.
void NetRequests::ComUpdateRequest(int type, int value) {
  const auto set = [&](auto& message) {
    message.set_type(type);
    message.set_value(value);
  };
  if (type == Var::COM_REQUEST_TYPE_UPDATE_ICON_FRAME)
    SendChoice<CCComUpdateRequest>(set, [value] { Data().playerData.AvatarFrameId = value; });
  else
    Send<CCComUpdateRequest>(set);
}

// Sends both friend options together, so the latest request replaces earlier ones completely.
// Without a login it only sets a flag, and ResendChoices calls this method again later. The
// options are then read at that time, so several changes made offline lead to one request.
void NetRequests::ChangeSetting() {
  const bool isLoggedIn = Data().netData.LoginSuccess();
  Data().settingData.friendOptionsUnsaid = !isLoggedIn;
  if (!isLoggedIn) {
    // The next login sends the options. Until then, no older, unconfirmed choice may overwrite them.
    unconfirmedChoices_.erase(CodeOf<CCUpdateSettingRequest>);
    return;
  }
  // Copies, because the function that writes the options back runs later, when a record from the
  // server may have changed the settings.
  const bool allowsAdding = Data().settingData.AllowAddAsFriend,
             showsStatus = Data().settingData.ShowOnlineStatusToFriends;
  SendChoice<CCUpdateSettingRequest>(
      [=](auto& message) {
        message.set_id(PlayerId());
        message.mutable_data()->set_accept_add_friend(allowsAdding);
        message.mutable_data()->set_show_status_to_friend(showsStatus);
      },
      [=] {
        Data().settingData.AllowAddAsFriend = allowsAdding;
        Data().settingData.ShowOnlineStatusToFriends = showsStatus;
      });
}

// ---- what the player owns

void NetRequests::BuyItem(int id, int type, int num, const std::string& package_name,
                          const std::string& product_id, const std::string& token, const std::string& payload,
                          bool isBackground) {
  SendAsPlayer<CCBuyItemRequest>([&](auto& message) {
    message.set_id(id);
    message.set_type(type);
    message.set_num(num);
    message.set_package_name(package_name);
    message.set_product_id(product_id);
    message.set_token(token);
    message.set_payload(payload);
    message.set_is_background(isBackground);
  });
}

void NetRequests::OpenBox(int id) {
  SendAsPlayer<CCOpenBoxRequest>([&](auto& message) { message.set_box_id(id); });
}

void NetRequests::ComposeCue(int id) {
  SendAsPlayer<CCComposeCueRequest>([&](auto& message) { message.set_cue_id(id); });
}

void NetRequests::CueChargeRequest(int cueId, int operateType) {
  Send<CCCueChargeRequest>([&](auto& message) {
    message.set_cueid(cueId);
    message.set_operate_type(operateType);
  });
}

void NetRequests::UpgradeCueRequest(int cueId) {
  Send<CCUpgradeCueRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    message.set_cue_id(cueId);
  });
}

// Without a bet the field stays unset, which differs from sending a bet of 0. Returns 0 if nothing
// was sent.
int NetRequests::SpinRequest(int type, std::optional<int> bet) {
  return SendAsPlayer<CCSpinRequest>([&](auto& message) {
    message.set_type(type);
    if (bet) message.set_bet(*bet);
  });
}

void NetRequests::ChangeSpinBetRequest(int type, int bet) {
  SendAsPlayer<CCSpinChangeBetRequest>([&](auto& message) {
    message.set_type(type);
    message.set_bet(bet);
  });
}

void NetRequests::SpinGetBonusRequest(int type) {
  SendAsPlayer<CCSpinGetBonusReqeust>([&](auto& message) { message.set_type(type); });
}

// ---- rewards and offers

void NetRequests::GetRewardRequest(int type, int id) {
  SendAsPlayer<CCGetRewardReqest>([&](auto& message) {
    message.set_type(type);
    message.set_id(id);
  });
}

namespace {
// Serves two message types that have the same fields but no common base here. The player's id is
// already set by SendAsPlayer.
template <class M>
void FillTask(M& message, int id, int num, int state, int type) {
  message.mutable_item()->set_id(id);
  message.mutable_item()->set_num(num);
  message.mutable_item()->set_state(state);
  message.set_type(type);
}
}  // namespace

void NetRequests::UploadTaskData(int id, int num, int state, int type) {
  SendAsPlayer<CCUploadTaskDataRequest>([&](auto& message) { FillTask(message, id, num, state, type); });
}

void NetRequests::GetTaskReward(int id, int num, int state, int type) {
  SendAsPlayer<CCGetTaskRewardRequest>([&](auto& message) { FillTask(message, id, num, state, type); });
}

void NetRequests::GetPromotionReqeust() {
  Send<CCPromotionRequest>([](auto& message) { message.set_state(-1); });
}

void NetRequests::GetVideoDataRequest() {
  Send<CCGetVideoDataRequest>([](auto& message) { message.set_id(PlayerId()); });
}

void NetRequests::GetPiggyStateRequest() {
  Send<CCGetPiggyStateRequest>([](auto& message) { message.set_uid(PlayerId()); });
}

void NetRequests::VipDataTransferedShownRequest() {
  Send<CCVipTransferShowOverRequest>([](auto& message) { message.set_id(PlayerId()); });
}

void NetRequests::LimitedTimeRestartRequest() {
  Send<CCLimitedTimeRestartRequest>([](auto& message) { message.set_id(0); });
}

void NetRequests::RankRequest() {
  SendAsPlayer<CCRankRequset>([](auto&) {});
}

void NetRequests::WeekRankRewardRequest(int type) {
  SendAsPlayer<CCGetWeekRankRewardRequest>([&](auto& message) { message.set_type(type); });
}

// ---- the account

void NetRequests::LoginSuccessRequest(const std::string& clientVersion) {
  Send<CCLoginSuccessRequest>([&](auto& message) { message.set_client_version(clientVersion); });
}

void NetRequests::UpdateIpRequest() {
  Send<CCUpdateIpRequest>([](auto& message) {
    message.set_ip(Platform::IP);
    message.set_type(0);
  });
}

void NetRequests::CheckFreezeRequest() {
  Send<CCCheckAccountFreezeRequest>([](auto& message) { message.set_uid(PlayerId()); });
}

void NetRequests::FacebookLink(const std::string& facebookId, const std::string& facebookToken) {
  Send<CCFacebookLinkRequest>([&](auto& message) {
    message.set_facebook_id(facebookId);
    message.set_facebook_token(facebookToken);
  });
}

void NetRequests::FacebookUnlink(const std::string& facebookId, const std::string& facebookToken) {
  Send<CCFacebookUnlinkRequest>([&](auto& message) {
    message.set_facebook_id(facebookId);
    message.set_facebook_token(facebookToken);
  });
}

// Only one callback is kept: a second call replaces the first one's, even if that request is still
// waiting for its answer.
void NetRequests::DeleteAccountRequest(std::function<void(int)> callback) {
  Send<CCDeleteAccountRequest>([](auto& message) { message.set_id(PlayerId()); });
  deleteAccountCallback = std::move(callback);
}

void NetRequests::SupportReqeust(const std::string& emailAddr, const std::string& title,
                                 const std::string& content) {
  Send<CCSupportRequest>([&](auto& message) {
    message.set_email_addr(emailAddr);
    message.set_title(title);
    message.set_content(content);
  });
}

void NetRequests::EvaluatePlayerRequest(const std::string& oppoId, int type, int subType,
                                        const std::string& dsp) {
  Send<CCEvaluatePlayerRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    message.set_tgt_id(oppoId);
    message.set_type(type);
    message.set_sub_type(subType);
    message.set_des(dsp);
  });
}

void NetRequests::GetCreditRequest() {
  Send<CCGetCreditRequest>([](auto& message) { message.set_uid(PlayerId()); });
}

// ---- mail and friends

void NetRequests::GetMailsRequest() {
  Send<CCGetMailsRequest>([](auto& message) { message.set_user_id(PlayerId()); });
}

void NetRequests::HandleMailsRequest(int type, const std::vector<int64_t>& times) {
  Send<CCHandleMailsRequest>([&](auto& message) {
    message.set_user_id(PlayerId());
    for (const int64_t time : times) message.add_times(time);
    message.set_type(type);
  });
}

void NetRequests::GetFriendsRequest(int type, const std::vector<ThirdPlatformFriendItem>& items) {
  Send<CCGetFriendsRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    // The server's time when the message is built. FriendChatRequest fills its `t_id` with the
    // caller's time instead, so repeating a chat message with the same time keeps the same value.
    message.set_t_id(TimeUtil::CurrentTimeMills_Server());
    message.set_type(type);
    for (const auto& item : items) {
      auto& added = *message.add_items();
      added.set_id(item.id);
      added.set_name(item.name);
    }
  });
}

void NetRequests::HandleFriendsRequest(int type, const std::vector<std::string>& friendIds) {
  Send<CCHandleFriendsRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    message.set_type(type);
    FillTexts(message.mutable_friend_ids(), friendIds);
  });
}

void NetRequests::UpdateFriendInfosRequest(const std::string& friendId,
                                           const std::vector<ComHandleRequestItem>& items) {
  Send<CCUpdateFriendInfosRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    message.set_friend_id(friendId);
    for (const auto& item : items) {
      auto& added = *message.add_items();
      added.set_target_id(item.target_id);
      added.set_type(item.type);
      added.set_value(item.value);
    }
  });
}

void NetRequests::SearchPlayersRequest(const SearchCondition& condition) {
  Send<CCSearchPlayersRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    auto& wanted = *message.mutable_condition();
    wanted.set_type(condition.type);
    wanted.set_value1(condition.value1);
    wanted.set_value2(condition.value2);
    wanted.set_expression_type(condition.expressionType);
  });
}

void NetRequests::GetFriendAddRequestsRequest() {
  Send<CCGetFriendAddRequestsRequest>([](auto& message) { message.set_uid(PlayerId()); });
}

void NetRequests::HandleFriendAddRequestsRequest(int type, const std::vector<std::string>& ids) {
  Send<CCHandleFriendAddRequestsRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    message.set_type(type);
    FillTexts(message.mutable_request_ids(), ids);
  });
}

void NetRequests::GetFriendsChatMessageRequest(const std::vector<std::string>& friendIds) {
  Send<CCGetFriendsChatMessageRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    FillTexts(message.mutable_friend_ids(), friendIds);
  });
}

void NetRequests::FriendChatRequest(const std::string& friendId, const std::string& content, int64_t saidAt) {
  Send<CCFriendsChatRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    message.set_content(content);
    message.set_friend_id(friendId);
    message.set_t_id(saidAt);
  });
}

void NetRequests::FriendMatchRequest_Request(const std::string& friendId, int contestType) {
  Send<CCFriendMatchRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    message.set_friend_id(friendId);
    message.set_contest_type(contestType);
  });
}

void NetRequests::FriendMatchResponse_Request(const std::string& friendId, int contestType, int result) {
  Send<CCFriendMatchResponse>([&](auto& message) {
    message.set_result(result);
    message.set_friend_id(friendId);
    message.set_contest_type(contestType);
  });
}

// ---- activities

void NetRequests::GetActivityReqeust() {
  Send<CCGetActivityReqeust>([](auto& message) {
    message.set_uid(PlayerId());
    message.set_reload(false);
  });
}

// Both lists are copied in their order and independently of each other. Their lengths are not
// compared here, so a caller that means them as pairs must keep them equally long.
void NetRequests::HandleActivityContentRequest(int type, int activityId, const std::vector<int>& targetIds,
                                               const std::vector<int>& progressAdds) {
  Send<CCHandleActivityContentRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    message.set_activity_id(activityId);
    message.set_type(type);
    for (const int id : targetIds) message.add_target_ids(id);
    for (const int progress : progressAdds) message.add_progress_adds(progress);
  });
}

void NetRequests::HandleActivityExchangeRequest(int activityId, int targetId) {
  Send<CCHandleActivityExchangeRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    message.set_activity_id(activityId);
    message.set_target_id(targetId);
  });
}

void NetRequests::GetHamperRequest(int type, int activityId) {
  Send<CCGetHamperRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    message.set_type(type);
    message.set_activity_id(activityId);
  });
}

void NetRequests::HandleHamperRequest(int type, int activityId, int open_target_id) {
  Send<CCHandleHamperRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    message.set_type(type);
    message.set_target(open_target_id);
    message.set_activity_id(activityId);
  });
}

int NetRequests::OpenActivityBoxRequest(int activityId, int boxId) {
  return Send<CCOpenActivityBoxRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    message.set_activity_id(activityId);
    message.set_box_id(boxId);
  });
}

// An empty span still sends a request, with no items. The returned number lets the caller
// recognise the answer.
int NetRequests::ActivityGoodsDealRequest(int activityId, std::span<const ActivityGoodsDealItem> dealItems) {
  return Send<CCActivityGoodsDealRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    message.set_activity_id(activityId);
    for (const auto& item : dealItems) {
      auto& added = *message.add_items();
      added.set_id(item.id);
      added.set_num(item.num);
    }
  });
}

// Always concerns the activity kEventCentre, as does RefreshComDailyActContentReqeust, so callers
// don't pass an activity.
void NetRequests::HandleComActShowDataReqeust(int handleType) {
  Send<CCHandleComActShowDataRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    message.set_activity_id(kEventCentre);
    message.set_type_id(0);
    message.set_handle_type(handleType);
  });
}

void NetRequests::RefreshComDailyActContentReqeust(int contentId) {
  Send<CCRefreshComDailyActContentRequest>([&](auto& message) {
    message.set_uid(PlayerId());
    message.set_activity_id(kEventCentre);
    message.set_content_id(contentId);
  });
}
