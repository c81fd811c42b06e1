#include <algorithm>
#include <set>

#include "core/values/Var.h"
#include "data/tables/play/League.h"
#include "data/tables/play/WeekRankRewardData.h"
#include "server/bots/BotProfiles.h"
#include "server/bots/Crowd.h"
#include "server/core/TestServer.h"

namespace {

constexpr int kMaxListed = 50;
constexpr int kRewardedPlayers = 3;  // the first three of last week's lists

/// A player's matches of this week.
struct WeekState {
  bool played = false;
  std::vector<std::string> met;  ///< opponents of this week: only the first match against each counts
  SAVED(WeekState, played, met)
};

using List = google::protobuf::RepeatedPtrField<CCWeekScoreItem>;

class Rankings {
 public:
  explicit Rankings(TestServer& server) : server_(server) {}

  int64_t TimeLeftInWeek() const { return EndOfWeek() - server_.Now(); }

  /// Returns the first fifty players of the world, or of this player's country or league. For last week's
  /// league, the player's current league is used, as the game does.
  List ListOf(int type, bool isLastWeek, const CCPlayer& viewer) const {
    std::vector<CCWeekScoreItem> players;
    const auto add = [&](const CCPlayer& player, int64_t winnings) {
      if (winnings <= 0 || (type == Var::TYPE_REGION && player.region() != viewer.region()) ||
          (type == Var::TYPE_LEAGUE_LV && player.league_lv() != viewer.league_lv()))
        return;
      auto& item = players.emplace_back();
      item.set_user_id(player.id());
      item.set_name(player.name());
      item.set_lv(player.lv());
      item.set_region(player.region());
      item.set_weekly_winnings(winnings);
      item.set_icon_id(player.icon_id());
      item.set_icon_frame_id(player.icon_frame_id());
      if (player.other_data().link_facebook_state()) item.set_third_id(player.face_book_id());
    };
    for (const auto& [id, account] : server_.Accounts()) {
      const auto& other = account->player.other_data();
      add(account->player, isLastWeek ? other.last_weekly_winnings() : other.weekly_winnings());
    }
    const int64_t week = server_.clock.Week() - (isLastWeek ? 1 : 0);
    const double fractionOfWeek =
        isLastWeek ? 1 : 1 - double(TimeLeftInWeek()) / double(7 * ServerClock::kDay);
    const auto addAll = [&](const std::vector<CCPlayer>& crowd) {
      for (const auto& player : crowd) add(player, Crowd::Winnings(player, week, fractionOfWeek));
    };
    for (int league = 0; league < int(League::kAll.size()); ++league) addAll(Crowd::OfLeague(league));
    addAll(Crowd::OfCountry(viewer.region()));

    std::ranges::stable_sort(players, std::greater(),
                             [](const auto& item) { return item.weekly_winnings(); });
    players.resize(std::min(players.size(), size_t(kMaxListed)));
    return {players.begin(), players.end()};
  }

  /// The player's position in last week's list, from 0. For a player who isn't in the list, it is the list's
  /// length.
  int PositionLastWeek(int type, const CCPlayer& player) const {
    const List list = ListOf(type, /*isLastWeek=*/true, player);
    return int(std::ranges::find(list, player.id(), &CCWeekScoreItem::user_id) - list.begin());
  }

