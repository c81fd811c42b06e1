/*
 * Feeds made-up server messages to the friend list, the friend requests and the mailbox, and
 * checks what they and their dialogs show afterwards. The static helpers of `SocialTest` fill a
 * protobuf message, and `Receive` serializes it and hands it to `NetMgr`, so it reaches its
 * handler as bytes. `FriendMgr`, `MailBox` and `GameData` are singletons and outlast a test, which
 * is why the fixture resets them through the change of account. The tests on `Screens` borrow the
 * same helpers to change data under an open dialog, but the constructor of `SocialTest` doesn't
 * run for them.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "core/CoreTypes.h"
#include "core/module/GlobalEvent.h"
#include "core/time/TimeUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/tables/play/VsModeData.h"
#include "dialogs/DialogTypes.h"
#include "dialogs/rewards/UniverseDlgCtr.h"
#include "engine/input/Touch.h"
#include "engine/scene/Scenes.h"
#include "net/NetMgr.h"
#include "platform/Platform.h"
#include "player/PlayerTypes.h"
#include "player/friends/FriendMgr.h"
#include "proto/poolproto.h"
#include "social/SocialTypes.h"
#include "social/friends/ChallengeDlgs.h"
#include "social/friends/FriendDlgCtr.h"
#include "social/friends/FriendDlgs.h"
#include "social/mail/MailBox.h"
#include "social/mail/MailDlgCtr.h"
#include "ui/Screens.h"
#include "ui/host/DlgPanelCtr.h"

namespace {

// `t_id` of the server's message with friends: all friends, or a single friend who has changed or is new.
constexpr int64_t kFullList = 1, kChangedFriend = -1, kNewFriend = -2;
constexpr int kOnline = 0, kOffline = 1, kInMatch = 2;  // as the server sends them

// The helpers are public and static because the tests on the fixture `Screens` call them without
// an object of this class.
class SocialTest : public testing::Test {
 public:
  // The event comes last, so its listeners already find the restarted data and the id "me".
  SocialTest() {
    GameData::Restart();
    GameData::Instance().playerData.id = "me";
    GlobalEvent::onAccountChanged.Invoke();  // clears the friends and mails of the previous test
  }
  // Without `pendingRequest`, the message is one that the client didn't ask for, such as a push. A
  // field that the test leaves unset is also missing in the bytes, so the tests can check how
  // omitted fields are handled.
  template <class M>
  static void Receive(const M& answer, std::shared_ptr<const PendingRequest> pendingRequest = nullptr) {
    NetMessage message;
    message.api = CodeOf<M>;
    message.content = answer.SerializeAsString();
    message.answeredRequest = std::move(pendingRequest);
    NetMgr::Instance().messages.Handle(message);
  }
  // Keeps the serialized request next to its code, as `NetMgr` does for an answer. A handler can
  // then read from the body which player was meant if the answer doesn't say it.
  template <class Q>
  static std::shared_ptr<const PendingRequest> PendingRequestFor(const Q& request) {
    return std::make_shared<const PendingRequest>(
        PendingRequest{.api = CodeOf<Q>, .body = request.SerializeAsString()});
  }

  // `tId` decides whether the entries replace the whole list or change a single friend. The id is
  // also used as the name, so a test can compare `Name()` with it.
  static void ReceiveFriends(int64_t tId, std::initializer_list<std::pair<const char*, int>> idsAndStates) {
    CCGetFriendsResponse answer;
    answer.set_t_id(tId);
    for (const auto& [id, state] : idsAndStates) {
      auto& entry = *answer.add_items();
      entry.mutable_item()->set_uid(id);
      entry.mutable_state()->set_name(id);
      entry.mutable_state()->set_state(state);
      entry.mutable_state()->set_show_status_to_friend(true);
    }
    Receive(answer);
  }
  // The outer message groups the chat by friend, and the inner one is a single line of text. Each
  // call adds one unread message for `from`.
  static void ReceiveChatMessage(const char* from) {
    CCGetFriendsChatMessageResponse push;
    auto& chat = *push.add_messages();
    chat.set_friend_id(from);
    auto& line = *chat.add_messages();
    line.set_content("Hello");
    line.set_flag(1);  // written by the friend
    Receive(push);
  }

  // `time` also identifies the mail: the answer in `ReceiveTakenMails` names a mail by nothing
  // else. So each mail of a list needs its own time.
  static void AddMail(CCGetMailsResponse& list, int64_t time, int type, const char* attachment,
                      int deleteType = Var::MAILS_DELETE_TYPE_AUTO) {
    auto& item = *list.add_items()->mutable_item();
    item.set_time(time);
    item.set_type(type);
    item.set_attachment(attachment);
    item.set_delete_type(deleteType);
  }
  // Each mail has its own result, so one answer can accept some mails and refuse others. It is
  // sent without a pending request.
  static void ReceiveTakenMails(std::initializer_list<std::pair<int64_t, int>> timesAndResults) {
    CCHandleMailsResponse answer;
    answer.set_type(Var::HANDLE_MAILS_TYPE_GET_ATTACHMENT);
    for (const auto& [time, result] : timesAndResults) {
      auto& item = *answer.add_item();
      item.set_time(time);
      item.set_result(result);
    }
    Receive(answer);
  }

  // These initializers run before the body of the constructor, so both singletons have been
  // fetched when `onAccountChanged` is invoked there.
  FriendMgr& friends = FriendMgr::Instance();
  MailBox& box = MailBox::Instance();
};

TEST_F(SocialTest, ANewListKeepsMessagesAndAnotherAccountClearsThem) {
  ReceiveChatMessage("ida");
  ReceiveFriends(kFullList, {{"ida", kOffline}, {"jon", kInMatch}, {"eve", kOnline}});
  EXPECT_EQ(friends.Friends()[0]->UserId, "eve") << "friends who can play must come first";
  EXPECT_EQ(friends.Friends()[1]->UserId, "jon");
  const Friend ida = friends.GetFriendData("ida");
  ReceiveChatMessage("ida");
  ReceiveChatMessage("a stranger");
  ReceiveFriends(kFullList, {{"ida", kOnline}, {"jon", kOffline}});
  // A full list must update the record of a friend who stays, not replace it. Otherwise `ida`,
  // which was fetched before, would miss the new state, and the unread messages would be lost.
  EXPECT_EQ(friends.GetFriendData("ida"), ida);
  EXPECT_EQ(ida->UnreadNum(), 2) << "a message that arrives before the first list must count, too";
  EXPECT_EQ(ida->Status.state, kOnline);
  EXPECT_FALSE(friends.IsFriend("eve"));

  ReceiveFriends(kNewFriend, {{"new", kOnline}});
  ReceiveFriends(kChangedFriend, {{"jon", kInMatch}});
  EXPECT_EQ(friends.FriendNum(), 3);
  // A friend in a match counts as online, too: "ida" and "new" are online, and "jon" is in a
  // match.
  EXPECT_EQ(friends.OnlineNum(), 3);
  GlobalEvent::onAccountChanged.Invoke();
  EXPECT_EQ(friends.FriendNum(), 0);
  // A number of 0 could also come from a received list without friends. After a change of account,
  // the list must count as not received yet.
  EXPECT_FALSE(friends.HasFriendList());
}

TEST_F(SocialTest, AFriendKeepsWhatTheServerLeavesOut) {
  ReceiveFriends(kFullList, {{"ida", kOnline}});
  const Friend ida = friends.GetFriendData("ida");
  // `ReceiveFriends` doesn't send these three fields. They get values other than 0 here, so that a
  // push which wrongly overwrites them with defaults is noticed.
  ida->Status.lv = 30;
  ida->Status.iconId = 4;
  ida->Status.iconFrameId = 7;
  CCFriendStateUpdateResponse push;
  push.set_uid("ida");
  // The push has neither a name nor the flag `show_status_to_friend`. Both must stay as the full
  // list set them, or the checks of `Name()` and `HasVisibleState` below fail.
  push.mutable_state()->set_state(kOffline);
  Receive(push);
  EXPECT_EQ(ida->Status.state, kOffline);
  EXPECT_EQ(ida->Name(), "ida");
  // `Level()` is one more than the stored `lv`: 30 is shown as 31.
  EXPECT_EQ(ida->Level(), 31);
  EXPECT_EQ(ida->Status.iconId, 4);
  EXPECT_EQ(ida->Status.iconFrameId, 7);
  EXPECT_TRUE(ida->HasVisibleState(kOffline));
  EXPECT_EQ(ida->LastSeen(), "Last seen minutes ago");

  CCGetFriendsResponse newScore;  // without a state
  newScore.set_t_id(kChangedFriend);
  newScore.add_items()->mutable_item()->set_uid("ida");
  newScore.mutable_items(0)->mutable_item()->set_vs_score_self(2);
  Receive(newScore);
  EXPECT_EQ(ida->VsScoreSelf, 2);
  EXPECT_EQ(ida->Name(), "ida");
  EXPECT_TRUE(ida->HasVisibleState(kOffline));
}

TEST_F(SocialTest, FacebookFriendsAreRequestedAfterTheLoginOfANewAccount) {
  // Counts the requests for Facebook friends and answers every call with an empty result.
  struct Phone : Host {
    int requestCount = 0;
    std::optional<HostValue> Call(std::string_view method, std::span<const HostValue>) override {
      requestCount += method == "internalGetFacebookFriends";
      return {};
    }
  };
  auto host = std::make_unique<Phone>();
  // `Init` takes over the pointer, so the reference must be taken before the move. The object
  // itself stays where it is, and its counter can still be read.
  const Phone& phone = *host;
  Platform::Init(std::move(host));
  Platform::AndroidSDKVersion = Platform::FACEBOOK_MIN_ANDROID_SDK_VERSION;
  GameData::Instance().playerData.other_data.linkFacebookState = true;
  GlobalEvent::onFacebookConnected.Invoke();
  // The constructor of the fixture has just changed the account, and no login has followed. The
  // request must wait for `onLoginSuccess`, which sends it once.
  EXPECT_EQ(phone.requestCount, 0) << "the connection still belongs to the old account";
  GlobalEvent::onLoginSuccess.Invoke();
  EXPECT_EQ(phone.requestCount, 1);
  ReceiveFriends(kFullList, {{"ida", kOnline}});
  GlobalEvent::onFacebookConnected.Invoke();
  EXPECT_EQ(phone.requestCount, 2)
      << "linking the current account may add friends, so they must be requested again";
  // The platform is shared with the tests that follow, so the fake host must not stay in it.
  // `phone` must not be read after this line.
  Platform::Init();
}

TEST_F(SocialTest, OnlyAnAnsweredFriendRequestDisappears) {
  CCGetFriendAddRequestsResponse list;
  list.set_result(Var::RESULT_OK);
  for (const char* id : {"ida", "jon", "ida"}) list.add_itemexs()->mutable_player_info_item()->set_id(id);
  Receive(list);
  ASSERT_EQ(friends.Requests().size(), 2u) << "a player must not be listed twice";
  CCHandleFriendAddRequestsResponse answer;
  auto& item = *answer.add_items();
  item.set_target_id("jon");
  // `item` refers into `answer`, so each `Receive` serializes the result that was set last.
  for (const int tooManyFriends : {18, 19}) {  // this player has, or the other one
    item.set_result(tooManyFriends);
    Receive(answer);
    EXPECT_EQ(friends.Requests().size(), 2u) << "the player can accept the request later";
  }
  item.set_result(Var::RESULT_OK);
  Receive(answer);
  ASSERT_EQ(friends.Requests().size(), 1u);
  EXPECT_EQ(friends.Requests()[0].player.id, "ida");

  friends.RejectRequest("ida");
  // The server sends both requests again, because the rejection was lost with the connection. Only the
  // rejected request stays hidden.
  Receive(list);
  ASSERT_EQ(friends.Requests().size(), 1u);
  EXPECT_EQ(friends.Requests()[0].player.id, "jon");
  // Entry 0 is from "ida". Entry 2 is still her rejected request without a time, and it must not
  // add a third row: the expected two are her new request and the one from "jon".
  list.mutable_itemexs(0)->mutable_item()->set_time(1);  // another time means another request
  Receive(list);
  EXPECT_EQ(friends.Requests().size(), 2u) << "a new request from the same player must appear";
  // The answer to an acceptance was lost with the connection, but the sender is in the list of friends.
  ReceiveFriends(kFullList, {{"ida", kOnline}, {"jon", kOnline}});
  EXPECT_TRUE(friends.Requests().empty());
}

TEST_F(SocialTest, AnAnswerWithoutAPlayerBelongsToItsRequest) {
  CCGetFriendAddRequestsResponse list;
  for (const char* id : {"ida", "jon"}) list.add_itemexs()->mutable_player_info_item()->set_id(id);
  Receive(list);
  std::vector<std::string> answeredIds;
  // The callbacks below refer to local variables, while `FriendMgr` and `NetMgr` outlast the test.
  // So they are registered with `listener`, which ends with it.
  const Alive listener;
  friends.onRequestAnswered.AddListener(listener, [&](auto& whose, int) { answeredIds.push_back(whose); });
  CCHandleFriendAddRequestsRequest acceptance;
  acceptance.add_request_ids("jon");
  CCHandleFriendAddRequestsResponse answer;
  // The entry is empty, so "jon" can only be found in the body of `acceptance`.
  answer.add_items();  // without the player's id
  Receive(answer, PendingRequestFor(acceptance));
  EXPECT_EQ(answeredIds, std::vector<std::string>{"jon"});
  ASSERT_EQ(friends.Requests().size(), 1u);
  EXPECT_EQ(friends.Requests()[0].player.id, "ida");

  friends.SendFriendRequest("eve");
  int requestCount = 0;
  // The listener is added after `SendFriendRequest`, so the first request isn't counted. The
  // expected 1 is the repetition at the login.
  NetMgr::Instance().onRequest.AddListener(
      listener, [&](int api) { requestCount += api == CodeOf<CCHandleFriendsRequest>; });
  GlobalEvent::onLoginSuccess.Invoke();
  EXPECT_EQ(requestCount, 1) << "an unanswered request must be sent again";
  CCHandleFriendsRequest friendRequest;
  friendRequest.add_friend_ids("eve");
  Receive(CCHandleFriendsResponse(), PendingRequestFor(friendRequest));
  GlobalEvent::onLoginSuccess.Invoke();
  EXPECT_EQ(requestCount, 1) << "an answered request must not be sent again";

  ReceiveFriends(kFullList, {{"ida", kOnline}});
  const Friend ida = friends.GetFriendData("ida");
  friends.SendGift({ida});
  ReceiveFriends(kChangedFriend, {{"ida", kOnline}});  // sent before the server received the gift
  CCHandleFriendsRequest gift;
  // Friend requests and gifts use the same message, so the type in the request tells the handler
  // that this answer is about a gift.
  gift.set_type(Var::HANDLE_FRIEND_TYPE_SEND_GIFT);
  gift.add_friend_ids("ida");
  Receive(CCHandleFriendsResponse(), PendingRequestFor(gift));
  // The update in between knew nothing of the gift. It must not make a second gift to "ida"
  // possible.
  EXPECT_FALSE(ida->CanSendGift());
}

TEST_F(SocialTest, TheMailboxFollowsEveryAnswerAndEveryFullList) {
  constexpr int kMail = 0, kGift = 1, kUnknownType = 7;  // as the server sends them
  constexpr int kOk = Var::RESULT_OK, kRefused = 1;
  CCGetMailsResponse list;
  list.set_result(kRefused);  // the result doesn't matter when there are mails
  AddMail(list, 10, kMail, "0%0%500%%1%0%20");
  AddMail(list, 20, kMail, "0%0%5", Var::MAILS_DELETE_TYEP_REQUEST);
  AddMail(list, 30, kMail, "");
  AddMail(list, 40, kGift, "0%0%100");
  AddMail(list, 50, kGift, "0%0%100");
  AddMail(list, 60, kUnknownType, "");
  Receive(list);
  // Mails 10, 20 and 30 are messages, 40 and 50 are gifts, and mail 60 with its unknown type must
  // not be listed here.
  ASSERT_EQ(box.Messages().size(), 3u);
  EXPECT_EQ(box.Messages()[0]->CreateTime, 30) << "the newest mail must come first";
  EXPECT_EQ(box.UnreadNum(), 3);

  // An unrequested answer, which refuses a gift because it is already taken. Only the mails in it change.
  ReceiveTakenMails({{10, kOk}, {20, kOk}, {40, kRefused}});
  // Mail 10 has the automatic delete type and disappears once it is taken. Mail 20 stays until the
  // player deletes it, so the messages are now 30 and 20. Gift 40 disappears although it was
  // refused.
  ASSERT_EQ(box.Messages().size(), 2u);
  EXPECT_TRUE(box.Messages()[1]->CanDelete());
  ASSERT_EQ(box.Gifts().size(), 1u);
  EXPECT_EQ(box.Gifts()[0]->CreateTime, 50);

  // The player has also accepted gift 50, but the connection was lost before the answer arrived. So the gift
  // is missing in the new list. Mail 30 has expired, and mail 70 was written meanwhile.
  CCGetMailsResponse newList;
  AddMail(newList, 20, kMail, "0%0%5", Var::MAILS_DELETE_TYEP_REQUEST);
  AddMail(newList, 70, kMail, "");
  // The new list still describes mail 20 as it was before it was taken. The mailbox must drop what
  // is missing in the list, but keep what it already knows about a mail with the same time.
  Receive(newList);
  EXPECT_EQ(box.Gifts().size(), 0u);
  ASSERT_EQ(box.Messages().size(), 2u);
  EXPECT_EQ(box.Messages()[0]->CreateTime, 70);
  EXPECT_TRUE(box.Messages()[1]->IsTaken()) << "an older list must not undo the answer";
}

TEST_F(SocialTest, VouchersFromAMailAreRequested) {
  CCGetMailsResponse list;
  AddMail(list, 10, Var::MAILS_TYPE_SYSTEM, "0%0%500");
  AddMail(list, 20, Var::MAILS_TYPE_SYSTEM, fmt::format("{}%0%60", Var::ITEM_TYPE_HAMPER_COIN).c_str());
  Receive(list);
  Alive listener;
  int requests = 0;
  NetMgr::Instance().onRequest.AddListener(
      listener, [&requests](int api) { requests += api == CodeOf<CCGetActivityReqeust>; });
  ReceiveTakenMails({{10, Var::RESULT_OK}});
  EXPECT_EQ(requests, 0) << "the answer already contains the coins";
  // Unlike coins, vouchers aren't in this answer, so the client must ask for the activity to learn
  // their new number.
  ReceiveTakenMails({{20, Var::RESULT_OK}});
  EXPECT_EQ(requests, 1);
}

TEST_F(Screens, EachRequestForAttachmentsHasTheFullTimeout) {
  addCoreTypes(types());
  addDialogTypes();
  addPlayerTypes();
  addSocialTypes();
  LoadDialogs();
  MailBox& box = MailBox::Instance();
  CCGetMailsResponse list;
  for (const int64_t time : {10, 20, 30}) SocialTest::AddMail(list, time, Var::MAILS_TYPE_SYSTEM, "0%0%5");
  SocialTest::Receive(list);
  // This must be a copy: mails 10 and 20 leave the mailbox once they are taken, and the indexes
  // into its own list would shift.
  const std::vector<MailPtr> mails = box.Messages();  // the newest first: 30, 20, 10
  // Two requests are answered. The time that they took must not count for the third.
  box.Take({mails[2]});
  stage.seconds(5);
  box.Take({mails[1]});
  stage.seconds(1);
  SocialTest::ReceiveTakenMails({{10, Var::RESULT_OK}, {20, Var::RESULT_OK}});
  auto* dialog = DlgPanelCtr::Instance()->get<UniverseDlgCtr>();
  dialog->ForceHide();
  box.Take({mails[0]});
  // The requests start after 0, 5 and 6 seconds, and this wait ends at 17. Timeouts counted from
  // the first two would have ended by then, at 12 and 17, but the third lasts until 18. Two
  // seconds later, at 19, it must have run out.
  stage.seconds(11);  // the timeout is 12 seconds
  EXPECT_EQ(dialog->title->text, "WAITING");
  stage.seconds(2);
  EXPECT_EQ(dialog->title->text, "NO ANSWER");
}

TEST(MailData, ReadsAttachmentsAndSkipsInvalidOnes) {
  // An attachment is "<type>%<id>%<number>", and "%%" separates attachments. Each text, and how many of its
  // attachments are valid.
  const std::pair<const char*, size_t> cases[] = {{"", 0},       {"0%0%500%%1%0%20", 2}, {"0%0", 0},
                                                  {"0%0%x", 0},  {"%%0%0%5%%", 1},       {"0%0%5%%a%b%c", 1},
                                                  {"1%2%3%4", 0}};
  // Empty parts around "%%" are skipped, and an invalid attachment doesn't spoil a valid one
  // beside it. Four fields are as invalid as two, and the number must be numeric.
  for (const auto& [text, count] : cases) EXPECT_EQ(MailData::ReadAttachment(text).size(), count) << text;
}

TEST_F(SocialTest, AnUnknownAttachmentDoesNotKeepTheLastIcon) {
  Node& node = Node::create("row");
  AttachItem& row = node.add<AttachItem>();
  // The row is built by hand instead of being loaded with a dialog, so the parts that it shows
  // must be set here.
  row.icon = &node.add<Sprite>();
  row.amount = &node.add<Label>();
  row.received = &Node::create("tick", &node);
  constexpr int kUnknownType = 9999;
  // The order matters: the same row shows all cases, and the unknown type must come after a known
  // one, so that there is an old picture to clear.
  const std::pair<int, const char*> cases[] = {
      {Var::ITEM_TYPE_GEM, "Gem_icon0"}, {Var::ITEM_TYPE_FESTIVAL_SPIN, "S_Freeslot"}, {kUnknownType, ""}};
  for (const auto& [type, picture] : cases) {
    row.Show({.Type = type, .Num = 3}, /*isReceived=*/false);
    EXPECT_EQ(row.icon->spriteName, picture);
  }
}

