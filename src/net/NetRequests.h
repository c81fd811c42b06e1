#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "data/match/ShootData.h"
#include "engine/base/Ref.h"
#include "proto/CodeOf.h"

/// A friend on another platform.
struct ThirdPlatformFriendItem {
  std::string id, name;
};
/// One change of a friend's entry, such as the alias.
struct ComHandleRequestItem {
  std::string target_id;
  int type = 0;  ///< Var::UPDATE_FRIEND_INFO_TYPE_ALIAS
  std::string value;
};
/// Which players to search for.
struct SearchCondition {
  int type = 0;  ///< Var::SEARCH_TYPE_...
  std::string value1, value2;
  int expressionType = 0;  ///< Var::EXPRESSION_TYPE_...
};
/// An amount of an activity's goods, to buy or sell.
struct ActivityGoodsDealItem {
  int id = 0, num = 0;
};
/// What the opponent sees of the player's aim. -1: no value.
struct PvpMove {
  int round_state = -1;
  float aimPx = -1, aimPy = -1, strength = -1, aimAngle = -1;
  std::span<const BallState> balls;
  float idealPitch = -1, idealYaw = -1;  ///< of the 3D view
  bool isAI = false;
};

/// All requests to the server. Each operation queues its message and returns. Without a connection the
/// messages wait, and the next connection sends them first. The answer, if there is one, goes to the handlers
/// in `NetMgr::messages`. The files of src/proto explain codes and values. Some operations send nothing while
/// the player has no account.
class NetRequests : public Alive {
 public:
  // ---- finding a match
  void Match();  ///< searches for an opponent in the mode of PoolData
  void MatchQuit();
  void MatchConfirmRequest(int contestType);
  void QuitRoomRequest(int contestType);
  /// Requests the number of players in each mode. Returns the request's number.
  int RoomMgrStateRequest();
  void Rematch();
  void AcceptChallenge(bool is_accept);  ///< answers the opponent's request for a rematch

  // ---- a match: the rounds
  void RoundPrepareRequest();
  /// `strength` in mm/s, `aimAngle` in degrees, `targetPocketId` -1 when none is called.
  void NewShootRequest(int cueId, float aimAngle, float aimPx, float aimPy, float strength,
                       std::span<const BallState> balls, int targetPocketId, bool isAi);
  void RoundResultRequest(const CCRoundResultStatus& result);
  void Leave(int type);  ///< `type` is always Var::LEAVE_IN_GAME
  void Camp(int camp);   ///< call when the players' groups, solids and stripes, are decided
  /// Not used.
  void Sync(std::span<const BallState> balls, int camp, int shootId, int foul);
  void ChatRequest(int id, int packId);

  // ---- a match: what the opponent sees; `type` is a Var::TYPE_..., from TYPE_ADJUST_ANGLE on
  void Pvp(int type, const PvpMove& move);
  /// `value`: the pocket of TYPE_PICKPOCKET_END, the cue of TYPE_CHANGESTICK.
  void Pvp(int type, int value, bool isAI);

  // ---- players
  /// Requests a player's record. `type` says whose: one of these constants.
  static constexpr int kSelf = 0, kOpponent = 1, kOther = 2;
  void GetPlayerData(const std::string& id, int type, const std::string& name);
  /// Requests the player's record and the activities again. Call when an answer has not arrived: the server
  /// may have carried out the request. Does nothing without a login, because the next login requests both.
  void RefreshPlayerData();
  void OnlineRequest();
  void ChangeNameRequest(const std::string& name);
  void ChangeIconRequest(int iconId);
  void ChangeCue(int index);
  void ChangeTable(int index);
  void ComUpdateRequest(int type, int value);  ///< Var::COM_REQUEST_TYPE_...
  void ChangeSetting();                        ///< sends the friend options of SettingData

  // ---- what the player owns; the shops use DealMgr instead
  void BuyItem(int id, int type, int num, const std::string& package_name, const std::string& product_id,
               const std::string& token, const std::string& payload, bool isBackground = false);
  void OpenBox(int id);
  void ComposeCue(int id);
  void CueChargeRequest(int cueId, int operateType);
  void UpgradeCueRequest(int cueId);
  int SpinRequest(int type, std::optional<int> bet = {});  ///< Var::SPIN_TYPE_...
  void ChangeSpinBetRequest(int type, int bet);
  void SpinGetBonusRequest(int type);

  // ---- rewards and offers
  void GetRewardRequest(int type, int id);                    ///< Var::REWARD_TYPE_...
  void UploadTaskData(int id, int num, int state, int type);  ///< Var::TASK_TYPE_...
  void GetTaskReward(int id, int num, int state, int type);
  void GetPromotionReqeust();
  void GetVideoDataRequest();
  void GetPiggyStateRequest();
  void VipDataTransferedShownRequest();
  void LimitedTimeRestartRequest();
  void RankRequest();
  void WeekRankRewardRequest(int type);  ///< Var::TYPE_WORLD, TYPE_REGION, TYPE_LEAGUE_LV

