/*
 * Turns a fixed table of bot profiles into server accounts. A bot's id is computed from the
 * position of its profile in the table, and that id decides whether an account already exists or
 * must be created. Only a new account is filled from the profile, so an existing one keeps what
 * was stored in it since. Lookup by name goes through the server's accounts, not the table, and so
 * finds a bot only once its account exists.
 */
#include "server/bots/BotProfiles.h"

#include <strings.h>

#include "core/values/Var.h"
#include "data/tables/play/ExpData.h"
#include "data/tables/play/League.h"
#include "server/core/TestServer.h"

namespace {

void FillNewAccount(const BotProfile& profile, Account& account) {
  CCPlayer& player = account.player;
  player.set_name(profile.name);
  player.set_region(profile.country);
  player.set_lv(profile.level);
  // The player's record counts levels from 0, but the leagues count them from 1.
  player.set_league_lv(League::OfLevel(profile.level + 1));
  int64_t exp = 0;
  // Adds up the rows of all levels below the bot's own: level 2 needs rows 0 and 1, level 0 needs
  // none. The second condition keeps a level beyond the table from reading past its end.
  for (int level = 0; level < profile.level && level < ExpData::Datas().size(); ++level)
    exp += ExpData::Datas().At(level)->m_Value;
  player.set_exp(int(exp));
  // An invented formula: the richest bots have about a hundred million coins.
  player.set_coin(2000 + int64_t(profile.level) * profile.level * profile.level * 120);
  account.Give(Var::ITEM_TYPE_ICON, profile.icon, 1);
  account.Give(Var::ITEM_TYPE_ICON_FRAME, profile.frame, 1);
  // Must come before the use of `account.Cue` below, which dereferences the entry of this cue.
  account.Give(Var::ITEM_TYPE_CUE, profile.cue, 1);
  player.set_icon_id(profile.icon);
  player.set_icon_frame_id(profile.frame);
  player.mutable_asset_data()->set_cue_id(profile.cue);
  // The only statistics in the profile are the won and lost matches. The others are estimated from them, and
  // from the coins.
  CCCueData& cue = *account.Cue(profile.cue);
  // Integer division rounds down: 3 won and 9 lost matches give 6 uses and 1 win.
  cue.set_use_times((profile.won8 + profile.lost8) / 2);
  cue.set_win_times(profile.won8 / 2);
  CCStatisData& statis = *player.mutable_statis_data();
  statis.set_win_8(profile.won8);
  statis.set_lose_8(profile.lost8);
  statis.set_win_9(profile.won9);
  statis.set_lose_9(profile.lost9);
  // Counts 7 balls for a won match and 4 for a lost one: 3 won and 9 lost give 21 + 36 = 57.
  statis.set_ballspot_8(profile.won8 * 7 + profile.lost8 * 4);
  statis.set_ballspot_9(profile.won9 * 5 + profile.lost9 * 3);
  statis.set_max_winstreak_8(2 + profile.won8 / 150);
  statis.set_max_winstreak_9(profile.won9 > 0 ? 1 + profile.won9 / 150 : 0);
  // Reads the coins set above, so it must stay after `set_coin`.
  statis.set_total_wincoin(player.coin() * 3);
}

}  // namespace

std::shared_ptr<Account> BotAccount(TestServer& server, const BotProfile& profile) {
  // The ids of the players are 10001 or higher, so the bots have smaller ids. The gaps between them are
  // arbitrary.
  const auto index = &profile - BotProfiles().data();
  // `profile` must be an element of the table itself, because a copy would make the pointer
  // difference meaningless. The first row gets 1017, the second 1180. A row inserted in the middle
  // shifts the ids of all later bots; a new row at the end shifts none. Index 55 still gives 9982,
  // but 56 would give 10145, among the players' ids.
  const auto id = std::to_string(1017 + 163 * index);
  if (const auto account = server.Find(id)) return account;
  const auto account = server.CreateAccount(id);
  FillNewAccount(profile, *account);
  // Runs after `FillNewAccount`, because it replaces the icon set there.
  for (const Portrait& portrait : kPortraits) {
    if (account->player.name() != portrait.name) continue;
    account->player.set_face_book_id(portrait.facebookId);
    account->player.mutable_other_data()->set_link_facebook_state(true);
    account->player.set_icon_id(0);  // the portrait is shown only with icon 0
  }
  return account;
}

