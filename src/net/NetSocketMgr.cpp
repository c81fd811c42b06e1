#include "net/NetSocketMgr.h"

#include <array>
#include <asio.hpp>
#include <asio/ssl.hpp>
#include <atomic>
#include <map>
#include <thread>

#include "core/log/Debuger.h"
#include "engine/base/Random.h"
#include "net/ConCurrentQueue.h"
#include "net/Frame.h"

using asio::ip::tcp;
using Error = std::error_code;
using Addresses = std::vector<asio::ip::address>;

namespace {
constexpr auto kTag = "NetSocketMgr";
// When the messages that the game hasn't read yet exceed this size, the thread stops reading from the socket.
constexpr size_t kMaxReceivedBytes = 4 << 20;
class Connection;

size_t SizeOf(const NetMessage& message) { return sizeof message + message.content.size(); }
}  // namespace

struct NetSocketMgr::SharedState {
  struct Frame {
    std::string bytes;
    int attempt;  ///< the only attempt whose connection may send it; 0: any
  };
  struct Received {
    NetMessage message;
    int attempt;  ///< the attempt whose connection received it
  };
  ConCurrentQueue<Frame> toSend;
  ConCurrentQueue<Received> received;
  // Used only by the caller: `OnMessage` drops the messages from this attempt and older attempts.
  int lastClosedAttempt = 0;
  ConCurrentQueue<Outcome> outcomes;
  std::atomic<int> newestAttempt = 0;
  std::atomic<int> connectedAttempt = 0;      // attempt of the open connection; 0: not connected
  std::atomic<size_t> receivedBytes = 0;      // size of the messages in `received`
  std::atomic<bool> isReadingPaused = false;  // too many messages wait for the game

  asio::io_context io{1};
  // Without this, the thread would end as soon as it has nothing to do.
  asio::executor_work_guard<asio::io_context::executor_type> keepRunning{io.get_executor()};
  std::thread thread;

  // Used only by the thread.
  std::shared_ptr<Connection> connection;
  bool isWriting = false;                           // also while the write of a closed connection ends
  std::map<std::string, Addresses> knownAddresses;  // addresses by host

  void ReplaceConnection(std::shared_ptr<Connection> next);
};

namespace {

/// One attempt to connect, and then its connection. Everything here runs on the socket's thread.
class Connection : public std::enable_shared_from_this<Connection> {
 public:
  using SharedState = NetSocketMgr::SharedState;

  Connection(SharedState& state, int attempt, NetSocketMgr::Target target)
      : state_(state), attempt_(attempt), target_(std::move(target)) {}

  /// Looks up the host and connects. `randomNumber` selects the first address to try.
  void Start(unsigned randomNumber) {
    randomNumber_ = randomNumber;
    Error error;
    const auto address = asio::ip::make_address(target_.host, error);
    if (!error) {
      target_.ssl = false;  // connections to a numeric address are not encrypted
      return ConnectTo({address});
    }
    const auto known = state_.knownAddresses.find(target_.host);
    if (known != state_.knownAddresses.end()) return ConnectTo(known->second);
    if (NetSocketMgr::setup.resolve) {
      Addresses addresses;
      for (const auto& text : NetSocketMgr::setup.resolve(target_.host)) {
        const auto address = asio::ip::make_address(text, error);
        if (!error) addresses.push_back(address);
      }
      return ConnectTo(addresses);
    }
    resolver_.async_resolve(target_.host, "", [self = shared_from_this()](Error error, auto results) {
      if (error) return self->Fail("no address for " + self->target_.host, error);
      Addresses addresses;
      for (const auto& result : results) {
        const auto address = result.endpoint().address();
        if (std::find(addresses.begin(), addresses.end(), address) == addresses.end())
          addresses.push_back(address);
      }
      self->ConnectTo(addresses);
    });
  }

  void Close() {
    isClosed_ = true;
    Error ignored;
    resolver_.cancel();
    socket_.close(ignored);
  }

