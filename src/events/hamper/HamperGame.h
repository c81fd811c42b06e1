#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "core/base/Notice.h"
#include "dialogs/rewards/RewardItem1.h"
#include "events/activity/ActivityState.h"
#include "proto/hampers.fwd.h"

/// The differences between the hamper of the event centre and that of the festival.
struct HamperKind {
  int activity = 0;
  int coinType = 0;              ///< type of the goods that pay for a hamper
  const char* coinName = "";     ///< such as "vouchers"
  const char* priceName = "";    ///< "ACT_TN_OPEN_HAMPERBOX_0_" and the activity
  const char* imagePrefix = "";  ///< such as "HamperAtlas:Hamper_"
  const char* priceDialog = "";  ///< name of its `OpenHamperDlgCtr` in `DlgPanelCtr`
  const char* boardDialog = "";  ///< name of its `HamperView` in `DlgPanelCtr`
  bool hasTutorialHand = false;  ///< a hand leads the player to the first free and the first paid hamper
};

/// A game with nine hidden cards, which the player turns for gems. This class knows the rules, sends the
/// requests and handles the answers. `OpenHamperDlgCtr` shows the price of a hamper, then `HamperView` shows
/// the cards. The server decides which prize comes next; it doesn't matter which card the player taps.
///   HamperGame hamper({.activity = 10000, ...});
///   hamper.Show();   // pass the server's answers to `ResponseGetHamper` and `ResponseHandleHamper`
class HamperGame : public Alive {
 public:
  explicit HamperGame(const HamperKind& kind);
  const HamperKind kind;

  struct Prize {
    RewardItem1 item;  ///< a multiplier for the next prize has the type `ITEM_TYPE_CHMS_HAMPER_BET`
    int level = 0;     ///< 0 green, 1 purple, 2 gold
    bool IsMultiplier() const;
    bool operator==(const Prize&) const = default;
  };

  /// Opens the dialog with the price of a hamper. Requests the price first if it is unknown. If the player
  /// has already paid for a hamper and not finished it, opens its board instead. This happens after the
  /// game was closed, or after a match has closed the board. `onOpened` runs just before the dialog or the
  /// board opens, but not if the server doesn't answer.
  void Show(std::function<void()> onOpened = {});
  /// Pays for a hamper, then shows the board.
  void ShowHamper();
  /// Returns whether a hand must point at the buttons that lead to this hamper.
  bool NeedsTutorialHand() const;
  int64_t Coins() const { return State().AmountOf(kind.coinType); }
  const ActivityState::Price* OpenHamperBoxCost() const { return State().PriceOf(kind.priceName); }

  void ResponseGetHamper(const CCGetHamperResponse& answer);
  void ShowBoard(const CCGetHamperResponse& answer);  ///< opens the board with the hamper in this answer
  void ResponseHandleHamper(const CCHandleHamperResponse& answer);

  // ---- the open hamper
  const std::vector<Prize>& HamperItems() const { return items_; }  ///< the turned cards come first
  int Step() const { return step_; }                                ///< number of turned cards
  int64_t OpenCost() const { return openCost_; }                    ///< gems for the next card, 0: free
  int64_t RefreshCost() const { return refreshCost_; }              ///< gems for other prizes
  int Multiplier() const;                                           ///< factor for the next prize

  // ---- requests from the board. `OpenCard` and `Reset` return false if another request is running or the
  // gems don't suffice.
  bool OpenCard();  ///< turns the next card
  bool Reset();     ///< replaces all prizes
  void Quit();      ///< gives up the hamper

  /// Called when the server has turned a card. `HamperItems()[Step() - 1]` is its prize. The argument is the
  /// reward, with all multipliers; empty if the server's answer was lost.
  Notice<const std::optional<RewardItem1>&> onCard;
  Notice<> onReset;   ///< the prizes were replaced
  Notice<> onFailed;  ///< the last request has failed, or wasn't answered in time
  Notice<> onGone;    ///< the server has no open hamper for this player

 private:
  enum class OperationType { None, Reset, OpenCard };
  ActivityState& State() const { return ActivityState::Of(kind.activity); }
  void OpenBoardOrPriceDialog();
  void OpenPriceDialog();
  bool Request(OperationType operation, int64_t gems);
  void Send(OperationType operation);
  void OperationTimeOut();
  void HandleSync(const CCGetHamperResponse& answer);
  template <class Answer>
  void UpdateHamperModel(const Answer& answer);

  std::vector<Prize> items_;
  int step_ = 0;
  int64_t openCost_ = 0, refreshCost_ = 0;

  std::function<void()> onOpened_;
  Handle priceListener_;
  bool isBuyingHamper_ = false;
  bool mayHaveOpenHamper_ = true;      ///< the server may have a hamper that was paid for and not finished
  bool isCheckingOpenHamper_ = false;  ///< the server hasn't answered yet whether it has such a hamper
  OperationType operation_ = OperationType::None;  ///< the request that is running
  bool needSync_ = false;  ///< an answer was lost: the server's state tells whether the request arrived
  OperationType nextOperation_ = OperationType::None;  ///< the player's next request, sent after the sync
};
