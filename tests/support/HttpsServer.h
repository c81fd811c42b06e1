/*
 * Lets tests exchange real TLS traffic with a callback that supplies the answers. The constructor
 * makes a certificate, writes it to a temporary file, registers that file with `setHttpAuthority`
 * and binds a port. A thread then polls the listener and starts `Serve` on a new thread for each
 * accepted connection, which handles at most one request. Waits for clients and their data last
 * about 20 ms at a time, so that the threads notice `isEnding_`, which the destructor sets before
 * it joins them.
 */
#pragma once
#include <arpa/inet.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "engine/io/Http.h"

/// A small https server on loopback, with its own certificate authority. Each connection has its own
/// thread, so `answer` can run several times at once.
class HttpsServer {
 public:
  struct Answer {
    std::string body;
    int status = 200;
    // With the body "abc" and 5 missing bytes, the header announces 8, and the connection closes
    // after 3.
    size_t missingBytes = 0;  ///< the header announces these, too, but the server never sends them
    bool hangs = false;       ///< reads the request, but never answers
  };
  struct Request {
    std::string method, path, body;
  };
  using Answerer = std::function<Answer(const Request&)>;

  // Whatever `answer` captures by reference must outlive the server, because connection threads
  // may call it until the destructor has joined them.
  explicit HttpsServer(Answerer answer);
  ~HttpsServer();

  std::string Url(const std::string& path) const {
    return "https://localhost:" + std::to_string(port_) + path;
  }
  // Counts complete requests before they are answered, so one that hangs counts, but a failed
  // handshake or a partial request does not.
  int RequestCount() const { return requestCount_; }
  /// Returns the certificate file that a client must trust. This program trusts it already.
  const std::string& Authority() const { return caFile_; }

 private:
  void Serve(int client);

  Answerer answer_;
  std::string caFile_;
  struct ssl_ctx_st* context_ = nullptr;
  int listener_ = -1, port_ = 0;
  std::atomic<int> requestCount_ = 0;
  std::atomic<bool> isEnding_ = false;
  std::thread thread_;
  // Needs no lock: only the accepting thread adds to it, and the destructor reads it after joining
  // that thread.
  std::vector<std::thread> clients_;
};

// Returns a certificate that is its own authority: issuer and subject are equal, and `key` signs
// it. A client therefore needs just this one file to accept the server. The caller must free the
// result.
inline X509* MakeCertificate(EVP_PKEY* key) {
  X509* certificate = X509_new();
  // Certificates count their versions from 0.
  constexpr int kVersion3 = 2, kYear = 365 * 86400;  // s
  X509_set_version(certificate, kVersion3);
  ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
  X509_gmtime_adj(X509_getm_notBefore(certificate), -kYear);
  X509_gmtime_adj(X509_getm_notAfter(certificate), kYear);
  X509_set_pubkey(certificate, key);
  X509_NAME* name = X509_get_subject_name(certificate);
  X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("localhost"),
                             /*len=*/-1, /*loc=*/-1, /*set=*/0);
  X509_set_issuer_name(certificate, name);
  const std::pair<int, const char*> extensions[] = {{NID_basic_constraints, "critical,CA:TRUE"},
                                                    {NID_subject_alt_name, "DNS:localhost,IP:127.0.0.1"}};
  for (const auto& [kind, value] : extensions) {
    X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, nullptr, kind, value);
    X509_add_ext(certificate, extension, -1);
    X509_EXTENSION_free(extension);
  }
  // The signature covers the fields set above, so signing must come last.
  X509_sign(certificate, key, EVP_sha256());
  return certificate;
}

inline HttpsServer::HttpsServer(Answerer answer) : answer_(std::move(answer)) {
  std::signal(SIGPIPE, SIG_IGN);  // a client that hangs up must not end the test
  EVP_PKEY* key = EVP_EC_gen("P-256");
  X509* certificate = MakeCertificate(key);
  context_ = SSL_CTX_new(TLS_server_method());
  SSL_CTX_use_certificate(context_, certificate);
  // The context keeps its own references to the certificate and the key, which is why both can be
  // freed below.
  SSL_CTX_use_PrivateKey(context_, key);

  char name[] = "/tmp/feltmoor.ca.XXXXXX";
  FILE* file = fdopen(mkstemp(name), "w");
  PEM_write_X509(file, certificate);
  // Closing flushes the certificate, so the file is complete before its name is passed on.
  std::fclose(file);
  caFile_ = name;
  setHttpAuthority(caFile_);
  X509_free(certificate);
  EVP_PKEY_free(key);

  listener_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  // The port stays 0, so the system picks a free one, which `getsockname` reads back after `bind`.
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof address;
  if (bind(listener_, reinterpret_cast<sockaddr*>(&address), size) != 0 || listen(listener_, 16) != 0)
    throw std::runtime_error("no port for the test server");
  getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
  port_ = ntohs(address.sin_port);
  thread_ = std::thread([this] {
    while (!isEnding_) {
      pollfd ready{listener_, POLLIN, 0};
      if (poll(&ready, 1, 20) <= 0) continue;
      if (const int client = accept(listener_, nullptr, nullptr); client >= 0)
        clients_.emplace_back([this, client] { Serve(client); });
    }
  });
}

