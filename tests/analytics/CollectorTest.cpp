#include <gtest/gtest.h>

#include <chrono>
#include <mutex>
#include <optional>
#include <thread>

#include "analytics/AppAnalyticsCollector.h"
#include "engine/io/Files.h"
#include "platform/Platform.h"
#include "support/HttpsServer.h"

namespace {
/// A collector service whose answers the test chooses, and the game's collector, which sends to it.
class CollectorTest : public testing::Test {
 protected:
  CollectorTest() { Platform::Init(); }
  HttpsServer::Answer HandleBatch(const std::string& body) {
    const std::lock_guard lock(mutex);
    if (status != 200) return {"", status};
    if (neverAnswers) return {.hangs = true};
    const auto events = nlohmann::json::parse(body)["events"];
    batchSizes += std::to_string(events.size()) + " ";
    for (const auto& event : events) receivedNumbers.push_back(event["number"].get<int>());
    return {};
  }
  void SetAnswer(int code, bool hangs = false) {
    const std::lock_guard lock(mutex);
    status = code;
    neverAnswers = hangs;
  }
  /// Collects events with these numbers.
  void Collect(int from, int to) {
    for (int i = from; i <= to; ++i) collector->CollectEvent("test", {{"number", int64_t(i)}});
  }
  template <class Condition>
  bool StepUntil(Condition condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(3);
    while (!condition() && std::chrono::steady_clock::now() < end) {
      loop().step();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return condition();
  }
  bool StepUntilAllSent() {
    return StepUntil([&] { return collector->PendingCount() == 0; });
  }
  static std::string File() { return dataFolder() + "/app_analytics_pending.jsonl"; }

  std::mutex mutex;
  int status = 200;
  bool neverAnswers = false;
  std::string batchSizes;
  std::vector<int> receivedNumbers;
  HttpsServer server{[this](const auto& request) { return HandleBatch(request.body); }};
  std::optional<AppAnalyticsCollector> collector;
};

TEST_F(CollectorTest, EachEventArrivesOnceDespiteErrorsAndARestart) {
  collector.emplace(server.Url("/events"));
  SetAnswer(500);
  Collect(1, 12);
  ASSERT_TRUE(StepUntil([&] { return server.RequestCount() == 2; })) << "the failed batch was not sent again";
  SetAnswer(200, /*hangs=*/true);
  ASSERT_TRUE(StepUntil([&] { return server.RequestCount() == 3; }));
  Collect(13, 13);
  loop().step();
  collector.reset();  // the game ends while the service doesn't answer
  SetAnswer(200);
  collector.emplace(server.Url("/events"));
  Collect(14, 14);
  ASSERT_TRUE(StepUntilAllSent());
  std::vector<int> all(14);
  for (int i = 0; i < 14; ++i) all[size_t(i)] = i + 1;
  EXPECT_EQ(receivedNumbers, all);
  EXPECT_EQ(batchSizes, "10 4 ") << "full batches must be sent first";
  loop().step();
  EXPECT_FALSE(fileExists(File()));
}

TEST_F(CollectorTest, DroppingEventsDuringASendLosesNoOtherEvents) {
  collector.emplace(server.Url("/events"));
  SetAnswer(500);
  constexpr int kMaxPending = int(AppAnalyticsCollector::MaxPending);
  Collect(1, kMaxPending);
  ASSERT_TRUE(StepUntil([&] { return server.RequestCount() == 1; }));
  SetAnswer(200);
  ASSERT_TRUE(StepUntil([&] { return server.RequestCount() == 2; }));
  constexpr int kLast = kMaxPending + 6;
  Collect(kMaxPending + 1, kLast);  // drops the first six events while their batch is being sent
  ASSERT_TRUE(StepUntilAllSent());
  // The dropped events still arrive with that batch. After the answer, the collector must remove only the
  // rest of the batch, not the first events of the next.
  EXPECT_EQ(receivedNumbers.size(), kLast);
  EXPECT_EQ(receivedNumbers.back(), kLast);
}

TEST_F(CollectorTest, ADamagedLineInTheFileIsSkipped) {
  writeFile(File(), "\n  {\"number\": 1}  \nnot an event\n{\"number\": 2}\n");
  collector.emplace(server.Url("/events"));
  ASSERT_TRUE(StepUntilAllSent());
  EXPECT_EQ(receivedNumbers, (std::vector{1, 2}));
}

TEST_F(CollectorTest, WithoutAnHttpsAddressEventsStayPending) {
  for (const char* address : {"", "http://localhost/events", "https://"}) {
    collector.emplace(address);
    Collect(1, 10);
    for (int i = 0; i < 60 * 12; ++i) loop().step();  // 12 s: more than the delay of a small batch
  }
  EXPECT_EQ(collector->PendingCount(), 30);
  EXPECT_EQ(server.RequestCount(), 0);
}
}  // namespace
