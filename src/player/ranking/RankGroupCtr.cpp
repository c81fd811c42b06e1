/*
 * Shows the weekly rankings, one for each tab, from the data that `GameData` keeps.
 * `RequestRankings` marks this data as not valid, the server's response leads to `LoadDataOver`,
 * and that marks it valid, starts the countdown and calls `ShowItems`. One response serves the
 * three tabs, so changing the tab only draws again and sends nothing. When the countdown ends, the
 * cycle starts anew. Code that reads the rankings checks `m_Valid` first or runs only after such a
 * check.
 */
#include "player/ranking/RankGroupCtr.h"

#include <fmt/format.h>

#include "analytics/Flurry.h"
#include "core/module/GlobalEvent.h"
#include "core/sound/SoundManager.h"
#include "core/time/TimeUtil.h"
#include "core/util/StrUtil.h"
#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/tables/play/CountryData.h"
#include "data/tables/play/League.h"
#include "data/tables/play/WeekRankRewardData.h"
#include "net/NetMgr.h"
#include "player/profile/PlayerInfDlgCtr.h"
#include "player/ranking/RankDlgs.h"
#include "proto/ranking.h"
#include "ui/SpriteName.h"
#include "ui/host/DlgPanelCtr.h"
#include "ui/prompts/AskDlgs.h"

namespace {
// `TypeId` uses the tab's index here, so the order must match that of the tabs in the layout.
constexpr int kTypes[] = {Var::TYPE_LEAGUE_LV, Var::TYPE_REGION, Var::TYPE_WORLD};  // by tab
constexpr size_t kPodiumPlaces = 3;
constexpr Color kOwnPlaceColor{1, 0.886f, 0.478f, 1}, kPlaceColor{1, 0.973f, 0.902f, 1};

const RankData& Ranks() { return GameData::Instance().netData.rankData; }
const PlayerData& Self() { return GameData::Instance().playerData; }

void ShowFace(AvatarCtr& avatar, const WeekScoreItem& item) {
  // An account counts as linked only if its id is neither empty nor the special value for an
  // invalid one.
  const bool linked = !item.facebookId.empty() && item.facebookId != Var::INVALID_FACEBOOK_ID;
  avatar.UpdateUi(item.id, item.facebookId, item.iconId, item.avatarFrameId, linked);
  // The handler keeps a copy of the item, because the player may click after a new response has
  // changed the list.
  avatar.OnClick = [item] { ShowProfileOf(item); };
  avatar.SetEnabled(/*isEnabled=*/true, /*clickEnabled=*/true);
}
}  // namespace

void ShowProfileOf(const WeekScoreItem& item) {
  // The player's own entry opens the own profile page; other players are looked up by id.
  item.id == Self().id ? PlayerInfDlgCtr::Open(ShownPlayer::Self) : PlayerInfDlgCtr::Open(item.id, item.name);
}

std::string RankingName(int typeId) {
  if (typeId == Var::TYPE_LEAGUE_LV) return std::string(League::At(Self().league_lv).name) + " League";
  if (typeId == Var::TYPE_WORLD) return "World";
  const CountryData* country = CountryData::GetDataById(Self().region);
  return country ? country->m_CountryENName : "Other";
}

std::string LeagueEmblem(int league) {
  return fmt::format("league:League_{}", std::clamp(league, 0, int(League::kAll.size()) - 1));
}

// ---- the rows

void RankItem::UpdateUI(const WeekScoreItem& item, int rank) {
  const bool isSelf = item.id == Self().id;
  // Sprite and colour are set in both cases, so a row that showed the player before looks right
  // for somebody else.
  row->setSprite(isSelf ? "kit:row_own" : "kit:row");
  place->setText(std::to_string(rank + 1));
  place->color = isSelf ? kOwnPlaceColor : kPlaceColor;
  ShowFace(*avatar, item);
  lv->setText(item.lv);
  title->setText(item.name);
  SpriteName::UpdateFlag(flag, item.region);
  winnings->setText(item.str_weeklyWinnings);
}

