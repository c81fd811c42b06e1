#pragma once
#include <set>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "platform/Payment.h"
#include "proto/shop.fwd.h"

/// Fetches what was paid for with money. Receipts of one product go to the server one at a time, for its
/// answer names the product and not the payment; those still open go again after each login of who paid.
class Deliveries : public Component {
 public:
  void Create() override;

 private:
  void Begin();
  bool Send(bool now);  ///< whatever can go by now; false: nothing
  void OnAnswer(const CCBuyItemResponse& answer);

  std::vector<Receipt> sent_;    ///< they wait for their answers
  int line_ = 0;                 ///< that bring them
  std::set<std::string> tried_;  ///< since the last login
};
