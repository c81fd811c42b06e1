/*
 * Carries messages between games and the server's callbacks over local TCP, with or without TLS.
 * `Accept` starts one `Serve` coroutine per connection, which cuts the byte stream into frames and
 * hands them to `onFrame` and then `onMessage`. In the other direction, `Send` encodes a message
 * and queues the frame until its send time. All of this runs inside `Run`, on one thread, so the
 * state has no locks; other threads enter through `InvokeAndWait`.
 */
#include "server/net/ServerSocket.h"

#include <google/protobuf/message.h>
#include <google/protobuf/text_format.h>

#include <future>
#include <vector>

#include "proto/Codec.h"

using asio::ip::tcp;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

namespace {

// A network frame from a game consists of length, code, time and message. A frame to a game has no time. The
// length counts the bytes that follow it.
constexpr int kLengthBytes = 4, kCodeBytes = 4, kTimeBytes = 8;
constexpr int64_t kMaxLength = 1 << 20;

// Reads a number with its highest byte first: 0, 0, 1, 2 gives 258. The cast to `uint8_t` matters
// where `char` is signed, because a byte such as 0xFF would otherwise set all higher bits. Four
// bytes never give a negative result.
int64_t ReadNumber(const char* bytes, int size) {
  uint64_t number = 0;
  for (int i = 0; i < size; ++i) number = number << 8 | uint8_t(bytes[i]);
  return int64_t(number);
}

std::string WriteNumber(uint32_t number) {
  return {char(number >> 24), char(number >> 16), char(number >> 8), char(number)};
}

std::string ValueText(const Message& message, const FieldDescriptor* field) {
  std::string text;
  google::protobuf::TextFormat::PrintFieldValueToString(message, field, /*index=*/-1, &text);
  return text;
}

/// Removes all optional fields that have their default value. A server may leave them out. This server always
/// does, so that the game can't rely on them.
void ClearDefaults(Message& message) {
  const auto* reflection = message.GetReflection();
  const Message& empty = *reflection->GetMessageFactory()->GetPrototype(message.GetDescriptor());
  std::vector<const FieldDescriptor*> written;
  reflection->ListFields(message, &written);
  // The fields were listed beforehand because the loop clears some of them. Messages inside are
  // cleaned but stay present even when they end up empty, since their presence can have a meaning.
  // Required fields and repeated plain values are kept as well.
  for (const auto* field : written) {
    const bool isMessage = field->cpp_type() == FieldDescriptor::CPPTYPE_MESSAGE;
    if (isMessage && field->is_repeated())
      for (int i = 0; i < reflection->FieldSize(message, field); ++i)
        ClearDefaults(*reflection->MutableRepeatedMessage(&message, field, i));
    else if (isMessage)
      ClearDefaults(*reflection->MutableMessage(&message, field));
    else if (field->is_optional() && ValueText(message, field) == ValueText(empty, field))
      reflection->ClearField(&message, field);
  }
}

}  // namespace

ServerSocket::ServerSocket(uint16_t port, std::optional<Certificate> certificate)
    : acceptor_(io_, {asio::ip::address_v4::loopback(), port}) {
  if (certificate) {
    tls_.emplace(asio::ssl::context::tls_server);
    tls_->use_certificate_chain_file(certificate->file);
    tls_->use_private_key_file(certificate->keyFile, asio::ssl::context::pem);
  }
  // Accepting begins only when `Run` is called, so the callbacks can still be set after
  // construction.
  asio::co_spawn(io_, Accept(), asio::detached);
}

void ServerSocket::Run() { io_.run(); }
void ServerSocket::Stop() { io_.stop(); }
void ServerSocket::StopAtSignal() {
  signals_.add(SIGTERM);
  signals_.add(SIGINT);
  signals_.async_wait([this](std::error_code, int) { Stop(); });
}

asio::awaitable<void> ServerSocket::Accept() {
  for (;;) {
    auto socket = co_await acceptor_.async_accept(asio::use_awaitable);
    if (isOffline_) continue;  // closes the socket
    auto client = std::shared_ptr<Connection>(new Connection(*this, std::move(socket)));
    clients_.insert(client);
    // Runs however `Serve` ends, and drops its exception. The client leaves the set first, so
    // `onDisconnected` no longer finds it in `Clients`; the captured pointer keeps it alive during
    // the call.
    asio::co_spawn(io_, Serve(client), [this, client](std::exception_ptr) {
      clients_.erase(client);
      onDisconnected(*client);
    });
  }
}

