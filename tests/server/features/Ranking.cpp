#include <algorithm>

#include "server/house/House.h"

namespace {

/// The week's ranking of everybody in the house.
void Fill(const House& house, CCRankResponse& answer) {
  answer.set_left_time((HouseClock::WeekOf(house.clock.Day()) * 7 + 4) * HouseClock::kDay - house.Now());
  std::vector<const CCPlayer*> players;
  for (const auto& [id, account] : house.Everybody()) players.push_back(&account->player);
  std::sort(players.begin(), players.end(), [](const auto* a, const auto* b) {
    return a->statis_data().total_wincoin() > b->statis_data().total_wincoin();
  });
  for (const auto* player : players) {
    CCWeekScoreItem item;
    item.set_user_id(player->id());
    item.set_name(player->name());
    item.set_lv(player->lv());
    item.set_region(player->region());
    item.set_weekly_winnings(player->statis_data().total_wincoin());
    item.set_icon_id(player->icon_id());
    item.set_icon_frame_id(player->icon_frame_id());
    *answer.mutable_cur_week_rank()->add_world_items() = item;
    *answer.mutable_cur_week_rank()->add_region_items() = item;
    *answer.mutable_cur_week_rank()->add_leaguelv_items() = item;
  }
  auto& result = *answer.mutable_cur_week_result();
  for (auto* board :
       {result.mutable_world_item(), result.mutable_region_item(), result.mutable_leaguelv_item()})
    board->set_player_num(int64_t(players.size()));
}

}  // namespace

void Ranking(House& house) {
  house.Answer<CCRankRequset, CCRankResponse>(38, 308,
                                              [&house](auto&, auto&, auto& answer) { Fill(house, answer); });
}
