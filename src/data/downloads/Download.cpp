#include "data/downloads/Download.h"

#include <fmt/format.h>
#include <strings.h>

#include <cstdio>

#include "engine/base/Random.h"
#include "engine/io/Http.h"

namespace {

constexpr size_t kLargest = 256 << 20;

/// Returns the address with https, also if the server has written http; empty for anything else.
std::string Secure(std::string url) {
  if (url.starts_with("http://")) url.insert(4, "s");
  return url.starts_with("https://") ? url : "";
}

}  // namespace

Download::Download(const AssetFileInfo& file, std::string target, DoneCallback over)
    : file_(file), target_(std::move(target)), part_(target_ + ".part"), over_(std::move(over)) {
  // Starts in the next step: in the constructor, the owner does not hold the download yet.
  loop().start(*this, [this, first = true]() mutable {
    if (std::exchange(first, false)) return Wait::nextStep();
    Try();
    return Wait::done();
  });
}

void Download::Try() {
  if (!isPlainFileName(file_.Name)) return End("refused: not a plain file name");
  const auto url = Secure(file_.RemoteUrl);
  if (url.empty()) return End("refused: " + file_.RemoteUrl + " is no https address");
  if (!makeFolders(target_.substr(0, target_.rfind('/')))) return End("its folder cannot be made");

  ++tries_;
  lastProgress_ = clockNow().real;
  transfer_ = httpSend(
      *this,
      {.url = fmt::format("{}?p={}", url, chance().range(10000, 100001)),
       .sizeLimit = kLargest,
       .toFile = part_},
      [this](HttpAnswer& answer) {
        Check(answer.failed ? answer.error.empty() ? fmt::format("status {}", answer.status) : answer.error
                            : "");
      },
      [this](double, double) { lastProgress_ = clockNow().real; });
  stallTimer_ = loop().start(*this, [this] {
    if (clockNow().real - lastProgress_ < kStallTimeout) return Wait::nextStep();
    transfer_.stop();
    Retry("no progress for 15 seconds");
    return Wait::done();
  });
}

void Download::Check(const std::string& transferError) {
  stallTimer_.stop();
  if (!transferError.empty()) return Retry(transferError);
  const auto digest = md5OfFile(part_);
  if (digest.empty()) return Retry("it cannot be written");
  if (strcasecmp(digest.c_str(), file_.MD5.c_str()) != 0)
    return Retry("its digest is " + digest + ", not " + file_.MD5);
  if (!hasFreeDiskSpace(part_)) return Retry("the disk is nearly full");
  if (std::rename(part_.c_str(), target_.c_str()) != 0) return Retry("it cannot be put in place");
  End("");
}

void Download::Retry(const std::string& why) {
  removeFile(part_);
  if (tries_ >= kMaxTries) return End(fmt::format("{}, after {} tries", why, kMaxTries));
  loop().start(*this, [this, waited = false]() mutable {
    if (!std::exchange(waited, true)) return Wait::forSeconds(1 << (tries_ - 1), true);
    Try();
    return Wait::done();
  });
}

void Download::End(const std::string& error) { std::exchange(over_, {})(error); }
