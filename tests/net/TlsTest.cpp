/*
 * Connects the game's socket class to a local TLS server and checks that a frame arrives only if
 * the certificate has the right name, a known signer and a valid date. The certificates are made
 * here and passed as files, so each case writes them before its server starts. The server runs on
 * its own thread, and the test asks it for its count.
 */
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <chrono>
#include <thread>

#include "net/Connection.h"
#include "net/Frame.h"
#include "support/Folder.h"

using namespace com::halvorine::proto;

namespace {

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using X509Ptr = std::unique_ptr<X509, decltype(&X509_free)>;

/// A key and its certificate.
struct Identity {
  Key key{EVP_EC_gen("P-256"), EVP_PKEY_free};
  X509Ptr certificate{X509_new(), X509_free};

  /// Creates a certificate that is valid for `days` from now, and signed by `authority`; null: by itself.
  Identity(const std::string& name, int days, const Identity* authority) {
    X509* x509 = certificate.get();
    X509_set_version(x509, 2);  // version 3: the numbers begin with 0
    // The two certificates of a chain get different numbers: 1 if it signs itself, 2 if an
    // authority signs it.
    ASN1_INTEGER_set(X509_get_serialNumber(x509), authority ? 2 : 1);
    // Begins ten days ago, so that `days` = -1 still gives a period in the right order, which
    // ended yesterday: expired, but well formed.
    X509_gmtime_adj(X509_getm_notBefore(x509), -10 * 86400);
    X509_gmtime_adj(X509_getm_notAfter(x509), days * 86400);
    X509_set_pubkey(x509, key.get());
    auto* subject = X509_get_subject_name(x509);
    X509_NAME_add_entry_by_txt(subject, "CN", MBSTRING_UTF8, reinterpret_cast<const uint8_t*>(name.c_str()),
                               -1, -1, 0);
    // The subject must be complete by now, because a certificate that signs itself copies it as
    // its issuer.
    X509_set_issuer_name(x509, X509_get_subject_name(authority ? authority->certificate.get() : x509));
    // The certificate of a server contains the server's name. An authority's certificate may sign others.
    Extend(authority ? NID_subject_alt_name : NID_basic_constraints,
           authority ? "DNS:" + name : std::string("critical,CA:TRUE"));
    // The signature covers everything set above, so it must come last.
    X509_sign(x509, (authority ? *authority : *this).key.get(), EVP_sha256());
  }

  void Write(const std::string& file, const std::string& keyFile) const {
    const auto write = [](const std::string& name, auto writeTo) {
      FILE* out = std::fopen(name.c_str(), "w");
      writeTo(out);
      // Closing writes out the buffer, so the file is complete before a server loads it.
      std::fclose(out);
    };
    write(file, [this](FILE* out) { PEM_write_X509(out, certificate.get()); });
    write(keyFile,
          [this](FILE* out) { PEM_write_PrivateKey(out, key.get(), nullptr, nullptr, 0, nullptr, nullptr); });
  }

 private:
  void Extend(int kind, const std::string& value) {
    auto* extension = X509V3_EXT_conf_nid(nullptr, nullptr, kind, value.c_str());
    // -1 appends the extension. The certificate keeps a copy, so the original must be freed here.
    X509_add_ext(certificate.get(), extension, -1);
    X509_EXTENSION_free(extension);
  }
};

}  // namespace

/// A server that cannot prove its name must not receive the token.
TEST(Tls, OnlyAVerifiedServerReceivesData) {
  const Folder folder;
  const std::string file = folder.path / "server.pem", keyFile = folder.path / "server.key";
  // Both sign in the same way, but only the certificate of `authority` is given to the client.
  const Identity authority("Test authority", 100, nullptr), stranger("Somebody", 100, nullptr);
  authority.Write(folder.path / "authority.pem", folder.path / "authority.key");

  struct Case {
    const char *description, *name;
    int days;  // until the certificate expires; below 0: it has expired
    const Identity* signer;
    bool isTrusted;
  };
  // Each refused case differs from the right one in a single point, so a failure shows which check
  // is missing.
  for (const auto& test : {Case{"right", "pool.test", 10, &authority, true},
                           Case{"wrong name", "other.test", 10, &authority, false},
                           Case{"unknown authority", "pool.test", 10, &stranger, false},
                           Case{"expired", "pool.test", -1, &authority, false}}) {
    SCOPED_TRACE(test.description);
    Identity(test.name, test.days, test.signer).Write(file, keyFile);
    ServerSocket server(/*port=*/0, ServerSocket::Certificate{file, keyFile});
    int received = 0;
    server.onFrame = [&](int, int64_t, const std::string&) { ++received; };
    std::thread thread([&] { server.Run(); });

    // Leads every host name to this computer, so "play.example" needs no real lookup.
    NetSocketMgr::setup = {.resolve = [](auto&) { return std::vector<std::string>{"127.0.0.1"}; },
                           .authorities = folder.path / "authority.pem"};
    NetSocketMgr client;
    // Handed over before the connection exists, so a client that sent data without waiting for the
    // verification would be noticed.
    client.Send(PackRequest(/*api=*/1, /*transaction_id=*/0, "a token"));
    // The certificate must contain the name `dns`, not `host`.
    client.Connect({.host = "play.example", .port = server.Port(), .ssl = true, .dns = "pool.test"});
    const auto waitUntil = [](auto condition) {
      const auto deadline = std::chrono::steady_clock::now() + std::chrono::minutes(3);
      while (!condition() && std::chrono::steady_clock::now() < deadline) std::this_thread::yield();
    };
    std::optional<NetSocketMgr::Outcome> outcome;
    // Stores the outcome within the condition, so the value that ends the waiting is the one
    // checked below.
    waitUntil([&] { return (outcome = client.TakeOutcome()).has_value(); });
    EXPECT_TRUE(outcome) << "the attempt to connect has no outcome after three minutes";
    EXPECT_EQ(outcome && outcome->connected, test.isTrusted);
    const auto receivedCount = [&] {
      int result = 0;
      // Reads the count through the server, because `onFrame` changes it while the other thread
      // runs.
      server.InvokeAndWait([&] { result = received; });
      return result;
    };
    // The frame may arrive later than the outcome.
    if (test.isTrusted) waitUntil([&] { return receivedCount() > 0; });
    EXPECT_EQ(receivedCount(), int(test.isTrusted));
    client.Stop();
    server.Stop();
    // A thread must be joined before its destructor runs, or the program is terminated.
    thread.join();
  }
  // The setup is static and would otherwise redirect the connections of later tests in this
  // process.
  NetSocketMgr::setup = {};
}
