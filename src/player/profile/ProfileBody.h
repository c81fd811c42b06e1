#pragma once
#include "engine/ui/Controls.h"
#include "ui/Tabs.h"
#include "ui/avatar/AvatarCtr.h"

class AssetData;

/// Who a player is: face, standing, numbers of 8-ball and 9-ball, the cue in their hand. The own page and
/// everybody else's profile are built around it.
class ProfileBody : public Component {
 public:
  FIELDS(Component, avatar, flag, name, id, level, lv, points, emblem, league, vipCard, vip, tabs, ring,
         percent, won, played, streak, potted, cups, cueClass, cueName, cueLevel, cueTimes, cueWins, cue,
         winnings)
  Ref<AvatarCtr> avatar;
  Ref<Sprite> flag, emblem, vipCard;
  Ref<Label> name, id, lv, points, league, vip;
  Ref<Slider> level;
  Ref<Tabs> tabs;  ///< 8-ball, 9-ball
  Ref<Sprite> ring;
  Ref<Label> percent, won, played, streak, potted, cups;
  Ref<Sprite> cueClass, cue;
  Ref<Label> cueName, cueLevel, cueTimes, cueWins, winnings;

  /// Both records have to outlive the view: a tab reads them again.
  void Show(const PlayerData& player, const AssetData& assets);
  void UpdateUI();  ///< the records have changed; nothing runs up anew
  void Create() override;

 private:
  void ShowStatistics(bool runUp);
  void ShowCue();
  const PlayerData* player_ = nullptr;
  const AssetData* assets_ = nullptr;
  Tween running_;
};
