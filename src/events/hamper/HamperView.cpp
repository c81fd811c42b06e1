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
#include "proto/shared.h"
#include "social/friends/Challenges.h"
#include "ui/UIMsgBox.h"
#include "ui/effects/PointingHand.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
constexpr float kLook = 1.5f;    // seconds to look at the prizes before the buttons appear
constexpr float kGather = 0.5f;  // seconds for the cards to reach the middle, and to return
constexpr float kHold = 0.5f;    // seconds in the middle
constexpr float kBright = 15;

/// Returns the position of a prize. The first prize is right of the middle, the last and best is in the
/// middle.
size_t PlaceOf(size_t prize) { return (prize + 5) % HamperView::kCards; }

/// All backs share one material, so they shine together.
void Shine(float bright) { Material::shared("cardBack", "bright")->set("_Bright", bright); }
}  // namespace

void HamperView::Create() {
  Page::Create();
  for (size_t i = 0; i < kCards; ++i) {
    places_[i] = cards[i]->node().position();
    cards[i]->onClick = [this, i] { OnCard(i); };
  }
  paidFrom_ = paid->node().position();
  start->onClick.connect(*this, [this] { OnStart(); });
  reset->onClick.connect(*this, [this] {
    if (state_ == State::Chooses && game_) game_->Reset();
  });
  info->onClick.connect(*this, [this] { OnInfo(); });
}

void HamperView::ShowIn(HamperGame& game) {
  for (auto& listener : listeners_) listener.stop();
  game_ = &game;
  const auto open = [this] { return M_IsVisible() && game_; };
  listeners_ = {game.onCard.AddListener(*this,
                                        [=, this](auto& reward) {
                                          if (!open()) return Tell(reward);
                                          Turned(reward);
                                        }),
                game.onReset.AddListener(*this,
                                         [=, this] {
                                           if (!open()) return;
                                           Clear();  // a late answer may find the cards hidden
                                           Choose(true);
                                         }),
                game.onFailed.AddListener(*this,
                                          [=, this] {
                                            if (open()) Failed();
                                          }),
                game.onGone.AddListener(*this, [=, this] {
                  if (open()) Leave();
                })};
  Page::ShowIn(0.4f);
  Challenges::Instance().DoNotDisturb(*this);
}

void HamperView::Init() {
  canClose_ = false;
  Clear();
  MenuSceneMusicManager::Instance().PauseMusic();
  SoundManager::Instance().PlaySound2D(SoundManager::openHamper);
  if (game_->Step() > 0) {  // a hamper that was interrupted
    for (size_t i = 0; i < kCards; ++i) cards[i]->ShowBack(true);
    for (size_t i = 0; i < size_t(game_->Step()); ++i) {
      cards[PlaceOf(i)]->ShowBack(false);
      cards[PlaceOf(i)]->UpdateUi(game_->HamperItems()[i], game_->kind);
    }
    return Play();
  }
  Choose(false);
}

void HamperView::Clear() {
  StopAll();
  opening_ = lost_ = -1;
  bets_.clear();
  paid->node().setActive(false);
  flash->node().setActive(false);
  for (size_t i = 0; i < kCards; ++i) cards[i]->node().setPosition(places_[i]);
  PointingHand::At(cards[kMiddle]->node(), false);
  cost->setActive(false);
  inside->setActive(false);
  bottom->setActive(false);
}

void HamperView::Choose(bool turning) {
  state_ = State::Chooses;
  ShowPrizes(turning);
  steps_ = after(*this, kLook, [this] {
    bottom->setActive(true);
    UpdateCost();
  });
}

