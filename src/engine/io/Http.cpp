#include "engine/io/Http.h"

#include <curl/curl.h>
#include <fcntl.h>
#include <openssl/ssl.h>
#include <unistd.h>

#include "engine/base/Log.h"
#include "engine/io/Files.h"

namespace {

struct Transfer {
  HttpRequest request;
  std::function<void(HttpAnswer&)> done;
  std::function<void(double, double)> progress;
  std::shared_ptr<bool> isRunning = std::make_shared<bool>(true), isOwnerAlive;
  std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> easy{curl_easy_init(), curl_easy_cleanup};
  std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> headers{nullptr, curl_slist_free_all};
  char errorText[CURL_ERROR_SIZE] = "";
  HttpAnswer answer;
  int file = -1;
  size_t receivedBytes = 0;
  size_t reportedBytes = 0;  // `receivedBytes` at the last call of `progress`
  bool isOver = false;

  ~Transfer() { closeFile(); }
  bool isWanted() const { return *isRunning && *isOwnerAlive; }
  bool closeFile() { return file < 0 || close(std::exchange(file, -1)) == 0; }
};

struct Transfers {
  const CURLcode globalInit = curl_global_init(CURL_GLOBAL_DEFAULT);  // before all other calls of curl
  CURLM* multi = curl_multi_init();
  std::vector<std::unique_ptr<Transfer>> running;
  Alive self;  // owner of `routine`
  Handle routine;
  std::string authority;
};

Transfers& transfers() {
  static Transfers& all = *new Transfers;
  return all;
}

/// Stores the bytes that have arrived. Any result other than `size` ends the transfer.
size_t receive(char* bytes, size_t /*always 1*/, size_t size, void* context) {
  auto& transfer = *static_cast<Transfer*>(context);
  transfer.receivedBytes += size;
  if (transfer.receivedBytes > transfer.request.sizeLimit) {
    transfer.answer.error = "larger than " + std::to_string(transfer.request.sizeLimit) + " bytes";
    return 0;
  }
  if (transfer.file < 0) {
    transfer.answer.bytes.append(bytes, size);
    return size;
  }
  if (writeAll(transfer.file, bytes, size)) return size;
  transfer.answer.error = "cannot write " + transfer.request.toFile;
  return 0;
}

/// Adds the authority from `setHttpAuthority` to those of the system.
CURLcode addAuthority(CURL*, void* context, void*) {
  SSL_CTX_load_verify_locations(static_cast<SSL_CTX*>(context), transfers().authority.c_str(), nullptr);
  return CURLE_OK;
}

void configure(Transfer& transfer) {
  CURL* easy = transfer.easy.get();
  const auto& request = transfer.request;
  const char* schemes = request.allowPlainHttp ? "http,https" : "https";
  curl_easy_setopt(easy, CURLOPT_URL, request.url.c_str());
  curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, schemes);
  curl_easy_setopt(easy, CURLOPT_REDIR_PROTOCOLS_STR, schemes);
  curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 1L);
  curl_easy_setopt(easy, CURLOPT_MAXREDIRS, 5L);
  curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
  // Like browsers, the game uses no proxy for this machine, where the test server runs.
  if (request.url.starts_with("https://localhost:")) curl_easy_setopt(easy, CURLOPT_PROXY, "");
  // When a request ends while the host's address is still looked up, curl would wait for the name server, and
  // the game with it.
  curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);
  curl_easy_setopt(easy, CURLOPT_ACCEPT_ENCODING, "");  // all that curl can unpack
  curl_easy_setopt(easy, CURLOPT_ERRORBUFFER, transfer.errorText);
  curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, receive);
  curl_easy_setopt(easy, CURLOPT_WRITEDATA, &transfer);
  curl_easy_setopt(easy, CURLOPT_TIMEOUT_MS, long(request.timeout * 1000));
  if (!transfers().authority.empty()) curl_easy_setopt(easy, CURLOPT_SSL_CTX_FUNCTION, addAuthority);
  if (request.post) {
    curl_easy_setopt(easy, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
    curl_easy_setopt(easy, CURLOPT_POSTFIELDS, request.body.data());
  }
  for (const auto& [name, value] : request.headers) {
    const auto line = name + ": " + value;
    transfer.headers.reset(curl_slist_append(transfer.headers.release(), line.c_str()));
  }
  curl_easy_setopt(easy, CURLOPT_HTTPHEADER, transfer.headers.get());
  if (request.toFile.empty()) return;
  // If the file can't be opened, `httpSend` ends the transfer with an error.
  constexpr mode_t kOwnerOnly = 0600;
  transfer.file = open(request.toFile.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, kOwnerOnly);
}