Account& FindBot(const TestServer& server, const std::string& name) {
  // Upper and lower case don't matter. Players who aren't bots are skipped, even if they have the
  // same name.
  for (const auto& [id, account] : server.Accounts())
    if (account->isBot && strcasecmp(account->player.name().c_str(), name.c_str()) == 0) return *account;
  throw Command::Error("there is no bot " + name);
}

std::span<const BotProfile> BotProfiles() {
  // {name, country, level, icon, frame, cue, won8, lost8, won9, lost9, {skill, slowness, spin, doubt},
  // chattiness, isGentle}
  static constexpr BotProfile profiles[] = {
      {"Wilma", 72, 1, 1, 0, 0, 3, 9, 0, 1, {0, 1, 0, 0.5f}, 0.9f, true},
      {"old tobias", 79, 2, 7, 0, 0, 11, 26, 0, 0, {0, 1.1f, 0, 0.6f}, 0.8f, true},

      {"Maren", 57, 4, 2, 0, 1, 31, 40, 4, 6, {1, 0.9f, 0.1f, 0.3f}, 0.6f},
      {"quick nell", 101, 6, 3, 0, 3, 64, 71, 12, 9, {1, 0.6f, 0.2f, 0.1f}, 0.3f},
      {"Jon", 160, 3, 0, 0, 1, 22, 19, 0, 2, {1, 1, 0, 0.3f}, 0.1f},
      {"Ida", 96, 8, 1, 1, 4, 90, 74, 21, 20, {2, 0.9f, 0.3f, 0.2f}, 0.7f},
      {"PocketPiotr", 170, 9, 6, 1, 6, 121, 133, 40, 31, {1, 0.8f, 0.4f, 0.2f}, 0.4f},
      {"aino_k", 72, 12, 3, 1, 8, 164, 150, 33, 41, {2, 1, 0.3f, 0.4f}, 0.2f},
      {"Captain Rook", 149, 14, 5, 1, 9, 240, 215, 88, 70, {2, 1.1f, 0.2f, 0.3f}, 0.8f},
      {"Luzia", 171, 16, 2, 2, 11, 233, 190, 51, 44, {2, 0.8f, 0.5f, 0.2f}, 0.6f},
      {"t.okafor", 154, 19, 4, 2, 13, 310, 262, 120, 101, {3, 0.8f, 0.4f, 0.1f}, 0.2f},
      {"Chalky", 35, 22, 0, 2, 15, 402, 371, 93, 99, {2, 0.7f, 0.5f, 0.3f}, 0.9f},
      {"ferryman", 82, 25, 7, 2, 17, 455, 380, 160, 131, {3, 1.3f, 0.3f, 0.5f}, 0},
      {"Haruka", 106, 29, 6, 3, 20, 540, 401, 244, 180, {3, 0.9f, 0.6f, 0.2f}, 0.5f},
      {"benny two rails", 104, 33, 3, 3, 22, 633, 540, 210, 205, {3, 0.7f, 0.7f, 0.1f}, 0.7f},
      {"Marisol", 136, 38, 2, 3, 24, 702, 515, 301, 222, {3, 1, 0.5f, 0.3f}, 0.6f},
      {"Mrs. Lindqvist", 66, 44, 5, 4, 26, 911, 640, 333, 270, {3, 1.2f, 0.4f, 0.3f}, 0.4f},
      {"vinh", 232, 52, 4, 4, 27, 1204, 840, 512, 377, {4, 0.7f, 0.6f, 0.1f}, 0.1f},
      {"Odile", 73, 63, 1, 4, 27, 1530, 1022, 618, 430, {3, 0.8f, 0.7f, 0.2f}, 0.5f},
      {"silent k", 192, 74, 6, 5, 25, 2011, 1170, 840, 502, {4, 0.9f, 0.7f, 0}, 0},
      {"Amadou", 110, 88, 7, 5, 25, 2740, 1602, 1133, 701, {4, 1, 0.6f, 0.2f}, 0.5f},
      {"The Widow", 41, 97, 5, 7, 25, 3305, 1611, 1420, 803, {4, 1.2f, 0.8f, 0.1f}, 0.3f},
  };
  // The span doesn't own the rows. They are static, so it stays valid, and their addresses stay
  // the same between calls, as `BotAccount` needs.
  return profiles;
}
