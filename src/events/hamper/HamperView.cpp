/*
 * Plays one hamper on the board as a state machine: Choosing, Mixing, then Playing and Opening in
 * turn for each card. Taps only send requests through `HamperGame`; the cards change when its
 * notices `onCard`, `onReset`, `onFailed` and `onGone` come back, so an answer may arrive late or
 * after the board has closed. `ShowIn` must store the game before the page opens, because `Init`
 * and the drawing methods read prizes, step and prices from it. Animations run in three tweens
 * that `StopAll` ends together, and a card stays in Opening until its reward dialog has closed.
 */
#include "events/hamper/HamperView.h"

#include "core/sound/MenuSceneMusicManager.h"
#include "core/sound/SoundManager.h"
#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "dialogs/rewards/PackRewardDlgCtr.h"
#include "engine/ui/UiTweens.h"
#include "events/hamper/OpenHamperDlgCtr.h"
#include "net/NetMgr.h"
#include "social/friends/Challenges.h"
#include "ui/UIMsgBox.h"
#include "ui/effects/PointingHand.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
// This delay holds back only `bottom`; the prizes themselves are already set when it starts.
constexpr float kPreviewSeconds = 1.5f;  // the player sees the prizes before the buttons appear
constexpr float kGatherSeconds = 0.5f;   // the cards move to the middle, and later back
constexpr float kHoldSeconds = 0.5f;     // the cards stay in the middle
constexpr float kMaxBrightness = 15;     // of the backs while the cards are in the middle

/// Returns the index of the card that shows a prize. The first prize is right of the middle; the last prize,
/// which is the best, is in the middle.
size_t CardOf(size_t prize) { return (HamperView::kMiddle + 1 + prize) % HamperView::kCards; }

/// Sets the brightness of all backs, which share a material.
void SetBackBrightness(float brightness) {
  Material::shared("cardBack", "bright")->set("_Bright", brightness);
}
}  // namespace

void HamperView::Create() {
  Page::Create();
  for (size_t i = 0; i < kCards; ++i) {
    // Taken before any mixing moves the cards; `ResetBoard` and `MixCards` rely on these as the
    // home positions.
    positions_[i] = cards[i]->node().position();
    cards[i]->onClick = [this, i] { OnCard(i); };
  }
  paidStart_ = paid->node().position();
  start->onClick.connect(*this, [this] { OnStart(); });
  reset->onClick.connect(*this, [this] {
    // The new prizes aren't drawn here but in the `onReset` listener, once the server has
    // answered.
    if (state_ == State::Choosing && game_) game_->Reset();
  });
  info->onClick.connect(*this, [this] { OnInfo(); });
}

void HamperView::ShowIn(HamperGame& game) {
  // The board can be opened again, so the old listeners must go first; otherwise one answer would
  // be handled twice.
  for (auto& listener : listeners_) listener.stop();
  game_ = &game;
  const auto isShown = [this] { return M_IsVisible() && game_; };
  listeners_ = {game.onCard.AddListener(*this,
                                        [=, this](auto& reward) {
                                          // A match may have closed the board while the request
                                          // was running. The reward is still the player's, so it
                                          // is shown in the menu instead of being dropped.
                                          if (!isShown()) return ShowRewardInMenu(reward);
                                          TurnTappedCard(reward);
                                        }),
                game.onReset.AddListener(*this,
                                         [=, this] {
                                           // Nothing to redraw while hidden: `Init` builds the
                                           // board from the game's current prizes when it opens.
                                           if (!isShown()) return;
                                           // If the answer is late, the player may have started with the old
                                           // prizes, and the cards are face down.
                                           ResetBoard();
                                           ShowChoice(/*isAnimated=*/true);
                                         }),
                game.onFailed.AddListener(*this,
                                          [=, this] {
                                            if (isShown()) HandleFailure();
                                          }),
                game.onGone.AddListener(*this, [=, this] {
                  if (isShown()) Leave();
                })};
  Page::ShowIn(0.4f);
  Challenges::Instance().RefuseWhileOpen(*this);
}

