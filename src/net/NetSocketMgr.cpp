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
constexpr size_t kMostWaiting = 4 << 20;  // limit for messages that wait for the game, bytes
class Connection;

size_t SizeOf(const NetMessage& message) { return sizeof message + message.content.size(); }
}  // namespace

struct NetSocketMgr::Line {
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
  int hungUp = 0;  ///< messages from this attempt and older attempts are dropped
  ConCurrentQueue<Outcome> outcomes;
  std::atomic<int> attempt = 0, connected = 0;  // the newest attempt, and that of the open connection
  std::atomic<size_t> waiting = 0;              // bytes in `received`
  std::atomic<bool> resting = false;            // reading pauses until the game has caught up

  asio::io_context io{1};
  asio::executor_work_guard<asio::io_context::executor_type> work{io.get_executor()};
  std::thread thread;

  // Used by the thread only.
  std::shared_ptr<Connection> current;
  std::map<std::string, Addresses> known;  // addresses by host

  void Replace(std::shared_ptr<Connection> next);
};

namespace {

/// One attempt to connect, and then its connection. Everything runs on the thread of `Line`.
class Connection : public std::enable_shared_from_this<Connection> {
 public:
  using Line = NetSocketMgr::Line;

  Connection(Line& line, int attempt, NetSocketMgr::Target target)
      : line_(line), attempt_(attempt), target_(std::move(target)) {}

