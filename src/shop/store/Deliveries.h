#pragma once
#include <set>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "platform/Payment.h"
#include "proto/shop.fwd.h"

/// Requests the goods that the player has paid for with real money. The server's answer contains the product
/// but not the receipt, so receipts for the same product are sent one at a time. After each login, the
/// receipts of this account that are still open are sent again.
class Deliveries : public Component {
 public:
  void Create() override;

 private:
  void Begin();
  /// Sends the receipts that can be sent now. `now`: the player is waiting for the goods. Returns false if it
  /// has sent nothing.
  bool Send(bool now);
  void OnAnswer(const CCBuyItemResponse& answer);

  std::vector<Receipt> sent_;    ///< receipts that wait for an answer
  int line_ = 0;                 ///< the connection on which the answers arrive
  std::set<std::string> tried_;  ///< tokens of the receipts that were sent since the last login
};
