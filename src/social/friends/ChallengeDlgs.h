#pragma once
#include "player/friends/TopBannerDlg.h"
#include "ui/panel/DlgPanel.h"

struct VsModeData;

/// The banner with a friend's challenge.
class ChallengeByFriendDlgCtr : public TopBannerDlg {
 public:
  using TopBannerDlg::ShowIn;
  void ShowIn(const FriendData& who, const VsModeData& mode);
  void ForceHide() override;

 protected:
  void OnYes() override;
  void OnNo() override;
};

/// The banner with a friend's answer to this player's challenge.
class ChallengeFollowUpDlgCtr : public TopBannerDlg {
 public:
  using TopBannerDlg::ShowIn;
  /// `mode`: the room to play in; null: the friend can't play.
  void ShowIn(const FriendData& who, const VsModeData* mode);
  void ForceHide() override;

 protected:
  void OnYes() override;
  void OnNo() override;
};

/// A room in the dialog for challenging a friend.
class SimpleModeCard : public Component {
 public:
  FIELDS(Component, card, rays, logo, title, amount, fee, play, need, needText, only3D, noLine, light, lock)
  Ref<Sprite> card, rays, logo;
  Ref<Label> title, amount, fee, needText;
  /// `need`: the required level, instead of `play`. `only3D` and `noLine`: signs for a room without the view
  /// from above, and without guide lines.
  Ref<Node> play, need, only3D, noLine, light, lock;

  void Init(const VsModeData& mode, int ownLevel, int friendLevel);
  void OnPress(bool down) override;
  void OnClick() override;
  std::function<void()> onChosen;

 private:
  bool isUnlocked_ = true;
};

/// Lets the player choose a room for challenging a friend. Both players need the level of the room.
class ChallengeFriendDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, self, card, record, items)
  Ref<AvatarCtr> self;                     ///< this player
  Ref<PlayerCard> card;                    ///< the friend
  Ref<Label> record;                       ///< matches won and lost against the friend
  std::vector<Ref<SimpleModeCard>> items;  ///< the first card is for room 1

  using DlgPanel::ShowIn;
  void ShowIn(const Friend& who, float duration);
  void Refresh() override;

 private:
  void OnChosen(const VsModeData& mode);
  Friend friendData_;
};