/// Reads the frames of a connection until it ends, which usually throws. An invalid length also ends the
/// connection.
asio::awaitable<void> ServerSocket::Serve(std::shared_ptr<Connection> client) {
  if (tls_) {
    client->tls_.emplace(client->socket_, *tls_);
    co_await client->tls_->async_handshake(asio::ssl::stream_base::server, asio::use_awaitable);
  }
  const auto read = [&](void* target, size_t size) {
    const auto buffer = asio::buffer(target, size);
    return client->tls_ ? asio::async_read(*client->tls_, buffer, asio::use_awaitable)
                        : asio::async_read(client->socket_, buffer, asio::use_awaitable);
  };
  for (;;) {
    char head[kLengthBytes + kCodeBytes + kTimeBytes];
    co_await read(head, sizeof head);
    const int64_t length = ReadNumber(head, kLengthBytes), code = ReadNumber(head + kLengthBytes, kCodeBytes),
                  time = ReadNumber(head + kLengthBytes + kCodeBytes, kTimeBytes);
    // The length includes code and time, so 20 means a body of 8 bytes. Less than 12 gives a
    // negative size, which is refused before anything is allocated.
    const int64_t bodyBytes = length - kCodeBytes - kTimeBytes;
    if (bodyBytes < 0 || length > kMaxLength) co_return;
    std::string body(size_t(bodyBytes), 0);
    co_await read(body.data(), body.size());
    client->lastReceived_ = Clock::now();
    client->lastMessageTime = time;
    onFrame(int(code), time, body);
    onMessage(*client, int(code), body);
  }
}

void ServerSocket::CloseConnections() {
  for (const auto& client : std::set(clients_)) client->Close();
}

void ServerSocket::SetOffline(bool offline) {
  isOffline_ = offline;
  if (offline) CloseConnections();
}

void ServerSocket::StartTimer(double seconds) {
  timer_.expires_after(std::chrono::microseconds(int64_t(seconds * 1e6)));
  // `replaced` is set when a new call of `StartTimer` has cancelled this wait.
  timer_.async_wait([this](std::error_code replaced) {
    if (!replaced) onTimer();
  });
}

void ServerSocket::InvokeAndWait(const std::function<void()>& call) {
  // The task passes an exception from the call on to the waiting thread. `Run` must be active on
  // another thread: called on the server's own thread, this would wait for itself forever.
  std::packaged_task<void()> task(call);
  asio::post(io_, [&] { task(); });
  task.get_future().get();
}

void ServerSocket::Connection::Send(int code, const Message& message) {
  const std::unique_ptr<Message> sent(message.New());
  sent->CopyFrom(message);
  // Works on the copy, as the caller's message must stay unchanged. It comes before encoding and
  // `onSend`, so that both see the same reduced message.
  ClearDefaults(*sent);
  const auto body = Encode(*sent);
  if (!body) return;
  server_.onSend(code, *sent);
  const std::string frame =
      WriteNumber(uint32_t(kCodeBytes + body->size())) + WriteNumber(uint32_t(code)) + *body;
  // A message with an earlier send time overtakes those already waiting. One that is due now
  // leaves at once, within this call.
  unsentFrames_.emplace(server_.sendTime(code), frame);
  SendDueFrames();
}

void ServerSocket::Connection::SendDueFrames() {
  for (; !unsentFrames_.empty() && unsentFrames_.begin()->first <= Clock::now();
       unsentFrames_.erase(unsentFrames_.begin()))
    SendBytes(unsentFrames_.begin()->second);
  if (unsentFrames_.empty()) return;
  // Setting the time cancels the previous wait, so one wait at most is pending for the earliest
  // frame. `self` keeps the connection alive until then.
  sendTimer_.expires_at(unsentFrames_.begin()->first);
  sendTimer_.async_wait([this, self = shared_from_this()](std::error_code replaced) {
    if (!replaced) SendDueFrames();
  });
}

void ServerSocket::Connection::SendBytes(const std::string& bytes) {
  std::error_code ignored;  // if the connection is lost, `Serve` ends, too
  if (tls_)
    asio::write(*tls_, asio::buffer(bytes), ignored);
  else
    asio::write(socket_, asio::buffer(bytes), ignored);
}

void ServerSocket::Connection::Close() {
  std::error_code ignored;
  // The pending read in `Serve` then fails, and that ends the coroutine. So `onDisconnected`
  // follows later from the event loop, not within this call.
  socket_.close(ignored);
}

double ServerSocket::Connection::SecondsSinceLastMessage() const {
  return std::chrono::duration<double>(Clock::now() - lastReceived_).count();
}
