/*
 * Runs the dialogs in which the player buys letters, sees which ones a prize still needs, sells
 * letters, and gets them from the letter box. Purchases and sales become pairs of a price row's id
 * and a number, which go to FestivalModule::BuyOrSellLetters; its callback shows the rewards. The
 * dialog for missing letters passes its list to the buying dialog, along with a callback that
 * closes both after the purchase. The first three dialogs also listen to the festival's state,
 * because letters can change while they are open.
 */
#include "events/festival/LetterDlgs.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/util/StrUtil.h"
#include "data/tables/events/ActivityGoodsPriceData.h"
#include "events/festival/CoinTaskList.h"
#include "events/festival/FestivalModel.h"
#include "events/festival/FestivalModule.h"
#include "events/festival/FestivalPrizes.h"
#include "events/festival/LetterBox.h"
#include "events/festival/PrizeExchange.h"
#include "ui/host/DlgPanelCtr.h"

namespace {
constexpr auto kLetter = Var::FESTIVAL_ITEM_TYPE_ALPHABET;

std::string Coins() { return StrUtil::GetNumWithComma(FestivalModel::CoinNum()); }
/// Returns the number as a word, such as "Two"; from 10 on, in digits.
std::string CountText(size_t num) {
  // The index is the number itself, so the order matters. 0 gives "No", as in "No letters
  // missing", and 12 gives "12".
  constexpr const char* kNames[] = {"No",   "One", "Two",   "Three", "Four",
                                    "Five", "Six", "Seven", "Eight", "Nine"};
  return num < std::size(kNames) ? kNames[num] : std::to_string(num);
}
}  // namespace

// ---- buying

void FestivalGetLetterDlgCtr::Create() {
  DlgPanel::Create();
  for (auto& letter : letters) letter->OnChangeNum = [this] { CalcCost(); };
  buy->onClick.connect(*this, [this] { OnBuyLetter(); });
  moreCoin->onClick.connect(*this, CoinTaskList::OpenCoinStore);
  FestivalModel::State().onChanged.AddListener(*this, [this] {
    if (!M_IsVisible()) return;
    coinNumLabel->setText(Coins());
    DeselectNewLetters();
  });
}

/// Deselects the letters that the player has got while the dialog is open. If the answer to a purchase is
/// lost, its letters would otherwise stay selected, and the player would buy them again.
void FestivalGetLetterDlgCtr::DeselectNewLetters() {
  for (size_t i = 0; i < letters.size(); ++i) {
    const int64_t owned = FestivalModel::LetterNum(int(i));
    // std::exchange stores the new count and returns the old one, so each gain is deducted only
    // once. If three are selected and the owned count rises from 1 to 3, two were added and one
    // stays selected. When letters are spent, `added` is negative and only the stored count
    // changes.
    const int64_t added = owned - std::exchange(ownedCounts_[i], owned);
    if (added > 0) letters[i]->UpdateData(int(i), std::max<int64_t>(letters[i]->Num() - added, 0));
  }
  // Needed even if no selection changed, since the hint depends on the letters that the player
  // owns.
  CalcCost();
}

// `chosen` may contain a letter several times: {4, 4, 7} selects two of letter 4 and one of letter
// 7. `onBuySuccess` may be empty.
void FestivalGetLetterDlgCtr::ShowIn(const std::vector<int>& chosen, std::function<void()> onBuySuccess) {
  onBuySuccess_ = std::move(onBuySuccess);
  DlgPanel::ShowIn(0.4f);
  for (size_t i = 0; i < letters.size(); ++i) {
    letters[i]->UpdateData(int(i), std::count(chosen.begin(), chosen.end(), int(i)));
    // The listener ignores changes while the dialog is hidden, so the counts have to be taken anew
    // at each opening. With old counts, letters from before the opening would be deducted from the
    // selection.
    ownedCounts_[i] = FestivalModel::LetterNum(int(i));
  }
  coinNumLabel->setText(Coins());
  CalcCost();
}

// The callback belongs to one opening of the dialog. Clearing it keeps a purchase that is answered
// after closing from running it.
void FestivalGetLetterDlgCtr::HideOver() {
  onBuySuccess_ = {};
  DlgPanel::HideOver();
}

