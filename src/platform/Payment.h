#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

/// The receipt of a payment with real money. The store keeps it until the goods have been delivered.
struct Receipt {
  std::string product;   ///< name of the product in the store: "pack_3_999"
  std::string token;     ///< unique: the server delivers only once for each token
  int type = 0, id = 0;  ///< of the goods; `type` is a Var::ITEM_TYPE
  std::string account;   ///< id of the player who gets the goods

  friend bool operator==(const Receipt&, const Receipt&) = default;
};

/// The store of the device, which takes real money. A device without a store sells nothing for money.
class Payment {
 public:
  enum class Result { Paid, Cancelled, Failed };

  virtual ~Payment() = default;
  /// Returns the price as a text, "$4.99"; empty if the product is not for sale here.
  virtual std::string PriceOf(const std::string& product) = 0;
  /// Starts a payment. `receipt` has no token yet. When `onDone` gets `Paid`, `OpenReceipts` already contains
  /// the receipt with its token.
  virtual void Pay(const Receipt& receipt, std::function<void(Result)> onDone) = 0;
  /// Returns the receipts whose goods haven't been delivered, the oldest first. They are stored on the
  /// device.
  virtual std::vector<Receipt> OpenReceipts() = 0;
  /// Removes a receipt. `delivered`: false if the server has refused it; then the store pays the money back.
  virtual void CloseReceipt(const Receipt& receipt, bool delivered) = 0;

  /// Returns the store of this device; null if there is none.
  static Payment* Current() { return current_.get(); }
  static void Set(std::unique_ptr<Payment> store) { current_ = std::move(store); }

 private:
  static inline std::unique_ptr<Payment> current_;
};
