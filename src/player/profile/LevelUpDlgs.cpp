/*
 * Presents the results of a level-up after a match as a chain of dialogs: the level with its gift,
 * then new rooms, then new cues. Each dialog works out the range of new levels for itself, from
 * the stored result of the match and the present player data, so both must stay in place until the
 * chain has ended. `ShowAll` queues the steps. The dialogs for rooms and cues find out only in
 * `ShowIn` whether they have anything to show, and return before `Open` if not.
 */
#include "player/profile/LevelUpDlgs.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/module/GlobalEvent.h"
#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/NetData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/offers/VipBonusData.h"
#include "data/tables/play/ExpData.h"
#include "data/tables/play/VsModeData.h"
#include "dialogs/DlgQueue.h"
#include "ui/SpriteName.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
/// Returns the player's level before the last match. It is always lower than the present level.
int LevelBeforeMatch() {
  // With 6 in the result and a present level of 9, this returns 7. With 8 in the result, which is
  // already level 9, the second value limits it to 8, so that the range up to the present level
  // contains at least one level.
  const GameData& data = GameData::Instance();
  // `LvData` counts the levels from 0, `PlayerData` from 1.
  return std::min(data.netData.winData.LevelBefore().lv + 1, data.playerData.lv - 1);
}
}  // namespace

void LevelUpDlgCtr::ShowIn(float) {
  const PlayerData& player = GameData::Instance().playerData;
  const int before = LevelBeforeMatch();
  int points = 0;
  // Adds up the points of each level gained, not just of the last one: from 18 to 21 these are 10
  // + 12 + 12 = 34.
  for (int lv = before + 1; lv <= player.lv; ++lv) points += VipPoints(lv);
  const WinData& won = GameData::Instance().netData.winData;
  const RewardItem1 gift{won.levelUpBonusItemType, 0, won.levelUpBonusItemNum};
  Open(/*keepsLightOn=*/true);
  title->setText("Level " + std::to_string(player.lv));
  bonus->UpdateUI(gift);
  vipPoints->setText("x" + std::to_string(points));
  SpriteName::UpdateVipSprite(vipCard, VipBonusData::CardOf(player.vipData.level));
  RevealRewards({bonus.get()});
  ShowButton(/*delay=*/1.2f);  // later than `RevealRewards` would: when the star has turned

  // The star turns to its edge with the old number, and back with the new number.
  level->setText(std::to_string(before));
  SetItemVisible(confetti, false);
  star->setScale(0);
  starTurn_.kill();
  starTurn_ = sequence(*this);
  starTurn_.append(tween(*this, uniformScale(*star), 1.0f, 0.35f).ease(Ease::BackOut));
  starTurn_.wait(0.3f);
  starTurn_.append(tween(*this, scale(*star), Vec3(0, 1, 1), 0.14f).ease(Ease::QuadIn));
  // Runs after 0.35 + 0.3 + 0.14 = 0.79 s, when the star has no width and the change of the number
  // can't be seen. The star is back at full width after 1.14 s, just before the button appears.
  starTurn_.call([this, now = player.lv] {
    level->setText(std::to_string(now));
    SetItemVisible(confetti, true);
    SoundManager::Instance().PlaySound2D(SoundManager::newCue_ID);
  });
  starTurn_.append(tween(*this, scale(*star), Vec3(1, 1, 1), 0.35f).ease(Ease::BackOut));
}

void LevelUpDlgCtr::OnClose() {
  FlyToBalances({bonus.get()});
  RewardStageDlg::OnClose();
}

// Call this only after a level-up. `LevelBeforeMatch` stays below the present level in any case,
// so otherwise the rooms and cues of the present level would be shown as new. The second step
// keeps only a reference to `owner`, which must still exist when that step runs.
void LevelUpDlgCtr::ShowAll(const Alive& owner, std::function<void()> onDone) {
  DlgQueue::AddFollowUpDialog(owner, [] {
    const bool hasReward = GameData::Instance().netData.winData.levelUpBonusItemNum > 0;
    return hasReward ? DlgPanelCtr::Open<LevelUpDlgCtr>(0.5f) : nullptr;
  });
  // `onLevelUpgraded` means that the level-up dialog has closed. So this step invokes it after that dialog.
  DlgQueue::AddFollowUpDialog(owner, [&owner, onDone = std::move(onDone)] {
    DlgQueue::AddFollowUpDialog(owner, [] { return DlgPanelCtr::Open<UnlockModeDlgCtr>(0.5f); });
    DlgQueue::AddFollowUpDialog(owner, [] { return DlgPanelCtr::Open<UnlockCueDlgCtr>(0.5f); });
    GlobalEvent::onLevelUpgraded.Invoke();  // may queue the dialog for a higher VIP card
    // Queued after the event, so that dialogs queued by its listeners come before `onDone`.
    DlgQueue::AddFollowUpDialog(owner, onDone);
  });
}

