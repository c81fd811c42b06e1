#include "server/bots/Crowd.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <random>

#include "data/tables/items/CueData.h"
#include "data/tables/play/ExpData.h"
#include "data/tables/play/League.h"

namespace {
constexpr int kPlayersPerLeague = 60, kPlayersPerCountry = 24;
constexpr int kCountries = 240;     // rows of Country
constexpr int kCountryLeagues = 4;  // the players of each country are in the lowest four leagues
// The first ids of the players by league and by country, and the number of ids for each league or country.
constexpr int kFirstLeagueId = 40'000'000, kFirstCountryId = 41'000'000, kIdsPerGroup = 1000;

constexpr const char* kNames[] = {
    "Anouk",      "Bram",   "Chiara", "Dmitri", "Elif",  "Femi",   "Greta",   "Hugo",   "Ines",   "Joaquin",
    "Kaja",       "Lorcan", "Mirela", "Nadia",  "Otis",  "Petra",  "Quentin", "Rosa",   "Sami",   "Tereza",
    "Ulrik",      "Vera",   "Wout",   "Xenia",  "Yusuf", "Zofia",  "Αλίκη",   "Борис",  "はるか", "지우",
    "Marguerite", "Emre",   "Linnea", "Oskar",  "Priya", "Rafael", "Signe",   "Tomasz", "Uma",    "Viggo"};
constexpr const char* kNameEndings[] = {"",   "",          "",   "_8",      " K.", ".pool",
                                        "77", " the Calm", "xx", "_on_cue", " B.", "9"};
/// The countries of the players in the leagues.
constexpr int kLeagueCountries[] = {73,  194, 170, 57,  79,  106, 104, 72, 35,
                                    101, 149, 154, 160, 171, 192, 232, 66, 41};

/// A seed for the random numbers is an id times this factor, so that similar ids get very different numbers.
constexpr uint32_t kSeedFactor = 2654435761u;

constexpr int kAnyCountry = -2;  // -1 is the country of players who have chosen none

CCPlayer MakePlayer(int id, int league, int country) {
  std::mt19937 random(uint32_t(id) * kSeedFactor);
  const auto roll = [&](int below) { return int(random() % uint32_t(below)); };
  CCPlayer player;
  player.set_id(std::to_string(id));
  player.set_name(std::string(kNames[roll(int(std::size(kNames)))]) +
                  kNameEndings[roll(int(std::size(kNameEndings)))]);
  player.set_region(country != kAnyCountry ? country
                                           : kLeagueCountries[roll(int(std::size(kLeagueCountries)))]);
  player.set_league_lv(league);
  const int from = League::At(league).fromLevel, levels = ExpData::Datas().size();
  const bool isHighestLeague = league + 1 == int(League::kAll.size());
  const int to = isHighestLeague ? levels : League::At(league + 1).fromLevel;
  // `fromLevel` counts levels from 1, the player's record from 0.
  player.set_lv(std::clamp(from - 1 + roll(to - from), 0, levels - 1));
  int64_t exp = 0;
  for (int level = 0; level < player.lv(); ++level) exp += ExpData::Datas().At(level)->m_Value;
  player.set_exp(int(exp + roll(std::max(ExpData::Datas().At(player.lv())->m_Value, 1))));
  player.set_icon_id(roll(8));
  player.set_icon_frame_id(std::min(league, roll(4)));
  player.mutable_vip_data()->set_lv(roll(league + 1) * 5 / 6);  // at most 5

  // Plausible results: players with a higher level have played more, and players in a higher league own more
  // cues.
  auto& statistics = *player.mutable_statis_data();
  const int matches = 8 + player.lv() * (14 + roll(16)), winPercentage = 38 + roll(30);
  statistics.set_win_8(matches * winPercentage / 100);
  statistics.set_lose_8(matches - statistics.win_8());
  statistics.set_win_9(statistics.win_8() * roll(60) / 100);
  statistics.set_lose_9(statistics.win_9() * (60 + roll(60)) / 100);
  statistics.set_winstreak_8(roll(6));
  statistics.set_winstreak_9(roll(3));
  statistics.set_ballspot_8(statistics.win_8() * 7 + statistics.lose_8() * 4);
  statistics.set_ballspot_9(statistics.win_9() * 5 + statistics.lose_9() * 3);
  statistics.set_tourwin_8(statistics.win_8() / 60);
  statistics.set_total_wincoin(int64_t(statistics.win_8()) * 300 * (1 + league * league * 4));

  auto& assets = *player.mutable_asset_data();
  const int cues = 2 + league * 4 + roll(6);
  for (int cue = 0; cue < cues; ++cue) {
    auto& owned = *assets.add_cues();
    owned.set_id(cue == 0 ? 0 : cue * 2 + roll(2));  // a different id for each cue
    owned.set_left_use_times(CueData::GetCueDataById(owned.id())->m_Durability);
    owned.set_use_times(statistics.win_8() / (cue + 2));
    owned.set_win_times(owned.use_times() * (40 + roll(30)) / 100);
    owned.set_lv(roll(3));
  }
  assets.set_cue_id(assets.cues(roll(cues)).id());
  for (int icon = 0; icon <= player.icon_id(); ++icon) assets.add_icon_ids(icon);
  player.mutable_setting_data()->set_accept_add_friend(roll(5) != 0);
  player.mutable_setting_data()->set_show_status_to_friend(true);
  return player;
}
}  // namespace

