/*
 * Shows the controls of one wheel at a time and stages its turns, while `SlotCtr` on the same node
 * handles payment, the server's answers and the choice of the wheel. A pulled lever reaches
 * `OnSpin`, which passes the turn on; the outcome comes back through `ShowError`, `ShowHowToPay`
 * or `ShowAward`, which also release the lever. `ShowControls` must run first, because `spinType_`
 * selects what the other methods show. `hiddenPrize_` keeps a won amount out of the displayed
 * balances until the prize's dialog has closed.
 */
#include "offers/wheel/Slot3dUICtr.h"

#include <fmt/format.h>

#include "analytics/Flurry.h"
#include "core/util/StrUtil.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/AssetData.h"
#include "data/records/PlayerData.h"
#include "data/records/SettingData.h"
#include "dialogs/DlgQueue.h"
#include "dialogs/rewards/OperationResponseDlgCtr.h"
#include "dialogs/rewards/PackRewardItem.h"
#include "dialogs/rewards/RewardDlgCtr.h"
#include "engine/input/Touch.h"
#include "offers/wheel/FestivalGroup.h"
#include "offers/wheel/SlotCtr.h"
#include "offers/wheel/WheelDlgs.h"
#include "ui/MenuLink.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
constexpr float kFadeOutSeconds = 0.4f;
/// Returns the component that controls the three wheels. It is on the same node as the screen.
SlotCtr& Wheels(const Slot3dUICtr& screen) { return mustExist(screen.node().get<SlotCtr>()); }
}  // namespace

// ---- showing and hiding

void Slot3dUICtr::ShowIn(float duration) {
  PlayFadeIn(duration);
  PushToStack();
  Appear();
}

bool Slot3dUICtr::IOnBackHide() {
  // `SlotCtr::Hide` does nothing during a turn, so the screen must not fade out without its wheel.
  // The prize's animation must finish too, because its callback opens the dialog.
  if (!Wheels(*this).CanClose() || prizeAnimation_.playing()) return false;
  Wheels(*this).Hide();
  HideOut(kFadeOutSeconds);
  return true;
}

void Slot3dUICtr::HideOut(float duration) {
  SetCoversMenu(false);
  PlayFadeOut(duration);
}

/// Opens the daily bonus next, if the player hasn't collected it yet.
void Slot3dUICtr::HideOver() {
  SlideScreen::HideOver();
  // Visibility is tested inside the queued function, because the screen may be open again when its
  // turn comes.
  DlgQueue::Add(*this, [this] {
    if (!M_IsVisible() && GameData::Instance().playerData.other_data.HasDailyBounsNotGet())
      MenuLink::Open("daily bonus");
  });
}

void Slot3dUICtr::ForceHide() {
  Wheels(*this).ForceHide();
  prizeAnimation_.kill();
  // A killed animation no longer opens the dialog whose closing would clear the hidden prize, so
  // it is cleared here.
  HidePrizeFromBalances({});
  SlideScreen::ForceHide();
}

// ---- the content

void Slot3dUICtr::ShowControls(int spinType) {
  // `spinType` must be 1 to 3, because `prizes` and `groups` are indexed with the type minus 1.
  spinType_ = spinType;
  // The buttons now belong to another wheel, which may cost gems. So a press that was meant for the previous
  // wheel must not count.
  node().get<Panel>()->ignorePressesBriefly();
  touch().ignoreOutdatedClicks(node());
  for (const auto& view : prizes) view->node().setActive(false);
  prizes[size_t(spinType - 1)]->node().setActive(true);
  for (size_t i = 0; i < groups.size(); ++i) groups[i]->setActive(int(i) + 1 == spinType);
  gem->setActive(spinType == Var::SPIN_TYPE_PAY);
  ticket->setActive(spinType == Var::SPIN_TYPE_FESTIVAL);
  price->node().setActive(spinType != Var::SPIN_TYPE_FREE);
  // A pull on a wheel that must be replaced ends here without a turn, so the lever has to be
  // released.
  spinner->Reset();
  ApplyFestivalLook();
  Refresh();
  bool& wasInfoShown = GameData::Instance().settingData.HalloweenSlotInfoShown;
  // The exchange sets the flag on the first visit to the festival's wheel. The test of the type
  // comes first, so that other wheels leave the flag alone.
  if (spinType == Var::SPIN_TYPE_FESTIVAL && !std::exchange(wasInfoShown, true)) OnInfo();
}

