/*
 * Turns purchases, reward claims and account changes into requests to the server, and checks
 * prices and levels against the local player data. Nothing here changes that data; the methods
 * read it, raise events for the user interface and send requests through NetMgr. Where a dialog
 * belongs to an action, its event is raised before the request goes out. Purchases with real money
 * take two stages: BuyForMoney pays in the device's store and announces a new receipt, and
 * RequestPaidGoods sends a receipt to the server to get the goods.
 */
#include "net/DealMgr.h"

#include <algorithm>

#include "core/log/Debuger.h"
#include "core/util/StrUtil.h"
#include "core/values/Dsp.h"
#include "core/values/Var.h"
#include "data/GameData.h"
#include "data/records/PlayerData.h"
#include "data/tables/items/CueData.h"
#include "data/tables/play/VsModeData.h"
#include "net/NetMgr.h"
#include "platform/Payment.h"
#include "platform/Platform.h"

namespace {

// The server expects a package name, a product and a payload in every purchase. A purchase for coins or gems
// has no product in the device's store, so it sends `kProductId`.
constexpr auto kPackageName = "com.ostrel.orvanta", kProductId = "productId", kPayload = "payload";

NetMgr& Net() { return NetMgr::Instance(); }
const PlayerData& Player() { return GameData::Instance().playerData; }

}  // namespace

// Has side effects for coins and gems: if the balance is too low, the matching store is asked to
// open. For cue pieces and unknown price types the answer is given silently. A balance equal to
// the price is enough.
bool DealMgr::CheckCanBuy(int priceType, int64_t need) {
  switch (priceType) {
    case Var::ITEM_TYPE_COIN:
      return IsCoinEnough(need);
    case Var::ITEM_TYPE_GEM:
      return IsGemEnough(need);
    case Var::ITEM_TYPE_CUE_FRAG_COIN:
      return Player().cuePieceNum >= need;
    default:
      return false;
  }
}

bool DealMgr::IsCoinEnough(int64_t need) {
  const bool isEnough = Player().coin >= need;
  if (!isEnough) onOpenCoinStore.Invoke();
  return isEnough;
}

bool DealMgr::IsGemEnough(int64_t need) {
  const bool isEnough = Player().gem >= need;
  if (!isEnough) onOpenGemStore.Invoke();
  return isEnough;
}

bool DealMgr::IsLvEnough(int need) {
  const bool isEnough = Player().lv >= need;
  if (!isEnough)
    onShowTip.Invoke(StrUtil::Replace(Dsp::LV_NOT_ENOUGH, Dsp::REPLASE_NUM, std::to_string(need)));
  return isEnough;
}

// Finds the card of the last mode whose entry fee the player can pay. With type 0 and coins for
// the ids 1 to 4 only, the result is 4; with type 1 and coins for the first two tournaments, it is
// 1.
int DealMgr::GetCanPlayModeMaxId(int type) const {
  // 8-ball, tournaments, 9-ball. The all-in rooms (ids 0 and TYPE_9BALL_START_ID) are left out.
  const struct {
    int firstId, count;  // the modes have the ids from firstId on
    int firstResult;     // position of the card of the mode firstId
  } kinds[] = {{1, 9, 1}, {Var::TYPE_8BALL_TOUR_START_ID, 3, 0}, {Var::TYPE_9BALL_START_ID + 1, 5, 1}};
  if (type < 0 || type >= int(std::size(kinds))) return 0;
  const auto& kind = kinds[type];
  // Stays at the first card if the player can't afford a single mode.
  int result = kind.firstResult;
  for (int i = 0; i < kind.count; ++i) {
    const auto* mode = VsModeData::GetVsModeDataById(kind.firstId + i);
    // The loop doesn't stop at a mode that is missing or too expensive, so a later affordable one
    // still wins and the fees needn't be in ascending order.
    if (mode && Player().coin >= mode->m_EntryFee) result = kind.firstResult + i;
  }
  return result;
}

// Doesn't look at the balance; CheckCanBuy is a separate step for the caller.
void DealMgr::Buy(int id, int type, int num) {
  onOpenOperationDialog.Invoke(Var::OPERATION_BUY_ITME, 0);
  Net().BuyItem(id, type, num, kPackageName, kProductId, Var::DEBUG_TOKEN, kPayload);
}

void DealMgr::BuyCue(const CueData& cue) { Buy(cue.m_Id, Var::ITEM_TYPE_CUE); }
void DealMgr::BuyTable(int id) { Buy(id, Var::ITEM_TYPE_TABLE); }
void DealMgr::BuyBox(int boxId) { Buy(boxId, Var::ITEM_TYPE_BOX); }
void DealMgr::BuyAvatarIcon(int id) { Buy(id, Var::ITEM_TYPE_ICON); }
void DealMgr::BuyFestivalSpins(int num) { Buy(0, Var::ITEM_TYPE_FESTIVAL_SPIN, num); }

