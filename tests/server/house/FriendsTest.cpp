/*
 * Tests what two players do to each other: friend requests, chat, presents, letters and challenges
 * to a match. Each player has a guest that sends requests and collects in `heard`, by message
 * code, what the server sends, so a test acts as one player and checks what reaches the other. The
 * server keeps its accounts in a temporary folder, which lets a test restart it and log the same
 * two in again. A match needs a challenge and then a yes from both sides, first from the friend
 * and then from the challenger.
 */
#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "engine/io/Files.h"
#include "server/house/Guest.h"
#include "server/house/Room.h"
#include "support/Folder.h"

namespace {

// Results in the answer to a challenge.
constexpr int kYes = 0, kNo = 1;

/// Two players who are friends.
class FriendsTest : public testing::Test {
 protected:
  FriendsTest() {
    // Must come before `GameData` loads and the server opens.
    setDataFolder(folder.path);
    GameData::Restart();
    GameData::Load();
    Open();
    for (Player* who : {&anna, &bert}) {
      who->game = std::make_shared<Guest>(*server);
      who->login = who->game->LogIn();
    }
  }
  // `login` outlives a change of `game`: after a restart, a new guest logs in with it to reach the
  // same account. `Own` goes through the current guest, so it follows that change.
  struct Player {
    std::shared_ptr<Guest> game;
    CCLoginResponse login;
    const std::string& Id() const { return login.player().id(); }
    Account& Own() const { return *game->account; }
  };

  void Open() {
    // The old server is gone before the new one opens the same folder. Guests of the old one must
    // be replaced before they are used again.
    server.reset();
    server.emplace(TestServer::Setup{.folder = folder.path / "house"});
    server->clock.pace = 0;
  }
  static int Handle(Player& who, int type, const std::string& target) {
    CCHandleFriendsRequest request;
    request.set_uid("-");
    request.set_type(type);
    request.add_friend_ids(target);
    who.game->SendToServer(request);
    const auto answer = who.game->Last<CCHandleFriendsResponse>();
    // -1 also covers an answer with several items, so it can't pass for a result of the server.
    return answer.items_size() == 1 ? answer.items(0).result() : -1;
  }
  static int Accept(Player& who, const std::string& asker) {
    CCHandleFriendAddRequestsRequest request;
    request.set_uid("-");
    request.add_request_ids(asker);
    who.game->SendToServer(request);
    return who.game->Last<CCHandleFriendAddRequestsResponse>().items(0).result();
  }
  void Befriend() {
    Handle(anna, Var::HANDLE_FRIEND_TYPE_ADD, bert.Id());
    Accept(bert, anna.Id());
  }
  static void Challenge(Player& who, const std::string& target, int mode = 1) {
    CCFriendMatchRequest request;
    request.set_uid("-");
    request.set_friend_id(target);
    request.set_contest_type(mode);
    who.game->SendToServer(request);
  }
  static void Answer(Player& who, const std::string& target, int result, int mode = 1) {
    CCFriendMatchResponse answer;
    answer.set_result(result);
    answer.set_friend_id(target);
    answer.set_contest_type(mode);
    who.game->SendToServer(answer);
  }
  static void Leave(Player& who) {
    CCMatchQuitRequest quit;
    quit.set_user_id("-");
    who.game->SendToServer(quit);
  }
  /// The last answer to a challenge since the previous call; -1: none.
  static int Heard(Player& who) {
    const bool any = !who.game->heard[365].empty();
    const int result = any ? who.game->Last<CCFriendMatchResponse>().result() : -1;
    // Cleared so that an answer from an earlier step can't satisfy a later check.
    who.game->heard[365].clear();
    return result;
  }
  static CCFriendItemEx Known(Player& who, const std::string& id) {
    who.game->SendToServer([] {
      CCGetFriendsRequest request;
      request.set_uid("-");
      request.set_t_id(5);
      return request;
    }());
    const auto list = who.game->Last<CCGetFriendsResponse>();
    for (const auto& item : list.items())
      if (item.item().uid() == id) return item;
    // A stranger gives an empty entry, which callers recognise by `has_item()`.
    return {};
  }

