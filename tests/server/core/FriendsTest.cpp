/*
 * Tests friendships, chat, gifts, mails and challenges between two players on one server. Each
 * player has a client of their own, and an action of one is checked in the messages that the other
 * receives or in the accounts on the server. The server keeps its data in a temporary folder, so
 * it can be restarted in the middle of a test with the same accounts. A challenge runs in three
 * steps: the request, the friend's answer and the challenger's confirmation, which opens the room.
 */
#include <gtest/gtest.h>

#include "core/values/Var.h"
#include "data/GameData.h"
#include "server/core/Room.h"
#include "server/core/TestClient.h"
#include "support/Folder.h"

namespace {

constexpr int kYes = Var::FRIEND_MATCH_RESULT_OK, kNo = Var::FRIEND_MATCH_RESULT_REFUSE;
constexpr int kMode = 1, kOtherMode = 2;  // 8-ball

/// Two players. `Befriend` makes them friends.
class FriendsTest : public testing::Test {
 protected:
  // The server has to be started before the loop, because each client is constructed from it.
  FriendsTest() {
    GameData::Restart();
    GameData::Load();
    StartServer();
    for (Player* player : {&anna, &bert}) {
      player->game = std::make_shared<TestClient>(*server);
      player->login = player->game->LogIn();
    }
  }
  // `login` outlives the client: after a restart of the server, `game` is replaced, and the saved
  // answer logs the same player in again. `Id` therefore works without a connection, while
  // `GetAccount` needs a client that has logged in.
  struct Player {
    std::shared_ptr<TestClient> game;
    CCLoginResponse login;
    const std::string& Id() const { return login.player().id(); }
    Account& GetAccount() const { return *game->account; }
  };

  /// Starts the server, or restarts it with the same accounts.
  void StartServer() {
    // The old server is gone before the new one opens the same folder. Clients belong to the
    // server that they were created with, so after a restart each player needs a new client.
    server.reset();
    server.emplace(TestServer::Setup{.folder = folder.path / "server"});
    server->clock.pauseFactor = 0;
  }
  /// Sends a friend request or a gift, or ends a friendship. Returns the result.
  static int Handle(Player& player, int type, const std::string& target) {
    CCHandleFriendsRequest request;
    request.set_uid(kIgnored);
    request.set_type(type);
    request.add_friend_ids(target);
    player.game->SendToServer(request);
    const auto answer = player.game->Last<CCHandleFriendsResponse>();
    // -1 means that the answer didn't contain exactly one result, so a missing result can't pass
    // for 0, which is success.
    return answer.items_size() == 1 ? answer.items(0).result() : -1;
  }
  /// Accepts a friend request.
  static int Accept(Player& player, const std::string& senderId) {
    CCHandleFriendAddRequestsRequest request;
    request.set_uid(kIgnored);
    request.add_request_ids(senderId);
    player.game->SendToServer(request);
    // Expects one item in every answer, also when the request is refused, because the reason for
    // the refusal is in that item.
    return player.game->Last<CCHandleFriendAddRequestsResponse>().items(0).result();
  }
  // The request has to come first; without it, the server answers the acceptance with an error.
  // Both results are ignored here, since the first test checks them.
  void Befriend() {
    Handle(anna, Var::HANDLE_FRIEND_TYPE_ADD, bert.Id());
    Accept(bert, anna.Id());
  }
  static void Challenge(Player& player, const std::string& target, int mode = kMode) {
    CCFriendMatchRequest request;
    request.set_uid(kIgnored);
    request.set_friend_id(target);
    request.set_contest_type(mode);
    player.game->SendToServer(request);
  }
  /// Answers a challenge, or confirms the match after the friend has accepted.
  static void Answer(Player& player, const std::string& target, int result, int mode = kMode) {
    CCFriendMatchResponse answer;
    answer.set_result(result);
    answer.set_friend_id(target);
    answer.set_contest_type(mode);
    player.game->SendToServer(answer);
  }
  static void StopWaiting(Player& player) {
    CCMatchQuitRequest quit;
    quit.set_user_id(kIgnored);
    player.game->SendToServer(quit);
  }
  /// Returns the result of the last answer to a challenge since the previous call; -1: there was no answer.
  static int TakeAnswer(Player& player) {
    const bool hasAnswer = player.game->Count<CCFriendMatchResponse>() > 0;
    const int result = hasAnswer ? player.game->Last<CCFriendMatchResponse>().result() : -1;
    // Clearing the list makes each answer count once, so a test can tell a new refusal from an
    // older one.
    player.game->received[CodeOf<CCFriendMatchResponse>].clear();
    return result;
  }
  static CCFriendItemEx FriendEntry(Player& player, const std::string& id) {
    CCGetFriendsRequest request;
    request.set_uid(kIgnored);
    request.set_t_id(5);  // time of the request: any value
    player.game->SendToServer(request);
    const auto list = player.game->Last<CCGetFriendsResponse>();
    for (const auto& item : list.items())
      if (item.item().uid() == id) return item;
    // Without a friendship the entry is empty, and the tests recognize this by `has_item()`.
    return {};
  }

