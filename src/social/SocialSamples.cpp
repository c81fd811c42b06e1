/*
 * Fills the mail, friend and challenge dialogs with invented data, so that they can be shown
 * without a server. The loaders build response messages and pass them to `Simulate`, from where
 * they reach `FriendMgr` and `MailBox` like messages from the network. `addSocialSamples`
 * registers a function for each dialog, which loads the data that the dialog needs and then opens
 * it. `kFriends` is the common source: the chat lines and the gift mails refer to its entries by
 * index.
 */
#include "social/SocialSamples.h"

#include "core/time/TimeUtil.h"
#include "data/tables/play/VsModeData.h"
#include "net/NetMgr.h"
#include "player/friends/FriendMgr.h"
#include "player/friends/TopBannerDlg.h"
#include "proto/chat.h"
#include "proto/friends.h"
#include "proto/mail.h"
#include "social/friends/ChallengeDlgs.h"
#include "social/friends/FriendDlgCtr.h"
#include "social/friends/FriendDlgs.h"
#include "social/mail/MailBox.h"
#include "social/mail/MailDlgCtr.h"
#include "ui/host/DlgPanelCtr.h"

namespace {

constexpr int64_t kHour = 3600000;  // ms
constexpr int64_t kLongAgo = 99 * kHour;
constexpr int kSampleRoom = 2;  // id of the room to which the sample challenges invite
constexpr int kOnline = FriendStatus::Online, kOffline = FriendStatus::Offline,
              kInMatch = FriendStatus::InMatch;

struct SampleFriend {
  const char *id, *name;
  int lv;  ///< the first level is 1; in the messages, it is 0
  int icon, state;
  int won, lost;        ///< matches that the player has won and lost against this friend
  int64_t sinceLogout;  ///< ms; friends with the same state are sorted by it
  int64_t sinceGift;    ///< ms since the player's last gift to this friend
  int type = Var::FRIENDS_TYPE_GAME;
};
// The order matters: `LoadSampleMessages` uses the indexes 0 and 2, and `LoadSampleMails` the
// first five. The tiny values 0, 1 and 2 of `sinceLogout` give the three online friends different
// logout times, so that their order is fixed.
constexpr SampleFriend kFriends[] = {
    {"277180345", "Sofía_B", 31, 2, kOnline, 3, 2, 0, kLongAgo},
    {"277180346", "はるか", 27, 1, kInMatch, 7, 1, 0, kLongAgo},
    {"277180347", "Caio", 42, 7, kOnline, 4, 6, 1, kLongAgo},
    {"277180348", "Дима", 29, 6, kOnline, 0, 0, 2, 3 * kHour, Var::FRIENDS_TYPE_FACEBOOK},
    {"277180349", "Old Tom", 40, 5, kOffline, 0, 2, 3 * kHour + 1, kLongAgo},
    {"277180350", "지우", 9, 3, kOffline, 0, 0, 26 * kHour, kLongAgo}};

CCPlayerSimpleInfoItem PlayerInfoOf(const SampleFriend& who) {
  CCPlayerSimpleInfoItem info;
  info.set_id(who.id);
  info.set_name(who.name);
  info.set_lv(who.lv - 1);
  info.set_icon_id(who.icon);
  // Just an amount that grows with the level: level 31 gives 97,650 coins.
  info.set_coin(who.lv * 3150);
  return info;
}

void LoadSampleFriends() {
  FriendMgr::Instance();  // creates the manager if no game is running, so that it receives the messages below
  // The ages in `kFriends` are subtracted from the present time, so the samples look equally old
  // whenever they are loaded.
  const int64_t now = TimeUtil::CurrentTimeMills_Server();
  CCGetFriendsResponse list;
  list.set_t_id(1);  // a full list; below 0: a single friend
  for (const SampleFriend& who : kFriends) {
    auto& entry = *list.add_items();
    auto& state = *entry.mutable_state();
    state.set_state(who.state);
    state.set_name(who.name);
    state.set_lv(who.lv - 1);
    state.set_icon_id(who.icon);
    state.set_show_status_to_friend(true);
    state.set_last_logout_time(now - who.sinceLogout);
    auto& item = *entry.mutable_item();
    item.set_uid(who.id);
    item.set_type(who.type);
    item.set_vs_score_self(who.won);
    item.set_vs_score_oppo(who.lost);
    item.set_send_gift_time(now - who.sinceGift);
  }
  NetMgr::Instance().messages.Simulate(list);
  CCGetFriendAddRequestsResponse requests;
  requests.set_result(Var::RESULT_OK);
  // The senders of these requests aren't in `kFriends`. Both get level 24, and the remaining
  // members of `SampleFriend` can stay at their defaults because `PlayerInfoOf` doesn't read them.
  for (const auto& [id, name, icon, daysAgo] :
       {std::tuple("300000001", "Kwame", 4, 5), std::tuple("300000002", "أمل", 0, 0)}) {
    auto& entry = *requests.add_itemexs();
    entry.mutable_item()->set_time(now - 24 * kHour * daysAgo);
    *entry.mutable_player_info_item() = PlayerInfoOf({id, name, 24, icon});
  }
  NetMgr::Instance().messages.Simulate(requests);
}

void LoadSampleMessages() {
  // Must be changed together with the order of `kFriends`.
  constexpr int kSofia = 0, kCaio = 2;  // indexes in `kFriends`
  constexpr int kSent = 0, kReceived = 1;
  const std::tuple<int, int, const char*> lines[] = {
      {kSofia, kReceived, "That last bank shot! How did you see it?"},
      {kSofia, kSent, "Pure luck 😄"},
      {kSofia, kReceived, "Then I want my coins back!"},
      {kSofia, kSent, "I'll rack the balls."},
      {kCaio, kReceived, "Hey!"},
      {kCaio, kReceived, "A game?"}};
  // Each line adds a second before it is used, so the six lines lie 59 to 54 seconds in the past,
  // in the order of the table and with no time used twice.
  int64_t time = TimeUtil::CurrentTimeMills_Server() - 60000;
  CCGetFriendsChatMessageResponse push;
  for (const auto& [friendIndex, flag, text] : lines) {
    // Each line gets an entry of its own, even if the line before belongs to the same friend, so
    // the table needs no grouping.
    auto& chat = *push.add_messages();
    chat.set_friend_id(kFriends[friendIndex].id);
    auto& line = *chat.add_messages();
    line.set_time(time += 1000);
    line.set_content(text);
    line.set_flag(flag);
  }
  NetMgr::Instance().messages.Simulate(push);
}

void LoadSampleMails() {
  constexpr int kUnread = Var::MAILS_STATE_UNREAD, kRead = Var::MAILS_STATE_READ;
  // One week, in seconds, while the times of the mails are in milliseconds.
  constexpr int kValidSeconds = 7 * 86400;
  MailBox::Instance();  // creates the mailbox if no game is running, so that it receives the message below
  // The attachment "0%0%5000%%1%0%25" contains two items: 5000 of type 0 and 25 of type 1, both
  // with the id 0.
  const struct {
    const char *subject, *text, *attachment;  // `attachment`: "type%id%num", several joined by "%%"
    int64_t hoursAgo;
    int state;
  } mails[] = {
      {"Welcome to Feltmoor!",
       "Dear Marlowe,\nthe lamps are lit and the cloth is brushed. Here is a little something for your first "
       "racks. "
       "Play well, be kind, and mind the 8!\nThe House",
       "0%0%5000%%1%0%25", 0, kUnread},
      {"Sunday Cup tonight", "Eight players, three rounds, one prize. The doors open at eight.", "", 6,
       kUnread},
      {"From Sofía_B", "For the bank shot that I still don't understand.", "1%0%5", 24, kUnread},
      {"House rules", "Be fair, and chalk your cue.", "", 72, kRead},
      {"New cloth, new luck", "The tables have been covered anew.", "", 120, kRead}};
  const int64_t now = TimeUtil::CurrentTimeMills_Server();
  CCGetMailsResponse list;
  list.set_result(Var::RESULT_OK);
  for (const auto& mail : mails) {
    auto& item = *list.add_items()->mutable_item();
    item.set_time(now - mail.hoursAgo * kHour);
    item.set_subject(mail.subject);
    item.set_content(mail.text);
    item.set_attachment(mail.attachment);
    item.set_state(mail.state);
    item.set_valid_time(kValidSeconds);
  }
  // The gifts lie 1 to 5 ms before `now`. Without the `- 1` in their time, the first gift would
  // have the same time as the welcome mail, whose age is 0 hours. The other mails are at least 6
  // hours old, so they can't collide with the gifts.
  for (int i = 0; i < 5; ++i) {  // gifts from the first five friends
    auto& mail = *list.add_items();
    auto& item = *mail.mutable_item();
    item.set_type(Var::MAILS_TYPE_GIFT);
    item.set_time(now - i - 1);  // must be unique: the time identifies a mail
    item.set_attachment("0%0%100");
    item.set_sender_id(kFriends[i].id);
    item.set_sender_name(kFriends[i].name);
    item.set_valid_time(kValidSeconds);
  }
  NetMgr::Instance().messages.Simulate(list);
}

}  // namespace

