#include <gtest/gtest.h>

#include <chrono>
#include <mutex>
#include <optional>
#include <thread>

#include "analytics/AppAnalyticsCollector.h"
#include "engine/io/Files.h"
#include "platform/Platform.h"
#include "support/Folder.h"
#include "support/HttpsServer.h"

namespace {
/// A collector service whose answers the test chooses, and the game's collector, which sends to it.
class CollectorTest : public testing::Test {
 protected:
  CollectorTest() {
    setDataFolder(folder.path);
    Platform::Init();
  }
  HttpsServer::Answer Take(const std::string& body) {
    const std::lock_guard lock(door);
    if (status != 200) return {"", status};
    if (silent) return {.hangs = true};
    const auto events = nlohmann::json::parse(body)["events"];
    batches += std::to_string(events.size()) + " ";
    for (const auto& event : events) got.push_back(event["number"].get<int>());
    return {};
  }
  void Answer(int code, bool hangs = false) {
    const std::lock_guard lock(door);
    status = code;
    silent = hangs;
  }
  void Collect(int from, int to) {
    for (int i = from; i <= to; ++i) pipe->CollectEvent("test", {{"number", int64_t(i)}});
  }
  template <class Condition>
  bool Until(Condition condition) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(3);
    while (!condition() && std::chrono::steady_clock::now() < end) {
      loop().step();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return condition();
  }
  bool UntilSent() {
    return Until([&] { return pipe->PendingCount() == 0; });
  }
  std::string File() const { return (folder.path / "app_analytics_pending.jsonl").string(); }

  Folder folder;
  std::mutex door;
  int status = 200;
  bool silent = false;
  std::string batches;
  std::vector<int> got;
  HttpsServer server{[this](const auto& request) { return Take(request.body); }};
  std::optional<AppAnalyticsCollector> pipe;
};

TEST_F(CollectorTest, EachEventArrivesOnceDespiteErrorsAndARestart) {
  pipe.emplace(server.Url("/events"));
  Answer(500);
  Collect(1, 12);
  ASSERT_TRUE(Until([&] { return server.Requests() == 2; })) << "the failed batch was not sent again";
  Answer(200, true);
  ASSERT_TRUE(Until([&] { return server.Requests() == 3; }));
  Collect(13, 13);
  loop().step();
  pipe.reset();  // the game ends while the service doesn't answer
  Answer(200);
  pipe.emplace(server.Url("/events"));
  Collect(14, 14);
  ASSERT_TRUE(UntilSent());
  std::vector<int> all(14);
  for (int i = 0; i < 14; ++i) all[size_t(i)] = i + 1;
  EXPECT_EQ(got, all);
  EXPECT_EQ(batches, "10 4 ");
  loop().step();
  EXPECT_FALSE(fileExists(File()));
}

TEST_F(CollectorTest, EventsDroppedDuringASendAreNotCountedAsSent) {
  pipe.emplace(server.Url("/events"));
  Answer(500);
  Collect(1, int(AppAnalyticsCollector::MaxPending));
  ASSERT_TRUE(Until([&] { return server.Requests() == 1; }));
  Answer(200);
  ASSERT_TRUE(Until([&] { return server.Requests() == 2; }));
  Collect(1025, 1030);  // drops the first six events while their batch is being sent
  ASSERT_TRUE(UntilSent());
  EXPECT_EQ(got.size(), 1030);
  EXPECT_EQ(got.back(), 1030);
}

TEST_F(CollectorTest, ADamagedLineInTheFileIsSkipped) {
  writeFile(File(), "\n  {\"number\": 1}  \nnot an event\n{\"number\": 2}\n");
  pipe.emplace(server.Url("/events"));
  ASSERT_TRUE(UntilSent());
  EXPECT_EQ(got, (std::vector{1, 2}));
}

TEST_F(CollectorTest, WithoutAnHttpsAddressEventsStayPending) {
  for (const char* address : {"", "http://localhost/events", "https://"}) {
    pipe.emplace(address);
    Collect(1, 10);
    for (int i = 0; i < 60 * 12; ++i) loop().step();
  }
  EXPECT_EQ(pipe->PendingCount(), 30);
  EXPECT_EQ(server.Requests(), 0);
}
}  // namespace