void RankLeader::UpdateUI(const WeekScoreItem* item, int typeId, int rank) {
  const int firstPlaceRow = WeekRankRewardData::GetId(Self().league_lv, typeId);
  const auto* reward = WeekRankRewardData::GetDataById(firstPlaceRow + rank);
  prizeIcon->setSprite(SpriteName::CurrencyIcon(reward ? reward->m_RewardType : Var::ITEM_TYPE_COIN));
  // The prize is filled in before the check for a player, since an empty place still shows what it
  // is worth. Without a reward row it reads "+0".
  prize->setText("+" + StrUtil::GetNumWithComma(reward ? reward->m_Reward : 0));
  for (Node* part : {&avatar->node(), &medal->node(), won.get()}) part->setActive(item != nullptr);
  title->setText(item ? item->name : "");
  if (!item) return;
  ShowFace(*avatar, *item);
  wonAmount->setText(StrUtil::GetNumWithComma(item->weeklyWinnings));
}

// ---- the player's place

void RankTopGroupCtr::UpdateUI(int typeId, bool valid) {
  const bool isWorld = typeId == Var::TYPE_WORLD;
  emblem->node().setActive(!isWorld);
  world->setActive(isWorld);
  if (typeId == Var::TYPE_REGION) {
    const std::string country = CountryData::GetIconNameById(Self().region);
    emblem->setSprite("flags:" + (country.empty() ? "Flag_Other" : country));
    // Flags and league emblems share one sprite but differ in shape, so each case also sets the
    // size.
    emblem->size = {104, 104};
  } else if (!isWorld) {
    emblem->setSprite(LeagueEmblem(Self().league_lv));
    emblem->size = {112, 106};
  }
  league->setText(RankingName(typeId));
  // Hidden first, so that it stays hidden on both early returns below.
  next->setActive(false);
  // `valid` is tested first, so the badge never rests on data that is being requested again.
  badge->setActive(valid && Ranks().CanGetReward(typeId));
  timeLeft->node().setActive(valid);
  if (!valid) {
    place->setText("####");
    winnings->setText("####");
    return;
  }
  const WeekScoreStatis& week = *Ranks().GetWeekSocreStatis(typeId, /*last=*/false);
  // The player's own winnings come from the player's record, but those of the others from the
  // server's last response. The two may not match exactly, which is why `missing` is checked
  // below.
  const int64_t won = Self().other_data.weekly_winnings;
  place->setText(fmt::format("#{}", StrUtil::GetNumWithComma(week.selfRank + 1)));
  winnings->setText(StrUtil::GetNumWithComma(won));
  if (week.selfRank < 1 || size_t(week.selfRank) > week.items.size())
    return;  // the player is first, or the player ahead isn't in the list
  // With `selfRank` 4, the player is in place 5 and the player ahead is `items[3]`, in place 4. If
  // that one has 900 and the player 750, the text reads "150 more for place 4".
  const int64_t missing = week.items[size_t(week.selfRank) - 1].weeklyWinnings - won;
  const int nextPlace = week.selfRank;  // the rank counts from 0, the places from 1
  // A difference of 0 or less would make no sense as a goal, so the hint stays hidden.
  next->setActive(missing > 0);
  nextText->setText(fmt::format("{} more for place {}", StrUtil::GetNumWithComma(missing), nextPlace));
}

// ---- the page

int RankGroupCtr::TypeId() const { return kTypes[tabs->Current()]; }

void RankGroupCtr::Create() {
  SlideScreen::Create();
  tabs->onTab.connect(*this, [this](int) {
    Flurry::FlurryLogEvent(Flurry::RANK_CLICK, TypeId());
    ShowItems();
  });
  own->lastWeek->onClick.connect(*this, [this] { OnLastWeekResult(); });
  own->info->onClick.connect(*this, [this] { DlgPanelCtr::Open<RankRuleDlgCtr>(0.5f, TypeId()); });
  NetMgr::Instance().messages.On<CCRankResponse>(*this, [this](auto&) {
    // A response that arrives while the page is hidden is ignored; `Init` requests the rankings
    // again.
    if (M_IsVisible()) LoadDataOver();
  });
  // If the connection was lost, the request was lost with it.
  GlobalEvent::onLoginSuccess.AddListener(*this, [this] {
    if (M_IsVisible() && !m_Valid) RequestRankings();
  });
}