  /// Continues to read after a pause.
  void ResumeReading() {
    if (std::exchange(isPaused_, false) && !isClosed_) Read();
  }

  /// Writes the first frame of the queue, then the next, until the queue is empty.
  void Write() {
    if (!isOpen_ || isClosed_ || state_.isWriting) return;
    // Skip frames that only an earlier connection was allowed to send.
    auto frame = state_.toSend.Peek();
    for (; frame && frame->attempt && frame->attempt != attempt_; frame = state_.toSend.Peek())
      state_.toSend.Dequeue();
    if (!frame) return;
    state_.isWriting = true;
    // `frame` is a copy. The queue keeps the frame until it is written, for the next connection.
    frame_ = std::move(frame->bytes);
    const auto onWritten = [self = shared_from_this()](Error error, size_t) {
      self->state_.isWriting = false;
      if (error)
        self->Fail("cannot write", error);
      else
        self->state_.toSend.Dequeue();
      if (self->state_.connection) self->state_.connection->Write();
    };
    if (tls_)
      asio::async_write(*tls_, asio::buffer(frame_), onWritten);
    else
      asio::async_write(socket_, asio::buffer(frame_), onWritten);
  }

 private:
  void ConnectTo(Addresses addresses) {
    if (addresses.empty()) return Fail("no address for " + target_.host, {});
    state_.knownAddresses[target_.host] = addresses;
    // Try a random address first, to spread the players over the servers.
    std::rotate(addresses.begin(), addresses.begin() + randomNumber_ % addresses.size(), addresses.end());
    std::vector<tcp::endpoint> endpoints;
    for (const auto& address : addresses) endpoints.emplace_back(address, uint16_t(target_.port));
    asio::async_connect(socket_, endpoints, [self = shared_from_this()](Error error, const tcp::endpoint&) {
      if (error) {
        self->state_.knownAddresses.erase(self->target_.host);
        return self->Fail("cannot connect", error);
      }
      self->socket_.set_option(tcp::no_delay(true));
      if (self->target_.ssl)
        self->Encrypt();
      else
        self->Open();
    });
  }

  /// Encrypts the connection. Without a certificate for the right name from a trusted authority, nothing is
  /// sent.
  void Encrypt() {
    Error error;
    if (NetSocketMgr::setup.authorities.empty())
      context_.set_default_verify_paths(error);
    else
      context_.load_verify_file(NetSocketMgr::setup.authorities, error);
    if (error) return Fail("no certificate authorities", error);
    const auto& name = target_.dns.empty() ? target_.host : target_.dns;
    tls_.emplace(socket_, context_);
    tls_->set_verify_mode(asio::ssl::verify_peer);
    tls_->set_verify_callback(asio::ssl::host_name_verification(name));
    SSL_set_tlsext_host_name(tls_->native_handle(), name.c_str());
    tls_->async_handshake(asio::ssl::stream_base::client, [self = shared_from_this()](Error error) {
      if (error) return self->Fail("cannot encrypt", error);
      self->Open();
    });
  }

  void Open() {
    if (isClosed_) return;
    isOpen_ = true;
    state_.connectedAttempt = attempt_;
    state_.outcomes.Enqueue({attempt_, true});
    Debuger::Log(kTag, "connected");
    Read();
    Write();
  }

  void Read() {
    const auto onRead = [self = shared_from_this()](Error error, size_t size) {
      if (error) return self->Fail("the server has closed the connection", error);
      const bool isValid = self->reader_.Read({self->buffer_.data(), size}, [&](NetMessage message) {
        self->state_.receivedBytes += SizeOf(message);
        self->state_.received.Enqueue({std::move(message), self->attempt_});
      });
      if (!isValid) return self->Fail("the server sends no valid frames", {});
      if (self->state_.receivedBytes < kMaxReceivedBytes) return self->Read();
      // Without another `Read`, the buffers of the socket fill up, and the server can't send more.
      // `OnMessage` ends the pause.
      self->state_.isReadingPaused = self->isPaused_ = true;
    };
    if (tls_)
      tls_->async_read_some(asio::buffer(buffer_), onRead);
    else
      socket_.async_read_some(asio::buffer(buffer_), onRead);
  }