/// Returns a hint about the first prize whose word the chosen letters complete.
std::string FestivalGetLetterDlgCtr::Hint(const std::vector<int>& chosen) const {
  // The order of Prizes() decides which prize is named if the chosen letters complete several
  // words. Prizes that are taken or lack no letters are skipped.
  for (const auto* prize : FestivalModel::Prizes()) {
    const auto missing = FestivalModel::MissingLetters(*prize);
    if (FestivalModel::IsTaken(*prize) || missing.empty()) continue;
    // Compares counts, because a word can lack the same letter twice. If {5, 5} is missing, a
    // single 5 is not enough.
    const bool isCompleted = std::ranges::all_of(missing, [&](int letter) {
      return std::ranges::count(chosen, letter) >= std::ranges::count(missing, letter);
    });
    if (!isCompleted) continue;
    // `m_Title` is the word, such as "TEA". For the great prize, the hint names the prize itself.
    const bool isGreatPrize = prize->m_Id == FestivalModel::kGreatPrize;
    // The number is what the player lacks before the purchase, for example "Three letters to
    // go,\nand TEA is yours!"
    return fmt::format("{} {} to go,\nand {} is yours!", CountText(missing.size()),
                       missing.size() == 1 ? "letter" : "letters",
                       isGreatPrize ? PrizeExchange::PrizeOf(*prize).Name() : prize->m_Title);
  }
  return "Choose what you need.\nRare letters cost more.";
}

// Derives the cost, the button and the hint from the numbers of all letters. It must run after
// each change of the selection, because OnBuyLetter relies on currCost_.
void FestivalGetLetterDlgCtr::CalcCost() {
  currCost_ = 0;
  std::vector<int> chosen;
  for (const auto& letter : letters) {
    currCost_ += letter->Num() * FestivalModel::BuyingPrice(letter->Id());
    // Adds the id once per copy, so that Hint can count copies and the button shows the total. Two
    // of letter 4 and one of letter 7 become {4, 4, 7} and "GET 3".
    chosen.insert(chosen.end(), size_t(letter->Num()), letter->Id());
  }
  costLabel->setText(StrUtil::GetNumWithComma(currCost_));
  wordLabel->setText(chosen.empty() ? "GET" : fmt::format("GET {}", chosen.size()));
  buy->setClickable(!chosen.empty());
  hint->setText(Hint(chosen));
}

void FestivalGetLetterDlgCtr::OnBuyLetter() {
  if (currCost_ <= 0) return;
  if (FestivalModel::CoinNum() < currCost_) return FestivalModule::HandleMissingCoins();
  // Each pair is the id of a price row and the number of copies. Letters that aren't selected, or
  // have no price row for this activity, are left out.
  std::vector<std::pair<int, int>> deal;
  for (const auto& letter : letters)
    if (const auto* row =
            ActivityGoodsPriceData::GetDataByRewardItem(kLetter, letter->Id(), FestivalModel::kActivity);
        row && letter->Num() > 0)
      deal.emplace_back(row->m_Id, int(letter->Num()));
  FestivalModule::Get()->BuyOrSellLetters(deal,
                                          [self = Ref<FestivalGetLetterDlgCtr>(this)](const auto& rewards) {
                                            // The answer comes later, when the dialog may be
                                            // closed or gone. The rewards are then shown without
                                            // touching its selection.
                                            if (self && self->M_IsVisible())
                                              self->HandlePurchase(rewards);
                                            else
                                              PrizeExchange::ShowRewards(rewards);
                                          });
}

void FestivalGetLetterDlgCtr::HandlePurchase(const std::vector<RewardItem1>& rewards) {
  // The callback is moved out of the member before it runs. It closes this dialog, and HideOver
  // clears the member, which must not destroy a function that is still running. It also can't run
  // a second time.
  if (const auto done = std::exchange(onBuySuccess_, {})) done();
  for (size_t i = 0; i < letters.size(); ++i) letters[i]->UpdateData(int(i), /*num=*/0);
  CalcCost();
  PrizeExchange::ShowRewards(rewards);
}

// ---- a prize whose word is not complete

void FestivalGetMissingLetterDlgCtr::Create() {
  DlgPanel::Create();
  // The letter box is on the festival's page, behind the page with the prizes.
  openBox->onClick.connect(*this, [this] {
    OnClose();
    // getIfLoaded avoids loading the page just to close it.
    if (auto* prizes = DlgPanelCtr::Instance()->getIfLoaded<FestivalGetPrizeDlgCtr>();
        prizes && prizes->M_IsVisible())
      prizes->OnClose();
  });
  buyMissing->onClick.connect(*this, [this] { OnBuyMissing(); });
  moreCoin->onClick.connect(*this, CoinTaskList::OpenCoinStore);
  FestivalModel::State().onChanged.AddListener(*this, [this] {
    if (M_IsVisible()) Refresh();
  });
}

void FestivalGetMissingLetterDlgCtr::ShowIn(const ActivityExchangeData& prize) {
  // Set before the dialog opens, because Refresh does nothing without it. The row is not copied
  // and must outlive its use here.
  data_ = &prize;
  DlgPanel::ShowIn(0.4f);
  Refresh();
}

