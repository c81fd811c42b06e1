#pragma once
#include <array>

#include "engine/ui/Controls.h"
#include "events/hamper/HamperCard.h"
#include "ui/panel/DlgPanel.h"

/// The hamper's board. It shows nine prizes, hides and mixes them; then the player turns them one by one.
class HamperView : public Page {
 public:
  FIELDS(Page, cards, bottom, start, reset, resetCost, cost, price, priceIcon, hint, inside, insideCards,
         flash, paid, info)
  ACTIONS(Page, OnInfo)
  static constexpr size_t kCards = 9, kMiddle = 4;

  std::array<Ref<HamperCard>, kCards> cards;
  /// `bottom`: the buttons before the start. Then `cost` shows the price of a card, and `inside` the prizes
  /// that are left.
  Ref<Node> bottom, cost, inside;
  Ref<Button> start, reset, info;
  Ref<Label> resetCost, price, hint;
  Ref<Node> priceIcon;
  std::vector<Ref<HamperCard>> insideCards;
  Ref<Sprite> flash;  ///< the light that covers the cards while they are mixed
  Ref<Label> paid;    ///< "-4", flies to the player's gems

  void Create() override;
  void ShowIn(HamperGame& game);
  bool IOnBackHide() override;
  void OnClose() override;
  void HideOver() override;
  void ForceHide() override;
  void OnInfo();
  /// Returns whether a card is turning, and the player hasn't seen its prize yet.
  bool IsOpening() const { return M_IsVisible() && state_ == State::Opens; }

 protected:
  void Init() override;

 private:
  enum class State { Chooses, Mixes, Plays, Opens };
  bool IsOver() const { return game_->Step() >= int(game_->HamperItems().size()); }
  void Clear();               ///< removes the last game, and hides the buttons
  void Choose(bool turning);  ///< shows the prizes, which the player can accept or replace
  void ShowPrizes(bool turning);
  void UpdateCost();
  void OnStart();
  void Gather();
  void Play();
  void OnCard(size_t card);
  void Failed();
  void Turned(const std::optional<RewardItem1>& reward);
  void Give(HamperCard& card, const RewardItem1& reward);
  void Tell(const std::optional<RewardItem1>& reward);
  void TakeTaps();
  void FloatPrice(int64_t gems);
  void Leave();
  void StopAll();

  Ref<HamperGame> game_;
  std::vector<Handle> listeners_;
  State state_ = State::Chooses;
  int opening_ = -1, lost_ = -1;       ///< the tapped card; an earlier card whose answer was lost
  int64_t paying_ = 0;                 ///< gems for the tapped card
  std::vector<Ref<HamperCard>> bets_;  ///< multipliers that wait for their prize
  std::array<Vec3, kCards> places_{};
  Vec3 paidFrom_{0};
  bool canClose_ = false;
  Tween steps_, mix_, float_;
};
