#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

/// Something was paid for with money. Until the goods have arrived the store keeps it.
struct Receipt {
  std::string product;  ///< the store's name for it: "pack_3_999"
  std::string token;    ///< one of a kind: the server gives the goods once for each
  int type = 0, id = 0;
  std::string account;  ///< whose goods they are

  friend bool operator==(const Receipt&, const Receipt&) = default;
};

/// The device's store, where money is taken. A device without one sells nothing for money.
class Payment {
 public:
  enum class Result { Paid, Cancelled, Failed };

  virtual ~Payment() = default;
  /// As the player reads it, "$4.99"; empty: not for sale here.
  virtual std::string PriceOf(const std::string& product) = 0;
  /// `wish` has everything but the token. When it was paid, its receipt is among the open ones by then.
  virtual void Pay(const Receipt& wish, std::function<void(Result)> over) = 0;
  /// Paid, but the goods have not arrived, the oldest first. They survive the end of the program.
  virtual std::vector<Receipt> Open() = 0;
  /// Delivered; or refused: then the store pays the money back.
  virtual void Close(const Receipt& receipt, bool delivered) = 0;

  /// This device's store; null without one.
  static Payment* Current() { return current_.get(); }
  static void Set(std::unique_ptr<Payment> store) { current_ = std::move(store); }

 private:
  static inline std::unique_ptr<Payment> current_;
};
