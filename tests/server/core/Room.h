#pragma once
#include <array>

#include "server/core/TestServer.h"

struct VsModeData;

/// A table with two players, from their first match until one of them leaves. Both games simulate every shot.
/// If their results agree, they are valid; otherwise the room simulates the shot itself and decides. All data
/// in this class is seen from seat 0, except `Player::result`; the messages to seat 1 are mirrored.
class Room : public std::enable_shared_from_this<Room> {
 public:
  /// Why a match ended. The winner's game receives this number.
  enum Reason {
    kPlayedOut = -1,
    kGaveUp = 1,  // the loser has left the match (message 4)
    kDisconnected = 5,
    kLeftTournament = 7,
    kQuit = 11,  // the loser has left the table (message 54), or has begun a match at another table
    kCheated = 12
  };

  struct Participant {
    std::shared_ptr<Account> account;  ///< null: a computer, for which the opponent's game plays
    CCPlayer record;                   ///< only for a computer

    Participant(std::shared_ptr<Account> player) : account(std::move(player)) {}
    Participant(CCPlayer computer) : record(std::move(computer)) {}
  };
  /// What each player pays, and what the winner gets.
  struct Stakes {
    int64_t fee = 0, prize = 0;
  };

  /// Starts a match: takes the fees and notifies both players (message 388). A player who still sits at
  /// another table leaves it. If only one of the players has never won a match, this player gets the break
  /// shot; otherwise chance decides. Without `stakes`, the fee and the prize of the mode apply.
  static std::shared_ptr<Room> Open(TestServer& server, Participant first, Participant second, int mode,
                                    std::optional<Stakes> stakes = {});
  /// Call when the opponent has left before the match: the player wins at once and is notified (message 105).
  static void WinWithoutMatch(TestServer& server, std::shared_ptr<Account> winner, CCPlayer opponent,
                              int mode, Stakes stakes);
  /// The fee and the prize of this mode. In an all-in mode, the smaller balance of the two players is the
  /// fee.
  static Stakes StakesOf(const VsModeData& mode, const CCPlayer& first, const CCPlayer& second);
  static bool CanPay(const Account& account, const VsModeData& mode);

  /// The player's table, also after the match until this player leaves it; null if there is none.
  static std::shared_ptr<Room> Of(Account& account);
  static bool IsPlaying(Account& account);

  int Mode() const { return mode_; }
  bool IsOver() const { return winner_ >= 0; }
  bool HasBegun() const { return hasBegun_; }  ///< both players have reached the table
  /// Whether the player's game is ready for the current round.
  bool IsReady(const Account& account) const { return players_[size_t(SeatOf(account))].isReady; }
  int SeatOf(const Account& account) const;
  std::shared_ptr<Account> Opponent(const Account& account) const;  ///< null: a computer, or deleted
  const CCPlayer& OpponentRecord(const Account& account) const;

  // ---- messages from the players, with their codes
  void HandlePrepared(Account& account);                                                         // 86
  void HandleShot(Account& account, const CCNewShootRequest& shot, CCNewShootResponse& answer);  // 84
  void HandleResult(Account& account, const CCRoundResultStatus& result);                        // 87
  void HandleMovement(Account& account, const CCPVPRequest& movement);                           // 3
  /// The player loses a running match (4, 54).
  void GiveUp(Account& account, Reason reason);
  /// Requests or accepts a rematch (7, 8). Does nothing during a match. When both players want a rematch, it
  /// begins, and the score continues.
  void RequestRematch(Account& account);
  /// Leaves the table, which also refuses a rematch (8, 54, a match at another table, a lost connection).
  /// Does nothing during a match.
  void LeaveTable(Account& account);
  static constexpr int kRematchRefused = 108;  ///< code of the message that refuses a rematch

  // ---- lost connections
  void HandleDisconnect(Account& account);
  void HandleReconnect(Account& account);
  /// The state of the match, as this player's game receives it after a lost connection.
  CCSyncData StateFor(const Account& account) const { return StateFor(SeatOf(account)); }

  void End(int winner, Reason reason);
  /// Cancels the match: there is no winner, and both players get their fee back.
  void Cancel(const std::string& title, const std::string& text);

 private:
  struct Player {
    std::weak_ptr<Account> account;
    CCPlayer record;  ///< the player's record at the start of the match
    bool isComputer = false;
    bool isReady = false;
    std::optional<CCRoundResultStatus> result;  ///< this round's result as the player's game sent it
    int wrongResults = 0;
    int64_t reconnectDeadline = -1;  ///< ms, server time; -1: the player is connected
    int disconnectCount = 0;
    int score = 0;
    bool wantsRematch = false;
    MatchCounts counts;

    int Cue() const;  ///< the selected cue; `counts` has the cue of the last shot
  };

  explicit Room(TestServer& server) : server_(server) {}
  void AssignSeats(std::array<Participant, 2> participants);
  void StartMatch(int breakingSeat);
  void BeginRound();
  /// Always true until a legal break.
  bool HasBallInHand() const;
  void DecideRound();
  bool ResultsAgree() const;
  CCRoundResultStatus SimulateShot() const;
  CCRoundResultStatus ResultWithoutShot() const;
  /// Ends the round with this result. Takes a copy, because this function clears the results that the
  /// players have reported.
  void EndRound(CCRoundResultStatus result);
  /// Sends the state of the match after the last round, whose result is final.
  void SendFinalResult(int seat) const;
  /// Pays the prize, and sends the result of the match.
  void PayAndSendResult(int seat, Reason reason);
  CCSyncData StateFor(int seat) const;
  CCRoomPlayerStatus StatusOf(int seat, bool withResult) const;
  int64_t TurnTimeMs() const;
  template <class M>
  void Send(int seat, const M& message) const {
    if (const auto account = players_[size_t(seat)].account.lock()) account->Send(CodeOf<M>, message);
  }

  TestServer& server_;
  int mode_ = 0;
  std::array<Player, 2> players_;
  Stakes stakes_;
  static constexpr int kNoWinner = 2;
  int winner_ = -1;  ///< a seat, or kNoWinner; -1: the match is running

  google::protobuf::RepeatedPtrField<CCBall> rack_;  ///< the balls before the break
  // The state of the table after the last round
  google::protobuf::RepeatedPtrField<CCBall> balls_;
  bool hasBegun_ = false;
  int shooterSeat_ = 0;  ///< the player whose turn it is
  int view_ = 0;         ///< `Var::VIEW_STATE_...`; the table from above or in 3D, the same for both players
  int camp_ = 0, ballInHandState_ = 0, pushOutState_ = 0, combo_ = 0;  ///< as in CCRoundResultStatus
  bool isShotHandedBack_ = false;  ///< the player has handed back the shot, after a push-out
  CCShootStatus shot_;             ///< the shot of this round, once it is played
  int64_t roundEndTime_ = -1;      ///< ms, server time; -1: no round is running
  int roundNumber_ = 0;  ///< changes with each round; a timer checks that its round is still running
};
