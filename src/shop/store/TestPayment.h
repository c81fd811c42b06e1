#pragma once
#include "platform/Payment.h"

/// Stands in for a store during development: it asks how the payment shall end, and takes no money. Only the
/// server of `tests/server` gives anything for its receipts.
class TestPayment : public Payment {
 public:
  TestPayment();
  std::string PriceOf(const std::string& product) override;
  void Pay(const Receipt& wish, std::function<void(Result)> over) override;
  std::vector<Receipt> Open() override { return open_; }
  void Close(const Receipt& receipt, bool delivered) override;

 private:
  void Save() const;
  std::vector<Receipt> open_;
};