void addSocialSamples() {
  DlgPanelCtr::SetSample<MailDlgCtr>([](auto& dialog) {
    // The gift mails name friends as their senders, so this sample needs the friends as well.
    LoadSampleFriends();
    LoadSampleMails();
    dialog.ShowIn(/*duration=*/0.5f);
    dialog.inbox->onButton(0, "row0");  // opens the first mail
  });
  DlgPanelCtr::SetSample<FriendDlgCtr>([](auto& dialog) {
    // Must come first, here and in the samples below that take a friend from the list: `front()`
    // and `back()` require a list that isn't empty.
    LoadSampleFriends();
    // While the sample messages are unread, they must not be added a second time.
    if (!FriendMgr::Instance().Friends().front()->HasUnreadMsg()) LoadSampleMessages();
    dialog.ShowIn(/*duration=*/0.5f);
    dialog.chat->Show(FriendMgr::Instance().Friends().front());
    dialog.Refresh();
  });
  DlgPanelCtr::SetSample<FriendReqDlgCtr>([](auto& dialog) {
    LoadSampleFriends();
    dialog.ShowIn(/*duration=*/0.5f);
  });
  DlgPanelCtr::SetSample<RemoveFriendDlgCtr>([](auto& dialog) {
    LoadSampleFriends();
    // The last friend in the manager's order, which is sorted and can differ from the order of
    // `kFriends`.
    dialog.ShowIn(FriendMgr::Instance().Friends().back(), /*duration=*/0.5f);
  });
  DlgPanelCtr::SetSample<ChallengeFriendDlgCtr>([](auto& dialog) {
    LoadSampleFriends();
    dialog.ShowIn(FriendMgr::Instance().Friends().front(), /*duration=*/0.5f);
  });
  DlgPanelCtr::SetSample<ChallengeByFriendDlgCtr>([](auto& dialog) {
    LoadSampleFriends();
    // The room is dereferenced, so `kSampleRoom` must be an id that exists in the data table. The
    // next sample passes the pointer itself.
    dialog.ShowIn(*FriendMgr::Instance().Friends().front(), *VsModeData::GetVsModeDataById(kSampleRoom));
  });
  DlgPanelCtr::SetSample<ChallengeFollowUpDlgCtr>([](auto& dialog) {
    LoadSampleFriends();
    dialog.ShowIn(*FriendMgr::Instance().Friends().front(), VsModeData::GetVsModeDataById(kSampleRoom));
  });
  // Needs no loaded friends, because the player's info is built directly from the first entry of
  // `kFriends`.
  DlgPanelCtr::SetSample<FriendAddResultDlgCtr>(
      [](auto& dialog) { dialog.ShowIn(PlayerInfo::From(PlayerInfoOf(kFriends[0])), /*hasAccepted=*/true); });
}