void DealMgr::BuyForMoney(int type, int id, const std::string& product) {
  const Receipt receipt{.product = product, .token = "", .type = type, .id = id, .account = Player().id};
  // Must come before the store is looked up, so that free goods also work on a device without a
  // store.
  if (product == "free") return RequestPaidGoods(receipt, /*isPlayerWaiting=*/true);
  Payment* store = Payment::Current();
  if (!store || store->PriceOf(product).empty()) return Platform::ToastShort("Not available on this device.");
  // This is a range check, so it depends on the numeric order of the item types: each type
  // numbered from ITEM_TYPE_PROMOTION to ITEM_TYPE_PIGGY counts as a one-time offer.
  const bool isOneTimeOffer = type >= Var::ITEM_TYPE_PROMOTION && type <= Var::ITEM_TYPE_PIGGY;
  const auto receipts = store->OpenReceipts();
  // An open receipt of another account on the same device doesn't block this player's purchase.
  const bool isUndelivered = std::any_of(receipts.begin(), receipts.end(), [&](const Receipt& paid) {
    return paid.product == product && paid.account == Player().id;
  });
  if (isOneTimeOffer && isUndelivered) return onShowTip.Invoke(Dsp::ON_ITS_WAY);
  // The callback holds its own copy of the product, because the caller's string may be gone when
  // the store answers.
  store->Pay(receipt, [this, product](Payment::Result result) {
    Debuger::Log("Purchase", "{} {}", product,
                 result == Payment::Result::Paid     ? "is paid"
                 : result == Payment::Result::Failed ? "could not be paid"
                                                     : "was given up");
    // A payment only announces the receipt here and requests no goods itself. If the player gives
    // up, there is just the log entry.
    if (result == Payment::Result::Paid) onNewReceipt.Invoke();
    if (result == Payment::Result::Failed) onShowTip.Invoke(Dsp::OPERATION_BUY_ITEM_TITLE_FAILED);
  });
}

// With `isPlayerWaiting` false, the request goes out without any event for the user interface.
void DealMgr::RequestPaidGoods(const Receipt& receipt, bool isPlayerWaiting) {
  // The token is empty only for the product "free", which the player hasn't paid for. The text for the piggy
  // bank is shown only if no answer arrives.
  if (isPlayerWaiting && receipt.type == Var::ITEM_TYPE_PIGGY)
    onPiggyBankBought.Invoke(receipt.token.empty() ? Dsp::NO_ANSWER : Dsp::ON_ITS_WAY);
  if (isPlayerWaiting && receipt.type != Var::ITEM_TYPE_PIGGY)
    onOpenOperationDialog.Invoke(Var::OPERATION_BUY_ITME, receipt.token.empty() ? 0 : REAL_MONEY);
  Net().BuyItem(receipt.id, receipt.type, 1, kPackageName, receipt.product, receipt.token, kPayload);
}

// Results outside this list, including success, return false.
bool DealMgr::IsRefunded(int result) {
  return result == Var::RESULT_ERR_USER_NOT_FOUND || result == Var::RESULT_ERR_INVALID ||
         result == Var::RESULT_ERR_OTHER || result == Var::RESULT_ERR_OWNED;
}

void DealMgr::ComposeCue(const CueData& cue) {
  onOpenOperationDialog.Invoke(Var::OPERATION_COMPOSE_CUE, 0);
  Net().ComposeCue(cue.m_Id);
}

void DealMgr::OpenBox(int boxId) {
  onOpenOperationDialog.Invoke(Var::OPERATION_OPEN_BOX, 0);
  Net().OpenBox(boxId);
}

// The same `operateType` selects the dialog's variant and tells the server what to do.
void DealMgr::CueChargeRequest(int id, int operateType) {
  onOpenOperationDialog.Invoke(Var::OPERATION_CHARGE, operateType);
  Net().CueChargeRequest(id, operateType);
}

void DealMgr::GetWeekRankReward(int type) {
  onOpenOperationDialog.Invoke(Var::OPERATION_GET_REWARD, 0);
  Net().WeekRankRewardRequest(type);
}

void DealMgr::GetDailyBouns(int day) { Net().GetRewardRequest(Var::REWARD_TYPE_DAILYBOUNS, day); }

void DealMgr::GetFreeCoin() {
  onOpenFreeBonusDialog.Invoke(Var::REWARD_TYPE_FREECOIN);
  Net().GetRewardRequest(Var::REWARD_TYPE_FREECOIN, 0);
}

void DealMgr::GetADBonus() {
  onOpenFreeBonusDialog.Invoke(Var::REWARD_TYPE_AD);
  Net().GetRewardRequest(Var::REWARD_TYPE_AD, 0);
}

void DealMgr::FacebookLink(const std::string& facebookId, const std::string& facebookToken) {
  onOpenOperationDialog.Invoke(Var::OPERATION_FACEBOOK_LINK, 0);
  Net().FacebookLink(facebookId, facebookToken);
}

void DealMgr::FacebookUnlink(const std::string& facebookId, const std::string& facebookToken) {
  onOpenOperationDialog.Invoke(Var::OPERATION_FACEBOOK_UNLINK, 0);
  Net().FacebookUnlink(facebookId, facebookToken);
}

void DealMgr::ChangeName(const std::string& name) { Net().ChangeNameRequest(name); }
void DealMgr::ChangeAvatarIcon(int id) { Net().ChangeIconRequest(id); }
// Frames have no request of their own; the general update request carries the type and the new id.
void DealMgr::ChangeAvatarFrame(int id) {
  Net().ComUpdateRequest(Var::COM_REQUEST_TYPE_UPDATE_ICON_FRAME, id);
}