void HamperView::Init() {
  canClose_ = false;
  ResetBoard();
  MenuSceneMusicManager::Instance().PauseMusic();
  SoundManager::Instance().PlaySound2D(SoundManager::openHamper);
  // With a step of 2, prizes 0 and 1 are turned, so cards 5 and 6 lie face up and the other seven
  // face down. Choosing and mixing are skipped, since turning has already begun.
  if (game_->Step() > 0) {  // the player continues an earlier hamper
    for (size_t i = 0; i < kCards; ++i) cards[i]->SetFaceUp(false);
    for (size_t i = 0; i < size_t(game_->Step()); ++i) {
      cards[CardOf(i)]->SetFaceUp(true);
      cards[CardOf(i)]->UpdateUi(game_->HamperItems()[i], game_->kind);
    }
    return LetPlayerTurnCards();
  }
  ShowChoice(/*isAnimated=*/false);
}

void HamperView::ResetBoard() {
  // Must precede the position reset below, because a running mix would move the cards away again.
  // Both card indexes are forgotten too, so an answer for the old board finds no card to turn.
  StopAll();
  tappedCard_ = unansweredCard_ = -1;
  waitingMultipliers_.clear();
  paid->node().setActive(false);
  flash->node().setActive(false);
  for (size_t i = 0; i < kCards; ++i) cards[i]->node().setPosition(positions_[i]);
  PointingHand::SetVisible(cards[kMiddle]->node(), false);
  cost->setActive(false);
  inside->setActive(false);
  bottom->setActive(false);
}

void HamperView::ShowChoice(bool isAnimated) {
  state_ = State::Choosing;
  ShowPrizes(isAnimated);
  nextStep_ = after(*this, kPreviewSeconds, [this] {
    bottom->setActive(true);
    UpdateCost();
  });
}

void HamperView::ShowPrizes(bool isAnimated) {
  const auto& items = game_->HamperItems();
  for (size_t i = 0; i < std::min(items.size(), kCards); ++i) {
    HamperCard* card = cards[CardOf(i)].get();
    // Looks the prize up again when the card is half turned instead of capturing it, since the
    // list may have changed by then; hence the second range check.
    const auto fill = [this, card, i] {
      if (i < game_->HamperItems().size()) card->UpdateUi(game_->HamperItems()[i], game_->kind);
    };
    if (isAnimated) {
      card->TurnOn(fill, /*onDone=*/{});
    } else {
      card->SetFaceUp(true);
      fill();
    }
  }
  UpdateCost();
}

void HamperView::UpdateCost() {
  resetCost->setText(std::to_string(game_->RefreshCost()));
  const bool isFree = game_->OpenCost() == 0;
  price->setText(isFree ? "Free" : std::to_string(game_->OpenCost()));
  priceIcon->setActive(!isFree);
  hint->setText(game_->Multiplier() > 1
                    ? "The next prize\ncounts x" + std::to_string(game_->Multiplier()) + "!"
                    : "Turn any card\nyou like.");
  const auto& items = game_->HamperItems();
  // Turned prizes come first in the list, so the remaining ones start at `Step()`. With 9 prizes
  // and a step of 3, six are left: items 3 to 8.
  const int remaining = int(items.size()) - game_->Step();
  const bool isLarge = remaining <= 4;  // four cards or fewer fit at a larger scale
  for (size_t i = 0; i < insideCards.size(); ++i) {
    HamperCard& card = *insideCards[i];
    card.node().setActive(int(i) < remaining);
    if (int(i) >= remaining) continue;
    card.SetFaceUp(true);
    card.UpdateUi(items[size_t(game_->Step()) + i], game_->kind);
    card.rays->setActive(false);
    card.AdaptAmountToSize(/*isSmall=*/!isLarge);
    const int columns = isLarge ? 2 : 3;
    const float columnPitch = isLarge ? 72 : 52, rowPitch = isLarge ? 78 : 56;
    const int column = int(i) % columns, row = int(i) / columns;
    card.node().setScale(isLarge ? 0.57f : 0.41f);
    // Centres the columns around x = 0. Three columns lie at -52, 0 and 52, two at -36 and 36;
    // rows go down from 42 in steps of 56, or from 28 in steps of 78.
    card.node().setPosition({(float(column) - float(columns - 1) / 2) * columnPitch,
                             (isLarge ? 28 : 42) - float(row) * rowPitch, 0});
  }
  // While the player chooses or the cards mix, the price and the remaining prizes stay hidden.
  const bool isPlaying = state_ == State::Playing || state_ == State::Opening;
  cost->setActive(isPlaying && remaining > 0);
  inside->setActive(isPlaying && remaining > 0);
}

