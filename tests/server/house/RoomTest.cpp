/*
 * Plays matches over the server's messages, with two logged-in guests who already sit at a table
 * when a test starts. Shot builds a request from the table that a guest has received, and Result
 * computes what a game would report for it with the same simulation that the server uses. The
 * tests then look at the last answer of a type, or count the messages in `heard` by their code.
 * The fixed seed and a clock that stands still make the break and the timers repeatable, and Pass
 * moves the clock.
 */
#include "server/house/Room.h"

#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/match/Verify.h"
#include "data/tables/play/VsModeData.h"
#include "engine/io/Files.h"
#include "server/house/Gift.h"
#include "server/house/Guest.h"
#include "support/Folder.h"

namespace {

constexpr int kMode = 1;

/// Two players at a table. The clock only moves when the test says so.
class RoomTest : public testing::Test {
 protected:
  RoomTest() {
    setDataFolder(folder.path);
    GameData::Restart();
    GameData::Load();
    server.emplace(TestServer::Setup{.folder = {}, .seed = 3});  // with this seed, the break is legal
    server->clock.wall = [] { return int64_t(1'700'000'000'000); };
    for (auto* guest : {&one, &other}) {
      *guest = std::make_shared<Guest>(*server);
      (*guest)->LogIn();
    }
    other->account->player.mutable_statis_data()->set_win_8(5);  // so player `one` breaks
    Search();
  }

  void Search() {
    CCMatchRequest match;
    match.set_user_id("-");
    match.set_contest_type(kMode);
    one->SendToServer(match);
    other->SendToServer(match);
  }
  void Prepare() {
    // Settle clears the readiness of both, so a test has to call this again before the next round.
    for (const auto& guest : {one, other}) guest->SendToServer(CCRoundPrepareRequest());
  }
  void Pass(int seconds) { server->clock.Jump(seconds * 1000); }

  static CCNewShootRequest Shot(const CCSyncData& table, float angle = 0.5f, float strength = 6000) {
    CCNewShootRequest request;
    auto& shot = *request.mutable_shoot_status();
    shot.set_aim_angle(angle);
    shot.set_strength(strength);
    // Strike refuses a shot whose balls differ from the stored ones, so they are copied from the
    // table. -1 means that no pocket is called.
    shot.set_target_pocket_id(-1);
    *shot.mutable_balls() = table.ball_pos();
    return request;
  }
  /// The result that a game reports after simulating the first shot of the match.
  static CCRoundResultRequest Result(const CCNewShootRequest& shot, bool ownShot) {
    CCVerifyRequestStatus played;
    *played.mutable_shoot_status() = shot.shoot_status();
    // The turn is the only difference between the two players' reports: the same shot is 1 for the
    // shooter and 2 for the watcher. Camp and combo keep their defaults, which is only right for
    // the first shot.
    played.set_turn(ownShot ? 1 : 2);
    played.set_rule(VsModeData::GetVsModeDataById(kMode)->m_Rule);
    played.set_is_first_shoot(true);
    CCRoundResultRequest request;
    *request.mutable_rrs() = Verify::HandleRequest(played, shot.shoot_status().balls()).rrs();
    return request;
  }
  static CCSyncData Found(Guest& guest) { return guest.Last<CCNewMatchResponse>().sync_data(); }
  static CCRoundResultResponse Settled(Guest& guest) { return guest.Last<CCRoundResultResponse>(); }
  static CCWinResponse End(Guest& guest) { return guest.Last<CCWinResponse>(); }

