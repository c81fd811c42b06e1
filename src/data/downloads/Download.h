#pragma once
#include <functional>
#include <string>

#include "data/downloads/AssetFileInfo.h"
#include "engine/base/Loop.h"
#include "engine/base/Ref.h"

/// Downloads one file over https to a temporary place, and moves it to its own place when the digest is
/// right. Until then the old file stays usable. An attempt without progress for 15 seconds is stopped. After
/// five attempts the download fails.
class Download : public Alive {
 public:
  static constexpr int kMaxTries = 5;
  static constexpr double kStallTimeout = 15;

  /// `over` gets an empty text or the error; it may destroy the download.
  using DoneCallback = std::function<void(const std::string& error)>;
  Download(const AssetFileInfo& file, std::string target, DoneCallback over);

  int DownloadTimes() const { return tries_; }

 private:
  void Try();
  void Check(const std::string& transferError);
  void Retry(const std::string& why);
  void End(const std::string& error);

  AssetFileInfo file_;
  std::string target_, part_;
  DoneCallback over_;
  Handle transfer_, stallTimer_;
  double lastProgress_ = 0;
  int tries_ = 0;
};