TEST_F(Screens, TheChallengeDialogShowsNewFeesWhenDataIsReloaded) {
  addCoreTypes(types());
  addDialogTypes();
  addPlayerTypes();
  addSocialTypes();
  LoadDialogs();
  auto* dialog =
      dynamic_cast<ChallengeFriendDlgCtr*>(DlgPanelCtr::Instance()->OpenSample("ChallengeFriendDlg"));
  // The cast gives null if the sample is missing or has another type. The test must then stop
  // before it uses the dialog.
  ASSERT_TRUE(dialog);
  constexpr int kRoom = 2;
  // The fee changes after the dialog has opened, so the 7 can only appear if the dialog listens to
  // `onReloaded`. Room 2 is the item at index 1, because the ids of the rooms begin with 1.
  VsModeData::GetVsModeDataById(kRoom)->m_EntryFee = 7;
  GameData::onReloaded.Invoke();
  EXPECT_EQ(dialog->items[kRoom - 1]->fee->text, "Entry Fee 7");
}

TEST_F(Screens, AGiftIsNotSentToAFriendWhoMovesUnderTheFinger) {
  addCoreTypes(types());
  addDialogTypes();
  addPlayerTypes();
  addSocialTypes();
  LoadDialogs();
  FriendMgr& friends = FriendMgr::Instance();
  SocialTest::ReceiveFriends(kFullList, {{"ida", kInMatch}, {"jon", kOffline}});
  DlgPanelCtr::Open<FriendDlgCtr>(/*duration=*/0.5f);
  stage.seconds(2);
  // The button's position is read once, while row 0 still belongs to "ida". The finger goes down
  // and up at this same pixel, although the row below it changes in between.
  const Vec2 first = Touch::pixelOf(*stage.find("Friends/page/list/view/rows/row0/gift")->get<Widget>());
  touch().fingerDown(first);
  stage.steps(2);
  SocialTest::ReceiveFriends(kChangedFriend, {{"jon", kOnline}});  // moves jon to the first row
  touch().fingerUp(first);
  stage.steps(2);
  // The press began on the row of "ida" and ended on that of "jon", so neither of them may have
  // received a gift.
  for (const char* id : {"jon", "ida"}) EXPECT_TRUE(friends.GetFriendData(id)->CanSendGift()) << id;
}

