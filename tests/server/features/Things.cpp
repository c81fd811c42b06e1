#include <algorithm>
#include <iterator>
#include <set>
#include <sstream>

#include "server/features/Friends.h"
#include "server/features/Mail.h"
#include "server/house/Activity.h"
#include "server/house/Room.h"

namespace {

/// Lists what the player has and does, in the words of the game's script command `settle`.
std::set<std::string> Kept(TestServer& server, Account& account) {
  std::set<std::string> words;
  const auto add = [&words](std::string word, const auto&... parts) {
    ((word += fmt::format(".{}", parts)), ...);
    std::ranges::replace(word, ' ', '_');
    words.insert(word);
  };
  const CCPlayer& player = account.player;
  const auto& own = player.asset_data();
  add(Room::IsPlaying(account) ? "playing" : "free");
  add("coins", player.coin());
  add("gems", player.gem());
  add("pieces", player.frag_coin());
  add("exp", player.exp());
  for (const auto& cue : own.cues())
    add("cue", cue.id(), cue.lv(), cue.left_use_times(), int(cue.auto_charge()));
  for (const auto& table : own.tables()) add("table", table.id());
  for (const auto& box : own.boxes())
    if (box.num() > 0) add("box", box.id(), box.num());
  for (const auto& piece : own.fragments())
    if (piece.num() > 0) add("piece", piece.id(), piece.num());
  for (const int id : own.icon_ids()) add("picture", id);
  for (const int id : own.icon_frame_ids()) add("frame", id);

  add("uses", own.cue_id(), own.table_id());
  add("name", player.name());
  add("face", player.icon_id(), player.icon_frame_id());
  add("country", player.region());
  add("linked", int(player.other_data().link_facebook_state()));
  const auto& settings = player.setting_data();
  add("settings", int(settings.accept_add_friend()), int(settings.show_status_to_friend()));
  add("prizes", player.other_data().prized_state());
  for (const auto& award : player.task_data().ach_data().items())
    if (award.num() > 0 || award.state() > 0) add("award", award.id(), award.state(), award.num());

  CCGetFriendsResponse friends;
  FillFriends(server, account, friends);
  for (const auto& one : friends.items()) {
    add("friend", one.item().uid());
    if (!CanSendGift(server, one.item())) add("thanked", one.item().uid());
  }
  CCGetFriendAddRequestsResponse requests;
  FillRequests(server, account, requests);
  for (const auto& request : requests.itemexs()) add("asks", request.item().uid());
  for (const auto& mail : MailsOf(server, account)) add("letter", mail.item().time(), mail.item().state());

  CCGetActivityResponse activities;
  server.Raise(ListActivities{account, activities});
  for (const auto& activity : activities.activity_items()) {
    const int id = activity.activity_id();
    add("runs", id);
    for (const auto& good : activity.goods().items())
      if (good.num() > 0) add("goods", id, good.type(), good.id(), good.num());
    for (const auto& task : activity.com_activity_data().com_daily_act_data().items()) add("task", task.id());
    for (const auto& prize : activity.exchange_data().items())
      if (prize.exhange_times() > 0) add("prize", prize.id(), prize.exhange_times());
  }
  return words;
}

/// What the game has shown last, and what the player has removed since: that must not come back.
struct Choices {
  std::set<std::string> shown, gone;
  int64_t at = 0;
};
/// The choices that must last even if the game is closed before the server has received them. A mail or a
/// friend request may come back: the player can answer it again.
constexpr const char* kChosen[] = {"uses.", "name.", "face.", "settings.", "friend."};

bool IsChosen(const std::string& word) {
  return std::ranges::any_of(kChosen, [&](const char* kind) { return word.starts_with(kind); });
}

std::set<std::string> Words(const Order& order) {
  std::istringstream line(order.words[0]);
  return {std::istream_iterator<std::string>(line), {}};
}

}  // namespace

/// Checks whether the game and the server have the same data about the player.
void Things(TestServer& server) {
  server.AddCommand(
      "holds THINGS...", "fails unless the player has just these", [&server](const Order& order) {
        const std::set<std::string> said = Words(order), kept = Kept(server, order.Player());
        auto& choices = order.Player().state<Choices>();
        std::string wrong;
        for (const auto& word : kept) wrong += said.contains(word) ? "" : " house:" + word;
        for (const auto& word : said) wrong += kept.contains(word) ? "" : " game:" + word;
        if (!wrong.empty()) throw Order::Error("they do not agree:" + wrong);
        if (server.Now() < choices.at + ServerClock::kHour)  // the next day, a friend may get a gift again
          for (const auto& word : choices.gone) wrong += kept.contains(word) ? " " + word : "";
        if (!wrong.empty()) throw Order::Error("the player had changed this:" + wrong);
        choices = {.shown = kept};
      });
  server.AddCommand("chosen THINGS...", "what the player has no more must not come back",
                    [&server](const Order& order) {
                      const std::set<std::string> now = Words(order);
                      // A game that has just left its account has no friends or no name. It may return to
                      // that account
                      if (std::ranges::none_of(now, [](auto& word) { return word.starts_with("friend."); }) ||
                          now.contains("name."))
                        return;
                      auto& choices = order.Player().state<Choices>();
                      choices.at = server.Now();
                      for (const auto& word : choices.shown)
                        if (IsChosen(word) && !now.contains(word)) choices.gone.insert(word);
                      for (const auto& word : now) choices.gone.erase(word);
                      choices.shown = now;
                    });
}
