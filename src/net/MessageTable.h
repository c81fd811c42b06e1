#pragma once
#include <functional>
#include <map>
#include <vector>

#include "engine/base/Ref.h"
#include "net/NetMessage.h"
#include "proto/CodeOf.h"

/// The scene in which a handler is called. Any: in every scene.
enum class NetScene { Any, Loading, Menu, Play };

/// The handlers of the server's messages. For each message, the handlers for any scene are called first, in
/// order of registration, then the handlers for the current scene. If one of the first handlers changes the
/// scene, the handlers for the new scene are called.
///   messages.On<CCUpgradeCueResponse>(*this, [this](auto& answer) { ... });
/// A message without a handler is dropped.
class MessageTable {
 public:
  /// Calls `handler` for each message of this type, until `owner` is destroyed.
  template <class M>
  void On(const Alive& owner, std::function<void(const M&)> handler, NetScene scene = NetScene::Any) {
    On<M>(CodeOf<M>, owner, std::move(handler), scene);
  }
  /// Also passes the request that the message answers, or null, see NetMessage::answeredRequest.
  ///   messages.On<CCSearchPlayersResponse, CCSearchPlayersRequest>(
  ///       *this, [this](auto& answer, auto* request) { ... });
  template <class M, class Request>
  void On(const Alive& owner, std::function<void(const M&, const Request*)> handler) {
    On(CodeOf<M>, owner, [handler = std::move(handler)](const NetMessage& message) {
      const auto& answered = message.answeredRequest;
      const auto request =
          answered && answered->api == CodeOf<Request> ? Decode<Request>(answered->body) : nullptr;
      handler(message.As<M>(), request.get());
    });
  }
  /// For a message type that has several codes: handles only the messages with the code `api`.
  template <class M>
  void On(int api, const Alive& owner, std::function<void(const M&)> handler,
          NetScene scene = NetScene::Any) {
    On(
        api, owner, [handler = std::move(handler)](const NetMessage& message) { handler(message.As<M>()); },
        scene);
  }
  /// For handlers that store the body or don't read it. `api` is the message's CodeOf<M>.
  void On(int api, const Alive& owner, std::function<void(const NetMessage&)> handler,
          NetScene scene = NetScene::Any);

  void Handle(const NetMessage& message);
  /// Handles `content` as if the server had sent it. For tests and sample data.
  template <class M>
  void Simulate(const M& content) {
    NetMessage message;
    message.api = CodeOf<M>;
    message.content = content.SerializeAsString();
    Handle(message);
  }

  NetScene Scene() const { return scene_; }
  void SetScene(NetScene scene) { scene_ = scene; }

 private:
  struct Handler {
    std::shared_ptr<bool> isOwnerAlive;
    NetScene scene;
    std::function<void(const NetMessage&)> call;
  };
  using Handlers = std::vector<std::shared_ptr<Handler>>;

  /// Returns false if a handler couldn't read the message. Then the other handlers aren't called.
  static bool Call(const Handlers& handlers, NetScene scene, const NetMessage& message);

  std::map<int, Handlers> handlers_;
  NetScene scene_ = NetScene::Any;
};
