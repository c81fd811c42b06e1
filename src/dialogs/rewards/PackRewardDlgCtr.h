#pragma once
#include <array>
#include <string>

#include "dialogs/rewards/LampDlg.h"

/// Several things side by side, five at a time; more come in a second showing.
class ThingsDlg : public LampDlg {
 public:
  FIELDS(LampDlg, text, things)
  Ref<Label> text;
  std::array<Ref<PackRewardItem>, 5> things;

  void OnClose() override;
  bool IsEmpty() const { return laid_ == 0; }

 protected:
  static constexpr float kPitch = 114;  ///< design units from one thing to the next

  /// Lays out the first ones on the open dialog and keeps the rest for the next closing.
  void Lay(std::vector<RewardItem1> rewards);
  void HideThings();
  bool HasMore() const { return !rest_.empty(); }
  std::vector<RewardItem1> TakeRest() { return std::exchange(rest_, {}); }

 private:
  std::vector<PackRewardItem*> Laid() const;
  size_t laid_ = 0;
  std::vector<RewardItem1> rest_;
};

/// What was in a box or a pack.
class PackRewardDlgCtr : public ThingsDlg {
 public:
  void SetDatas(std::vector<RewardItem1> rewards) { rewards_ = std::move(rewards); }
  /// Does nothing when there is nothing to show.
  void ShowIn(float duration) override;
  void HideOver() override;
  void ForceHide() override;
  /// The same as a step of the `DlgQueue`.
  static void Follow(const Alive& owner, std::vector<RewardItem1> rewards);
  /// Brought by an answer that nobody waits for any more: told in the menu.
  static void Tell(const Alive& owner, std::vector<RewardItem1> rewards);

 private:
  std::vector<RewardItem1> rewards_;
};
