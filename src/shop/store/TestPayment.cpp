#include "shop/store/TestPayment.h"

#include <fmt/format.h>

#include <charconv>
#include <nlohmann/json.hpp>
#include <random>

#include "engine/base/Log.h"
#include "engine/io/Files.h"
#include "ui/UIMsgBox.h"

namespace {
std::string File() { return dataFolder() + "/test_payments.json"; }
}  // namespace

TestPayment::TestPayment() {
  const auto text = readTextFile(File());
  if (!text) return;
  tryCall("test_payments.json", [&] {
    for (const auto& one : nlohmann::json::parse(*text))
      open_.push_back({one.at("product"), one.at("token"), one.at("type"), one.at("id"), one.at("account")});
  });
}

void TestPayment::Save() const {
  auto all = nlohmann::json::array();
  for (const Receipt& one : open_)
    all.push_back({{"product", one.product},
                   {"token", one.token},
                   {"type", one.type},
                   {"id", one.id},
                   {"account", one.account}});
  writeFile(File(), all.dump());
}

/// Every product's name ends in its price in cents.
std::string TestPayment::PriceOf(const std::string& product) {
  const std::string cents = product.substr(product.rfind('_') + 1);
  int price = 0;
  const auto read = std::from_chars(cents.data(), cents.data() + cents.size(), price);
  if (read.ec != std::errc() || read.ptr != cents.data() + cents.size() || price <= 0) return "";
  return fmt::format("${}.{:02}", price / 100, price % 100);
}

void TestPayment::Pay(const Receipt& wish, std::function<void(Result)> over) {
  UIAPI::ShowMsgBox(PriceOf(wish.product), "Test purchase. No money is taken.", "Fail|Cancel|Pay",
                    [this, wish, over = std::move(over)](int button) {
                      if (button != 2) return over(button == 1 ? Result::Cancelled : Result::Failed);
                      Receipt receipt = wish;
                      std::random_device chance;
                      receipt.token = fmt::format("test:{:08x}{:08x}", chance(), chance());
                      open_.push_back(receipt);
                      Save();
                      over(Result::Paid);
                    });
}

void TestPayment::Close(const Receipt& receipt, bool) {
  std::erase(open_, receipt);
  Save();
}
