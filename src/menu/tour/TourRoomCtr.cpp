/*
 * Draws one table of the bracket from the server's data. `StateOf` and `WinnerOf` interpret the
 * raw player states, `Show` turns them into a role for each seat, and the seats and `ShowBalls`
 * draw the details. Each seat remembers its player's id, and the table remembers the ball counts,
 * so repeated calls with unchanged data start no animation again.
 */
#include "menu/tour/TourRoomCtr.h"

#include <utility>

#include "core/sound/SoundManager.h"
#include "core/values/Var.h"
#include "engine/ui/UiTweens.h"
#include "ui/avatar/AvatarCtr.h"

namespace {
// Values of `TourRoomPlayer::camp`. It is lower until the first pot has decided who plays which balls.
constexpr int kSolids = 2, kStripes = 3;
}  // namespace

void SpringIn(const Alive& owner, Node& face) {
  Sequence spring = sequence(owner);
  spring.append(tween(owner, uniformScale(face), 1.15f, 0.18f).from(0.0f));
  spring.append(tween(owner, uniformScale(face), 1.0f, 0.12f));
}

// ---- a player

void TourRoleGroupCtr::ShowEmpty() {
  // Without an id, the next player here counts as new and springs in, even if it is the same one
  // as before.
  id_.clear();
  SetItemVisible(seat.get(), true);
  SetItemVisible(face, false);
  SetItemVisible(name, false);
  for (const Ref<Node>& mark : {gold, turn, out, cup}) SetItemVisible(mark.get(), false);
}

void TourRoleGroupCtr::Show(const TourRoomPlayer& player, Role role, bool withName) {
  const bool isNew = std::exchange(id_, player.id) != player.id;
  SetItemVisible(seat.get(), false);
  SetItemVisible(face, true);
  AvatarCtr::SetAvatarImage(*face, player.icon);
  face->color = {1, 1, 1, 1};
  face->setGrey(role == Role::Loser);
  name->setText(player.name);
  SetItemVisible(name, withName);
  SetItemVisible(gold.get(), player.isSelf);
  SetItemVisible(turn.get(), role == Role::Shooter && !player.isSelf);
  SetItemVisible(out.get(), role == Role::Loser);
  SetItemVisible(cup.get(), role == Role::Winner);
  if (isNew && withName) SpringIn(*this, face->node());
}

// ---- a table

TourRoomCtr::State TourRoomCtr::StateOf(const TourRoomData& room) {
  // One valid player is enough to tell the state, and player 1 decides if both are valid. A state
  // other than playing or waiting, such as a win or a departure, means that the match is over.
  const TourRoomPlayer& player = room.player1.isValid ? room.player1 : room.player2;
  if (!player.isValid) return State::Empty;
  if (player.inRoomState == Var::TOUR_PLAYE_STATE_PLAYING) return State::Playing;
  return player.inRoomState == Var::TOUR_PLAYER_STATE_WAITTING ? State::Waiting : State::Over;
}

int TourRoomCtr::WinnerOf(const TourData& tour, int id) {
  const auto& [player1, player2] = tour.tourRoomDatas[size_t(id)];
  if (player1.inRoomState == Var::TOUR_PLAYER_STATE_WIN) return 0;
  const bool hasPlayerLeft = player1.inRoomState == Var::TOUR_PLAYER_STATE_LEAVE ||
                             player2.inRoomState == Var::TOUR_PLAYER_STATE_LEAVE;
  // Two neighbouring tables lead to one: table 3 gives 4 + 3 / 2 = 5, and table 5 gives 4 + 5 / 2
  // = 6. The final must be excluded, because it would give table 7, which doesn't exist.
  const int nextTable = kSecondRoundTable + id / 2;
  return hasPlayerLeft && id < kFinalTable && tour.IsPlayerInRoom(nextTable, player1.id) ? 0 : 1;
}

TourRoleGroupCtr* TourRoomCtr::FindSelf(const TourRoomData& room) const {
  return room.player1.isSelf ? players[0].get() : room.player2.isSelf ? players[1].get() : nullptr;
}