  // ---- the account
  void LoginSuccessRequest(const std::string& clientVersion);
  void UpdateIpRequest();
  void CheckFreezeRequest();
  void FacebookLink(const std::string& facebookId, const std::string& facebookToken);
  void FacebookUnlink(const std::string& facebookId, const std::string& facebookToken);
  /// The callback gets the answer's result; 0: the account is deleted. Another call replaces the callback.
  void DeleteAccountRequest(std::function<void(int)> deleteAccountCallback);
  void SupportReqeust(const std::string& emailAddr, const std::string& title, const std::string& content);
  void EvaluatePlayerRequest(const std::string& oppoId, int type, int subType, const std::string& dsp);
  void GetCreditRequest();

  // ---- mail and friends
  void GetMailsRequest();
  void HandleMailsRequest(int type, const std::vector<int64_t>& times);  ///< Var::HANDLE_MAILS_TYPE_...
  /// `type`: Var::FRIENDS_TYPE_...
  void GetFriendsRequest(int type, const std::vector<ThirdPlatformFriendItem>& items = {});
  /// `type`: Var::HANDLE_FRIEND_TYPE_...
  void HandleFriendsRequest(int type, const std::vector<std::string>& friendIds);
  void UpdateFriendInfosRequest(const std::string& friendId, const std::vector<ComHandleRequestItem>& items);
  void SearchPlayersRequest(const SearchCondition& condition);
  void GetFriendAddRequestsRequest();
  /// `type`: Var::HANDLE_FRIEND_ADD_...
  void HandleFriendAddRequestsRequest(int type, const std::vector<std::string>& ids);
  void GetFriendsChatMessageRequest(const std::vector<std::string>& friendIds);
  /// `saidAt`: when the player wrote the message, in ms. If the answer is lost, the message is sent again
  /// with the same time, so that the server recognises it.
  void FriendChatRequest(const std::string& friendId, const std::string& content, int64_t saidAt);
  void FriendMatchRequest_Request(const std::string& friendId, int contestType);
  /// `result`: Var::FRIEND_MATCH_RESULT_...
  void FriendMatchResponse_Request(const std::string& friendId, int contestType, int result);

  // ---- activities
  void GetActivityReqeust();
  void HandleActivityContentRequest(int type, int activityId, const std::vector<int>& targetIds,
                                    const std::vector<int>& progressAdds = {});
  void HandleActivityExchangeRequest(int activityId, int targetId);
  void GetHamperRequest(int type, int activityId);  ///< Var::GET_HAMPER_TYPE_...
  /// `type`: Var::HANDLE_HAMPER_TYPE_...
  void HandleHamperRequest(int type, int activityId, int open_target_id = -1);
  int OpenActivityBoxRequest(int activityId, int boxId);
  int ActivityGoodsDealRequest(int activityId, std::span<const ActivityGoodsDealItem> dealItems);
  void HandleComActShowDataReqeust(int handleType);
  void RefreshComDailyActContentReqeust(int contentId);

  // ---- choices of the player: name, avatar, cue and others. Most of these requests have no answer. So each
  // choice counts as unconfirmed until a record arrives that was requested after it.

  /// Lets the next login send the newest choices again, however late it is. Call when the connection is lost,
  /// because these choices may be lost, too.
  void KeepLostChoices();
  /// Sends the last choices again. Call after each login: a choice made without a connection, or just before
  /// the connection broke, may never have arrived.
  void ResendChoices();
  /// Writes the unconfirmed choices into the player's record again. Call when a record has arrived, because
  /// it may be older than the choices. `request`: number of the request that the record answers; 0: unknown.
  /// If the record is out of date, requests it again.
  void KeepChoicesInRecord(int request);
  /// Confirms the choices that were sent before the player's record was requested. Call when the record has
  /// arrived as the answer to `request`.
  void ConfirmChoices(int request);

  /// Queues a message and returns the request's number. Later requests have higher numbers. `transaction_id`:
  /// the time sent with the message, in ms.
  virtual int Request(int64_t transaction_id, int api, std::string body) = 0;

  /// Returns whether the match shows the view from above. The opponent's game shows the same view. Set by the
  /// match.
  std::function<bool()> IsView2D = [] { return true; };

 protected:
  std::function<void(int)> deleteAccountCallback;

 private:
  /// Sends a message of type M, which `set` fills. Returns the request's number.
  template <class M, class Setter>
  int Send(Setter&& set, int api = CodeOf<M>);
  /// The same with the player's `user_id`. Sends nothing without an account, and returns 0.
  template <class M, class Setter>
  int SendAsPlayer(Setter&& set, int api = CodeOf<M>);
  /// Sends a choice of the player. `writeToRecord` writes it into the local record, see KeepChoicesInRecord.
  template <class M, class Setter>
  void SendChoice(Setter&& set, std::function<void()> writeToRecord, int api = CodeOf<M>);

  struct Choice {
    std::function<void()> writeToRecord;
    int request = 0;  ///< number of the request that sent the choice
  };
  std::map<int, Choice> unconfirmedChoices_;  ///< by the request's code
  int lastRecordRequest_ = 0;                 ///< number of the last request for the player's record
  int newestRecordAnswer_ = 0;  ///< highest number of a request whose answer contained the record
};
