#include "analytics/AppAnalyticsCollector.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdlib>
#include <random>
#include <utility>

#include "core/log/Debuger.h"
#include "engine/io/Files.h"
#include "engine/io/Http.h"
#include "engine/io/StoredValues.h"
#include "platform/Platform.h"

namespace {
constexpr std::string_view kTag = "AppAnalyticsCollector";
constexpr double kMaxBatchDelay = 5, kCheckInterval = 0.5;  // seconds
using Json = nlohmann::ordered_json;

std::string PendingFile() { return dataFolder() + "/app_analytics_pending.jsonl"; }

/// Returns a random id. Doesn't use the game's random numbers: tests can fix them, and ids must differ.
std::string RandomId() {
  std::random_device random;
  return fmt::format("{:08x}{:08x}{:08x}{:08x}", random(), random(), random(), random());
}

std::string UserId() {
  constexpr std::string_view kKey = "app_analytics_user_id";
  std::string id = storedValues().get(kKey);
  if (!id.empty()) return id;
  id = RandomId();
  storedValues().set(kKey, id);
  storedValues().flush();
  return id;
}

/// Returns the country of the system's language setting: "DE" for "de_DE.UTF-8".
std::string CountryCode() {
  for (const char* name : {"LC_ALL", "LC_CTYPE", "LANG"}) {
    const std::string_view locale = std::getenv(name) ? std::getenv(name) : "";
    if (locale.size() >= 5 && locale[2] == '_') return std::string(locale.substr(3, 2));
  }
  return "XX";
}
}  // namespace

AppAnalyticsCollector::AppAnalyticsCollector(std::string url) : url_(std::move(url)) {
  LoadPendingFromDisk();
  lastFlushTime_ = clockNow().real;
  ScheduleFlush();
}

void AppAnalyticsCollector::CollectEvent(const std::string& name, const EventMembers& members) {
  static const std::string country = CountryCode();
  Json event = {{"event_name", name}};
  for (const auto& [member, value] : members)
    std::visit([&, &member = member](const auto& typedValue) { event[member] = typedValue; }, value);
  event["event_id"] = RandomId();
  event["user_id"] = UserId();
  event["timestamp"] = clockNow().wallMs;
  event["app_id"] = "";  // a program on a desktop has no package name
  event["app_version"] = Platform::GetClientVersion();
  event["api_level"] = std::to_string(Platform::AndroidSDKVersion);
  event["country"] = country;
  event["is_test"] = IsTestData;
  // On one line, because the file has one event per line. Invalid UTF-8 is replaced; it would throw
  // otherwise.
  pending_.push_back(event.dump(/*indent=*/-1, ' ', /*ensure_ascii=*/false, Json::error_handler_t::replace));
  TrimPendingToLimit();
  SavePending();
  ScheduleFlush();
}

// ---- the file

void AppAnalyticsCollector::LoadPendingFromDisk() {
  const std::string text = readTextFile(PendingFile()).value_or("");
  for (size_t from = 0; from < text.size();) {
    const size_t to = std::min(text.find('\n', from), text.size());
    const auto event = Json::parse(text.substr(from, to - from), nullptr, /*allow_exceptions=*/false);
    // The service would refuse every batch with a broken line.
    if (event.is_object()) pending_.push_back(event.dump());
    from = to + 1;
  }
  TrimPendingToLimit();
}

void AppAnalyticsCollector::TrimPendingToLimit() {
  for (; pending_.size() > MaxPending; ++firstNumber_) pending_.pop_front();
}

/// Writes the file at the end of the step, once for all changes in it.
void AppAnalyticsCollector::SavePending() {
  if (std::exchange(isSaveScheduled_, true)) return;
  loop().atStepEnd(*this, [this] {
    isSaveScheduled_ = false;
    std::string text;
    for (const std::string& event : pending_) text += event + "\n";
    const bool saved = text.empty() ? !fileExists(PendingFile()) || removeFile(PendingFile())
                                    : writeFile(PendingFile(), text);
    if (!saved && !std::exchange(hasWarned_, true))
      Debuger::LogWarning(kTag, "cannot write {}", PendingFile());
  });
}

// ---- sending

bool AppAnalyticsCollector::CanUpload() const {
  constexpr std::string_view kSecure = "https://";
  return url_.starts_with(kSecure) && url_.size() > kSecure.size() && url_[kSecure.size()] != '/';
}

void AppAnalyticsCollector::ScheduleFlush() {
  if (CanUpload() && !flush_.running()) flush_ = loop().start(*this, [this] { return Flush(); });
}

/// Sends full batches at once. A smaller batch waits until `kMaxBatchDelay` seconds after `lastFlushTime_`,
/// and so does a full batch after a failure.
Wait AppAnalyticsCollector::Flush() {
  if (uploading_) return Wait::until([this] { return !uploading_; });
  if (pending_.empty()) return Wait::done();
  const bool mustWait = retryAfterFailure_ || pending_.size() < BatchMaxCount;
  if (mustWait && clockNow().real - lastFlushTime_ < kMaxBatchDelay)
    return Wait::forSeconds(kCheckInterval, /*realTime=*/true);
  PostBatch();
  return Wait::nextStep();
}

void AppAnalyticsCollector::PostBatch() {
  const size_t count = std::min(pending_.size(), BatchMaxCount);
  HttpRequest request{
      .url = url_, .headers = {{"Content-Type", "application/json"}}, .post = true, .timeout = 10};
  for (size_t i = 0; i < count; ++i) request.body += (i ? "," : "{\"events\":[") + pending_[i];
  request.body += "]}";
  uploading_ = true;
  httpSend(*this, std::move(request), [this, end = firstNumber_ + int64_t(count)](HttpAnswer& answer) {
    uploading_ = false;
    retryAfterFailure_ = answer.failed;
    lastFlushTime_ = clockNow().real;
    if (!answer.failed) return AckBatch(end);
    Debuger::Log(kTag, "not delivered: {} {}", answer.status, answer.error);
  });
}

/// Removes the events that were sent: those before number `end`. TrimPendingToLimit may have removed some of
/// them already.
void AppAnalyticsCollector::AckBatch(int64_t end) {
  for (; firstNumber_ < end && !pending_.empty(); ++firstNumber_) pending_.pop_front();
  SavePending();
  // The rest is sent at once, as if its delay were over.
  if (!pending_.empty() && pending_.size() < BatchMaxCount) lastFlushTime_ -= kMaxBatchDelay;
}