  // The order of these members matters: they are destroyed from the last to the first, so the
  // clients go before the server, and the server before the folder in which it stores its data.
  Folder folder;
  std::optional<TestServer> server;
  Player anna, bert;
};

TEST_F(FriendsTest, AFriendshipNeedsBothPlayers) {
  EXPECT_EQ(Handle(anna, Var::HANDLE_FRIEND_TYPE_SEND_GIFT, bert.Id()), Var::RESULT_ERR_FRIEND_NOT_EXIST);
  EXPECT_FALSE(FriendEntry(anna, bert.Id()).has_item()) << "a gift makes no friends";
  // Nobody has asked yet, so an acceptance alone must not create a friendship.
  EXPECT_EQ(Accept(bert, anna.Id()), Var::RESULT_ERR_USER_NOT_FOUND) << "there is no friend request";

  EXPECT_EQ(Handle(anna, Var::HANDLE_FRIEND_TYPE_ADD, bert.Id()), 0);
  EXPECT_EQ(bert.game->Last<CCGetFriendAddRequestsResponse>().itemexs(0).player_info_item().id(), anna.Id());
  EXPECT_EQ(Accept(bert, anna.Id()), 0);
  EXPECT_EQ(anna.game->Last<CCFriendAddRequestsResultResponse>().item().id(), bert.Id());
  constexpr int kNewFriend = -2;  // the message contains only the new friend, not the whole list
  for (Player* player : {&anna, &bert})
    EXPECT_EQ(player->game->Last<CCGetFriendsResponse>().t_id(), kNewFriend);
  EXPECT_EQ(Handle(anna, Var::HANDLE_FRIEND_TYPE_ADD, bert.Id()), Var::RESULT_ERR_EXIST);

  // Either side can end the friendship. Anna gets a message that names Bert, although she has sent
  // nothing, and he disappears from her list, too.
  EXPECT_EQ(Handle(bert, Var::HANDLE_FRIEND_TYPE_DELETE, anna.Id()), 0);
  EXPECT_EQ(anna.game->Last<CCHandleFriendsResponse>().items(0).target_id(), bert.Id());
  EXPECT_FALSE(FriendEntry(anna, bert.Id()).has_item());

  // Changed directly in the account, without a message from the game. With this setting off, even
  // a request from a former friend is refused.
  bert.GetAccount().player.mutable_setting_data()->set_accept_add_friend(false);
  EXPECT_EQ(Handle(anna, Var::HANDLE_FRIEND_TYPE_ADD, bert.Id()), Var::RESULT_ERR_INVALID);
}

TEST_F(FriendsTest, FriendsSeeTheStateOfEachOtherAndGetMissedMessages) {
  Befriend();
  bert.game->Close();
  EXPECT_EQ(anna.game->Last<CCFriendStateUpdateResponse>().state().state(), Var::GAME_STATE_OFFLINE);
  CCFriendsChatRequest message;
  message.set_uid(kIgnored);
  message.set_friend_id(bert.Id());
  message.set_content("Where are you?");
  message.set_t_id(1);  // time of the message: any value
  // Bert is offline now, and the server restarts before he returns, so the message must have been
  // stored to reach him.
  anna.game->SendToServer(message);

  StartServer();
  for (Player* player : {&anna, &bert}) {
    player->game = std::make_shared<TestClient>(*server);
    player->game->LogIn(player->login);
  }
  // A message that arrives before the list of friends would have no known sender in the game, so
  // the server has to hold it back until the list is sent.
  EXPECT_EQ(bert.game->Count<CCGetFriendsChatMessageResponse>(), 0u)
      << "the game doesn't know its friends yet";
  bert.game->SendToServer(CCGetFriendAddRequestsRequest());  // then the server sends the friends, too
  EXPECT_GE(bert.game->Last<CCGetFriendsResponse>().t_id(), 0) << "this must be the whole list of friends";
  EXPECT_EQ(bert.game->Last<CCGetFriendsChatMessageResponse>().messages(0).messages(0).content(),
            "Where are you?");

  // Opens the room directly, without a challenge. Anna is passed first, so she is player 0, the
  // winner given to `End` below.
  const auto room = Room::Open(*server, anna.game->account, bert.game->account, kMode);
  EXPECT_EQ(FriendEntry(anna, bert.Id()).state().state(), Var::GAME_STATE_INGAME);
  room->End(/*winner=*/0, Room::kPlayedOut);  // anna wins
  EXPECT_EQ(FriendEntry(anna, bert.Id()).state().state(), Var::GAME_STATE_ONLINE);
  // The same win is seen from both sides: as Anna's own score in her entry for Bert, and as the
  // opponent's score in his entry for her.
  EXPECT_EQ(FriendEntry(anna, bert.Id()).item().vs_score_self(), 1);
  EXPECT_EQ(FriendEntry(bert, anna.Id()).item().vs_score_oppo(), 1);
}

TEST_F(FriendsTest, AFriendCanGetOneGiftADay) {
  Befriend();
  const int64_t coins = bert.GetAccount().player.coin();
  EXPECT_EQ(Handle(anna, Var::HANDLE_FRIEND_TYPE_SEND_GIFT, bert.Id()), 0);
  EXPECT_EQ(Handle(anna, Var::HANDLE_FRIEND_TYPE_SEND_GIFT, bert.Id()), Var::RESULT_ERR_OWNED);
  const auto gift = bert.game->Last<CCNewMailsResponse>().items(0).item();
  EXPECT_EQ(gift.sender_id(), anna.Id());
  CCHandleMailsRequest request;
  request.set_user_id(kIgnored);
  request.set_type(Var::HANDLE_MAILS_TYPE_GET_ATTACHMENT);
  // A mail is identified by its time, so the gift's time is what selects its attachment.
  request.add_times(gift.time());
  constexpr int kGiven = 0, kTakenAlready = 1;
  // Sends the same request twice. The first one pays 100 coins; the second must report the
  // attachment as taken and leave the balance unchanged.
  for (const int result : {kGiven, kTakenAlready}) {
    bert.game->SendToServer(request);
    EXPECT_EQ(bert.game->Last<CCHandleMailsResponse>().item(0).result(), result);
    EXPECT_EQ(bert.GetAccount().player.coin(), coins + 100) << "a gift contains 100 coins";
  }
  server->JumpAhead(ServerClock::kDay);
  // Logs in again after the jump. On the new day the limit of one gift per friend starts afresh.
  anna.game->LogIn(anna.login);
  EXPECT_EQ(Handle(anna, Var::HANDLE_FRIEND_TYPE_SEND_GIFT, bert.Id()), 0);
}

TEST_F(FriendsTest, AMailExpiresAfterAWeek) {
  server->Execute("mail \"Cup\" \"Well played\" 1%0%7", anna.Id());  // with 7 gems
  // Asks the server each time, so expired mails are judged by the current time of the server.
  const auto mailCount = [&] {
    anna.game->SendToServer(CCGetMailsRequest());
    return anna.game->Last<CCGetMailsResponse>().items_size();
  };
  ASSERT_EQ(mailCount(), 4) << "three mails are for every new player";
  // Eight days, safely past the seven after which a mail expires; the three mails for new players
  // must be gone as well.
  server->JumpAhead(8 * ServerClock::kDay);
  anna.game->LogIn(anna.login);
  EXPECT_EQ(mailCount(), 0);
}

TEST_F(FriendsTest, AChallengeEndsWithAMatchOrARefusal) {
  Befriend();
  Challenge(anna, bert.Id());
  EXPECT_EQ(bert.game->Last<CCFriendMatchRequest>().friend_id(), anna.Id());
  Answer(bert, anna.Id(), kYes);
  EXPECT_EQ(TakeAnswer(anna), kYes);
  // Bert's yes alone opens no room and takes no fee. This leaves Anna the chance to decline, which
  // one of the cases below uses.
  EXPECT_FALSE(Room::Of(anna.GetAccount()));
  Answer(anna, bert.Id(), kYes);  // the match begins only when the challenger has confirmed it
  ASSERT_TRUE(Room::IsPlaying(anna.GetAccount()));
  EXPECT_EQ(Room::Of(anna.GetAccount()), Room::Of(bert.GetAccount()));
  EXPECT_EQ(anna.GetAccount().player.coin(), anna.login.player().coin() - 100) << "the entry fee";
  // During a match, the server refuses by itself, and the answer goes back to the challenger.
  Challenge(anna, bert.Id());
  EXPECT_EQ(TakeAnswer(anna), kNo) << "both are in a match";
  // Ends the match, because the cases below need both players to be free.
  Room::Of(anna.GetAccount())->End(/*winner=*/0, Room::kPlayedOut);

  // Each case starts with a fresh challenge from Anna to Bert. `action` makes it fail, and
  // `notified` is the player who must be told, which is the one who didn't cause the end unless
  // the server refuses by itself.
  const struct {
    const char* reason;  // why the challenge ends
    std::function<void()> action;
    Player* notified;
  } cases[] = {
      {"the friend refuses", [&] { Answer(bert, anna.Id(), kNo); }, &anna},
      {"the friend accepts, then leaves the screen",
       [&] {
         Answer(bert, anna.Id(), kYes);
         // Removes Bert's yes, so that the check after the case can only find the refusal caused
         // by his leaving.
         TakeAnswer(anna);
         StopWaiting(bert);
       },
       &anna},
      {"the friend accepts, but the player doesn't confirm",
       [&] {
         Answer(bert, anna.Id(), kYes);
         Answer(anna, bert.Id(), kNo);
       },
       &bert},
      {"the player can't pay the fee any more",
       [&] {
         Answer(bert, anna.Id(), kYes);
         // Below the entry fee of 100. The fee must therefore be checked again at the
         // confirmation, not only when the challenge is sent.
         anna.GetAccount().player.set_coin(5);
         Answer(anna, bert.Id(), kYes);
       },
       &bert},
      {"the friend accepts another mode", [&] { Answer(bert, anna.Id(), kYes, kOtherMode); }, &anna},
      {"the player loses the connection", [&] { anna.game->Close(); }, &bert},
  };
  // The order matters at the end: the last case closes Anna's connection, and a case after it
  // couldn't send a challenge for her.
  for (const auto& [reason, action, notified] : cases) {
    for (Player* player : {&anna, &bert}) TakeAnswer(*player);  // removes the answers of the previous case
    // One case leaves her with 5 coins, so the balance is restored before each challenge.
    anna.GetAccount().player.set_coin(500);
    Challenge(anna, bert.Id());
    action();
    EXPECT_EQ(TakeAnswer(*notified), kNo) << reason;
    EXPECT_FALSE(Room::IsPlaying(bert.GetAccount())) << reason;
  }
}

TEST_F(FriendsTest, OfTwoChallengesTheFirstOneCounts) {
  Befriend();
  Challenge(anna, bert.Id(), kMode);
  // Bert's challenge crosses Anna's, which is still open. It must not reach her, and his yes below
  // then refers to her challenge.
  Challenge(bert, anna.Id(), kOtherMode);
  EXPECT_EQ(anna.game->Count<CCFriendMatchRequest>(), 0u);
  Answer(bert, anna.Id(), kYes);
  Answer(anna, bert.Id(), kYes);
  ASSERT_TRUE(Room::IsPlaying(anna.GetAccount()));
  // The two challenges differ in their mode, so the mode of the room shows which of them has led
  // to the match.
  EXPECT_EQ(Room::Of(anna.GetAccount())->Mode(), kMode);
}

}  // namespace