std::vector<int> UnlockModeDlgCtr::GetUnlockModeIds(int from, int to) {
  std::vector<int> ids;
  for (const VsModeData& mode : VsModeData::Datas())
    if (mode.m_LockLv > from && mode.m_LockLv <= to) ids.push_back(mode.m_Id);
  return ids;
}

void UnlockModeDlgCtr::ShowIn(float) {
  const GameData& data = GameData::Instance();
  const auto ids = GetUnlockModeIds(LevelBeforeMatch(), data.playerData.lv);
  if (ids.empty()) return;
  Open(/*keepsLightOn=*/true);
  title->setText(ids.size() > 1 ? "Rooms for you" : "A room for you");
  int64_t lowestFee = INT64_MAX;  // the lowest entry fee of the new rooms
  for (const int id : ids)
    if (const VsModeData& mode = *VsModeData::GetVsModeDataById(id); !mode.IsAllIn())
      lowestFee = std::min(lowestFee, int64_t(mode.m_EntryFee));
  // Names the fee only if the player can't afford even the cheapest new room: with 500 coins and
  // fees of 1000 and 2500, the text says 1,000. If all new rooms are "All in", `lowestFee` is
  // still INT64_MAX and the general text is used.
  text->setText(lowestFee < INT64_MAX && data.playerData.coin < lowestFee
                    ? fmt::format("You can play there with {} coins.", StrUtil::GetNumWithComma(lowestFee))
                : ids.size() > 1 ? "They suit your new level."
                                 : "It suits your new level.");
  // If there are more new rooms than nodes, the first ones in the order of the table are shown.
  // Nodes left over are hidden.
  for (size_t i = 0; i < rooms.size(); ++i) {
    Node& room = *rooms[i];
    SetItemVisible(&room, i < ids.size());
    if (i >= ids.size()) continue;
    constexpr float kRoomPitch = 190;  // the row of rooms is centered
    // Three rooms have the middle 1 and stand at -190, 0 and 190; two have the middle 0.5 and
    // stand at -95 and 95.
    const float middle = float(std::min(ids.size(), rooms.size()) - 1) / 2;
    room.setX(kRoomPitch * (float(i) - middle));
    const VsModeData* mode = VsModeData::GetVsModeDataById(ids[i]);
    const Ref<Sprite> emblem = room.find("emblem")->get<Sprite>();
    const bool isTournament = ids[i] >= Var::TYPE_8BALL_TOUR_START_ID;
    if (isTournament)  // the mode's own image would repeat the name
      SpriteName::UpdateVsLogoName(Var::TYPE_8BALL_TOUR, ids[i] - Var::TYPE_8BALL_TOUR_START_ID, emblem);
    else
      SpriteName::UpdateVsModeSpriteName(ids[i], emblem);
    room.find("name")->get<Label>()->setText(mode->m_Name);
    room.find("kind")->get<Label>()->setText(isTournament         ? "Tournament"
                                             : mode->IsNineBall() ? "9-ball"
                                                                  : "8-ball");
    room.find("prize")->get<Label>()->setText(
        mode->IsAllIn() ? "All in" : "Prize " + StrUtil::GetNumWithComma(mode->m_Reward));
    room.setScale(0);
    Sequence spring = sequence(*this);
    // The rooms pop up one after the other, at 0.2 s, 0.35 s, 0.5 s and so on.
    spring.wait(0.2f + 0.15f * float(i));
    spring.append(tween(*this, uniformScale(room), 1.0f, 0.4f).ease(Ease::BackOut));
  }
  TurnLightOn();
  SoundManager::Instance().PlaySound2D(SoundManager::newCue_ID);
}

std::vector<int> UnlockCueDlgCtr::GetUnlockCue(int from, int to) {
  std::vector<int> ids;
  for (const CueData& cue : CueData::Datas())
    if (cue.m_UnlockLv > from && cue.m_UnlockLv <= to && !GameData::Instance().assetData.IsOwnCue(cue))
      ids.push_back(cue.m_Id);
  return ids;
}

void UnlockCueDlgCtr::ShowIn(float) {
  const auto ids = GetUnlockCue(LevelBeforeMatch(), GameData::Instance().playerData.lv);
  if (ids.empty()) return;
  Open(/*keepsLightOn=*/true, /*onStack=*/true);
  title->setText(ids.size() > 1 ? "New cues" : "New cue");
  // The list is only as high as its cues, so that one or two cues are centered.
  constexpr float kRowPitch = 101, kGap = 5;
  constexpr size_t kMaxRows = 3;
  const size_t visibleRows = std::min(ids.size(), kMaxRows);
  // The last row needs no gap below it: one cue gives a height of 96, two give 197, and three or
  // more give 298.
  cueItemCtr->node().get<Widget>()->size.y = kRowPitch * float(visibleRows) - kGap;
  cueItemCtr->Show(ids);
  TurnLightOn();
  SoundManager::Instance().PlaySound2D(SoundManager::newCue_ID);
}