// The order matters: once the accepting thread has ended, `clients_` can't grow any more, and once
// the client threads have ended, nothing uses `context_`.
inline HttpsServer::~HttpsServer() {
  isEnding_ = true;
  thread_.join();
  for (auto& client : clients_) client.join();
  close(listener_);
  SSL_CTX_free(context_);
  setHttpAuthority("");
  unlink(caFile_.c_str());
}

inline void HttpsServer::Serve(int client) {
  SSL* ssl = SSL_new(context_);
  SSL_set_fd(ssl, client);
  // A client that connects and then sends nothing must not outlive the server.
  const timeval pause{.tv_sec = 0, .tv_usec = 20000};
  setsockopt(client, SOL_SOCKET, SO_RCVTIMEO, &pause, sizeof pause);
  // The receive timeout makes an idle read fail with SSL_ERROR_WANT_READ, and the same operation
  // is then repeated. A result of 0 or less means a real failure or the end of the server.
  const auto retryUntilDone = [&](auto&& operation) {
    int result = operation();
    while (result <= 0 && !isEnding_ && SSL_get_error(ssl, result) == SSL_ERROR_WANT_READ)
      result = operation();
    return result;
  };
  std::string text;
  const bool isOpen = retryUntilDone([&] { return SSL_accept(ssl); }) == 1;
  // Reads more of the request until it is complete. Returns false if the client sends no more.
  const auto readUntil = [&](auto isComplete) {
    char buffer[4096];
    // Checks before it reads, because the body may have arrived together with the head.
    while (isOpen && !isComplete()) {
      const int size = retryUntilDone([&] { return SSL_read(ssl, buffer, sizeof buffer); });
      if (size <= 0) return false;
      text.append(buffer, size_t(size));
    }
    return isOpen;
  };
  constexpr std::string_view kHeadEnd = "\r\n\r\n", kLengthField = "\r\ncontent-length:";
  size_t headSize = 0, bodySize = 0;
  const bool hasHead = readUntil([&] { return (headSize = text.find(kHeadEnd)) != text.npos; });
  const bool isComplete = hasHead && [&] {
    const auto* field = strcasestr(text.c_str(), kLengthField.data());
    // A match behind the head belongs to the body and is ignored. `strtoul` skips the space in
    // "Content-Length: 5" and stops at the line end. The length is capped at 1 MiB.
    if (field && field < text.c_str() + headSize)
      bodySize = std::min(std::strtoul(field + kLengthField.size(), nullptr, 10), 1ul << 20);
    return readUntil([&] { return text.size() >= headSize + kHeadEnd.size() + bodySize; });
  }();
  if (isComplete) {
    ++requestCount_;
    // For "POST /a HTTP/1.1", `pathStart` is 5 and `pathEnd` is 7, which gives "POST" and "/a".
    const size_t pathStart = text.find(' ') + 1, pathEnd = text.find(' ', pathStart);
    const auto answer = answer_({text.substr(0, pathStart - 1), text.substr(pathStart, pathEnd - pathStart),
                                 text.substr(headSize + kHeadEnd.size(), bodySize)});
    if (answer.hangs) {
      // Wait until the client closes the connection, or the server ends.
      pollfd closed{client, POLLIN, 0};
      while (!isEnding_ && poll(&closed, 1, 20) == 0) {
      }
    } else {
      const auto reply = "HTTP/1.1 " + std::to_string(answer.status) +
                         " X\r\nConnection: close\r\nContent-Length: " +
                         std::to_string(answer.body.size() + answer.missingBytes) + "\r\n\r\n" + answer.body;
      // Sends pieces of at most 16 KiB, the largest content of a TLS record. A client that has
      // hung up ends the loop.
      for (size_t sent = 0; sent < reply.size();) {
        const size_t size = std::min<size_t>(reply.size() - sent, 16 << 10);
        const int written = SSL_write(ssl, reply.data() + sent, int(size));
        if (written <= 0) break;
        sent += size_t(written);
      }
      SSL_shutdown(ssl);
    }
  }
  SSL_free(ssl);
  // `SSL_free` leaves a socket open that was set with `SSL_set_fd`.
  close(client);
}