// ---- mixing the cards

void HamperView::OnStart() {
  if (state_ != State::Choosing) return;
  state_ = State::Mixing;
  bottom->setActive(false);
  for (auto& card : cards) card->TurnOff();
  // A preview timer that is still running would bring the buttons back during the mixing.
  nextStep_.kill();
  // Waits for both halves of the turn and a little longer, so that no prize is visible when the
  // cards start to move.
  nextStep_ = after(*this, 2 * HamperCard::kHalfTurnSeconds + 0.25f, [this] { MixCards(); });
}

void HamperView::MixCards() {
  SoundManager::Instance().PlaySound2D(SoundManager::uncover1);
  flash->node().setActive(true);
  flash->setAlpha(0);
  flash->node().setScale(0.3f);
  mixAnimation_ = sequence(*this);
  mixAnimation_.append(tween(*this, 0, 1, kGatherSeconds, [this](float progress) {
    const float eased = progress * progress;
    for (size_t i = 0; i < kCards; ++i) {
      Node& card = cards[i]->node();
      card.setPosition(glm::mix(positions_[i], positions_[kMiddle], eased));
      // Odd cards rotate by up to 160 degrees one way, even cards the other way. The last phase
      // starts at the same angles and turns them back to 0.
      card.setEuler({0, 0, 160 * eased * (i % 2 ? 1.0f : -1.0f)});
    }
    SetBackBrightness(1 + (kMaxBrightness - 1) * eased);
    flash->setAlpha(eased);
    flash->node().setScale(0.3f + 0.7f * eased);
  }));
  // The flash becomes smaller, then larger.
  mixAnimation_.append(tween(*this, 0, 1, kHoldSeconds, [this](float progress) {
    // The scale goes from 1 through about 0.78 halfway to 1.25 at the end, which is where the next
    // phase begins, so the flash doesn't jump.
    flash->node().setScale(1 - 0.28f * std::sin(progress * 3.14159f) + 0.25f * progress * progress);
  }));
  mixAnimation_.call([] { SoundManager::Instance().PlaySound2D(SoundManager::uncover2); });
  mixAnimation_.append(tween(*this, 0, 1, kGatherSeconds, [this](float progress) {
    const float eased = applyEase(Ease::BackOut, progress);
    for (size_t i = 0; i < kCards; ++i) {
      Node& card = cards[i]->node();
      card.setPosition(positions_[kMiddle] + (positions_[i] - positions_[kMiddle]) * eased);
      card.setEuler({0, 0, 160 * (1 - progress) * (i % 2 ? 1.0f : -1.0f)});
    }
    SetBackBrightness(1 + (kMaxBrightness - 1) * (1 - progress) * (1 - progress));
    flash->setAlpha((1 - progress) * (1 - progress));
    flash->node().setScale(1.25f + 1.2f * progress);
  }));
  mixAnimation_.then([this] {
    flash->node().setActive(false);
    LetPlayerTurnCards();
  });
}

