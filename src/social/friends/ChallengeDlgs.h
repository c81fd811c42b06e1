#pragma once
#include "player/friends/FriendStrips.h"
#include "ui/panel/DlgPanel.h"

struct VsModeData;

/// A friend wants to play.
class ChallengeByFriendDlgCtr : public TopBannerDlg {
 public:
  using TopBannerDlg::ShowIn;
  void ShowIn(const FriendData& who, const VsModeData& room);
  void ForceHide() override;

 protected:
  void OnYes() override;
  void OnNo() override;
};

/// What a friend has answered to the own challenge.
class ChallengeFollowUpDlgCtr : public TopBannerDlg {
 public:
  using TopBannerDlg::ShowIn;
  /// Without a room: they can't play.
  void ShowIn(const FriendData& who, const VsModeData* room);
  void ForceHide() override;

 protected:
  void OnYes() override;
  void OnNo() override;
};

/// A room to which a friend can be asked.
class SimpleModeCard : public Component {
 public:
  FIELDS(Component, card, rays, logo, title, amount, fee, play, need, needText, only3D, noLine, light, lock)
  Ref<Sprite> card, rays, logo;
  Ref<Label> title, amount, fee, needText;
  Ref<Node> play, need, only3D, noLine, light, lock;  ///< `need`: the level, in the button's place

  void Init(const VsModeData& mode, int ownLevel, int friendLevel);
  void OnPress(bool down) override;
  void OnClick() override;
  std::function<void()> onChosen;

 private:
  bool isUnlocked_ = true;
};

/// In which room? Both have to be allowed in.
class ChallengeFriendDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, self, card, record, items)
  Ref<AvatarCtr> self;
  Ref<PlayerCard> card;
  Ref<Label> record;
  std::vector<Ref<SimpleModeCard>> items;  ///< for the rooms from 1 on

  using DlgPanel::ShowIn;
  void ShowIn(const Friend& who, float duration);
  void Refresh() override;

 private:
  void OnChosen(const VsModeData& mode);
  Friend friendData_;
};
