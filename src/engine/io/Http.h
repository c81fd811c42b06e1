#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Loop.h"

struct HttpRequest {
  std::string url;
  std::vector<std::pair<std::string, std::string>> headers;
  std::string body;  ///< only sent with `post`
  bool post = false;
  double timeout = 0;           ///< seconds; 0: none
  size_t sizeLimit = 64 << 20;  ///< bytes; the request fails when the answer is larger
  std::string toFile;           ///< file that receives the answer, instead of `HttpAnswer::bytes`
  bool allowPlainHttp = false;
};
struct HttpAnswer {
  int status = 0;  ///< HTTP status code; 0: no answer
  std::string bytes;
  bool failed = true;  ///< no complete answer, too large, not writable, or status 400 and above
  std::string error;   ///< empty unless `failed`
};

/// Sends a request. Calls `done` and `progress` on the main thread, never before this function returns. They
/// aren't called any more when the owner is destroyed or the handle is stopped. `received` and `total` are in
/// bytes; `total` is -1 when the server doesn't send it.
Handle httpSend(const Alive& owner, HttpRequest request, std::function<void(HttpAnswer&)> done,
                std::function<void(double received, double total)> progress = {});
/// Trusts a certificate authority besides those of the system, for tests and private servers.
void setHttpAuthority(std::string caFile);
