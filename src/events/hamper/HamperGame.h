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
  int coin = 0;               ///< type of the goods that pay for a hamper
  const char* coinName = "";  ///< "vouchers"
  const char* price = "";     ///< name of the price: ACT_TN_OPEN_HAMPERBOX_...
  const char* pictures = "";  ///< prefix of the image names: "HamperAtlas:Hamper_"
  const char* entry = "";     ///< layouts of the entry and the board, by their names in `DlgPanelCtr`
  const char* board = "";
  bool pointsTheWay = false;  ///< a hand leads the player to the first hampers
};

/// A game with nine hidden cards, which the player turns for gems. This class knows the rules, sends the
/// requests and handles the answers. `HamperView` shows the board, `OpenHamperDlgCtr` the entry. The server
/// decides which prize is next, whichever card the player taps.
///   HamperGame hamper({.activity = 10000, ...});
///   hamper.Show();   // pass the answers 373 and 374 to `ResponseGetHamper` and `ResponseHandleHamper`
class HamperGame : public Alive {
 public:
  explicit HamperGame(const HamperKind& kind);
  const HamperKind kind;

  struct Prize {
    RewardItem1 item;  ///< type 400: a multiplier for the next prize
    int level = 0;     ///< 0 green, 1 purple, 2 gold
    bool IsBet() const;
    bool operator==(const Prize&) const = default;
  };

  /// Opens the entry, which shows the price and OPEN. Requests the price first if it is unknown. If the
  /// player has an open hamper, because the game was closed or a match has closed the board, opens its board
  /// instead. `opened` runs when the entry or the board opens; never if the server doesn't answer.
  void Show(std::function<void()> opened = {});
  /// Pays for a hamper, then shows the board.
  void ShowHamper();
  /// Returns whether a hand must lead the player to this hamper.
  bool Points() const;
  int64_t Coins() const { return State().Has(kind.coin); }
  const ActivityState::Price* OpenHamperBoxCost() const { return State().PriceOf(kind.price); }

  void ResponseGetHamper(const CCGetHamperResponse& answer);
  void ShowBoard(const CCGetHamperResponse& answer);  ///< opens the board with the hamper in this answer
  void ResponseHandleHamper(const CCHandleHamperResponse& answer);

  // ---- the open hamper
  const std::vector<Prize>& HamperItems() const { return items_; }  ///< the turned cards come first
  int Step() const { return step_; }                                ///< number of turned cards
  int64_t OpenCost() const { return openCost_; }                    ///< gems for the next card, 0: free
  int64_t RefreshCost() const { return refreshCost_; }
  int Bet() const;  ///< factor for the next prize

  // ---- requests from the board, one at a time. False: another request is running, or the gems don't suffice
  bool OpenCard();
  bool Reset();
  void Quit();

  /// A card was turned: the last of the first `Step()` items. The argument is what the player got, or nothing
  /// if the server's answer was lost.
  Notice<const std::optional<RewardItem1>&> onCard;
  Notice<> onReset;   ///< the prizes were replaced
  Notice<> onFailed;  ///< the last request has failed
  Notice<> onGone;    ///< the server has no open hamper for this player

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
  bool mayBeOpen_ = true;                          ///< the server may have a hamper that was paid for
  bool looks_ = false;                             ///< the server was asked whether it does
  OperationType operation_ = OperationType::None;  ///< the request that is running
  bool needSync_ = false;  ///< an answer was lost: the server must say whether the request arrived
  OperationType wanted_ = OperationType::None;  ///< the player's next request, sent after that
};
