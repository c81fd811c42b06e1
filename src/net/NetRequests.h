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

/// A friend as another platform knows them.
struct ThirdPlatformFriendItem {
  std::string id, name;
};
/// One change of a friend's entry, such as the alias.
struct ComHandleRequestItem {
  std::string target_id;
  int type = 0;  ///< Var::UPDATE_FRIEND_INFO_TYPE_ALIAS
  std::string value;
};
/// Whom to look for among all players.
struct SearchCondition {
  int type = 0;  ///< Var::SEARCH_TYPE_...
  std::string value1, value2;
  int expressionType = 0;  ///< Var::EXPRESSION_TYPE_...
};
/// So many of one good, to be traded in an activity.
struct ActivityGoodsDealItem {
  int id = 0, num = 0;
};
/// What a hand does at the table, for the opponent's eyes. -1: nothing is said of it.
struct PvpMove {
  int round_state = -1;
  float aimPx = -1, aimPy = -1, strength = -1, aimAngle = -1;
  std::span<const BallState> balls;
  float idealPitch = -1, idealYaw = -1;  ///< of the 3D view
  bool isAI = false;
};

/// All that the game can ask the server for. Each operation queues its message and returns; while there is no
/// connection the messages wait and go out first after the next one. An answer, if any, comes later and goes
/// to whoever registered for its code (see `NetMgr::messages`); the codes and the meaning of all values stand
/// in the files of src/proto. Most operations ask nothing while the player has no account.
class NetRequests : public Alive {
 public:
  // ---- finding a match
  void Match();  ///< in the mode of PoolData
  void MatchQuit();
  void MatchConfirmRequest(int contestType);
  void QuitRoomRequest(int contestType);
  int RoomMgrStateRequest();  ///< as `Request` says
  void Rematch();
  void AcceptChallenge(bool is_accept);  ///< the opponent's wish for a rematch

  // ---- a match: the rounds
  void RoundPrepareRequest();
  /// `strength` in mm/s, `aimAngle` in degrees, `targetPocketId` -1 when none is called.
  void NewShootRequest(int cueId, float aimAngle, float aimPx, float aimPy, float strength,
                       std::span<const BallState> balls, int targetPocketId, bool isAi);
  void RoundResultRequest(const CCRoundResultStatus& result);
  void Leave(int type);  ///< 1: during the match
  void Camp(int camp);
  void Sync(std::span<const BallState> balls, int camp, int shootId, int foul);
  void ChatRequest(int id, int packId);

  // ---- a match: what the opponent sees; `type` is a Var::TYPE_..., from TYPE_ADJUST_ANGLE on
  void Pvp(int type, const PvpMove& move);
  /// `value`: the pocket of TYPE_PICKPOCKET_END, the cue of TYPE_CHANGESTICK.
  void Pvp(int type, int value, bool isAI);

  // ---- players
  /// Type 0 self, 1 opponent, 2 other.
  void GetPlayerData(const std::string& id, int type, const std::string& name);
  /// For the own record and the festivals', when an answer doesn't come: it may have been paid for, and done.
  /// Without a login nothing happens: the next one brings it.
  void LookAgain();
  void OnlineRequest();
  void ChangeNameRequest(const std::string& name);
  void ChangeIconRequest(int iconId);
  void ChangeCue(int index);
  void ChangeTable(int index);
  void ComUpdateRequest(int type, int value);  ///< Var::COM_REQUEST_TYPE_...
  void ChangeSetting();                        ///< what friends may do, from SettingData

  // ---- what the player owns; the shops go through DealMgr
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
  /// The callback gets the answer's result, 0 when the account is gone. A second call replaces the first
  /// one's.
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
  /// `saidAt`: ms. A line whose answer was lost is said again with its time: by that the server knows it.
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

  /// What the player has chosen gets no answer: a name, a face, a cue. Said without a line, or into one that
  /// was dead already, it is said again after the next login.
  void ChooseAgain();
  /// A record that was on its way while the player chose lacks the choice: that holds, and the record is
  /// asked for once more. So it is when a later request's answer was faster than this one's, `answered`.
  void CheckRecord(int answered);
  void HearChoices(int asked);  ///< the record that this request has asked for is here

  /// Queues one message. `transaction_id` is the time that the frame carries, ms. Returns the request's
  /// number: a later one has a higher one.
  virtual int Request(int64_t transaction_id, int api, std::string body) = 0;

  /// Which view the match shows, for the opponent; the match fills it in.
  std::function<bool()> IsView2D = [] { return true; };

 protected:
  std::function<void(int)> deleteAccountCallback;

 private:
  template <class M, class Setter>
  int Ask(Setter&& set, int api = CodeOf<M>);
  template <class M, class Setter>
  int AskAsPlayer(Setter&& set, int api = CodeOf<M>);
  /// `keep` puts the choice into the own record.
  template <class M, class Setter>
  void Choose(Setter&& set, std::function<void()> keep, int api = CodeOf<M>);

  struct Choice {
    std::function<void()> keep;
    int number = 0;  ///< of its request
  };
  std::map<int, Choice> chosen_;  ///< by code; the server's records may still lack it
  int recordAsked_ = 0;           ///< the last request for the own record
  int recordHeard_ = 0;           ///< the last request whose answer has brought one
};
