#pragma once
#include <functional>
#include <string>

#include "data/downloads/AssetFileInfo.h"
#include "engine/base/Loop.h"
#include "engine/base/Ref.h"

/// Downloads one file over https to a temporary file, which replaces the old file when the digest is right.
/// An attempt without progress for 15 seconds is stopped. After five attempts, the download fails.
class Download : public Alive {
 public:
  static constexpr int kMaxAttempts = 5;
  static constexpr double kStallTimeoutSeconds = 15;

  /// `onDone` gets the error, or an empty text after a success. It may destroy the download.
  using DoneCallback = std::function<void(const std::string& error)>;
  Download(const AssetFileInfo& file, std::string target, DoneCallback onDone);

  int DownloadTimes() const { return attempts_; }

 private:
  void StartAttempt();
  void CheckFile(const std::string& transferError);
  void Retry(const std::string& why);
  void Finish(const std::string& error);

  AssetFileInfo file_;
  std::string target_, partFile_;
  DoneCallback onDone_;
  Handle transfer_, stallTimer_;
  double lastProgress_ = 0;  // s, real time
  int attempts_ = 0;
};
