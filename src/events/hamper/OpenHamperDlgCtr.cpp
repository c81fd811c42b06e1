/*
 * Shows the price of a hamper next to the player's balance and starts the purchase. `ShowIn` binds
 * the game and redraws on each change of its activity; a tap on `open` checks the balance, closes
 * the dialog and hands over to `HamperGame::ShowHamper`.
 */
#include "events/hamper/OpenHamperDlgCtr.h"

#include "core/util/StrUtil.h"
#include "engine/tween/Tween.h"
#include "events/hamper/HamperGame.h"
#include "platform/Platform.h"
#include "ui/effects/PointingHand.h"

void OpenHamperDlgCtr::Create() {
  DlgPanel::Create();
  open->onClick.connect(*this, [this] { OnOpenHamper(); });
}

void OpenHamperDlgCtr::ShowIn(HamperGame& game) {
  game_ = &game;
  // Drops the listener of an earlier opening, which may belong to another activity.
  changeListener_.stop();
  changeListener_ = ActivityState::Of(game.kind.activity).onChanged.AddListener(*this, [this] {
    if (M_IsVisible()) Refresh();
  });
  DlgPanel::ShowIn(0.4f);
}

void OpenHamperDlgCtr::Init() {
  Refresh();
  // The basket shakes, as if something in it wanted to get out.
  sway_.kill();
  basket->setEuler({0, 0, 0});
  sway_ = sequence(*this);
  sway_.wait(1.6f);
  // Five moves of 0.09 s follow each pause of 1.6 s. The last one returns to 0, so every loop
  // starts upright.
  for (const float lean : {4.0f, -4.0f, 3.0f, -2.0f, 0.0f})
    sway_.append(tween(*this, euler(*basket), Vec3(0, 0, lean), 0.09f));
  sway_.loops(Tween::kEndless).realTime();
}

void OpenHamperDlgCtr::Refresh() {
  const auto* price = game_ ? game_->OpenHamperBoxCost() : nullptr;
  if (!price) return;
  const std::string num = StrUtil::GetNumWithComma(price->num);
  // A balance equal to the price is enough, as in `OnOpenHamper`.
  const bool isTooExpensive = game_->Coins() < price->num;
  cost->setText(price->num == 0 ? "Free" : isTooExpensive ? "[ff5a4a]" + num + "[-]" : num);
  owned->setText(StrUtil::GetNumWithComma(game_->Coins()));
  PointingHand::SetVisible(open->node(), game_->NeedsTutorialHand());
}

void OpenHamperDlgCtr::OnOpenHamper() {
  const auto* price = game_ ? game_->OpenHamperBoxCost() : nullptr;
  if (!price) return;
  if (game_->Coins() < price->num)
    return Platform::ToastShort(std::string("You need more ") + game_->kind.coinName + ".");
  changeListener_.stop();  // the closing dialog must not show the next hamper's price
  OnClose();
  game_->ShowHamper();
}