void HamperView::LetPlayerTurnCards() {
  state_ = State::Playing;
  UpdateCost();
  // The hand appears only before the first card; a player who continues a hamper doesn't need it.
  PointingHand::SetVisible(cards[kMiddle]->node(), game_->Step() == 0);
}

// ---- a card

void HamperView::OnCard(size_t card) {
  if (state_ != State::Playing || cards[card]->IsFaceUp() || !game_) return;
  Button::PlayClick();
  PointingHand::SetVisible(cards[kMiddle]->node(), false);
  // State, card and price are stored before the request, so that the answer finds them. The price
  // must be kept because `OpenCost()` refers to the following card once this one is turned.
  state_ = State::Opening;
  tappedCard_ = int(card);
  tappedCardPrice_ = game_->OpenCost();
  if (!game_->OpenCard()) AcceptTaps();
}

/// Called when the request has failed or was not answered. Remembers the tapped card, because a late answer
/// still turns it.
void HamperView::HandleFailure() {
  if (state_ != State::Opening) return;
  // Keeps the earliest unanswered card. If card 2 gets no answer and then card 6 fails as well,
  // card 2 remains the one that a late answer turns.
  if (unansweredCard_ < 0) unansweredCard_ = tappedCard_;
  tappedCard_ = -1;
  AcceptTaps();
}

void HamperView::TurnTappedCard(const std::optional<RewardItem1>& reward) {
  // Both indexes are cleared at once, so each is used for one answer at most. Say card 2 went
  // unanswered and card 6 was tapped next: an answer without a reward turns card 2, one with a
  // reward turns card 6.
  const int tapped = std::exchange(tappedCard_, -1), unanswered = std::exchange(unansweredCard_, -1);
  // Without a reward, the card was turned by an earlier request whose answer was lost.
  const bool isForUnanswered = tapped < 0 || (!reward && unanswered >= 0);
  const int index = isForUnanswered ? unanswered : tapped;
  if (game_->Step() < 1 || index < 0) return AcceptTaps();
  state_ = State::Opening;
  AnimatePaidGems(tappedCardPrice_);
  HamperCard& card = *cards[size_t(index)];
  // A copy, because the callbacks below run later, when the game's list may have changed. After
  // the third card, the step is 3 and the prize is item 2.
  const HamperGame::Prize prize = game_->HamperItems()[size_t(game_->Step() - 1)];
  constexpr int kSounds[] = {SoundManager::uncover1, SoundManager::uncover2, SoundManager::uncover3};
  SoundManager::Instance().PlaySound2D(kSounds[std::clamp(prize.level, 0, 2)]);
  card.TurnOn([this, &card, prize] { card.UpdateUi(prize, game_->kind); },
              [this, &card, prize, reward] {
                UpdateCost();
                if (prize.IsMultiplier()) {
                  // Multipliers pile up here and keep glowing until a prize that isn't a
                  // multiplier uses them all.
                  waitingMultipliers_.push_back(&card);
                  card.Glow(true);
                  return AcceptTaps();
                }
                const auto multipliers = std::exchange(waitingMultipliers_, {});
                for (const auto& multiplier : multipliers) multiplier->Glow(false);
                if (!reward) return AcceptTaps();
                if (multipliers.empty()) return ShowReward(*reward);
                for (const auto& multiplier : multipliers) multiplier->Blink(/*onDone=*/{});
                // Only the prize card's blink opens the dialog, so it opens once however many
                // multipliers blink along.
                card.Blink([this, reward] { ShowReward(*reward); });
              });
}

/// Shows the reward in the next menu. Call if the board has closed before it could show the reward, because a
/// match has begun.
void HamperView::ShowRewardInMenu(const std::optional<RewardItem1>& reward) {
  // A multiplier (`ITEM_TYPE_CHMS_HAMPER_BET`) gives the player nothing by itself.
  if (reward && reward->Type != Var::ITEM_TYPE_CHMS_HAMPER_BET)
    PackRewardDlgCtr::ShowInMenu(*this, {*reward});
}

