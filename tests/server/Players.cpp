/*
 * Answers questions about players and stores what they change about themselves. Changes go
 * straight into the Account in memory, where later matches, logins and rankings read them. Several
 * of these requests get no reply. The handlers keep a reference to the accounts map, so it must
 * outlive them.
 */
#include <algorithm>

#include "core/values/Var.h"
#include "net/ApiCode.h"
#include "server/Answers.h"

using namespace com::halvorine::proto;

namespace {

/// The week's ranking of everybody this server knows.
CCRankResponse Ranking(const Accounts& accounts) {
  CCRankResponse answer;
  // Always three days, 259200000 ms, which still fits a 32-bit int.
  answer.set_left_time(3 * 86400000);
  std::vector<std::shared_ptr<Account>> players;
  for (const auto& [id, account] : accounts) players.push_back(account);
  // Highest winnings first, by the sum that EndMatch adds to. The order among equals is not fixed.
  std::sort(players.begin(), players.end(), [](const auto& a, const auto& b) {
    return a->player.statis_data().total_wincoin() > b->player.statis_data().total_wincoin();
  });
  for (const auto& account : players) {
    const auto& player = account->player;
    // One item serves the world, region and league boards alike; nothing is filtered by region or
    // level.
    CCWeekScoreItem item;
    item.set_user_id(player.id());
    item.set_name(player.name());
    item.set_lv(player.lv());
    item.set_region(player.region());
    item.set_weekly_winnings(player.statis_data().total_wincoin());
    item.set_icon_id(player.icon_id());
    item.set_icon_frame_id(player.icon_frame_id());
    *answer.mutable_cur_week_rank()->add_world_items() = item;
    *answer.mutable_cur_week_rank()->add_region_items() = item;
    *answer.mutable_cur_week_rank()->add_leaguelv_items() = item;
  }
  // The pointers lead into the answer itself, so the loop fills in the player count on all three
  // boards.
  for (auto* board : {answer.mutable_cur_week_result()->mutable_world_item(),
                      answer.mutable_cur_week_result()->mutable_region_item(),
                      answer.mutable_cur_week_result()->mutable_leaguelv_item()})
    board->set_player_num(int64_t(players.size()));
  return answer;
}

}  // namespace

void AnswerPlayers(GameServer& server, Accounts& accounts) {
  OnPlayer<CCGetPlayerDataRequeset>(
      server, ApiCode::API_GET_PLAYER_DATA_REQUEST, [&accounts](auto& client, auto& own, auto& request) {
        CCGetPlayerDataResponse answer;
        answer.set_type(request.type());
        const auto known = accounts.find(request.user_id());
        // The opponent of the player's latest match, as it was when that match began. A computer
        // opponent is in no account and can be found only here.
        const auto& opponent = own.match.pvp_state().oppo();
        if (known != accounts.end()) *answer.mutable_player() = known->second->player;
        // Comes second on purpose of order: if both lookups hit, the opponent as shown at the
        // table wins over the current account.
        if (opponent.id() == request.user_id()) *answer.mutable_player() = opponent;
        // The player field is present only if one of the two lookups filled it, so an unknown id
        // ends as an error.
        answer.mutable_status()->set_status(answer.has_player() ? Var::STATUS_OK : Var::STATUS_ERROR);
        client.Send(ApiCode::API_GET_PLAYER_DATA_RESPONSE, answer);
      });

  // What the player chooses to be seen as
  OnPlayer<CCChangeUserNameRequest>(
      server, ApiCode::API_CHANGE_USER_NAME_REQUEST,
      [](auto&, auto& own, auto& request) { own.player.set_name(request.user_name()); });
  // Icon, cue and table arrive in the same message type; the code alone decides where the index
  // goes.
  OnPlayer<CCUpdatePlayerRequest>(
      server, ApiCode::API_CHANGE_ICON_REQUEST,
      [](auto&, auto& own, auto& request) { own.player.set_icon_id(request.index()); });
  // A running match keeps the cue id that NewTable copied; the opponent's table shows the new one
  // from the next match on.
  OnPlayer<CCUpdatePlayerRequest>(
      server, ApiCode::API_CHANGE_CUE_REQUEST,
      [](auto&, auto& own, auto& request) { own.player.mutable_asset_data()->set_cue_id(request.index()); });
  OnPlayer<CCUpdatePlayerRequest>(server, ApiCode::API_CHANGE_TABLE_REQUEST,
                                  [](auto&, auto& own, auto& request) {
                                    own.player.mutable_asset_data()->set_table_id(request.index());
                                  });
  OnPlayer<CCComUpdateRequest>(server, ApiCode::API_COM_UPDATE_REQUEST,
                               [](auto& client, auto& own, auto& request) {
                                 // Any type other than the region update is taken as an icon
                                 // frame.
                                 if (request.type() == Var::COM_REQUEST_TYPE_UPDATE_REGION)
                                   own.player.set_region(request.value());
                                 else
                                   own.player.set_icon_frame_id(request.value());
                                 CCComUpdateResponse answer;
                                 answer.set_result(Var::RESULT_OK);
                                 answer.set_type(request.type());
                                 answer.set_value(request.value());
                                 client.Send(ApiCode::API_COM_UPDATE_RESPONSE, answer);
                               });
  // Merging keeps the settings that the request leaves out; assigning would reset them.
  OnPlayer<CCUpdateSettingRequest>(
      server, ApiCode::API_UPDATE_SETTING_REQUEST,
      [](auto&, auto& own, auto& request) { own.player.mutable_setting_data()->MergeFrom(request.data()); });

  // The request is not looked at: everybody gets the same ranking, built anew each time.
  OnPlayer<CCRankRequset>(server, ApiCode::API_RANK_REQUEST, [&accounts](auto& client, auto&, auto&) {
    client.Send(ApiCode::API_RANK_RESPONSE, Ranking(accounts));
  });
  OnPlayer<CCGetCreditRequest>(server, ApiCode::API_GET_CREDIT_REQUEST, [](auto& client, auto&, auto&) {
    CCGetCreditResponse answer;
    answer.set_result(Var::RESULT_OK);
    answer.set_credit(100);
    client.Send(ApiCode::API_GET_CREDIT_RESPONSE, answer);
  });
  OnPlayer<CCSupportRequest>(server, ApiCode::API_SUPPORT_REQUEST, [](auto& client, auto&, auto&) {
    CCSupportResponse answer;
    answer.set_result(Var::RESULT_OK);
    client.Send(ApiCode::API_SUPPORT_RESPONSE, answer);
  });
  OnPlayer<CCDeleteAccountRequest>(server, ApiCode::API_DELETE_ACCOUNT_REQUEST,
                                   [&accounts](auto& client, auto& own, auto&) {
                                     // The id is copied first, as the original lives inside the
                                     // account being removed. The connection still holds that
                                     // account, so `own` stays valid here. A later login with the
                                     // same id finds no entry and starts afresh.
                                     accounts.erase(std::string(own.player.id()));
                                     CCDeleteAccountResponse answer;
                                     answer.set_result(Var::RESULT_OK);
                                     client.Send(ApiCode::API_DELETE_ACCOUNT_RESPONSE, answer);
                                   });
}
