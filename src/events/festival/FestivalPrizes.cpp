/*
 * Shows the prizes that the player gets for letters and the letters that can be sold. The cards
 * keep no counts of their own: Init and Refresh read everything from FestivalModel, and each
 * change of its state while the page is visible runs them again. Cards are made when they are
 * first needed and then reused. A tap checks the festival's status and the model once more before
 * it requests a prize or opens a dialog.
 */
#include "events/festival/FestivalPrizes.h"

#include <fmt/format.h>

#include "core/util/StrUtil.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/ScrollView.h"
#include "events/festival/CoinTaskList.h"
#include "events/festival/FestivalModel.h"
#include "events/festival/FestivalModule.h"
#include "events/festival/LetterDlgs.h"
#include "events/festival/PrizeExchange.h"
#include "ui/host/DlgPanelCtr.h"

// ---- a prize

void FestivalPrizeItem::Create() {
  getPrizeBtn->onClick.connect(*this, [this] { OnGetPrize(); });
  getLetterBtn->onClick.connect(*this, [this] { OnGetLetter(); });
}

void FestivalPrizeItem::Init(const ActivityExchangeData& data) {
  // Only the address is kept, so the row has to outlive its use by this card. Both tap handlers
  // dereference it, so Init must run before the first tap.
  data_ = &data;
  const RewardItem1 prize = PrizeExchange::PrizeOf(data);
  const auto word = FestivalModel::WordOf(data);
  const auto missing = FestivalModel::MissingLetters(data);
  const bool isTaken = FestivalModel::IsTaken(data);
  if (prizeSprite) PrizeExchange::SetImage(prizeSprite.get(), prize, room);
  if (numLabel) {
    numLabel->setText(PrizeExchange::AmountText(prize));
    // For a single item, AmountText returns its name, which is below the image. A number is at the image's
    // corner.
    const bool isName = prize.Num == 1;
    numLabel->node().setPosition(isName ? Vec3(0, 10, 0) : Vec3(50, 30, 0));
    numLabel->size.x = isName ? 160 : 90;
  }
  if (titleLabel) titleLabel->setText(prize.Name());
  // A taken prize shows its whole word as collected, whatever letters the player has now.
  letters->Show(word, isTaken ? std::vector<bool>(word.size(), true) : FestivalModel::HasLetters(word));
  // At most one of the two buttons is visible. With two letters missing, it is getLetterBtn beside
  // "2 missing"; with none missing, getPrizeBtn; after the prize is taken, neither.
  getPrizeBtn->node().setActive(!isTaken && missing.empty());
  getLetterBtn->node().setActive(!isTaken && !missing.empty());
  lackLabel->setText(fmt::format("{} missing", missing.size()));
  received->setActive(isTaken);
  if (card) card->setSprite(!isTaken && missing.empty() ? "kit:card_green" : "kit:card_night");
}

// Prizes can still be taken between the end of the festival and the end of the exchange, so any
// status but kUnavailable will do.
void FestivalPrizeItem::OnGetPrize() {
  const auto* module = FestivalModule::Get();
  if (module && module->CheckFestivalStatus(/*showWarning=*/false) != FestivalModule::kUnavailable &&
      FestivalModel::CanTake(*data_))
    PrizeExchange::RequestPrize(FestivalModel::kActivity, data_->m_Id);
}

// Unlike taking a prize, getting letters needs a running festival. A warning is requested here,
// because the button stays visible during the exchange.
void FestivalPrizeItem::OnGetLetter() {
  const auto* module = FestivalModule::Get();
  if (module && module->CheckFestivalStatus(/*showWarning=*/true) == FestivalModule::kRunning &&
      !FestivalModel::MissingLetters(*data_).empty())
    DlgPanelCtr::Open<FestivalGetMissingLetterDlgCtr>(*data_);
}

// ---- the page with all prizes

void FestivalGetPrizeDlgCtr::Create() {
  Page::Create();
  moreCoin->onClick.connect(*this, [] {
    if (FestivalModule::Get()->CheckFestivalStatus(/*showWarning=*/true) == FestivalModule::kRunning)
      CoinTaskList::OpenCoinStore();
  });
  FestivalModel::State().onChanged.AddListener(*this, [this] {
    if (!M_IsVisible()) return;
    const int status = FestivalModule::Get()->CheckFestivalStatus(/*showWarning=*/false);
    status == FestivalModule::kUnavailable ? OnClose() : Refresh();
  });
}