  Folder folder;
  std::optional<TestServer> server;
  std::shared_ptr<Guest> one, other;
};

TEST_F(RoomTest, BothSeeTheSameTableFromTheirOwnSide) {
  EXPECT_EQ(Found(*one).turn(), 1);
  EXPECT_EQ(Found(*other).turn(), 2);
  EXPECT_EQ(one->account->player.coin(), 500 - VsModeData::GetVsModeDataById(kMode)->m_EntryFee);
  one->SendToServer(CCRoundPrepareRequest());
  EXPECT_TRUE(one->heard[386].empty()) << "the other one is not ready";
  other->SendToServer(CCRoundPrepareRequest());
  EXPECT_EQ(one->Last<CCRoundPrepareResponse>().turn(), 1);

  const auto shot = Shot(Found(*one));
  one->SendToServer(shot);
  EXPECT_EQ(other->Last<CCPvpNewShootResponse>().request().shoot_status().strength(), 6000);
  one->SendToServer(Result(shot, true));
  EXPECT_TRUE(one->heard[387].empty());
  // The cue is changed between the shot and its settlement. The status must show the cue that the
  // player holds now and not the one of the shot.
  one->account->player.mutable_asset_data()->set_cue_id(3);
  other->SendToServer(Result(shot, false));
  const auto seen = Settled(*one), mirrored = Settled(*other);
  EXPECT_EQ(seen.rrr_state(), 1);
  // The turns of both views add up to 3: if one sees 1, the other sees 2.
  EXPECT_EQ(seen.sync_data().turn(), 3 - mirrored.sync_data().turn());
  EXPECT_EQ(seen.sync_data().shoot_status().target_pocket_id(), -1);
  EXPECT_FALSE(seen.sync_data().shoot_status().has_shooted());
  EXPECT_EQ(seen.sync_data().self_player_status().once_game_statis().shoot_cnt(), 1);
  EXPECT_EQ(mirrored.sync_data().oppo_player_status().once_game_statis().shoot_cnt(), 1);
  EXPECT_EQ(mirrored.sync_data().oppo_player_status().cue_id(), 3) << "taken after the shot";
}

TEST_F(RoomTest, WhoShootsOutOfTurnOrFromAnotherTableGetsTheRealOne) {
  Prepare();
  const auto refused = [](Guest& guest, const CCNewShootRequest& shot) {
    guest.SendToServer(shot);
    const auto answer = guest.Last<CCNewShootResponse>();
    // 22 is the server's kTableDiffers, and the real table with the 16 balls of eight-ball must
    // come along.
    return answer.result() == 22 && answer.sync_data().ball_pos_size() == 16;
  };
  auto moved = Shot(Found(*one));
  moved.mutable_shoot_status()->mutable_balls(8)->set_pos_x(10);
  EXPECT_TRUE(refused(*one, moved));
  EXPECT_TRUE(refused(*other, Shot(Found(*other))));
  // Ball 0 may be anywhere before the break, in contrast to ball 8 above. The same shot is refused
  // the second time, because the round already has one.
  auto cueBall = Shot(Found(*one));
  cueBall.mutable_shoot_status()->mutable_balls(0)->set_pos_y(50);
  EXPECT_FALSE(refused(*one, cueBall)) << "it is in hand";
  EXPECT_TRUE(refused(*one, cueBall)) << "once is enough";
  EXPECT_EQ(other->heard[2384].size(), 1u);
}

TEST_F(RoomTest, OnlyWhoseTurnItIsMovesAnythingAndOnlyABallInHand) {
  Prepare();
  const auto seen = [](Guest& from, Guest& by, int type) {
    const size_t before = by.heard[103].size();
    CCPVPRequest movement;
    movement.set_user_id("-");
    movement.set_type(type);
    from.SendToServer(movement);
    return by.heard[103].size() - before;
  };
  // Type 1 has no special case in Room::Move, so it is just forwarded on the player's own turn. 22
  // moves the ball in hand, which is allowed before the break, and 10 is also accepted from the
  // watcher.
  EXPECT_EQ(seen(*one, *other, 1), 1u);
  EXPECT_EQ(seen(*one, *other, 22), 1u);
  EXPECT_EQ(seen(*other, *one, 1), 0u);
  EXPECT_EQ(seen(*other, *one, 32), 0u);
  EXPECT_EQ(seen(*other, *one, 10), 1u);

  const auto shot = Shot(Found(*one));  // a legal break, so there is no ball in hand any more
  one->SendToServer(shot);
  one->SendToServer(Result(shot, true));
  other->SendToServer(Result(shot, false));
  ASSERT_EQ(Settled(*one).sync_data().camp(), 1);
  ASSERT_EQ(Settled(*one).sync_data().free_ball_state(), -1);
  // Movements are only forwarded while a round is running. Without this, a count of 0 below would
  // prove nothing.
  Prepare();
  auto &next = Settled(*one).sync_data().turn() == 1 ? *one : *other,
       &watcher = &next == one.get() ? *other : *one;
  EXPECT_EQ(seen(next, watcher, 22), 0u);
  EXPECT_EQ(next.Last<CCFreeballMoveResponse>().balls_size(), 16);
}

TEST_F(RoomTest, ABrokenMatchCostsNothing) {
  server->Execute("match off");
  for (const auto& guest : {one, other}) {
    EXPECT_EQ(guest->Last<CCEnforceGameOverResponse>().player().coin(), 500);
    // 105 is the code of the message about a victory or defeat. A broken match must not send it,
    // as there is no winner.
    EXPECT_TRUE(guest->heard[105].empty());
  }
}

TEST_F(RoomTest, AVipCardBringsMoreExperience) {
  Prepare();
  GiftVipPoints(*one->account, 70000);
  // Read after the gift, so that only the match itself is measured. 6 of 20 points are the 30
  // percent of the card, together 26.
  const int64_t before = one->account->player.exp();
  server->Execute("match win", one->account->Id());
  EXPECT_EQ(End(*one).reward_exp(), 20);
  EXPECT_EQ(End(*one).exp_add(), 6);
  EXPECT_EQ(End(*one).player().exp(), before + 26);
}

/// The random scripts of tests/play/online/storm end with these commands. So the commands must be able to
/// fail.
TEST_F(RoomTest, TheBooksTellOfAFeeForNothingASecondAccountAndASecondClick) {
  const std::string id = one->account->Id();
  const auto fit = [&](const char* order) {
    try {
      return server->Execute(order, id), true;
    } catch (const Order::Error&) {
      return false;
    }
  };
  Prepare();
  EXPECT_FALSE(fit("fees")) << "the match is on";
  server->Execute("match lose", id);
  EXPECT_TRUE(fit("fees"));
  CCReMatchRequest wish;
  wish.set_user_id("-");
  wish.set_oppo_id("-");
  for (const auto& guest : {one, other}) guest->SendToServer(wish);
  // The two wishes have started a new match, whose fee is taken but not yet played.
  EXPECT_FALSE(fit("fees"));
  CCQuitRoomRequest quit;
  quit.set_contest_type(kMode);
  one->SendToServer(quit);
  EXPECT_TRUE(fit("fees")) << "has wanted the rematch, and not waited for it";
  Search();
  Prepare();
  // Both are called away from a table where they have already arrived. Room::Seat clears hasCome
  // for this, so the loser's fee of the first match isn't counted as played, and the books must
  // show that.
  Search();  // while the first match is running
  Prepare();
  server->Execute("match lose", id);
  EXPECT_FALSE(fit("fees"));

  EXPECT_TRUE(fit("accounts 0")) << "no game has kept one yet";
  CCLoginConfirmRequest kept;
  kept.set_user_id(id);
  kept.set_token(one->account->token);
  one->SendToServer(kept);
  EXPECT_TRUE(fit("accounts 1"));
  EXPECT_FALSE(fit("accounts 2"));

  // The order is checked before each message, so the last gap is only seen after the loop. The
  // gaps are 5000 and 100 ms, and only the second one is below 500.
  for (const int64_t at : {1000, 6000, 6100}) {
    EXPECT_TRUE(fit("once 500")) << at;
    one->at = at;
    one->SendToServer(kept);
  }
  EXPECT_FALSE(fit("once 500"));
}

/// The server simulates the shot itself. A player who reports three wrong results loses.
TEST_F(RoomTest, AMadeUpResultChangesNothing) {
  Prepare();
  CCRoundResultRequest lie;
  *lie.mutable_rrs()->mutable_balls() = Found(*one).ball_pos();
  lie.mutable_rrs()->set_turn(1);
  lie.mutable_rrs()->set_win(0);
  one->SendToServer(lie);
  // A single report decides nothing while the opponent's is missing. It stays stored, though, and
  // this is why the shot below is refused.
  EXPECT_TRUE(one->heard[105].empty());
  const auto shot = Shot(Found(*one));
  one->SendToServer(shot);
  EXPECT_EQ(one->Last<CCNewShootResponse>().result(), 22) << "it has said how the round ended";

  Pass(31);
  for (int round = 0; round < 3; ++round) {
    SCOPED_TRACE(round);
    EXPECT_TRUE(one->heard[105].empty());
    // Replaces the report from above, so the first round counts as one wrong result and not as
    // two. The third round is the one that exceeds the two forgiven results.
    one->SendToServer(lie);
    CCRoundResultRequest timeOut;
    *timeOut.mutable_rrs()->mutable_balls() = Found(*one).ball_pos();
    // Without a shot the turn changes in each round. After the first one it is the other player's
    // turn, which is 1 from their own view, and after the second one it is 2.
    timeOut.mutable_rrs()->set_turn(round % 2 ? 2 : 1);
    timeOut.mutable_rrs()->set_win(-1);
    other->SendToServer(timeOut);
    Prepare();
  }
  EXPECT_FALSE(End(*one).is_win());
  EXPECT_TRUE(End(*other).is_win());
}

TEST_F(RoomTest, AfterALostLineTheShotGoesOnWhereItWas) {
  Prepare();
  CCPVPRequest view;
  view.set_user_id("-");
  view.set_type(Var::TYPE_SWITCHVIEW_BTN);
  view.mutable_data()->set_view_state(1);
  one->SendToServer(view);
  const auto shot = Shot(Found(*one));
  one->SendToServer(shot);
  const auto playing = [](Guest& guest, const CCLoginResponse& as) {
    return guest.LogIn(as).other().cur_play_game_state();
  };
  const auto login = other->Last<CCLoginResponse>();
  other->Close();
  EXPECT_EQ(one->Last<CCWaitOppoResponse>().offline_end_time() - server->Now(), 40000);
  EXPECT_EQ(one->Last<CCOppoNetStateResponse>().oppo_net_state(), 2);
  // 20 s are less than the 40 s that the match waits, so the player can return to it.
  Pass(20);
  auto state = playing(*other, login);
  EXPECT_EQ(state.state(), 0);
  EXPECT_EQ(state.pvp_state().syncdata().view_state(), 1) << "both look from behind the cue";
  EXPECT_TRUE(state.pvp_state().syncdata().shoot_status().has_shooted());
  EXPECT_EQ(state.pvp_state().syncdata().self_player_status().rrs().confirm_state(), 1);
  EXPECT_EQ(one->Last<CCWaitOppoResponse>().offline_end_time(), -1);

  const auto result = Result(shot, false);
  other->SendToServer(result);
  other->Close();
  state = playing(*other, login);
  const auto& kept = state.pvp_state().syncdata().self_player_status().rrs();
  EXPECT_EQ(kept.confirm_state(), 2);
  EXPECT_EQ(kept.turn(), result.rrs().turn());
  // The report is kept while the connection is lost, so the game needn't simulate the shot again
  // after the login.
  EXPECT_EQ(kept.balls(8).pos_x(), result.rrs().balls(8).pos_x());

  other->Close();
  // The second absence has a limit of its own: 40 s from the last Close, and not from the first
  // one.
  Pass(41);
  EXPECT_TRUE(End(*one).is_win());
  EXPECT_EQ(End(*one).game_over_reason(), Room::kLostTheLine);
  state = playing(*other, login);
  EXPECT_EQ(state.state(), 1);
  EXPECT_EQ(state.pvp_state().syncdata().game_state(), 3);
}

TEST_F(RoomTest, WhoeverShootsAfterAllHasNotHandedTheTurnBack) {
  Prepare();
  auto shot = Shot(Found(*one));
  one->SendToServer(shot);
  for (const auto& guest : {one, other}) {
    auto result = Result(shot, guest == one);
    // Both report the same state, so the server takes it without a simulation. This brings the
    // table to state 3, in which a shot may be handed back.
    result.mutable_rrs()->set_pushout_state(3);
    guest->SendToServer(result);
  }
  Prepare();
  Guest& next = Settled(*one).sync_data().turn() == 1 ? *one : *other;
  CCPVPRequest back;
  back.set_user_id("-");
  back.set_type(Var::TYPE_GIVEUPSTROKE);
  next.SendToServer(back);  // then the connection is lost
  shot = Shot(Settled(next).sync_data());
  next.SendToServer(shot);
  next.SendToServer(Result(shot, true));
  // If the shot still counted as handed back, this one report would settle the round, and there
  // would be a second message. As the player has shot, the opponent's report is necessary again.
  EXPECT_EQ(next.heard[387].size(), 1u) << "the other one still watches the shot";
}

TEST_F(RoomTest, AComputerSitsDownEightSecondsAfterTheLastSearch) {
  const auto alone = std::make_shared<Guest>(*server);
  alone->LogIn();
  CCMatchRequest match;
  match.set_user_id("-");
  match.set_contest_type(kMode);
  const auto plays = [&] { return Room::Of(*alone->account) != nullptr; };
  for (int search = 0; search < 2; ++search) {
    alone->SendToServer(match);
    // After the second search 10 s have passed since the first one, but only 5 s since the last.
    // With 4 more it is 9, which is above the 8 s that count from the last search.
    Pass(5);
    EXPECT_FALSE(plays());
  }
  Pass(4);
  EXPECT_TRUE(plays());
}

TEST_F(RoomTest, WhoeverSearchesAnewIsNotForgottenForTheSearchBefore) {
  const auto alone = std::make_shared<Guest>(*server), late = std::make_shared<Guest>(*server);
  // No computer may sit down here; otherwise the player would have a table before the late one
  // searches.
  server->Execute("opponent nobody");
  CCMatchRequest match;
  match.set_user_id("-");
  match.set_contest_type(kMode);
  alone->LogIn();
  alone->SendToServer(match);
  Pass(14);  // the server asks once, and gets no answer
  alone->SendToServer(match);
  Pass(10);
  EXPECT_EQ(alone->heard[391].size(), 2u);
  late->LogIn();
  late->SendToServer(match);
  // The late player finds the one who has been waiting since the second search. The end of the
  // first search must not have removed that one from the queue.
  EXPECT_TRUE(Room::Of(*alone->account));
}

TEST_F(RoomTest, OnceMoreTakesTwoWishesAndTwoFees) {
  const auto& mode = *VsModeData::GetVsModeDataById(kMode);
  other->SendToServer([] {
    CCLeaveRoomRequest leave;
    leave.set_user_id("-");
    return leave;
  }());
  EXPECT_EQ(End(*one).game_over_reason(), Room::kGaveUp);
  // The winner has paid one fee and received the prize. If the victory brings a new level, its
  // bonus is already in the coins of the message.
  EXPECT_EQ(End(*one).player().coin(), 500 - mode.m_EntryFee + mode.m_Reward + End(*one).lv_up_bonus().num());

  CCReMatchRequest wish;
  wish.set_user_id("-");
  wish.set_oppo_id("-");
  one->SendToServer(wish);
  EXPECT_EQ(other->heard[107].size(), 1u);
  // The first wish only informs the opponent (107). A new match (388) and its fee need the second
  // one.
  EXPECT_EQ(one->heard[388].size(), 1u);
  other->SendToServer(wish);
  EXPECT_EQ(one->heard[388].size(), 2u);
  EXPECT_EQ(Found(*one).self_player_status().score(), 1);
  EXPECT_EQ(other->account->player.coin(), 500 - 2 * mode.m_EntryFee);

  server->Execute("match win", one->account->Id());
  // One coin is missing for the fee, so the second wish becomes a refusal. Player `one`, who is
  // waiting for the rematch, gets it as message 108.
  other->account->player.set_coin(mode.m_EntryFee - 1);
  one->SendToServer(wish);
  other->SendToServer(wish);
  EXPECT_EQ(one->heard[388].size(), 2u);
  EXPECT_EQ(one->heard[108].size(), 1u);

  // The table was lost with the connection. A player who still requests a rematch must get an answer.
  one->Close();
  one->LogIn(one->Last<CCLoginResponse>());
  one->SendToServer(wish);
  EXPECT_EQ(one->heard[108].size(), 2u);
}

}  // namespace
