#pragma once
#include <memory>
#include <optional>

#include "core/base/Notice.h"
#include "core/state/StateMachine.h"
#include "core/time/DelayEventManager.h"
#include "core/time/SimpleTimer.h"
#include "core/time/TimeUtil.h"
#include "core/values/Var.h"
#include "data/NetData.h"
#include "net/MessageTable.h"
#include "net/NetQualityMgrByHeartbeat.h"
#include "net/NetRequests.h"
#include "net/NetSocketMgr.h"
#include "net/NetState.h"
#include "proto/login.fwd.h"
#include "proto/shared.fwd.h"

class NetAnswers;
class NetLogin;

/// The connection to the game server: connects, logs in, keeps the connection alive and restores it, sends
/// requests and passes the answers on. Without a server address the game stays offline, and everything here
/// can still be called. Main thread only.
///   NetMgr::Instance().OpenBox(3);
class NetMgr : public NetRequests {
 public:
  static NetMgr& Instance();

  /// The handlers of the server's messages. A screen registers its handlers when it starts; they end with the
  /// screen.
  MessageTable messages;

  // ---- for the game manager
  void Init();    ///< once, at start-up
  void Update();  ///< each step
  /// Pause in each step while the game is connected or connects. It gives the server time to answer a game
  /// that runs faster than real time.
  int pausePerStepMs = 0;
  void SetNetMsgCallback_LoadingScene() { messages.SetScene(NetScene::Loading); }
  void SetNetMsgCallback_MenuScene() { messages.SetScene(NetScene::Menu); }
  void SetNetMsgCallback_PlayScene() { messages.SetScene(NetScene::Play); }
  void Close();  ///< at the end of the program

  // ---- connecting
  /// The name that the server's certificate must contain; empty: the host that the game connects to.
  std::string HOST;
  using ConnectedCallback = std::function<void(const std::shared_ptr<const CCLoginResponseOther>&)>;
  using NetState_Callback = std::function<void()>;
  /// Connects once and then logs in. Does nothing while an attempt runs. On an existing connection it only
  /// logs in, and only if there is a callback. The callback runs after the tables are downloaded and gets the
  /// `other` part of the login's answer, or null when the server refuses the account. With a callback, the
  /// login does nothing else. The menu then logs in again, which also gives rewards and refreshes the game.
  void Connect(ConnectedCallback callback = {});
  /// Drops the callback of Connect. Call when the loading screen has ended or gone offline.
  void DropConnectedCallback() { connectedCallback = {}; }
  /// Connects and logs in with retries, behind the connecting overlay. At the end it runs the callback or
  /// opens the connect dialog.
  void StartLogin(NetState_Callback callback);
  void StartReconnect(bool inPvp, NetState_Callback callback);  ///< `inPvp`: during an online match
  void StopReconnect();  ///< cancels the login or reconnect that is running
  void Disconnect();     ///< closes the connection and drops its messages that are not handled yet
  /// Returns whether a login or reconnect is running.
  bool IsNetState_Handling() const { return m_NetStateMachine.CurState(); }
  /// Sends the login request, unless the server is still answering the last one. If that answer is overdue,
  /// or if a match has begun or ended since the request, connects again first.
  void Login();

  bool IsConnected();  ///< checks now; without a connection, also resets the login state
  bool M_IsConnected() const { return m_IsConnected; }  ///< result of the last check, at most a second old
  bool IsLoginSuccessed() const;
  bool CheckLogined() const { return IsLoginSuccessed(); }
  bool CheckNetConnect() const;  ///< checks only the socket
  /// The number of the current connection; each new connection has a new number. While it stays the same, as
  /// during a video ad, answers to older requests still arrive, even after a new login.
  int ConnectionId() const { return m_Attempt; }
  const char* GetDisConnectReason() const;
  bool IsAccountRefused() const { return m_Refused; }  ///< the server does not accept this account
  NetQualityMgrByHeartbeat& M_NetQualityMgr() { return m_NetQualityMgr; }
  void HeartbeatRequest();

  // ---- state of the login and of the match's synchronisation
  void LoginSuccess();
  void LoginFailed();
  void StartSyncData();
  void SyncSuccess();
  void SyncFaild();
  /// The answer to the loading screen's login, which that screen stores for the menu's login.
  std::shared_ptr<const CCLoginResponseOther> FirstLoginOtherInfo;
  std::shared_ptr<const CCLoginResponseOther> loginOtherInfo;  ///< the answer to the last login

  /// Called after each login. If the player has logged in to Facebook meanwhile, links the account and
  /// returns true. The login's rewards then wait for the next login.
  std::function<bool()> CheckFacebookLoginedAfterLogin = [] { return false; };

  bool IsFreezed = false;     ///< the server has frozen the account
  DateTime CancelFreezeTime;  ///< end of the freeze, local time

  /// Starts the next round of the tournament if its opponent has been found already. Call when the bracket
  /// opens.
  void StartNextRound();

