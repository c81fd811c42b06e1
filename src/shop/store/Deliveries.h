#pragma once
#include <set>
#include <string>

#include "engine/scene/Component.h"
#include "platform/Payment.h"
#include "proto/shop.fwd.h"

/// Fetches what was paid for with money. Receipts go to the server one at a time, for its answer names the
/// product and not the payment; those still open go again after each login of who paid.
class Deliveries : public Component {
 public:
  void Create() override;

 private:
  void Begin();
  void SendNext(bool now);
  void OnAnswer(const CCBuyItemResponse& answer);

  Receipt sent_;                 ///< waits for its answer; without a token none does
  std::set<std::string> tried_;  ///< since the last login
};
