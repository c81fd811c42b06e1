#include <algorithm>
#include <iterator>
#include <set>
#include <sstream>

#include "server/core/Activity.h"
#include "server/core/Room.h"
#include "server/features/Friends.h"
#include "server/features/Mail.h"

namespace {

/// Returns the player's state as words, such as "coins.500". The game's script command `settle` uses the same
/// words (src/app/SettleScript.cpp).
std::set<std::string> StateWords(TestServer& server, Account& account) {
  std::set<std::string> words;
  const auto add = [&words](std::string word, const auto&... parts) {
    ((word += fmt::format(".{}", parts)), ...);
    std::ranges::replace(word, ' ', '_');
    words.insert(word);
  };
  const CCPlayer& player = account.player;
  const auto& assets = player.asset_data();
  add(Room::IsPlaying(account) ? "playing" : "free");
  add("coins", player.coin());
  add("gems", player.gem());
  add("pieces", player.frag_coin());
  add("exp", player.exp());
  for (const auto& cue : assets.cues())
    add("cue", cue.id(), cue.lv(), cue.left_use_times(), int(cue.auto_charge()));
  for (const auto& table : assets.tables()) add("table", table.id());
  for (const auto& box : assets.boxes())
    if (box.num() > 0) add("box", box.id(), box.num());
  for (const auto& piece : assets.fragments())
    if (piece.num() > 0) add("piece", piece.id(), piece.num());
  for (const int id : assets.icon_ids()) add("avatar", id);
  for (const int id : assets.icon_frame_ids()) add("avatar_frame", id);

  add("selected", assets.cue_id(), assets.table_id());
  add("name", player.name());
  add("profile_image", player.icon_id(), player.icon_frame_id());
  add("country", player.region());
  add("linked", int(player.other_data().link_facebook_state()));
  const auto& settings = player.setting_data();
  add("settings", int(settings.accept_add_friend()), int(settings.show_status_to_friend()));
  add("prizes", player.other_data().prized_state());  // claimed rewards of last week's rankings, as bits
  for (const auto& award : player.task_data().ach_data().items())
    if (award.num() > 0 || award.state() > 0) add("award", award.id(), award.state(), award.num());

  CCGetFriendsResponse friends;
  FillFriends(server, account, friends);
  for (const auto& entry : friends.items()) {
    add("friend", entry.item().uid());
    if (!CanSendGift(server, entry.item())) add("gift_sent", entry.item().uid());
  }
  CCGetFriendAddRequestsResponse requests;
  FillRequests(server, account, requests);
  for (const auto& request : requests.itemexs()) add("friend_request", request.item().uid());
  for (const auto& mail : MailsOf(server, account)) add("mail", mail.item().time(), mail.item().state());

  CCGetActivityResponse activities;
  server.Raise(ListActivities{account, activities});
  for (const auto& activity : activities.activity_items()) {
    const int id = activity.activity_id();
    add("event", id);
    for (const auto& good : activity.goods().items())
      if (good.num() > 0) add("goods", id, good.type(), good.id(), good.num());
    for (const auto& task : activity.com_activity_data().com_daily_act_data().items()) add("task", task.id());
    for (const auto& prize : activity.exchange_data().items())
      if (prize.exhange_times() > 0) add("prize", prize.id(), prize.exhange_times());
  }
  return words;
}

/// The data that the game has shown last, and what the player has removed or replaced since: that must not
/// come back.
struct LastChoices {
  std::set<std::string> shown, removed;
  int64_t time = 0;  ///< of the last change: ms, server time
};
/// The choices that must last even if the game is closed before the server has received them. A mail or a
/// friend request may come back: the player can answer it again.
constexpr const char* kLastingKinds[] = {"selected.", "name.", "profile_image.", "settings.", "friend."};

bool MustLast(const std::string& word) {
  return std::ranges::any_of(kLastingKinds, [&](const char* kind) { return word.starts_with(kind); });
}

std::set<std::string> SplitWords(const Command& command) {
  std::istringstream line(command.words[0]);  // "THINGS...": the rest of the line
  return {std::istream_iterator<std::string>(line), {}};
}

}  // namespace

/// Adds the commands that check whether the game and the server have the same data about the player.
void PlayerState(TestServer& server) {
  server.AddCommand(
      "holds THINGS...", "fails unless the server has exactly this state of the player; for `settle`",
      [&server](const Command& command) {
        const std::set<std::string> fromGame = SplitWords(command),
                                    fromServer = StateWords(server, command.Player());
        auto& choices = command.Player().state<LastChoices>();
        std::string differences;
        for (const auto& word : fromServer) differences += fromGame.contains(word) ? "" : " server:" + word;
        for (const auto& word : fromGame) differences += fromServer.contains(word) ? "" : " game:" + word;
        if (!differences.empty())
          throw Command::Error("the game and the server have different data:" + differences);
        // The removed data is only checked for an hour after the last change.
        if (server.Now() < choices.time + ServerClock::kHour)
          for (const auto& word : choices.removed) differences += fromServer.contains(word) ? " " + word : "";
        if (!differences.empty())
          throw Command::Error("this has come back, although the player had changed it:" + differences);
        choices = {.shown = fromServer};
      });
  server.AddCommand(
      "chosen THINGS...", "notes what the player has changed, so that `holds` finds it if it comes back",
      [&server](const Command& command) {
        const std::set<std::string> fromGame = SplitWords(command);
        // A game that has just left its account has no friends or an empty name (the word "name." with
        // nothing behind it). The player hasn't removed them, and the game may return to that account.
        if (std::ranges::none_of(fromGame, [](auto& word) { return word.starts_with("friend."); }) ||
            fromGame.contains("name."))
          return;
        auto& choices = command.Player().state<LastChoices>();
        choices.time = server.Now();
        for (const auto& word : choices.shown)
          if (MustLast(word) && !fromGame.contains(word)) choices.removed.insert(word);
        for (const auto& word : fromGame) choices.removed.erase(word);
        choices.shown = fromGame;
      });
}
