#pragma once
#include <optional>
#include <set>

#include "core/time/Timer.h"
#include "engine/scene/Component.h"
#include "player/friends/FriendData.h"
#include "proto/chat.fwd.h"

class BasePanel;
struct VsModeData;

/// Games that friends agree on. Whoever is challenged says yes or no, the challenger confirms, and the server
/// seats both:
///
///   65 out   Ask                      65 in    the strip "wants to play you!", or a no at once
///   365 in   the strip with PLAY      365 out  Accept
///   365 out  Confirm                  388      both are at the table
///
/// All else is a "no" too, and the friend hears it at once, and once: so every challenge that is not over yet
/// lies here, and whoever takes it out has to answer it.
class Challenges : public Component {
 public:
  struct Challenge {
    Friend with;
    int mode = 0;
  };
  static Challenges& Instance();

  /// Knocks at a friend's door.
  void Ask(const Friend& with, const VsModeData& mode);
  // The strip of who has knocked
  void Accept() { Meet(came_); }
  void Decline() { Refuse(came_); }
  // and that of who has said yes
  void Confirm() { Meet(agreed_); }
  void Withdraw() { Refuse(agreed_); }

  /// Friends can't play while this screen is open: clearing the menu for a match would throw away what was
  /// paid for there. Who stands at the door now hears it too.
  void DoNotDisturb(const BasePanel& screen);

  void Create() override;

 private:
  using Slot = std::optional<Challenge>;
  bool IsBusy() const;
  void OnChallenge(const CCFriendMatchRequest& knock);
  void OnAnswer(const CCFriendMatchResponse& answer);
  void Meet(Slot& slot);
  void RefuseAll();  ///< whoever stands at the door
  void Leave();      ///< the player doesn't wait for the friend any longer
  static void Refuse(Slot& slot);
  static void Send(const Challenge& challenge, int result);
  void Forget();  ///< the line is lost: the server has said no for both

  Slot came_;                    ///< somebody has knocked
  Slot agreed_;                  ///< somebody has said yes to the own challenge
  Slot waiting_;                 ///< the own yes, on its way to the matching screen's friend
  std::set<std::string> asked_;  ///< ids: they haven't answered yet
  Timer yes_;
  Ref<const BasePanel> busyScreen_;
};