void HamperView::ShowPrizes(bool turning) {
  const auto& items = game_->HamperItems();
  for (size_t i = 0; i < std::min(items.size(), kCards); ++i) {
    HamperCard* card = cards[PlaceOf(i)].get();
    const auto fill = [this, card, i] {
      if (i < game_->HamperItems().size()) card->UpdateUi(game_->HamperItems()[i], game_->kind);
    };
    if (turning) {
      card->TurnOn(fill, {});
    } else {
      card->ShowBack(false);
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
  hint->setText(game_->Bet() > 1 ? "The next prize\ncounts x" + std::to_string(game_->Bet()) + "!"
                                 : "Turn any card\nyou like.");
  const auto& items = game_->HamperItems();
  const int left = int(items.size()) - game_->Step();
  const bool isLarge = left <= 4;
  for (size_t i = 0; i < insideCards.size(); ++i) {
    HamperCard& card = *insideCards[i];
    card.node().setActive(int(i) < left);
    if (int(i) >= left) continue;
    card.ShowBack(false);
    card.UpdateUi(items[size_t(game_->Step()) + i], game_->kind);
    card.rays->setActive(false);
    card.WriteLarge(!isLarge);
    const int perLine = isLarge ? 2 : 3;
    const float apart = isLarge ? 72 : 52, down = isLarge ? 78 : 56;
    const int column = int(i) % perLine, line = int(i) / perLine;
    card.node().setScale(isLarge ? 0.57f : 0.41f);
    card.node().setPosition(
        {(float(column) - float(perLine - 1) / 2) * apart, (isLarge ? 28 : 42) - float(line) * down, 0});
  }
  const bool plays = state_ == State::Plays || state_ == State::Opens;
  cost->setActive(plays && left > 0);
  inside->setActive(plays && left > 0);
}

// ---- mixing the cards

void HamperView::OnStart() {
  if (state_ != State::Chooses) return;
  state_ = State::Mixes;
  bottom->setActive(false);
  for (auto& card : cards) card->TurnOff();
  steps_.kill();
  steps_ = after(*this, 2 * HamperCard::kTurn + 0.25f, [this] { Gather(); });
}

void HamperView::Gather() {
  SoundManager::Instance().PlaySound2D(SoundManager::uncover1);
  flash->node().setActive(true);
  flash->setAlpha(0);
  flash->node().setScale(0.3f);
  mix_ = sequence(*this);
  mix_.append(tween(*this, 0, 1, kGather, [this](float part) {
    const float eased = part * part;
    for (size_t i = 0; i < kCards; ++i) {
      Node& card = cards[i]->node();
      card.setPosition(glm::mix(places_[i], places_[kMiddle], eased));
      card.setEuler({0, 0, 160 * eased * (i % 2 ? 1.0f : -1.0f)});
    }
    Shine(1 + (kBright - 1) * eased);
    flash->setAlpha(eased);
    flash->node().setScale(0.3f + 0.7f * eased);
  }));
  // The light shrinks, then grows.
  mix_.append(tween(*this, 0, 1, kHold, [this](float part) {
    flash->node().setScale(1 - 0.28f * std::sin(part * 3.14159f) + 0.25f * part * part);
  }));
  mix_.call([] { SoundManager::Instance().PlaySound2D(SoundManager::uncover2); });
  mix_.append(tween(*this, 0, 1, kGather, [this](float part) {
    const float eased = applyEase(Ease::BackOut, part);
    for (size_t i = 0; i < kCards; ++i) {
      Node& card = cards[i]->node();
      card.setPosition(places_[kMiddle] + (places_[i] - places_[kMiddle]) * eased);
      card.setEuler({0, 0, 160 * (1 - part) * (i % 2 ? 1.0f : -1.0f)});
    }
    Shine(1 + (kBright - 1) * (1 - part) * (1 - part));
    flash->setAlpha((1 - part) * (1 - part));
    flash->node().setScale(1.25f + 1.2f * part);
  }));
  mix_.then([this] {
    flash->node().setActive(false);
    Play();
  });
}

void HamperView::Play() {
  state_ = State::Plays;
  UpdateCost();
  PointingHand::At(cards[kMiddle]->node(), game_->Step() == 0);
}

// ---- a card

void HamperView::OnCard(size_t card) {
  if (state_ != State::Plays || cards[card]->IsFaceUp() || !game_) return;
  Button::PlayClick();
  PointingHand::At(cards[kMiddle]->node(), false);
  state_ = State::Opens;
  opening_ = int(card);
  paying_ = game_->OpenCost();
  if (!game_->OpenCard()) TakeTaps();
}

/// Called when the request has failed or was not answered. A late answer still turns the card that was tapped
/// first.
void HamperView::Failed() {
  if (state_ != State::Opens) return;
  if (const int card = std::exchange(opening_, -1); lost_ < 0) lost_ = card;
  TakeTaps();
}

void HamperView::Turned(const std::optional<RewardItem1>& reward) {
  const int tapped = std::exchange(opening_, -1), lost = std::exchange(lost_, -1);
  const int which = tapped < 0 || (!reward && lost >= 0) ? lost : tapped;
  if (game_->Step() < 1 || which < 0) return TakeTaps();
  state_ = State::Opens;
  FloatPrice(paying_);
  HamperCard& card = *cards[size_t(which)];
  const HamperGame::Prize prize = game_->HamperItems()[size_t(game_->Step() - 1)];
  constexpr int kSounds[] = {SoundManager::uncover1, SoundManager::uncover2, SoundManager::uncover3};
  SoundManager::Instance().PlaySound2D(kSounds[std::clamp(prize.level, 0, 2)]);
  card.TurnOn([this, &card, prize] { card.UpdateUi(prize, game_->kind); },
              [this, &card, prize, reward] {
                UpdateCost();
                if (prize.IsBet()) {
                  bets_.push_back(&card);
                  card.Glow(true);
                  return TakeTaps();
                }
                const auto bets = std::exchange(bets_, {});
                for (const auto& bet : bets) bet->Glow(false);
                if (!reward) return TakeTaps();
                if (bets.empty()) return Give(card, *reward);
                for (const auto& bet : bets) bet->Blink({});
                card.Blink([this, &card, reward] { Give(card, *reward); });
              });
}

/// Shows the reward of a card that could not be turned, because a match has closed the board.
void HamperView::Tell(const std::optional<RewardItem1>& reward) {
  if (reward && reward->Type != Var::ITEM_TYPE_CHMS_HAMPER_BET) PackRewardDlgCtr::Tell(*this, {*reward});
}

void HamperView::Give(HamperCard&, const RewardItem1& reward) {
  if (!M_IsVisible()) return Tell(reward);
  auto* dialog = DlgPanelCtr::Open<OperationResponseDlgCtr>(0.3f, int(Var::OPERATION_GET_REWARD), true);
  if (!dialog) return TakeTaps();
  CCItemEx item;
  item.set_type(reward.Type);
  item.set_id(reward.Id);
  item.set_num(reward.Num);
  item.set_pre_num(int32_t(reward.PreNum));
  item.set_vip_bet(reward.VipBet);
  dialog->OnResponse_GetReward(item);
  dialog->callBack_HideOver = [self = Ref<HamperView>(this)] {
    if (self) self->TakeTaps();
  };
}

void HamperView::TakeTaps() {
  state_ = State::Plays;
  UpdateCost();
}

void HamperView::FloatPrice(int64_t gems) {
  if (gems < 1) return;
  constexpr float kFlight = 0.8f;
  float_.kill();
  paid->setText("-" + std::to_string(gems));
  paid->node().setActive(true);
  paid->node().setPosition(paidFrom_);
  const Vec3 counter = closeBtn ? closeBtn->node().parent()->find("amounts")->worldPosition() : Vec3(0);
  const Vec3 goal = closeBtn ? paid->node().parent()->toLocal(counter) + Vec3(-52, -12, 0) : paidFrom_;
  float_ = sequence(*this);
  float_.append(tween(*this, localPosition(paid->node()), goal, kFlight).ease(Ease::SineIn));
  float_.join(tween(*this, alpha(*paid), 0.2f, kFlight).from(1.0f).ease(Ease::SineIn));
  float_.then([this] { paid->node().setActive(false); });
}

// ---- leaving

void HamperView::OnClose() {
  if (!game_ || IsOver()) return Leave();
  UIAPI::ShowMsgBox("WARNING", "You will lose your progress.\nLeave anyway?", "Yes|No",
                    [self = Ref<HamperView>(this)](int button) {
                      if (self && self->M_IsVisible() && button == 0) self->Leave();
                    });
}

void HamperView::Leave() {
  canClose_ = true;
  if (game_) game_->Quit();
  Page::OnClose();
}

/// Esc does nothing here, so that the player doesn't lose a hamper by accident.
bool HamperView::IOnBackHide() { return canClose_ && Page::IOnBackHide(); }

void HamperView::StopAll() {
  steps_.kill();
  mix_.kill();
  float_.kill();
  Shine(1);
  for (auto& card : cards) card->node().setEuler({0, 0, 0});
}

void HamperView::HideOver() {
  StopAll();
  MenuSceneMusicManager::Instance().PlayMusic();
  Page::HideOver();
}

void HamperView::ForceHide() {
  if (M_IsVisible()) MenuSceneMusicManager::Instance().PlayMusic();
  StopAll();
  Page::ForceHide();
}

void HamperView::OnInfo() { DlgPanelCtr::Open<HamperInfoDlgCtr>(0.5f); }