TEST_F(Screens, TheQuestionAboutARemovalClosesWhenTheFriendHasGone) {
  addCoreTypes(types());
  addDialogTypes();
  addPlayerTypes();
  addSocialTypes();
  LoadDialogs();
  const FriendMgr& friends = FriendMgr::Instance();
  SocialTest::ReceiveFriends(kFullList, {{"ida", kOnline}, {"jon", kOnline}});
  const auto* dialog = DlgPanelCtr::Open<RemoveFriendDlgCtr>(friends.GetFriendData("ida"), /*duration=*/0.5f);
  stage.seconds(1);
  // A change of another friend must leave the question open. Only the full list without "ida"
  // closes it.
  SocialTest::ReceiveFriends(kChangedFriend, {{"jon", kOffline}});
  EXPECT_TRUE(dialog->IsOpen());
  // The answer to the removal was lost with the connection. The next login brings the new list.
  SocialTest::ReceiveFriends(kFullList, {{"jon", kOnline}});
  EXPECT_FALSE(dialog->IsOpen()) << "a second removal would fail, and the player would read that it failed";
}

TEST(MailData, ShowsHowLongAMailIsValid) {
  const int64_t minute = 60000, hour = 60 * minute, day = 24 * hour;
  // From one day on, the text has whole days without the rest: 1 day, 3 hours and 20 minutes
  // become "1 day left". Below that, it has hours, minutes and seconds: 59 minutes and 5000 ms
  // become "00:59:05 left".
  const std::pair<int64_t, const char*> cases[] = {{day + 3 * hour + 20 * minute, "1 day left"},
                                                   {2 * hour + 5 * minute, "02:05:00 left"},
                                                   {59 * minute + 5000, "00:59:05 left"},
                                                   {-1, "Expired"}};
  MailData mail;  // `ValidDuration` is 0, so the mail expires at its `CreateTime`
  for (const auto& [left, text] : cases) {
    // The time is read anew for each case, right before the text is made, because the expected
    // texts are exact to the second.
    mail.CreateTime = TimeUtil::CurrentTimeMills_Server() + left;
    EXPECT_EQ(mail.LeftText(), text);
  }
}

}  // namespace
