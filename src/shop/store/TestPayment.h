#pragma once
#include "platform/Payment.h"

/// Replaces the device's store during development. It takes no money: the tester chooses how the payment
/// ends. Only the test server in `tests/server` delivers goods for its receipts.
class TestPayment : public Payment {
 public:
  TestPayment();
  std::string PriceOf(const std::string& product) override;
  void Pay(const Receipt& order, std::function<void(Result)> onResult) override;
  std::vector<Receipt> OpenReceipts() override { return openReceipts_; }
  void CloseReceipt(const Receipt& receipt, bool delivered) override;

 private:
  void Save() const;
  std::vector<Receipt> openReceipts_;
};