// Also runs when a countdown ends. The first run counts down to EndTime, and the next one finds
// the new status and counts down to ExchangeEndTime.
void FestivalGetPrizeDlgCtr::Init() {
  Refresh();
  items->above<ScrollView>()->reset();
  const int status = FestivalModule::Get()->CheckFestivalStatus(/*showWarning=*/false);
  const ActivityState& state = FestivalModel::State();
  // This countdown gets no callback, so the chain of Init calls ends here.
  if (status == FestivalModule::kUnavailable)
    return leftTime->CountDownTo(state.ExchangeEndTime());  // shows 0
  // Counts down to the end of the festival, and then to the end of the exchange.
  leftTime->CountDownTo(status == FestivalModule::kRunning ? state.EndTime() : state.ExchangeEndTime(),
                        [this] { Init(); });
}

void FestivalGetPrizeDlgCtr::Refresh() {
  coinNumLabel->setText(StrUtil::GetNumWithComma(FestivalModel::CoinNum()));
  size_t shown = 0;
  bool hasGreatPrize = false;
  for (const auto* prize : FestivalModel::Prizes()) {
    if (prize->m_Id == FestivalModel::kGreatPrize) {
      hasGreatPrize = true;
      nbCueItem->Init(*prize);
      continue;
    }
    // `shown` grows by one per card and a card is added as soon as one is lacking, so it can't
    // skip past the size. The third card is made at x = 2 * pitch.
    if (shown == prizeItems_.size()) {
      Node* made = instantiate("Brenn/_Festival/FestivalPrizeItem", items.get());
      made->setName("FestivalPrizeItem" + std::to_string(prize->m_Id));
      made->setX(pitch * float(shown));
      prizeItems_.push_back(made->get<FestivalPrizeItem>());
    }
    prizeItems_[shown++]->Init(*prize);
  }
  // After an update of the data tables, there may be fewer prizes than cards.
  nbCueItem->node().setActive(hasGreatPrize);
  for (size_t i = 0; i < prizeItems_.size(); ++i) prizeItems_[i]->node().setActive(i < shown);
  // The card with the letters that can be sold begins where the last prize's card ends.
  constexpr int kPerRow = 5;
  constexpr float kColumnPitch = 56, kRowPitch = 66;
  // Card positions are multiples of the pitch, and a card reaches half a pitch to each side. Four
  // prizes with a pitch of 196 end at 196 * 3.5 = 686.
  const float endOfPrizes = pitch * (float(shown) - 0.5f);
  spare->setX(endOfPrizes + spare->get<Widget>()->size.x / 2);
  for (int letter = 0; letter < int(Var::CUR_LETTES.size()); ++letter) {
    if (size_t(letter) == spareItems_.size()) {
      Node* made = instantiate("Brenn/_Festival/LetterItem", spare->find("letters"));
      made->setName("LetterItem" + std::to_string(letter));
      made->setScale(0.78f);
      // The integer division centres the five columns on 0. Letter 7 is in column 7 % 5 - 2 = 0
      // and row 1, so it is at (0, -66).
      made->setPosition(
          {float(letter % kPerRow - kPerRow / 2) * kColumnPitch, float(letter / kPerRow) * -kRowPitch, 0});
      spareItems_.push_back(made->get<LetterItem>());
      // The letter comes from the tapped item. Selling is possible until the exchange ends, but
      // only with at least one such letter.
      spareItems_.back()->onClickLetter = [](LetterItem& tapped) {
        const int status = FestivalModule::Get()->CheckFestivalStatus(/*showWarning=*/false);
        if (status != FestivalModule::kUnavailable && FestivalModel::LetterNum(tapped.Id()) > 0)
          DlgPanelCtr::Open<FestivalSellLetterDlgCtr>(tapped.Id());
      };
    }
    spareItems_[size_t(letter)]->UpdateUi(letter, FestivalModel::LetterNum(letter), /*showNum=*/true);
  }
  // Comes last, when cards have been added, hidden and moved.
  items->above<ScrollView>()->contentChanged();
}
