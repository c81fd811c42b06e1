#pragma once
#include <optional>
#include <set>

#include "core/time/Timer.h"
#include "engine/scene/Component.h"
#include "player/friends/FriendData.h"
#include "proto/chat.fwd.h"

class BasePanel;
struct VsModeData;

/// Matches between friends. The challenged friend accepts or refuses, the challenger confirms, and the server
/// starts the match:
///
///   The challenger                       The friend
///   sends 65: SendChallenge              receives 65: the banner "wants to play you!", or refuses at once
///   receives 365: the banner with PLAY   sends 365: Accept
///   sends 365: Confirm
///   receives 388: the match begins       receives 388: the match begins
///
/// The numbers are message codes (net/ApiCode.h). Anything else, such as a timeout or another match, refuses
/// the challenge. The friend must be notified at once, and only once. So all open challenges are stored here,
/// and code that removes a challenge must answer it.
class Challenges : public Component {
 public:
  struct Challenge {
    Friend opponent;
    int modeId = 0;
  };
  static Challenges& Instance();

  void SendChallenge(const Friend& opponent, const VsModeData& mode);
  // For the banner with a friend's challenge
  void Accept() { StartMatch(received_); }
  void Decline() { Refuse(received_); }
  // For the banner with a friend's acceptance
  void Confirm() { StartMatch(accepted_); }
  void Withdraw() { Refuse(accepted_); }

  /// Refuses the open challenges, and all others while this screen is open. A match would clear the menu, and
  /// the player would lose what was paid for on this screen.
  void RefuseWhileOpen(const BasePanel& screen);

  void Create() override;

 private:
  using Slot = std::optional<Challenge>;
  bool IsBusy() const;
  void OnChallenge(const CCFriendMatchRequest& request);
  void OnAnswer(const CCFriendMatchResponse& answer);
  void StartMatch(Slot& slot);
  void RefuseAll();
  void StopWaiting();  ///< called when the player no longer waits for the friend
  static void Refuse(Slot& slot);
  static void SendAnswer(const Challenge& challenge, int result);
  /// Removes all challenges and answers none: when a connection is lost, the server refuses for both players.
  void ClearAll();

  Slot received_;  ///< a friend's challenge that this player has not answered yet
  Slot accepted_;  ///< this player's challenge, which the friend has accepted
  Slot starting_;  ///< a match that this player has agreed to; the answer "yes" is sent after a short delay
  /// Ids of the friends who have not answered this player's challenge yet.
  std::set<std::string> unansweredIds_;
  Timer startTimer_;  ///< until the answer for `starting_` is sent
  Ref<const BasePanel> busyScreen_;
};
