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
///   The challenger                      The friend
///   sends 65: Ask                       receives 65: the strip "wants to play you!", or refuses at once
///   receives 365: the strip with PLAY   sends 365: Accept
///   sends 365: Confirm
///   receives 388: the match begins      receives 388: the match begins
///
/// Anything else, such as a timeout or another match, refuses the challenge. The friend must be notified at
/// once, and only once. So all open challenges are stored here, and code that removes one must answer it.
class Challenges : public Component {
 public:
  struct Challenge {
    Friend with;
    int mode = 0;
  };
  static Challenges& Instance();

  /// Challenges a friend.
  void Ask(const Friend& with, const VsModeData& mode);
  // For the strip with a friend's challenge
  void Accept() { Meet(came_); }
  void Decline() { Refuse(came_); }
  // For the strip with a friend's acceptance
  void Confirm() { Meet(agreed_); }
  void Withdraw() { Refuse(agreed_); }

  /// Refuses the open challenges, and all others while this screen is open. A match would clear the menu, and
  /// the player would lose what was paid for on this screen.
  void DoNotDisturb(const BasePanel& screen);

  void Create() override;

 private:
  using Slot = std::optional<Challenge>;
  bool IsBusy() const;
  void OnChallenge(const CCFriendMatchRequest& knock);
  void OnAnswer(const CCFriendMatchResponse& answer);
  void Meet(Slot& slot);
  void RefuseAll();
  void Leave();  ///< called when the player no longer waits for the friend
  static void Refuse(Slot& slot);
  static void Send(const Challenge& challenge, int result);
  /// Drops all challenges without an answer. When a connection is lost, the server refuses for both players.
  void Forget();

  Slot came_;                    ///< a friend's challenge that this player has not answered yet
  Slot agreed_;                  ///< this player's challenge, which the friend has accepted
  Slot waiting_;                 ///< a match that this player has agreed to; "yes" will be sent soon
  std::set<std::string> asked_;  ///< ids of the friends who have not answered this player's challenge yet
  Timer yes_;
  Ref<const BasePanel> busyScreen_;
};
