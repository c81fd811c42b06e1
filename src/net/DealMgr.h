#pragma once
#include <cstdint>
#include <string>

#include "core/base/Notice.h"
#include "core/base/ServiceModule.h"

struct CueData;
struct Receipt;
struct VsModeData;

/// Whatever changes what the player has starts here: the screens check first whether the player can afford
/// it, then ask for it. The dialog that waits for the answer opens through the notices below.
///   if (DealMgr::Instance().CheckCanBuy(cue.priceType, cue.price)) DealMgr::Instance().BuyCue(cue);
class DealMgr : public ServiceModule<DealMgr> {
 public:
  // ---- can the player afford it? If not, the store opens and the answer is false
  bool CheckCanBuy(int priceType, int64_t need);  ///< 0 coins, 1 gems, 4 cue pieces
  bool IsCoinEnough(int64_t need);
  bool IsGemEnough(int64_t need);
  bool IsLvEnough(int need);
  bool IsUnlock(const VsModeData& mode) const { return true; }
  /// The highest mode that the player's coins pay for: type 0 8-ball (1 to 9), 1 tournaments (0 to 2), 2
  /// 9-ball (1 to 5).
  int GetCanPlayModeMaxId(int type) const;

  // ---- asks and opens the dialog that waits for the answer
  void BuyCue(const CueData& cue);
  void BuyTable(int id);
  void BuyBox(int boxId);
  void BuyAvatarIcon(int id);
  void BuyFestivalSpins(int num);  ///< of the festival's wheel
  /// For money, in the device's store: packs (types 0 and 1), offers (200, 201), the piggy bank (202). Where
  /// nothing is sold for money the player is told so. What can be had once isn't paid for again while it is
  /// on its way. The product "free" needs no store.
  void BuyForMoney(int type, int id, const std::string& product);
  /// Asks the server for what was paid. `now`: the player waits for it.
  void Deliver(const Receipt& receipt, bool now);
  /// The server's answer to a receipt says that nothing will ever be given for it.
  static bool IsPaidBack(int result);
  void ComposeCue(const CueData& cue);
  void OpenBox(int boxId);
  void CueChargeRequest(int id, int operateType);  ///< 0 charge now, 1 always charge by itself, 2 no longer
  void GetWeekRankReward(int type);
  void GetFreeCoin();
  void GetADBonus();
  void FacebookLink(const std::string& facebookId, const std::string& facebookToken);
  void FacebookUnlink(const std::string& facebookId, const std::string& facebookToken);

  // ---- asks only
  void GetDailyBouns(int day);  ///< its dialog shows the answer in its place
  void ChangeName(const std::string& name);
  void ChangeAvatarIcon(int id);
  void ChangeAvatarFrame(int id);

  /// Seconds until an answer counts as lost, though the line stands. The player is told so then, and may ask
  /// again.
  static constexpr float PATIENCE = 30;

  // ---- what the screens show; the UI listens
  /// The operation dialog: Var::OPERATION_..., and the operateType of charging, or PAID for what is bought
  /// with money.
  Notice<int, int> onOperation;
  static constexpr int PAID = 1;
  Notice<int> onFreeBonus;  ///< the free-bonus dialog: Var::REWARD_TYPE_AD or REWARD_TYPE_FREECOIN
  Notice<> onPaid;          ///< the store has a new receipt
  /// For an answer that no dialog shows, the piggy bank bursts instead; and what to say when none comes.
  Notice<const char*> onWaiting;
  Notice<> onCoinStore, onGemStore;
  Notice<const std::string&> onTip;

 private:
  void Buy(int id, int type, int num = 1);
};
