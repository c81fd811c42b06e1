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

/// The line to the game server: connects, logs in, keeps the connection alive and gets it back, sends
/// requests and hands out answers. Without a server address, as on a plain desktop, everything here may be
/// called and the game stays offline. For the main thread.
///   NetMgr::Instance().OpenBox(3);
class NetMgr : public NetRequests {
 public:
  static NetMgr& Instance();

  /// Who gets the server's messages. Screens register at their start and end with themselves.
  MessageTable messages;

  // ---- the game manager's part
  void Init();    ///< once, at start-up
  void Update();  ///< each step
  /// Steps that run ahead of real time leave the server this long to answer, in ms.
  int breath = 0;
  void SetNetMsgCallback_LoadingScene() { messages.SetScene(NetScene::Loading); }
  void SetNetMsgCallback_MenuScene() { messages.SetScene(NetScene::Menu); }
  void SetNetMsgCallback_PlayScene() { messages.SetScene(NetScene::Play); }
  void Close();  ///< the application quits

  // ---- connecting
  /// The name that the server's certificate must bear; empty: that of the address we connect to.
  std::string HOST;
  using ConnectedCallback = std::function<void(const std::shared_ptr<const CCLoginResponseOther>&)>;
  using NetState_Callback = std::function<void()>;
  /// One attempt with the login behind it; nothing while one runs or the connection stands. The callback gets
  /// what the login answer brought beside the player, once all tables are downloaded; the login is then left
  /// to the menu. Null when the server refuses who plays here.
  void Connect(ConnectedCallback callback = {});
  /// The loader has ended or gone offline: nobody waits for its login any more.
  void DropConnectedCallback() { connectedCallback = {}; }
  /// Connect and log in with retries, the overlay and, in the end, the callback or the dialog.
  void StartLogin(NetState_Callback callback);
  void StartReconnect(bool inPvp, NetState_Callback callback);
  void RestartReconnect();  ///< the line is lost again: more time, and still for whoever waits
  void StopReconnect();     ///< nobody waits for it any more
  void HangUp();            ///< what the server still has to say on this line is never heard
  bool IsNetState_Handling() const { return m_NetStateMachine.CurState(); }
  /// Sends the login, unless one is on its way.
  void Login();

  bool IsConnected();                                   ///< asks now; a lost connection also ends the login
  bool M_IsConnected() const { return m_IsConnected; }  ///< as of the last second
  bool IsLoginSuccessed() const;
  bool CheckLogined() const { return IsLoginSuccessed(); }
  bool CheckNetConnect() const;  ///< the socket alone
  /// Each connection has another number. After a login by the same one, as after a film, the answers to what
  /// was asked before still come.
  int Line() const { return m_Attempt; }
  const char* GetDisConnectReason() const;
  bool IsRefused() const { return m_Refused; }  ///< the server does not accept who plays here
  NetQualityMgrByHeartbeat& M_NetQualityMgr() { return m_NetQualityMgr; }
  void HeartbeatRequest();

  // ---- the login, for others who act on it
  void LoginSuccess();
  void LoginFailed();
  void StartSyncData();
  void SyncSuccess();
  void SyncFaild();
  /// What the start's login brought; the loader puts it here for the menu's login.
  std::shared_ptr<const CCLoginResponseOther> FirstLoginOtherInfo;
  std::shared_ptr<const CCLoginResponseOther> loginOtherInfo;  ///< of the last login

  /// Somebody logged in at Facebook meanwhile: links the account, and the login's gifts wait for the next
  /// one.
  std::function<bool()> CheckFacebookLoginedAfterLogin = [] { return false; };

  bool IsFreezed = false;     ///< the account is
  DateTime CancelFreezeTime;  ///< until then

  /// The bracket has shown the last round: a match that waits for it counts from now on.
  void TakeNextRound();

  /// What costs something isn't sent again while the answer to the very same may still come.
  int Request(int64_t transaction_id, int api, std::string body) override;
  Notice<int> onRequest;  ///< the code of each request that goes out

  /// Whether the device has a network at all; for tests and phones.
  std::function<bool()> IsNetAvailable = [] { return true; };

  // ---- what the screens show; the UI listens
  Notice<const std::string&> onConnecting;  ///< the overlay with this text; input is blocked
  Notice<> onConnectingOffline;             ///< it takes long: offer to play offline
  Notice<> onConnectingOver;                ///< hide it at once, input is free again
  /// The connect dialog with this text, "try again" and "offline", for the menu's login and its reconnect.
  Notice<const std::string&> onLoginFailed, onReconnectFailed;
  Notice<> onOfflineConnectFailed;  ///< the same while the player plays offline: no dialog
  Notice<> onMatchReconnectFailed;  ///< the same for an online match, which has a dialog of its own
  Notice<> onFirstLoginSuccess;     ///< the menu's checks after its login
  Notice<> onDisConnect;            ///< once for each loss of the connection
  Notice<> onPlayerUpdated;         ///< an answer has changed the own record: refresh the menu
  Notice<> onLoginRefresh;          ///< a login has changed everything: refresh all, reset the root panels
  Notice<> onDismissed;             ///< the server ends the program
  /// The update dialog. With a picture: `picture`; it is news rather than an update: `notice`.
  struct UpdateDialog {
    bool picture = false, notice = false;
  };
  Notice<const UpdateDialog&> onShowUpdate;
  enum class LoginBonus { ClientUpgrade, PvpBack, ServerUpgrade };
  Notice<LoginBonus, const CCBonus&> onLoginBonus;
  Notice<const std::string&, const std::string&, const std::string&> onMsgBox;  ///< title, text, button
  Notice<const std::string&, const std::string&> onGlobalNotice;                ///< title, text
  Notice<> onMatchFound;  ///< PoolData and NetData are ready, also when nobody was found
  Notice<> onResumeGame;  ///< the server has an interrupted match for us: NetData::playGameStateData

 protected:
  NetMgr();  // tests have their own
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
  SimpleTimer m_CheckConnectTimer{1, true},
      m_GetRoomMgrStateTimer{Var::TIME_GET_ROOMMGR_STATE / 1000.0f, true};
  NetState_Callback Callback_LoginSuccess, Callback_ConnectSucess;
  ConnectedCallback connectedCallback;
  Questions m_Questions;
  int m_QuestionsLine = 0;  // where the answers come
  int m_Requests = 0;       // so far
  int m_Answered = 0;       // the number of the request whose answer is handled; 0: none, or nobody knows

  // A match may be found just as the player gives up the search, or a rematch. A server that is then asked
  // for another one drops it and keeps its fee. So a question follows each farewell, and the next search
  // waits for its answer: by then all that was found has arrived.
  void BidFarewell();
  void EndFarewell();
  int m_Farewell = 0;                       // the number of that question, while it is open
  std::optional<std::string> m_NextSearch;  // waits for that answer
  bool m_IsConnected = false, netAvailable = true, m_Refused = false;
  int m_Attempt = 0;      // outcomes of older ones no longer count
  float connectTime = 0;  // seconds of game time
};