void FestivalGetMissingLetterDlgCtr::Refresh() {
  if (!data_) return;
  const auto letters = FestivalModel::WordOf(*data_);
  const auto has = FestivalModel::HasLetters(letters);
  const auto missing = FestivalModel::MissingLetters(*data_);
  title->setText(CountText(missing.size()) + (missing.size() == 1 ? " letter missing" : " letters missing"));
  coinNumLabel->setText(Coins());
  word->Show(letters, has);
  // The position of the first gap, or has.size() if the word is complete. For {true, false, false}
  // it is 1. Both signs go to that letter, and without a gap they are hidden.
  const auto firstMissing = size_t(std::find(has.begin(), has.end(), false) - has.begin());
  for (const auto& sign : {gap, mark}) {
    sign->setActive(firstMissing < has.size());
    if (firstMissing >= has.size()) continue;
    const Node& letter = word->Letters()[firstMissing]->node();
    // The sign and the letter can have different parents, so the position is converted by way of
    // world coordinates. word->Show has to run earlier, so that the letters are those of this
    // word.
    sign->setPosition(sign->parent()->toLocal(letter.worldPosition()));
    sign->setScale(letter.scale().x);
  }
  PrizeExchange::SetImage(prize, PrizeExchange::PrizeOf(*data_), /*maxSize=*/{128, 118});
  amount->setText(PrizeExchange::AmountText(PrizeExchange::PrizeOf(*data_)));
  // A negative cost is shown as 0.
  boxCost->setText(std::to_string(std::max<int64_t>(FestivalModel::OpenLetterBoxCost(), 0)));
  int cost = 0;
  // A letter that is missing twice is in the list twice, so both copies are paid for.
  for (const int letter : missing) cost += FestivalModel::BuyingPrice(letter);
  missingCost->setText(std::to_string(cost));
  // The lines below read missing[0]. When the last letter arrives while the dialog is open, they
  // are skipped and the former image and text remain.
  if (missing.empty()) return;
  missingLetter->UpdateUi(missing[0], /*num=*/1);
  missingText->setText(missing.size() == 1 ? fmt::format("Get the {}", Var::CUR_LETTES[size_t(missing[0])])
                                           : fmt::format("Get all {}", missing.size()));
}

// Buys nothing itself: it opens the buying dialog with the missing letters selected, and the
// player can still change them there. HandlePurchase runs the callback, which closes that dialog
// first and then this one. The plain pointer to the buying dialog is enough, since that dialog
// itself stores the callback.
void FestivalGetMissingLetterDlgCtr::OnBuyMissing() {
  const auto missing = FestivalModel::MissingLetters(*data_);
  if (missing.empty()) return OnClose();
  auto* dialog = DlgPanelCtr::Instance()->get<FestivalGetLetterDlgCtr>();
  dialog->ShowIn(missing, [self = Ref<FestivalGetMissingLetterDlgCtr>(this), dialog] {
    dialog->OnClose();
    if (self) self->OnClose();
  });
}

// ---- selling

void FestivalSellLetterDlgCtr::Create() {
  DlgPanel::Create();
  letterItem->OnChangeNum = [this] { CalcCoin(); };
  max->onClick.connect(*this, [this] { letterItem->OneKeyMax(); });
  exchange->onClick.connect(*this, [this] { OnExchange(); });
  // If the answer to a sale is lost, the player must not sell the same letters again.
  FestivalModel::State().onChanged.AddListener(*this, [this] {
    // Only a count below the one at the opening closes the dialog: with 5 at first, 3 does, but 6
    // doesn't.
    if (M_IsVisible() && FestivalModel::LetterNum(letter_) < ownedCount_) OnClose();
  });
}

// The number starts at 1, so the player should own at least one such letter. The page with the
// prizes checks this before it opens the dialog.
void FestivalSellLetterDlgCtr::ShowIn(int letter) {
  letter_ = letter;
  ownedCount_ = FestivalModel::LetterNum(letter);
  DlgPanel::ShowIn(0.4f);
  for (auto& image : spare) image->UpdateUi(letter, /*num=*/1);
  letterItem->UpdateData(letter, /*num=*/1, ownedCount_);
  CalcCoin();
}

// With five A's, two of them selected and a price of 10, this shows "+20" and "Three A's stay with
// you, for your words." If one remains, the text says "One A stays"; if none remains, "Your last A
// goes."
void FestivalSellLetterDlgCtr::CalcCoin() {
  const int64_t num = letterItem->Num(), remaining = FestivalModel::LetterNum(letter_) - num;
  coinLabel->setText(fmt::format("+{}", num * FestivalModel::SellingPrice(letter_)));
  spare[0]->node().setActive(num > 1);
  exchange->setClickable(num > 0);
  const char* name = Var::CUR_LETTES[size_t(letter_)];
  keep->setText(remaining > 0 ? fmt::format("{} {}{} with you, for your words.", CountText(size_t(remaining)),
                                            name, remaining == 1 ? " stays" : "'s stay")
                              : fmt::format("Your last {} goes.", name));
}