/// Sets the title, background and colors, which are different for each festival's wheel. MidsummerAtlas
/// contains the images of the winter festival, in spite of its name.
void Slot3dUICtr::ApplyFestivalLook() {
  static constexpr struct {
    int activity;
    const char *title, *background, *ball, *rim;
    std::array<Color, 2> fields;
  } kFestivals[] = {{Var::CUR_FESTIVAL_ACTIVITY_ID,
                     "Winter wheel",
                     "MidsummerAtlas:HS_BG",
                     "MidsummerAtlas:HW_slot_Rocker",
                     "MidsummerAtlas:HW_slot_Snow",
                     {{{0.784f, 0.125f, 0.18f, 1}, {0.478f, 0.059f, 0.149f, 1}}}},
                    {Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0,
                     "Summer wheel",
                     "MeadowAtlas:MS_BG",
                     "MeadowAtlas:MS_slot_Rocker",
                     "MeadowAtlas:MS_slot_Garland",
                     {{{0.1f, 0.62f, 0.8f, 1}, {0.04f, 0.4f, 0.58f, 1}}}}};
  const auto& festivals = GameData::Instance().playerData.other_data.festivalActivityDatas;
  const bool isFestival = spinType_ == Var::SPIN_TYPE_FESTIVAL && !festivals.empty();
  const int activity = isFestival ? festivals.front().id : -1;
  // The plain look comes first: it undoes a previous festival's look when the wheel changes, and
  // it remains if the table has no row for the festival.
  title->setText("Prize wheel");
  background->setSprite("slot:Slot_BG");
  spinner->ball->setSprite("slot:Rocker_0");
  for (const auto& festival : kFestivals) {
    if (festival.activity != activity) continue;
    title->setText(festival.title);
    background->setSprite(festival.background);
    spinner->ball->setSprite(festival.ball);
    festivalRim->setSprite(festival.rim);
    festivalRim->size = festivalRim->naturalSize();
    festivalWheel->SetSmallPrizeColors(festival.fields);
  }
  winterAir->setActive(activity == Var::CUR_FESTIVAL_ACTIVITY_ID);
  summerAir->setActive(activity == Var::ACTIVITY_ID_FESTIVIAL_SUMMER_0);
}

void Slot3dUICtr::Refresh() {
  const AssetData& assets = GameData::Instance().assetData;
  const SlotCtr& wheels = Wheels(*this);
  const auto hiddenAmount = [this](int type) { return hiddenPrize_.Type == type ? hiddenPrize_.Num : 0; };
  // With 5 spins in the record, an unanswered request lowers the text to 4. If that turn wins 2
  // spins, the record becomes 6, and hiding 2 keeps the text at 4 until the dialog closes.
  const auto freeSpins = assets.freeSpinTimes - wheels.PendingSpins(Var::SPIN_TYPE_FREE);
  freeSpinCntLabel->setText(fmt::format("Spins: {}", freeSpins - hiddenAmount(Var::ITEM_TYPE_PLAY_SPIN)));
  coins->hiddenAmount = hiddenAmount(Var::ITEM_TYPE_COIN);
  // The two terms have opposite reasons: the record still contains the price of unanswered turns,
  // and it already contains gems that the player hasn't seen being won.
  gems->hiddenAmount =
      wheels.PendingSpins(Var::SPIN_TYPE_PAY) * Var::SLOT_PRICE + hiddenAmount(Var::ITEM_TYPE_GEM);
  const auto festivalSpins = assets.festival_spin_times - wheels.PendingSpins(Var::SPIN_TYPE_FESTIVAL);
  price->setText(spinType_ == Var::SPIN_TYPE_PAY ? std::to_string(Var::SLOT_PRICE)
                                                 : StrUtil::FormatQuantity(festivalSpins));
  constexpr float kFullHeight = 200;  // of `energyBar`
  const float progress = GameData::Instance().playerData.other_data.GetFreeSpinSpecialOfferProgress();
  energy->setActive(spinType_ == Var::SPIN_TYPE_FREE);
  energyBar->node().setActive(progress > 0);
  // Progress 0.5 gives a height of 100; progress 1 gives the full 200 and also lights `full`.
  energyBar->size.y = kFullHeight * progress;
  full->setActive(progress >= 1);
  if (auto* festival = groups[Var::SPIN_TYPE_FESTIVAL - 1]->get<FestivalGroup>();
      festival && festival->active())
    festival->Refresh();
}

