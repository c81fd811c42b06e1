/*
 * Supplies made-up data for the player's dialogs, so that they can be shown without a server or a
 * real history. Each sample is a function that prepares its data and then opens the dialog. Some
 * data goes in as arguments, some is written straight into the running game's `GameData`, and some
 * arrives as a simulated server message through `NetMgr`, so it takes the path of a real answer.
 * The changes to `GameData` remain after the dialog closes.
 */
#include "player/PlayerSamples.h"

#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/tables/play/CountryData.h"
#include "net/NetMgr.h"
#include "player/account/AccountDlgs.h"
#include "player/achievements/AchGroupCtr.h"
#include "player/profile/CountryDlgs.h"
#include "player/profile/CreditView.h"
#include "player/profile/LevelUpDlgs.h"
#include "player/profile/PlayerInfDlgCtr.h"
#include "player/profile/PlayerOwnCueDlgCtr.h"
#include "player/ranking/RankDlgs.h"
#include "player/ranking/RankGroupCtr.h"
#include "proto/account.h"
#include "proto/player.h"
#include "proto/ranking.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
constexpr int kFrance = 73, kSpain = 194;  // ids of countries

/// Returns a sample player, as the server would send it.
CCPlayer SamplePlayer() {
  CCPlayer player;
  player.set_id("277180345");
  player.set_name("Sofía_B");
  player.set_lv(30);
  player.set_exp(13320);
  player.set_region(kSpain);
  player.set_icon_id(2);
  player.set_league_lv(3);
  player.mutable_vip_data()->set_lv(3);
  auto& numbers = *player.mutable_statis_data();
  numbers.set_win_8(1644);
  numbers.set_lose_8(671);
  numbers.set_winstreak_8(5);
  numbers.set_ballspot_8(20718);
  numbers.set_tourwin_8(38);
  numbers.set_total_wincoin(18960500);
  auto& assets = *player.mutable_asset_data();
  assets.set_cue_id(41);
  // Gives the player the cues 8 to 41. The range has to include the selected cue, 41, which is the
  // last one here.
  for (int id = 0; id < 34; ++id) assets.add_cues()->set_id(id + 8);
  for (auto& cue : *assets.mutable_cues()) {
    cue.set_use_times(620);
    cue.set_win_times(459);
    cue.set_lv(4);
    cue.set_left_use_times(400);
  }
  return player;
}

/// Returns sample rankings: this player is sixth this week, and was first last week. This week's list doesn't
/// contain the player, because the game adds the player's row itself (`WeekScoreStatis::Update`).
CCRankResponse SampleWeek() {
  PlayerData& self = GameData::Instance().playerData;
  const std::pair<const char*, int> others[] = {{"Sofía_B", 412300}, {"Kwame", 188000}, {"지우", 120500},
                                                {"Θαλής", 96400},    {"はるか", 85500}, {"Old Tom", 71900},
                                                {"Дима", 66150},     {"أمل", 58000}};
  // Ids of the other players' countries. The player's row of last week shows the first country, too.
  constexpr int kCountries[] = {kSpain, 80, 192, 82, 106, 225, 223, 62};
  // These values go into the real player data. Five of the others have more than 84250 (the fifth
  // has 85500), which makes the player sixth; 500000 beats the best, 412300, for last week's first
  // place.
  self.other_data.weekly_winnings = 84250;
  self.other_data.last_weekly_winnings = 500000;
  CCRankResponse answer;
  constexpr int64_t kHour = 3'600'000, kDay = 24 * kHour;  // ms
  answer.set_left_time(2 * kDay + 14 * kHour);
  const auto add = [&](auto& list, const std::string& id, const std::string& name, int64_t winnings,
                       int variant) {
    auto& item = *list.Add();
    item.set_user_id(id);
    item.set_name(name);
    // The product is taken before the remainder: variant 6 gives 18 + 30 = 48, and variant 7 gives
    // 18 + 35 % 33 = 20. `variant` also indexes `kCountries`, so it must stay from 0 to 7.
    item.set_lv(18 + variant * 5 % 33);  // different levels
    item.set_region(kCountries[variant]);
    item.set_weekly_winnings(winnings);
    item.set_icon_id((variant * 3 + 2) % Var::AVATAR_NUM);  // different avatars
  };
  auto& week = *answer.mutable_cur_week_rank()->mutable_leaguelv_items();
  auto& last = *answer.mutable_last_week_rank()->mutable_leaguelv_items();
  // The player's row goes only into last week's list, and first, because `others` is sorted
  // downwards: the list then runs from 500000 to 58000.
  add(last, self.id, self.name, self.other_data.last_weekly_winnings, /*variant=*/0);
  for (int i = 0; i < 8; ++i) {
    add(week, "4000000" + std::to_string(i), others[i].first, others[i].second, i);
    add(last, "4000000" + std::to_string(i), others[i].first, others[i].second, i);
  }
  return answer;
}

