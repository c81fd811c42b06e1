/*
 * Answers requests for player records, applies the changes that players make to their own, and
 * keeps the match statistics in them. All of it works on the account's stored record, so a change
 * shows up in the next answer to anyone who asks for that player. Icons and avatar frames are
 * accepted only if the player owns them. Statistics change only when a match ends.
 */
#include <algorithm>

#include "core/values/Var.h"
#include "data/tables/play/CountryData.h"
#include "server/bots/Crowd.h"
#include "server/core/Room.h"
#include "server/core/TestServer.h"

namespace {

constexpr int kRefused = 1;  // CCComUpdateResponse.result

template <class List>
bool Contains(const List& ids, int id) {
  return std::find(ids.begin(), ids.end(), id) != ids.end();
}

/// Updates the player's statistics, separately for 8-ball and 9-ball.
void CountMatch(MatchOver& over) {
  CCStatisData& statis = *over.account.player.mutable_statis_data();
  // Each parameter is a pair: the getter and the setter of a field.
  const auto count = [&](auto wins, auto losses, auto streak, auto best, auto balls) {
    // Potted balls count after a win and after a loss.
    auto [getBalls, setBalls] = balls;
    (statis.*setBalls)((statis.*getBalls)() + over.counts.pottedBalls);
    auto [getStreak, setStreak] = streak;
    auto [getBest, setBest] = best;
    // The streak is written before the best value, which reads it back: from a streak of 4 and a
    // best of 4, a win makes both 5. A loss sets the streak to 0 and keeps the best.
    auto [get, set] = over.won ? wins : losses;
    (statis.*set)((statis.*get)() + 1);
    (statis.*setStreak)(over.won ? (statis.*getStreak)() + 1 : 0);
    (statis.*setBest)(std::max((statis.*getBest)(), (statis.*getStreak)()));
  };
  using S = CCStatisData;
  // The upper bound is exclusive, and every mode outside this range counts as 8-ball.
  if (over.mode >= Var::TYPE_9BALL_START_ID && over.mode < Var::TYPE_8BALL_TOUR_START_ID)
    count(std::pair(&S::win_9, &S::set_win_9), std::pair(&S::lose_9, &S::set_lose_9),
          std::pair(&S::winstreak_9, &S::set_winstreak_9),
          std::pair(&S::max_winstreak_9, &S::set_max_winstreak_9),
          std::pair(&S::ballspot_9, &S::set_ballspot_9));
  else
    count(std::pair(&S::win_8, &S::set_win_8), std::pair(&S::lose_8, &S::set_lose_8),
          std::pair(&S::winstreak_8, &S::set_winstreak_8),
          std::pair(&S::max_winstreak_8, &S::set_max_winstreak_8),
          std::pair(&S::ballspot_8, &S::set_ballspot_8));
  statis.set_total_wincoin(statis.total_wincoin() + over.prize);

  // Without a matching cue, only the cue's counters are skipped. `won` adds 1 or 0 to its wins.
  if (CCCueData* cue = over.account.Cue(over.counts.cue)) {
    cue->set_use_times(cue->use_times() + 1);
    cue->set_win_times(cue->win_times() + over.won);
  }
}

}  // namespace

/// The player's name, icon, avatar frame, country and settings, and the records that other players see.
void Profile(TestServer& server) {
  server.Answer<CCGetPlayerDataRequeset, CCGetPlayerDataResponse>(
      [&server](auto& account, auto& request, auto& answer) {
        answer.set_type(request.type());
        // The player has an account, is a computer opponent, or was invented for the rankings.
        const auto room = Room::Of(account);
        // The order matters: a real account is preferred to the opponent at the table, and that
        // one to the crowd. The room may be null, so it is tested before its opponent is read.
        if (const auto found = server.Find(request.user_id()))
          *answer.mutable_player() = found->player;
        else if (room && room->OpponentRecord(account).id() == request.user_id())
          *answer.mutable_player() = room->OpponentRecord(account);
        else if (auto invented = Crowd::Find(request.user_id()))
          *answer.mutable_player() = *invented;
        else
          answer.mutable_status()->set_status(Var::STATUS_ERROR);
      });
  server.on<MatchOver>(CountMatch);

  server.Handle<CCChangeUserNameRequest>([](auto& account, auto& request) {
    // An empty name or one of spaces only is ignored, and the old name stays.
    if (request.user_name().find_first_not_of(' ') != std::string::npos)
      account.player.set_name(request.user_name());
  });
  constexpr int kSelectIconCode = 13;
  server.Handle<CCUpdatePlayerRequest>(kSelectIconCode, [](auto& account, auto& request) {
    if (Contains(account.player.asset_data().icon_ids(), request.index()))
      account.player.set_icon_id(request.index());
  });
  server.Answer<CCComUpdateRequest, CCComUpdateResponse>([](auto& account, auto& request, auto& answer) {
    answer.set_type(request.type());
    answer.set_value(request.value());
    // Set first, so that each early return below leaves a refusal in the answer. Only the last
    // line turns it into a success.
    answer.set_result(kRefused);
    auto& other = *account.player.mutable_other_data();
    if (request.type() == Var::COM_REQUEST_TYPE_UPDATE_REGION) {  // allowed only once
      // The country is checked before the flag is set, so an unknown country doesn't use up the
      // player's single change.
      if (other.f_changeregion() || !CountryData::GetDataById(request.value())) return;
      other.set_f_changeregion(true);
      account.player.set_region(request.value());
    } else {  // the player selects an avatar frame
      if (!Contains(account.player.asset_data().icon_frame_ids(), request.value())) return;
      account.player.set_icon_frame_id(request.value());
    }
    answer.set_result(Var::RESULT_OK);
  });
  // Merging keeps the settings that the request leaves unset; assigning the message would clear
  // them.
  server.Handle<CCUpdateSettingRequest>(
      [](auto& account, auto& request) { account.player.mutable_setting_data()->MergeFrom(request.data()); });
}