void Slot3dUICtr::Update(float) {
  // Checked in each update, so no path that ends a turn, such as a prize, an error or a forced
  // hide, has to enable the buttons itself.
  const bool isIdle = !Wheels(*this).IsSpinning() && !prizeAnimation_.playing();
  for (const auto& button : betweenTurns) button->setClickable(isIdle);
}

void Slot3dUICtr::HidePrizeFromBalances(const RewardItem1& won) {
  hiddenPrize_ = won;
  Refresh();
}

void Slot3dUICtr::UpdatePointing(const SlotData& row) { prizes[size_t(spinType_ - 1)]->UpdateUI(row); }

// ---- a turn

void Slot3dUICtr::OnSpin() { Wheels(*this).Spin(); }

void Slot3dUICtr::ShowError(const char* title, const char* text) {
  if (auto* dialog = DlgPanelCtr::Open<OperationResponseDlgCtr>(/*duration=*/0.5f, int(Var::OPERATION_SPIN)))
    dialog->OnResponse_SpinError(title, text);
  // Runs even if no dialog opens; otherwise the lever would stay blocked after the failed turn.
  spinner->Reset();
  Refresh();
}

/// The image of the prize grows out of its field and moves to the middle. There the dialog opens behind this
/// image. The image is then hidden, and the player sees the same image in the dialog.
void Slot3dUICtr::ShowAward(const RewardItem1& award, const char* text, std::function<void()> onClosed) {
  constexpr float kFlightSeconds = 0.4f, kDialogSeconds = 0.36f, kStartScale = 0.16f, kEndScale = 1.15f;
  constexpr Vec2 kMaxSize{240, 171};    // as in the dialog
  constexpr Vec3 kTarget{178, -54, 0};  // the image in the dialog, from the middle of the wheel
  PackRewardItem::SetImage(won, award, kMaxSize);
  Node& prize = won->node();
  prize.setActive(true);
  // The image flies and grows from scale 0.16 to 1 until 0.4 s. Then the callback opens the
  // dialog, and the image grows on to 1.15 until 0.76 s, when it is hidden.
  prizeAnimation_ = sequence(*this);
  prizeAnimation_.append(
      tween(*this, localPosition(prize), kTarget, kFlightSeconds).from(Vec3(0)).ease(Ease::SineIn));
  prizeAnimation_.join(tween(*this, uniformScale(prize), 1.0f, kFlightSeconds).from(kStartScale));
  prizeAnimation_.call([this, award, text, onClosed = std::move(onClosed)] {
    if (auto* dialog = DlgPanelCtr::Instance()->get<RewardDlgCtr>()) {
      dialog->StartShowRewardData({award}, text);
      // `onClosed` lets `SlotCtr` switch wheels, for example after the last free spin. Waiting for
      // the dialog to close keeps the old wheel in place behind it.
      dialog->callBack_HideOver = [this, onClosed] {
        HidePrizeFromBalances({});
        onClosed();
      };
    }
    // Until this call, a forced hide hands the prize to the menu. Calling it earlier could leave
    // the prize unshown; without it, the menu could show the prize a second time.
    Wheels(*this).MarkAsShown();
    spinner->Reset();
  });
  prizeAnimation_.append(tween(*this, uniformScale(prize), kEndScale, kDialogSeconds));
  prizeAnimation_.then([this] { won->node().setActive(false); });
}

void Slot3dUICtr::ShowHowToPay(int spinType) {
  // The pull has already blocked the lever although no turn begins; without this, the next pull
  // would do nothing.
  spinner->Reset();
  if (spinType != Var::SPIN_TYPE_PAY) return OnInfo();
  Flurry::LogStoreOpened(Flurry::CHARGESOURCE_SPIN_PAY);
  MenuLink::Open("gem store");
}

void Slot3dUICtr::OnInfo() {
  // Reads the stored type, so `ShowControls` has to set it before it opens the festival's dialog
  // through this method.
  if (spinType_ == Var::SPIN_TYPE_FESTIVAL)
    DlgPanelCtr::Open<SlotFestivalChoiceDlgCtr>(0.5f);
  else
    DlgPanelCtr::Open<SlotRuleDlgCtr>(0.5f);
}
