#pragma once
#include <array>

#include "server/house/TestServer.h"

struct VsModeData;

/// Two players at one table, from the first rack until they part. Both simulate every shot; the room keeps
/// the table that they have agreed on, and when they don't agree it plays the shot once more and decides.
/// Everything in here is seen from seat 0; each player is told the same from their own side.
class Room : public std::enable_shared_from_this<Room> {
 public:
  /// Why a match ended, as the winner is told.
  enum Reason {
    kPlayedOut = -1,
    kGaveUp = 1,
    kLostTheLine = 5,
    kLeftTournament = 7,
    kQuit = 11,
    kCheated = 12
  };

  struct Guest {
    std::shared_ptr<Account> account;  ///< none: a computer, whose shots the other one's game plays
    CCPlayer card;                     ///< of a computer

    Guest(std::shared_ptr<Account> player) : account(std::move(player)) {}
    Guest(CCPlayer computer) : card(std::move(computer)) {}
  };
  /// What each of them pays, and what the winner gets.
  struct Stakes {
    int64_t fee = 0, prize = 0;
  };

  /// Seats them, takes the fees and tells both (388). Whoever still sits elsewhere leaves that table. Who has
  /// never won a match breaks, else chance decides. Without stakes it costs and brings what the mode says.
  static std::shared_ptr<Room> Open(TestServer& server, Guest one, Guest other, int mode,
                                    std::optional<Stakes> stakes = {});
  /// The other one will not come: won without a match, and told at once (105).
  static void WinAlone(TestServer& server, std::shared_ptr<Account> winner, CCPlayer other, int mode,
                       Stakes stakes);
  /// What this mode costs and brings; where one goes all in, the smaller purse counts.
  static Stakes StakesOf(const VsModeData& mode, const CCPlayer& one, const CCPlayer& other);
  static bool CanPay(const Account& account, const VsModeData& mode);

  /// Where the player sits, also after the match until one of them goes; null: nowhere.
  static std::shared_ptr<Room> Of(Account& account);
  static bool IsPlaying(Account& account);

  int Mode() const { return mode_; }
  bool IsOver() const { return winner_ >= 0; }
  bool HasBegun() const { return hasBegun_; }  ///< everybody has come to the table
  bool IsReady(const Account& account) const { return players_[size_t(SeatOf(account))].isReady; }
  int SeatOf(const Account& account) const;
  std::shared_ptr<Account> Opponent(const Account& account) const;  ///< null: a computer, or gone for good
  const CCPlayer& OpponentCard(const Account& account) const;

  // ---- what the players say
  void Prepare(Account& account);                                                            // 86
  void Strike(Account& account, const CCNewShootRequest& shot, CCNewShootResponse& answer);  // 84
  void Report(Account& account, const CCRoundResultStatus& result);                          // 87
  void Move(Account& account, const CCPVPRequest& movement);                                 // 3
  void GiveUp(Account& account, Reason reason);                                              // 4, 54
  /// After the match: once more (7, 8), or not (8, 54, another search, a lost line). Two wishes are an
  /// agreement, and both keep the score that stands between them.
  void WishAgain(Account& account);
  void Part(Account& account);

  // ---- lines that are lost and found
  void LineLost(Account& account);
  void LineFound(Account& account);
  /// The match as this player has to know it to go on.
  CCSyncData For(const Account& account) const { return For(SeatOf(account)); }

  void End(int winner, Reason reason);
  /// Nobody has won, and both get their fee back.
  void BreakOff(const std::string& title, const std::string& text);

 private:
  struct Player {
    std::weak_ptr<Account> account;
    CCPlayer card;  ///< as they came to the table
    bool isComputer = false;
    bool isReady = false;
    std::optional<CCRoundResultStatus> result;  ///< of this round, as they see it
    int wrongResults = 0;
    int64_t awayUntil = -1;
    int timesAway = 0;
    int score = 0;
    bool wantsMore = false;  ///< after the match
    MatchCounts counts;

    int Cue() const;  ///< the one that they hold; the last shot's stands in `counts`
  };

  explicit Room(TestServer& server) : server_(server) {}
  void Seat(std::array<Guest, 2> guests);
  void Begin(int breaks);
  void BeginRound();
  bool HasBallInHand() const { return freeBall_ >= 0 || camp_ == 0; }  ///< until the break is legal, always
  void Judge();
  bool Agree() const;
  CCRoundResultStatus Replay() const;
  CCRoundResultStatus NoShot() const;
  /// Takes a copy: what the players have reported is forgotten on the way.
  void Settle(CCRoundResultStatus result);
  void Pay(int seat, Reason reason);
  CCSyncData For(int seat) const;
  CCRoomPlayerStatus StatusOf(int seat, bool withResult) const;
  int64_t RoundTime() const;
  template <class M>
  void Send(int seat, const M& message) const {
    if (const auto account = players_[size_t(seat)].account.lock()) account->Send(CodeOf<M>, message);
  }

  TestServer& server_;
  int mode_ = 0;
  std::array<Player, 2> players_;
  Stakes stakes_;
  static constexpr int kNobody = 2;
  int winner_ = -1;  ///< a seat, or nobody; -1: the match is on

  // The table, as both have agreed on it
  google::protobuf::RepeatedPtrField<CCBall> rack_, balls_;
  bool hasBegun_ = false;
  int turn_ = 0;  ///< seat
  int view_ = 0;  ///< 1: behind the cue, for both
  int camp_ = 0, freeBall_ = 0, pushOut_ = 0, combo_ = 0;
  bool handedBack_ = false;  ///< the shot, after a push-out
  CCShootStatus shot_;       ///< of this round, once struck
  int64_t roundEnd_ = -1;    ///< -1: no round is running
  int rounds_ = 0;           ///< counts them, so that a timer knows its own
};
