/*
 * Checks how HTTP requests end, using a local HTTPS server: status, body size, failure and error
 * text. A request is sent with an owner and a callback, and its answer is delivered while the main
 * loop steps, so `send` steps the loop until the callback has stored a copy. A replacement for
 * `getaddrinfo` blocks for one host name, which the last test uses to show that a request times
 * out even while its name lookup is stuck.
 */
#include "engine/io/Http.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>

#include <cstring>
#include <optional>
#include <semaphore>

#include "support/HttpsServer.h"

namespace {

constexpr size_t kBodyBytes = 5000;  // of every answer without a special path

constexpr std::string_view kSilentHost = "silent.invalid";  // no name server answers for it
// Starts at zero, so the lookup blocks until the test releases it or 20 seconds have passed.
std::binary_semaphore lookupMayEnd{0};
// Set in the thread of the lookup and read by the test, so it must be atomic.
std::atomic<bool> hasLookupEnded = false;

}  // namespace

/// Replaces the function of the C library, which curl calls in a thread.
extern "C" int getaddrinfo(const char* host, const char* service, const addrinfo* hints, addrinfo** result) {
  // A caller may pass no host, and comparing a null pointer with a string view would read from it.
  if (host && host == kSilentHost) {
    lookupMayEnd.try_acquire_for(std::chrono::seconds(20));
    hasLookupEnded = true;
    return EAI_AGAIN;
  }
  // RTLD_NEXT skips this definition and finds the next one. A call by name would come back here
  // without end.
  static const auto original = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
  return original(host, service, hints, result);
}

namespace {

struct Http : testing::Test {
  Alive owner;
  HttpsServer server{[](const HttpsServer::Request& request) -> HttpsServer::Answer {
    const auto& path = request.path;
    if (path == "/hangs") return {.hangs = true};
    if (path == "/missing") return {.body = "nothing here", .status = 404};
    if (path == "/cut") return {.body = "half", .missingBytes = 4};
    if (path == "/echo") return {.body = request.method + " " + request.body};
    return {.body = std::string(kBodyBytes, 'x')};
  }};

  /// Sends a request and steps the loop until the answer arrives.
  std::optional<HttpAnswer> send(HttpRequest request) {
    std::optional<HttpAnswer> received;
    httpSend(owner, std::move(request), [&](HttpAnswer& answer) { received = answer; });
    EXPECT_FALSE(received) << "the answer arrived inside the call";
    const auto start = std::chrono::steady_clock::now();
    // The limit turns a lost answer into an empty result, which the callers report, instead of a
    // test that hangs.
    while (!received && std::chrono::steady_clock::now() - start < std::chrono::minutes(3)) {
      loop().step();
      std::this_thread::yield();
    }
    return received;
  }
};

TEST_F(Http, EveryRequestEndsWithAStatusOrAnError) {
  struct Case {
    const char* name;
    HttpRequest request;
    int status;
    size_t bytes;  // that the answer must contain
    bool failed;
  };
  // Status 0 means that no status arrived. An answer that ends early keeps its 4 bytes, but one of
  // 5000 bytes with a limit of 4999 must deliver none, though both report status 200.
  const Case cases[] = {
      {"good", {.url = server.Url("/good")}, 200, kBodyBytes, false},
      {"status", {.url = server.Url("/missing")}, 404, std::strlen("nothing here"), true},
      {"stalls", {.url = server.Url("/hangs"), .timeout = 0.1}, 0, 0, true},
      {"ends early", {.url = server.Url("/cut")}, 200, std::strlen("half"), true},
      {"too much", {.url = server.Url("/good"), .sizeLimit = kBodyBytes - 1}, 200, 0, true},
      {"post",
       {.url = server.Url("/echo"), .body = "hello", .post = true},
       200,
       std::strlen("POST hello"),
       false},
      {"no server", {.url = "https://localhost:1/"}, 0, 0, true},
      {"no encryption", {.url = "http://localhost:1/"}, 0, 0, true},
      // Even a request that may use plain HTTP must not read local files.
      {"no file", {.url = "file:///etc/hostname", .allowPlainHttp = true}, 0, 0, true},
      {"no folder", {.url = server.Url("/good"), .toFile = "/none/here"}, 0, 0, true},
  };
  for (const auto& c : cases) {
    const auto answer = send(c.request);
    ASSERT_TRUE(answer) << c.name;
    EXPECT_EQ(answer->status, c.status) << c.name;
    EXPECT_EQ(answer->bytes.size(), c.bytes) << c.name;
    EXPECT_EQ(answer->failed, c.failed) << c.name << ": " << answer->error;
    EXPECT_EQ(answer->error.empty(), !c.failed) << c.name;
  }
}

TEST_F(Http, NoCallbackRunsAfterACancelOrWithoutItsOwner) {
  bool calledBack = false;
  auto destroyedOwner = std::make_unique<Alive>();
  const auto callback = [&](HttpAnswer&) { calledBack = true; };
  httpSend(owner, {.url = server.Url("/a")}, callback).stop();
  httpSend(*destroyedOwner, {.url = server.Url("/b")}, callback);
  destroyedOwner.reset();
  ASSERT_TRUE(send({.url = server.Url("/c")}));  // gives the other answers time to arrive
  EXPECT_FALSE(calledBack);
}

TEST_F(Http, TheGameDoesntWaitForANameServer) {
  const auto answer = send({.url = fmt::format("https://{}/", kSilentHost), .timeout = 0.1});
  // Must be read before the release, after which the lookup ends and sets the flag anyway.
  EXPECT_FALSE(hasLookupEnded);
  lookupMayEnd.release();
  ASSERT_TRUE(answer);
  EXPECT_TRUE(answer->failed);
}

}  // namespace
