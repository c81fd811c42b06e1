#pragma once
#include "player/profile/ProfileBody.h"
#include "ui/panel/DlgPanel.h"

/// The player whose profile is shown. The values are the `type` of `NetRequests::GetPlayerData`.
enum class ShownPlayer { Self, Opponent, Other };

/// The profile of any player, over the menu or over a match:
///   PlayerInfDlgCtr::Open(friend.id, friend.name);
/// The dialog shows the name at once, and the rest when the server has sent it.
class PlayerInfDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, title, loading, body, addFriend, allCues, allCuesLabel)
  Ref<Label> title;
  Ref<Node> loading;
  Ref<ProfileBody> body;
  Ref<Button> addFriend, allCues;
  Ref<Label> allCuesLabel;

  static void Open(const std::string& id, const std::string& name);
  static void Open(ShownPlayer shownPlayer);  ///< this player, or the opponent in the match

  using DlgPanel::ShowIn;
  void ShowIn(float duration, ShownPlayer shownPlayer);
  void Create() override;
  void Refresh() override;

 protected:
  void Init() override;

 private:
  const PlayerData& Player() const;
  void StartLoadData();
  void OverLoadData();  ///< shows the profile when its data has been loaded
  void AddFriend();
  ShownPlayer shownPlayer_ = ShownPlayer::Other;
  bool isLoaded_ = false;
};