void RankGroupCtr::RequestRankings() {
  m_Valid = false;
  // A repeated request may still be waiting for its pause. Without this, it would be sent in
  // addition to the one below.
  newWeekRequest_.kill();
  NetMgr::Instance().RankRequest();
}

void RankGroupCtr::Init() {
  SoundManager::Instance().PlaySound2D(SoundManager::pop_up_ID);
  // Comes before the tab is opened, so that the page shows the loading sign and not the rankings
  // of an earlier visit.
  RequestRankings();
  tabs->Open();  // the first tab is the league
}

void RankGroupCtr::LoadDataOver() {
  // When the week ends, the game requests the new rankings. If the server still sends the old week, which has
  // no time left, the game waits for this number of seconds before the next request.
  constexpr float kPauseBeforeNewWeek = 10;
  m_Valid = true;
  // With time left, the request goes out as soon as the countdown ends. With none left, the
  // countdown ends at once, and without the pause the page would send requests as fast as the
  // server answers them.
  const float pause = Ranks().leftTime > 0 ? 0 : kPauseBeforeNewWeek;
  // The end is reckoned from the server's time, so a wrong clock on the device doesn't shift it.
  own->timeLeft->CountDownTo(TimeUtil::CurrentTimeMills_Server() + Ranks().leftTime, [this, pause] {
    newWeekRequest_ = after(*this, pause, [this] {
      // The page may have been closed during the pause.
      if (M_IsVisible()) RequestRankings();
    });
  });
  ShowItems();
}

void RankGroupCtr::ShowItems() {
  own->UpdateUI(TypeId(), m_Valid);
  loading->setActive(!m_Valid);
  if (!m_Valid) return content->setActive(false);
  ShowAsInLayout(*content);
  const auto& items = Ranks().GetWeekSocreStatis(TypeId(), /*last=*/false)->items;
  // Places without a player get null: with two items, the third leader shows only its prize.
  for (size_t i = 0; i < kPodiumPlaces; ++i)
    leaders[i]->UpdateUI(i < items.size() ? &items[i] : nullptr, TypeId(), int(i));
  // The smaller number is subtracted because sizes are unsigned: 2 items give 2 - 2 = 0 rows,
  // where 2 - 3 would wrap to a huge number. 10 items give 7 rows.
  list->Show(int(items.size() - std::min(items.size(), kPodiumPlaces)), "UI/RankItem",
             [this](Node& row, int index) {
               const size_t rank = size_t(index) + kPodiumPlaces;
               // Reads the list again for each row instead of capturing it, since a row may be
               // filled later, when a new response has replaced the data. The list may then be
               // shorter, hence the check of `rank`.
               const auto& items = Ranks().GetWeekSocreStatis(TypeId(), /*last=*/false)->items;
               if (rank < items.size()) row.get<RankItem>()->UpdateUI(items[rank], int(rank));
             });
}

// Updates only the player's own place; the podium and the list stay as they are.
void RankGroupCtr::Refresh() { own->UpdateUI(TypeId(), m_Valid); }

void RankGroupCtr::OnLastWeekResult() {
  if (!m_Valid) return;
  const WeekScoreStatis& lastWeek = *Ranks().GetWeekSocreStatis(TypeId(), /*last=*/true);
  // Winnings of exactly 0 do count as a result and open the normal dialog, which then shows no
  // prize.
  if (lastWeek.selfItem.weeklyWinnings < 0)  // the player has no result
    DlgPanelCtr::Open<SpecialTipDlgCtr>(0.5f, Dsp::TITLE_LAST_WEEK_RESULT, Dsp::WEEK_RANK_NO_RESULT);
  else
    DlgPanelCtr::Open<RankResultDlgCtr>(0.5f, TypeId());
}