void TourRoomCtr::Show(const TourData& tour, int id, State state, bool withoutSelf) {
  constexpr float kFaceY = 1, kFaceYOverName = 8;
  constexpr Color kDimmed{0.66f, 0.68f, 0.8f, 1};
  using Role = TourRoleGroupCtr::Role;
  const TourRoomData& room = tour.tourRoomDatas[size_t(id)];
  // When a match of the first round is over, the next round shows the winner's name instead.
  const bool withNames = state != State::Empty && (id >= kSecondRoundTable || state != State::Over);
  // -1 matches no seat. `WinnerOf` must not be asked earlier, since it names a seat even for an
  // undecided match.
  const int winner = state == State::Over ? WinnerOf(tour, id) : -1;
  const bool isOwn = room.player1.isSelf || room.player2.isSelf;
  for (const int seat : {0, 1}) {
    const TourRoomPlayer& player = seat == 0 ? room.player1 : room.player2;
    TourRoleGroupCtr& view = *players[size_t(seat)];
    view.node().setY(withNames ? kFaceYOverName : kFaceY);
    // The caller's state takes precedence over the data: an `Empty` table hides even valid
    // players.
    if (!player.isValid || state == State::Empty || (withoutSelf && player.isSelf)) {
      view.ShowEmpty();
      continue;
    }
    const bool hasTurn = player.play_id == 0;  // the server sends 0 for the player who shoots
    const bool isShooting = state == State::Playing && !isOwn && hasTurn;
    Role role = isShooting ? Role::Shooter : Role::Player;
    if (state == State::Over) role = seat == winner ? Role::Winner : Role::Loser;
    view.Show(player, role, withNames);
  }
  // At the player's own table, `vs` stays in place of the balls, and no shooter is marked.
  const bool hasBalls = state == State::Playing && !isOwn && room.player1.camp >= kSolids;
  SetItemVisible(balls.get(), hasBalls);
  if (hasBalls) ShowBalls(room);
  SetItemVisible(vs.get(), !hasBalls && state != State::Over);
  node().get<Sprite>()->color = state == State::Over ? kDimmed : Color{1, 1, 1, 1};
  const bool hasSign =
      id >= kSecondRoundTable && !hasBalls && (state == State::Waiting || state == State::Playing);
  SetItemVisible(sign.get(), hasSign && !isOwn);
  signText->setText(state == State::Waiting ? "waiting..." : "playing...");
}

/// Shows the balls that are left, and animates each pot.
void TourRoomCtr::ShowBalls(const TourRoomData& room) {
  for (const size_t seat : {0, 1}) {
    const TourRoomPlayer& player = seat == 0 ? room.player1 : room.player2;
    const int ballsLeft = player.left_ball_count;
    // The count includes the 8: with 5 left the label says 4, and with 1 left only the picture of
    // the 8 remains.
    const bool onlyBlack = ballsLeft <= 1;
    pictures[seat]->setSprite(onlyBlack                 ? "kit:ball_8"
                              : player.camp == kStripes ? "kit:ball_10"
                                                        : "kit:ball_2");
    SetItemVisible(numbers[seat], !onlyBlack);
    numbers[seat]->setText(std::to_string(ballsLeft - 1));  // without the 8 ball
    // Only a drop counts as a pot. The first count rises from 0 and plays nothing, while a drop
    // from 6 to 4 plays the animation once. The count must be stored before the `continue`, or
    // later drops would be measured against an old value.
    const bool hasPotted = std::exchange(shownBallsLeft_[seat], ballsLeft) > ballsLeft;
    if (!hasPotted) continue;
    for (Node* part : {&pictures[seat]->node(), &numbers[seat]->node()})
      tween(*this, uniformScale(*part), 1.0f, 0.4f).from(1.7f).ease(Ease::BackOut);
    SoundManager::Instance().PlaySound2D(SoundManager::pot_ID, 0.12f);
  }
}
