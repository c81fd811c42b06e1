/*
 * Downloads a file to a ".part" file, checks it and renames it to the target. StartAttempt starts
 * the transfer and a stall timer; whichever ends first stops the other and leads to CheckFile or
 * Retry. Retry waits and calls StartAttempt again until the attempts are used up, and each path
 * ends in Finish.
 */
#include "data/downloads/Download.h"

#include <fmt/format.h>
#include <strings.h>

#include <cstdio>

#include "engine/base/Random.h"
#include "engine/io/Http.h"

namespace {

constexpr size_t kMaxBytes = 256 << 20;

/// Returns the address with https instead of http. Returns an empty text for all other addresses.
std::string ToHttps(std::string url) {
  if (url.starts_with("http://")) url.insert(4, "s");
  return url.starts_with("https://") ? url : "";
}

}  // namespace

Download::Download(const AssetFileInfo& file, std::string target, DoneCallback onDone)
    : file_(file), target_(std::move(target)), partFile_(target_ + ".part"), onDone_(std::move(onDone)) {
  // Starts in the next step, because the owner doesn't have the download before the constructor ends.
  loop().start(*this, [this, isFirstStep = true]() mutable {
    if (std::exchange(isFirstStep, false)) return Wait::nextStep();
    StartAttempt();
    return Wait::done();
  });
}

void Download::StartAttempt() {
  // These three errors end the download at once, without a retry.
  if (!isPlainFileName(file_.Name)) return Finish("refused: not a plain file name");
  const auto url = ToHttps(file_.RemoteUrl);
  if (url.empty()) return Finish("refused: " + file_.RemoteUrl + " is not a web address");
  if (!makeFolders(target_.substr(0, target_.rfind('/')))) return Finish("cannot create its folder");

  ++attempts_;
  // Without this, the timer would count the pause since the last attempt as time without progress.
  lastProgress_ = clockNow().real;
  // The random number prevents a cache from sending an old file.
  transfer_ = httpSend(
      *this,
      {.url = fmt::format("{}?p={}", url, randomNumbers().range(10000, 100001)),
       .sizeLimit = kMaxBytes,
       .toFile = partFile_},
      [this](HttpAnswer& answer) {
        if (!answer.failed) return CheckFile("");
        CheckFile(answer.error.empty() ? fmt::format("status {}", answer.status) : answer.error);
      },
      [this](double /*received*/, double /*total*/) { lastProgress_ = clockNow().real; });
  stallTimer_ = loop().start(*this, [this] {
    if (clockNow().real - lastProgress_ < kStallTimeoutSeconds) return Wait::nextStep();
    transfer_.stop();
    Retry("no progress for 15 seconds");
    return Wait::done();
  });
}

void Download::CheckFile(const std::string& transferError) {
  // Otherwise the timer would run on during the pause and call Retry a second time.
  stallTimer_.stop();
  if (!transferError.empty()) return Retry(transferError);
  const auto digest = md5OfFile(partFile_);
  if (digest.empty()) return Retry("cannot write it");
  if (strcasecmp(digest.c_str(), file_.MD5.c_str()) != 0)
    return Retry("its digest is " + digest + ", not " + file_.MD5);
  if (!hasFreeDiskSpace(partFile_)) return Retry("the disk is nearly full");
  // Both files are in the same folder, so the rename replaces the old file in one step. Until
  // then, the old file stays complete.
  if (std::rename(partFile_.c_str(), target_.c_str()) != 0) return Retry("cannot replace the old file");
  Finish("");
}

void Download::Retry(const std::string& why) {
  removeFile(partFile_);
  if (attempts_ >= kMaxAttempts) return Finish(fmt::format("{}, after {} attempts", why, kMaxAttempts));
  // The function runs twice: the first time it asks for the pause, the second time it starts the
  // attempt.
  loop().start(*this, [this, hasWaited = false]() mutable {
    const int pauseSeconds = 1 << (attempts_ - 1);  // 1, 2, 4, 8
    if (!std::exchange(hasWaited, true)) return Wait::forSeconds(pauseSeconds, /*realTime=*/true);
    StartAttempt();
    return Wait::done();
  });
}

// The callback may destroy this object, so it is moved out of the member before it runs, and no
// member is used afterwards.
void Download::Finish(const std::string& error) { std::exchange(onDone_, {})(error); }
