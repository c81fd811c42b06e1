#pragma once
#include <cstdint>
#include <string>

#include "core/base/Notice.h"
#include "core/base/ServiceModule.h"

struct CueData;
struct Receipt;
struct VsModeData;

/// Purchases start here, and most other requests that change what the player owns. A screen first checks
/// whether the player can afford something, then requests it. The notices below open the dialog that waits
/// for the server's answer.
///   if (DealMgr::Instance().CheckCanBuy(cue.m_PriceType, cue.m_Price)) DealMgr::Instance().BuyCue(cue);
class DealMgr : public ServiceModule<DealMgr> {
 public:
  // ---- checks. Too few coins or gems also open the store, a level that is too low shows a tip
  /// `priceType`, a Var::ITEM_TYPE_...: coins (0), gems (1) or piece coins (4), the currency for cue
  /// upgrades.
  bool CheckCanBuy(int priceType, int64_t need);
  bool IsCoinEnough(int64_t need);
  bool IsGemEnough(int64_t need);
  bool IsLvEnough(int need);
  bool IsUnlock(const VsModeData& mode) const { return true; }  ///< every mode is open to every player
  /// Finds the last room whose entry fee the player can pay, or the first room if the player can't pay any.
  /// All-in rooms don't count. Returns the position of the room's card on the screen: 1 to 9 for `type` 0
  /// (8-ball), 0 to 2 for `type` 1 (tournaments), 1 to 5 for `type` 2 (9-ball).
  int GetCanPlayModeMaxId(int type) const;

  // ---- requests that also open the dialog which waits for the answer
  void BuyCue(const CueData& cue);
  void BuyTable(int id);
  void BuyBox(int boxId);
  void BuyAvatarIcon(int id);
  void BuyFestivalSpins(int num);  ///< spins of the festival's prize wheel
  /// Buys for real money, in the device's store. `type`, a Var::ITEM_TYPE_...: a pack of coins (0) or
  /// gems (1), an offer (200, 201) or the piggy bank (202). If the device doesn't sell the product, the
  /// player gets a message. The player can't pay for an offer or the piggy bank again before it is delivered.
  /// The product "free" needs no store.
  void BuyForMoney(int type, int id, const std::string& product);
  /// Requests the goods of a receipt from the server. `isPlayerWaiting`: also notifies the UI, which shows
  /// that the purchase is in progress.
  void RequestPaidGoods(const Receipt& receipt, bool isPlayerWaiting);
  /// Returns whether the server has finally refused a receipt. The store then pays the money back.
  static bool IsRefunded(int result);
  void ComposeCue(const CueData& cue);
  void OpenBox(int boxId);
  /// `operateType`: 0: recharge now; 1: recharge automatically from now on; 2: stop recharging
  /// automatically.
  void CueChargeRequest(int id, int operateType);
  void GetWeekRankReward(int type);
  void GetFreeCoin();
  void GetADBonus();
  void FacebookLink(const std::string& facebookId, const std::string& facebookToken);
  void FacebookUnlink(const std::string& facebookId, const std::string& facebookToken);

  // ---- requests only
  void GetDailyBouns(int day);  ///< the dialog of the daily bonus shows the answer itself
  void ChangeName(const std::string& name);
  void ChangeAvatarIcon(int id);
  void ChangeAvatarFrame(int id);

  /// Seconds without an answer after which a request counts as lost, even if the connection is up. The player
  /// then gets a message and can try again.
  static constexpr float ANSWER_TIMEOUT = 30;

  // ---- notices for the UI
  /// Arguments: a Var::OPERATION_...; then the operateType of a recharge, REAL_MONEY for a purchase with real
  /// money, or 0.
  Notice<int, int> onOpenOperationDialog;
  static constexpr int REAL_MONEY = 1;
  Notice<int> onOpenFreeBonusDialog;  ///< for Var::REWARD_TYPE_AD or REWARD_TYPE_FREECOIN
  Notice<> onNewReceipt;              ///< the store has a new receipt
  /// The player has bought the piggy bank. No dialog opens: the screen waits for the answer, then the piggy
  /// bank bursts. The argument is the message for the player if no answer arrives.
  Notice<const char*> onPiggyBankBought;
  Notice<> onOpenCoinStore, onOpenGemStore;
  Notice<const std::string&> onShowTip;

 private:
  void Buy(int id, int type, int num = 1);
};