void FestivalSellLetterDlgCtr::OnExchange() {
  // In a sale, the letter is the cost of the row, while a purchase looks for the row whose reward
  // is the letter. The row therefore decides the direction of the trade, and both use the same
  // request.
  const auto* row = ActivityGoodsPriceData::GetDataByCostItem(kLetter, letter_, FestivalModel::kActivity);
  if (!row || letterItem->Num() < 1) return;
  FestivalModule::Get()->BuyOrSellLetters({{row->m_Id, int(letterItem->Num())}},
                                          [self = Ref<FestivalSellLetterDlgCtr>(this)](const auto& rewards) {
                                            // The listener may already have closed the dialog when
                                            // the number of letters fell, so the rewards are shown
                                            // in either case.
                                            if (self && self->M_IsVisible()) self->OnClose();
                                            PrizeExchange::ShowRewards(rewards);
                                          });
}

// ---- the letters from a letter box

void FestivalGotLettersDlgCtr::Create() {
  RewardStageDlg::Create();
  for (size_t i = 0; i < letters.size(); ++i) {
    // ShowIn moves and scales the letters. Without the values from the layout, these changes would
    // add up from one opening to the next.
    positions_[i] = letters[i]->node().position();
    scales_[i] = letters[i]->node().scale();
  }
  again->onClick.connect(*this, [this] {
    OnClose();
    LetterBox::Open();
  });
}

void FestivalGotLettersDlgCtr::ShowIn(const std::vector<int>& got) {
  constexpr float kLetterDelay = 0.15f;  // seconds between two letters
  Open(/*keepsLightOn=*/false, /*onStack=*/true);

  // Show a word only if the new letters have completed it.
  const auto prizes = FestivalModel::Prizes();
  // Finds the first prize that can be taken now but would lack letters without the new ones. If
  // the word needs 4, 5 and 7 and the box gave 7, it counts as completed; a prize that could be
  // taken before is not announced again.
  const auto completed = std::find_if(prizes.begin(), prizes.end(), [&got](auto* prize) {
    return FestivalModel::CanTake(*prize) && !FestivalModel::MissingLetters(*prize, /*excluded=*/got).empty();
  });
  const bool hasCompletedWord = completed != prizes.end();
  complete->setActive(hasCompletedWord);
  take->setText(hasCompletedWord ? "Take prize" : "Prizes");
  if (hasCompletedWord) {
    const auto letters = FestivalModel::WordOf(**completed);
    word->Show(letters, std::vector<bool>(letters.size(), true));
    PrizeExchange::SetImage(prize, PrizeExchange::PrizeOf(**completed), /*maxSize=*/{52, 48});
    amount->setText(PrizeExchange::AmountText(PrizeExchange::PrizeOf(**completed)));
  }
  // The layout has three positions: left, right, and in the middle, in front. A single letter is in the
  // middle; two letters are side by side, closer to each other. Without a completed word below them, all
  // letters are lower.
  const size_t count = std::min(got.size(), letters.size());
  // Stops the animation of an earlier opening, which would otherwise go on scaling the same
  // letters.
  growAnimation_.kill();
  growAnimation_ = sequence(*this);
  for (size_t i = 0; i < letters.size(); ++i) {
    Node& letter = letters[i]->node();
    letter.setActive(i < count);
    if (i >= count) continue;
    const Vec3 position = count == 1 ? positions_[2] : positions_[i] * Vec3(count == 2 ? 0.62f : 1, 1, 1);
    letter.setPosition(position - Vec3(0, hasCompletedWord ? 0 : 34, 0));
    letters[i]->UpdateUi(got[i], /*num=*/1);
    // Keeps the letter invisible during its delay. The tween then starts at 0.01.
    letter.setScale(0);
    const Vec3 size = scales_[i] * (count < 3 ? 1.1f : 1.0f);
    const auto grow = tween(*this, scale(letter), size, 0.35f)
                          .from(Vec3(0.01f))
                          .ease(Ease::BackOut)
                          .delay(0.2f + kLetterDelay * float(i));
    // Joined tweens start together with the first, so each delay counts from the same moment. The
    // third letter starts after 0.2 + 2 * 0.15 = 0.5 seconds and is done at 0.85.
    i == 0 ? growAnimation_.append(grow) : growAnimation_.join(grow);
  }

  cost->setText(std::to_string(std::max<int64_t>(FestivalModel::OpenLetterBoxCost(), 0)));
  TurnLightOn();
}

// Opens the page with all prizes whether or not a word was completed; only the button's text
// differs. Nothing is taken here: the player does that on the prize's card.
void FestivalGotLettersDlgCtr::OnDone() {
  OnClose();
  DlgPanelCtr::Open<FestivalGetPrizeDlgCtr>(0.4f);
}