  /// Sends a request, with two exceptions. While a purchase or a reward waits for its answer, an identical
  /// request isn't sent, and this returns the number of the first. And a search for a match may have to wait,
  /// see HoldNextSearch; this then returns 0.
  int Request(int64_t transaction_id, int api, std::string body) override;
  Notice<int> onRequest;  ///< the code of each request that goes out

  /// Returns whether the device has a network at all. Always true on a desktop.
  std::function<bool()> IsNetAvailable = [] { return true; };

  // ---- notices for the UI
  Notice<const std::string&> onConnecting;  ///< show the connecting overlay with this text; block input
  Notice<> onOfferOffline;                  ///< connecting takes long: offer to play offline
  Notice<> onConnectingEnded;               ///< hide the overlay at once; allow input again
  /// The menu's login or reconnect has failed: open the connect dialog with this text, "try again" and
  /// "offline".
  Notice<const std::string&> onLoginFailed, onReconnectFailed;
  Notice<> onOfflineConnectFailed;  ///< the same while the player plays offline: no dialog
  Notice<> onMatchReconnectFailed;  ///< the same during an online match, which has its own dialog
  Notice<> onFirstLoginSuccess;     ///< the menu's login is complete: run the menu's checks
  Notice<> onDisConnect;            ///< once for each loss of the connection
  Notice<> onPlayerUpdated;         ///< an answer has changed the player's record: refresh the menu
  Notice<> onRefreshAfterLogin;  ///< a login may have changed everything: refresh all, reset the root panels
  Notice<> onForcedExit;         ///< the server ends the program
  struct UpdateDialog {
    bool hasImage = false;
    bool showsNews = false;  ///< false: it asks the player to update the game
  };
  Notice<const UpdateDialog&> onShowUpdate;  ///< open the update dialog
  enum class LoginBonus { ClientUpgrade, EndedMatch, ServerUpgrade };
  Notice<LoginBonus, const CCBonus&> onLoginBonus;  ///< the login's answer contains a reward
  /// Arguments: title, text, button.
  Notice<const std::string&, const std::string&, const std::string&> onShowMessageBox;
  Notice<const std::string&, const std::string&> onGlobalNotice;  ///< title, text
  /// The search has ended. NetData::matchState says whether an opponent was found. If so, PoolData
  /// describes the new match.
  Notice<> onMatchFound;
  Notice<> onResumeGame;  ///< the player has an interrupted match: NetData::playGameStateData

 protected:
  NetMgr();  // protected: tests derive from NetMgr
  ~NetMgr() override;

 private:
  friend class NetAnswers;
  friend class NetLogin;
  friend class NetState;

  void ApplyConnectOutcomes();
  void CheckConnect();
  void CheckConnectTimeout();
  void SetNetState(NetState* state) { m_NetStateMachine.SetState(state); }

  NetSocketMgr m_NetSocketMgr;
  std::unique_ptr<NetLogin> m_Login;
  std::unique_ptr<NetAnswers> m_Answers;
  DelayEventManager m_Delays;
  StateMachine<NetMgr> m_NetStateMachine;
  NetState g_State_Login{NetState::LOGIN}, g_State_Reconnect_NotInPvp{NetState::RECONNECT},
      g_State_Reconnect_InPvp{NetState::RECONNECT_IN_MATCH};
  NetQualityMgrByHeartbeat m_NetQualityMgr{*this};
  SimpleTimer m_CheckConnectTimer{1, /*ignoreTimeScale=*/true},
      m_GetRoomMgrStateTimer{Var::TIME_GET_ROOMMGR_STATE / 1000.0f, /*ignoreTimeScale=*/true};
  NetState_Callback Callback_LoginSuccess, Callback_ConnectSucess;
  ConnectedCallback connectedCallback;
  PendingRequests m_PendingRequests;
  int m_PendingConnection = 0;  // the connection on which the answers to m_PendingRequests arrive
  int m_RequestCount = 0;       // also the number of the last request
  int m_AnsweredRequest = 0;    // number of the request whose answer is being handled; 0: none or unknown

  // A match may begin at the very moment in which the player cancels the search (or a rematch). If the server
  // then gets another search, it drops that match and keeps its fee. So the next search waits until
  // everything about the cancelled search has arrived: HoldNextSearch sends another request right after the
  // cancellation, and when that is answered, ReleaseNextSearch sends the search.
  void HoldNextSearch();
  void ReleaseNextSearch();
  // Number of the request after the cancellation; 0: the next search doesn't have to wait.
  int m_SearchHoldRequest = 0;
  std::optional<std::string> m_NextSearch;  // the search that waits for that answer
  bool m_IsConnected = false, netAvailable = true, m_Refused = false;
  int m_Attempt = 0;      // the current attempt to connect; outcomes of older attempts are ignored
  float connectTime = 0;  // s of game time since the current attempt began
};