void finishTransfer(Transfer& transfer, CURLcode result) {
  auto& answer = transfer.answer;
  long status = 0;
  curl_easy_getinfo(transfer.easy.get(), CURLINFO_RESPONSE_CODE, &status);
  answer.status = int(status);
  if (!transfer.closeFile() && answer.error.empty()) answer.error = "cannot write " + transfer.request.toFile;
  if (answer.error.empty() && result != CURLE_OK)
    answer.error = transfer.errorText[0] ? transfer.errorText : curl_easy_strerror(result);
  if (answer.error.empty() && status >= 400) answer.error = "status " + std::to_string(status);
  answer.failed = !answer.error.empty();
  transfer.isOver = true;
}

/// Continues all requests. Called in each step while there are requests.
void continueTransfers() {
  auto& all = transfers();
  int ignoredCount = 0;
  curl_multi_perform(all.multi, &ignoredCount);
  while (CURLMsg* message = curl_multi_info_read(all.multi, &ignoredCount))
    for (auto& transfer : all.running)
      if (message->msg == CURLMSG_DONE && transfer->easy.get() == message->easy_handle)
        finishTransfer(*transfer, message->data.result);

  // Callbacks may send new requests and cancel others. So ended transfers leave the list before the
  // callbacks.
  std::vector<std::unique_ptr<Transfer>> ended;
  for (size_t i = 0; i < all.running.size(); ++i) {
    auto& transfer = *all.running[i];
    if (transfer.isWanted() && !transfer.isOver) {
      if (transfer.progress && transfer.receivedBytes != transfer.reportedBytes) {
        transfer.reportedBytes = transfer.receivedBytes;
        curl_off_t total = 0;
        curl_easy_getinfo(transfer.easy.get(), CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &total);
        tryCall("http progress", [&] { transfer.progress(double(transfer.receivedBytes), double(total)); });
      }
      continue;
    }
    curl_multi_remove_handle(all.multi, transfer.easy.get());
    ended.push_back(std::move(all.running[i]));
  }
  std::erase(all.running, nullptr);
  for (auto& transfer : ended)
    if (transfer->isOver && transfer->isWanted()) {
      *transfer->isRunning = false;
      tryCall("http answer", [&] { transfer->done(transfer->answer); });
    }
}

}  // namespace

Handle httpSend(const Alive& owner, HttpRequest request, std::function<void(HttpAnswer&)> done,
                std::function<void(double received, double total)> progress) {
  auto& all = transfers();
  auto& transfer = *all.running.emplace_back(std::make_unique<Transfer>());
  transfer.request = std::move(request);
  transfer.done = std::move(done);
  transfer.progress = std::move(progress);
  transfer.isOwnerAlive = owner.aliveFlag();
  configure(transfer);
  if (!transfer.request.toFile.empty() && transfer.file < 0) {
    transfer.answer.error = "cannot write " + transfer.request.toFile;
    transfer.isOver = true;
  } else {
    curl_multi_add_handle(all.multi, transfer.easy.get());
  }
  if (!all.routine.running())
    all.routine = loop().start(all.self, [first = true]() mutable {
      if (!std::exchange(first, false)) continueTransfers();  // the first call comes from inside `httpSend`
      return transfers().running.empty() ? Wait::done() : Wait::nextStep();
    });
  return Handle(transfer.isRunning);
}

void setHttpAuthority(std::string caFile) { transfers().authority = std::move(caFile); }