  void Fail(const std::string& reason, Error error) {
    if (isClosed_) return;
    Debuger::LogWarning(kTag, reason + (error ? ": " + error.message() : ""));
    Close();
    if (isOpen_)
      state_.connectedAttempt = 0;
    else
      state_.outcomes.Enqueue({attempt_, false});
  }

  SharedState& state_;
  const int attempt_;
  NetSocketMgr::Target target_;
  tcp::socket socket_{state_.io};
  asio::ssl::context context_{asio::ssl::context::tls_client};
  std::optional<asio::ssl::stream<tcp::socket&>> tls_;
  tcp::resolver resolver_{state_.io};
  unsigned randomNumber_ = 0;
  bool isOpen_ = false, isClosed_ = false, isPaused_ = false;
  std::string frame_;  // the frame that is being written
  FrameReader reader_;
  std::array<char, 1 << 16> buffer_;
};

}  // namespace

void NetSocketMgr::SharedState::ReplaceConnection(std::shared_ptr<Connection> next) {
  if (connection) connection->Close();
  connection = std::move(next);
}

NetSocketMgr::NetSocketMgr() : state_(std::make_shared<SharedState>()) {}
NetSocketMgr::~NetSocketMgr() { Stop(); }

int NetSocketMgr::Connect(Target target) {
  if (!state_->thread.joinable()) {
    state_->thread = std::thread([&state = *state_] {
      // An exception ends run(): log it and continue.
      while (!tryCall(kTag, [&] { state.io.run(); })) {
      }
    });
  }
  const int attempt = ++state_->newestAttempt;
  const auto randomNumber = unsigned(randomNumbers().range(0, 1 << 30));
  asio::post(state_->io, [&state = *state_, attempt, randomNumber, target = std::move(target)] {
    if (attempt != state.newestAttempt) return;
    state.ReplaceConnection(std::make_shared<Connection>(state, attempt, target));
    state.connection->Start(randomNumber);
  });
  return attempt;
}

void NetSocketMgr::Close() {
  // The new number also cancels an attempt that the thread hasn't started yet.
  state_->lastClosedAttempt = state_->newestAttempt++;
  asio::post(state_->io, [&state = *state_] { state.ReplaceConnection(nullptr); });
}

void NetSocketMgr::Stop() {
  if (!state_->thread.joinable()) return;
  Close();
  state_->io.stop();
  state_->thread.join();
  state_->io.restart();  // ready for a later Connect, which then also runs the Close above
}

std::optional<NetSocketMgr::Outcome> NetSocketMgr::TakeOutcome() { return state_->outcomes.Dequeue(); }

bool NetSocketMgr::Connected() const {
  return state_->connectedAttempt != 0 && state_->connectedAttempt == state_->newestAttempt;
}

void NetSocketMgr::Send(std::string frame, bool onlyThisConnection) {
  state_->toSend.Enqueue({std::move(frame), onlyThisConnection ? state_->newestAttempt.load() : 0});
  if (!state_->thread.joinable()) return;
  asio::post(state_->io, [&state = *state_] {
    if (state.connection) state.connection->Write();
  });
}

std::optional<NetMessage> NetSocketMgr::OnMessage() {
  auto next = state_->received.Dequeue();
  for (; next; next = state_->received.Dequeue()) {
    state_->receivedBytes -= SizeOf(next->message);
    if (next->attempt > state_->lastClosedAttempt) break;
  }
  if (state_->receivedBytes < kMaxReceivedBytes / 2 && state_->isReadingPaused.exchange(false))
    asio::post(state_->io, [&state = *state_] {
      if (state.connection) state.connection->ResumeReading();
    });
  return next ? std::optional(std::move(next->message)) : std::nullopt;
}
