#pragma once
#include "engine/ui/Controls.h"
#include "ui/Tabs.h"
#include "ui/avatar/AvatarCtr.h"

class AssetData;

/// The main part of a profile: avatar, level, league, statistics of 8-ball and 9-ball, and the cue in use.
/// This player's profile page and the profiles of other players contain it.
class ProfileBody : public Component {
 public:
  FIELDS(Component, avatar, flag, name, id, level, lv, points, emblem, league, vipCard, vip, tabs, ring,
         percent, won, played, streak, potted, cups, cueClass, cueName, cueLevel, cueTimes, cueWins, cue,
         winnings)
  Ref<AvatarCtr> avatar;
  Ref<Sprite> flag, emblem, vipCard;
  Ref<Label> name, id, lv, league, vip;
  Ref<Label> points;  ///< experience in the present level, and how much the next level needs
  Ref<Slider> level;  ///< the same as a bar
  Ref<Tabs> tabs;     ///< 8-ball and 9-ball
  Ref<Sprite> ring;   ///< filled by the percentage of won matches
  Ref<Label> percent, won, played, streak, potted, cups;
  Ref<Sprite> cueClass, cue;
  Ref<Label> cueName, cueLevel, cueTimes, cueWins, winnings;

  /// Shows a player. Both records must outlive this component, because it reads them again on each tab
  /// change.
  void Show(const PlayerData& player, const AssetData& assets);
  void UpdateUI();  ///< call when the records have changed; updates without the animation
  void Create() override;

 private:
  void ShowStatistics(bool animated);
  void ShowCue();
  const PlayerData* player_ = nullptr;
  const AssetData* assets_ = nullptr;
  Tween ringAnimation_;
};
