#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "core/base/Notice.h"
#include "dialogs/rewards/RewardItem1.h"
#include "events/activity/ActivityState.h"
#include "proto/hampers.fwd.h"

/// What tells one hamper from the other.
struct HamperKind {
  int activity = 0;
  int coin = 0;               ///< the goods that open it
  const char* coinName = "";  ///< "vouchers"
  const char* price = "";     ///< its name: ACT_TN_OPEN_HAMPERBOX_...
  const char* pictures = "";  ///< what the names of cards and multipliers begin with: "HamperAtlas:Hamper_"
  const char* entry = "";     ///< layouts, as `DlgPanelCtr` names them
  const char* board = "";
  bool pointsTheWay = false;  ///< a hand shows the first ones
};

/// Nine hidden cards for gems: the rules, and the talk with the server. Its board (`HamperView`) and its
/// entry (`OpenHamperDlgCtr`) draw what it knows. The server decides what comes next, whichever card is
/// turned.
///   HamperGame hamper({.activity = 10000, ...});
///   hamper.Show();   // the answers 373 and 374 belong to `ResponseGetHamper`, `ResponseHandleHamper`
class HamperGame : public Alive {
 public:
  explicit HamperGame(const HamperKind& kind);
  const HamperKind kind;

  struct Prize {
    RewardItem1 item;  ///< of type 400 it multiplies the next one
    int level = 0;     ///< 0 green, 1 purple, 2 gold
    bool IsBet() const;
    bool operator==(const Prize&) const = default;
  };

  /// The entry: what a hamper costs, and OPEN. Asks for the price first when it isn't known. One that is
  /// still open, because the game was closed or a match swept its board away, goes on instead. `opened` runs
  /// once either is there, never if it doesn't come.
  void Show(std::function<void()> opened = {});
  /// Pays for a hamper, then shows the board.
  void ShowHamper();
  /// A hand shall point at the way here.
  bool Points() const;
  int64_t Coins() const { return State().Has(kind.coin); }
  const ActivityState::Price* OpenHamperBoxCost() const { return State().PriceOf(kind.price); }

  void ResponseGetHamper(const CCGetHamperResponse& answer);
  void ShowBoard(const CCGetHamperResponse& answer);  ///< as this says, paid or not
  void ResponseHandleHamper(const CCHandleHamperResponse& answer);

  // ---- the open hamper
  const std::vector<Prize>& HamperItems() const { return items_; }  ///< first those that were turned
  int Step() const { return step_; }                                ///< so many
  int64_t OpenCost() const { return openCost_; }                    ///< gems for the next card, 0: free
  int64_t RefreshCost() const { return refreshCost_; }
  int Bet() const;  ///< by which the next prize is multiplied

  // ---- the board's wishes. One at a time; false: not now, or not enough gems
  bool OpenCard();
  bool Reset();
  void Quit();

  /// A card was turned: the last of the first `Step()` items. With what the player got, if anything, and
  /// none when it was turned by a request whose answer got lost.
  Notice<const std::optional<RewardItem1>&> onCard;
  Notice<> onReset;   ///< there are other prizes
  Notice<> onFailed;  ///< nothing came of the last wish
  Notice<> onGone;    ///< the server knows of no hamper any more

 private:
  enum class OperationType { None, Reset, OpenCard };
  ActivityState& State() const { return ActivityState::Of(kind.activity); }
  void Enter();
  void OpenEntry();
  bool Ask(OperationType operation, int64_t gems);
  void Send(OperationType operation);
  void OperationTimeOut();
  void Synced(const CCGetHamperResponse& answer);
  template <class Answer>
  void UpdateHamperModel(const Answer& answer);

  std::vector<Prize> items_;
  int step_ = 0;
  int64_t openCost_ = 0, refreshCost_ = 0;

  std::function<void()> entryOpened_;
  Handle priceCame_;
  bool waitingGetHamper_ = false;
  bool mayBeOpen_ = true;                          ///< the server may know of one that was paid for
  bool looks_ = false;                             ///< whether it does
  OperationType operation_ = OperationType::None;  ///< on its way
  bool needSync_ = false;                          ///< an answer got lost: did the request arrive?
  OperationType wanted_ = OperationType::None;     ///< what the player wants once that is known
};