  Folder folder;
  std::optional<TestServer> server;
  Player anna, bert;
};

TEST_F(FriendsTest, AreFriendsOnlyOnceBothWantIt) {
  EXPECT_EQ(Handle(anna, Var::HANDLE_FRIEND_TYPE_SEND_GIFT, bert.Id()), Var::RESULT_ERR_FRIEND_NOT_EXIST);
  EXPECT_FALSE(Known(anna, bert.Id()).has_item()) << "a present makes no friends";
  EXPECT_EQ(Accept(bert, anna.Id()), Var::RESULT_ERR_USER_NOT_FOUND) << "nobody has asked";

  EXPECT_EQ(Handle(anna, Var::HANDLE_FRIEND_TYPE_ADD, bert.Id()), 0);
  EXPECT_EQ(bert.game->Last<CCGetFriendAddRequestsResponse>().itemexs(0).player_info_item().id(), anna.Id());
  EXPECT_EQ(Accept(bert, anna.Id()), 0);
  EXPECT_EQ(anna.game->Last<CCFriendAddRequestsResultResponse>().item().id(), bert.Id());
  // Both sides are sent a list of friends, not only the one who asked.
  for (Player* who : {&anna, &bert}) EXPECT_EQ(who->game->Last<CCGetFriendsResponse>().t_id(), -2);
  EXPECT_EQ(Handle(anna, Var::HANDLE_FRIEND_TYPE_ADD, bert.Id()), Var::RESULT_ERR_EXIST);

  // One side is enough to end a friendship: the other is told, and loses the entry too.
  EXPECT_EQ(Handle(bert, Var::HANDLE_FRIEND_TYPE_DELETE, anna.Id()), 0);
  EXPECT_EQ(anna.game->Last<CCHandleFriendsResponse>().items(0).target_id(), bert.Id());
  EXPECT_FALSE(Known(anna, bert.Id()).has_item());

  // With this setting off, the request is refused at once.
  bert.Own().player.mutable_setting_data()->set_accept_add_friend(false);
  EXPECT_EQ(Handle(anna, Var::HANDLE_FRIEND_TYPE_ADD, bert.Id()), Var::RESULT_ERR_INVALID);
}

TEST_F(FriendsTest, SeeWhoComesAndPlaysAndHearLaterWhatWasSaid) {
  Befriend();
  // Bert must be away before the line is sent, so that the server has to keep it, even over the
  // restart. The states seen in this test are 1 for away, 2 for in a match and 0 for back from it.
  bert.game->Close();
  EXPECT_EQ(anna.game->Last<CCFriendStateUpdateResponse>().state().state(), 1);
  CCFriendsChatRequest line;
  line.set_uid("-");
  line.set_friend_id(bert.Id());
  line.set_content("Where are you?");
  line.set_t_id(1);
  anna.game->SendToServer(line);

  Open();
  for (Player* who : {&anna, &bert}) {
    who->game = std::make_shared<Guest>(*server);
    who->game->LogIn(who->login);
  }
  EXPECT_TRUE(bert.game->heard[363].empty()) << "doesn't know yet who that is";
  // This request makes the server send the list of friends, and the kept chat line follows it.
  bert.game->SendToServer(CCGetFriendAddRequestsRequest());
  EXPECT_GE(bert.game->Last<CCGetFriendsResponse>().t_id(), 0);
  EXPECT_EQ(bert.game->Last<CCGetFriendsChatMessageResponse>().messages(0).messages(0).content(),
            "Where are you?");

  const auto room = Room::Open(*server, anna.game->account, bert.game->account, 1);
  EXPECT_EQ(Known(anna, bert.Id()).state().state(), 2);
  // Seat 0 is Anna, the first account given to `Open`, so the win counts for her and appears as
  // the opponent's score in Bert's list.
  room->End(0, Room::kPlayedOut);
  EXPECT_EQ(Known(anna, bert.Id()).state().state(), 0);
  EXPECT_EQ(Known(anna, bert.Id()).item().vs_score_self(), 1);
  EXPECT_EQ(Known(bert, anna.Id()).item().vs_score_oppo(), 1);
}

TEST_F(FriendsTest, GiveOnePresentADay) {
  Befriend();
  const int64_t coins = bert.Own().player.coin();
  EXPECT_EQ(Handle(anna, Var::HANDLE_FRIEND_TYPE_SEND_GIFT, bert.Id()), 0);
  EXPECT_EQ(Handle(anna, Var::HANDLE_FRIEND_TYPE_SEND_GIFT, bert.Id()), Var::RESULT_ERR_OWNED);
  const auto gift = bert.game->Last<CCNewMailsResponse>().items(0).item();
  EXPECT_EQ(gift.sender_id(), anna.Id());
  CCHandleMailsRequest take;
  take.set_user_id("-");
  take.set_type(Var::HANDLE_MAILS_TYPE_GET_ATTACHMENT);
  take.add_times(gift.time());
  // The second attempt is refused with 1, and the balance stays at 100 above the start: a present
  // pays once.
  for (const int result : {0, 1}) {
    bert.game->SendToServer(take);
    EXPECT_EQ(bert.game->Last<CCHandleMailsResponse>().item(0).result(), result);
    EXPECT_EQ(bert.Own().player.coin(), coins + 100);
  }
  server->Later(ServerClock::kDay);
  anna.game->LogIn(anna.login);
  EXPECT_EQ(Handle(anna, Var::HANDLE_FRIEND_TYPE_SEND_GIFT, bert.Id()), 0);
}

TEST_F(FriendsTest, ALetterIsEmptiedOnceAndGoesWithItsTime) {
  server->Execute("mail \"Cup\" \"Well played\" 1%0%7", anna.Id());
  const auto list = [&] {
    anna.game->SendToServer(CCGetMailsRequest());
    return anna.game->Last<CCGetMailsResponse>().items_size();
  };
  // The fourth is the letter sent above. After eight days all four have expired.
  ASSERT_EQ(list(), 4) << "three for whoever is new";
  server->Later(8 * ServerClock::kDay);
  anna.game->LogIn(anna.login);
  EXPECT_EQ(list(), 0);
}

TEST_F(FriendsTest, ChallengesEndAtOneTableOrWithAWordToTheOther) {
  Befriend();
  Challenge(anna, bert.Id());
  EXPECT_EQ(bert.game->Last<CCFriendMatchRequest>().friend_id(), anna.Id());
  Answer(bert, anna.Id(), kYes);
  EXPECT_EQ(Heard(anna), kYes);
  // Bert's yes only reaches Anna. The table opens, and the fee of 100 is taken, when she confirms.
  EXPECT_FALSE(Room::Of(anna.Own()));
  Answer(anna, bert.Id(), kYes);
  ASSERT_TRUE(Room::IsPlaying(anna.Own()));
  EXPECT_EQ(Room::Of(anna.Own()), Room::Of(bert.Own()));
  EXPECT_EQ(anna.Own().player.coin(), anna.login.player().coin() - 100);
  Challenge(anna, bert.Id());
  EXPECT_EQ(Heard(anna), kNo) << "both sit in a match";
  Room::Of(anna.Own())->End(0, Room::kPlayedOut);

  // Ways in which a challenge fails, each with the player who must hear the no. Where Anna hears a
  // yes first, `Heard` takes it away so that the no is what remains. The lost line must come last,
  // because nobody opens Anna's connection again.
  const struct {
    const char* what;
    std::function<void()> happens;
    Player* hears;
  } ends[] = {
      {"no", [&] { Answer(bert, anna.Id(), kNo); }, &anna},
      {"leaves the screen", [&] { Answer(bert, anna.Id(), kYes), Heard(anna), Leave(bert); }, &anna},
      {"no at last", [&] { Answer(bert, anna.Id(), kYes), Answer(anna, bert.Id(), kNo); }, &bert},
      {"a poor friend",
       [&] { Answer(bert, anna.Id(), kYes), anna.Own().player.set_coin(5), Answer(anna, bert.Id(), kYes); },
       &bert},
      {"another room than was asked",
       [&] { anna.Own().player.set_coin(500), Answer(bert, anna.Id(), kYes, 2); }, &anna},
      {"a lost line", [&] { anna.game->Close(); }, &bert},
  };
  for (const auto& end : ends) {
    Heard(anna), Heard(bert);
    // Restores the balance, since the case of the poor friend leaves Anna with 5 coins, less than
    // the fee.
    anna.Own().player.set_coin(500);
    Challenge(anna, bert.Id());
    end.happens();
    EXPECT_EQ(Heard(*end.hears), kNo) << end.what;
    EXPECT_FALSE(Room::IsPlaying(bert.Own())) << end.what;
  }
}

TEST_F(FriendsTest, WhoKnocksFirstChoosesTheRoom) {
  Befriend();
  Challenge(anna, bert.Id(), 1);
  // Anna's challenge already stands, so Bert's isn't passed on to her and its mode 2 is dropped.
  // Both then agree to mode 1, in the usual order.
  Challenge(bert, anna.Id(), 2);
  EXPECT_TRUE(anna.game->heard[65].empty());
  Answer(bert, anna.Id(), kYes, 1);
  Answer(anna, bert.Id(), kYes, 1);
  ASSERT_TRUE(Room::IsPlaying(anna.Own()));
  EXPECT_EQ(Room::Of(anna.Own())->Mode(), 1);
}

}  // namespace