 private:
  int64_t EndOfWeek() const {
    constexpr int kEndOfWeek0 = 4;  // days since 1970: the first Monday
    return (server_.clock.Week() * 7 + kEndOfWeek0) * ServerClock::kDay;
  }
  TestServer& server_;
};

void CountWinnings(MatchOver& over) {
  auto& week = over.account.state<WeekState>();
  week.played = true;
  if (over.opponent) {
    const std::string& id = over.opponent->Id();
    if (std::ranges::find(week.met, id) != week.met.end()) return;
    week.met.push_back(id);
  }
  auto& other = *over.account.player.mutable_other_data();
  other.set_weekly_winnings(other.weekly_winnings() + over.prize);
}

void StartWeek(Account& account) {
  auto& week = account.state<WeekState>();
  auto& other = *account.player.mutable_other_data();
  constexpr int kNotPlayed = -1;
  other.set_last_weekly_winnings(week.played ? other.weekly_winnings() : kNotPlayed);
  other.set_weekly_winnings(0);
  other.set_prized_state(0);
  week = {};
}

/// Gives the avatar frames for reaching a league and for last week's first positions.
void GiveFrames(const Rankings& rankings, Account& account) {
  constexpr int kSilver = 1, kGold = 2, kFirst = 3, kRegion = 4, kWorld = 5;
  const CCPlayer& player = account.player;
  const auto giveIf = [&](int frame, bool earned) {
    if (earned) account.Give(Var::ITEM_TYPE_ICON_FRAME, frame, 1);
  };
  giveIf(kSilver, player.league_lv() >= 1);
  giveIf(kGold, player.league_lv() >= 2);
  if (player.other_data().last_weekly_winnings() <= 0) return;
  giveIf(kFirst, rankings.PositionLastWeek(Var::TYPE_LEAGUE_LV, player) == 0);
  giveIf(kRegion, rankings.PositionLastWeek(Var::TYPE_REGION, player) < kRewardedPlayers);
  giveIf(kWorld, rankings.PositionLastWeek(Var::TYPE_WORLD, player) < kRewardedPlayers);
}

int GivePrize(const Rankings& rankings, Account& account, int type, CCItem& item) {
  if (type != Var::TYPE_WORLD && type != Var::TYPE_REGION && type != Var::TYPE_LEAGUE_LV)
    return Var::RESULT_ERR_BAD_DATA;
  auto& other = *account.player.mutable_other_data();
  const int position = rankings.PositionLastWeek(type, account.player);
  const bool wasCollected = other.prized_state() & type;  // each type is a bit
  if (position >= kRewardedPlayers || wasCollected) return Var::RESULT_ERR_OWNED;
  const auto& reward = *WeekRankRewardData::GetDataById(
      WeekRankRewardData::GetId(account.player.league_lv(), type) + position);
  other.set_prized_state(other.prized_state() | type);
  item = GiveBonus(account, kNoVipBonus, reward.m_RewardType, 0, reward.m_Reward);
  return Var::RESULT_OK;
}

}  // namespace

/// The weekly rankings by winnings, and the rewards for the first three players.
void Ranking(TestServer& server) {
  const auto rankings = std::make_shared<Rankings>(server);

  server.Answer<CCRankRequset, CCRankResponse>([rankings](auto& account, auto&, auto& answer) {
    answer.set_left_time(rankings->TimeLeftInWeek());
    answer.set_prized_state(account.player.other_data().prized_state());
    for (const bool isLastWeek : {false, true}) {
      auto& ranks = *(isLastWeek ? answer.mutable_last_week_rank() : answer.mutable_cur_week_rank());
      *ranks.mutable_world_items() = rankings->ListOf(Var::TYPE_WORLD, isLastWeek, account.player);
      *ranks.mutable_region_items() = rankings->ListOf(Var::TYPE_REGION, isLastWeek, account.player);
      *ranks.mutable_leaguelv_items() = rankings->ListOf(Var::TYPE_LEAGUE_LV, isLastWeek, account.player);
      auto& result = *(isLastWeek ? answer.mutable_last_week_result() : answer.mutable_cur_week_result());
      // Invented numbers of players
      result.mutable_world_item()->set_player_num(48213);
      result.mutable_region_item()->set_player_num(1100 + (account.player.region() + 1) * 7);
      result.mutable_leaguelv_item()->set_player_num(14800 / (account.player.league_lv() + 1));
    }
  });
  server.Answer<CCGetWeekRankRewardRequest, CCGetWeekRankRewardResponse>(
      [rankings](auto& account, auto& request, auto& answer) {
        answer.set_result(GivePrize(*rankings, account, request.type(), *answer.mutable_item()));
      });

  server.on<MatchOver>(CountWinnings);
  // -1: the player didn't play last week.
  server.on<NewAccount>(
      [](NewAccount& event) { event.account.player.mutable_other_data()->set_last_weekly_winnings(-1); });
  server.on<NewWeek>([&server, rankings](NewWeek&) {
    for (const auto& [id, account] : server.Accounts()) {
      StartWeek(*account);
      // The server's levels start at 0, the levels of `League` at 1.
      account->player.set_league_lv(League::OfLevel(account->player.lv() + 1));
    }
    // A second loop, because last week's positions depend on the winnings of all accounts.
    for (const auto& [id, account] : server.Accounts()) {
      GiveFrames(*rankings, *account);
      // Players who are online get the changed record at once, not only at the next login.
      CCGetPlayerDataResponse message;
      message.mutable_status()->set_status(Var::STATUS_OK);
      *message.mutable_player() = account->player;
      account->Send(message);
    }
  });
  const auto setWinnings = [](Account& account, int64_t winnings) {
    account.player.mutable_other_data()->set_weekly_winnings(winnings);
    account.state<WeekState>().played = true;
  };
  server.AddCommand(
      "winnings N", "sets the player's winnings in this week",
      [setWinnings](const Command& command) { setWinnings(command.Player(), command.Number(0)); });
  server.AddCommand("bot NAME winnings N", "sets the bot's winnings in this week",
                    [&server, setWinnings](const Command& command) {
                      setWinnings(FindBot(server, command.words[0]), command.Number(1));
                    });
}
