#pragma once
#include "player/friends/PlayerCard.h"
#include "ui/panel/DoTweenAnimationPanel.h"

struct VsModeData;

/// A banner that slides in from the top edge with news about another player, such as a challenge. It is drawn
/// over all dialogs, but doesn't darken them or take the back key, so the player can continue. A ring shows
/// the time left. When the time is over, the banner closes.
class TopBannerDlg : public DoTweenAnimationPanel {
 public:
  FIELDS(DoTweenAnimationPanel, content, card, ring, text, room, logo, fee, no, noText, yes)
  Ref<Node> content, room;
  Ref<PlayerCard> card;
  Ref<Sprite> ring, logo;
  Ref<Label> text, fee, noText;
  Ref<Button> no, yes;

  using DoTweenAnimationPanel::ShowIn;
  void SlideOut() { HideOut(0.3f); }
  void Create() override;
  void HideOut(float duration) override;
  void LateUpdate(float dt) override;

 protected:
  /// Shows the banner with this text for this many seconds.
  void ShowBanner(const std::string& message, float seconds);
  /// Shows the room of a challenge and the button that accepts it. With null, hides both.
  void ShowRoom(const VsModeData* mode);
  virtual void OnYes() {}
  virtual void OnNo() { SlideOut(); }  ///< also called when the time is over

 private:
  float duration_ = 0;      // s; 0: the banner is closing
  float timeLeft_ = 0;      // s
  int depthInBanners_ = 0;  // panel depth relative to the other banners
  Tween slide_;
};

/// Tells how another player has answered the player's friend request.
class FriendAddResultDlgCtr : public TopBannerDlg {
 public:
  using TopBannerDlg::ShowIn;
  void ShowIn(const PlayerInfo& player, bool hasAccepted);
};