void HamperView::ShowReward(const RewardItem1& reward) {
  if (!M_IsVisible()) return ShowRewardInMenu(reward);
  auto* dialog = DlgPanelCtr::Open<OperationResponseDlgCtr>(/*duration=*/0.3f, int(Var::OPERATION_GET_REWARD),
                                                            /*scaleShake=*/true);
  if (!dialog) return AcceptTaps();
  dialog->OnResponse_GetReward(reward);
  // Taps are accepted again only after the dialog has closed; until then `IsOpening` stays true.
  // The reference is checked because the board may be gone by then.
  dialog->callBack_HideOver = [self = Ref<HamperView>(this)] {
    if (self) self->AcceptTaps();
  };
}

void HamperView::AcceptTaps() {
  state_ = State::Playing;
  UpdateCost();
}

void HamperView::AnimatePaidGems(int64_t gems) {
  if (gems < 1) return;
  constexpr float kFlightSeconds = 0.8f;
  const Vec3 gemsInBalances(-52, -12, 0);  // position of the gems, relative to the balances in the header
  paidAnimation_.kill();
  paid->setText("-" + std::to_string(gems));
  paid->node().setActive(true);
  paid->node().setPosition(paidStart_);
  // The header of the page contains the close button and the balances (`amounts`).
  const Vec3 balances = closeBtn ? closeBtn->node().parent()->find("amounts")->worldPosition() : Vec3(0);
  // Converts the balances' world position to the parent of `paid`, since the tween moves a local
  // position. Without a close button there is no header to aim at, and the label just fades in
  // place.
  const Vec3 goal = closeBtn ? paid->node().parent()->toLocal(balances) + gemsInBalances : paidStart_;
  paidAnimation_ = sequence(*this);
  paidAnimation_.append(tween(*this, localPosition(paid->node()), goal, kFlightSeconds).ease(Ease::SineIn));
  paidAnimation_.join(tween(*this, alpha(*paid), 0.2f, kFlightSeconds).from(1.0f).ease(Ease::SineIn));
  paidAnimation_.then([this] { paid->node().setActive(false); });
}

// ---- leaving

void HamperView::OnClose() {
  // Once all prizes are turned nothing can be lost, so no question is asked.
  if (!game_ || IsOver()) return Leave();
  UIAPI::ShowMsgBox("WARNING", "You will lose the remaining prizes.\nLeave anyway?", "Yes|No",
                    [self = Ref<HamperView>(this)](int button) {
                      if (self && self->M_IsVisible() && button == 0) self->Leave();
                    });
}

void HamperView::Leave() {
  canClose_ = true;
  if (game_) game_->Quit();
  Page::OnClose();
}

/// Esc only closes the board after `Leave`, so that the player doesn't lose a hamper by accident.
bool HamperView::IOnBackHide() { return canClose_ && Page::IOnBackHide(); }

void HamperView::StopAll() {
  nextStep_.kill();
  mixAnimation_.kill();
  paidAnimation_.kill();
  // The material is shared and outlives the tween: a mix stopped halfway would leave the backs too
  // bright and, without the next line, the cards tilted.
  SetBackBrightness(1);
  for (auto& card : cards) card->node().setEuler({0, 0, 0});
}

void HamperView::HideOver() {
  StopAll();
  MenuSceneMusicManager::Instance().PlayMusic();
  Page::HideOver();
}

void HamperView::ForceHide() {
  // Checked before the page is hidden. `Init` paused the music, so only a visible board has to
  // resume it.
  if (M_IsVisible()) MenuSceneMusicManager::Instance().PlayMusic();
  StopAll();
  Page::ForceHide();
}

void HamperView::OnInfo() { DlgPanelCtr::Open<HamperInfoDlgCtr>(0.5f); }
