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
  static constexpr size_t kCards = 9;
  static constexpr size_t kMiddle = 4;  ///< index of the card in the middle

  std::array<Ref<HamperCard>, kCards> cards;
  /// `bottom`: the buttons before the start. After the start, `cost` shows the price of a card, and `inside`
  /// the remaining prizes.
  Ref<Node> bottom, cost, inside;
  Ref<Button> start, reset, info;
  Ref<Label> resetCost, price, hint;
  Ref<Node> priceIcon;
  std::vector<Ref<HamperCard>> insideCards;
  Ref<Sprite> flash;  ///< the light that covers the cards while they are mixed
  Ref<Label> paid;    ///< the price of a card, such as "-4"; it flies to the player's gems

  void Create() override;
  void ShowIn(HamperGame& game);
  bool IOnBackHide() override;
  void OnClose() override;
  void HideOver() override;
  void ForceHide() override;
  void OnInfo();
  /// Returns whether the player has tapped a card, and the dialog with its prize hasn't closed yet.
  bool IsOpening() const { return M_IsVisible() && state_ == State::Opening; }

 protected:
  void Init() override;

 private:
  enum class State {
    Choosing,  ///< the player can accept or replace the prizes
    Mixing,
    Playing,  ///< the player can turn a card
    Opening   ///< a card was tapped
  };
  bool IsOver() const { return game_->Step() >= int(game_->HamperItems().size()); }
  void ResetBoard();                 ///< removes the last game, and hides the buttons
  void ShowChoice(bool isAnimated);  ///< shows the prizes, which the player can accept or replace
  void ShowPrizes(bool isAnimated);
  void UpdateCost();
  void OnStart();
  void MixCards();
  void LetPlayerTurnCards();
  void OnCard(size_t card);
  void HandleFailure();
  void TurnTappedCard(const std::optional<RewardItem1>& reward);
  void ShowReward(const RewardItem1& reward);
  void ShowRewardInMenu(const std::optional<RewardItem1>& reward);
  void AcceptTaps();
  void AnimatePaidGems(int64_t gems);
  void Leave();
  void StopAll();

  Ref<HamperGame> game_;
  std::vector<Handle> listeners_;
  State state_ = State::Choosing;
  int tappedCard_ = -1;          ///< index of the card that waits for the server's answer; -1: none
  int unansweredCard_ = -1;      ///< index of an earlier card whose answer was lost; -1: none
  int64_t tappedCardPrice_ = 0;  ///< gems
  std::vector<Ref<HamperCard>> waitingMultipliers_;  ///< turned cards that multiply the next prize
  std::array<Vec3, kCards> positions_{};             ///< of the cards, in the layout
  Vec3 paidStart_{0};                                ///< position of `paid` in the layout
  bool canClose_ = false;  ///< the player has left the hamper, so the board may close
  Tween nextStep_, mixAnimation_, paidAnimation_;
};
