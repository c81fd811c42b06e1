#pragma once
#include "player/friends/PlayerCard.h"
#include "ui/panel/DoTweenAnimationPanel.h"

struct VsModeData;

/// A strip that drops from the top edge, with news of somebody: a knock at the door. It lies over everything,
/// yet veils nothing and leaves the back key alone, so that whoever reads something else may go on. Its ring
/// runs empty, then it leaves by itself.
class TopBannerDlg : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, content, card, ring, text, room, logo, fee, no, noText, yes)
  Ref<Node> content, room;
  Ref<PlayerCard> card;
  Ref<Sprite> ring, logo;
  Ref<Label> text, fee, noText;
  Ref<Button> no, yes;

  using DoTweenAnimationPanel::ShowIn;
  void Leave() { HideOut(0.3f); }
  void Create() override;
  void HideOut(float duration) override;
  void LateUpdate(float dt) override;

 protected:
  /// Drops in, and stays for so many seconds.
  void Drop(const std::string& words, float seconds);
  /// To play in, or null: then there is nothing to play.
  void ShowRoom(const VsModeData* mode);
  virtual void OnYes() {}
  virtual void OnNo() { Leave(); }  ///< also when the ring has run empty

 private:
  float seconds_ = 0, left_ = 0;
  int order_ = 0;
  Tween way_;
};

/// How somebody has answered the wish to be friends.
class FriendAddResultDlgCtr : public TopBannerDlg {
 public:
  using TopBannerDlg::ShowIn;
  void ShowIn(const PlayerInfo& who, bool isFriend);
};
