#pragma once
#include <functional>
#include <map>
#include <vector>

#include "engine/base/Ref.h"
#include "net/NetMessage.h"
#include "proto/CodeOf.h"

/// Where a handler is wanted.
enum class NetScene { Any, Loading, Menu, Play };

/// Who takes which message. For each message first the handlers for any scene are called, in order of
/// registration, then those of the scene that is current by then: a handler may change it.
///   messages.On<CCUpgradeCueResponse>(*this, [this](auto& answer) { ... });
/// A message that nobody takes is dropped unread.
class MessageTable {
 public:
  /// Ends with its owner.
  template <class M>
  void On(const Alive& owner, std::function<void(const M&)> handler, NetScene scene = NetScene::Any) {
    On<M>(CodeOf<M>, owner, std::move(handler), scene);
  }
  /// With the request that it answers; null when nobody knows, as when the server speaks unasked.
  ///   messages.On<CCSearchPlayersResponse, CCSearchPlayersRequest>(
  ///       *this, [this](auto& answer, auto* asked) { ... });
  template <class M, class Q>
  void On(const Alive& owner, std::function<void(const M&, const Q*)> handler) {
    On(CodeOf<M>, owner, [handler = std::move(handler)](const NetMessage& message) {
      const auto& question = message.question;
      const auto asked = question && question->api == CodeOf<Q> ? Decode<Q>(question->body) : nullptr;
      handler(message.As<M>(), asked.get());
    });
  }
  /// For a message that comes with several codes.
  template <class M>
  void On(int api, const Alive& owner, std::function<void(const M&)> handler,
          NetScene scene = NetScene::Any) {
    On(
        api, owner, [handler = std::move(handler)](const NetMessage& message) { handler(message.As<M>()); },
        scene);
  }
  /// For bodies that are to be kept or not read; CodeOf<M> names the message.
  void On(int api, const Alive& owner, std::function<void(const NetMessage&)> handler,
          NetScene scene = NetScene::Any);

  void Handle(const NetMessage& message);
  /// As if the server had sent it: for samples.
  template <class M>
  void Hear(const M& content) {
    NetMessage message;
    message.api = CodeOf<M>;
    message.content = content.SerializeAsString();
    Handle(message);
  }

  NetScene Scene() const { return scene_; }
  void SetScene(NetScene scene) { scene_ = scene; }

 private:
  struct Handler {
    std::shared_ptr<bool> owner;
    NetScene scene;
    std::function<void(const NetMessage&)> call;
  };
  using Handlers = std::vector<std::shared_ptr<Handler>>;

  /// False when the message proved unreadable.
  static bool Call(const Handlers& handlers, NetScene scene, const NetMessage& message);

  std::map<int, Handlers> handlers_;
  NetScene scene_ = NetScene::Any;
};
