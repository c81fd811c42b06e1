#pragma once
#include "data/NetData.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"

/// Ids of tables in the bracket: 0 to 3 belong to the first round, 4 and 5 to the second, 6 is the final.
constexpr int kSecondRoundTable = 4, kFinalTable = 6;

/// Plays the animation of a face that appears.
void SpringIn(const Alive& owner, Node& face);

/// A player at a table of the bracket.
class TourRoleGroupCtr : public Component {
 public:
  FIELDS(Component, seat, face, gold, turn, out, cup, name)

  Ref<Node> seat;  ///< shown while the seat is empty
  Ref<Sprite> face;
  Ref<Node> gold;      ///< golden frame; only around the face of the player at this device
  Ref<Node> turn;      ///< marks the player who shoots
  Ref<Node> out, cup;  ///< mark the loser and the winner
  Ref<Label> name;

  enum class Role { Player, Shooter, Winner, Loser };
  void ShowEmpty();
  void Show(const TourRoomPlayer& player, Role role, bool withName);

 private:
  std::string id_;  // the player's id
};

/// Shows a table of the bracket.
class TourRoomCtr : public Component {
 public:
  FIELDS(Component, players, vs, balls, pictures, numbers, sign, signText, light)

  std::vector<Ref<TourRoleGroupCtr>> players;
  Ref<Node> vs;     ///< the letters "VS" between the players
  Ref<Node> balls;  ///< replace `vs` while two other players play: the balls that each has left
  std::vector<Ref<Sprite>> pictures;  ///< the players' balls during a match: solid, striped or the 8
  std::vector<Ref<Label>> numbers;    ///< balls that each player has left, without the 8
  Ref<Node> sign;                     ///< says "waiting..." or "playing..."
  Ref<Label> signText;
  Ref<Sprite> light;  ///< the bright table, over the dark table

  enum class State { Empty, Waiting, Playing, Over };
  static State StateOf(const TourRoomData& room);
  /// Returns the winner of a table, 0 or 1. If a player has left, the winner is known from the next table.
  static int WinnerOf(const TourData& tour, int id);

  /// `id`: of the table, 0 to 6. `withoutSelf`: this player's face is still moving to the table.
  void Show(const TourData& tour, int id, State state, bool withoutSelf);
  /// Returns this player's seat at the table, or null.
  TourRoleGroupCtr* FindSelf(const TourRoomData& room) const;

 private:
  void ShowBalls(const TourRoomData& room);
  std::array<int, 2> shownBallsLeft_{};  // by seat, with the 8
};
