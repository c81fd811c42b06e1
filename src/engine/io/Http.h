#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Loop.h"

/// What to fetch, and what is too much: an answer over `sizeLimit` bytes fails.
struct HttpRequest {
  std::string url;
  std::vector<std::pair<std::string, std::string>> headers;
  std::string body;  ///< sent with POST when `post`
  bool post = false;
  double timeout = 0;  ///< seconds; 0: none
  size_t sizeLimit = 64 << 20;
  std::string toFile;  ///< streamed there instead of into `bytes`
  bool allowPlainHttp = false;
};
struct HttpAnswer {
  int status = 0;
  std::string bytes;
  bool failed = true;  ///< no transport, too large, or status 400 and up
  std::string error;
};

/// Answers come on the main thread, never inside this call. Ends with its owner or the handle.
Handle httpSend(const Alive& owner, HttpRequest request, std::function<void(HttpAnswer&)> done,
                std::function<void(double received, double total)> progress = {});
/// A further certificate authority, for tests and private servers.
void setHttpAuthority(std::string caFile);
void stepHttp();