/// A new player gets a level, so that the dialogs have something to show.
void GiveLevelToNewPlayer() {
  PlayerData& player = GameData::Instance().playerData;
  // Players from level 2 on keep their own level and experience; the others are changed in the
  // real player data.
  if (player.lv >= 2) return;
  player.lv = 8;
  player.exp = 450;
}

}  // namespace

void addPlayerSamples() {
  DlgPanelCtr::SetSample<LevelUpDlgCtr>([](auto& dialog) {
    GiveLevelToNewPlayer();
    GameData::Instance().netData.winData.levelUpBonusItemNum = 100;
    dialog.ShowIn(0.5f);
  });
  DlgPanelCtr::SetSample<UnlockModeDlgCtr>([](auto& dialog) {
    GiveLevelToNewPlayer();
    dialog.ShowIn(0.5f);
  });
  DlgPanelCtr::SetSample<UnlockCueDlgCtr>([](auto& dialog) {
    GiveLevelToNewPlayer();
    dialog.ShowIn(0.5f);
  });
  DlgPanelCtr::SetSample<PlayerOwnCueDlgCtr>([](auto& dialog) {
    const CCPlayer player = SamplePlayer();
    AssetData assets;
    // Fills the assets from the message, as an answer of the server would be read.
    assets.UpdateData(player.asset_data());
    dialog.ShowIn(0.5f, player.name(), assets, player.asset_data().cue_id());
  });
  DlgPanelCtr::SetSample<RecoverAccountDlgCtr>([](auto& dialog) {
    const auto found = std::make_shared<CCFacebookLinkResponse>();
    *found->mutable_player() = SamplePlayer();
    // `SamplePlayer` sets no coins or gems, so they are added here for this dialog.
    found->mutable_player()->set_coin(1284500);
    found->mutable_player()->set_gem(365);
    found->set_is_deleting(true);
    found->set_deleting_left_mills(90'061'000);  // 1 day, 1 hour, 1 minute and 1 second
    dialog.ShowIn(0.3f, found, {});
  });
  DlgPanelCtr::SetSample<FacebookLoginAuthDlgCtr>([](auto& dialog) {
    dialog.ShowIn(0.3f, Dsp::FACEBOOK_LOGIN_AUTH_DLG_TITLE, Dsp::FACEBOOK_LOGIN_AUTH_DLG_TIP1, {});
  });
  DlgPanelCtr::SetSample<ReportDlgCtr>([](auto& dialog) { dialog.ShowIn(0.5f, "277180345", "Sofía_B"); });
  DlgPanelCtr::SetSample<ConfirmCountryDlgCtr>([](auto& dialog) {
    // Both ids must exist in the country table, because the results are dereferenced directly.
    dialog.ShowIn(*CountryData::GetDataById(kFrance), *CountryData::GetDataById(kSpain), 0.5f);
  });
  DlgPanelCtr::SetSample<RankGroupCtr>([](auto& dialog) {
    dialog.ShowIn(0.5f);
    // The rankings arrive when the screen is already open. `SampleWeek` also sets the player's
    // winnings, so these change only after `ShowIn`.
    NetMgr::Instance().messages.Simulate(SampleWeek());
  });
  DlgPanelCtr::SetSample<AchGroupCtr>([](auto& dialog) {
    // Id, state and num of each achievement; DD_Ach explains the states.
    const std::tuple<int, int, int> progress[] = {{0, 9, 500}, {2, 3, 51},   {3, 4, 50},   {4, 3, 7},
                                                  {6, 4, 7},   {7, 6, 4120}, {12, 9, 150}, {33, 0, 4}};
    // Replaces just these entries in the game's achievements; the others keep their progress.
    for (const auto& [id, state, num] : progress)
      GameData::Instance().achData.achs[AchData::Key(id)] = {id, state, num};
    dialog.ShowIn(0.5f);
  });
  DlgPanelCtr::SetSample<RankResultDlgCtr>([](auto& dialog) {
    // Unlike for the ranking screen, the rankings arrive before the dialog opens.
    NetMgr::Instance().messages.Simulate(SampleWeek());
    dialog.ShowIn(0.5f, Var::TYPE_LEAGUE_LV);
  });
  DlgPanelCtr::SetSample<PlayerInfDlgCtr>([](auto& dialog) {
    const CCPlayer player = SamplePlayer();
    PlayerInfDlgCtr::Open(player.id(), player.name());
    // The answer comes 0.2 s after the request to open, like a reply over the network. The lambda
    // holds its own copy of the player, because this function has returned by then.
    after(dialog, 0.2f, [player] {
      CCGetPlayerDataResponse answer;
      answer.mutable_status()->set_status(Var::STATUS_OK);
      answer.set_type(int(ShownPlayer::Other));
      *answer.mutable_player() = player;
      NetMgr::Instance().messages.Simulate(answer);
    });
  });
}
