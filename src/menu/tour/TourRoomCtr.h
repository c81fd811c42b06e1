#pragma once
#include "data/NetData.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Label.h"

/// A face takes its place.
void SpringIn(const Alive& owner, Node& face);

/// One of the two at a table of the bracket.
class TourRoleGroupCtr : public Component {
 public:
  FIELDS(Component, seat, face, gold, turn, out, cup, name)

  Ref<Node> seat;  ///< while nobody sits there
  Ref<Sprite> face;
  Ref<Node> gold;  ///< frames the own face
  Ref<Node> turn;  ///< who shoots
  Ref<Node> out, cup;
  Ref<Label> name;

  enum class As { Player, Shooter, Winner, Loser };
  void Empty();
  void Show(const TourRoomPlayer& player, As as, bool withName);

 private:
  std::string id_;  // who sits there
};

/// One of the seven tables of the bracket, drawn from what the server says of it.
class TourRoomCtr : public Component {
 public:
  FIELDS(Component, players, vs, balls, pictures, numbers, sign, signText, light)

  std::vector<Ref<TourRoleGroupCtr>> players;
  Ref<Node> vs, balls;
  std::vector<Ref<Sprite>> pictures;  ///< of each one's group, while it is played
  std::vector<Ref<Label>> numbers;    ///< balls left
  Ref<Node> sign;                     ///< "waiting...", "playing..."
  Ref<Label> signText;
  Ref<Sprite> light;  ///< the table lit up, over the dark one

  enum class State { Empty, Waits, Plays, Over };
  static State StateOf(const TourRoomData& room);
  /// Who has won there, 0 or 1. Of a player who has left it the next table tells.
  static int WinnerOf(const TourData& tour, int room);

  /// `id` from 0; `withoutSelf`: the own face is still on its way.
  void Show(const TourData& tour, int id, State state, bool withoutSelf);
  /// The table where the player sits.
  TourRoleGroupCtr* Self(const TourRoomData& room) const;

 private:
  void ShowBalls(const TourRoomData& room);
  std::array<int, 2> left_{};
};
