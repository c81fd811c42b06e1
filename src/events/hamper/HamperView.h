#pragma once
#include <array>

#include "engine/ui/Controls.h"
#include "events/hamper/HamperCard.h"
#include "ui/panel/DlgPanel.h"

/// The hamper's board: nine prizes, which then hide, gather, and are turned one by one.
class HamperView : public Page {
 public:
  FIELDS(Page, cards, bottom, start, reset, resetCost, cost, price, priceIcon, hint, inside, insideCards,
         flash, paid, info)
  ACTIONS(Page, OnInfo)
  static constexpr size_t kCards = 9, kMiddle = 4;

  std::array<Ref<HamperCard>, kCards> cards;
  Ref<Node> bottom, cost, inside;  ///< before the start; afterwards the price of a card, and what is left
  Ref<Button> start, reset, info;
  Ref<Label> resetCost, price, hint;
  Ref<Node> priceIcon;
  std::vector<Ref<HamperCard>> insideCards;
  Ref<Sprite> flash;  ///< the light into which the cards melt
  Ref<Label> paid;    ///< "-4", on its way to the gems

  void Create() override;
  void ShowIn(HamperGame& game);
  bool IOnBackHide() override;
  void OnClose() override;
  void HideOver() override;
  void ForceHide() override;
  void OnInfo();
  /// A card turns, and nobody has seen yet what it brings.
  bool IsOpening() const { return M_IsVisible() && state_ == State::Opens; }

 protected:
  void Init() override;

 private:
  enum class State { Chooses, Mixes, Plays, Opens };
  bool IsOver() const { return game_->Step() >= int(game_->HamperItems().size()); }
  void Clear();               ///< nothing of an earlier game, the buttons away
  void Choose(bool turning);  ///< the prizes lie open: these, or others?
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
  int opening_ = -1, lost_ = -1;       ///< the card that was tapped; one whose answer has not come
  int64_t paying_ = 0;                 ///< gems for it
  std::vector<Ref<HamperCard>> bets_;  ///< multipliers that wait for their prize
  std::array<Vec3, kCards> places_{};
  Vec3 paidFrom_{0};
  bool canClose_ = false;
  Tween steps_, mix_, float_;
};