const std::vector<CCPlayer>& Crowd::OfLeague(int league) {
  static std::map<int, std::vector<CCPlayer>> leagues;
  auto& all = leagues[league];
  for (int i = int(all.size()); i < kPlayersPerLeague; ++i)
    all.push_back(MakePlayer(kFirstLeagueId + league * kIdsPerGroup + i, league, kAnyCountry));
  return all;
}

const std::vector<CCPlayer>& Crowd::OfCountry(int country) {
  static std::map<int, std::vector<CCPlayer>> countries;
  auto& all = countries[country];
  for (int i = int(all.size()); i < kPlayersPerCountry; ++i)
    // `country` is -1 for players who have chosen none.
    all.push_back(
        MakePlayer(kFirstCountryId + (country + 1) * kIdsPerGroup + i, i % kCountryLeagues, country));
  return all;
}

std::optional<CCPlayer> Crowd::Find(const std::string& id) {
  if (id.size() != 8 || id.find_first_not_of("0123456789") != id.npos) return {};
  const int number = std::stoi(id), index = number % kIdsPerGroup;
  const int league = (number - kFirstLeagueId) / kIdsPerGroup,
            country = (number - kFirstCountryId) / kIdsPerGroup - 1;
  if (number >= kFirstCountryId && index < kPlayersPerCountry && country < kCountries)
    return MakePlayer(number, index % kCountryLeagues, country);
  if (number >= kFirstLeagueId && number < kFirstCountryId && index < kPlayersPerLeague &&
      league < int(League::kAll.size()))
    return MakePlayer(number, league, kAnyCountry);
  return {};
}

int64_t Crowd::Winnings(const CCPlayer& player, int64_t week, double fractionOfWeek) {
  constexpr int64_t kPrizes[] = {400, 1000, 2000, 10000, 50000, 250000, 1000000};  // for a win, by league
  // Each request for the rankings creates thousands of generators, and this type is quick to create.
  std::minstd_rand random(uint32_t(std::stoi(player.id())) * kSeedFactor ^ uint32_t(week * 40503));
  const int winsInWeek = 3 + int(random() % 12) * int(random() % 6);  // many small numbers, few large ones
  return int64_t(double(winsInWeek) * fractionOfWeek) * kPrizes[std::clamp(player.league_lv(), 0, 6)];
}
