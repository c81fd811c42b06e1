#include <charconv>

#include "core/values/Var.h"
#include "data/tables/offers/SystemRewardsData.h"
#include "data/tables/play/ExpData.h"
#include "server/core/TestServer.h"
#include "server/features/Files.h"

// Notices and gifts at login, and rewards for new levels. A gift is given when it is announced, and only
// once.

namespace {

/// Rows of SystemRewards: for updating the game, and for returning after a break.
enum SystemReward { kUpdateReward = 4, kReturnReward = 5 };

struct NoticeState {
  std::string version;         ///< the game's version at the last login
  int64_t stake = 0;           ///< fee of the running match
  int64_t owed = 0;            ///< fee of a cancelled match, to be returned
  bool updated = false;        ///< a command wants the reward for updating the game
  std::vector<CCBonus> words;  ///< gifts with a text from the server
  SAVED(NoticeState, version, stake, owed, updated, words)
};

/// The version settings, which are the same for all players.
struct VersionSettings {
  int state = Var::VERSION_STATE_VALID;
  bool hasNews = false;
};

/// Compares versions number by number: "2.2.10.0" is newer than "2.2.5.0".
bool IsNewer(std::string_view version, std::string_view oldVersion) {
  const auto takeNumber = [](std::string_view& text) {
    int number = 0;
    const size_t end = std::min(text.find('.'), text.size());
    std::from_chars(text.data(), text.data() + end, number);
    text.remove_prefix(std::min(end + 1, text.size()));
    return number;
  };
  while (!version.empty() || !oldVersion.empty())
    if (const int number = takeNumber(version), old = takeNumber(oldVersion); number != old)
      return number > old;
  return false;
}

void GiveAndAnnounce(Account& account, CCBonus& bonus, int type, int64_t num) {
  const CCItem gift = GiveBonus(account, kNoVipBonus, type, 0, num);
  bonus.set_result(Var::RESULT_OK);
  bonus.set_type(gift.type());
  bonus.set_num(gift.num());
}

void GiveAndAnnounce(Account& account, CCBonus& bonus, SystemReward reward) {
  const auto* row = SystemRewardsData::GetSystemRewardsDataById(reward);
  if (row) GiveAndAnnounce(account, bonus, row->m_Type, row->m_Num);
}

void AddNotices(const TestServer& server, const VersionSettings& version, LoggedIn& login) {
  auto& state = login.account.state<NoticeState>();
  auto& other = *login.answer.mutable_other();
  login.answer.set_version_state(version.state);
  const bool hasUpdate = version.state != Var::VERSION_STATE_VALID;
  if (hasUpdate) login.answer.set_server_version("2.3.0");  // newer than the game
  if (const auto image = hasUpdate || version.hasNews ? Package(server, "Update_Info") : std::nullopt) {
    other.set_upgrade_tip_state(version.hasNews ? Var::UPGRADE_FEATURE_SHOW : Var::UPGRADE_FEATURE_TIP);
    *other.mutable_upgrade_rs_file_item() = *image;
  }

  const std::string oldVersion = std::exchange(state.version, login.request.sub_cv());
  if (std::exchange(state.updated, false) || (!oldVersion.empty() && IsNewer(state.version, oldVersion)))
    GiveAndAnnounce(login.account, *other.mutable_client_upgrade_bonus(), kUpdateReward);
  if (const int64_t owed = std::exchange(state.owed, 0))
    GiveAndAnnounce(login.account, *other.mutable_pvp_back_bonus(), Var::ITEM_TYPE_COIN, owed);
  if (state.words.empty()) return;
  *other.mutable_server_upgrade_bonus() = state.words.front();
  state.words.erase(state.words.begin());
  // A gift with a text is as large as the reward for returning after a break.
  GiveAndAnnounce(login.account, *other.mutable_server_upgrade_bonus(), kReturnReward);
}

/// Gives the rewards for new levels: 50 coins times the level, or gems for every fifth level, and points for
/// the VIP card. The game shows only one gift. So the rewards for several levels are added up, and all are
/// paid in the currency of the last level.
void RewardLevels(MatchOver& over) {
  constexpr int kCoins = 50, kGems = 5;
  const int last = over.account.player.lv() + 1;  // levels are shown from 1
  const bool isFifth = last % 5 == 0;
  int gift = 0, points = 0;
  for (int level = last - over.levels + 1; level <= last; ++level) {
    gift += isFifth ? kGems : kCoins * level;
    points += 10 + level / 20 * 2;  // 2 more after every 20 levels
  }
  *over.answer.mutable_lv_up_bonus() =
      GiveBonus(over.account, kNoVipBonus, isFifth ? Var::ITEM_TYPE_GEM : Var::ITEM_TYPE_COIN, 0, gift);
  *over.answer.mutable_vip_exp_item() = GiveVipPoints(over.account, points);
}

/// Sets the player's experience so that the next match reaches this level.
void SetLevel(Account& account, int64_t level) {
  int64_t exp = 0;
  for (int i = 0; i < level - 1 && i < ExpData::Datas().size(); ++i) exp += ExpData::Datas().At(i)->m_Value;
  account.player.set_exp(std::max<int64_t>(exp - 1, 0));
  account.player.set_lv(ExpData::GetLvByExp(account.player.exp()).lv);
}

}  // namespace

void Notices(TestServer& server) {
  const auto version = std::make_shared<VersionSettings>();
  server.on<LoggedIn>([&server, version](LoggedIn& login) { AddNotices(server, *version, login); });

  // A player whose match was running when the server closed gets the fee back at the next login.
  server.on<MatchBegun>([](MatchBegun& match) { match.account.state<NoticeState>().stake = match.fee; });
  server.on<MatchOver>([](MatchOver& over) {
    over.account.state<NoticeState>().stake = 0;
    if (over.levels > 0) RewardLevels(over);
  });
  server.on<MatchCancelled>([](MatchCancelled& match) { match.account.state<NoticeState>().stake = 0; });
  server.on<ServerStarted>([&server](ServerStarted&) {
    for (const auto& [id, account] : server.Accounts()) {
      auto& state = account->state<NoticeState>();
      state.owed += std::exchange(state.stake, 0);
    }
  });

  server.AddCommand("version must", "at the next login, the game must be updated",
                    [version](const Command&) { version->state = Var::VERSION_STATE_INVALID; });
  server.AddCommand("version may", "at the next login, the game can be updated",
                    [version](const Command&) { version->state = Var::VERSION_STATE_COMPATITABLE; });
  server.AddCommand("version newest", "the game needs no update",
                    [version](const Command&) { version->state = Var::VERSION_STATE_VALID; });
  server.AddCommand("news", "each login shows the news",
                    [version](const Command&) { version->hasNews = true; });
  server.AddCommand("gift update", "the next login gives the reward for updating the game",
                    [](const Command& command) { command.Player().state<NoticeState>().updated = true; });
  server.AddCommand("gift match", "the next login returns the fee of a cancelled match",
                    [](const Command& command) { command.Player().state<NoticeState>().owed += 1000; });
  server.AddCommand("gift server TITLE TEXT", "the next login gives a gift with this text",
                    [](const Command& command) {
                      CCBonus gift;
                      gift.set_title(command.words[0]);
                      gift.set_dsp(command.words[1]);
                      gift.set_dsp2("");
                      command.Player().state<NoticeState>().words.push_back(gift);
                    });
  server.AddCommand("level N", "with the next match, the player reaches this level",
                    [](const Command& command) { SetLevel(command.Player(), command.Number(0)); });
}