  void Start(unsigned chance) {
    chance_ = chance;
    Error error;
    const auto address = asio::ip::make_address(target_.host, error);
    if (!error) {
      target_.ssl = false;
      return ConnectTo({address});
    }
    if (const auto known = line_.known.find(target_.host); known != line_.known.end())
      return ConnectTo(known->second);
    if (NetSocketMgr::setup.resolve) {
      Addresses addresses;
      for (const auto& text : NetSocketMgr::setup.resolve(target_.host)) {
        const auto address = asio::ip::make_address(text, error);
        if (!error) addresses.push_back(address);
      }
      return ConnectTo(addresses);
    }
    resolver_.async_resolve(target_.host, "", [self = shared_from_this()](Error error, auto results) {
      if (error) return self->Lose("no address for " + self->target_.host, error);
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
    closed_ = true;
    Error ignored;
    resolver_.cancel();
    socket_.close(ignored);
  }

  /// Continues to read after a pause.
  void Wake() {
    if (std::exchange(resting_, false) && !closed_) Read();
  }

  /// Writes the first frame of the queue, then the next, until the queue is empty.
  void Write() {
    if (!open_ || closed_ || writing_) return;
    auto frame = line_.toSend.Peek();
    for (; frame && frame->attempt && frame->attempt != attempt_; frame = line_.toSend.Peek())
      line_.toSend.Dequeue();
    if (!frame) return;
    writing_ = true;
    frame_ = std::move(frame->bytes);
    const auto written = [self = shared_from_this()](Error error, size_t) {
      self->writing_ = false;
      if (error) return self->Lose("cannot write", error);
      self->line_.toSend.Dequeue();
      self->Write();
    };
    if (tls_)
      asio::async_write(*tls_, asio::buffer(frame_), written);
    else
      asio::async_write(socket_, asio::buffer(frame_), written);
  }

 private:
  void ConnectTo(Addresses addresses) {
    if (addresses.empty()) return Lose("no address for " + target_.host, {});
    line_.known[target_.host] = addresses;
    // A random address first, to spread the players over the servers
    std::rotate(addresses.begin(), addresses.begin() + chance_ % addresses.size(), addresses.end());
    std::vector<tcp::endpoint> endpoints;
    for (const auto& address : addresses) endpoints.emplace_back(address, uint16_t(target_.port));
    asio::async_connect(socket_, endpoints, [self = shared_from_this()](Error error, const tcp::endpoint&) {
      if (error) {
        self->line_.known.erase(self->target_.host);
        return self->Lose("cannot connect", error);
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
    if (error) return Lose("no certificate authorities", error);
    const auto& name = target_.dns.empty() ? target_.host : target_.dns;
    tls_.emplace(socket_, context_);
    tls_->set_verify_mode(asio::ssl::verify_peer);
    tls_->set_verify_callback(asio::ssl::host_name_verification(name));
    SSL_set_tlsext_host_name(tls_->native_handle(), name.c_str());
    tls_->async_handshake(asio::ssl::stream_base::client, [self = shared_from_this()](Error error) {
      if (error) return self->Lose("cannot encrypt", error);
      self->Open();
    });
  }

  void Open() {
    if (closed_) return;
    open_ = true;
    line_.connected = attempt_;
    line_.outcomes.Enqueue({attempt_, true});
    Debuger::Log(kTag, "connected");
    Read();
    Write();
  }

  void Read() {
    const auto came = [self = shared_from_this()](Error error, size_t size) {
      if (error) return self->Lose("the server is gone", error);
      const bool sane = self->reader_.Read({self->buffer_.data(), size}, [&](NetMessage message) {
        self->line_.waiting += SizeOf(message);
        self->line_.received.Enqueue({std::move(message), self->attempt_});
      });
      if (!sane) return self->Lose("the server sends no frames", {});
      if (self->line_.waiting < kMostWaiting) return self->Read();
      self->line_.resting = self->resting_ = true;  // the server has to wait too
    };
    if (tls_)
      tls_->async_read_some(asio::buffer(buffer_), came);
    else
      socket_.async_read_some(asio::buffer(buffer_), came);
  }

  void Lose(const std::string& what, Error error) {
    if (closed_) return;
    Debuger::LogWarning(kTag, what + (error ? ": " + error.message() : ""));
    Close();
    if (open_)
      line_.connected = 0;
    else
      line_.outcomes.Enqueue({attempt_, false});
  }

  Line& line_;
  const int attempt_;
  NetSocketMgr::Target target_;
  tcp::socket socket_{line_.io};
  asio::ssl::context context_{asio::ssl::context::tls_client};
  std::optional<asio::ssl::stream<tcp::socket&>> tls_;
  tcp::resolver resolver_{line_.io};
  unsigned chance_ = 0;
  bool open_ = false, closed_ = false, writing_ = false, resting_ = false;
  std::string frame_;  // the frame that is being written
  FrameReader reader_;
  std::array<char, 1 << 16> buffer_;
};

}  // namespace

void NetSocketMgr::Line::Replace(std::shared_ptr<Connection> next) {
  if (current) current->Close();
  current = std::move(next);
}

NetSocketMgr::NetSocketMgr() : line_(std::make_shared<Line>()) {}
NetSocketMgr::~NetSocketMgr() { Stop(); }

int NetSocketMgr::Connect(Target target) {
  if (!line_->thread.joinable()) {
    line_->thread = std::thread([&line = *line_] {
      while (!tryCall(kTag, [&] { line.io.run(); })) {
      }
    });
  }
  const int attempt = ++line_->attempt;
  const auto chance = unsigned(::randomNumbers().range(0, 1 << 30));
  asio::post(line_->io, [&line = *line_, attempt, chance, target = std::move(target)] {
    if (attempt != line.attempt) return;
    line.Replace(std::make_shared<Connection>(line, attempt, target));
    line.current->Start(chance);
  });
  return attempt;
}

void NetSocketMgr::Close() {
  line_->hungUp = line_->attempt++;
  asio::post(line_->io, [&line = *line_] { line.Replace(nullptr); });
}

void NetSocketMgr::Stop() {
  if (!line_->thread.joinable()) return;
  Close();
  line_->io.stop();
  line_->thread.join();
  line_->io.restart();  // ready for a later Connect, which then also runs the Close above
}

std::optional<NetSocketMgr::Outcome> NetSocketMgr::TakeOutcome() { return line_->outcomes.Dequeue(); }

bool NetSocketMgr::Connected() const { return line_->connected != 0 && line_->connected == line_->attempt; }

void NetSocketMgr::Send(std::string frame, bool nowOrNever) {
  line_->toSend.Enqueue({std::move(frame), nowOrNever ? line_->attempt.load() : 0});
  if (!line_->thread.joinable()) return;
  asio::post(line_->io, [&line = *line_] {
    if (line.current) line.current->Write();
  });
}

std::optional<NetMessage> NetSocketMgr::OnMessage() {
  auto next = line_->received.Dequeue();
  for (; next; next = line_->received.Dequeue()) {
    line_->waiting -= SizeOf(next->message);
    if (next->attempt > line_->hungUp) break;
  }
  if (line_->waiting < kMostWaiting / 2 && line_->resting.exchange(false))
    asio::post(line_->io, [&line = *line_] {
      if (line.current) line.current->Wake();
    });
  return next ? std::optional(std::move(next->message)) : std::nullopt;
}
