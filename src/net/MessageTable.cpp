/*
 * Stores handlers by message code and calls those whose owner is alive and whose scene matches.
 * Handle makes up to two passes through Call, and an unreadable message ends both.
 */
#include "net/MessageTable.h"

#include "engine/base/Log.h"

void MessageTable::On(int api, const Alive& owner, std::function<void(const NetMessage&)> handler,
                      NetScene scene) {
  auto& handlers = handlers_[api];
  // Handlers of destroyed owners stay in the list, uncalled, until the next registration for the
  // same code.
  std::erase_if(handlers, [](auto& old) { return !*old->isOwnerAlive; });
  handlers.push_back(std::make_shared<Handler>(Handler{owner.aliveFlag(), scene, std::move(handler)}));
}

void MessageTable::Handle(const NetMessage& message) {
  const auto found = handlers_.find(message.api);
  if (found == handlers_.end()) return;
  const Handlers handlers = found->second;  // a copy: handlers may add and remove others
  // scene_ is read after the first pass. If it is Any, a second pass would call the same handlers
  // twice.
  if (Call(handlers, NetScene::Any, message) && scene_ != NetScene::Any) Call(handlers, scene_, message);
}

bool MessageTable::Call(const Handlers& handlers, NetScene scene, const NetMessage& message) {
  const std::string source = "message " + std::to_string(message.api);
  bool isReadable = true;
  for (auto& handler : handlers) {
    // Checked right before each call, because an earlier handler may have destroyed this owner.
    if (!isReadable || handler->scene != scene || !*handler->isOwnerAlive) continue;
    tryCall(source, [&] {
      try {
        handler->call(message);
      } catch (const UnreadableMessage&) {
        isReadable = false;
      }
    });
  }
  return isReadable;
}
