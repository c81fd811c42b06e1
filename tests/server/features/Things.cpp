#include <iterator>
#include <set>
#include <sstream>

#include "server/house/Room.h"

namespace {

/// What the player has and does, in the words of the game's script command `settle`.
std::set<std::string> Kept(Account& account) {
  std::set<std::string> words;
  const auto add = [&words](std::string word, auto... numbers) {
    ((word += "." + std::to_string(numbers)), ...);
    words.insert(word);
  };
  const auto& own = account.player.asset_data();
  add(Room::IsPlaying(account) ? "playing" : "free");
  add("coins", account.player.coin());
  add("gems", account.player.gem());
  add("pieces", account.player.frag_coin());
  add("exp", account.player.exp());
  for (const auto& cue : own.cues()) add("cue", cue.id(), cue.lv(), cue.left_use_times());
  for (const auto& table : own.tables()) add("table", table.id());
  for (const auto& box : own.boxes())
    if (box.num() > 0) add("box", box.id(), box.num());
  return words;
}

}  // namespace

/// Do the game and the house agree about the player?
void Things(House& house) {
  house.Obeys("holds THINGS...", "fails unless the player has just these", [](const Order& order) {
    std::istringstream line(order.words[0]);
    const std::set<std::string> said(std::istream_iterator<std::string>(line), {}), kept = Kept(order.Player());
    std::string wrong;
    for (const auto& word : kept) wrong += said.contains(word) ? "" : " house:" + word;
    for (const auto& word : said) wrong += kept.contains(word) ? "" : " game:" + word;
    if (!wrong.empty()) throw Order::Wrong("they do not agree:" + wrong);
  });
}
