/*
 * Keeps the receipts of test purchases in a JSON file, so that open ones survive a restart. The
 * constructor reads the file into `openReceipts_`. `Pay` adds a receipt and `CloseReceipt` removes
 * it, and both write the whole list back through `Save`.
 */
#include "shop/store/TestPayment.h"

#include <fmt/format.h>

#include <charconv>
#include <nlohmann/json.hpp>
#include <random>

#include "engine/base/Log.h"
#include "engine/io/Files.h"
#include "ui/UIMsgBox.h"

namespace {
std::string FilePath() { return dataFolder() + "/test_payments.json"; }
}  // namespace

TestPayment::TestPayment() {
  const auto text = readTextFile(FilePath());
  if (!text) return;
  tryCall("test_payments.json", [&] {
    // `at` throws if a key is missing, so the keys must be the same as in `Save`.
    for (const auto& receipt : nlohmann::json::parse(*text))
      openReceipts_.push_back({receipt.at("product"), receipt.at("token"), receipt.at("type"),
                               receipt.at("id"), receipt.at("account")});
  });
}

void TestPayment::Save() const {
  auto all = nlohmann::json::array();
  for (const Receipt& receipt : openReceipts_)
    all.push_back({{"product", receipt.product},
                   {"token", receipt.token},
                   {"type", receipt.type},
                   {"id", receipt.id},
                   {"account", receipt.account}});
  writeFile(FilePath(), all.dump());
}

/// Reads the price from the product id, which ends with the price in cents: "pack_3_999".
std::string TestPayment::PriceOf(const std::string& product) {
  // "pack_3_999" gives "999" and finally "$9.99". Without an underscore, `npos + 1` is 0, and the
  // whole text is read as the price.
  const std::string cents = product.substr(product.rfind('_') + 1);
  int price = 0;
  const auto read = std::from_chars(cents.data(), cents.data() + cents.size(), price);
  // `from_chars` stops at the first character that isn't a digit, so the comparison with the end
  // rejects a text such as "99x".
  if (read.ec != std::errc() || read.ptr != cents.data() + cents.size() || price <= 0) return "";
  return fmt::format("${}.{:02}", price / 100, price % 100);
}

void TestPayment::Pay(const Receipt& order, std::function<void(Result)> onResult) {
  constexpr int kCancel = 1, kPay = 2;  // indexes of the buttons
  UIAPI::ShowMsgBox(PriceOf(order.product), "Test purchase. No money is taken.", "Fail|Cancel|Pay",
                    [this, order, onResult = std::move(onResult)](int button) {
                      if (button != kPay)
                        return onResult(button == kCancel ? Result::Cancelled : Result::Failed);
                      Receipt receipt = order;
                      std::random_device randomNumber;
                      // The random token tells two purchases of the same product apart.
                      receipt.token = fmt::format("test:{:08x}{:08x}", randomNumber(), randomNumber());
                      openReceipts_.push_back(receipt);
                      Save();
                      // Comes last, so that the receipt is already among the `OpenReceipts` when
                      // the caller reacts to the result.
                      onResult(Result::Paid);
                    });
}

void TestPayment::CloseReceipt(const Receipt& receipt, bool /*delivered*/) {
  std::erase(openReceipts_, receipt);
  Save();
}
