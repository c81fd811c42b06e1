#pragma once
#include "engine/ui/Controls.h"
#include "ui/panel/DlgPanel.h"

class PlayerData;

/// The bar on the result screen with which the player rates the opponent: like, report, add as friend. A
/// check mark shows that the player has liked or added the opponent. After a like, the player can't report
/// the opponent, and after a report, can't like the opponent.
class CreditView : public Component {
 public:
  FIELDS(Component, bar, like, report, addFriend, liked, added, reward, rewardCredit, rewardStars)
  Ref<Widget> bar;
  Ref<Button> like, report, addFriend;
  Ref<Node> liked, added;
  Ref<Node> reward;                      ///< slides in when the opponent likes the player
  Ref<Label> rewardCredit, rewardStars;  ///< amounts of credit and of vouchers, whose icon is a star

  void Create() override;
  void Show();
  void Hide();
  /// Shows what the player gets for the opponent's like: credit and vouchers.
  void LikedByOppo(int creditDiff, int64_t hamperCoinNum);
  void OnReportOver();  ///< call when the player has reported the opponent

 private:
  void OnLike();
  void OnAddFriend();
  Tween fade_, slide_;
};

/// Reports an opponent to the server.
class ReportDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, nameLabel, detailInput, cheat, other, submit)
  Ref<Label> nameLabel;
  Ref<Input> detailInput;
  Ref<Toggle> cheat, other;
  Ref<Button> submit;

  using DlgPanel::ShowIn;
  void ShowIn(float duration, const std::string& id, const std::string& name);
  void Create() override;

 protected:
  void Init() override;

 private:
  void OnSubmit();
  std::string id_, name_;
};

/// Explains what raises and lowers the credit.
class CreditInfoDlgCtr : public DlgPanel {
 public:
  FIELDS(DlgPanel, levels)
  std::vector<Ref<Label>> levels;  ///< from "Bad" to "Excellent"; the player's level is highlighted

 protected:
  void Init() override;
};
