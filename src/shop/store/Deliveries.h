#pragma once
#include <set>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "platform/Payment.h"
#include "proto/shop.fwd.h"

/// Requests the goods that the player has paid for with real money. A receipt stays open in the device's
/// store until the server has delivered the goods or refused the purchase. The server's answer contains the
/// product but not the receipt, so receipts for the same product are sent one at a time. After each login,
/// the open receipts of this account are sent again.
class Deliveries : public Component {
 public:
  void Create() override;

 private:
  void ResendReceipts();
  /// Sends the receipts that can be sent now, and returns whether there were any. `isPlayerWaiting`: the
  /// player has just paid, and waits for the goods.
  bool SendReceipts(bool isPlayerWaiting);
  void OnAnswer(const CCBuyItemResponse& answer);

  std::vector<Receipt> pendingReceipts_;  ///< sent, but not answered yet
  int connectionId_ = 0;                  ///< connection on which `pendingReceipts_` were sent
  std::set<std::string> sentTokens_;      ///< tokens of the receipts that were sent since the last login
};
